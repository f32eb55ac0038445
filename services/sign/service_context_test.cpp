/*
 * Plays a sequence on four signs at once, then brings trouble to three of them and checks that the
 * fourth keeps its pace. Main has the card that is watched, Silent has one that stops answering,
 * and Cut and Gone lose part or all of their file while it is being read again and again. At the
 * end the state of Gone and the event log for Silent have to show the trouble.
 */
#include "services/sign/service_context.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include <gmock/gmock.h>

#include "platform/files/path.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::kTicksPerMillisecond;

// A sequence that is cut, one that goes, and a card that answers no more: each costs its own sign only.
TEST(ServiceContext, TroubleOfOneSignHoldsUpNoOther) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.hasCard = true});
    computer.SetSign("Silent", {.hasCard = true});
    for (const char* name : {"Cut", "Gone"}) computer.SetSign(name, {.rows = 64, .columns = 512, .color = LX_RGB16M});
    const auto path = [](const char* sign) { return "C:\\" + std::string(sign) + ".SQX"; };
    for (const char* name : {"Main", "Silent", "Cut", "Gone"}) {
        SuiteKey("Signs\\" + std::string(name)).SetNumber("Buffer_Frames", 8);  // so that the files are read again
        SaveSequence(path(name), computer.ConfigOf(name), 60, [](int number, CLxGphFrame& frame) {
            frame.BulbData()[0] = std::byte(number);
            frame.GphHdr()->holdTime = 4;
        });
        computer.StartSign(name);
    }
    computer.Resume();
    for (const auto& sign : computer.Service().signs)
        ASSERT_TRUE(sign->PlaySequence(path(sign->Name().c_str()), LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(10'000);

    int pictures = 0;
    int64_t last = 0, longest = 0;
    computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
        // The first picture has none before it, so gaps are measured from the second on.
        if (pictures++) longest = std::max(longest, picture.since - last);
        last = picture.since;
    });
    computer.CardOf("Silent")->SetAnswerTime(platform::kForever);
    std::filesystem::resize_file(*platform::NativePath(path("Cut")), 2'000);
    EXPECT_EQ(platform::Delete(path("Gone")), 0u);
    platform::Sleep(60'000);
    // Taken off before the counts are read, as the callback writes to them by reference.
    computer.CardOf("Main")->Watch({});
    // 60 seconds with 30 pictures each make 1800, give or take one at the edges; the usual gap is
    // then about 33 ms.
    EXPECT_NEAR(pictures, 60 * 30, 1);
    EXPECT_LE(longest, 35 * kTicksPerMillisecond);

    CSign& gone = *computer.Service().FindSign("Gone");
    EXPECT_EQ(gone.State()->current.code, uint32_t{LX_PLAY_BLANK});
    std::stringstream events;
    events << std::ifstream(platform::EventLogFile()).rdbuf();
    EXPECT_THAT(events.str(), testing::HasSubstr("C0001011\t\\\\.\\Mavec_1 Silent 31 "));  // pictures were not written
}

}  // namespace

}  // namespace signservice
