/*
 * Runs messages through ProcessFramedMessage and ProcessLegacyMessage and checks what they leave
 * in the input, in the requests of two signs and in files. The fixture writes settings and a
 * sequence file before it starts the signs and their input, so that messages have something to act
 * on. Cases of a table share one input and one pair of signs, so later ones can build on what
 * earlier ones left. The preview tests switch SetPreviewMode on and off to see which messages wait
 * and which are lost.
 */
#include "services/sign/data/rtd_messages.h"

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "services/sign/data/rtd_preview.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

// Two signs with the number 7, which input 3 feeds and dims.
class RtdMessages : public testing::Test {
protected:
    // Settings come before the signs and the input, since StartInput fails when some are lacking.
    // Drive D is mapped to C:\Signs, so that D, Scores, Intro in a message leads to the sequence
    // saved here.
    RtdMessages() {
        CLxRegistry::SetInputParams(3, {.size = 400});
        for (const char* name : {"Main", "Side"}) {
            m_computer.SetSign(name);
            auto key = SuiteKey(std::string("Signs\\") + name);
            for (const char* value : {"RTDInput", "RTDDimmingInput"}) key.SetNumber(value, 3);
            key.SetNumber("Sign_Number", 7);
        }
        SuiteKey("Drive_Mapping").SetText("D", "C:\\Signs\\");
        m_main = &m_computer.StartSign("Main");
        m_side = &m_computer.StartSign("Side");
        const std::string intro = m_main->BuildSignPath("C:\\Signs", "Scores", "Intro", "SQX");
        const std::string_view library = platform::FolderOf(intro);
        for (std::string_view folder :
             {platform::FolderOf(platform::FolderOf(library)), platform::FolderOf(library), library})
            EXPECT_EQ(platform::MakeFolder(folder), 0u);
        SaveSequence(intro, m_main->Config(), 3);
        m_service.dataPath = "C:\\Signs";
        EXPECT_TRUE(StartInput(m_service, 3));
    }

    // Runs one message, given from its type on. The ETB is cut off, as the parser does it, because
    // FramedFields counts the EOT and the checksum back from the end.
    int32_t Do(std::string_view typeAndBody) {
        const std::string message = Framed(typeAndBody);
        return ProcessFramedMessage(m_service, m_input, std::string_view(message).substr(0, message.size() - 1));
    }

    void SelectFrames(CSign& sign) {
        sign.State()->current.code = LX_PLAY_SEL_FRAME;
        sign.State()->lastFrame = 20;
    }

    SignComputer m_computer;
    // Bound in the order of declaration: m_computer must stand before this, and this before
    // m_input. Input 3 has index 2.
    ServiceContext& m_service = m_computer.Service();
    CRtdInput& m_input = m_service.inputs[2];
    CSign* m_main;
    CSign* m_side;
};

// After the type come a target, a flag and a place of five digits. Target 0 changes the shown
// text, 1 the captured one, 2 both; 3 gives kWrongTarget.
TEST_F(RtdMessages, WriteAndBlankTheInput) {
    const std::string none(100, '0');
    // The cases build on each other: YS at 12 turns HELLO into HEYSO. Place 400 is one past an
    // input of 400 bytes and fails. Type 012 brings two bytes a character, low one first: AC 20
    // becomes 80, 16 04 becomes ?, and the odd ! is dropped. Two blanks at 399 do not fit and give
    // kWriteFailed, yet the range at 10 is still blanked and signalled.
    const struct {
        std::string message;
        int32_t result;
        const char* shown;  // at 10
        const char* captured;
        bool isSignalled;
    } cases[] = {
        {"0042100010\x02HELLO", 0, "HELLO", "HELLO", true},
        {"0042100010\x02HELLO", 0, "HELLO", "HELLO", true},
        {"0040000012\x02YS", 0, "HEYSO", "HELLO", false},
        {"0041100010\x02HELP!", 0, "HEYSO", "HELP!", true},
        {"0040100400\x02X", 13, "HEYSO", "HELP!", false},
        {"0043100010\x02X", 12, "HEYSO", "HELP!", false},
        {"00401000", 13, "HEYSO", "HELP!", false},
        {"0120100010\x02" + std::string("\xAC\x20"
                                        "1\0\x16\x04"
                                        "!",
                                        7),
         0,
         "\x80"
         "1?SO",
         "HELP!", true},
        {"0080100011000010001200001" + none.substr(20), 0, "\x80  SO", "HELP!", true},
        {"00821" + none, -1, "\x80  SO", "HELP!", false},
        {"0081100010", -1, "\x80  SO", "HELP!", false},
        {"00801"
         "0039900002"
         "0001000002" +
             none.substr(20),
         13, "    SO" + 1, "HELP!", true},
        {"1010100010\x02"
         "12\tAB\v",
         0, "12   ", "HELP!", true},
        {"1010100010\x02"
         "12",
         -1, "12   ", "HELP!", false},
    };
    for (const auto& one : cases) {
        const uint32_t before = m_input.GetChangeCount();
        EXPECT_EQ(Do(one.message), one.result) << one.message;
        EXPECT_EQ(Shown(m_input, 10, 5), one.shown) << one.message;
        EXPECT_EQ(Captured(m_input, 10, 5), one.captured) << one.message;
        EXPECT_EQ(m_input.GetChangeCount() > before, one.isSignalled) << one.message;
    }
    EXPECT_EQ(Shown(m_input, 86, 5), "  AB ");
}

