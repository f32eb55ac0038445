/*
 * Puts signs through the calls that clients make, and checks the answers, the request left for the
 * loader and the settings stored. In the fixture the threads wait, so a test writes the current
 * play into the state by hand, makes a call, and takes the request out again with RequestOf. A
 * restart is played by starting a sign of the same name again, which sees only what the first one
 * stored. The two tests with a driven computer let the threads run instead, and sleep until a
 * failed store has been tried again.
 */
#include "services/sign/sign.h"

#include <csignal>
#include <fstream>

#include <gmock/gmock.h>
#include <sys/resource.h>

#include "libs/datafile/registry.h"
#include "libs/schedulefile/schedule_file.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/store/settings_copy.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::OutBytes;

// Its 12 characters are built into the rooms that the tests below use, such as 12 and 13, 20, or
// 42 for the queue; another length would shift them all.
constexpr char kFile[] = "C:\\Intro.SQX";

// A sign whose threads wait, so that requests stay where they are.
class Sign : public testing::Test {
protected:
    // The sign has to be set before its configuration can be asked for, and the sequence is made
    // to that configuration so that the sign accepts it. No sign is started yet, which lets a test
    // change the settings first.
    void SetUp() override {
        m_computer.SetSign("Main");
        SaveSequence(kFile, m_computer.ConfigOf("Main"), 2);
    }
    // Each call starts another CSign, even for a name already started. The earlier one stays
    // usable, and both work on the same stored settings.
    CSign& Start(std::string_view name = "Main") { return m_computer.StartSign(name); }

    // The buffer is new for each call, so an empty result can mean that the sign refused to write
    // for lack of room.
    static std::string Text(const std::function<void(OutBytes&)>& get, size_t room = 300) {
        OutBytes text(room);
        get(text);
        return std::string(text.Text());
    }
    static std::string Queue(const CSign& sign, size_t room = 300) {
        return Text([&](OutBytes& text) { sign.GetQueue(text); }, room);
    }
    static std::string Status(const CSign& sign, size_t room = 300) {
        return Text([&](OutBytes& text) { sign.GetStatus(text); }, room);
    }

    SignComputer m_computer;
};

// "code file value", and how many single steps from there.
std::string RequestOf(CSign& sign) {
    // Taking the request leaves an empty one behind, so a second call answers "none" unless
    // something was asked for in between.
    const PlayRequest request = std::exchange(sign.State()->request, {});
    // Read before the reset, so that each request has to bring its own wake. One that was left
    // without waking the loader shows up as "untold" instead of passing unnoticed.
    const bool isToldToLoader = sign.State().loaderWake.IsSet();
    sign.State().loaderWake.Reset();
    if (request.code == kNoRequest) return "none";
    if (!isToldToLoader) return "untold";
    // Without a file two spaces meet, as in "6  0" for a blanked sign. Steps are added only if
    // there are some, as in "2 Other.SQX 7 +2".
    return std::to_string(request.code) + " " + std::string(platform::FileName(request.file)) + " " +
           std::to_string(request.value) + (request.steps ? " +" + std::to_string(request.steps) : "");
}

// A console that meets the number that it knows shows the queue from before.
TEST_F(Sign, CountsFromElsewhereAfterEachStart) {
    m_computer.SetSign("Again");
    const CSign &first = Start(), &again = Start("Again");
    EXPECT_NE(first.GetChangeFlag(), again.GetChangeFlag());
    EXPECT_NE(first.GetSchedChangeFlag(), again.GetSchedChangeFlag());
}

