/*
 * Compares a copy on disk with what the sender has, and decides from size and time whether it must
 * be sent.
 */
#include "services/group/files/file_state.h"

#include "common/sign_groups.h"
#include "platform/base/file_time.h"
#include "platform/files/file.h"

namespace groupservice {

platform::Error StateOfFile(std::string_view path, const FileVersion& sent, uint32_t& state) {
    platform::FileInfo info;
    state = 0;
    const platform::Error error = platform::GetInfo(path, info);
    // State 0 lacks the bit for the same size, so IsTransferRequired asks for the file.
    if (platform::IsMissing(error)) return 0;
    if (error || info.isFolder) return error;
    // Rounds down: 2.1 and 3.9 seconds both give 1 and count as equal.
    const auto pairOfSeconds = [](int64_t time) { return time / (2 * platform::kTicksPerSecond); };
    const int64_t own = pairOfSeconds(info.writeTime), other = pairOfSeconds(sent.writeTime);
    state = LX_GROUP_FILE_EXISTS;
    if (own < other || platform::IsFromWrongClock(info.writeTime, sent.writeTime))
        state |= LX_GROUP_FILE_OLDER;
    else if (own > other)
        state |= LX_GROUP_FILE_NEWER;
    if (info.size == sent.size) state |= LX_GROUP_FILE_SAME_SIZE;
    return 0;
}

bool IsTransferRequired(uint32_t state) {
    return !(state & LX_GROUP_FILE_SAME_SIZE) || (state & LX_GROUP_FILE_OLDER);
}

// Exact to the tick, unlike StateOfFile; a missing or unreadable file is of no version.
bool IsOfVersion(std::string_view path, const FileVersion& sent) {
    platform::FileInfo info;
    return platform::GetInfo(path, info) == 0 && info.size == sent.size && info.writeTime == sent.writeTime;
}

}  // namespace groupservice
