#include "platform/files/share_marks.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <chrono>
#include <random>
#include <thread>

#include <fcntl.h>

namespace platform {
namespace {

constexpr off_t kFirstMark = off_t{1} << 62;

bool Lock(int descriptor, int command, short type, off_t first, off_t count) {
    struct flock lock {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = first;
    lock.l_len = count;
    int result;
    do result = fcntl(descriptor, command, &lock);
    while (result != 0 && errno == EINTR);
    return command == F_OFD_GETLK ? result == 0 && lock.l_type != F_UNLCK : result == 0;
}

// True when one of the calls is; neighbouring marks take one call. Where the file system has no locks none is, and
// files are shared without limits.
bool ForMarks(int descriptor, int command, short type, uint32_t marks) {
    bool any = false;
    while (marks && !any) {
        int first = std::countr_zero(marks);
        int count = std::countr_one(marks >> first);
        any = Lock(descriptor, command, type, kFirstMark + first, count) && command == F_OFD_GETLK;
        marks &= ~(((1u << count) - 1) << first);
    }
    return any;
}

}  // namespace

void PlaceMarks(int descriptor, uint32_t marks) {
    ForMarks(descriptor, F_OFD_SETLK, F_RDLCK, marks);
}

void DropMarks(int descriptor, uint32_t marks) {
    ForMarks(descriptor, F_OFD_SETLK, F_UNLCK, marks);
}

bool OthersHold(int descriptor, uint32_t marks) {
    return ForMarks(descriptor, F_OFD_GETLK, F_WRLCK, marks);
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
        m_granted = !OthersHold(descriptor, theirs);
        if (m_granted) return;
        bool passing = OthersHold(descriptor, kBusy) || !OthersHold(descriptor, theirs);
        DropMarks(descriptor, ours | kBusy);
        if (!passing || std::chrono::steady_clock::now() > end) return;
        std::this_thread::sleep_for(pause / 2 + pause * (random() % 16) / 16);
    }
}

bool TakeTurn(int descriptor) {
    return Lock(descriptor, F_OFD_SETLKW, F_WRLCK, kFirstMark + std::countr_zero(kTurn), 1);
}

}  // namespace platform
