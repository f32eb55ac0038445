#include "platform/store/settings_copy.h"

#include <sys/stat.h>

#include "platform/base/file_time.h"
#include "platform/store/settings_store.h"

namespace platform {

void KeepSettings() {
    std::ignore = SettingsStore::Of(Hive::Machine)->Keep();  // a full disk keeps the last one
}

std::optional<int64_t> TakeBackSettings() {
    const auto store = SettingsStore::Of(Hive::Machine);
    struct stat kept;
    if (stat(store->KeptFile().c_str(), &kept) || store->TakeBack()) return std::nullopt;
    return FileTimeOf(kept.st_mtim);
}

}  // namespace platform
