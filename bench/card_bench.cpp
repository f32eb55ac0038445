// How punctually eight cards show 120 pictures a second on signs of 64 x 512 bulbs in 24 bits, beside a bare thread
// that does nothing but wait for moments of the same clock meanwhile.
#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <memory>
#include <thread>
#include <vector>

#include <sys/resource.h>

#include "driver/card/card_driver.h"
#include "driver/card/virtual_card.h"
#include "platform/base/bytes.h"
#include "platform/link/device.h"
#include "platform/time/clock.h"
#include "platform/time/thread.h"

using platform::kTicksPerMillisecond;
using platform::kTicksPerSecond;
using platform::Ticks;

namespace {

constexpr int kCards = 8;
constexpr int kPicturesPerSecond = 120;
// Ten seconds' worth: 1,200 pictures.
constexpr uint32_t kPictures = 10 * kPicturesPerSecond;  // of each card
constexpr uint32_t kRows = 64, kColumns = 512, kPlanes = 24;
// Each plane holds one bit for a bulb: 64 * 512 / 8 is 4,096 bytes, and 24 planes make 98,304.
constexpr size_t kFrameSize = kRows * kColumns / 8 * kPlanes;

// One card, and what a sign service does for it: ten frames at most are under way, each with its moment.
class Sign {
public:
    // Sets the card up as a service would: the watcher first, then the program and the size, all
    // before Play writes a frame. The room for all moments is reserved, so that the watcher
    // doesn't lose time with allocation while pictures run.
    explicit Sign(int number) : m_device(CardDeviceName(number), m_card, {}) {
        m_appeared.reserve(kPictures);
        m_card.Watch([this](const SignPicture& picture) {
            // Play puts the picture's number into its first four bytes. The third picture carries
            // 2 and must find two moments noted before it. After a lost or swapped picture the
            // flag stays false for good.
            m_inOrder = m_inOrder && platform::Load32(picture.bulbs.data()) == m_appeared.size();
            m_appeared.push_back(picture.since);
        });
        platform::DeviceRequest request;
        m_handle.Open(CardDeviceName(number), platform::Share::Read);
        const EPLD_IMAGE program{4, 0, {0x11, 0x22, 0x33, 0x44}};
        m_handle.Control(kCardSetEPLD, std::as_bytes(std::span(&program, 1)), 0, request);
        SIZE_BLOCK size{.Rows = kRows, .Cols = kColumns, .Planes = kPlanes, .Color_Tech = LX_RGB16M, .DODE_TYPE = 3};
        m_handle.Control(kCardSetSize, std::as_bytes(std::span(&size, 1)), 0, request);
    }

    // The slots form a ring. From the eleventh round on, a slot is used again only after its write
    // from ten rounds before is done. The last ten rounds send nothing and only wait, since frames
    // and requests must not be destroyed while the driver has them.
    void Play(int64_t start) {
        struct Slot {
            std::vector<std::byte> frame = std::vector<std::byte>(sizeof(FRAME_HEADER) + kFrameSize);
            platform::DeviceRequest request;
        };
        std::array<Slot, 10> slots;
        for (uint32_t i = 0; i < kPictures + slots.size(); ++i) {
            Slot& slot = slots[i % slots.size()];
            if (i >= slots.size()) {
                slot.request.Done().Wait();
                // A write that took fewer bytes than the whole frame counts as a failure.
                m_failures += slot.request.Count() != slot.frame.size();
            }
            if (i >= kPictures) continue;
            const FRAME_HEADER header{.Sequence = i, .Time = static_cast<uint64_t>(DueTime(start, i))};
            platform::Store(slot.frame.data(), header);
            // Lies just behind the header, where the watcher reads it as the start of the bulbs.
            platform::Store32(&slot.frame[sizeof header], i);
            m_handle.Write(slot.frame, slot.request);
        }
    }