TEST_F(Sign, TakesRequestsInEachMode) {
    CSign& sign = Start();
    // Runs past the last known mode on purpose: 0 and whatever lies above LX_PLAY_CAL have to be
    // taken as mode 1, while the two modes that need data with them are refused and leave no
    // request.
    for (uint32_t mode = 0; mode <= 12; ++mode) {
        const bool needsData = mode == LX_PLAY_FRAME || mode == LX_PLAY_CAL;
        EXPECT_EQ(sign.PlaySequence(kFile, mode, 3, Store::No), !needsData) << mode;
        EXPECT_EQ(RequestOf(sign),
                  needsData ? "none" : std::to_string(mode == 0 || mode > LX_PLAY_CAL ? 1 : mode) + " Intro.SQX 3");
        EXPECT_EQ(sign.SetDefaultSequence(kFile, mode, 3, Store::No), !needsData) << mode;
    }
    // The default sequence turns unknown modes into continuous play too, not just the request.
    EXPECT_EQ(sign.State()->defaultSequence.code, uint32_t{LX_PLAY_CONTINUOUS});

    // A frame for 16 rows of 80 columns at one bit a lamp: 80 / 8 = 10 bytes a row, 160 in all.
    // One byte more is refused below.
    const std::string frame(16 * 10, 'x');
    // Each row keeps its own line number, so that a failure in the shared loop points to the row.
    // The rows run in order on one sign, so the last two meet a sign that has just been blanked.
    const struct {
        int line;
        std::function<bool()> ask;
        bool isTaken;
        const char* request;
    } cases[] = {
        {__LINE__, [&] { return sign.PlaySequence("", 1, 0, Store::No); }, false, "none"},
        {__LINE__, [&] { return sign.ShowFrame(frame); }, true, "8  1"},
        {__LINE__, [&] { return sign.ShowFrame(frame + 'x'); }, false, "none"},
        {__LINE__, [&] { return sign.SendCalibration(std::string(16 * 80 * 3, 'x'), 1); }, false, "none"},  // mono
        {__LINE__, [&] { return !sign.SendCalibrationFile(8); }, true, "none"},  // for the card, whatever plays
        {__LINE__, [&] { return !sign.SendCalibrationFile(9); }, false, "none"},
        {__LINE__, [&] { return sign.SendSignConfig(3); }, true, "none"},  // neither card nor video link takes one
        {__LINE__, [&] { return sign.NextItem(Store::No), true; }, true, "none"},  // nothing is queued
        {__LINE__, [&] { return sign.StopSequence(Store::No), true; }, true, "5  0"},
        {__LINE__, [&] { return sign.BlankSign(Store::No), true; }, true, "6  0"},
        {__LINE__, [&] { return sign.SelectFrame(1, Store::No); }, false, "none"},
        {__LINE__, [&] { return sign.SingleStepFrame(1); }, false, "none"},
    };
    // The request is taken out after each row, or it would be found again by the next one.
    for (const auto& one : cases) {
        EXPECT_EQ(one.ask(), one.isTaken) << one.line;
        EXPECT_EQ(RequestOf(sign), one.request) << one.line;
    }
    EXPECT_NE(sign.SetFaceEnable(1), 0u);
}

TEST_F(Sign, PlaysOnlyWhatIsMadeForIt) {
    CSign& sign = Start();
    // Gives back the path, so that a file can be saved within the check that uses it. The mark for
    // previews is set by opening the saved file once more.
    auto save = [](const char* path, SignConfig config, bool previewOnly = false) {
        SaveSequence(path, config, 1);
        if (!previewOnly) return path;
        CLxSequenceFile file;
        EXPECT_TRUE(file.Open(path, LxOpenEdit) && file.SetPreviewOnly(true) && file.Update());
        return path;
    };
    // The extension promises a sequence or a film but the content is neither, so a check of the
    // name alone would let these through.
    auto write = [](const char* path) {
        EXPECT_EQ(platform::WriteWhole(path, "RIFF, one would say"), 0u);
        return path;
    };
    SignConfig config = sign.Config();
    config.color = LX_QUAD16;  // as many bits
    EXPECT_TRUE(sign.CheckSequence(save("C:\\Quad.SQX", config)));
    config.color = LX_MONO4;
    EXPECT_FALSE(sign.CheckSequence(save("C:\\Mono4.SQX", config)));
    // Taken afresh from the sign, so that the rows are the only difference and the refusal cannot
    // come from the colour.
    config = sign.Config();
    config.rows = 8;
    EXPECT_FALSE(sign.CheckSequence(save("C:\\Rows.SQX", config)));
    EXPECT_FALSE(sign.CheckSequence(save("C:\\Preview.SQX", sign.Config(), true)));
    EXPECT_FALSE(sign.CheckSequence(write("C:\\Text.SQX")));
    EXPECT_FALSE(sign.CheckSequence(write("C:\\Text.Avi")));
    EXPECT_FALSE(sign.CheckSequence("C:\\None.SQX"));
    // The counterpart to the refusals: a file made for this sign still passes.
    EXPECT_TRUE(sign.CheckSequence(kFile));
}

