#include "platform/store/settings_copy.h"

#include <mutex>

#include <sys/stat.h>

#include "platform/base/file_time.h"
#include "platform/store/settings_store.h"
#include "platform/time/named.h"

namespace platform {

void KeepSettings() {
    std::ignore = SettingsStore::Of(Hive::Machine)->Keep();  // a full disk keeps the last one
}

std::optional<int64_t> TakeBackSettings() {
    constexpr int kPatience = 10'000;  // milliseconds
    NamedLock lock("settings copy");
    if (!lock.LockFor(kPatience)) return std::nullopt;
    const std::lock_guard guard(lock, std::adopt_lock);
    const auto store = SettingsStore::Of(Hive::Machine);
    struct stat kept;
    if (stat(store->KeptFile().c_str(), &kept)) return std::nullopt;
    if (store->Check() && store->TakeBack()) return std::nullopt;
    return FileTimeOf(kept.st_mtim);
}

}  // namespace platform
