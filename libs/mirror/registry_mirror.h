// Keeps the values of a settings key equal to those of another one, of this computer or another. Nothing is ever
// deleted.
#pragma once

#include <string>
#include <vector>

#include "libs/mirror/keys.h"
#include "libs/mirror/worker.h"
#include "platform/store/settings.h"

namespace mirror {

// Whether a value need not be written: texts that differ only in their case count as equal.
bool AreEqualValues(const platform::Setting& a, const platform::Setting& b);

class RegistryMirror : public CLxMirrorWorker {
public:
    RegistryMirror(const CLxMirrorDef& definition, const MirrorHost& host);
    ~RegistryMirror() override;

private:
    bool Prepare() override;
    void Follow() override;

    // Those that copy are false when the other computer could not be reached.
    bool CopyKey(const Key& source, const Key& destination);
    bool MakeKey(const Key& key, const std::string& name, const Key& parent);
    bool CopyValues(const std::vector<platform::Setting>& values, const std::vector<platform::Setting>& copies,
                    const Key& destination);
    bool IsChosen(const platform::Setting& value) const;
    void TellFailure(platform::Error error);

    const Key m_source, m_destination;
    platform::Error m_failure = 0;
};

}  // namespace mirror
