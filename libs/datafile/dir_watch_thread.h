// Tells a window when the files of a folder have changed, once for each burst of changes.
#pragma once

#include <functional>
#include <string_view>

#include "platform/time/event.h"
#include "platform/time/folder_watch.h"
#include "platform/time/thread.h"

class CLxFileDirWatchThread {
public:
    // `tell` is called at once, and after each burst 100 ms after its last change; never when the folder is missing. It
    // runs on another thread and must not wait for the one that owns this object: let it post a message.
    CLxFileDirWatchThread(std::string_view folder, std::function<void()> tell);
    ~CLxFileDirWatchThread();  // nothing is told any more

    bool IsWatching() const { return m_watch.IsWatching(); }  // false once the folder is gone, or another one there

private:
    void ThreadFunction();

    std::function<void()> m_tell;
    platform::FolderWatch m_watch;
    platform::Event m_exitEvent;
    platform::Thread m_thread;
};