TEST_F(Sign, SelectsAndStepsInWhatPlays) {
    CSign& sign = Start();
    // Stands in for the loader, which would fill in the current file and its last frame if it ran.
    sign.State()->current.file = kFile;
    sign.State()->lastFrame = 40;
    // A step back is asked for as a start at frame 1 and steps from there: from frame 5 to 4 that
    // is 1 and +3. From frame 0 it is frame 1 without steps. A selection past the last frame, 50
    // of 40, returns false but still leaves its request.
    const struct {
        int line;
        uint32_t mode, frame;
        std::function<bool()> ask;
        bool result;
        const char* request;
    } cases[] = {
        {__LINE__, LX_PLAY_SEL_FRAME, 1, [&] { return sign.SelectFrame(40, Store::No); }, true, "3 Intro.SQX 40"},
        {__LINE__, LX_PLAY_SEL_FRAME, 1, [&] { return sign.SelectFrame(50, Store::No); }, false, "3 Intro.SQX 50"},
        {__LINE__, LX_PLAY_SEL_FRAME, 1, [&] { return sign.SingleStepFrame(1); }, false, "none"},
        {__LINE__, LX_PLAY_SINGLE_STEP, 1, [&] { return sign.SelectFrame(2, Store::No); }, false, "none"},
        {__LINE__, LX_PLAY_SINGLE_STEP, 5, [&] { return sign.SingleStepFrame(0); }, true, "none"},
        {__LINE__, LX_PLAY_SINGLE_STEP, 5, [&] { return sign.SingleStepFrame(-1); }, true, "2 Intro.SQX 1 +3"},
        {__LINE__, LX_PLAY_SINGLE_STEP, 5, [&] { return sign.SingleStepFrame(7); }, true, "none"},
        {__LINE__, LX_PLAY_SINGLE_STEP, 0, [&] { return sign.SingleStepFrame(-1); }, true, "2 Intro.SQX 1"},
    };
    for (const auto& one : cases) {
        // Mode and frame are set again for each row, so that no row depends on the one before.
        sign.State()->current.code = one.mode;
        sign.State()->current.value = one.frame;
        EXPECT_EQ(one.ask(), one.result) << one.line;
        EXPECT_EQ(RequestOf(sign), one.request) << one.line;
    }

    // The loader has not begun with the other sequence yet.
    SaveSequence("C:\\Other.SQX", sign.Config(), 50);
    // Intro.SQX stays the current one with 40 frames while a request for Other.SQX waits. Frame 50
    // is accepted, so the selection goes by the waiting request and not by what plays.
    sign.State()->current.code = LX_PLAY_SEL_FRAME;
    EXPECT_TRUE(sign.PlaySequence("C:\\Other.SQX", LX_PLAY_SEL_FRAME, 1, Store::No));
    EXPECT_TRUE(sign.SelectFrame(50, Store::No));
    EXPECT_EQ(RequestOf(sign), "3 Other.SQX 50");
    EXPECT_TRUE(sign.PlaySequence("C:\\Other.SQX", LX_PLAY_SINGLE_STEP, 7, Store::No));
    // Steps add up in the waiting request instead of replacing each other: frame 7 and two single
    // steps become "7 +2".
    EXPECT_TRUE(sign.SingleStepFrame(1));
    EXPECT_TRUE(sign.SingleStepFrame(1));
    EXPECT_EQ(RequestOf(sign), "2 Other.SQX 7 +2");
    sign.BlankSign(Store::No);
    // The waiting request to blank counts already, though the current play still has a frame to
    // select. The refusal leaves that request in place.
    EXPECT_FALSE(sign.SelectFrame(2, Store::No));
    EXPECT_EQ(RequestOf(sign), "6  0");
}

