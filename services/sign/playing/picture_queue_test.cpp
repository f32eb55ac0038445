/*
 * Tests the picture queue against a card driver that only notes the number and moment of each
 * write and leaves it pending until the test ends it. The moments are compared to the millisecond,
 * which works only if no time passes apart from the calls to Sleep. Each test sends pictures
 * through the fixture, ends or refuses writes by hand, and then compares the notes, the counters
 * and the lines in the event log.
 */
#include "services/sign/playing/picture_queue.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <utility>
#include <vector>

#include <gmock/gmock.h>

#include "driver/card/card_interface.h"
#include "platform/base/bytes.h"
#include "platform/link/device_driver.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Error;
using platform::kTicksPerMillisecond;
using testing::ElementsAre;
using testing::Pair;

// A card that notes what is written to it, and refuses as told.
class NotingCard : public platform::DeviceDriver {
public:
    Error Open(platform::Share) override { return 0; }
    void Close(const platform::DeviceHandle&) override { EndAll(platform::kErrorOperationAborted); }
    Error Start(std::shared_ptr<platform::DeviceCall> call) override {
        if (!call->IsWrite()) {
            if (call->Code() == kCardFlushFrames) EndAll(platform::kErrorOperationAborted);
            return 0;
        }
        const auto header = platform::Load<FRAME_HEADER>(call->Data().data());
        // Noted before the refusal, so that refused pictures appear in TakeFrames too.
        m_frames.emplace_back(header.Sequence, (static_cast<int64_t>(header.Time) - m_start) / kTicksPerMillisecond);
        if (m_refusal) return m_refusal;
        m_calls.push_back(std::move(call));
        return platform::kErrorIoPending;
    }
    void Cancel(const platform::DeviceCall& cancelled) override {
        // The call has to be pending still, as the result of the search is used unchecked. It is
        // ended before it is erased, since the list may hold the last reference to it.
        const auto call = std::ranges::find(m_calls, &cancelled, &std::shared_ptr<platform::DeviceCall>::get);
        (*call)->End(platform::kErrorOperationAborted);
        m_calls.erase(call);
    }

    void EndAll(Error error) { End(m_calls.size(), error); }
    // Ends the oldest writes first; count must not exceed the number pending.
    void End(size_t count, Error error) {
        for (size_t i = 0; i < count; ++i) m_calls[i]->End(error);
        m_calls.erase(m_calls.begin(), m_calls.begin() + static_cast<ptrdiff_t>(count));
    }
    // Sequence numbers and milliseconds since the start.
    std::vector<std::pair<uint32_t, int64_t>> TakeFrames() { return std::exchange(m_frames, {}); }

    Error m_refusal = 0;

private:
    const int64_t m_start = platform::Ticks();
    std::vector<std::shared_ptr<platform::DeviceCall>> m_calls;
    std::vector<std::pair<uint32_t, int64_t>> m_frames;
    platform::DeviceName m_name{"\\\\.\\Noting", *this};
};

class PictureQueueTest : public testing::Test {
protected:
    static constexpr int64_t kPeriod = 33 * kTicksPerMillisecond;

    PictureQueueTest() {
        platform::Device device;
        EXPECT_EQ(device.Open("\\\\.\\Noting", platform::Share::Read), 0u);
        queue.SetCard(device);
    }
    void Send(int64_t milliseconds) {
        // Frees the slots of ended writes first, as a long test would otherwise run out of room.
        queue.TakeEnded();
        ASSERT_TRUE(queue.HasRoom());
        queue.Next();
        queue.Stamp(milliseconds * kTicksPerMillisecond);
        queue.Send();
    }
    void SendBetween(int64_t milliseconds) {  // after the last one
        queue.Next();
        queue.StampBetween(queue.LastDue() + milliseconds * kTicksPerMillisecond);
        queue.Send();
    }
    size_t Entries() const {
        std::ifstream log(platform::EventLogFile());
        // Each entry is a line, so counting line ends counts entries.
        return static_cast<size_t>(std::count(std::istreambuf_iterator(log), {}, '\n'));
    }

    SignComputer computer{{.isDriven = true}};
    // The order of these members matters: the card has to exist before the constructor opens it,
    // and the queue, declared last, is destroyed before the pictures it refers to.
    NotingCard card;
    CSign& sign = (computer.SetSign("Main"), computer.StartSign("Main"));
    ShownPictures pictures;
    PictureQueue queue{sign, sign.Counters(), kPeriod, pictures};
};

