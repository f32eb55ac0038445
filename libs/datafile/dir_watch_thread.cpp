#include "libs/datafile/dir_watch_thread.h"

#include "platform/files/path.h"

namespace {

constexpr int kBurstMilliseconds = 100;  // a burst is over when nothing has changed for so long

}  // namespace

CLxFileDirWatchThread::CLxFileDirWatchThread(std::string_view folder, std::function<void()> tell)
    : m_tell(std::move(tell)),
      m_watch(platform::NativePath(folder).value_or(std::filesystem::path())),
      m_thread("folder watch", [this] { ThreadFunction(); }) {}

CLxFileDirWatchThread::~CLxFileDirWatchThread() {
    m_exitEvent.Set();
    m_thread.Join();
}

void CLxFileDirWatchThread::ThreadFunction() {
    int milliseconds = 0;
    while (m_watch.IsWatching()) {
        switch (platform::WaitAny({&m_exitEvent, &m_watch.Changed()}, milliseconds)) {
            case 0:
                return;
            case 1:
                m_watch.Arm();
                milliseconds = kBurstMilliseconds;
                break;
            default:
                m_tell();
                milliseconds = platform::kForever;
        }
    }
}
