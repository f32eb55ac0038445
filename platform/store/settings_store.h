// One hive of the settings on disk: an SQLite file that every process of the computer reads and writes. What stands in
// it is in settings_tables.h.
#pragma once

#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <sys/types.h>

#include "platform/store/settings.h"
#include "platform/store/settings_tables.h"
#include "platform/store/sql.h"

namespace platform {

inline constexpr char kSettingsFile[] = "settings.db";
inline constexpr char kSettingsLog[] = "settings.db-wal";
inline constexpr char kSettingsBell[] = "changed";

class SettingsStore {
public:
    // The hive of the present root, made on first use. To those who may not make or read it, it is empty.
    static std::shared_ptr<SettingsStore> Of(Hive hive);

    SettingsStore(std::filesystem::path folder, Hive hive);
    ~SettingsStore();

    std::optional<Setting> Find(std::string_view path, std::string_view name);
    bool HasKey(std::string_view path);
    std::vector<std::string> SubKeys(std::string_view path);
    std::vector<Setting> Values(std::string_view path);

    int64_t Stamp();
    int64_t LastChange(std::string_view path, bool subtree);  // its stamp; 0 when there is no such key
    Error Check();                                            // 13 also when it has lost what its copy still has

    void AtOneMoment(const std::function<void()>& reads);  // nobody's change comes between what `reads` asks for

    // Keeps all that `change` does, or nothing when it fails.
    Error Write(const std::function<Error(SettingsChange&)>& change) { return Write(change, UsualFor(m_hive)); }
    Error Write(const std::function<Error(SettingsChange&)>& change, OnDisk when);

    // Puts what stands in the log into the store, and empties it: behind its first damaged sector a log is lost, and
    // nothing tells that there was more.
    Error WriteBack();

    // Keeps a copy beside the folder, where others who share the root can't change it, unless the store is damaged or
    // has lost changes; and puts that in the place of such a store, which stays as "settings.damaged".
    Error Keep();
    Error TakeBack();
    std::filesystem::path KeptFile() const { return m_folder.string() + ".kept"; }

    // For each change the file kSettingsBell in it is opened for writing, and closed when everybody can read the
    // change: by the system, should the writer be killed.
    const std::filesystem::path& Folder() const { return m_folder; }

private:
    Error Open(SqlFile& file) const;
    Error OpenReader();
    Error CopyTo(SqlFile& memory) const;
    Error Make(const std::filesystem::path& copied = {}) const;
    Error Commit(const std::function<Error(SettingsChange&)>& change);
    Error CommitOnce(const std::function<Error(SettingsChange&)>& change);
    Error FlushLog();
    Error Check(SqlFile& store) const;
    bool HasItsSum(const SqlFile& store) const;
    int64_t KeptStamp() const;  // of the copy; 0 without a whole one

    const std::filesystem::path m_folder;
    const Hive m_hive;

    std::recursive_mutex m_reading;  // for m_reader
    SqlFile m_reader;
    bool m_isCopy = false;  // of a store on a disk that is full or write-protected
    std::mutex m_writing;   // for m_writer: a writer that waits for other processes holds up no reader
    SqlFile m_writer;
    std::atomic<ino_t> m_flushedLog = 0;
};

}  // namespace platform
