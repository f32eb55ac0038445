/*
 * Writes sequences of known length and checks what RunTimeOf adds up for them. Make gives each
 * file one picture held for the given seconds and, if there are paths, one frame that includes
 * them. Later cases make the same path again with other contents.
 */
#include "libs/playback/run_times.h"

#include <vector>

#include <gtest/gtest.h>

#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace {

void Make(const std::string& path, uint32_t seconds, const std::vector<std::string>& includes = {}) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
    auto* picture = dynamic_cast<CLxGphFrame*>(file.Frame(file.AddFrame(FourCC("grp "), 1)));
    picture->GphHdr()->holdTime = seconds * kFrameTicksPerSecond;
    // Stays null without paths, and then the loop below does not run either.
    auto* frame = includes.empty() ? nullptr : dynamic_cast<CLxIncFrame*>(file.Frame(file.AddFrame(FourCC("inc "), 2)));
    for (const std::string& included : includes) {
        const int field = frame->AddField();
        EXPECT_TRUE(frame->SetFieldPath(field, included) && frame->EnableField(field, true));
    }
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
}

TEST(RunTimes, CountIncludedSequences) {
    platform::TestRoot root;
    for (const char* folder : {"C:\\Games", "C:\\Default"}) ASSERT_EQ(platform::MakeFolder(folder), 0u);
    Make("C:\\Default\\Welcome.SQX", 5);
    Make("C:\\Games\\Crowd.SQX", 1);
    Make("C:\\Games\\Goal.SQX", 2, {"Crowd.SQX", "..\\Default\\Welcome.SQX"});
    // 2 s of its own, 1 s of Crowd and 5 s of Welcome.
    EXPECT_EQ(RunTimeOf("C:\\Games\\Goal.SQX"), 8000u);
    Make("C:\\Default\\Intro.SQX", 1, {"..\\Games\\Goal.SQX", "Gone.SQX", "Welcome.SQX"});
    // 1 s of its own, 8 s of Goal, nothing for the absent Gone.SQX and 5 s of Welcome.
    EXPECT_EQ(RunTimeOf("C:\\Default\\Intro.SQX"), 14000u) << "each path is seen from the file that names it";

    Make("C:\\Games\\Crowd.SQX", 1, {"crowd.sqx"});
    // One second on each of eight levels.
    EXPECT_EQ(RunTimeOf("C:\\Games\\Crowd.SQX"), 8000u) << "as deep as signs play it";
    Make("C:\\Games\\Crowd.SQX", 1, std::vector<std::string>(100, "Crowd.SQX"));
    // The deepest level alone would play 100 to the power of 7 times, far beyond 32 bits of
    // milliseconds.
    EXPECT_EQ(RunTimeOf("C:\\Games\\Crowd.SQX"), UINT32_MAX) << "without reading it as often";
}

}  // namespace
