/*
 * Tests what one sign is told when commands come late, twice, from several senders or after a
 * restart. The fixture stands in for the sign: Take hands a command to the order, and Obey carries
 * out whatever Next gives and returns the texts in that order, failed tries included. So a test
 * reads as a list of what came and what the sign did on it. The moments are reckoned from now,
 * which a test moves by hand.
 */
#include "services/group/command_order.h"

#include <gmock/gmock.h>

#include "common/sign_types.h"
#include "platform/time/clock.h"
#include "platform/time/clock_watch.h"

namespace groupservice {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int64_t kSecond = platform::kTicksPerSecond;

// Each number is written in the width of its own type, so the types of the arguments matter: 5
// takes four bytes, uint16_t{1} takes two.
template <class... Numbers>
std::string Message(GroupCommand command, Numbers... numbers) {
    platform::ByteWriter payload;
    (payload.Write(numbers), ...);
    return CGsFramePacket{command, payload.Data()}.Write();
}
std::string Play(char file, uint8_t mode = LX_PLAY_CONTINUOUS) {
    return Message(kPlaySequence, mode, uint16_t{1}, 'L', '\t', file);
}
std::string Data(uint8_t input, int32_t start, uint32_t length) {
    return Message(kSendRtd, input, start, length, uint16_t{0}, length);
}

const std::string kBlank = Message(kBlankSign), kStop = Message(kStopSequence), kEnd = Message(kEndSchedule);
const std::string kFrame5 = Message(kSelectFrame, 5), kFrame6 = Message(kSelectFrame, 6);
const std::string kGoal = Play('G', LX_PLAY_NUM_TIMES);
const std::string kSchedule = Message(kPlaySchedule, 'S'), kOtherSchedule = Message(kPlaySchedule, 'T');
const std::string kLevel50 = Message(kDimSign, int32_t{LX_DIM_MANUAL_LEVEL}, 50);
const std::string kLevel60 = Message(kDimSign, int32_t{LX_DIM_MANUAL_LEVEL}, 60);
const std::string kByPhotocell = Message(kDimSign, int32_t{LX_DIM_PHOTOCELL}, 0);
const std::string kMove = Message(kSetWindow, 1, 1, 5, 5), kClose = Message(kSetWindow, 1, 0, 0, 0);
const std::string kTime = Message(kSetSystemTime, std::array<uint16_t, 8>{});

class Order : public testing::Test {
protected:
    // What the sign does now.
    std::vector<std::string> Take(const std::string& message, uint16_t number, bool isLate = false,
                                  uint32_t sender = 1) {
        // The last two are when it came and when it was given; a late one was given 5 s before it
        // came.
        order.Take({message, sender, number, now, now - (isLate ? 5 * kSecond : 0)}, 7001);
        return Obey();
    }
    std::vector<std::string> Obey() {
        std::vector<std::string> done;
        // Next must not give a failed command again at once, or this loop would not end while it
        // keeps failing.
        while (CommandOrder::Command* const command = order.Next([](const auto&) { return true; })) {
            done.push_back(command->message);
            order.NoteEnd(*command, command->message != failing);
        }
        order.TakeReplaced();
        return done;
    }