// Type 002 has a sign number, a mode digit, a value of five digits, the drive and two names of 8;
// type 009 has names of 32. Mode 0 plays without end for value 0, but 00003 means three times.
// Mode 3 gives kWrongPlayMode, and the signs are still asked to play continuously.
TEST_F(RtdMessages, PlayOnEverySignOfTheirNumber) {
    const std::string longNames = "DScores" + std::string(26, ' ') + "Intro" + std::string(27, ' ');
    const struct {
        std::string message;
        int32_t result;
        uint32_t mode, value;
    } cases[] = {
        {"00207000000DScores  Intro   ", 0, LX_PLAY_CONTINUOUS, 0},
        {"002 7000003DScores  Intro   ", 0, LX_PLAY_NUM_TIMES, 3},
        {"00207100003DScores  Intro   ", 0, LX_PLAY_SINGLE_STEP, 3},
        {"00207200003DScores  Intro   ", 0, LX_PLAY_SEL_FRAME, 3},
        {"00907200002" + longNames, 0, LX_PLAY_SEL_FRAME, 2},
        {"00207300003DScores  Intro   ", 7, LX_PLAY_CONTINUOUS, 3},
        {"00207000000DScores  Missing ", 15, 0, 0},
        {"00208000000DScores  Intro   ", 5, 0, 0},
        {"00207000000DScores  ..\\Intro", 5, 0, 0},
        {"00207000000D..      Intro   ", 5, 0, 0},
        {"00207000000DScores", 5, 0, 0},
        {"00007", 0, LX_PLAY_BLANK, 0},
        {"00008", 5, 0, 0},
    };
    for (const auto& one : cases) {
        for (CSign* sign : {m_main, m_side}) sign->State()->request = {};
        EXPECT_EQ(Do(one.message), one.result) << one.message;
        for (CSign* sign : {m_main, m_side}) {
            EXPECT_EQ(sign->State()->request.code, one.mode) << one.message;
            EXPECT_EQ(sign->State()->request.value, one.value) << one.message;
        }
    }
    EXPECT_EQ(Do("555"), 4);
    // Type 900 is the one that replies bear, and it gets no reply.
    EXPECT_EQ(Do("90000"), -1);
}

TEST_F(RtdMessages, DimNothingWhenAConsoleAsksForData) {
    EXPECT_EQ(Do("0010701"), 0);
    EXPECT_EQ(Do("00107C00002DNews    Intro   000400028STV12N"), -1);
    EXPECT_EQ(m_main->Dimming()->mode, uint32_t{LX_DIM_MANUAL_BRIGHT});
}

// One sign that does not show selected frames is enough for kSelectFailed, while the other still
// goes to frame 12.
TEST_F(RtdMessages, SelectFramesAndTellOfOneFailureAmongSigns) {
    SelectFrames(*m_side);
    EXPECT_EQ(Do("003070012"), 14);
    EXPECT_EQ(m_side->State()->request.value, 12u);
    SelectFrames(*m_main);
    EXPECT_EQ(Do("003070013"), 0);
    EXPECT_EQ(Do("003080014"), 5);
    int32_t frame = 0;
    EXPECT_TRUE(GetRtdLastSelectedFrame(m_service, "MAIN", frame));
    EXPECT_EQ(frame, 13);
    EXPECT_FALSE(GetRtdLastSelectedFrame(m_service, "Other", frame));
}

// During a preview a blanking message finds no sign, and frames are put off: SetPreviewMode hands
// the missed ones to GoToFrame when it is switched off. So 13 arrives later although its reply was
// kNoSign.
TEST_F(RtdMessages, LeaveSignsAloneWhileTheyArePreviewed) {
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    EXPECT_EQ(Do("00007"), 5);
    EXPECT_EQ(Do("0010701"), 0);
    EXPECT_EQ(Do("0010706"), 6);
    SelectFrames(*m_main);
    ProcessLegacyMessage(m_service, m_input, "\r1122   FINAL");
    EXPECT_EQ(m_main->State()->request.code, kNoRequest);
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(m_main->State()->request.value, 12u) << "the board may say nothing more";
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    EXPECT_EQ(Do("003070013"), 5);
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(m_main->State()->request.value, 13u);
}

