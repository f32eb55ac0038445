/*
 * Looks after one side of a mirror: reaches its folder, checks that the disks which belong there
 * are mounted, and turns what the watcher tells into names below the folder. TakeUp sets up the
 * mounts and the watcher, which FindDisks and TakeChanges use without checking, so it has to
 * succeed first. Signs that a disk or folder was exchanged raise m_breaks, and m_taken holds the
 * count already dealt with. Missing disks are kept in m_missing relative to the folder, where an
 * empty name means the folder as a whole.
 */
#include "libs/mirror/disk_side.h"

#include <algorithm>
#include <vector>

#include <sys/stat.h>

#include "platform/files/disk_kind.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/sql_journals.h"
#include "platform/store/settings.h"

namespace mirror {

namespace fs = std::filesystem;

namespace {

// By the path of a folder: 1 where a disk or share belongs, 0 where none does any more.
const std::string kMounts = std::string(platform::kProductKey) + "\\LxMirror\\Mounts";

std::string Bare(std::string_view folder) {
    while (folder.ends_with('\\')) folder.remove_suffix(1);
    return std::string(folder);
}

// A match has to end at a backslash: "Data\Old" is below "Data", but "Database" is not. An empty
// folder has everything below it.
bool IsAtOrBelow(std::string_view path, std::string_view folder) {
    return platform::StartsWithNoCase(path, folder) &&
           (path.size() == folder.size() || folder.empty() || path[folder.size()] == '\\');
}

// A new disk has got its folders, and what services and mirrors need at once, before anybody copies files back.
bool IsEmpty(const std::string& folder) {
    std::vector<platform::FileInfo> entries;
    // A folder that cannot be read does not count as empty, at any depth, so that a failure is not
    // taken for a new disk.
    return platform::ReadFolder(folder, entries) == 0 &&
           std::ranges::all_of(entries, [&](const platform::FileInfo& entry) {
               if (entry.isFolder) return IsFolderOfDisks(entry.name) || IsEmpty(platform::Join(folder, entry.name));
               const std::string ending = platform::Upper(platform::ExtensionOf(entry.name));
               return ending == ".MDB" || ending == ".MRX" || ending == ".LOG" || platform::IsSqlJournal(entry.name);
           });
}

}  // namespace

bool IsFolderOfDisks(std::string_view name) {
    constexpr std::string_view kNames[] = {"lost+found", "System Volume Information", "$RECYCLE.BIN"};
    return std::ranges::any_of(kNames, [&](std::string_view one) { return platform::EqualNoCase(one, name); });
}

DiskSide::DiskSide(std::string folder, const char* name, bool hasSubfolders)
    : m_folder(std::move(folder)), m_name(name), m_hasSubfolders(hasSubfolders) {}

std::string DiskSide::Path(std::string_view name) const {
    return name.empty() ? m_folder : platform::Join(m_folder, name);
}

std::string DiskSide::Invalid(platform::Error error) const {
    const std::string why =
        error == platform::kErrorNotReady ? "Its disk or share is not mounted." : platform::ErrorSentence(error);
    return platform::Format("Invalid %s  ( Error Code:%d )\n%s   %s", m_name, static_cast<int>(error), m_folder.c_str(),
                            why.c_str());
}

std::string DiskSide::Reach(const SignIn& signIn) {
    if (!m_folder.starts_with("\\\\")) return {};
    const SignIn ask = [&](const std::string& server, const std::string& refused) {
        auto account = m_isRefused ? std::nullopt : signIn(server, refused);
        // Once no account was given this stays set, since later calls get none without asking
        // signIn. The user is not asked again for this side.
        m_isRefused = !account;
        return account;
    };
    // An empty signIn is handed on as an empty one, because ask would look usable and then call
    // it.
    const std::string why = Connect(m_folder, signIn ? ask : SignIn());
    return why.empty() ? why : "Could not open network connection\n" + m_folder + "   " + why;
}

// Returns an empty text on success. On failure m_isAway keeps its value, as it is cleared after
// the last check.
std::string DiskSide::TakeUp(const SignIn& signIn, bool isByPerson) {
    if (std::string why = Reach(signIn); !why.empty()) return why;
    std::vector<platform::FileInfo> entries;
    if (const platform::Error error = platform::ReadFolder(m_folder, entries)) return Invalid(error);
    std::error_code error;
    const fs::path folder = fs::canonical(platform::NativePath(m_folder).value_or(""), error);
    struct stat status;
    if (error || stat(folder.c_str(), &status) != 0) return Invalid(platform::kErrorPathNotFound);
    const bool isElsewhere = !m_mounts || m_mounts->Folder() != folder;
    // The same path with another inode number is another folder, as when a disk was mounted over
    // it or the folder was made anew.
    const bool isOther = isElsewhere || m_number != status.st_ino;
    if (isElsewhere) m_mounts.emplace(folder);
    if (m_mounts->HasChanged()) ++m_breaks;
    FindDisks(isByPerson);
    if (m_missing.contains("")) return Invalid(platform::kErrorNotReady);

    m_isShare = platform::DiskKindOf(folder) != platform::DiskKind::Own;
    m_isBlank = IsEmpty(m_folder);
    m_number = status.st_ino;
    // A share or blank folder counts as a break whenever it is taken up, even with the same path
    // and number.
    if (isOther || m_isShare || m_isBlank) ++m_breaks;
    m_isAway = false;
    // What was counted up to here is dealt with, so TakeBreak reports later breaks. Whoever
    // compares Breaks() with an earlier number still sees the rise.
    m_taken = m_breaks;
    Watch();
    return {};
}

// What was found once has to be there from then on.
void DiskSide::FindDisks(bool isByPerson) {
    // For the folder "D:\Data", a recorded "D:\Data\Disk2" that is not mounted adds "Disk2" here,
    // and a recorded "D:" adds the empty name, which makes TakeUp fail.
    m_missing.clear();
    const std::string folder = Bare(platform::StoredPath(m_mounts->Folder()).value_or(m_folder));
    std::set<std::string, platform::LessNoCase> mounted;
    for (const fs::path& place : m_mounts->Places())
        if (const auto path = platform::StoredPath(place)) mounted.insert(Bare(*path));
    std::vector<platform::Setting> changes;
    const auto key = platform::SettingsKey::Open(platform::Hive::User, kMounts);
    for (const platform::Setting& one : key ? key->Values() : std::vector<platform::Setting>()) {
        const std::string place = Bare(one.name);
        // Places stored as 0 are passed over before the erase, so a disk that is mounted there
        // again stays in the set and is recorded as 1 below.
        if (one.ToNumber().value_or(0) == 0 || mounted.erase(place)) continue;
        const bool isUnder = IsAtOrBelow(folder, place);
        if (!isUnder && !IsAtOrBelow(place, folder)) continue;
        // A disk is given up when a person is there and its place holds files. An empty place
        // still counts as missing, since it looks like a mount point without its disk.
        if (isByPerson && platform::Exists(place) && !IsEmpty(place))
            changes.push_back(platform::Setting::Number(one.name, 0));
        else
            m_missing.insert(isUnder ? "" : place.substr(folder.size() + 1));
    }
    for (const std::string& place : mounted) changes.push_back(platform::Setting::Number(place, 1));
    if (!changes.empty())
        std::ignore = platform::WriteSettings(platform::Hive::User, kMounts, changes, platform::OnDisk::Now);
}

bool DiskSide::IsOut(std::string_view name) {
    // Brings m_missing up to date if mounts have changed since it was filled.
    Breaks();
    return std::ranges::any_of(m_missing, [&](const std::string& place) { return IsAtOrBelow(name, place); });
}

bool DiskSide::IsLink(std::string_view name) const {
    std::error_code error;
    const fs::path native = platform::NativePath(Path(name)).value_or("");
    // Links to folders count, and so do broken ones; a link to a regular file does not.
    return fs::is_symlink(native, error) && !fs::is_regular_file(native, error);
}

uint32_t DiskSide::Breaks() {
    if (m_mounts && m_mounts->HasChanged()) {
        ++m_breaks;
        FindDisks(false);
    }
    return m_breaks;
}

bool DiskSide::TakeBreak() {
    return std::exchange(m_taken, Breaks()) != m_breaks;
}

// Some shares seem to be there for ever, but cannot tell what lies in them while they are away.
bool DiskSide::IsThere() {
    const auto native = platform::NativePath(m_folder);
    struct stat status;
    if (m_isAway || !native || stat(native->c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) return false;
    // Asks the share for a name below it. Finding it or hearing ENOENT are both answers; another
    // error means that the share cannot tell.
    if (m_isShare && stat((*native / "\u2192").c_str(), &status) != 0 && errno != ENOENT) return false;
    return !IsOut("");
}

bool DiskSide::CanTell() const {
    std::error_code error;
    if (m_isShare) fs::directory_iterator(platform::NativePath(m_folder).value_or(""), error);
    return !error;
}

void DiskSide::Watch() {
    // Replaces an earlier watcher, and with it whatever that one had not yet handed over.
    m_watch.emplace(platform::NativePath(m_folder).value_or(fs::path()), m_hasSubfolders, true);
}

DiskSide::Changes DiskSide::TakeChanges() {
    const auto told = m_watch->Changes();
    const auto native = platform::NativePath(m_folder);
    m_watch->Arm();
    Changes changes;
    // Without a list of changes or a native path no names can be given, so the caller has to go
    // through everything.
    changes.isAll = !told || !native;
    if (changes.isAll) return changes;
    // The empty part adds a closing slash, so that the sizes compared below leave it out.
    const fs::path folder = *native / "";
    for (const fs::path& change : *told) {
        std::string name;
        for (const auto& part : change.lexically_relative(*native))
            name += (name.empty() ? "" : "\\") + platform::FromUtf8(part.native());
        // Checks by length that the name came through conversion whole: for "/srv/a/b/c.txt" in
        // "/srv/a/" it is 14 - 7 = 7, the size of "b\c.txt". Otherwise the name goes to foreign if
        // HasForeignName agrees, and is dropped if not.
        const bool isStored = platform::ToUtf8(name).size() == change.native().size() - folder.native().size();
        if (isStored)
            changes.names.insert(std::move(name));
        else if (platform::HasForeignName(change))
            changes.foreign.insert(std::move(name));
    }
    return changes;
}

}  // namespace mirror
