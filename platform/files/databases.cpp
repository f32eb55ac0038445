#include "platform/files/databases.h"

#include <cstdlib>
#include <string>
#include <string_view>

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/file_time.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/share_marks.h"
#include "platform/files/sql_locks.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kJournalEnd = "-journal";
constexpr int64_t kLongestPause = 5 * kTicksPerSecond;  // of somebody at work

fs::path PathOf(int file) {
    std::error_code error;
    return fs::read_symlink(PathOfOpen(file), error);
}

// Others may have a share of this disk, and some shares pass on no locks.
bool WasJustWritten(const fs::path& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0 && std::abs(FileClockNow() - FileTimeOf(status.st_mtim)) < kLongestPause;
}

}  // namespace

// Some programs keep one that is empty or begins with zeros.
bool IsDatabase(int descriptor) {
    constexpr std::string_view kDatabase = "SQLite format 3";
    char begin[kDatabase.size()];
    return pread(descriptor, begin, sizeof begin, 0) == sizeof begin &&
           std::string_view(begin, sizeof begin) == kDatabase;
}

// Who writes much into a database waits for the disk in between. The journal of a change that is over is gone, or
// begins with a zero.
bool IsHalfChanged(int database) {
    if (!IsDatabase(database)) return false;
    const OwnedFd journal(open((PathOf(database) += kJournalEnd).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    char first = 0;
    return read(*journal, &first, 1) == 1 && first != 0;
}

void UndoCutChange(int file) {
    if (!IsHalfChanged(file) || DiskKindOf(PathOfOpen(file)) != DiskKind::Own) return;
    const fs::path path = PathOf(file);
    if (WasJustWritten(path) || WasJustWritten(fs::path(path) += kJournalEnd)) return;
    const NativeFile held(open(PathOfOpen(file).c_str(), O_RDONLY | O_CLOEXEC));
    const Claim claim(held.Number(), kReads, kDeniesReading);
    if (!held || !claim.IsGranted()) return;
    const OnlyDatabase only(file);  // SQLite undoes it before it reads anything
    sqlite3* database = nullptr;
    constexpr int kHow = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX;
    if (sqlite3_open_v2(path.c_str(), &database, kHow, SqlLocks()) == SQLITE_OK)
        sqlite3_exec(database, "PRAGMA schema_version", nullptr, nullptr, nullptr);
    sqlite3_close(database);
}

void MoveJournal(const Place& from, const Place& target) {
    const auto journalOf = [](const Place& of) { return of.Beside(of.Name() + std::string(kJournalEnd)); };
    if (!journalOf(from).MoveTo(journalOf(target))) journalOf(target).Remove();
}

}  // namespace platform
