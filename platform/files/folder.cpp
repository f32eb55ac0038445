// What is done with files and folders by name, without opening them.
#include <algorithm>
#include <cerrno>
#include <memory>
#include <random>
#include <utility>

#include <dirent.h>
#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "platform/base/file_time.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/databases.h"
#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/next_content.h"
#include "platform/files/path.h"
#include "platform/files/place.h"
#include "platform/files/share_marks.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

using OpenFolder = std::unique_ptr<DIR, int (*)(DIR*)>;

OpenFolder Open(const Place& place) {
    NativeFile folder = place.Open(O_RDONLY | O_DIRECTORY);
    OpenFolder entries(folder ? fdopendir(folder.Number()) : nullptr, closedir);
    if (entries) folder.Release();
    return entries;
}

// 3 when a folder on the way is missing, 2 when only the last name is.
Error Look(std::string_view path, Place& place, struct stat& status, Place::LastLink link) {
    if (Error error = place.Find(path, link)) return error;
    return place.Look(status) ? 0 : ErrorFromErrno(errno);
}

// Does `remove` with a file that nobody has open, and lets nobody open it meanwhile.
template <class Remove>
Error WithUnheld(const Place& place, Remove remove) {
    // A file that may not be read may still be deleted; nobody can have marked it.
    NativeFile file = place.OpenToClaim();
    UndoCutChange(file.Number());
    {
        Claim claim(file.Number(), kRemoves, kReads | kMaps);
        if (!claim.IsGranted()) return kErrorSharingViolation;
        if (remove()) return 0;
        if (errno != EBUSY) return ErrorFromErrno(errno);
    }
    file.Close();  // some shares do it to no file that is open
    return remove() ? 0 : ErrorFromErrno(errno);
}

// For files that somebody else owns: whoever may write in their folder puts a copy with those rights in their place.
Error ChangeRightsOfOthers(const Place& file, mode_t rights) {
    const NativeFile old = file.Open(O_RDONLY);
    struct stat status;
    if (!old || fstat(old.Number(), &status) != 0) return ErrorFromErrno(errno);
    const Claim claim(old.Number(), kRemoves, kWrites | kDeniesWriting | kDeniesReading | kMaps);
    if (!claim.IsGranted()) return kErrorSharingViolation;
    NextContent next;
    if (Error error = next.Begin(file)) return error;
    if (Error error = CopyAll(old.Number(), next.Number())) return error;
    next.TakeTimes(status);
    return next.ReplaceClaimed(rights);
}

// Removes what crashes left of unfinished files, if the folder holds nothing else.
bool ClearUnfinished(const Place& place) {
    const OpenFolder entries = Open(place);
    if (!entries) return false;
    std::vector<std::string> unfinished;
    while (dirent* entry = readdir(entries.get())) {
        std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        if (!IsUnfinished(name)) return false;
        unfinished.emplace_back(name);
    }
    for (const std::string& name : unfinished) unlinkat(dirfd(entries.get()), name.c_str(), 0);
    return true;
}

// What a crash left of a file that was being written. Some shares don't tell that somebody has it open, but its times
// do: a copy has that of its source at the end, so the time of that change counts, too.
void ClearAbandoned(int folder, const char* name) {
    constexpr int64_t kPatience = 24 * 3600 * kTicksPerSecond;  // the clock of another computer may be wrong
    struct stat status;
    if (fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW)) return;
    if (FileTimeNow() - std::max(FileTimeOf(status.st_mtim), FileTimeOf(status.st_ctim)) < kPatience) return;
    const NativeFile file(openat(folder, name, O_RDWR | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
    if (file && TakeTurn(file.Number(), false)) unlinkat(folder, name, 0);
}

// "*" stands for any characters, "?" for one.
bool Matches(std::string_view name, std::string_view pattern) {
    size_t n = 0, p = 0, star = pattern.npos, afterStar = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            afterStar = n;
        } else if (p < pattern.size() && (pattern[p] == '?' || UpperChar(pattern[p]) == UpperChar(name[n]))) {
            ++n, ++p;
        } else if (star != pattern.npos) {
            n = ++afterStar;
            p = star + 1;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', p) == pattern.npos;
}

}  // namespace

