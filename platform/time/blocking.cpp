#include "platform/time/blocking.h"

#include <cerrno>
#include <climits>

#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

int64_t After(int milliseconds) {
    return milliseconds < 0 ? kNever : Ticks() + milliseconds * kTicksPerMillisecond;
}

bool SleepWhile(const Word& word, uint32_t value, int64_t until, const char*) {
    timespec moment = {until / kTicksPerSecond, until % kTicksPerSecond * 100};
    while (word.load(std::memory_order_acquire) == value) {
        long result = syscall(SYS_futex, &word, FUTEX_WAIT_BITSET_PRIVATE, value, until == kNever ? nullptr : &moment,
                              nullptr, FUTEX_BITSET_MATCH_ANY);
        if (result < 0 && errno == ETIMEDOUT) return word.load(std::memory_order_acquire) != value;
    }
    return true;
}

void Wake(const Word& word, int count) {
    syscall(SYS_futex, &word, FUTEX_WAKE_PRIVATE, count);
}

}  // namespace platform
