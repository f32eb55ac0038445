#include "platform/store/settings_watch.h"

#include <mutex>

#include <sys/inotify.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/store/settings_store.h"
#include "platform/time/descriptors.h"
#include "platform/time/waits.h"

namespace platform {

// The system tells of every file in the hive's folder that somebody closes. The bell is a change of the hive; whether
// it was here is a look at the key's last change. While the event is set nobody looks.
struct SettingsWatch::Watch {
    Watch(Hive hive, std::string_view path, bool subtree)
        : store(SettingsStore::Of(hive)), path(path), subtree(subtree) {
        store->Stamp();  // there must be a folder to watch
        inotify_add_watch(*inotify, store->Folder().c_str(), IN_CLOSE_WRITE);
        Waits::Of(changed)->outside = true;
        told.emplace(*inotify, false, [this] { Look(); });
        Arm();
    }

    void Arm() {
        {
            std::lock_guard guard(lock);
            changed.Reset();
            lastChange = store->LastChange(path, subtree);
        }
        told->Arm();
    }

    void Look() {
        if (HasRung()) {
            std::lock_guard guard(lock);
            if (store->LastChange(path, subtree) != lastChange) return changed.Set();
        }
        told->Arm();
    }

    // The look at a damaged hive opens and closes its file, too: that must not lead to the next one.
    bool HasRung() const {
        alignas(inotify_event) char events[4096];
        bool hasRung = false;
        for (ssize_t size; (size = read(*inotify, events, sizeof events)) > 0;)
            for (const char* at = events; at < events + size;) {
                const auto& event = *reinterpret_cast<const inotify_event*>(at);
                hasRung |= event.len == 0 || std::string_view(event.name) == kSettingsBell;  // or some were lost
                at += sizeof event + event.len;
            }
        return hasRung;
    }

    const std::shared_ptr<SettingsStore> store;
    const std::string path;
    const bool subtree;
    const OwnedFd inotify{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    Event changed;
    std::mutex lock;  // a change is either before or after an Arm
    int64_t lastChange = 0;
    std::optional<WatchedDescriptor> told;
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