FileInfo InfoOf(const struct stat& status, std::string name) {
    bool isFolder = S_ISDIR(status.st_mode);
    uint64_t size = isFolder ? 0 : static_cast<uint64_t>(status.st_size);
    return {std::move(name),           size, FileTimeOf(status.st_mtim), isFolder, IsReadOnly(status),
            FileTimeOf(status.st_ctim)};
}

bool Exists(std::string_view path) {
    FileInfo info;
    return GetInfo(path, info) == 0;
}

bool IsSameFile(std::string_view path, std::string_view other) {
    if (EqualNoCase(path, other)) return true;
    const auto native = NativePath(path), otherNative = NativePath(other);
    std::error_code error;
    return native && otherNative && fs::equivalent(*native, *otherNative, error);
}

Error GetInfo(std::string_view path, FileInfo& info) {
    fs::path native;
    struct stat status;
    if (Error error = FindNativePath(path, native)) return error;
    if (stat(native.c_str(), &status) != 0) return ErrorFromErrno(errno);
    std::string_view given = FileName(path);
    info = InfoOf(status, given.empty() ? "" : StoredName(native.filename().native()).value_or(std::string(given)));
    return 0;
}

bool IsFromWrongClock(int64_t writeTime, int64_t other) {
    // A computer without a battery goes on at the moment when it was switched off, until the network tells it the time.
    constexpr int64_t kMostBehind = 31 * 24 * 3600 * kTicksPerSecond;
    const int64_t latest = FileClockNow() + kMostBehind;
    return writeTime > latest && other <= latest;
}

Error SetWriteTime(std::string_view path, int64_t writeTime) {
    Place place;
    struct stat status;
    if (Error error = Look(path, place, status, Place::LastLink::Followed)) return error;
    if (!place.MayChange()) return kErrorAccessDenied;
    timespec times[] = {status.st_atim,  // some shares take no single one
                        {writeTime / kTicksPerSecond - kSecondsTo1970, writeTime % kTicksPerSecond * 100}};
    return place.SetTimes(times) ? 0 : ErrorFromErrno(errno);
}

Error SetReadOnly(std::string_view path, bool readOnly) {
    Place place;
    struct stat status;
    if (Error error = Look(path, place, status, Place::LastLink::Followed)) return error;
    if (!place.MayChange()) return kErrorAccessDenied;
    mode_t bit = S_ISDIR(status.st_mode) ? S_ISUID : S_IWUSR;
    bool set = S_ISDIR(status.st_mode) == readOnly;
    mode_t mode = (set ? status.st_mode | bit : status.st_mode & ~bit) & 07777;
    if (place.SetRights(mode)) return 0;
    return errno == EPERM && S_ISREG(status.st_mode) ? ChangeRightsOfOthers(place, mode) : ErrorFromErrno(errno);
}

Error MakeFolder(std::string_view path) {
    Place place;
    if (Error error = place.Find(path, Place::LastLink::Kept)) return error;
    if (!place.MayChange()) return kErrorAccessDenied;
    return mkdirat(place.Folder(), place.Name().c_str(), 0777) == 0 ? 0 : ErrorFromErrno(errno);
}

Error RemoveFolder(std::string_view path) {
    Place place;
    if (Error error = place.Find(path, Place::LastLink::Kept)) return error;
    if (!place.MayChange()) return kErrorAccessDenied;
    const auto remove = [&] { return unlinkat(place.Folder(), place.Name().c_str(), AT_REMOVEDIR) == 0; };
    if (remove() || (errno == ENOTEMPTY && ClearUnfinished(place) && remove())) return 0;
    return ErrorFromErrno(errno);
}

Error Delete(std::string_view path) {
    Place place;
    struct stat status;
    if (Error error = Look(path, place, status, Place::LastLink::Kept)) return error;
    if (S_ISDIR(status.st_mode) || IsReadOnly(status) || !place.MayChange()) return kErrorAccessDenied;
    return WithUnheld(place, [&] { return place.Remove(); });
}

