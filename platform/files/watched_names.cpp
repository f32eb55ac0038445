/*
 * Answers from memory how a folder spells a name, without regard to case. Watch reads a folder
 * once and has inotify tell of its changes; Find takes in what was told since, and only then
 * looks. Both hold m_lock throughout, as they share the lists and the one descriptor for news.
 */
#include "platform/files/watched_names.h"

#include <algorithm>
#include <filesystem>

#include <fcntl.h>
#include <sys/inotify.h>
#include <sys/stat.h>

#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/time/folder_news.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr size_t kMostFolders = 64;
constexpr uint32_t kAppears = IN_CREATE | IN_MOVED_TO, kVanishes = IN_DELETE | IN_MOVED_FROM;

}  // namespace

void WatchedNames::Folder::Add(std::string_view native) {
    Remove(native);  // it may have come while the names were read
    if (const auto stored = StoredName(native)) spellings.emplace(Upper(*stored), native);
}

// Names that differ only in case share a key, as "a.txt" and "A.TXT" do, so only the exact
// spelling is erased.
void WatchedNames::Folder::Remove(std::string_view native) {
    const auto stored = StoredName(native);
    if (!stored) return;
    const auto [first, last] = spellings.equal_range(Upper(*stored));
    const auto at = std::find_if(first, last, [&](const auto& one) { return one.second == native; });
    if (at != last) spellings.erase(at);
}

bool WatchedNames::Watch(const std::string& folder) {
    std::lock_guard guard(m_lock);
    if (!m_news || m_folders.size() >= kMostFolders) {
        // A new descriptor ends the watches of the former one, so the lists go with them.
        m_folders.clear();
        m_news = OwnedFd(inotify_init1(IN_NONBLOCK | IN_CLOEXEC));
    }
    const OwnedFd opened(open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    const fs::path path = PathOfOpen(*opened);
    struct stat status;
    // Watched before the names are read: what changes meanwhile comes as news, and would be missed
    // the other way round.
    Folder names{inotify_add_watch(*m_news, path.c_str(), kAppears | kVanishes)};
    if (names.watch < 0 || fstat(*opened, &status) != 0) return false;
    std::error_code error;
    for (fs::directory_iterator entry(path / "", error), end; !error && entry != end; entry.increment(error))
        names.Add(entry->path().filename().native());
    // With half a list, Find would deny names that exist.
    if (error) return false;
    m_folders.insert_or_assign({status.st_dev, status.st_ino}, std::move(names));
    return true;
}

std::optional<std::string> WatchedNames::Find(const std::string& folder, std::string_view name) {
    std::lock_guard guard(m_lock);
    struct stat status;
    if (m_folders.empty() || stat(folder.c_str(), &status) != 0) return std::nullopt;
    TakeNews();
    const auto at = m_folders.find({status.st_dev, status.st_ino});
    if (at == m_folders.end()) return std::nullopt;
    const auto spelling = at->second.spellings.find(Upper(name));
    return spelling == at->second.spellings.end() ? std::string() : spelling->second;
}

void WatchedNames::TakeNews() {
    bool areLost = false;
    ReadFolderNews(*m_news, [&](const FolderNews& news) {
        // inotify gives -1 when its queue has overflowed. Any list may be outdated then, so all
        // are dropped, and Find returns nothing until Watch is called again.
        areLost |= news.watch < 0;
        const auto at =
            std::ranges::find_if(m_folders, [&](const auto& one) { return one.second.watch == news.watch; });
        if (at == m_folders.end()) return;
        if (news.what & IN_IGNORED)
            m_folders.erase(at);
        else
            news.what& kAppears ? at->second.Add(news.name) : at->second.Remove(news.name);
    });
    if (areLost) m_folders.clear();
}

}  // namespace platform
