/*
 * Checks that a sign gets back what a program has changed when that program ends or is killed, and
 * only that. The fixture runs a sign with a virtual card and a virtual video unit; programs are
 * just names with a flag that says whether they were killed. Pictures and corrections are filled
 * with a single byte value, so one byte read back tells whose they are. The helpers wait after
 * each step, because the card and the unit get their orders in the background.
 */
#include <algorithm>
#include <array>
#include <map>
#include <random>
#include <set>
#include <string>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "common/video_link.h"
#include "libs/datafile/calibration_file.h"
#include "services/sign/devices/video_unit_settings.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Sleep;

using Corrections = std::vector<std::byte>;

// The value of all bulbs in the sequence. When Shown returns it, no picture of a program covers
// the sequence any more.
constexpr int kPictureOfSequence = 1;

// A sign that plays a sequence. Face B has corrections in a file.
class HeldCard : public testing::Test {
protected:
    HeldCard() {
        m_computer.SetSign("Main", {.color = LX_RGB16MB, .hasCard = true});
        SuiteKey("Signs\\Main").SetText("Calibration_File_FB", "C:\\B.CAX");
        SuiteKey("Signs\\Main").SetText("RAVEX_Port", "COM5");
        CLxFileCalibration file(16, 80);
        EXPECT_TRUE(file.Open("C:\\B.CAX", LxOpenCreate));
        // Face B is the only one with corrections of its own, so 7 must come back there and 0 on
        // the other faces.
        file.SetFileData(All(7));
        EXPECT_TRUE(file.WriteFile());
        file.Close();
        m_sign = &m_computer.StartSign("Main");
        SaveSequence("C:\\A.SQX", m_sign->Config(), 1, [&](int, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), m_sign->Config().FrameBytes(), std::byte(kPictureOfSequence));
            // An hour, so the sequence doesn't change its picture by itself.
            frame.GphHdr()->holdTime = 3600 * kFrameTicksPerSecond;
        });
        EXPECT_TRUE(m_sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
        m_computer.Resume();
        Sleep(60'000);
        // The empty name belongs to no program, so this is the source that has to return once no
        // holder covers it.
        ShowVideo("", LX_RAVEX_VIDEO);
    }

    static Corrections All(int value) { return Corrections(16 * 80 * 3, std::byte(value)); }

    void Hold(const std::string& program) {
        // Also brings back a program that was killed before. The callback reads the flag when it
        // is called, so Kill can end a program long after it was added.
        m_isKilled[program] = false;
        m_sign->holders->Add(program, [this, program] { return m_isKilled[program]; });
    }
    void Kill(const std::string& program) {
        m_isKilled[program] = true;
        // Puts things right at once, and the wait leaves time for corrections to reach the card. A
        // program that never held the sign loses nothing here.
        m_sign->LetGoForEnded();
        Sleep(40'000);
    }
    void Show(const std::string& program, int picture) {
        EXPECT_TRUE(m_sign->ShowFrame(std::string(m_sign->Config().FrameBytes(), char(picture)), program));
        Sleep(1000);
    }
    void Switch(const std::string& program, int faces) {
        // A bit for each face, bit 0 for face A; 0 as the result means success.
        EXPECT_EQ(m_sign->SetFaceEnable(static_cast<uint8_t>(faces), program), 0u);
        Sleep(1000);
    }
    void Correct(const std::string& program, int value) {  // the faces that are on
        const Corrections pixels = All(value);
        EXPECT_TRUE(m_sign->SendCalibration({reinterpret_cast<const char*>(pixels.data()), pixels.size()}, 0, program));
        Sleep(5000);
    }

    void ShowVideo(const std::string& program, int source) {
        EXPECT_EQ(m_sign->SetVideoSource(source, program), 0u);
        Sleep(1000);
    }

    const VirtualCard& Card() { return *m_computer.CardOf("Main"); }
    int Shown() {
        // Stays -1 when there is no picture at this time, which no expected value equals.
        int shown = -1;
        m_sign->FrameGen().Pictures().ReadAt(platform::Ticks(),
                                             [&](const ShownPicture& picture) { shown = int(picture.bulbs[0]); });
        return shown;
    }
    int Correction(int face) {  // 0 also for none
        const Corrections bulbs = Card().Calibration(face, 0xFF);
        return bulbs.empty() ? 0 : int(bulbs[0]);
    }

    // The position of the letter in kVideoSourceLetters is the number of the source.
    int Video() { return static_cast<int>(kVideoSourceLetters.find(m_videoUnit.Setting("SS"))); }

    SignComputer m_computer{{.isDriven = true}};
    VirtualVideoUnit m_videoUnit{"COM5"};
    CSign* m_sign;
    std::map<std::string, bool> m_isKilled;
};

// Two programs hold the sign and a third one just uses it, in any order, and all of them are killed now and then.
TEST_F(HeldCard, WhoeverIsKilledTakesOnlyHisOwnAway) {
    // What each face goes back to: 7 for face B from its file, 0 for the others.
    constexpr std::array<int, 8> kOwn = {0, 7};
    struct Done {
        int value;
        // Empty means nobody, which matches none of the programs, so such a value is never taken
        // away.
        std::string by = {};
    };
    // From here on the variables are a model of the sign: each step changes both, and they are
    // compared after every step.
    Done picture{kPictureOfSequence}, faces{0xFF};
    int video = LX_RAVEX_VIDEO;
    // The holders that have switched the video unit to ORVID. The source in video returns when
    // this set is empty.
    std::set<std::string> coveredBy;
    std::array<Done, 8> corrections;
    for (int face = 0; face < 8; ++face) corrections[face] = {kOwn[face]};

    const uint32_t seed = testing::UnitTest::GetInstance()->random_seed();
    std::mt19937 random(seed);
    // The seed and all steps go into the log, so a failure shows the order that led to it.
    std::string log = "seed " + std::to_string(seed);
    // Ends with the first failure, after which sign and model would no longer match anyway.
    for (int i = 0; i < 40 && !HasFailure(); ++i) {
        const std::string program(1, "abc"[random() % 3]);
        // Runs from 10 to 49, different in each round and never equal to 0, 1 or 7, which have a
        // meaning of their own.
        const int value = 10 + i;
        // "c" never holds the sign, so what it does has to stay even when it is killed.
        if (program != "c") Hold(program);
        switch (random() % 6) {
            case 0:
                log += "\n" + program + " shows " + std::to_string(value);
                Show(program, value);
                picture = {value, program};
                break;
            case 1:
            case 2: {
                const int face = static_cast<int>(random() % 8);
                log += "\n" + program + " selects and corrects face " + std::to_string(face);
                Switch(program, 1 << face);
                faces = {1 << face, program};
                // Half of the time the face is only selected, so faces and corrections can belong
                // to different programs.
                if (random() % 2) break;
                Correct(program, value);
                Show(program, value);
                corrections[face] = {value, program};
                picture = {value, program};
                break;
            }
            case 3: {
                const int source = program == "c" ? static_cast<int>(random() % 2) : LX_RAVEX_ORVID;
                log += "\n" + program + " sets the video unit to " + std::to_string(source);
                ShowVideo(program, source);
                // A choice by "c" holds for good: it replaces the source to go back to and ends
                // what the holders had covered.
                if (program == "c") {
                    video = source;
                    coveredBy.clear();
                } else {
                    coveredBy.insert(program);
                }
                break;
            }
            default:
                log += "\n" + program + " is killed";
                Kill(program);
                if (program == "c") break;
                // Only what this program did last is undone; whatever another one has replaced
                // since stays as it is.
                if (picture.by == program) picture = {kPictureOfSequence};
                if (faces.by == program) faces = {0xFF};
                coveredBy.erase(program);
                for (int face = 0; face < 8; ++face)
                    if (corrections[face].by == program) corrections[face] = {kOwn[face]};
        }
        SCOPED_TRACE(log);
        EXPECT_EQ(Shown(), picture.value);
        EXPECT_EQ(Card().Faces(), faces.value);
        EXPECT_EQ(Video(), coveredBy.empty() ? video : LX_RAVEX_ORVID);
        for (int face = 0; face < 8; ++face) EXPECT_EQ(Correction(face), corrections[face].value) << "face " << face;
    }
}

TEST_F(HeldCard, TheVideoIsBackWhenTheLastProgramLeaves) {
    for (const char* program : {"a", "b"}) {
        Hold(program);
        ShowVideo(program, LX_RAVEX_ORVID);
    }
    Kill("a");
    // "b" still wants its source, so the end of "a" alone must not bring the video back.
    EXPECT_EQ(Video(), LX_RAVEX_ORVID);
    EXPECT_TRUE(m_sign->LetGo("b"));
    Sleep(1000);
    EXPECT_EQ(Video(), LX_RAVEX_VIDEO);
}

TEST_F(HeldCard, ACardThatWasSilentSwitchesItsFacesAfterwards) {
    Hold("a");
    Switch("a", 1);
    VirtualCard& card = *m_computer.CardOf("Main");
    // The card doesn't answer while "a" is killed, so all faces can be switched on again only
    // after it recovers.
    card.SetAnswerTime(platform::kForever);
    Kill("a");
    card.SetAnswerTime(0);
    Sleep(20'000);
    EXPECT_EQ(card.Faces(), 0xFF);

    card.SetAnswerTime(platform::kForever);
    Switch("operator", 2);
    // The order before was accepted although the card was silent; this one reports a timeout. It
    // still has to win, so the card ends with 4 and not 2.
    EXPECT_EQ(m_sign->SetFaceEnable(4, "operator"), platform::kErrorTimeout);
    Sleep(30'000);
    card.SetAnswerTime(0);
    Sleep(20'000);
    EXPECT_EQ(card.Faces(), 4) << "what was asked last";
}

// Whether it ends the test itself or is killed, the sign is as bright again as an operator wants it.
TEST_F(HeldCard, DimmingThatIsTriedOutIsOverWithTheTest) {
    const auto dim = [&](int level, const char* program) {
        // The name of the program decides whether a level is a trial or the operator's wish, which
        // is kept for later.
        EXPECT_TRUE(m_sign->SetDimming(LX_DIM_MANUAL_LEVEL, level, platform::OnDisk::Now, program));
    };
    const auto level = [&] { return int{m_sign->Dimming()->level}; };
    dim(200, "operator");
    Hold("a");
    dim(31, "a");
    EXPECT_EQ(level(), 31);
    EXPECT_TRUE(m_sign->LetGo("a"));
    EXPECT_EQ(level(), 200);

    // LetGo has ended the hold, so it has to be taken again before the next trial.
    Hold("a");
    dim(31, "a");
    Kill("a");
    EXPECT_EQ(level(), 200);

    Hold("a");
    dim(31, "a");
    // The operator changes his mind during the trial. Afterwards 100 counts, neither the earlier
    // 200 nor the 31 of the program.
    dim(100, "operator");
    Kill("a");
    EXPECT_EQ(level(), 100);
}

TEST_F(HeldCard, CorrectionsReachTheLampsWhateverElseHappens) {
    Switch("a", 1);
    Correct("a", 9);
    const std::string pixels(16 * 80 * 3, 10);
    EXPECT_TRUE(m_sign->SendCalibration(pixels, 1, "a"));
    // Comes right after the corrections are sent, without a wait, to show that neither order
    // pushes the other out.
    Show("b", 2);
    Sleep(5000);
    EXPECT_EQ(Correction(0), 10);
    EXPECT_EQ(Shown(), 2);

    VirtualCard& card = *m_computer.CardOf("Main");
    card.SetAnswerTime(platform::kForever);
    // Accepted though the card is silent. The fault names the face until the card answers, and
    // then the corrections arrive without being sent again.
    Correct("a", 11);
    Sleep(20'000);
    EXPECT_THAT(m_computer.Service().FaultsOf("Main"), testing::HasSubstr("The lamps of face A are not corrected: "));
    card.SetAnswerTime(0);
    Sleep(70'000);
    EXPECT_EQ(Correction(0), 11);
    EXPECT_THAT(m_computer.Service().FaultsOf("Main"), testing::IsEmpty());
}

// They keep what they show, and the program that selects another one can't darken them while the card is busy.
TEST_F(HeldCard, FacesThatAreLeftWhileTheyAreCorrectedGetDark) {
    Switch("a", 1);
    Show("a", 2);
    bool wasDark = false;
    m_computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
        // Looks at each picture as it reaches the card, since the dark one may be gone by the time
        // the test looks.
        wasDark |= std::ranges::all_of(picture.bulbs, [](std::byte bulbs) { return bulbs == std::byte{0}; });
    });
    EXPECT_TRUE(m_sign->SendCalibration(std::string(16 * 80 * 3, 9), 1, "a"));
    // Short enough that the correction is still under way when the faces change.
    Sleep(100);
    Switch("a", 2);
    Sleep(5000);
    EXPECT_TRUE(wasDark);
    EXPECT_EQ(Card().Faces(), 2);
    EXPECT_EQ(Shown(), 2);
    // Removes the callback, which refers to the local wasDark, before that variable is gone while
    // the card lives on.
    m_computer.CardOf("Main")->Watch({});
}

TEST_F(HeldCard, TheSelectedFaceIsOnAfterAnotherWasCorrectedByItsFile) {
    Switch("a", 1);
    // Files are numbered from 1, so 2 means face B, which is not the one that is on.
    EXPECT_EQ(m_sign->SendCalibrationFile(2), 0u);
    const std::string pixels(16 * 80 * 3, 9);
    EXPECT_TRUE(m_sign->SendCalibration(pixels, 0, "a"));
    Sleep(20'000);
    // Work on face B must not leave it switched on in place of the selected face A.
    EXPECT_EQ(Card().Faces(), 1);
    // Reaches face A, as the checks show: it has 9 now, while face B keeps the 7 from its file.
    Correct("a", 9);
    EXPECT_EQ(Correction(0), 9);
    EXPECT_EQ(Correction(1), 7);
}

}  // namespace

}  // namespace signservice
