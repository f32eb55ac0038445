#include "platform/time/folder_watch.h"

#include <atomic>
#include <cerrno>
#include <fstream>
#include <iterator>
#include <map>
#include <optional>
#include <string>

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/inotify.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/time/descriptors.h"
#include "platform/time/folder_news.h"
#include "platform/time/waits.h"

namespace platform {
namespace fs = std::filesystem;

namespace {

constexpr uint32_t kAppears = IN_CREATE | IN_MOVED_TO;
constexpr uint32_t kVanishes = IN_DELETE | IN_MOVED_FROM;
constexpr uint32_t kFolderIsGone = IN_MOVE_SELF | IN_IGNORED;

// Half of what the system watches for this user: whoever makes folders without end leaves his other programs some.
size_t MostFolders() {
    size_t all = 16'384;
    std::ifstream("/proc/sys/fs/inotify/max_user_watches") >> all;
    return all / 2;
}

}  // namespace

// While the event is set nobody reads what the system has to tell; it keeps that until the next Arm.
struct FolderWatch::State {
    State(const fs::path& folder, bool subfolders, bool foldersCount);

    bool Add(const fs::path& folder);
    void Remove(const fs::path& folder);
    bool HasChanged();
    bool Counts(const FolderNews& news);

    const fs::path root;
    const bool subfolders;
    const bool foldersCount;
    const OwnedFd descriptor{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    std::map<int, fs::path> folders;                           // by the number of their watch
    std::optional<std::set<fs::path>> changes{std::in_place};  // whoever reads what the system tells adds to them
    std::atomic<bool> isWatching = true;
    Event changed;
    std::optional<WatchedDescriptor> watched;  // goes first: after it nobody reads any more
};

FolderWatch::State::State(const fs::path& folder, bool subfolders, bool foldersCount)
    : root(folder), subfolders(subfolders), foldersCount(foldersCount) {
    Add(root);
    Waits::Of(changed)->outside = true;
    watched.emplace(*descriptor, false, [this] {
        if (HasChanged())
            changed.Set();
        else
            watched->Arm();
    });
    watched->Arm();
}

// True when there are files in it already: those of a folder that has just appeared count as made. Somebody may have
// put a link in its place meanwhile, and all that is behind that would be watched.
bool FolderWatch::State::Add(const fs::path& folder) {
    constexpr uint32_t kMask = kAppears | kVanishes | IN_MODIFY | IN_MOVE_SELF | IN_ONLYDIR | IN_EXCL_UNLINK;
    constexpr ptrdiff_t kDeepest = 100;  // all above it are open meanwhile
    static const size_t mostFolders = MostFolders();
    constexpr open_how kWithoutLinks{O_PATH | O_DIRECTORY | O_CLOEXEC, 0, RESOLVE_NO_SYMLINKS};
    const fs::path way = folder.lexically_relative(root);
    if (folders.size() >= mostFolders || std::distance(way.begin(), way.end()) > kDeepest) return isWatching = false;
    const OwnedFd top(open(root.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    const OwnedFd held(static_cast<int>(syscall(SYS_openat2, *top, way.c_str(), &kWithoutLinks, sizeof kWithoutLinks)));
    const fs::path place = "/proc/self/fd/" + std::to_string(*held);
    int watch = inotify_add_watch(*descriptor, place.c_str(), kMask);
    if (watch < 0) {
        if (folder == root || errno == ENOSPC) isWatching = false;
        return false;
    }
    folders[watch] = folder;
    if (!subfolders) return false;

    bool hasFiles = false;
    std::error_code error;
    for (fs::directory_iterator entry(place, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code vanished;
        // Folders tell the kinds of their entries; to ask for each takes minutes on some shares.
        bool isFolder = !entry->is_symlink(vanished) && entry->is_directory(vanished);
        if (!isFolder || Add(folder / entry->path().filename())) hasFiles = true;
    }
    return hasFiles;
}

void FolderWatch::State::Remove(const fs::path& folder) {
    std::string inside = folder.string() + '/';
    std::erase_if(folders, [&](const auto& entry) {
        bool isGone = entry.second == folder || entry.second.string().starts_with(inside);
        if (isGone) inotify_rm_watch(*descriptor, entry.first);
        return isGone;
    });
}

bool FolderWatch::State::HasChanged() {
    bool hasChanged = false;
    ReadFolderNews(*descriptor, [&](const FolderNews& news) { hasChanged |= Counts(news); });
    return hasChanged;
}

bool FolderWatch::State::Counts(const FolderNews& news) {
    if (news.what & IN_Q_OVERFLOW) {
        Add(root);  // with the sub-folders that were missed
        changes.reset();
        return true;
    }
    auto folder = folders.find(news.watch);
    if (folder == folders.end()) return false;
    if (news.what & kFolderIsGone) {
        bool isRoot = folder->second == root;
        if (isRoot) {
            isWatching = false;
            changes.reset();
        }
        if (news.what & IN_IGNORED) folders.erase(folder);
        return isRoot;
    }
    fs::path entry = folder->second / news.name;
    const auto tell = [&] {
        if (changes) changes->insert(entry);
        return true;
    };
    if (!(news.what & IN_ISDIR)) return tell();

    bool withFiles = false;
    if (subfolders && news.what & kAppears) withFiles = Add(entry);
    if (subfolders && news.what & IN_MOVED_FROM) {
        Remove(entry);
        withFiles = true;
    }
    return (foldersCount || withFiles) && tell();
}

FolderWatch::FolderWatch(const fs::path& folder, bool subfolders, bool foldersCount)
    : m_state(std::make_unique<State>(folder, subfolders, foldersCount)) {}

FolderWatch::~FolderWatch() = default;

bool FolderWatch::IsWatching() const {
    return m_state->isWatching;
}

Event& FolderWatch::Changed() {
    return m_state->changed;
}

const std::optional<std::set<fs::path>>& FolderWatch::Changes() const {
    return m_state->changes;
}

void FolderWatch::Arm() {
    if (m_state->changed.IsSet()) m_state->changes.emplace();
    m_state->changed.Reset();
    m_state->watched->Arm();
}

}  // namespace platform
