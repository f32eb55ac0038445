#include "platform/store/settings_copy.h"

#include <mutex>

#include <sys/stat.h>

#include "platform/base/file_time.h"
#include "platform/store/settings_damage.h"
#include "platform/store/settings_store.h"
#include "platform/time/named.h"

namespace platform {

static constexpr int kPatience = 10'000;  // milliseconds
static constexpr char kLock[] = "settings copy";

void WriteBackSettings() {
    std::ignore = SettingsStore::Of(Hive::Machine)->WriteBack();  // who reads them meanwhile is gone the next time
}

bool HaveSettingsLostChanges() {
    const auto log = SettingsStore::Of(Hive::Machine)->Folder() / kSettingsLog;
    return HidesChanges(log) && HidesChanges(log);  // to which others may just be writing
}

void KeepSettings() {
    NamedLock lock(kLock);
    if (!lock.LockFor(kPatience)) return;
    const std::lock_guard guard(lock, std::adopt_lock);
    std::ignore = SettingsStore::Of(Hive::Machine)->Keep();  // a full disk keeps the last one
}

std::optional<int64_t> TakeBackSettings() {
    NamedLock lock(kLock);
    if (!lock.LockFor(kPatience)) return std::nullopt;
    const std::lock_guard guard(lock, std::adopt_lock);
    const auto store = SettingsStore::Of(Hive::Machine);
    struct stat kept;
    if (stat(store->KeptFile().c_str(), &kept)) return std::nullopt;
    if (store->Check() && store->TakeBack()) return std::nullopt;
    return FileTimeOf(kept.st_mtim);
}

}  // namespace platform
