#include "libs/signpicture/held_sign.h"

#include <algorithm>
#include <optional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/video_link.h"
#include "libs/datafile/calibration_file.h"
#include "libs/signclient/signclient.h"
#include "libs/signpicture/sign_canvas.h"
#include "platform/link/call_server.h"
#include "platform/link/calls.h"
#include "platform/time/work.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

using platform::Sleep;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// The names are looked up by the value of `what`, so they must stay in the order of that
// enumeration. Face 0 adds no number: "faces" alone stands for all faces, "faces 2" for the
// second, and a failure follows a colon.
std::string Describe(const HeldSign::News& news) {
    constexpr const char* names[] = {"blanked",    "faces",  "corrected", "not shown",
                                     "not dimmed", "silent", "lost",      "back"};
    std::string text = names[news.what];
    if (news.face) text += " " + std::to_string(news.face);
    return news.failure.empty() ? text : text + ": " + news.failure;
}

// A service that notes what it is told, and can be made to hang.
class HeldSignCalls : public testing::Test {
protected:
    HeldSignCalls() { StartService(); }
    ~HeldSignCalls() override {
        // The order matters. An answer that still hangs must be let go first, or the work that
        // waits for it could not end. Joining comes last, because leaving the sign goes on in the
        // background and still writes to the members below.
        m_mayAnswer.Set();
        m_sign.reset();
        platform::JoinWork();
    }

    void StartService() {
        using namespace signclient;
        // Also restarts the service: the old one is destroyed, and the change count and the hold
        // begin at 0 as they would in a new process. m_source stays, because the video unit keeps
        // its setting, and so does m_told.
        m_service.emplace(kSignService);
        m_changes = m_isHeld = 0;
        const auto note = [this](const std::string& what) {
            // Waits before it notes anything, so a call that hangs shows up in m_told only once
            // the event is set. The count rises with the holder's own calls too, not just with
            // changes made by others.
            m_mayAnswer.Wait();
            m_told.push_back(what);
            ++m_changes;
        };
        // A ping hangs together with the other calls, which makes the service look silent rather
        // than gone. The change flag below is still answered.
        m_service->Answer(lxssPing, [this] { m_mayAnswer.Wait(); });
        m_service->Answer(lxssGetChangeFlag, [this](Text, Long& changes) { changes = m_changes; });
        m_service->Answer(lxssGetConfig,
                          [](Text, platform::OutBytes& text) { text.SetText("2\t16\t0\t3\t\t0\t0\t0\t0"); });
        m_service->Answer(lxssRxReadFmtInpSrc, [this](Text, Long&, Long&, Long& source) { source = m_source; });
        m_service->Answer(lxssRxSendSource, [=, this](Text, Long source) {
            m_source = source;
            note("source " + std::to_string(source));
        });
        m_service->Answer(lxssSetFaceEnable, [=](Text, Long faces) { note("faces " + std::to_string(faces)); });
        m_service->Answer(lxssShowFrame, [=](Text sign, Bytes bulbs) {
            // Noted before the answer, so a refused picture is in m_told as well. Four zero bytes
            // are the dark picture of this small sign, and a sign called "Sold" refuses whatever
            // it gets.
            note(bulbs == std::string(4, '\0') ? "dark" : "show " + std::string(bulbs));
            return sign != "Sold";
        });
        m_service->Answer(lxssEndFrame, [=](Text) { note("go on"); });
        // Not noted, so holding and letting go do not appear in m_told. The former state that it
        // returns is how a holder can find out that its hold was lost.
        m_service->Answer(lxssHoldSign,
                          [this](Text, Long isHeld, Long& wasHeld) { wasHeld = std::exchange(m_isHeld, isHeld); });
        m_service->Answer(lxssSendCalibration, [=](Text, Bytes pixels, Long face) {
            // The face is appended directly: "correct x2" is "x" for face 2, "correct x0" is "x"
            // with no face selected. Pixels "bad" are refused, but noted.
            note("correct " + std::string(pixels) + std::to_string(face));
            return pixels != "bad";
        });
        m_service->Answer(lxssSetDimming, [=](Text, Long mode, Long level) {
            note("dim " + std::to_string(mode) + " " + std::to_string(level));
        });
        EXPECT_EQ(m_service->Start(), 0u);
    }

