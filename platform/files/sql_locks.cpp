#include "platform/files/sql_locks.h"

#include <cerrno>
#include <filesystem>
#include <string>

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/slow_folders.h"
#include "platform/files/sql_journals.h"

namespace platform {
namespace {

// The bytes that every SQLite locks in a database: "pending" keeps new readers away from a file that is to be written,
// "reserved" is whoever prepares to write, "shared" is locked by readers together and by a writer alone.
constexpr ByteRange kPending{0x40000000, 1}, kReserved{0x40000001, 1}, kShared{0x40000002, 510};
constexpr ByteRange kPendingAndReserved{0x40000000, 2}, kAll{0x40000000, 512};

// Lies in memory behind what SQLite itself keeps of an open file.
struct Locks {
    const sqlite3_io_methods* disk;
    int descriptor;
    int level;  // SQLITE_LOCK_NONE to SQLITE_LOCK_EXCLUSIVE
    sqlite3_filename place;
    const char* path;  // that SQLite keeps as long as the file is open
    bool isOnShare;
};

thread_local int t_only = -1;  // see OnlyDatabase

bool IsAllowed(int descriptor) {
    struct stat opened, only;
    return t_only < 0 || (fstat(descriptor, &opened) == 0 && fstat(t_only, &only) == 0 && IsSameFile(opened, only));
}

sqlite3_vfs* DiskWithoutLocks() {
    static sqlite3_vfs* const disk = sqlite3_vfs_find("unix-none");
    return disk;
}

Locks& LocksOf(sqlite3_file* file) {
    return *reinterpret_cast<Locks*>(reinterpret_cast<char*>(file) + DiskWithoutLocks()->szOsFile);
}

int Set(const Locks& locks, short type, ByteRange bytes) {
    if (LockBytes(locks.descriptor, F_OFD_SETLK, type, bytes)) return SQLITE_OK;
    return errno == EAGAIN || errno == EACCES ? SQLITE_BUSY : SQLITE_IOERR_LOCK;
}

int LockShared(const Locks& locks) {
    if (int code = Set(locks, F_RDLCK, kPending)) return code;
    int code = Set(locks, F_RDLCK, kShared);
    Set(locks, F_UNLCK, kPending);
    return code;
}

int LockExclusive(Locks& locks) {
    if (locks.level < SQLITE_LOCK_PENDING)
        if (int code = Set(locks, F_WRLCK, kPending)) return code;
    locks.level = SQLITE_LOCK_PENDING;  // stays while the last readers finish
    return Set(locks, F_WRLCK, kShared);
}

// Each use of the file begins with a lock. A window that has a database open doesn't wait for its share.
int Lock(sqlite3_file* file, int level) {
    Locks& locks = LocksOf(file);
    if (locks.level >= level) return SQLITE_OK;
    std::error_code gone;
    if (level == SQLITE_LOCK_SHARED && locks.isOnShare &&
        !MayWaitForNative(std::filesystem::read_symlink(PathOfOpen(locks.descriptor), gone).native()))
        return kSqlNoAnswer;
    int code = level == SQLITE_LOCK_SHARED     ? LockShared(locks)
               : level == SQLITE_LOCK_RESERVED ? Set(locks, F_WRLCK, kReserved)
                                               : LockExclusive(locks);
    if (code == SQLITE_OK) locks.level = level;
    return code;
}

int Unlock(sqlite3_file* file, int level) {
    Locks& locks = LocksOf(file);
    if (locks.level <= level) return SQLITE_OK;
    bool goesOnReading = level == SQLITE_LOCK_SHARED;
    if (goesOnReading && locks.level == SQLITE_LOCK_EXCLUSIVE)
        if (int code = Set(locks, F_RDLCK, kShared)) return code;
    locks.level = level;
    return Set(locks, F_UNLCK, goesOnReading ? kPendingAndReserved : kAll);
}

// No longer the one that others find there: as when somebody has put a backup into its place.
bool HasMoved(const Locks& locks) {
    struct stat opened, found;
    return fstat(locks.descriptor, &opened) || stat(locks.path, &found) || !IsSameFile(opened, found);
}

// SQLite asks when there is a journal. Without anybody at work it would undo that change, and delete the journal. That
// may be another's: one beside the successor of this file, or one that is still written for its predecessor.
int IsReserved(sqlite3_file* file, int* reserved) {
    const Locks& locks = LocksOf(file);
    *reserved = locks.level >= SQLITE_LOCK_RESERVED || HasMoved(locks) ||
                IsBeingWritten(sqlite3_filename_journal(locks.path)) ||
                LockBytes(locks.descriptor, F_OFD_GETLK, F_WRLCK, kReserved);
    return SQLITE_OK;
}

// SQLite asks before it writes whether the file has moved.
int Control(sqlite3_file* file, int what, void* value) {
    const Locks& locks = LocksOf(file);
    if (what != SQLITE_FCNTL_HAS_MOVED) return locks.disk->xFileControl(file, what, value);
    *static_cast<int*>(value) = HasMoved(locks);
    return SQLITE_OK;
}

int Close(sqlite3_file* file) {
    const Locks locks = LocksOf(file);
    Unlock(file, SQLITE_LOCK_NONE);  // a process that is just being started may hold a copy of the descriptor
    close(locks.descriptor);
    const int code = locks.disk->xClose(file);
    sqlite3_free_filename(locks.place);
    return code;
}

int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* opened) {
    sqlite3_vfs* disk = DiskWithoutLocks();
    if (flags & SQLITE_OPEN_MAIN_JOURNAL && IsBeingWritten(name)) return SQLITE_BUSY;
    if (!(flags & SQLITE_OPEN_MAIN_DB)) return disk->xOpen(disk, name, file, flags, opened);

    // SQLite opens the database in the folder in which it is opened for its locks, so that they are of the same file.
    const std::filesystem::path path = name;
    const OwnedFd folder(open(path.parent_path().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    const std::filesystem::path held = PathOfOpen(*folder) / path.filename();
    sqlite3_filename place = sqlite3_create_filename(held.c_str(), "", "", 0, nullptr);
    int code = disk->xOpen(disk, place, file, flags, &flags);
    if (opened) *opened = flags;
    OwnedFd locked;
    if (code == SQLITE_OK) {
        const int access = flags & SQLITE_OPEN_READONLY ? O_RDONLY : O_RDWR;
        locked = OwnedFd(open(place, access | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
        if (!IsAllowed(*locked)) {
            file->pMethods->xClose(file);
            file->pMethods = nullptr;
            code = SQLITE_BUSY;
        }
    }
    if (code != SQLITE_OK) {
        sqlite3_free_filename(place);
        return code;
    }
    const bool isOnShare = DiskKindOf(PathOfOpen(*locked)) != DiskKind::Own;
    LocksOf(file) = {file->pMethods, locked.Release(), SQLITE_LOCK_NONE, place, name, isOnShare};
    static const sqlite3_io_methods methods = [&] {
        sqlite3_io_methods all = *file->pMethods;
        all.xClose = Close;
        all.xLock = Lock;
        all.xUnlock = Unlock;
        all.xCheckReservedLock = IsReserved;
        all.xFileControl = Control;
        return all;
    }();
    file->pMethods = &methods;
    return SQLITE_OK;
}

}  // namespace

OnlyDatabase::OnlyDatabase(int descriptor) {
    t_only = descriptor;
}

OnlyDatabase::~OnlyDatabase() {
    t_only = -1;
}

const char* SqlLocks() {
    static sqlite3_vfs locks = [] {
        sqlite3_vfs all = *DiskWithoutLocks();
        all.szOsFile += sizeof(Locks);
        all.zName = "open-file-locks";
        all.xOpen = Open;
        DistrustJournals(all);
        return all;
    }();
    static const int registered = sqlite3_vfs_register(&locks, 0);
    return registered == SQLITE_OK ? locks.zName : nullptr;
}

}  // namespace platform