    // Later than the moment that the driver had chosen when the picture before had left.
    void AddLateness(int64_t start, std::vector<int64_t>& lateness) const {
        // Starts at 1 because the driver's choice depends on when the picture before appeared.
        for (size_t i = 1; i < m_appeared.size(); ++i) {
            FrameTiming timing;
            const FRAME_HEADER header{.Sequence = 1, .Time = static_cast<uint64_t>(DueTime(start, i))};
            const int64_t before = m_appeared[i - 1];
            // The driver's own function tells how many milliseconds it would have waited after the
            // picture before. What the real gap has beyond that is lateness, so the rounding to
            // whole milliseconds isn't blamed on the timing.
            int64_t late =
                m_appeared[i] - before - OrvidComputeDisplayTimeDelay(timing, header, before) * kTicksPerMillisecond;
            // For example, the function gives 8 ms but the driver, looking a little later, chose
            // 7. A gap of 7.02 ms then yields -0.98, and the added millisecond makes it 0.02.
            if (late < 0) late += kTicksPerMillisecond;  // a new millisecond began before the driver looked
            lateness.push_back(late);
        }
    }

    bool IsComplete() const { return m_inOrder && m_failures == 0 && m_appeared.size() == kPictures; }

private:
    static int64_t DueTime(int64_t start, size_t picture) {
        // Counted from the start and multiplied before the division, so fractions of a tick don't
        // add up: every third picture is due after exactly 25 ms.
        return start + static_cast<int64_t>(picture) * kTicksPerSecond / kPicturesPerSecond;
    }

    // The order matters: the device is built on the card and the handle is opened on the device,
    // so they are destroyed from the handle back to the card.
    VirtualCard m_card;
    CardDevice m_device;
    platform::Device m_handle;
    std::vector<int64_t> m_appeared;
    bool m_inOrder = true;
    int m_failures = 0;
};

// Sorts the caller's values, then picks by rank: of 9,592 values the median is at index 4,795, and
// part 1.0 is the worst. There must be at least one value. Ten ticks make a microsecond.
void Print(const char* name, std::vector<int64_t>& lateness) {
    std::ranges::sort(lateness);
    std::printf("%-18s", name);
    for (double part : {0.5, 0.9, 0.99, 0.999, 1.0})
        std::printf("%9.1f", lateness[static_cast<size_t>(part * (lateness.size() - 1))] / 10.0);
    std::printf("\n");
}

// User and system time of the whole process, over all its threads, including the virtual cards and
// the bare thread.
double ProcessorSeconds() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec + (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

}  // namespace

int main() {
    std::vector<std::unique_ptr<Sign>> signs;
    for (int i = 0; i < kCards; ++i) signs.push_back(std::make_unique<Sign>(i));

    const double before = ProcessorSeconds();
    // A moment ahead, so that all threads are up and the first frames written before the first
    // picture is due.
    const int64_t start = Ticks() + kTicksPerSecond / 3;
    std::vector<int64_t> bare;
    {
        // The results are read after this block, which relies on the threads having ended with it.
        std::vector<platform::Thread> threads;
        // sign refers to the element of the vector, which stays put, so the thread may use it
        // after the loop has gone on.
        for (auto& sign : signs)
            threads.emplace_back(
                "writer", [&] { sign->Play(start); }, platform::Thread::Running, platform::Priority::High);
        threads.emplace_back(
            "bare",
            [&] {
                for (uint32_t i = 0; i < kPictures; ++i) {
                    // The same moments that Play asks of the cards, which makes the two rows of
                    // the table comparable.
                    const int64_t due = start + i * kTicksPerSecond / kPicturesPerSecond;
                    platform::SleepUntil(due);
                    bare.push_back(Ticks() - due);
                }
            },
            platform::Thread::Running, platform::Priority::RealTime);
    }
    // Divided by the ten seconds of play; 1.0 would be one processor fully busy.
    const double processor = (ProcessorSeconds() - before) / (kPictures / kPicturesPerSecond);

    std::vector<int64_t> cards;
    bool isComplete = true;
    for (auto& sign : signs) {
        sign->AddLateness(start, cards);
        isComplete = isComplete && sign->IsComplete();
    }
    std::printf("microseconds late       50%%      90%%      99%%    99.9%%      all\n");
    Print("eight cards", cards);
    Print("bare timer thread", bare);
    std::printf("%d pictures a second of %zu bytes take %.1f%% of a processor\n", kCards * kPicturesPerSecond,
                kFrameSize, 100 * processor);
    if (!isComplete) std::printf("Pictures were lost or came out of order.\n");
    return isComplete ? 0 : 1;
}