    void Hold(const char* sign = "Main", HeldSign::Faces faces = HeldSign::Faces::Switched) {
        // Destroys the sign held before, if there is one, before the new one is made.
        m_sign.emplace(
            "Local", sign, [this](const HeldSign::News& news) { m_news.push_back(Describe(news)); }, faces);
    }
    void Show(std::string_view picture) { m_sign->Show(std::as_bytes(std::span(picture))); }
    void Correct(std::string_view pixels) { m_sign->Correct(std::as_bytes(std::span(pixels))); }
    void Keep(std::string_view pixels) { m_sign->KeepCorrections(std::as_bytes(std::span(pixels))); }

    // What the sign was told since the last time.
    std::vector<std::string> Told() { return std::exchange(m_told, {}); }
    std::vector<std::string> News() { return std::exchange(m_news, {}); }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock;
    // Starts set and stays set until a test resets it, so calls are answered at once by default.
    // It is declared before the service, whose answers wait for it, and therefore outlives it.
    platform::Event m_mayAnswer{platform::Event::Manual, true};
    std::optional<platform::CallServer> m_service;
    int m_changes = 0;
    int32_t m_isHeld = 0;
    int32_t m_source = LX_RAVEX_VIDEO;  // of the video unit
    std::vector<std::string> m_told, m_news;
    std::optional<HeldSign> m_sign;
};

TEST_F(HeldSignCalls, FacesAreSwitchedOnDarkSigns) {
    Hold();
    m_sign->SelectFace(1);
    Sleep(5000);
    // Faces are told as bits, with face n at 1 << (n - 1): face 1 is 1, face 3 is 4. The sign must
    // be dark before its faces change.
    EXPECT_THAT(Told(), ElementsAre("dark", "source 0", "faces 1"));
    m_sign->SelectFace(3);
    Show("a");
    // From one face to another the way leads over all of them, which are switched on in two steps:
    // 15 for the first four, then 255 for all eight. Then the sign is darkened again, only face 3
    // stays on, and the picture, which had to wait for this, comes last.
    Sleep(5000);
    EXPECT_THAT(Told(),
                ElementsAre("dark", "source 0", "faces 15", "faces 255", "dark", "source 0", "faces 4", "show a"));
    EXPECT_THAT(News(), ElementsAre("blanked", "faces 1", "blanked", "faces", "blanked", "faces 3"));
    m_sign.reset();
    Sleep(5000);
    EXPECT_THAT(Told(), ElementsAre("go on", "source 1", "faces 15", "faces 255"));
    EXPECT_THAT(News(), IsEmpty());

    // A hold that neither shows nor selects anything must leave no trace, neither when it begins
    // nor when it ends.
    Hold();
    Sleep(5000);
    m_sign.reset();
    Sleep(5000);
    EXPECT_THAT(Told(), IsEmpty()) << "it may play something";

    // Whoever held it before may have been killed, and have left the other faces off.
    Hold();
    // No time passes between the selection and the end, so the selection may not even have been
    // carried out. All faces must be switched on nevertheless.
    m_sign->SelectFace(1);
    m_sign.reset();
    Sleep(5000);
    EXPECT_THAT(Told(), Contains("faces 255"));
}

TEST_F(HeldSignCalls, FacesThatAreLeftAloneAreNeverSwitched) {
    Hold("Main", HeldSign::Faces::LeftAlone);
    Show("a");
    Sleep(5000);
    // The new service knows nothing of the hold or the picture. Both are restored, but no "faces"
    // call may be among the notes, unlike with Faces::Switched.
    m_service.reset();
    StartService();
    Sleep(5000);
    EXPECT_THAT(Told(), ElementsAre("show a", "dark", "source 0", "show a"));
    // Ends the hold while the object lives on. A service that restarts later must not get the
    // picture back.
    m_sign->GoOn();
    Sleep(5000);
    EXPECT_THAT(Told(), ElementsAre("go on", "source 1"));
    m_service.reset();
    StartService();
    Sleep(5000);
    EXPECT_THAT(Told(), IsEmpty()) << "it is not held any more";

    Hold("Main", HeldSign::Faces::LeftAlone);
    // A face that is selected explicitly counts even with LeftAlone, so leaving the sign has to
    // switch on all of them.
    m_sign->SelectFace(2);
    Sleep(5000);
    m_sign.reset();
    Sleep(5000);
    EXPECT_THAT(Told(), Contains("faces 255")) << "others may be off since it was selected";
}

