/*
 * Open connects to the pipe and starts the thread, in which Read hands on messages until the
 * closing one or a failed read, and then an empty value.
 */
#include "libs/commondlg/groups/progress_pipe.h"

namespace {

constexpr int kPatience = 1000;  // milliseconds

}  // namespace

bool ProgressPipe::Open(std::string_view name) {
    if (m_pipe.Open(name, kPatience)) return false;
    m_thread = platform::Thread("group progress", [this] { Read(); });
    return true;
}

void ProgressPipe::Read() {
    tag_LX_GRP_PIPE_MSG told;
    for (size_t size = 0; m_pipe.Read(&told, sizeof told, size, &m_stop) == 0;) {
        // Anything shorter than a whole message is skipped.
        if (size < sizeof told) continue;
        if (told.message == LX_GROUP_PIPE_CLOSES) break;
        m_hear(told);
    }
    m_hear({});
}
