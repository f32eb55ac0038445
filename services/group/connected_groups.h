// The groups that are to be connected, by their numbers in the grouping database: from when an operator connects one
// until somebody disconnects it, whatever happens to the network, the service and the computer meanwhile.
#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "platform/time/lock.h"
#include "services/group/kept_file.h"

namespace groupservice {

class ConnectedGroups {
public:
    // From now on they stand in the file, too. What it has already counts.
    void KeepIn(const std::string& path, const KeptFile::Tell& tell = {});

    void Add(int32_t group);
    void Remove(int32_t group);
    void Save();  // what there was no room for

    std::set<int32_t> All() const;
    bool Has(int32_t group) const { return All().contains(group); }

private:
    mutable platform::Lock m_lock;
    std::set<int32_t> m_groups;
    KeptFile m_file;
};

}  // namespace groupservice
