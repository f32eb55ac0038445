/*
 * Plays sequences on simulated signs and compares what their cards show with the moments and
 * numbers that follow from the hold times in the files. A test starts its signs, saves sequences,
 * asks for one and lets time pass, while a watcher on the card of "Main" notes the pictures that
 * arrive. The notes are emptied when a measurement begins, and the first picture after that is
 * moment zero, so the times tell nothing of how long the request took; that is measured apart. The
 * fixture drives the clock, which is why exact times can be expected over minutes of play; the
 * last test runs on the machine's clock and reads the pictures made ahead instead of the card.
 */
#include "services/sign/playing/frame_gen.h"

#include <algorithm>
#include <functional>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/transitions/effects.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/picture_file.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::kTicksPerMillisecond;
using platform::Sleep;
using platform::Ticks;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::Pair;

// Cards count in whole milliseconds.
MATCHER(IsNear, "") {
    // The expected times are rounded too: a fifth step of 100/3 ms is due at 166.67 and written as
    // 167, while a card that cuts off the fraction reports 166.
    return std::abs(std::get<0>(arg) - std::get<1>(arg)) <= 1;
}

using Edit = std::function<void(tag_LX_GRP_HDR&)>;

// Signs play sequences whose frames are each filled with one number, and their cards note what they show.
class FrameGenTest : public testing::Test {
protected:
    // Milliseconds since the first picture, and the number in its upper left corner.
    using Shown = std::vector<std::pair<int64_t, int>>;

    // Builds a file by chained calls, each of which appends one frame and gives the same object
    // back. Frames are numbered from 1 in the order of the calls, and commands, data and includes
    // count as well, which matters when a test selects a frame by its number.
    class Sequence {
    public:
        // The size comes from the same configuration as the file's rows, columns and colour, so
        // that filling a frame covers its bulbs exactly.
        Sequence(const std::string& path, const SignConfig& sign) : m_bytes(sign.FrameBytes()) {
            m_file.OpenCreate(path, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns), sign.color,
                              sign.pixelTech);
        }
        // Only here is the file written. A chain that begins with Save ends with its statement, so
        // the temporary dies at the semicolon and the sequence is on the disk before the next line
        // asks for it.
        ~Sequence() { EXPECT_TRUE(m_file.Update()) << m_file.GetPtrToErrorString(); }

        // Hold times and the like count in 1/120 s.
        Sequence& Picture(
            int number, uint32_t holdTime, const Edit& edit = [](auto&) {}) {
            auto& frame = AddFrame<CLxGphFrame>(m_file, "grp ");
            std::fill_n(frame.BulbData(), m_bytes, std::byte(number));
            frame.GphHdr()->holdTime = holdTime;
            edit(*frame.GphHdr());
            return *this;
        }
        Sequence& LiveData(uint32_t holdTime) {
            AddFrame<CLxDataFrame>(m_file, "dat ").GphHdr()->holdTime = holdTime;
            return *this;
        }
        Sequence& Include(const std::vector<std::string>& paths) {
            AddIncludes(m_file, paths);
            return *this;
        }
        Sequence& Command(const char* line) {
            EXPECT_EQ(AddFrame<CLxCmdFrame>(m_file, "cmd ").AddCommand(line), 0);
            return *this;
        }
        Sequence& Data(uint32_t holdTime) {
            AddFrame<CLxTxdFrame>(m_file, "txd ").TxdFrame()->holdTime = holdTime;
            return *this;
        }

    private:
        CLxSequenceFile m_file;
        const size_t m_bytes;
    };

    // Takes the dimensions of "Main", so the tests call Start first, which sets them. A call with
    // nothing chained to it writes a sequence without frames.
    Sequence Save(const std::string& path) { return {path, m_computer.ConfigOf("Main")}; }

    // Gives the sign once it is ready to play. Without a card there is nothing to watch: m_shown
    // stays empty, and such a test has to read the pictures of the frame generator.
    CSign& Start(const TestSign& config = {.hasCard = true}) {
        m_computer.SetSign("Main", config);
        CSign& sign = m_computer.StartSign("Main");
        m_computer.Resume();
        if (VirtualCard* card = m_computer.CardOf("Main")) {
            card->Watch([this](const SignPicture& picture) {
                // Emptying m_shown is therefore all it takes to begin a new measurement; m_start
                // moves along with the next picture.
                if (m_shown.empty()) m_start = picture.since;
                // The half millisecond keeps a difference that is a few ticks short of a whole
                // millisecond from being cut down to the one below.
                const int64_t time = picture.since - m_start + kTicksPerMillisecond / 2;
                m_shown.emplace_back(time / kTicksPerMillisecond,
                                     picture.bulbs.empty() ? 0 : uint8_t(picture.bulbs[0]));
            });
        }
        // The frame thread starts the card and pauses for half a second before it plays anything.
        // Ten seconds put this behind, so that it does not enter into the times measured later.
        Sleep(10'000);
        return sign;
    }

    // The first one of a sign, open from its start on.
    static void SetWindow(const char* sign, const char* other, const char* position) {
        auto key = SuiteKey("Signs\\" + std::string(sign) + "\\Window1");
        key.SetText("Sign", other);
        key.SetText("Position", position);
        key.SetNumber("Enabled", 1);
    }

    // What is shown for some time from here on.
    Shown See(int milliseconds) {
        // A picture that is already on the card is not among the results, only those that arrive
        // from now on. Tests that take the last one with back() thus rely on at least one new
        // picture in that time.
        m_shown.clear();
        Sleep(milliseconds);
        return m_shown;
    }
    // How long it takes until the card shows the number.
    int64_t WaitFor(int number) {
        const int64_t start = Ticks();
        // The number has to arrive anew, even if the card shows it already, and the loop ends with
        // nothing else. Callers wait for what the request before must bring.
        m_shown.clear();
        while (m_shown.empty() || m_shown.back().second != number) Sleep(1);
        return (Ticks() - start) / kTicksPerMillisecond;
    }

    // The watcher on the card writes to these two. They stand before m_computer because members
    // are destroyed in reverse order: the computer with its cards goes first, while they still
    // exist.
    Shown m_shown;
    int64_t m_start = 0;
    SignComputer m_computer{{.isDriven = true}};
};

