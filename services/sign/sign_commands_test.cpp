#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

constexpr char kFile[] = "C:\\Intro.SQX";

std::string LastRequest(CSign& sign) {
    const PlayRequest request = std::exchange(sign.State().request, {});
    return std::to_string(request.code) + " " + request.file + " " + std::to_string(request.value);
}

TEST(SignCommands, AreUnderstoodOrRefused) {
    SignComputer computer;
    computer.SetSign("Main");
    computer.SetSign("North End");
    SaveSequence(kFile, computer.ConfigOf("Main"), 9);
    CSign& sign = computer.StartSign("Main");
    CSign& other = computer.StartSign("North End");
    SLoaderState& state = sign.State();
    state.currentSequence = kFile;
    state.currentMode = LX_PLAY_SEL_FRAME;

    const struct {
        const char* line;
        bool result;
        const char* request = "0  0";
        CSign* on = nullptr;
    } cases[] = {
        {"PlaySequence Local THIS C:\\Intro.SQX C 0", true, "1 C:\\Intro.SQX 0", &sign},
        {"playsequence local \"north end\" \"C:\\Intro.SQX\" n 5", true, "4 C:\\Intro.SQX 5", &other},
        {"PlaySequence Local THIS C:\\Intro.SQX X 0", false},
        {"PlaySequence Local THIS C:\\Intro.SQX C", false},
        {"PlaySequence Local THIS C:\\None.SQX C 0", true},
        {"StopSequence Local THIS", true, "5  0", &sign},
        {"BlankSign Local THIS", true, "6  0", &sign},
        {"BlankSign Remote THIS", false},
        {"BlankSign Local South", false},
        {"BlankSign Local", false},
        {"", false},
        {"NextQueueItem Local \"North End\"", true, "9  0", &other},
        {"SelectFrame Local THIS P", true, "3 C:\\Intro.SQX 0", &sign},
        {"SelectFrame Local THIS N", true, "3 C:\\Intro.SQX 1", &sign},
        {"SelectFrame Local THIS 7", true, "3 C:\\Intro.SQX 7", &sign},
        {"SendCalibrationFile Local THIS 8", true, "11  8", &sign},
        {"SendCalibrationFile Local THIS 9", false},
        {"RxSetFormat Local THIS PAL", true},
        {"RxSetFormat Local THIS NONE", false},
        {"RxSetWindow Local THIS 1 2 3", false},
        {"RxSetNamedColor Local THIS Warm", false},
        {"RxSendConfigFile Local THIS C:\\None.TXT", false},
        {"Hello Local THIS", true},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(sign.RunCommand(one.line), one.result) << one.line;
        EXPECT_EQ(LastRequest(one.on ? *one.on : sign), one.request) << one.line;
    }

    EXPECT_FALSE(sign.RunCommand("SetDimming Local THIS P 70"));
    EXPECT_FALSE(sign.RunCommand("SetDimming Local THIS M 256"));
    EXPECT_TRUE(sign.RunCommand("SetDimming Local THIS X 1"));
    EXPECT_EQ(sign.Dimming().offset, 0);
    EXPECT_TRUE(sign.RunCommand("SetDimming Local THIS D 500"));
    EXPECT_EQ(sign.Dimming().offset, 64);

    EXPECT_TRUE(sign.RunCommand("OpenWindow Local THIS 2 true 5 9"));
    EXPECT_TRUE(sign.RunCommand("OpenWindow Local \"North End\" 3 FALSE 0 0"));
    const CSignWindow& window = sign.State().windows[1];
    EXPECT_TRUE(window.isEnabled);
    EXPECT_EQ(window.row, 4);
    EXPECT_EQ(window.column, 8);
    EXPECT_TRUE(sign.RunCommand("OpenWindow Local THIS 2 FALSE 0 0"));
    EXPECT_FALSE(window.isEnabled);
    EXPECT_EQ(window.row, 4);
}

}  // namespace

}  // namespace signservice
