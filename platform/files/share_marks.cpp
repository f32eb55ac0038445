#include "platform/files/share_marks.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <chrono>
#include <random>
#include <thread>

#include <fcntl.h>

#include "platform/base/descriptor.h"

namespace platform {
namespace {

// Takes neighbouring marks out of `marks`: one call serves them all.
ByteRange TakeRun(uint32_t& marks) {
    constexpr off_t kFirstMark = off_t{1} << 62;
    int first = std::countr_zero(marks);
    int count = std::countr_one(marks >> first);
    marks &= ~(((1u << count) - 1) << first);
    return {kFirstMark + first, count};
}

}  // namespace

// Where the file system has no locks none is ever in the way, and files are shared without limits.
void PlaceMarks(int descriptor, uint32_t marks) {
    while (marks) LockBytes(descriptor, F_OFD_SETLK, F_RDLCK, TakeRun(marks));
}

void DropMarks(int descriptor, uint32_t marks) {
    while (marks) LockBytes(descriptor, F_OFD_SETLK, F_UNLCK, TakeRun(marks));
}

bool OthersHold(int descriptor, uint32_t marks) {
    while (marks)
        if (LockBytes(descriptor, F_OFD_GETLK, F_WRLCK, TakeRun(marks))) return true;
    return false;
}

Claim::Claim(int descriptor, uint32_t ours, uint32_t theirs) : m_descriptor(descriptor) {
    using namespace std::chrono_literals;
    constexpr auto kPatience = 2s;  // only a stopped process is busy for that long
    thread_local std::minstd_rand random(std::random_device{}());

    theirs |= kRemoves;
    auto end = std::chrono::steady_clock::now() + kPatience;
    for (std::chrono::microseconds pause = 50us;; pause = std::min<std::chrono::microseconds>(pause * 2, 5ms)) {
        // Of two who claim at once at least one sees the other, since each places its marks before it looks.
        PlaceMarks(descriptor, ours | kBusy);
        m_isMapped = OthersHold(descriptor, theirs & kMaps);
        m_granted = !m_isMapped && !OthersHold(descriptor, theirs & ~kMaps);
        if (m_granted) return;
        bool passing = OthersHold(descriptor, kBusy) || !OthersHold(descriptor, theirs);
        DropMarks(descriptor, ours | kBusy);
        if (!passing || std::chrono::steady_clock::now() > end) return;
        std::this_thread::sleep_for(pause / 2 + pause * (random() % 16) / 16);
    }
}

bool TakeTurn(int descriptor, bool waits) {
    using namespace std::chrono_literals;
    constexpr auto kPatience = 10s;  // a program that is stopped keeps it for good
    uint32_t turn = kTurn;
    const ByteRange place = TakeRun(turn);
    const auto end = std::chrono::steady_clock::now() + (waits ? kPatience : 0s);
    while (!LockBytes(descriptor, F_OFD_SETLK, F_WRLCK, place)) {
        if (errno != EAGAIN || std::chrono::steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

}  // namespace platform
