#include "platform/store/settings_watch.h"

#include <mutex>

#include <sys/inotify.h>

#include "platform/base/descriptor.h"
#include "platform/store/settings_store.h"
#include "platform/time/folder_news.h"
#include "platform/time/thread.h"

namespace platform {

// The system tells of every file in the hive's folder that somebody closes. The bell is a change of the hive; whether
// it was here is a look at the key's last change. That may take its time, so a thread does it.
struct SettingsWatch::Watch {
    Watch(Hive hive, std::string_view path, bool subtree)
        : store(SettingsStore::Of(hive)), path(path), subtree(subtree) {
        store->Stamp();  // there must be a folder to watch
        WatchFolder();
        Arm();
        thread = Thread("settings watch", [this] {
            while (WaitAny({&stop, &told}) != 0) Look();
        });
    }
    ~Watch() { stop.Set(); }

    void Arm() {
        std::lock_guard guard(lock);
        changed.Reset();
        lastChange = store->LastChange(path, subtree);
    }

    void WatchFolder() { inotify_add_watch(*inotify, store->Folder().c_str(), IN_CLOSE_WRITE | IN_MOVE_SELF); }

    void Look() {
        const auto [hasRung, hasMoved] = Read();
        if (hasMoved) WatchFolder();
        told.Arm();
        if (!hasRung && !hasMoved) return;
        std::lock_guard guard(lock);
        if (!changed.IsSet() && (hasMoved || store->LastChange(path, subtree) != lastChange)) changed.Set();
    }

    struct Told {
        bool hasRung = false;
        bool hasMoved = false;  // the hive was damaged, and a copy has taken its place: anything may be different
    };

    // The look at a damaged hive opens and closes its file, too: that must not lead to the next one.
    Told Read() const {
        Told all;
        ReadFolderNews(*inotify, [&](const FolderNews& news) {
            all.hasMoved |= (news.what & IN_MOVE_SELF) != 0;
            all.hasRung |= news.name.empty() || news.name == kSettingsBell;  // or some were lost
        });
        return all;
    }

    const std::shared_ptr<SettingsStore> store;
    const std::string path;
    const bool subtree;
    const OwnedFd inotify{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    DescriptorEvent told{*inotify};
    Event changed;
    std::mutex lock;  // a change is either before or after an Arm
    int64_t lastChange = 0;
    Event stop;
    Thread thread;
};

SettingsWatch::SettingsWatch(Hive hive, std::string_view path, bool subtree)
    : m_watch(std::make_unique<Watch>(hive, path, subtree)) {}

SettingsWatch::~SettingsWatch() = default;

Event& SettingsWatch::Changed() {
    return m_watch->changed;
}

void SettingsWatch::Arm() {
    m_watch->Arm();
}

}  // namespace platform
