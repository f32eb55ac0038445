// Keeps the values of a settings key equal to those of another one. Nothing is ever deleted.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "libs/mirror/worker.h"
#include "platform/store/settings.h"

namespace mirror {

// Whether a value need not be written: texts that differ only in their case count as equal.
bool AreEqualValues(const platform::Setting& a, const platform::Setting& b);

class RegistryMirror : public CLxMirrorWorker {
public:
    RegistryMirror(const CLxMirrorDef& definition, const MirrorHost& host) : CLxMirrorWorker(definition, host) {}
    ~RegistryMirror() override;

private:
    bool Prepare() override;
    void Follow() override;

    void SyncKeys();
    // The paths are as users know them, below the roots.
    void CopyKey(const std::string& source, const std::string& destination);
    void CopyValues(platform::SettingsKey& source, platform::SettingsKey& destination, const std::string& place);
    bool IsChosen(const platform::Setting& value) const;
};

}  // namespace mirror
