// Tells when a part of the settings changed, by whatever process.
#pragma once

#include <memory>
#include <string_view>

#include "platform/store/settings.h"
#include "platform/time/event.h"

namespace platform {

// The event is set at the first change of the key's values and sub-keys (`subtree`: of all below it, too) since the
// watch was made or armed again. Arm before reading what changed, so that no change falls in between.
class SettingsWatch {
public:
    SettingsWatch(Hive hive, std::string_view path, bool subtree);
    ~SettingsWatch();

    Event& Changed();
    void Arm();

private:
    struct Watch;
    std::unique_ptr<Watch> m_watch;
};

}  // namespace platform