// The answer to a previewer's request may come after the preview has ended. Its text is then
// dropped, although the write gives 0, and its play message gives kNoSign. A request of the
// program itself lets both through.
TEST_F(RtdMessages, ThatAnswerAPreviewReachNoSignOnceItWasGivenUp) {
    const std::string request = Framed("801" + std::string(77, ' ') + "00010");
    const auto answer = [&] {
        EXPECT_EQ(Do("0040100010\x02Smith"), 0);
        return Do("00207000000DScores  Intro   ");
    };
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    m_input.SendToPort(request, RtdWriter::Previewer);
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(answer(), 5);
    EXPECT_EQ(Shown(m_input, 10, 5), "     ");
    m_input.SendToPort(request, RtdWriter::Program);
    EXPECT_EQ(answer(), 0);
    EXPECT_EQ(Shown(m_input, 10, 5), "Smith");
}

// Tens, units and hundreds are 2, 3 and 1, which makes frame 123. Side does not show selected
// frames, so it gets no request, but the frame is noted in it.
TEST_F(RtdMessages, OfTheLegacyProtocolFeedDimAndSelect) {
    SelectFrames(*m_main);
    ProcessLegacyMessage(m_service, m_input,
                         "\r123"
                         "31  SCORE");
    EXPECT_EQ(Shown(m_input, 0, 6), "SCORE ");
    EXPECT_EQ(m_main->State()->request.value, 123u);
    EXPECT_EQ(m_side->State()->request.code, kNoRequest);
    EXPECT_EQ(m_side->rtdSelectedFrame, 123u);
    EXPECT_EQ(m_main->Dimming()->mode, uint32_t{LX_DIM_MANUAL_DIM});

    // A character that is no digit counts as nothing, so x, 5 and x give frame 5. Flag 3 once more
    // writes no settings; the change to bright does.
    const uint64_t stamp = platform::SettingsStamp(platform::Hive::Machine);
    ProcessLegacyMessage(m_service, m_input, "\r1x53 ");  // too short
    ProcessLegacyMessage(m_service, m_input, "\r1x53x  11:2");
    EXPECT_EQ(Shown(m_input, 0, 6), "11:2E ");
    EXPECT_EQ(m_main->State()->request.value, 5u);
    EXPECT_EQ(platform::SettingsStamp(platform::Hive::Machine), stamp);
    ProcessLegacyMessage(m_service, m_input, "\r1005   ");
    EXPECT_EQ(m_main->Dimming()->mode, uint32_t{LX_DIM_MANUAL_BRIGHT});
    EXPECT_NE(platform::SettingsStamp(platform::Hive::Machine), stamp);
}

// Type 803 has one name of 32 and type 804 two, followed by nine digits of size and the data. The
// data are stored whole although the size here is 0.
TEST_F(RtdMessages, StoreInterfacesInTheirFolderOnly) {
    auto padded = [](std::string text, size_t size) { return text.append(size - text.size(), ' '); };
    auto stored = [](const char* path) {
        std::string bytes;
        return platform::ReadWhole(std::string("C:\\Signs\\Stats Interface\\") + path, bytes) ? "-" : bytes;
    };
    const std::string size(9, '0');
    EXPECT_EQ(Do("803" + padded("Baseball", 32) + size + "[Formats]"), 0);
    EXPECT_EQ(stored("Baseball\\Interface.ini"), "[Formats]");
    EXPECT_EQ(Do("804" + padded("Baseball", 32) + padded("Lions", 32) + size + "1"), 0);
    EXPECT_EQ(Do("804" + padded("Baseball", 32) + padded("Lions", 32) + size + "2"), 0);
    EXPECT_EQ(stored("Baseball\\Lions.lci"), "2");

    for (const char* name : {"..", "", "a\\b", "a/b", "C:", "a\x01"}) {
        EXPECT_EQ(Do("803" + padded(name, 32) + size + "x"), -1) << name;
        EXPECT_EQ(Do("804" + padded("Baseball", 32) + padded(name, 32) + size + "x"), -1) << name;
    }
    EXPECT_EQ(Do("803" + padded("Baseball", 32)), -1);
    EXPECT_EQ(platform::Find("C:\\Signs\\Stats Interface\\*").size(), 1u);
    EXPECT_EQ(platform::Find("C:\\Signs\\Stats Interface\\Baseball\\*").size(), 2u);
    m_service.dataPath = "C:\\Missing";
    EXPECT_EQ(Do("803" + padded("Baseball", 32) + size + "x"), -1);
}

// Without a setting the letter itself is the drive, in upper case; 1 is no letter and falls back
// to C.
TEST(RtdDrives, StandForFolders) {
    platform::TestRoot root;
    EXPECT_EQ(MapRtdDrive('d'), "D:\\ORVID");
    SuiteKey("Drive_Mapping").SetText("D", "E:\\Signs\\");
    EXPECT_EQ(MapRtdDrive('d'), "E:\\Signs");
    EXPECT_EQ(MapRtdDrive('1'), "C:\\ORVID");
}

}  // namespace

}  // namespace signservice