Error Move(std::string_view from, std::string_view to) {
    Place source, target;
    struct stat status;
    if (Error error = Look(from, source, status, Place::LastLink::Kept)) return error;
    if (Error error = target.Find(to, Place::LastLink::Kept)) return error;
    if (!source.MayChange() || !target.MayChange()) return kErrorAccessDenied;
    if (target.Holds(status)) {
        // A name may be spelled anew; the place has the old spelling.
        target = target.Beside(ToUtf8(FileName(to)));
        if (target == source) return 0;
    }
    auto rename = [&] { return source.MoveToNew(target); };
    if (S_ISDIR(status.st_mode)) return rename() ? 0 : ErrorFromErrno(errno);
    const bool isDatabase = IsDatabase(source.Open(O_RDONLY).Number());
    Error error = WithUnheld(source, rename);
    if (!error && isDatabase) MoveJournal(source, target);
    if (error != kErrorNotSameDevice) return error;
    if ((error = Copy(from, to))) return error == kErrorFileExists ? kErrorAlreadyExists : error;
    return Delete(from);
}

// The last error, if there were any: then some entries are missing.
static Error Collect(std::string_view path, std::string_view pattern, std::vector<FileInfo>& found,
                     std::vector<std::string>* foreign = nullptr) {
    Place place;
    if (Error error = place.Find(path)) return error;
    const OpenFolder entries = Open(place);
    if (!entries) return ErrorFromErrno(errno);
    if (!place.MayRead(dirfd(entries.get()))) return kErrorAccessDenied;
    Error error = 0;
    for (errno = 0; dirent* entry = readdir(entries.get()); errno = 0) {
        std::string_view native = entry->d_name;
        if (native == "." || native == "..") continue;
        if (IsUnfinished(native)) {
            ClearAbandoned(dirfd(entries.get()), entry->d_name);
            continue;
        }
        auto name = StoredName(native);
        if (foreign && HasForeignName(native)) foreign->emplace_back(native);
        if (!name || !MatchesPattern(*name, pattern)) continue;
        struct stat status;
        if (fstatat(dirfd(entries.get()), entry->d_name, &status, 0) == 0)
            found.push_back(InfoOf(status, std::move(*name)));
        else if (errno != ENOENT && errno != ELOOP)  // it has just been deleted, or is a link to nothing
            error = ErrorFromErrno(errno);
    }
    return errno ? ErrorFromErrno(errno) : error;
}

std::vector<FileInfo> Find(std::string_view pattern, FindWhat what) {
    std::vector<FileInfo> found;
    std::ignore = Collect(FolderOf(pattern), FileName(pattern), found);
    if (what != FindWhat::Both)
        std::erase_if(found, [&](const FileInfo& info) { return info.isFolder != (what == FindWhat::Folders); });
    return found;
}

Error ReadFolder(std::string_view folder, std::vector<FileInfo>& entries, std::vector<std::string>* foreign) {
    entries.clear();
    return Collect(folder, "*", entries, foreign);
}

bool MatchesPattern(std::string_view name, std::string_view pattern) {
    // A last ".*" also means names that end before the dot: "*.*" is everything.
    if (pattern.ends_with(".*") && Matches(name, pattern.substr(0, pattern.size() - 2))) return true;
    return Matches(name, pattern);
}

std::string TempFolder() {
    std::ignore = MakeFolder("C:\\Temp");
    return "C:\\Temp\\";
}

std::filesystem::path NativeMemoryFolder() {
    return "/dev/shm/orvid-" + FileNameFor(FromUtf8(RootFolder().string()));
}

std::string MemoryFolder() {
    const std::filesystem::path native = NativeMemoryFolder();
    if (!MakeOwnFolder(native)) return {};
    return "Z:\\dev\\shm\\" + native.filename().string() + "\\";
}

Error MakeTempFile(std::string_view prefix, std::string& path, std::string_view folder) {
    constexpr int kMostTries = 100;
    std::random_device random;
    for (int i = 0; i < kMostTries; ++i) {
        std::string name = Format("%.3s%08X.tmp", std::string(prefix).c_str(), random());
        path = Join(folder.empty() ? TempFolder() : folder, name);
        File file;
        Error error = file.Open(path, Access::ReadWrite, Share::ReadWrite, Disposition::CreateNew);
        if (error != kErrorFileExists) return error;
    }
    return kErrorFileExists;
}

Error GetDiskSpace(std::string_view path, DiskSpace& space) {
    fs::path native;
    struct statvfs status;
    if (Error error = FindNativePath(path, native)) return error;
    if (statvfs(native.c_str(), &status) != 0) return ErrorFromErrno(errno);
    space.sectorsPerCluster = std::max<uint32_t>(1, static_cast<uint32_t>(status.f_frsize) / space.bytesPerSector);
    space.freeClusters = status.f_bavail;
    return 0;
}

}  // namespace platform