// Hold times of 60, 30 and 120 are 500, 250 and 1000 ms, and 0 still takes one picture of 33 ms.
// The data frame shows nothing new but has its second: the second 6 comes at 1033, its picture
// ends at 1066, and 2 follows at 2066.
TEST_F(FrameGenTest, SequencesPlayFrameAfterFrame) {
    CSign& sign = Start();
    Save("C:\\B.SQX").Picture(5, 30).Picture(6, 0);
    Save("C:\\A.SQX")
        .Picture(1, 60)
        .Include({"B.SQX", "B.SQX"})
        .Data(120)
        .Command("SetDimming Local THIS M 200")
        .Picture(2, 120);
    const int64_t asked = Ticks();
    ASSERT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_THAT(See(3600), ElementsAre(Pair(0, 1), Pair(500, 5), Pair(750, 6), Pair(783, 5), Pair(1033, 6),
                                       Pair(2066, 2), Pair(3066, 1), Pair(3566, 5)));
    EXPECT_LT(m_start - asked, 5 * kTicksPerMillisecond);

    // After 3600 ms the second round is within the first B.SQX. The path and the two frames are
    // those of the included file, while the single pass is that of A.SQX, as B.SQX has already
    // been through twice.
    const FrameOnShow shown = sign.State()->shown;
    EXPECT_EQ(shown.sequence, "C:\\B.SQX");
    EXPECT_EQ(shown.frameCount, 2u);
    EXPECT_EQ(shown.passes, 1u);
    EXPECT_EQ(sign.Counters()->framesLate, 0u);
}