TEST_F(HeldSignCalls, OnlyTheNewestPictureWaits) {
    Hold();
    Show("a");
    Sleep(100);
    // From here on calls hang. The short sleep after each picture lets "b" get under way, so it
    // can't be replaced any more; "c" and "d" give way to "e", and level 7 to level 8. Dimming has
    // its own place in the queue and doesn't push out a picture.
    m_mayAnswer.Reset();
    for (const char* picture : {"b", "c", "d"}) Show(picture), Sleep(10);
    m_sign->SetDimming(LX_DIM_MANUAL_LEVEL, 7);
    m_sign->SetDimming(LX_DIM_MANUAL_LEVEL, 8);
    Show("e");
    m_mayAnswer.Set();
    Sleep(100);
    EXPECT_THAT(Told(), ElementsAre("show a", "show b", "dim 5 8", "show e"));

    // None while corrections are applied. The last one comes back by itself.
    Correct("x");
    Sleep(10);
    for (const char* picture : {"f", "g"}) Show(picture);
    // With the 10 ms from above this is 90 ms before the corrections are applied, so no picture
    // may have been sent yet. The 200 ms that follow lead 110 ms past that moment: "g" appears,
    // and "f" was replaced.
    Sleep(HeldSign::kTimeToApply - 100);
    EXPECT_THAT(Told(), ElementsAre("correct x0"));
    Sleep(200);
    EXPECT_THAT(Told(), ElementsAre("show g"));
    m_sign->SelectFace(2);
    Sleep(2000);
    Show("h");
    // Face 4 is selected right after this, yet the corrections belong to the face that was
    // selected when they were given: they must arrive as "y2", before the faces change.
    Keep("y");
    m_sign->SelectFace(4);
    Correct("bad");
    Sleep(20'000);
    Told().swap(m_told);
    EXPECT_THAT(m_told, Contains("correct y2"));
    EXPECT_THAT(News(), ElementsAre("corrected", "blanked", "faces 2", "corrected 2", "blanked", "faces", "blanked",
                                    "faces 4", "corrected 4: Could not send calibration data"));
}

TEST_F(HeldSignCalls, WhatAScheduleShowsIsCoveredAgain) {
    m_service->Answer(signclient::lxssGetSchedSeqStatus,
                      [](auto, platform::OutBytes& schedule, auto&&...) { schedule.SetText("Week"); });
    Hold();
    Show("a");
    Sleep(5000);
    Told();
    // Acts as a schedule that takes over: the video source is switched back and the change count
    // rises. The count is what tells the holder to look, and within 1.5 seconds it must show its
    // picture and select its own source again.
    m_source = LX_RAVEX_VIDEO;
    ++m_changes;
    Sleep(1500);
    EXPECT_THAT(Told(), Contains("show a"));
    EXPECT_EQ(m_source, LX_RAVEX_ORVID);
}

TEST_F(HeldSignCalls, ASignThatIsAwayComesBackAsItWas) {
    Hold();
    m_sign->SelectFace(2);
    Correct("x");
    Show("a");
    Sleep(10'000);
    Told(), News();

    // The service hangs but keeps its state. That is reported as "silent", not "lost", and after
    // "back" nothing is repeated: the only call is the picture that was waiting.
    m_mayAnswer.Reset();
    Show("b");
    Sleep(10'000);
    m_mayAnswer.Set();
    Sleep(100);
    EXPECT_THAT(News(), ElementsAre("silent", "back"));
    EXPECT_THAT(Told(), ElementsAre("show b"));

    // Now the state is gone too. "c" is given while nobody can take it, and has to replace "a" and
    // "b" when everything is set up again.
    m_service.reset();
    Sleep(10'000);
    Show("c");
    StartService();
    Sleep(10'000);
    EXPECT_THAT(News(), ElementsAre(testing::StartsWith("lost: "), "back", "blanked", "faces", "blanked", "faces 2",
                                    "corrected 2"));
    const std::vector<std::string> told = Told();
    ASSERT_THAT(told, testing::SizeIs(10));
    // The order of the last steps is fixed: the face first, as corrections go to the selected one,
    // then the corrections, then the picture, which has to wait until they are applied.
    EXPECT_THAT(std::vector(told.end() - 3, told.end()), ElementsAre("faces 2", "correct x2", "show c"));

    // Nobody saw that it was away.
    m_service.reset();
    StartService();
    Sleep(10'000);
    EXPECT_THAT(Told(), Contains("show c"));
    EXPECT_THAT(News(), ElementsAre("blanked", "faces", "blanked", "faces 2", "corrected 2"));

    // The service has let go of it while the network was away.
    EXPECT_EQ(std::exchange(m_isHeld, 0), 1);
    Sleep(10'000);
    EXPECT_THAT(Told(), Contains("show c"));
    EXPECT_THAT(News(), ElementsAre("blanked", "faces", "blanked", "faces 2", "corrected 2"));

    m_service.reset();
    // The sign is left while its service is away. The duty to switch on all faces outlives the
    // object and is met once the service is back, without holding the sign again.
    m_sign.reset();
    Sleep(10'000);
    StartService();
    Sleep(5000);
    EXPECT_THAT(Told(), Contains("faces 255"));
    EXPECT_EQ(m_isHeld, 0);
}

// Its last corrections may just be on their way.
TEST_F(HeldSignCalls, AllFacesAreOnWhenTheProgramEnds) {
    for (const bool isWindowLost : {false, true}) {
        SCOPED_TRACE(isWindowLost);
        Hold();
        m_sign->SelectFace(2);
        Sleep(3000);
        // "x" is still being applied when "y" comes 200 ms later, and the end follows after
        // another 200 ms. The kept corrections must still go out, and the faces must be switched
        // on after them, within the 5 seconds given to JoinWork.
        Correct("x");
        Sleep(200);
        Keep("y");
        Sleep(200);
        isWindowLost ? platform::EndWork() : m_sign.reset();
        {
            const platform::EndOfCalls end;
            EXPECT_TRUE(platform::JoinWork(platform::After(5000)));
        }
        const std::vector<std::string> told = Told();
        EXPECT_THAT(told, Contains("correct y2"));
        EXPECT_EQ(told.back(), "faces 255");
        // Where the work was ended instead, the object still exists at this point.
        m_sign.reset();
    }
}

TEST_F(HeldSignCalls, TellsWhatTheSignRefuses) {
    Hold("Sold");
    Show("a");
    Sleep(100);
    EXPECT_THAT(News(), ElementsAre("not shown: Could not show bulb data (ShowFrame)"));
    m_sign.reset();
    Hold("Sold");  // waits until the other one has left it
    m_sign->SelectFace(1);
    Sleep(5000);
    // The refused dark picture is followed by no "source 0", yet the face is still switched. The
    // faces 15 and 255 come from the first holder, which had tried to show something.
    EXPECT_THAT(Told(), ElementsAre("show a", "go on", "faces 15", "faces 255", "dark", "faces 1"));
}

// A whole sign with its service. Half of its lamps have aged. Signs with few bits for a colour get the lower part of a
// correction two seconds after the upper one.
TEST(HeldSignOnACard, LampsGetEvenAndTheSignGoesOn) {
    // The second value asks the card for the part of a correction that arrives last, so finding it
    // there proves that the whole correction has arrived.
    const std::pair<tag_LX_SIGN_COLOR, uint8_t> cases[] = {{LX_RGB4K, 0x0F}, {LX_RGB16M, 0xFF}, {LX_RGB32KB, 0x07}};
    for (const auto& [color, lastPart] : cases) {
        SCOPED_TRACE(kSignColorNames[color]);
        SignComputer computer({.isDriven = true});
        computer.SetSign("Main", {.color = color, .hasCard = true});
        const WeakLamps weak[] = {{.rows = 16, .columns = 40, .red = 197, .green = 197, .blue = 197}};
        SetWeakLamps(0, weak);
        CSign& service = computer.StartSign("Main");
        // One frame that stays for an hour, so the sequence itself changes nothing on the sign
        // during the test.
        SaveSequence("C:\\A.SQX", service.Config(), 1, [&](int, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), service.Config().FrameBytes(), std::byte{1});
            frame.GphHdr()->holdTime = 3600 * kFrameTicksPerSecond;
        });
        EXPECT_TRUE(service.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
        computer.Resume();
        platform::CallServer calls(signclient::kSignService);
        StartRpcServer(calls, computer.Service());
        Sleep(20'000);
        const VirtualCard& card = *computer.CardOf("Main");

        SignCanvas canvas(16, 80, color);
        canvas.Fill(canvas.Area(), canvas.InkFor(platform::kWhite));
        // Compares what the lamps give with what was asked of them. The weak half makes this fail
        // until it is corrected.
        const auto isEven = [&] {
            const auto bulbs = canvas.Bulbs();
            return card.Picture().bulbs == std::vector<std::byte>(bulbs.begin(), bulbs.end());
        };
        {
            HeldSign sign(".", "Main", {});
            sign.SelectFace(2);
            sign.Show(canvas.Bulbs());
            Sleep(5000);
            EXPECT_EQ(card.Faces(), 2);
            EXPECT_FALSE(isEven());

            std::vector<std::byte> corrections(16 * 80 * 3);
            // Three bytes make a lamp and 80 lamps a row. Bytes 0 to 119 are lamps 0 to 39 and get
            // 75, bytes 120 to 239 get 0, and byte 240 begins the next row with 75 again.
            for (size_t i = 0; i < corrections.size(); ++i) corrections[i] = std::byte(i / 3 % 80 < 40 ? 75 : 0);
            sign.Correct(corrections);
            sign.Show(canvas.Bulbs());
            Sleep(HeldSign::kTimeToApply + 1000);
            EXPECT_TRUE(isEven());
            // The card counts faces from 0, so this is face 2, which was selected above.
            EXPECT_FALSE(card.Calibration(1, lastPart).empty());
            EXPECT_TRUE(card.Calibration(0, lastPart).empty()) << "another face";
        }
        Sleep(8000);
        EXPECT_EQ(card.Faces(), 0xFF);
        EXPECT_EQ(service.State()->current.file, "C:\\A.SQX");
        EXPECT_THAT(card.Picture().bulbs, testing::Contains(testing::Ne(std::byte{0})).Times(testing::Gt(100)));
        // Leaving the sign may still need the server and the computer, which are destroyed at the
        // end of each round.
        platform::JoinWork();
    }
}

using Corrections = std::vector<std::byte>;

Corrections All(int value) {
    return Corrections(16 * 80 * 3, std::byte(value));
}

// Gives a face a file with corrections.
void SaveCorrections(int face, int value) {
    const std::string path = platform::Format("C:\\%d.CAX", face);
    CLxFileCalibration file(16, 80);
    ASSERT_TRUE(file.Open(path, LxOpenCreate));
    file.SetFileData(All(value));
    ASSERT_TRUE(file.WriteFile());
    SignCalibrationFiles files;
    // Reads the list first and changes one entry, so the files of the other faces stay registered.
    CLxRegistry::GetSignCalibration("Main", files);
    files.paths[static_cast<size_t>(face - 1)] = path;
    CLxRegistry::SetSignCalibration("Main", files);
}

// What is tried out on a face goes when it is left. What its file says stays.
TEST(HeldSignOnACard, FacesThatAreLeftHaveTheirOwnCorrections) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.color = LX_RGB16MB, .hasCard = true});
    computer.StartSign("Main");
    computer.Resume();
    platform::CallServer calls(signclient::kSignService);
    StartRpcServer(calls, computer.Service());
    Sleep(20'000);

    SaveCorrections(2, 7);
    const VirtualCard& card = *computer.CardOf("Main");
    std::optional<HeldSign> sign(std::in_place, ".", "Main", HeldSign::Hear());
    // The rows build on each other. Face 2 starts with the file of 7 saved above, gets 9 in the
    // fourth row, must still have 9 in the fifth, where nothing is saved, and ends with 7. Face 1
    // has no file and goes back to 0.
    const struct {
        int face;
        int saved;  // 0 for nothing
        int expected;
    } cases[] = {{1, 0, 0}, {2, 0, 7}, {3, 9, 9}, {2, 9, 9}, {2, 0, 9}, {2, 7, 7}};
    for (const auto& [face, saved, expected] : cases) {
        SCOPED_TRACE(testing::Message() << face << " " << saved);
        sign->SelectFace(face);
        if (saved) {
            SaveCorrections(face, saved);
            // Saving alone changes only the file; this call makes the same values the face's own
            // for the holder, too.
            sign->KeepCorrections(All(saved));
        }
        sign->Correct(All(50));
        Sleep(12'000);
        EXPECT_EQ(card.Calibration(face - 1, 0xFF), All(50));
        // Leaving the face is what ends the trial. The face that was left must get its own values
        // back although another one is selected by then, and 8 is the bit of face 4.
        sign->SelectFace(4);
        Sleep(12'000);
        EXPECT_EQ(card.Calibration(face - 1, 0xFF), All(expected));
        EXPECT_EQ(card.Faces(), 8);
    }
    sign->SelectFace(3);
    sign->Correct(All(50));
    Sleep(1000);
    // Leaves face 3 and returns to it at once, while its trial of 50 has just begun. Even so, the
    // trial is over and the 9 of its file must be there.
    for (const int face : {2, 3}) sign->SelectFace(face);
    Sleep(12'000);
    EXPECT_EQ(card.Calibration(2, 0xFF), All(9)) << "it was left for a moment";
    sign->Correct(All(50));
    Sleep(5000);
    sign.reset();
    Sleep(8000);
    EXPECT_EQ(card.Calibration(2, 0xFF), All(9));
    EXPECT_EQ(card.Faces(), 0xFF);

    // Somebody gives the file to another face, and the card is still busy with one when the next is to follow.
    SignCalibrationFiles files;
    // The fresh list names a single file: face 3 gets the one of face 2, which holds 7 since the
    // last row of the table, and face 2 has none, hence the expected 0.
    files.paths[2] = "C:\\2.CAX";
    CLxRegistry::SetSignCalibration("Main", files);
    // Each holder is a temporary that is gone before the next is made, so its correction has to be
    // carried out after its end, and the two must not get in each other's way or in that of the
    // trial on face 1.
    for (const int face : {3, 2}) HeldSign(".", "Main", {}).CorrectByFile(face);
    sign.emplace(".", "Main", HeldSign::Hear());
    sign->SelectFace(1);
    sign->Correct(All(50));
    Sleep(20'000);
    EXPECT_EQ(card.Calibration(0, 0xFF), All(50));
    EXPECT_EQ(card.Calibration(1, 0xFF), All(0));
    EXPECT_EQ(card.Calibration(2, 0xFF), All(7));
    sign.reset();
    platform::JoinWork();
}

// Colors of 15 bits are corrected in two parts.
TEST(HeldSignOnACard, FacesThatAreLeftAmidCorrectionsGetAllOfTheirOwn) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.color = LX_RGB32KB, .hasCard = true});
    computer.StartSign("Main");
    computer.Resume();
    platform::CallServer calls(signclient::kSignService);
    StartRpcServer(calls, computer.Service());
    Sleep(20'000);

    const auto secondPart = [&] { return computer.CardOf("Main")->Calibration(0, 0x07); };
    std::optional<HeldSign> sign(std::in_place, ".", "Main", HeldSign::Hear());
    sign->SelectFace(1);
    SaveCorrections(1, 9);
    sign->KeepCorrections(All(9));
    Sleep(15'000);
    // A copy of the second part that belongs to the face's own 9, to compare with later.
    const auto own = secondPart();
    sign->Correct(All(50));
    Sleep(15'000);
    EXPECT_NE(secondPart(), own);
    sign->Correct(All(9));
    // The first part of the 9 is out, but the second is due only after 2 seconds, so the card
    // still has the second part of the 50. Though the values last asked for equal the face's own,
    // leaving it now must not leave the halves mixed.
    Sleep(1500);
    sign->SelectFace(2);
    Sleep(15'000);
    EXPECT_EQ(secondPart(), own);
    sign.reset();
    platform::JoinWork();
}

}  // namespace