TEST_F(PictureQueueTest, PicturesHaveNumbersAndMoments) {
    Send(100);
    Send(100);
    SendBetween(40);
    // The picture put between is due at 173 and keeps the 60 ms left until 233. With 500 more it
    // stays 560, which puts the next one at 733.
    queue.Prolong(500 * kTicksPerMillisecond);
    Send(1000);
    EXPECT_THAT(card.TakeFrames(), ElementsAre(Pair(0, 33), Pair(1, 133), Pair(2, 173), Pair(3, 733)));
    EXPECT_EQ(pictures.KnownUntil(), queue.LastDue() + 1000 * kTicksPerMillisecond);
    EXPECT_EQ(sign.Counters()->framesLate, 0u);

    card.EndAll(0);
    platform::Sleep(5000);
    Send(1000);
    EXPECT_EQ(sign.Counters()->framesLate, 1u);
    // It was due at 733 + 1000 = 1733, but could be shown no earlier than a period after 5000.
    EXPECT_EQ(sign.Counters()->lateTime, 5033u - 1733);
    card.EndAll(0);
    platform::Sleep(5000);
    queue.EndHold();
    Send(1000);
    queue.Begin();
    Send(1000);
    // EndHold lets the picture come 2 ms after 10'000. Begin then adds one period to that and
    // starts again at number 0.
    EXPECT_THAT(card.TakeFrames(), ElementsAre(Pair(4, 5033), Pair(5, 10'002), Pair(0, 10'035)));
    EXPECT_EQ(sign.Counters()->framesLate, 1u) << "the other was asked for";
}

TEST_F(PictureQueueTest, APictureBetweenTwoMayBeLateButMakesNoOtherLate) {
    Send(1000);
    platform::Sleep(500);
    SendBetween(100);
    Send(1000);
    // The one between was wanted at 133, but 500 + 33 is the earliest. It holds for the remaining
    // 500 ms, so the third is still due at 1033.
    EXPECT_THAT(card.TakeFrames(), ElementsAre(Pair(0, 33), Pair(1, 533), Pair(2, 1033)));
}

TEST_F(PictureQueueTest, ARefusalBeginsASequence) {
    Send(100);
    card.m_refusal = 87;
    Send(100);
    Send(100);
    card.m_refusal = 0;
    Send(100);
    Send(100);
    // Each refusal sets the next number to 0, which is why three in a row do not count up. Refused
    // pictures still use up their 100 ms.
    EXPECT_THAT(card.TakeFrames(), ElementsAre(Pair(0, 33), Pair(1, 133), Pair(0, 233), Pair(0, 333), Pair(1, 433)));
    EXPECT_EQ(Entries(), 0u) << "the card still has the first one";
    card.EndAll(0);
    Send(100);
    EXPECT_EQ(Entries(), 3u) << "the refusals began, there were two, and it is put right";
    card.EndAll(31);
    Send(100);
    EXPECT_EQ(card.TakeFrames().back().first, 0u);
    queue.CancelWrites();
    Send(100);
    EXPECT_EQ(card.TakeFrames().back().first, 0u);
    // The fourth entry comes from the write that ended with 31. The cancelled one leaves the queue
    // before TakeEnded could look at its result.
    EXPECT_EQ(Entries(), 4u) << "what is taken back is no error";
}

TEST_F(PictureQueueTest, TakesBackWhatTheCardHasNotShown) {
    for (int number = 1; number <= 6; ++number) {
        queue.Next()[0] = std::byte(number);
        queue.Stamp(33 * kTicksPerMillisecond);
        queue.Send();
    }
    platform::Sleep(70);
    card.End(2, 0);
    queue.TakeBack();
    // The six are due from 33 to 198 ms. Two have ended, so four are taken back and the clock
    // returns to 66; Begin then puts the next one at 99.
    EXPECT_EQ(queue.Last()[0], std::byte{2});
    queue.Begin();
    card.TakeFrames();
    Send(100);
    EXPECT_THAT(card.TakeFrames(), ElementsAre(Pair(0, 33 + 33 + 33))) << "the last one keeps its time";
    EXPECT_EQ(sign.Counters()->framesLate + Entries(), 0u);
}

// The card may still show the last two, and windows look at them.
TEST_F(PictureQueueTest, HasRoomForEight) {
    for (int i = 0; i < 8; ++i) Send(100);
    EXPECT_FALSE(queue.HasRoom());
    card.EndAll(0);
    EXPECT_TRUE(queue.Ended()->IsSet());
    queue.TakeEnded();
    EXPECT_EQ(queue.Ended(), nullptr);
    for (int i = 0; i < 8; ++i) Send(100);
    // Sixteen pictures have gone through ten slots, so number 6 is the oldest one kept. It is due
    // at 633 and stays until 733, which includes 683.
    EXPECT_TRUE(pictures.ReadAt((33 + 650) * kTicksPerMillisecond + platform::Ticks(),
                                [](const ShownPicture& seen) { EXPECT_EQ(seen.sequence, 6u); }));
}

}  // namespace

}  // namespace signservice
