#include "platform/files/folder_names.h"

#include <cerrno>
#include <memory>
#include <mutex>
#include <unordered_map>

#include <dirent.h>
#include <sys/stat.h>

#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/watched_names.h"

namespace platform {
namespace {

struct Names {
    int64_t change;  // of the folder, as LastChange told before they were read
    std::unordered_map<std::string, std::string> spellings = {};  // stored, in capitals -> native
};

constexpr size_t kMany = 1'000;  // names, which take longer to read than to ask what has changed among them
constexpr size_t kMostFolders = 64;
constexpr int64_t kSettled = 3 * kTicksPerSecond;

std::mutex g_lock;
// Never destroyed: threads that outlive main may still ask.
auto& g_folders = *new std::unordered_map<std::string, std::shared_ptr<const Names>>;
auto& g_watched = *new WatchedNames;

std::shared_ptr<const Names> RememberedNames(const std::string& folder) {
    std::lock_guard guard(g_lock);
    auto at = g_folders.find(folder);
    return at == g_folders.end() ? nullptr : at->second;
}

// 0 for one that may have changed a moment ago: the next change could have the same time.
int64_t LastChange(const std::string& folder) {
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return 0;
    const int64_t change = FileTimeOf(status.st_ctim);
    return FileClockNow() - change < kSettled ? 0 : change;
}

// Until `isLast`, which gets each name as it is stored and as the disk has it. Gives the error that ended the list.
// Opens the folder each time, since shares of SSH servers list it only once.
template <class IsLast>
int ReadNames(const std::string& folder, IsLast isLast) {
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir((folder + '/').c_str()), closedir);
    if (!entries) return errno;
    for (errno = 0; const dirent* entry = readdir(entries.get()); errno = 0)
        if (const auto stored = StoredName(entry->d_name); stored && isLast(*stored, entry->d_name)) return 0;
    return errno;
}

void Remember(const std::string& folder, int64_t change) {
    auto names = std::make_shared<Names>(change);
    const auto add = [&](const std::string& stored, const char* native) {
        names->spellings.emplace(Upper(stored), native);
        return false;
    };
    if (ReadNames(folder, add)) return;

    std::lock_guard guard(g_lock);
    if (g_folders.size() >= kMostFolders) g_folders.clear();
    g_folders[folder] = std::move(names);
}

bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// Shares of SMB servers find a name however it is spelled, and take long to list their folders.
bool FindsAnySpelling(const std::string& folder, DiskKind kind) {
    return kind == DiskKind::Smb || (kind == DiskKind::Program && folder.starts_with(PersonalShares().native()));
}

}  // namespace

Error SpellingIn(const std::string& folder, std::string_view name, std::string& spelling) {
    const std::string given = spelling = ToUtf8(name);
    if (Exists(folder + '/' + given)) return 0;
    const DiskKind kind = DiskKindOf(folder);
    if (FindsAnySpelling(folder, kind)) return 0;
    if (const auto watched = kind == DiskKind::Own ? g_watched.Find(folder, name) : std::nullopt) {
        if (!watched->empty()) spelling = *watched;
        return 0;
    }

    // What is remembered may be out of date, but an entry that exists under the remembered spelling is the right one.
    const int64_t change = LastChange(folder);
    if (auto names = RememberedNames(folder)) {
        auto at = names->spellings.find(Upper(name));
        const bool isKnown = at != names->spellings.end();
        if (isKnown && Exists(folder + '/' + at->second)) return spelling = at->second, 0;
        if (!isKnown && change && change == names->change) return 0;
    }

    size_t count = 0;
    const auto isIt = [&](const std::string& stored, const char* native) {
        ++count;
        const bool isFound = EqualNoCase(stored, name);
        if (isFound) spelling = native;
        return isFound;
    };
    if (const int error = ReadNames(folder, isIt))
        return error == EACCES ? 0 : error == ENOENT ? kErrorPathNotFound : ErrorFromErrno(error);
    const bool isWatched = count >= kMany && kind == DiskKind::Own && g_watched.Watch(folder);
    if (!isWatched && (change || spelling != given)) Remember(folder, change);
    return 0;
}

}  // namespace platform
