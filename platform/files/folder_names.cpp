#include "platform/files/folder_names.h"

#include <cerrno>
#include <memory>
#include <mutex>
#include <unordered_map>

#include <dirent.h>
#include <sys/stat.h>

#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/path.h"

namespace platform {
namespace {

using Names = std::unordered_map<std::string, std::string>;  // stored, in capitals -> native

constexpr size_t kMostFolders = 64;

std::mutex g_lock;
std::unordered_map<std::string, std::shared_ptr<const Names>> g_folders;

std::shared_ptr<const Names> RememberedNames(const std::string& folder) {
    std::lock_guard guard(g_lock);
    auto at = g_folders.find(folder);
    return at == g_folders.end() ? nullptr : at->second;
}

void Remember(const std::string& folder, DIR* entries) {
    auto names = std::make_shared<Names>();
    while (dirent* entry = readdir(entries))
        if (auto stored = StoredName(entry->d_name)) names->emplace(Upper(*stored), entry->d_name);

    std::lock_guard guard(g_lock);
    if (g_folders.size() >= kMostFolders) g_folders.clear();
    g_folders[folder] = std::move(names);
}

bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// Shares of SMB servers find a name however it is spelled, and take long to list their folders.
bool FindsAnySpelling(const std::string& folder) {
    const DiskKind kind = DiskKindOf(folder);
    return kind == DiskKind::Smb || (kind == DiskKind::Program && folder.starts_with(PersonalShares().native()));
}

}  // namespace

std::optional<std::string> SpellingIn(const std::string& folder, std::string_view name) {
    std::string given = ToUtf8(name);
    if (Exists(folder + '/' + given) || FindsAnySpelling(folder)) return given;

    // What is remembered may be out of date, but an entry that exists under the remembered spelling is the right one.
    if (auto names = RememberedNames(folder)) {
        auto at = names->find(Upper(name));
        if (at != names->end() && Exists(folder + '/' + at->second)) return at->second;
    }

    std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir((folder + '/').c_str()), closedir);
    if (!entries) return errno == EACCES ? std::optional(given) : std::nullopt;
    while (dirent* entry = readdir(entries.get())) {
        auto stored = StoredName(entry->d_name);
        if (!stored || !EqualNoCase(*stored, name)) continue;
        std::string spelling = entry->d_name;
        rewinddir(entries.get());
        Remember(folder, entries.get());
        return spelling;
    }
    return given;
}

}  // namespace platform