TEST_F(Sign, QueuesWhatHasToWait) {
    CSign& sign = Start();
    EXPECT_TRUE(sign.QueueSequence(kFile, 4, 2, Store::No));  // dark
    EXPECT_TRUE(sign.QueueWindowEnable(2, 1));                // after it
    // The sequence before it is still only a request, and that is enough to make the window wait.
    EXPECT_FALSE(sign.State()->windows[1].isEnabled);
    EXPECT_EQ(RequestOf(sign), "4 Intro.SQX 2");
    sign.ClearQueue();

    sign.State()->current.code = LX_PLAY_CONTINUOUS;
    // The current play stays continuous throughout, so only the waiting request to blank or stop
    // can be why the sequence is passed on at once. RequestOf clears it before the second round.
    for (const auto stop : {&CSign::BlankSign, &CSign::StopSequence}) {
        (sign.*stop)(Store::No);
        EXPECT_TRUE(sign.QueueSequence(kFile, 1, 0, Store::No)) << "nothing will play that it could wait for";
        EXPECT_EQ(RequestOf(sign), "1 Intro.SQX 0");
    }

    // A default sequence holds nothing up, so the window changes at once instead of joining the
    // queue.
    sign.State()->current.isDefaultSequence = true;
    EXPECT_TRUE(sign.QueueWindowEnable(2, 1));
    EXPECT_TRUE(sign.State()->windows[1].isEnabled);

    sign.State()->current.isDefaultSequence = false;
    const uint32_t changes = sign.GetChangeFlag();
    // From here on entries have to wait. Mode 0 is queued as mode 1, as the list below shows.
    EXPECT_TRUE(sign.QueueSequence(kFile, 0, 0, Store::No));
    EXPECT_TRUE(sign.State().loaderWake.IsSet());
    EXPECT_TRUE(sign.QueueWindowEnable(2, 0));
    EXPECT_TRUE(sign.QueueWindowMove(2, 3, 16));
    EXPECT_FALSE(sign.QueueSequence("C:\\None.SQX", 1, 0, Store::No));
    EXPECT_FALSE(sign.QueueWindowMove(2, 17, 0));
    // Three entries were taken and two refused, and only those taken move the number.
    EXPECT_EQ(sign.GetChangeFlag(), changes + 3);
    // The entry that switches the window off is still in the queue, so the window keeps its state.
    EXPECT_TRUE(sign.State()->windows[1].isEnabled);

    const std::string all = "1\tC:\\Intro.SQX\t1\t0\n2\t2\t0\n3\t2\t3\t16\n";
    EXPECT_EQ(Queue(sign), all);
    EXPECT_EQ(Queue(sign, 42), all);  // 25 characters and the room for any move
    // The two lines before it take 25 characters, and 25 + 16 = 41 leaves no byte for the closing
    // zero, so the move is left out.
    EXPECT_EQ(Queue(sign, 41), all.substr(0, 25));
    // After the 19 characters of the first line, the window entry is counted as 10, and 29 is not
    // less than 29.
    EXPECT_EQ(Queue(sign, 29), all.substr(0, 19));
    // The first line has only 19 characters but is counted as 10 + 12 = 22, so even this room is
    // too small.
    EXPECT_EQ(Queue(sign, 22), "");
    while (sign.QueueWindowEnable(2, 0)) ASSERT_LT(sign.GetChangeFlag(), changes + 50'000) << "without end";
    // The loop before filled the queue until it refused an entry; stopping has to empty all of it.
    sign.StopSequence(Store::No);
    EXPECT_EQ(Queue(sign), "");
}

TEST_F(Sign, ComesBackAfterAPowerFailure) {
    ScheduleRow blank = {"1", "BLANK", " ", " 8:00", " 9:00", "1/1/1998", "12/31/2098"};
    ASSERT_EQ(SaveSchedule("C:\\Week.SDX", {blank}), 0u);
    auto stored = SuiteKey("Signs\\Main");
    stored.SetNumber("Power_Fail_State", 1);
    CSign& sign = Start();
    SaveSequence("C:\\Other.SQX", sign.Config(), 3);
    sign.PlaySequence(kFile, 4, 7, Store::Yes);
    // Not stored, so the next start has to come back with the seven passes asked for before it.
    sign.PlaySequence(kFile, 1, 0, Store::No);
    sign.SetDefaultSequence(kFile, 1, 0, Store::Yes);
    CSign& second = Start();
    EXPECT_EQ(RequestOf(second), "4 Intro.SQX 7");
    EXPECT_EQ(second.State()->defaultSequence.file, kFile);

    EXPECT_FALSE(sign.RunSchedule("C:\\None.SDX"));
    EXPECT_TRUE(sign.RunSchedule("C:\\Week.SDX"));
    CSign& third = Start();
    // The schedule is only awaited at first, and the stored sequence is asked for in the meantime.
    EXPECT_EQ(third.State()->schedule.awaited, "C:\\Week.SDX");
    EXPECT_EQ(RequestOf(third), "4 Intro.SQX 7") << "until the schedule has something";
    sign.EndSchedule();
    // Ending the schedule has overwritten the stored play as well, so a start finds nothing to ask
    // for until something is stored again.
    EXPECT_EQ(RequestOf(Start()), "none") << "the sign is blank then";
    sign.PlaySequence(kFile, 4, 7, Store::Yes);
    EXPECT_EQ(RequestOf(Start()), "4 Intro.SQX 7");
    sign.PlaySequence(kFile, LX_PLAY_SEL_FRAME, 1, Store::Yes);
    // Selecting a frame stores it within the sequence stored before: frame 3 comes back, not the 1
    // from the call that started it.
    EXPECT_TRUE(sign.SelectFrame(3, Store::Yes));
    EXPECT_EQ(RequestOf(Start()), "3 Intro.SQX 3");
    // Neither of these two is stored, so the next start still finds frame 3 of the first sequence.
    sign.PlaySequence("C:\\Other.SQX", LX_PLAY_SEL_FRAME, 1, Store::No);
    EXPECT_TRUE(sign.SelectFrame(2, Store::No));
    EXPECT_EQ(RequestOf(Start()), "3 Intro.SQX 3");
    // Blanking follows the same rule: without Store::Yes the stored sequence stays, with it the
    // text becomes empty.
    sign.BlankSign(Store::No);
    EXPECT_EQ(stored.GetText("Power_Fail_Sequence"), kFile);
    sign.BlankSign(Store::Yes);
    EXPECT_EQ(stored.GetText("Power_Fail_Sequence"), "");
}

TEST_F(Sign, StoresWhatItWasAskedForLast) {
    CSign& sign = Start();
    // Four operators ask at the same moment, and any of them may be last. The test only demands
    // that the state and the settings agree on which one it was. The numbers differ in every call,
    // round 2 using 8 to 11, so a value left from elsewhere cannot pass for the right one.
    for (uint32_t round = 0; round < 20; ++round) {
        std::vector<platform::Thread> operators;
        for (uint32_t i = 0; i < 4; ++i)
            operators.emplace_back("operator", [&, i] {
                sign.PlaySequence(kFile, 4, round * 4 + i, Store::Yes);
                sign.SetDimming(LX_DIM_MANUAL_LEVEL, static_cast<int32_t>(round * 4 + i));
            });
        // Has to come before the comparison, as the operators must be through with their calls by
        // then.
        operators.clear();
        ASSERT_EQ(SuiteKey("Signs\\Main").GetNumber("Power_Fail_Seq_Cnt"), sign.State()->request.value) << round;
        ASSERT_EQ(SuiteKey("Signs\\Main").GetText("DimmingData"), platform::Format("M, %d, 0", sign.Dimming()->level));
    }
}

// No file can grow while one exists.
class FullDisk {
public:
    FullDisk() {
        // By default this signal ends the process when a write passes the limit. Ignored, it lets
        // the write fail with an error, which is what the tests need.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_former);
        // Only the soft limit drops to 0. The hard one stays, since a process without privileges
        // could not raise it again and the destructor would fail to restore it.
        const rlimit none{0, m_former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    // The limit holds for the whole process, so the scope of the object has to end before anything
    // can be stored again.
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_former); }

private:
    rlimit m_former;
};

TEST(SignOnAFullDisk, StoresWhatItHasToAsSoonAsThereIsRoom) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    for (const char* path : {"C:\\A.SQX", "C:\\B.SQX"}) SaveSequence(path, computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const platform::SettingsKey stored = SuiteKey("Signs\\Main");
    // Stored while there is room, so that the checks below can tell an old order from a new one.
    EXPECT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    {
        const FullDisk full;
        // The order is taken although it cannot be stored; the trouble appears among the faults of
        // the sign instead.
        EXPECT_TRUE(sign.PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
        EXPECT_TRUE(sign.SetDimming(LX_DIM_MANUAL_LEVEL, 99));
        platform::Sleep(30'000);
    }
    EXPECT_EQ(stored.GetText("Power_Fail_Sequence"), "C:\\A.SQX");
    EXPECT_THAT(computer.Service().FaultsOf("Main"), testing::StartsWith("Orders cannot be stored yet"));
    // There is room again, and within these eleven seconds the sign has to store both orders by
    // itself and withdraw the fault.
    platform::Sleep(11'000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
    EXPECT_EQ(stored.GetText("Power_Fail_Sequence"), "C:\\B.SQX");
    EXPECT_EQ(stored.GetText("DimmingData"), "M, 99, 0");
    {
        const FullDisk full;
        EXPECT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
        platform::Sleep(1'000);
    }
    // B.SQX is still the stored one and A.SQX waits for room that has just come back. Stopping
    // must not lose it.
    sign.SignalStop();
    EXPECT_TRUE(sign.WaitForThreads(10'000));
    EXPECT_EQ(stored.GetText("Power_Fail_Sequence"), "C:\\A.SQX") << "the service was restarted";
}

TEST(SignWithDamagedSettings, StoresWhatItWasAskedForWhenTheyAreTakenBack) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    SaveSequence(kFile, computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    // The copy has to be made before the damage and before the order. It does not contain the
    // order, so finding that in the end proves that the sign stored it anew.
    platform::KeepSettings();
    const auto file = platform::RootFolder("settings") / "settings.db";
    // Opened for reading and writing, the file is not cut off: only its first 4096 bytes are
    // overwritten.
    std::fstream(file, std::ios::in | std::ios::out | std::ios::binary) << std::string(4096, 'x');
    EXPECT_TRUE(sign.PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::Yes));
    EXPECT_THAT(computer.Service().FaultsOf("Main"), testing::StartsWith("Orders cannot be stored yet"));
    ASSERT_TRUE(platform::TakeBackSettings());
    platform::Sleep(11'000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
    EXPECT_EQ(SuiteKey("Signs\\Main").GetText("Power_Fail_Sequence"), kFile);
}

TEST_F(Sign, ShowsOthersInItsWindows) {
    m_computer.SetSign("Quad", {.color = LX_QUAD16});
    const struct {
        const char *position, *expected;
    } cases[] = {{"1, 13", "Main\t1\t0\t8"},
                 {"2, 12", "Main\t1\t0\t8"},
                 {"0, 0", "Main\t1\t0\t0"},
                 {"4, 16", "Main\t1\t2\t16"},
                 {"-3, -7", "Main\t1\t-4\t-8"}};
    // The stored windows are numbered from 1. The sixth names a sign that does not exist, to show
    // what becomes of such a window.
    for (int i = 0; i < 6; ++i) {
        auto key = SuiteKey("Signs\\Quad\\Window" + std::to_string(i + 1));
        key.SetText("Sign", i < 5 ? "Main" : "Gone");
        key.SetText("Position", i < 5 ? cases[i].position : "1, 1");
        key.SetNumber("Enabled", 1);
    }
    Start();
    CSign& sign = Start("Quad");
    m_computer.Resume();
    std::string text;
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(sign.GetWindow(i, text)) << i;
        // Columns go down to a multiple of eight: 13 and 12 both become 8, and -7 becomes -8
        // rather than 0.
        EXPECT_EQ(text, cases[i].expected);
    }
    for (int i : {-1, 5, 6, 16}) EXPECT_FALSE(sign.GetWindow(i, text)) << i;
    // Stored as enabled, but switched off because its sign is missing.
    EXPECT_FALSE(sign.State()->windows[5].isEnabled);

    // A row and eight columns of the other sign have to be seen.
    const struct {
        int32_t window, row, column;
        bool isPlace;
    } moves[] = {{1, -15, -72, true}, {1, 16, 80, true}, {1, -16, 0, false}, {1, 0, -73, false},
                 {1, 17, 0, false},   {1, 0, 81, false}, {7, -1, 0, false},  {7, 0, -1, false},
                 {7, 0, 0, true},     {0, 0, 0, false},  {17, 0, 0, false},  {INT32_MIN, 0, 0, false}};
    for (const auto& move : moves) EXPECT_EQ(sign.WindowMove(move.window, move.row, move.column), move.isPlace);
    EXPECT_TRUE(sign.GetWindow(0, text));
    // The place from the second move: the refused ones after it have changed nothing.
    EXPECT_EQ(text, "Main\t1\t16\t80");
}

TEST_F(Sign, IsDimmed) {
    CSign& sign = Start();
    // In modes 0 and 2 the value is an offset kept within -64 and 64, in mode 5 a level kept
    // within 0 and 255. The rows build on each other: the offset of 64 from the second stays when
    // the level is set. Modes from 6 on are refused and change nothing.
    const struct {
        uint32_t mode;
        int32_t value;
        const char *stored, *status;
    } cases[] = {
        {0, -100, "D, 255, -64", "0\t1\t255\t-64\t0"}, {2, 100, "P, 255, 64", "2\t1\t255\t64\t0"},
        {5, 300, "M, 255, 64", "5\t1\t255\t64\t0"},    {5, -1, "M, 0, 64", "5\t1\t0\t64\t0"},
        {6, 1, "M, 0, 64", "5\t1\t0\t64\t0"},          {UINT32_MAX, 1, "M, 0, 64", "5\t1\t0\t64\t0"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(sign.SetDimming(one.mode, one.value), one.mode < 6);
        EXPECT_EQ(SuiteKey("Signs\\Main").GetText("DimmingData"), one.stored);
        EXPECT_EQ(Text([&](OutBytes& text) { sign.GetDimmingStatus(text); }), one.status);
    }
    EXPECT_TRUE(sign.dimmingChanged.IsSet());
    // A sign started afresh reads the dimming back from the settings.
    EXPECT_EQ(Text([&](OutBytes& text) { Start().GetConfig(text); }), "16\t80\t0\t3\t\t5\t1\t0\t64");

    sign.SetDimLevel(40);  // by the schedule, which leaves a level that was set by hand alone
    EXPECT_EQ(Text([&](OutBytes& text) { sign.GetDimmingStatus(text); }), "5\t1\t0\t64\t0");
    EXPECT_EQ(SuiteKey("Signs\\Main").GetText("DimmingData"), "M, 0, 64");
}

TEST_F(Sign, TellsHowItStandsWhereThereIsRoom) {
    CSign& sign = Start();
    EXPECT_EQ(Status(sign), "\t\t0\t6\t0\t0");
    sign.State()->current.file = kFile;
    sign.State()->current.code = LX_PLAY_NUM_TIMES;
    sign.State()->current.value = 12345;
    // The file is current, but no frame of it is on show yet, so its field stays empty.
    EXPECT_EQ(Status(sign), "\t\t0\t4\t12345\t0");
    EXPECT_EQ(Status(sign, 20), "");  // the room that a whole text of that sequence needs

    // The file has 12 characters and needs 13 bytes with its closing zero, so this buffer is one
    // too small and the next one just fits.
    OutBytes file(12), none(300);
    int32_t last, frame, mode, position, frames, kind;
    sign.GetSchedSeqStatus(none, file, last);
    EXPECT_EQ(file.Size(), 0u);
    OutBytes exact(13);
    sign.GetFrameStatus(exact, frame, mode, position, frames, kind);
    EXPECT_EQ(exact.Text(), kFile);
    EXPECT_EQ(mode, 4);
    // No pass has been made, so all of those asked for are still to come.
    EXPECT_EQ(position, 12345);

    const uint32_t changes = sign.GetChangeFlag();
    sign.SetDefaultSequence(kFile, 2, 5, Store::No);
    EXPECT_NE(sign.GetChangeFlag(), changes);
    // Refused for the file alone; the call below with one byte more gets it.
    EXPECT_FALSE(sign.GetDefaultSequence(file, mode, position));
    EXPECT_TRUE(sign.GetDefaultSequence(exact, mode, position));
    EXPECT_EQ(mode, 2);
    EXPECT_EQ(position, 5);

    EXPECT_EQ(Text([&](OutBytes& text) { sign.GetConfig(text); }, 31), "");
    // The text has just 20 characters, yet it takes 32 bytes of room, one more than the limit.
    EXPECT_EQ(Text([&](OutBytes& text) { sign.GetConfig(text); }, 32), "16\t80\t0\t3\t\t0\t1\t255\t0");
    EXPECT_EQ(Text([&](OutBytes& text) { sign.GetDimmingStatus(text); }, 16), "");
    EXPECT_EQ(Text([&](OutBytes& text) { sign.GetDimmingStatus(text); }, 17), "0\t1\t255\t0\t0");

    OutBytes slot(100), bulbs(160);
    EXPECT_TRUE(sign.GetPerfData(slot));
    EXPECT_EQ(slot.Size(), 100u);
    // The threads wait, so no picture has been made: the call fails, the time left is 0 and the
    // buffer stays empty.
    EXPECT_FALSE(sign.GetBulb(bulbs, &position));
    EXPECT_EQ(position, 0);
    EXPECT_EQ(bulbs.Size(), 0u);
}

TEST_F(Sign, IsPreviewed) {
    SuiteKey("Signs\\Main").SetNumber("RTDDimmingInput", 3);
    SuiteKey("Signs\\Main").SetText("Device", "\\\\.\\Mavec_0");
    CSign& sign = Start();
    CSign& preview = Start("_PREVIEW_Main");
    // Each has to know the other: the sign takes commands from its preview, and the preview copies
    // the play of the sign.
    sign.SetPartner(&preview);
    preview.SetPartner(&sign);
    EXPECT_TRUE(preview.IsPreview());
    EXPECT_EQ(preview.Config().columns, 80u);
    // The preview has the size of the sign but not its device.
    EXPECT_EQ(preview.Config().device, "");
    EXPECT_TRUE(sign.UsesRtdDimmingInput(3));
    EXPECT_FALSE(preview.UsesRtdDimmingInput(3));
    EXPECT_TRUE(preview.SetDimming(5, 1));
    // The dimming of a preview is accepted but leaves no key of its own in the settings.
    EXPECT_FALSE(
        platform::SettingsKey::Open(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", preview.Name())));

    sign.ApplyPreviewCommand();
    EXPECT_EQ(RequestOf(sign), "none");
    preview.PlaySequence(kFile, 3, 1, Store::Yes);
    // Set by hand because the loader waits. The selection then changes the frame in the request,
    // and the sign gets sequence and frame as one command.
    preview.State()->current.code = LX_PLAY_SEL_FRAME;
    preview.SelectFrame(2, Store::No);
    sign.ApplyPreviewCommand();  // the frame in its sequence
    EXPECT_EQ(RequestOf(sign), "3 Intro.SQX 2");
    preview.BlankSign(Store::Yes);
    sign.ApplyPreviewCommand();
    EXPECT_EQ(RequestOf(sign), "6  0");
    sign.ClearPreviewCommand();
    // A cleared command must not be applied again.
    sign.ApplyPreviewCommand();
    EXPECT_EQ(RequestOf(sign), "none");

    sign.State()->current.code = LX_PLAY_NUM_TIMES;
    sign.State()->current.file = kFile;
    sign.State()->current.value = 9;
    sign.State()->current.isDefaultSequence = true;
    // Takes away the request to blank that the preview still holds, so that the last check sees
    // only what was copied.
    RequestOf(preview);
    // Copying goes one way only, from the sign to its preview.
    EXPECT_FALSE(sign.CopyPartnerPlayState());
    EXPECT_TRUE(preview.CopyPartnerPlayState());
    // Checked before RequestOf, which takes the request out of the state.
    EXPECT_TRUE(preview.State()->request.isDefaultSequence);
    EXPECT_EQ(RequestOf(preview), "4 Intro.SQX 9");
}

}  // namespace

}  // namespace signservice
