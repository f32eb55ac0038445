/*
 * Each call starts writing the newest part without waiting, then waits for what lies 128 MiB or
 * more behind and gives up its pages.
 */
#include "platform/files/write_behind.h"

#include <cerrno>
#include <utility>

#include <fcntl.h>

namespace platform {

Error WriteBehind::GoOn() {
    const auto part = [](uint64_t& from, uint64_t to) {
        const auto begin = static_cast<off64_t>(std::exchange(from, to));
        return std::pair(begin, static_cast<off64_t>(to) - begin);
    };
    const int file = m_file.Descriptor();
    const uint64_t end = m_file.Position();
    const auto [begun, size] = part(m_begun, end);
    sync_file_range(file, begun, size, SYNC_FILE_RANGE_WRITE);
    // With 200 MiB written and m_left at 0, the first 72 MiB are waited for and let go.
    if (end < m_left + kKept) return 0;
    const auto [left, done] = part(m_left, end - kKept);
    constexpr unsigned kWait = SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    const bool hasFailed = sync_file_range(file, left, done, kWait) != 0 && errno != ENOSYS && errno != EINVAL;
    if (hasFailed) return ErrorFromErrno(errno);
    posix_fadvise(file, left, done, POSIX_FADV_DONTNEED);
    return 0;
}

}  // namespace platform
