#include "platform/files/sql_journals.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdint>
#include <string_view>

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/base/descriptor.h"
#include "platform/files/lost_pages.h"
#include "platform/files/share_marks.h"

namespace platform {
namespace {

// Each file and folder that SQLite opens comes by here. Whoever makes a journal is seen to write it until he closes it.
int OpenPlain(const char* path, int flags, int rights) {
    OwnedFd file(open(path, flags | O_NONBLOCK, rights));
    struct stat status;
    if (!file || fstat(*file, &status)) return -1;
    if (flags & O_CREAT && std::string_view(path).ends_with("-journal")) PlaceMarks(*file, kWrites);
    if (S_ISREG(status.st_mode) || S_ISDIR(status.st_mode) || std::string_view(path) == "/dev/urandom")
        return file.Release();
    errno = EACCES;
    return -1;
}

// The index of a log, in which all who have its database open write. Without what it held SQLite makes it anew.
void* Map(void* wanted, size_t size, int protection, int flags, int file, off_t start) {
    void* const base = mmap(wanted, size, protection, flags, file, start);
    if (base != MAP_FAILED && (protection & PROT_WRITE)) WatchForLostPages(base, size, file, start);
    return base;
}

int Unmap(void* base, size_t size) {
    EndWatch(base);
    return munmap(base, size);
}

sqlite3_vfs* UsualDisk() {
    static sqlite3_vfs* const disk = [] {
        sqlite3_vfs* const found = sqlite3_vfs_find("unix");
        found->xSetSystemCall(found, "open", reinterpret_cast<sqlite3_syscall_ptr>(OpenPlain));
        found->xSetSystemCall(found, "mmap", reinterpret_cast<sqlite3_syscall_ptr>(Map));
        found->xSetSystemCall(found, "munmap", reinterpret_cast<sqlite3_syscall_ptr>(Unmap));
        return found;
    }();
    return disk;
}

// "Log.mdb-mj0A1B2C9D3"
bool IsCommonJournal(std::string_view name) {
    constexpr std::string_view kMark = "-mj";
    constexpr size_t kDigits = 9;
    if (name.size() < kMark.size() + kDigits) return false;
    const std::string_view end = name.substr(name.size() - kMark.size() - kDigits);
    return end.starts_with(kMark) &&
           std::ranges::all_of(end.substr(kMark.size()), [](uint8_t c) { return std::isxdigit(c) != 0; });
}

// One whose common journal is gone is itself out of date: SQLite deletes it, and leaves the database as it is.
int Access(sqlite3_vfs*, const char* name, int what, int* answer) {
    const int code = UsualDisk()->xAccess(UsualDisk(), name, what, answer);
    struct stat file;
    if (what == SQLITE_ACCESS_EXISTS && *answer)
        *answer = IsSqlJournal(name) && lstat(name, &file) == 0 && S_ISREG(file.st_mode);
    return code;
}

int Delete(sqlite3_vfs*, const char* name, int flushesFolder) {
    const bool isOwn = sqlite3_filename_database(name) != name;  // SQLite keeps these names behind the database's
    if (!isOwn && !IsCommonJournal(name)) return SQLITE_OK;
    return UsualDisk()->xDelete(UsualDisk(), name, flushesFolder);
}

}  // namespace

bool IsBeingWritten(const char* journal) {
    const OwnedFd file(open(journal, O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
    return file && OthersHold(*file, kWrites);
}

bool IsSqlJournal(std::string_view name) {
    return name.ends_with("-journal") || name.ends_with("-wal") || IsCommonJournal(name);
}

void DistrustJournals(sqlite3_vfs& disk) {
    disk.xAccess = Access;
    disk.xDelete = Delete;
}

const char* SqlDisk() {
    static sqlite3_vfs disk = [] {
        sqlite3_vfs all = *UsualDisk();
        all.zName = "distrustful";
        DistrustJournals(all);
        return all;
    }();
    static const int registered = sqlite3_vfs_register(&disk, 0);
    return registered == SQLITE_OK ? disk.zName : nullptr;
}

}  // namespace platform
