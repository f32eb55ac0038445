#include "platform/store/settings_store.h"

#include <cerrno>
#include <cstdlib>

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/store/settings_damage.h"

namespace platform {
namespace {

constexpr char kIndexName[] = "settings.db-shm";
constexpr char kSumName[] = "settings.sum";  // of the file without its log
constexpr int kBusyLimit = 5000;             // milliseconds; others hold the file for microseconds
constexpr int kPatience = 200;  // milliseconds for readers of a log that is to be emptied: writers wait, too
constexpr uintmax_t kLongLog = 4 << 20;
constexpr off_t kRoomInLog = 256 << 10, kRoomForIndex = 64 << 10;

// Whoever shares the folder could put a link in the place of the file. SQLite then accepts none on the way, either.
Error OpenStored(const std::filesystem::path& folder, SqlFile& file, const char* disk = SqlDisk()) {
    std::error_code missing;
    if (Error error = file.Open(std::filesystem::canonical(folder, missing) / kSettingsFile,
                                SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOFOLLOW, disk))
        return error;
    file.SetBusyLimit(kBusyLimit);
    // The log stays when its last user closes, so that those who may not write find what they need to read.
    sqlite3_db_config(file.Get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    return 0;
}

bool IsOfTheDisk(Error error) {
    return error == kErrorDiskFull || error == kErrorWriteFault || error == kErrorWriteProtect;
}

uintmax_t SizeOf(const std::filesystem::path& file) {
    std::error_code missing;
    const uintmax_t size = std::filesystem::file_size(file, missing);
    return missing ? 0 : size;
}

// So that a full disk still takes what is ordered, the log has room before it needs it, and behind that some for its
// index.
void KeepRoom(const std::filesystem::path& log) {
    std::ignore = fallocate(*OpenRootFile(log, O_WRONLY), FALLOC_FL_KEEP_SIZE, 0, kRoomInLog + kRoomForIndex);
}
bool GiveRoomToIndex(const std::filesystem::path& log) {
    constexpr int kFree = FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE;
    return SizeOf(log) <= kRoomInLog && fallocate(*OpenRootFile(log, O_WRONLY), kFree, kRoomInLog, kRoomForIndex) == 0;
}

}  // namespace

std::shared_ptr<SettingsStore> SettingsStore::Of(Hive hive) {
    static std::mutex lock;
    static std::shared_ptr<SettingsStore> stores[2];
    static uint32_t root;

    std::lock_guard guard(lock);
    if (root != RootNumber()) {
        for (auto& store : stores) store = nullptr;
        root = RootNumber();
    }
    auto& store = stores[hive == Hive::Machine ? 0 : 1];
    if (!store) {
        std::filesystem::path folder = RootFolder();
        if (hive == Hive::User) {
            folder /= "users";
            if (mkdir(folder.c_str(), 0777) == 0) chmod(folder.c_str(), 01777);  // every user makes a folder in it
            folder /= std::to_string(geteuid());
            mkdir(folder.c_str(), 0700);
        }
        store = std::make_shared<SettingsStore>(folder / "settings", hive);
    }
    return store;
}

SettingsStore::SettingsStore(std::filesystem::path folder, Hive hive) : m_folder(std::move(folder)), m_hive(hive) {}

SettingsStore::~SettingsStore() {
    if (m_writer.IsOpen()) std::ignore = WriteBack();
}

Error SettingsStore::Open(SqlFile& file) const {
    if (file.IsOpen() && !file.HasMoved()) return 0;
    file.Close();        // a copy has taken its place
    struct stat status;  // whoever shares the root may have made a user's folder before him
    if (m_hive == Hive::User && lstat(m_folder.parent_path().c_str(), &status) == 0 && status.st_uid != geteuid())
        return kErrorAccessDenied;
    std::error_code ignored;
    if (!std::filesystem::exists(m_folder, ignored))
        if (Error error = Make()) return error;

    Error error = OpenStored(m_folder, file);
    if (error) return error == kErrorFileNotFound ? kErrorInvalidData : error;  // the folder comes with its file
    // Or somebody may only read it, who needs no copy.
    if (sqlite3_db_readonly(file.Get(), "main") && !OpenRootFile(m_folder / kSettingsBell, O_WRONLY) && errno == EROFS)
        return file.Close(), kErrorWriteProtect;
    sqlite3_wal_autocheckpoint(file.Get(), 0);  // it would not empty the log
    // A commit is safe from the end of its process; from a power failure, once it is flushed.
    std::ignore = file.Run("PRAGMA synchronous = NORMAL").Finish();
    error = UpdateTables(file);
    if (IsOfTheDisk(error) && GiveRoomToIndex(m_folder / kSettingsLog)) error = UpdateTables(file);
    if (error) file.Close();
    return error;
}

// Those who read need an index of the log, a file that is made anew when nobody has had it open. Where the disk doesn't
// take that, they get a copy of what stands there now, and the next time maybe the store itself.
Error SettingsStore::OpenReader() {
    if (m_reader.IsOpen() && !sqlite3_get_autocommit(m_reader.Get())) return 0;  // AtOneMoment
    if (m_isCopy) m_reader.Close();
    const Error error = Open(m_reader);
    m_isCopy = IsOfTheDisk(error);
    return m_isCopy ? CopyTo(m_reader) : error;
}

// A damaged store stays in its place there, and its kept copy is read.
Error SettingsStore::CopyTo(SqlFile& memory) const {
    SqlFile store;
    Error error = OpenStored(m_folder, store, "unix-none");  // a file that can't be written can't be locked, either
    if (!error) error = store.Run("PRAGMA locking_mode = EXCLUSIVE").Finish();  // has the index in memory
    if (!error) error = store.Check();
    if (error && OpenCopy(KeptFile(), store)) return error;
    if (Error failure = memory.Open(":memory:", SQLITE_OPEN_READWRITE)) return failure;
    sqlite3_backup* copy = sqlite3_backup_init(memory.Get(), "main", store.Get(), "main");
    sqlite3_backup_step(copy, -1);
    if (sqlite3_backup_finish(copy) == SQLITE_OK) return 0;
    memory.Close();
    return kErrorReadFault;
}

// All files of a store: those who share the root write them, and neither make nor delete any.
static Error MakeFiles(const std::filesystem::path& folder, const std::filesystem::path& copied) {
    const std::filesystem::path path = folder / kSettingsFile;
    std::error_code failure;
    if (!copied.empty()) {
        if (!std::filesystem::copy_file(copied, path, failure)) return ErrorFromErrno(failure.value());
        if (SqlFile copy; Error error = OpenCopy(path, copy)) return error;
    }
    SqlFile file;
    Error error = file.Open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    for (const char* pragma : {"PRAGMA journal_mode = WAL", "PRAGMA synchronous = OFF"})
        if (!error) error = file.Run(pragma).Finish();
    if (!error && copied.empty()) error = MakeTables(file);
    file.Close();
    for (const char* name : {kSettingsLog, kIndexName, kSumName, kSettingsBell})
        if (!error && !OpenRootFile(folder / name, O_WRONLY | O_CREAT)) error = ErrorFromErrno(errno);
    return error;
}

// Made aside and put in its place as a whole, so that a store without its tables is a damaged one, never a fresh one.
Error SettingsStore::Make(const std::filesystem::path& copied) const {
    std::string aside = m_folder.string() + ".XXXXXX";
    if (!mkdtemp(aside.data())) return ErrorFromErrno(errno);
    Error error = MakeFiles(aside, copied);

    const std::filesystem::path path = std::filesystem::path(aside) / kSettingsFile;
    const bool isForEveryone = m_hive == Hive::Machine, isNew = copied.empty();
    chmod(path.c_str(), isForEveryone ? kFileRights : 0600);
    chmod(aside.c_str(), isForEveryone ? FolderRights() & ~S_IWGRP : 0700);
    if (!error && !FlushToDisk(path.c_str())) error = ErrorFromErrno(errno);
    std::error_code ignored;
    if (!error && renameat2(AT_FDCWD, aside.c_str(), AT_FDCWD, m_folder.c_str(), isNew ? 0 : RENAME_EXCHANGE) == 0) {
        FlushToDisk(m_folder.parent_path().c_str());
        if (isNew) return 0;
        const std::filesystem::path damaged = m_folder.string() + ".damaged";
        std::filesystem::remove_all(damaged, ignored);
        std::filesystem::rename(aside, damaged, ignored);
    } else if (!error && errno != EEXIST && errno != ENOTEMPTY) {
        error = ErrorFromErrno(errno);
    }
    std::filesystem::remove_all(aside, ignored);
    return error;
}

// Nothing else ever writes to the file itself. It has no sum until all is on the disk.
Error SettingsStore::WriteBack() {
    std::error_code ignored;
    if (!std::filesystem::exists(m_folder, ignored)) return 0;
    if (SizeOf(m_folder / kSettingsLog) == 0 && IsSum(ReadRootFile(m_folder / kSumName))) return 0;
    SqlFile store;  // so that nobody here waits for the disk
    if (Error error = Open(store)) return error;
    const OwnedFd file = OpenRootFile(m_folder / kSumName, O_RDWR | O_CREAT);
    if (!file) return ErrorFromErrno(errno);
    if (!LockBytes(*file, F_OFD_SETLK, F_WRLCK, kWholeFile)) return kErrorSharingViolation;  // another one does it
    if (!HasItsSum(store) && KeptStamp()) return kErrorInvalidData;

    const auto keep = [&](const std::string& sum) {
        return ftruncate(*file, kSumSize) == 0 && pwrite(*file, sum.data(), sum.size(), 0) == std::ssize(sum) &&
               fsync(*file) == 0;
    };
    if (!keep(std::string(kSumSize, '\0'))) return ErrorFromErrno(errno);
    store.SetBusyLimit(kPatience);
    SqlRows emptied = store.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    if (!emptied.Next()) return emptied.Failure();
    if (emptied.Number(0)) return kErrorSharingViolation;  // somebody reads in it
    KeepRoom(m_folder / kSettingsLog);
    return keep(SumOf(store.Bytes())) && FlushToDisk((m_folder / kSettingsLog).c_str()) ? Error{0}
                                                                                        : ErrorFromErrno(errno);
}

// Or it is just being written to, or was when its computer crashed.
bool SettingsStore::HasItsSum(const SqlFile& store) const {
    const std::string sum = ReadRootFile(m_folder / kSumName);
    return !IsSum(sum) || SumOf(store.Bytes()) == sum || ReadRootFile(m_folder / kSumName) != sum;
}

int64_t SettingsStore::KeptStamp() const {
    SqlFile copy;
    return OpenCopy(KeptFile(), copy) ? 0 : StampOf(copy);
}

// Damage that SQLite doesn't notice counts only where there is something better.
Error SettingsStore::Check(SqlFile& store) const {
    const int64_t kept = KeptStamp();  // first, since others store and copy meanwhile
    if (Error error = store.Check()) return error;
    return kept && (StampOf(store) < kept || !HasItsSum(store)) ? kErrorInvalidData : 0;
}

Error SettingsStore::Keep() {
    std::ignore = WriteBack();  // a log that somebody reads can wait
    const std::string next = KeptFile().string() + ".new";
    SqlFile store, copy;
    Error error = Open(store);
    if (!error) error = Check(store);
    if (!error) error = WriteCopy(store, next);
    if (!error) error = OpenCopy(next, copy);
    if (!error) error = FlushLog();  // or a power failure could leave settings that are older than their copy
    if (!error && rename(next.c_str(), KeptFile().c_str())) error = ErrorFromErrno(errno);
    if (error) unlink(next.c_str());
    return error;
}

Error SettingsStore::TakeBack() {
    std::scoped_lock guard(m_reading, m_writing);
    m_reader.Close();
    m_writer.Close();
    const std::filesystem::path log = m_folder / kSettingsLog;
    std::error_code ignored;
    std::filesystem::resize_file(log, SizeOf(log), ignored);  // on a full disk the copy needs the room that it keeps
    return Make(KeptFile());
}

std::optional<Setting> SettingsStore::Find(std::string_view path, std::string_view name) {
    std::lock_guard guard(m_reading);
    if (OpenReader()) return std::nullopt;
    return FindSetting(m_reader, path, name);
}

bool SettingsStore::HasKey(std::string_view path) {
    std::lock_guard guard(m_reading);
    return FullKey(path).empty() || (!OpenReader() && HasKeyIn(m_reader, path));
}

std::vector<std::string> SettingsStore::SubKeys(std::string_view path) {
    std::lock_guard guard(m_reading);
    return OpenReader() ? std::vector<std::string>() : SubKeysIn(m_reader, path);
}

std::vector<Setting> SettingsStore::Values(std::string_view path) {
    std::lock_guard guard(m_reading);
    return OpenReader() ? std::vector<Setting>() : ValuesIn(m_reader, path);
}

int64_t SettingsStore::Stamp() {
    std::lock_guard guard(m_reading);
    return OpenReader() ? 0 : StampOf(m_reader);
}

int64_t SettingsStore::LastChange(std::string_view path, bool subtree) {
    std::lock_guard guard(m_reading);
    return OpenReader() ? 0 : LastChangeIn(m_reader, path, subtree);
}

Error SettingsStore::Check() {
    SqlFile store;  // so that nobody here waits for the disk
    Error error = Open(store);
    if (!error) return Check(store);
    return IsOfTheDisk(error) ? CopyTo(store) : error;
}

void SettingsStore::AtOneMoment(const std::function<void()>& reads) {
    std::lock_guard guard(m_reading);
    if (!OpenReader()) std::ignore = m_reader.Run("BEGIN").Finish();
    reads();
    if (m_reader.IsOpen()) std::ignore = m_reader.Run("COMMIT").Finish();
}

Error SettingsStore::Write(const std::function<Error(SettingsChange&)>& change, OnDisk when) {
    if (Error error = Commit(change)) return error;
    if (SizeOf(m_folder / kSettingsLog) > kLongLog) std::ignore = WriteBack();
    return when == OnDisk::Soon ? Error{0} : FlushLog();
}

// Others read and write meanwhile, and what they have written by now is flushed with it.
Error SettingsStore::FlushLog() {
    const std::string log = m_folder / kSettingsLog;
    struct stat now;
    if (!FlushToDisk(log.c_str()) || stat(log.c_str(), &now)) return ErrorFromErrno(errno);
    if (m_flushedLog.exchange(now.st_ino) != now.st_ino) FlushToDisk(m_folder.c_str());  // it is a new file
    return 0;
}

// A copy may take the place of a damaged store meanwhile: what went into that one is lost.
Error SettingsStore::Commit(const std::function<Error(SettingsChange&)>& change) {
    std::lock_guard guard(m_writing);
    Error error;
    do error = CommitOnce(change);
    while (!error && m_writer.HasMoved());
    return error;
}

Error SettingsStore::CommitOnce(const std::function<Error(SettingsChange&)>& change) {
    if (Error error = Open(m_writer)) return error;
    if (Error error = m_writer.Run("BEGIN IMMEDIATE").Finish()) return error;

    // Rings when it is closed.
    const OwnedFd bell = OpenRootFile(m_folder / kSettingsBell, O_WRONLY | O_CREAT);
    Error error = !bell ? ErrorFromErrno(errno) : m_writer.Run("UPDATE state SET stamp = stamp + 1").Finish();
    if (!error) {
        SettingsChange all(m_writer, StampOf(m_writer));
        error = change(all);
    }
    if (!error) error = m_writer.Run("COMMIT").Finish();
    if (error) std::ignore = m_writer.Run("ROLLBACK").Finish();
    return error;
}

}  // namespace platform