    CommandOrder order;
    std::string failing;
    int64_t now = platform::Ticks();
};

// The one command was lost, and comes after the newer one.
TEST_F(Order, IsAsCommandsWereGiven) {
    // The values are indexes into expected below, so both have to keep the same order.
    enum Result { Nothing, Alone, BothAgain };
    const struct {
        std::string late, newer;
        Result result;
    } kCases[] = {
        {Play('A'), Play('B'), Nothing},
        {kBlank, Play('B'), BothAgain},  // it emptied the queue, too
        {kBlank, kGoal, Nothing},        // that plays once
        {Play('A'), kFrame5, BothAgain},
        {kFrame5, kFrame6, Nothing},
        {Play('A'), kBlank, Nothing},
        {kSchedule, kBlank, BothAgain},
        {kSchedule, kOtherSchedule, BothAgain},
        {kSchedule, kEnd, Nothing},
        {kSchedule, kGoal, Alone},
        {Play('A'), kStop, BothAgain},
        {kLevel50, kLevel60, Nothing},
        {kLevel50, kByPhotocell, BothAgain},
        {kLevel50, kGoal, Alone},
        {kMove, kClose, BothAgain},
        {kClose, kMove, Nothing},
        {kMove, Play('B'), Alone},
        {Data(1, 0, 10), Data(1, 0, 10), Nothing},
        {Data(1, 0, 10), Data(1, 5, 10), BothAgain},
        {Data(1, 0, 10), Data(2, 0, 10), Alone},
        {Data(1, 0, 10), Play('B'), Alone},
        {kTime, kTime, Nothing},
        {Play('A'), kTime, Alone},
    };
    // Each case takes two numbers, the lower one for the late command. In the 18th case they are
    // 65535 and 0, so the order has to hold where 16 bits run over.
    uint16_t number = 65'500;
    for (const auto& [late, newer, result] : kCases) {
        order = {};
        EXPECT_THAT(Take(newer, ++number + 1), ElementsAre(newer));
        // The late one comes a second after the newer one and was given 5 s before that, so 4 s
        // before the newer one.
        now += kSecond;
        const std::vector<std::string> expected[] = {{}, {late}, {late, newer}};
        EXPECT_EQ(Take(late, number++, true), expected[result]) << (number - 65'501) / 2;
    }
}

TEST_F(Order, KeepsWhatANewerCommandCouldNotReplace) {
    // B is tried and fails, so it replaces nothing, and A is played though it is older. A then
    // does replace the still older frame.
    failing = Play('B');
    Take(Play('B'), 3);
    EXPECT_THAT(Take(Play('A'), 2, true), ElementsAre(Play('A')));
    EXPECT_THAT(Take(kFrame5, 1, true), IsEmpty()) << "A was played";
}

TEST_F(Order, SelectsAFrameOnceItsSequenceHasCome) {
    failing = kFrame5;
    Take(kFrame5, 2);
    failing.clear();
    EXPECT_THAT(Take(Play('A'), 1, true), ElementsAre(Play('A'), kFrame5));
}

TEST_F(Order, BringsBackWhatHasGivenWayToAScheduleThatIsOver) {
    failing = Play('A');
    Take(Play('A'), 2, true);
    failing.clear();
    EXPECT_THAT(Take(kSchedule, 1, true), ElementsAre(kSchedule, Play('A')));
}

TEST_F(Order, BeginsAnewWithWhatWasCutOffAtItsBegin) {
    // now stands still between the two, so the goal has only just begun when the schedule cuts it
    // off. In the table above a second lies between them, and the goal is not repeated.
    Take(kGoal, 2);
    EXPECT_THAT(Take(kSchedule, 1, true), ElementsAre(kSchedule, kGoal));
}

TEST_F(Order, IsThatOfTimeWhereSeveralComputersAsk) {
    auto take = [&, number = uint16_t{0}](const std::string& message, uint32_t sender, int secondsAgo) mutable {
        order.Take({message, sender, ++number, now, now - secondsAgo * kSecond}, 7001);
        return Obey();
    };
    take(Play('A'), 1, 20);
    take(kLevel60, 1, 20);
    for (const bool isRestarted : {false, true}) {
        if (isRestarted) {
            platform::ByteWriter kept;
            order.Write(kept);
            order = {};
            platform::ByteReader from(kept.Data());
            EXPECT_TRUE(order.Read(from));
        }
        // B, 30 s old, is older than A, 20 s old, and is dropped. The schedule of the same age is
        // done, with A again after it. The same must come out after Write and Read.
        EXPECT_THAT(take(Play('B'), 2, 30), IsEmpty());
        EXPECT_THAT(take(kSchedule, 2, 30), ElementsAre(kSchedule, Play('A')));
    }
    EXPECT_THAT(take(Play('B'), 2, 10), ElementsAre(Play('B')));

    now += kSecond;
    order.Take({Play('C'), 3, 2, now, now - 10 * kSecond}, 7001);
    order.Take({kFrame5, 3, 1, now + kSecond, now - 20 * kSecond}, 7002);
    EXPECT_THAT(Obey(), ElementsAre(Play('C'))) << "one group was held up longer than the other";

    take(kLevel60, 1, 5);
    take(Play('A'), 1, 9);
    // The blank, 8 s ago, stands between A, 9 s ago, and the level, 5 s ago. It replaces A, and
    // the level need not be repeated.
    EXPECT_THAT(take(kBlank, 2, 8), ElementsAre(kBlank)) << "A was told again after the level";

    order = {};
    take(kSchedule, 1, 9);
    take(kStop, 2, 5);
    EXPECT_THAT(take(kOtherSchedule, 2, 20), ElementsAre(kOtherSchedule, kSchedule, kStop)) << "it was told again";
}

TEST_F(Order, IsThatOfASenderAfterARestartWithAWrongClock) {
    Take(Play('A'), 1);
    platform::ByteWriter kept;
    order.Write(kept);
    order = {};
    platform::ByteReader from(kept.Data());
    ASSERT_TRUE(order.Read(from));
    // By its time B was given 5 s before A, yet it has the next number of the same sender, and
    // that decides here.
    EXPECT_THAT(Take(Play('B'), 2, true), ElementsAre(Play('B'))) << "A was told hours before the power failed";
}

// It stood still while the power was off, and a time server sets it.
TEST_F(Order, IsThatOfSeveralSendersOnceTheClockIsRightAgain) {
    const platform::DrivenClock clock;
    now = platform::Ticks();
    Take(Play('A'), 1);
    platform::ByteWriter kept;
    order.Write(kept);
    order = {};
    const int64_t before = platform::FileTimeNow();
    platform::Sleep(3600'000);
    const int64_t right = platform::FileTimeNow();
    platform::SetDrivenClock(before);
    platform::ByteReader from(kept.Data());
    ASSERT_TRUE(order.Read(from));
    platform::SetDrivenClock(right);
    now = platform::Ticks();
    // By the right clock A was given an hour ago and B half an hour ago, so B is newer. By the
    // clock as it stood when the file was read, A would seem the newer one.
    order.Take({Play('B'), 2, 1, now, now - 1800 * kSecond}, 7001);
    EXPECT_THAT(Obey(), ElementsAre(Play('B')));
}

TEST_F(Order, BringsManyLateOnesIntoTheirPlaces) {
    Take(Play('A'), 1, true);
    Take(kLevel60, 5);
    Take(kFrame6, 6);
    EXPECT_THAT(Take(kFrame5, 4, true), IsEmpty());
    // B replaces A, which has number 1. Frame 5, number 4, is passed over because of frame 6,
    // which has to be selected again after B.
    EXPECT_THAT(Take(Play('B'), 2, true), ElementsAre(Play('B'), kFrame6));
    EXPECT_THAT(Take(kBlank, 3, true), ElementsAre(kBlank, kFrame6));
    EXPECT_THAT(Take(Play('B'), 2, true), IsEmpty()) << "it came twice";
}

TEST_F(Order, TakesNoSenderForLateThatCountsAnewOrNotAtAll) {
    for (uint16_t number : {7, 7, 7}) EXPECT_THAT(Take(Play('A'), number, true), ElementsAre(Play('A')));
    now += kSecond;
    EXPECT_THAT(Take(Play('B'), 0), ElementsAre(Play('B'))) << "its first one was not lost";
    EXPECT_THAT(Take(Play('A'), 1), ElementsAre(Play('A')));
    EXPECT_THAT(Take(Play('B'), 0, false, 2), ElementsAre(Play('B'))) << "another computer";
}

TEST_F(Order, WaitsForTheSignService) {
    for (const std::string& message : {Play('A'), kLevel50, kBlank, kGoal, kLevel60})
        order.Take({message, 1, 7, now, now}, 7001);
    EXPECT_THAT(order.Postpone(), testing::SizeIs(5));
    EXPECT_THAT(order.Postpone(), IsEmpty()) << "its sender knows";
    // The blank replaced A, and the second level the first. The goal plays a number of times and
    // has an end, so it is not done after Postpone.
    EXPECT_THAT(Obey(), ElementsAre(kBlank, kLevel60)) << "the others have ended long ago";
    EXPECT_FALSE(order.IsWaiting());
}

}  // namespace

}  // namespace groupservice