TEST_F(FrameGenTest, SequencesPlayInTimeHoweverDeepTheyLie) {
    CSign& sign = Start();
    const auto path = [](int level) { return "C:\\" + std::to_string(level) + ".SQX"; };
    // Files 0 to 7 fill the eight levels that the composer has. Each of the first seven includes
    // the next one twice, so one round shows the single picture 2^7 = 128 times, and between two
    // pictures up to seven levels end and begin again. At 500 ms each, 120 seconds make 240
    // pictures.
    for (int level = 0; level < 7; ++level) Save(path(level)).Include({path(level + 1), path(level + 1)});
    Save(path(7)).Picture(1, 60);
    ASSERT_TRUE(sign.PlaySequence(path(0), LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_THAT(See(120'000), testing::SizeIs(240));
    EXPECT_EQ(sign.Counters()->framesLate, 0u);
}

// The second picture is due at 10,000 ms and made about 333 ms earlier. If the command ran when
// its frame is read, the level would change near 9667; it has to wait until shortly before the
// picture.
TEST_F(FrameGenTest, CommandsRunWhenTheNextFrameShows) {
    CSign& sign = Start();
    Save("C:\\A.SQX").Picture(1, 1200).Command("SetDimming Local THIS M 200").Picture(2, 1200);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    const auto levelAt = [&](int milliseconds) {
        platform::SleepUntil(m_start + milliseconds * kTicksPerMillisecond);
        return int{sign.Dimming()->level};
    };
    // Must come before levelAt, since m_start is set by the first picture that arrives in here.
    See(9000);
    EXPECT_EQ(levelAt(9930), 127);
    EXPECT_EQ(levelAt(9950), 200);
}

TEST_F(FrameGenTest, CommandsOfFramesThatAreNotReachedDoNotRun) {
    CSign& sign = Start();
    Save("C:\\B.SQX").Picture(2, 1200);
    Save("C:\\A.SQX").Picture(1, 1200).Command("PlaySequence Local THIS C:\\B.SQX C 0");
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // At 9800 ms the command frame has been read, as that happens about 333 ms before the end of
    // the picture at 10,000, but its command has not run. Blanking takes it back; otherwise B.SQX
    // would start and 2 would follow the dark picture.
    See(9800);
    sign.BlankSign(Store::Yes);
    EXPECT_THAT(See(5000), ElementsAre(Pair(testing::_, 0)));
}

// The other sign counts what it is asked for.
TEST_F(FrameGenTest, CommandsThatStayAloneRunOnce) {
    m_computer.SetSign("Other");
    CSign& other = m_computer.StartSign("Other");
    CSign& sign = Start();
    Save("C:\\A.SQX").Picture(1, 60).Command("BlankSign Local Other");
    Save("C:\\B.SQX").Command("BlankSign Local Other").Command("BlankSign Local Other");
    Save("C:\\All.SQX").Include({"B.SQX"});
    // The count is kept in the closure from one call to the next, so each result covers what came
    // since the call before. The ten seconds let the commands of one order finish before they
    // could be counted with the next.
    auto runsSince = [&, asked = other.State()->askCount](const std::function<void()>& order) mutable {
        order();
        Sleep(10'000);
        return other.State()->askCount - std::exchange(asked, other.State()->askCount);
    };
    const auto play = [&](const char* path, uint32_t mode, uint32_t value) {
        return [&sign, path, mode, value] { EXPECT_TRUE(sign.PlaySequence(path, mode, value, Store::No)); };
    };
    // Frame 2 is the command. It stays selected for ten seconds and is read again meanwhile, yet
    // it runs once; selecting it anew, after frame 1, lets it run again.
    EXPECT_EQ(runsSince(play("C:\\A.SQX", LX_PLAY_SEL_FRAME, 2)), 1u);
    EXPECT_EQ(runsSince([&] { sign.SelectFrame(1, Store::No); }), 0u);
    EXPECT_EQ(runsSince([&] { sign.SelectFrame(2, Store::No); }), 1u);
    // Nothing in All.SQX takes time, so its rounds would follow each other without end. The two
    // commands run in the first round only.
    EXPECT_EQ(runsSince(play("C:\\All.SQX", LX_PLAY_CONTINUOUS, 0)), 2u);
    // A counted play is different: three plays of two commands make six, although they take no
    // time either.
    EXPECT_EQ(runsSince(play("C:\\B.SQX", LX_PLAY_NUM_TIMES, 3)), 6u);
    // The picture gives each round 500 ms, so ten seconds hold 20 rounds with one command each.
    EXPECT_EQ(runsSince(play("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0)), 20u) << "with each round";
}

TEST_F(FrameGenTest, EffectsTakeTheirTimes) {
    // Multiplies before it rounds, so that thirds of 100 ms do not drift: 0, 33, 67, 100, 133,
    // 167.
    const auto every = [](double milliseconds, int count) {
        std::vector<int64_t> times;
        for (int i = 0; i < count; ++i) times.push_back(std::llround(i * milliseconds));
        return times;
    };
    const auto then = [](std::vector<int64_t> times, int64_t next) {
        times.push_back(next);
        return times;
    };
    // The picture under test is held for 240/120 s, which is 2000 ms, and the last time in a row
    // is when picture 2 arrives. A step lasts its delay in 1/120 s and one picture of 33.3 ms on
    // top: a delay of 20 gives 166.7 + 33.3 = 200 ms.
    const struct {
        const char* what;
        Edit edit;
        std::vector<int64_t> times;
    } cases[] = {
        {"five steps of 16 columns, then the picture itself",
         [](auto& frame) {
             // The hold time begins when the picture is complete: five steps end at 166.7 ms, and
             // 2000 ms later it is 2167.
             frame.entryEffect = kTransScrollLeft;
             frame.entryMultiplier = 16;
         },
         then(every(100 / 3.0, 6), 2167)},
        {"slow steps become short ones",
         [](auto& frame) {
             // A delay of 116 makes 966.7 + 33.3 = 1000 ms for a step, 5000 ms for the five. They
             // are shown as 40 steps of 125 ms, which cover the same way in the same time; the
             // whole picture follows at 5000 and the next one at 7000.
             frame.entryEffect = kTransScrollLeft;
             frame.entryMultiplier = 16;
             frame.entryDelay = 116;
         },
         then(every(125, 41), 7000)},
        {"nine steps, and the last one for the rest",
         [](auto& frame) {
             // A hold effect runs within the hold time and does not lengthen it: 2000 ms hold ten
             // pictures of 200 ms, at 0 to 1800.
             frame.holdEffect = kHoldTwinkle;
             frame.holdDelay = 20;
         },
         then(every(200, 10), 2000)},
        {"out into the dark",
         [](auto& frame) {
             // An exit effect comes on top of the hold time. Two steps of 66.7 + 33.3 = 100 ms
             // begin at 2000, so the next picture is due at 2200.
             frame.exitEffect = kTransScrollLeft;
             frame.exitMultiplier = 40;
             frame.exitDelay = 8;
         },
         {0, 2000, 2100, 2200}},
        {"five steps along a gradient",
         [](auto& frame) {
             frame.entryEffect = kTransGradient;
             frame.entryMultiplier = 51;
             std::strcpy(frame.gradientMap, "Wipe");
         },
         then(every(100 / 3.0, 6), 2167)},
        {"a gradient that there is not", [](auto& frame) { frame.entryEffect = kTransGradient; }, {0, 2000}},
    };
    // The name in the frame's gradientMap, "Wipe", is looked up as a bitmap in the folder
    // Transitions below this path.
    m_computer.Service().dataPath = "C:";
    ASSERT_EQ(platform::MakeFolder("C:\\Transitions"), 0u);
    ASSERT_EQ(platform::WriteWhole("C:\\Transitions\\Wipe.bmp", platform::WriteBmp(platform::Bitmap(8, 8, 8))), 0u);
    CSign& sign = Start();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // The second picture stays for ten seconds, longer than the nine that are watched, so no
        // second round adds times to the list.
        Save("C:\\A.SQX").Picture(1, 240, each.edit).Picture(2, 1200);
        sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        std::vector<int64_t> times;
        for (const auto& [time, number] : See(9000)) times.push_back(time);
        EXPECT_THAT(times, testing::Pointwise(IsNear(), each.times));
    }
}

TEST_F(FrameGenTest, LiveDataIsDrawnWhenItChanges) {
    CSign& sign = Start();
    Save("C:\\A.SQX").LiveData(240).Picture(1, 120);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // The live frame holds for 2000 ms. Its closing picture takes the last 33.3 ms, from 1966 on,
    // though it looks like the first; the round ends at 3000, just after the watch does.
    EXPECT_THAT(See(3000), ElementsAre(Pair(0, 0), Pair(1966, 0), Pair(2000, 1)))
        << "it begins and ends with a picture, and nothing changes";
    EXPECT_EQ(sign.Counters()->framesLate, 0u);
}

TEST_F(FrameGenTest, FramesAreSteppedAndSelected) {
    CSign& sign = Start();
    Save("C:\\B.SQX").Picture(8, 10);
    Save("C:\\A.SQX")
        .Picture(1, 10)
        .Picture(2, 10, [](auto& frame) { frame.holdEffect = kHoldTwinkle; })
        .Include({"B.SQX"})
        .Picture(4, 10, [](auto& frame) {
            frame.exitEffect = kTransWandDown;
            frame.exitMultiplier = 8;
        });

    // In single steps the picture does not leave after its hold time of 83 ms: twenty seconds
    // bring no third picture.
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_SINGLE_STEP, 2, Store::No);
    EXPECT_THAT(See(20'000), ElementsAre(Pair(0, testing::_), Pair(33, 2))) << "the effect, and then it stays";
    const auto step = [&](int by) {
        EXPECT_TRUE(sign.SingleStepFrame(by));
        return See(20'000).back().second;
    };
    // The included file stands in the place of frame 3, so its picture is one step like the
    // others. After 4, the last one, the sequence begins again with 1.
    EXPECT_EQ(step(1), 8);
    EXPECT_EQ(step(1), 4);
    EXPECT_EQ(step(1), 1);
    EXPECT_THAT(m_shown, testing::Contains(Pair(testing::_, 0))) << "the one before leaves with its effect";
    EXPECT_EQ(step(1), 2);
    EXPECT_EQ(step(-1), 1);

    // Numbers outside 1 to 4, here 40 and below 0, leave the sign dark instead of showing a
    // neighbour, and a later selection of a valid frame brings it back. The limit of 400 ms leaves
    // room for the 333 ms by which pictures are made ahead.
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_SEL_FRAME, 40, Store::No);
    EXPECT_LT(WaitFor(0), 400) << "it has no such frame";
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_SEL_FRAME, 4, Store::No);
    EXPECT_LT(WaitFor(4), 400);
    Sleep(1000);
    EXPECT_TRUE(sign.SelectFrame(1, Store::No));
    EXPECT_LT(WaitFor(1), 400);
    EXPECT_TRUE(sign.SelectFrame(0, Store::No));
    EXPECT_LT(WaitFor(0), 400);
    EXPECT_THAT(See(100'000), testing::Each(Pair(testing::_, 0)));
    EXPECT_TRUE(sign.SelectFrame(1, Store::No));
    EXPECT_LT(WaitFor(1), 400);
}

TEST_F(FrameGenTest, StepsGoThroughIncludedSequences) {
    CSign& sign = Start();
    Save("C:\\B.SQX").Picture(1, 10).Picture(2, 10).Picture(3, 10);
    Save("C:\\C.SQX").Picture(4, 10);
    Save("C:\\All.SQX").Include({"B.SQX"}).Include({"C.SQX"}).Picture(5, 10);
    Save("C:\\Single.SQX").Include({"B.SQX"});
    const auto walk = [&](const char* path, std::initializer_list<int> steps) {
        sign.PlaySequence(path, LX_PLAY_SINGLE_STEP, 1, Store::No);
        std::vector<int> seen = {See(5000).back().second};
        for (int step : steps) {
            EXPECT_TRUE(sign.SingleStepFrame(step));
            seen.push_back(See(5000).back().second);
        }
        return seen;
    };
    // Steps forward go round, from 5 to 1, but a step back from the first picture stays there: the
    // two -1 after the second 2 both give 1. Going back from 4 to 3 leads out of C.SQX into the
    // end of B.SQX.
    EXPECT_THAT(walk("C:\\All.SQX", {1, 1, 1, 1, 1, 1, -1, -1, 1, 1, 1, -1}),
                ElementsAre(1, 2, 3, 4, 5, 1, 2, 1, 1, 2, 3, 4, 3));
    EXPECT_THAT(walk("C:\\Single.SQX", {1, 1, 1, 1}), ElementsAre(1, 2, 3, 1, 2));

    sign.PlaySequence("C:\\All.SQX", LX_PLAY_SINGLE_STEP, 1, Store::No);
    // No time passes between these, so the steps have to add up before a picture of any of them is
    // on the sign: from 1 to 2, 3, 4 and back to 3.
    for (int step : {1, 1, 1, -1}) EXPECT_TRUE(sign.SingleStepFrame(step)) << "right after each other";
    EXPECT_EQ(See(5000).back().second, 3);
    EXPECT_TRUE(sign.ShowFrame(std::string(sign.Config().FrameBytes(), '\x55')));
    // The frame that a program shows takes the place of the sequence without moving it; the
    // position reached by steps outlives it, and the next step goes on from 3.
    EXPECT_EQ(See(5000).back().second, 0x55);
    sign.EndFrame({});
    EXPECT_EQ(See(5000).back().second, 3) << "as before";
    EXPECT_TRUE(sign.SingleStepFrame(1));
    EXPECT_EQ(See(5000).back().second, 4);

    // The pictures 1 to 4 are frames 1, 4, 6 and 7. Command frames are passed over by a step and
    // do not count as pictures, forwards or backwards.
    Save("C:\\Slow.SQX")
        .Picture(1, 10)
        .Command("")
        .Command("")
        .Picture(2, 10)
        .Command("")
        .Picture(3, 10)
        .Picture(4, 10);
    sign.PlaySequence("C:\\Slow.SQX", LX_PLAY_SINGLE_STEP, 1, Store::No);
    Sleep(5000);
    // Steps follow after 20 ms, less than the 33 ms of one picture, so a step meets the one before
    // while it is still being carried out. What counts is where it all ends: {1, 1, -1} from 1
    // goes to 2, 3 and back to 2.
    const auto afterQuick = [&](std::initializer_list<int> steps) {
        for (int step : steps) {
            EXPECT_TRUE(sign.SingleStepFrame(step));
            Sleep(20);  // the commands are on their way
        }
        Sleep(5000);
        return int(m_computer.CardOf("Main")->Picture().bulbs[0]);
    };
    EXPECT_EQ(afterQuick({1, 1}), 3);
    EXPECT_EQ(afterQuick({-1, -1}), 1);
    EXPECT_EQ(afterQuick({1, 1, -1}), 2);
}

TEST_F(FrameGenTest, BlankSignsStayDark) {
    CSign& sign = Start();
    Save("C:\\A.SQX").Picture(1, 120).Picture(2, 4).Picture(3, 4);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // A round takes 1000 + 33 + 33 ms, so this is about 267 ms into the third one, with the long
    // picture on the sign.
    Sleep(2400);
    sign.BlankSign(Store::No);
    EXPECT_LT(WaitFor(0), 400);
    // Three dark pictures in 70 seconds mean that it is repeated about every 20 seconds, with
    // nothing new asked for.
    EXPECT_THAT(See(70'000), testing::AllOf(testing::SizeIs(3), testing::Each(Pair(testing::_, 0))))
        << "the card is told again, it may have been away";
}

TEST_F(FrameGenTest, CountedPlaysGoOnWithTheQueueAndThenTheDefault) {
    CSign& sign = Start();
    for (int i = 1; i <= 3; ++i) Save("C:\\" + std::to_string(i) + ".SQX").Picture(i, 60);
    ASSERT_TRUE(sign.SetDefaultSequence("C:\\3.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    ASSERT_TRUE(sign.PlaySequence("C:\\1.SQX", LX_PLAY_NUM_TIMES, 2, Store::No));
    ASSERT_TRUE(sign.QueueSequence("C:\\2.SQX", LX_PLAY_NUM_TIMES, 1, Store::No));
    // After the two plays of 1 the sign goes dark at 1000. That picture could stay for 200 ms, but
    // the queued sequence takes over after one picture, at 1033. Its single play ends in the same
    // way at 1533, and the default follows at 1566 and repeats.
    EXPECT_THAT(See(2500), ElementsAre(Pair(0, 1), Pair(500, 1), Pair(1000, 0), Pair(1033, 2), Pair(1533, 0),
                                       Pair(1566, 3), Pair(2066, 3)));
}

// What the queue holds besides may be of no use: the next thing comes all the same, and the last picture has its time.
TEST_F(FrameGenTest, CountedPlaysEndInTime) {
    CSign& sign = Start();
    for (int i = 1; i <= 3; ++i) Save("C:\\" + std::to_string(i) + ".SQX").Picture(i, 60);
    // The queue is filled while the counted play is still running, whose end at 500 ms is what
    // makes the sign look into it.
    const auto playAndQueue = [&](const std::function<void()>& queue) {
        EXPECT_TRUE(sign.PlaySequence("C:\\1.SQX", LX_PLAY_NUM_TIMES, 1, Store::No));
        queue();
        return See(1100);
    };
    // Goes first, as there is no default yet: the sign turns dark at 500 and stays so with that
    // same picture.
    EXPECT_THAT(playAndQueue([] {}), ElementsAre(Pair(0, 1), Pair(500, 0)));
    ASSERT_TRUE(sign.SetDefaultSequence("C:\\3.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    const auto withDefault = ElementsAre(Pair(0, 1), Pair(500, 0), Pair(533, 3), Pair(1033, 3));
    EXPECT_THAT(playAndQueue([&] { sign.QueueWindowEnable(1, 1); }), withDefault);
    EXPECT_THAT(playAndQueue([&] {
                    sign.QueueSequence("C:\\2.SQX", LX_PLAY_NUM_TIMES, 1, Store::No);
                    platform::Delete("C:\\2.SQX");
                }),
                withDefault);
}

// Pictures are made a third of a second ahead. What the card has not shown of them is taken back.
TEST_F(FrameGenTest, WhatIsAskedForComesAtOnce) {
    // One picture takes 33.3 ms, and this is the next whole number above it. A request may wait
    // for the picture now on the card, but not for the 333 ms of pictures made after it.
    constexpr int kPicture = 34;  // milliseconds
    CSign& sign = Start();
    Save("C:\\Film.SQX").Picture(1, 4).Picture(2, 4).Picture(3, 4);
    Save("C:\\Still.SQX").Picture(9, 1200);
    Save("C:\\Slow.SQX").Picture(7, 1200, [](auto& frame) { frame.entryEffect = kTransScrollLeft; });
    for (int i = 0; i < 3; ++i) {
        sign.PlaySequence("C:\\Film.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        EXPECT_LE(WaitFor(1), kPicture);
        // Moves the request by 10 ms in each round, so that it falls on different moments within a
        // picture of 33 ms.
        Sleep(1000 + 10 * i);
        sign.PlaySequence("C:\\Still.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        EXPECT_LE(WaitFor(9), kPicture);
        Sleep(1000);
        sign.PlaySequence("C:\\Slow.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        Sleep(1000);
        sign.PlaySequence("C:\\Film.SQX", LX_PLAY_SEL_FRAME, 2, Store::No);
        EXPECT_LE(WaitFor(2), kPicture);
        sign.BlankSign(Store::No);
        EXPECT_LE(WaitFor(0), kPicture);
    }
    EXPECT_EQ(sign.Counters()->framesLate, 0u);
}

// Everything that needs no card goes on, at the same times.
TEST_F(FrameGenTest, SignsPlayWithoutCards) {
    CSign& sign = Start({});
    Save("C:\\A.SQX").Picture(1, 60).Picture(2, 60);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // Reads what is due at this moment from the pictures made ahead; -1 remains if there is none.
    const auto numberNow = [&] {
        int number = -1;
        sign.FrameGen().Pictures().ReadAt(Ticks(), [&](const ShownPicture& seen) { number = int(seen.bulbs[0]); });
        return number;
    };
    // A round takes 1000 ms, so 100 rounds are over. The ten milliseconds allow for the start of
    // the first picture; after that 490 ms are still within picture 1 and 510 ms within picture 2.
    Sleep(100'000 + 10);
    EXPECT_EQ(numberNow(), 1);
    Sleep(480);
    EXPECT_EQ(numberNow(), 1);
    Sleep(20);
    EXPECT_EQ(numberNow(), 2);
    EXPECT_EQ(sign.State()->shown.passes, 100u);
    EXPECT_EQ(sign.Counters()->framesLate, 0u);
}

// Each sees the other, and neither waits for the other's lock.
TEST_F(FrameGenTest, WindowsFollowTheirSigns) {
    m_computer.SetSign("Other", {.columns = 16});
    SetWindow("Main", "Other", "1,1");
    SetWindow("Other", "Main", "9,9");
    CSign& other = m_computer.StartSign("Other");
    CSign& sign = Start();
    Save("C:\\A.SQX").Picture(1, 240).Picture(2, 240, [](auto& frame) {
        frame.entryEffect = kTransScrollRight;
        frame.entryMultiplier = 8;
    });
    SaveSequence("C:\\B.SQX", m_computer.ConfigOf("Other"), 2, [](int number, CLxGphFrame& frame) {
        std::fill_n(frame.BulbData(), 32, std::byte(0x10 * number));
        frame.GphHdr()->holdTime = 120;
    });
    other.PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // The other sign changes each 1000 ms, so it is 750 ms into its first picture when this one
    // starts. Its changes are therefore expected at 250, 1250 and 2250.
    Sleep(750);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);

    // In the window, and right of it, where a picture scrolls in that never was in the window.
    std::vector<std::tuple<int64_t, int, int>> shown;
    int64_t start = 0;
    m_computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
        if (shown.empty()) start = picture.since;
        const std::tuple now((picture.since - start) / kTicksPerMillisecond, int(picture.bulbs[0]),
                             int(picture.bulbs[2]));
        // A scroll brings more pictures than changes in these two places, so only a picture that
        // differs in one of them is noted.
        const auto seen = [](const auto& picture) { return std::pair(std::get<1>(picture), std::get<2>(picture)); };
        if (shown.empty() || seen(shown.back()) != seen(now)) shown.push_back(now);
    });
    Sleep(2800);
    // The watcher refers to local variables, so it is removed before they go.
    m_computer.CardOf("Main")->Watch({});
    // The first two changes get pictures of their own, at their exact times. From 2000 on picture
    // 2 scrolls in by 8 columns each 33 ms: bulbs[2] holds columns 17 to 24, which the third step
    // reaches at 2066. The change at 2250 then has to wait for the step at 2266, and this delay is
    // what the jitter below shows.
    EXPECT_THAT(shown, ElementsAre(std::tuple(0, 0x10, 1), std::tuple(250, 0x20, 1), std::tuple(1250, 0x10, 1),
                                   std::tuple(2066, 0x10, 2), std::tuple(2266, 0x20, 2)));
    platform::OutBytes trace(1000);
    EXPECT_EQ(sign.GetWindowJitter(trace), 15);
}

// The picture that stays was made when the other sign still showed something else for that time.
TEST_F(FrameGenTest, WindowsFollowWhatTheirSignsTakeBack) {
    m_computer.SetSign("Other", {.columns = 16});
    SetWindow("Main", "Other", "1,1");
    CSign& other = m_computer.StartSign("Other");
    CSign& sign = Start();
    for (int number : {1, 2})
        SaveSequence("C:\\" + std::to_string(number) + ".SQX", m_computer.ConfigOf("Other"), 1,
                     [&](int, CLxGphFrame& frame) {
                         std::fill_n(frame.BulbData(), 32, std::byte(0x10 * number));
                         frame.GphHdr()->holdTime = 12'000;
                     });
    Save("C:\\A.SQX").Picture(3, 60).Picture(4, 12'000);
    other.PlaySequence("C:\\1.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // Picture 4 is due at 500 and was made at about 167, with 0x10 in its window. The other sign
    // changes only now, so the card first gets the picture as it was made and, one picture later,
    // a new one with 0x20.
    Sleep(400);
    other.PlaySequence("C:\\2.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    EXPECT_THAT(See(5000), ElementsAre(Pair(0, 0x10), Pair(33, 0x20)));

    // What takes the place of a picture may be due at the same moment.
    SaveSequence("C:\\3.SQX", m_computer.ConfigOf("Other"), 5,
                 [](int number, CLxGphFrame& frame) { frame.GphHdr()->holdTime = number < 5 ? 0 : 12'000; });
    // The first four frames take one picture each, so the fifth is due after 4 x 33.3 = 133 ms.
    // Pauses from 100 to 149 ms let sequence 2 replace it before, at and after that moment.
    for (int pause = 100; pause < 150; ++pause) {
        other.PlaySequence("C:\\3.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        Sleep(pause);
        other.PlaySequence("C:\\2.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        EXPECT_EQ(See(1000).back().second, 0x20) << pause;
    }
    // Three changes come 12 ms apart, less than one picture, so some may never be seen, but the
    // last one must win. The pauses shift them in steps of 5 ms across the 333 ms for which
    // pictures are made ahead.
    for (int pause = 0; pause < 350; pause += 5) {
        Sleep(pause);
        for (const char* file : {"C:\\2.SQX", "C:\\1.SQX", "C:\\2.SQX"}) {
            other.PlaySequence(file, LX_PLAY_CONTINUOUS, 0, Store::No);
            Sleep(12);
        }
        Sleep(1000);
        EXPECT_EQ(m_computer.CardOf("Main")->Picture().bulbs[0], std::byte{0x20}) << pause;
    }
}

TEST_F(FrameGenTest, WindowsAreSteadyWhereNothingElsePlays) {
    m_computer.SetSign("Other", {.columns = 16});
    SetWindow("Main", "Other", "1,1");
    CSign& other = m_computer.StartSign("Other");
    CSign& sign = Start();
    SaveSequence("C:\\B.SQX", m_computer.ConfigOf("Other"), 2, [](int number, CLxGphFrame& frame) {
        std::fill_n(frame.BulbData(), 32, std::byte(number));
        frame.GphHdr()->holdTime = 40;
    });
    Save("C:\\Empty.SQX");
    other.PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    sign.PlaySequence("C:\\Empty.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    Sleep(1000);
    // The other sign changes every 40/120 s, which is 333 ms, so ten seconds bring 30 changes. A
    // sequence without frames would leave the sign dark, and a 0 among them would mean that a
    // blank picture had covered the window.
    EXPECT_THAT(See(10'000), testing::AllOf(testing::SizeIs(30), testing::Each(Pair(testing::_, testing::Ne(0)))));
    EXPECT_TRUE(sign.ShowFrame(std::string(sign.Config().FrameBytes(), '\x55')));
    Sleep(1000);
    EXPECT_EQ(m_computer.CardOf("Main")->Picture().bulbs[0], std::byte{0x55}) << "a program has the whole sign";
    sign.EndFrame({});
    Sleep(1000);
    EXPECT_THAT(See(10'000), testing::SizeIs(30));
    const auto first = [this] {
        Sleep(1000);
        return int(m_computer.CardOf("Main")->Picture().bulbs[0]);
    };
    EXPECT_TRUE(sign.WindowEnable(1, 0));
    EXPECT_EQ(first(), 0) << "though nothing else changes";
    EXPECT_TRUE(sign.WindowEnable(1, 1));
    EXPECT_NE(first(), 0);
    // Eight places away from the corner, the window no longer covers the bulb that is looked at.
    // Positions count from 0 here, while the "1,1" of the settings is the same corner as 0, 0
    // below.
    EXPECT_TRUE(sign.WindowMove(1, 0, 8));
    EXPECT_EQ(first(), 0);
    EXPECT_TRUE(sign.WindowMove(1, 0, 0));
    Save("C:\\A.SQX").Picture(5, 60).Command("ClearQueue Local Other");
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_SEL_FRAME, 1, Store::No);
    Sleep(1000);
    EXPECT_TRUE(sign.SelectFrame(2, Store::No));
    Sleep(1000);
    EXPECT_THAT(See(10'000), testing::SizeIs(30)) << "a command leaves the picture as it is";
    sign.BlankSign(Store::No);
    Sleep(1000);
    // A blanked sign closes its windows as well, unlike one whose sequence has nothing to show.
    EXPECT_THAT(See(10'000), testing::Each(Pair(testing::_, 0)));
    EXPECT_EQ(m_computer.CardOf("Main")->Picture().bulbs[0], std::byte{0});
}

// On the machine's clock, where the next sequence takes its time to come.
TEST(FrameGenInRealTime, ItIsDarkForOnePictureOnlyBetweenCountedPlays) {
    // Not the fixture's computer, whose clock is driven: here loading the queued sequence takes
    // real time, which has to fit into the time by which pictures are made ahead.
    SignComputer computer;
    computer.SetSign("Main");
    const SignConfig config = computer.ConfigOf("Main");
    for (int number : {1, 2})
        SaveSequence("C:\\" + std::to_string(number) + ".SQX", config, 1, [&](int, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte(number));
            frame.GphHdr()->holdTime = 60;
        });
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    ASSERT_TRUE(sign.PlaySequence("C:\\1.SQX", LX_PLAY_NUM_TIMES, 1, Store::No));
    ASSERT_TRUE(sign.QueueSequence("C:\\2.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    // By numbers, when each was due last. They are known ahead, so that none is missed on a busy machine.
    std::vector<int64_t> since(3);
    const ShownPictures& pictures = sign.FrameGen().Pictures();
    // Ends as soon as the second sequence is known, even before it is due. By then the dark
    // picture noted last is the one between the two plays, as it has replaced any earlier one.
    while (since[2] == 0) {
        Sleep(1);
        // One second is well beyond the 333 ms made ahead, so the walk from change to change takes
        // in whatever is already planned.
        const int64_t end = Ticks() + platform::kTicksPerSecond;
        for (int64_t moment = Ticks(); moment < end; moment = pictures.NextChange(moment, end))
            pictures.ReadAt(moment,
                            [&](const ShownPicture& seen) { since[static_cast<size_t>(seen.bulbs[0])] = seen.due; });
    }
    EXPECT_NEAR(double(since[0] - since[1]) / kTicksPerMillisecond, 500, 1);
    EXPECT_NEAR(double(since[2] - since[0]) / kTicksPerMillisecond, 33, 1);
}

}  // namespace

}  // namespace signservice
