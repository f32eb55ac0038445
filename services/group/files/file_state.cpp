#include "services/group/files/file_state.h"

#include "common/sign_groups.h"
#include "platform/base/file_time.h"
#include "platform/files/file.h"

namespace groupservice {

uint32_t StateOfFile(std::string_view path, const FileVersion& sent) {
    platform::FileInfo info;
    if (platform::GetInfo(path, info) || info.isFolder) return 0;
    const auto pairOfSeconds = [](int64_t time) { return time / (2 * platform::kTicksPerSecond); };
    const int64_t own = pairOfSeconds(info.writeTime), other = pairOfSeconds(sent.writeTime);
    uint32_t state = LX_GROUP_FILE_EXISTS;
    if (own < other || platform::IsFromWrongClock(info.writeTime, sent.writeTime))
        state |= LX_GROUP_FILE_OLDER;
    else if (own > other)
        state |= LX_GROUP_FILE_NEWER;
    if (info.size == sent.size) state |= LX_GROUP_FILE_SAME_SIZE;
    return state;
}

bool IsTransferRequired(std::string_view path, const FileVersion& sent) {
    const uint32_t state = StateOfFile(path, sent);
    return !(state & LX_GROUP_FILE_SAME_SIZE) || (state & LX_GROUP_FILE_OLDER);
}

bool IsOfVersion(std::string_view path, const FileVersion& sent) {
    platform::FileInfo info;
    return platform::GetInfo(path, info) == 0 && info.size == sent.size && info.writeTime == sent.writeTime;
}

}  // namespace groupservice
