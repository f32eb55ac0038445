// The groups that are to be connected, by their numbers in the grouping database: from when an operator connects one
// until somebody disconnects it, whatever happens to the network, the service and the computer meanwhile.
#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>

#include "platform/base/error.h"
#include "platform/time/lock.h"

namespace groupservice {

class ConnectedGroups {
public:
    // From now on they stand in the file, too. What it has already counts. `tell` learns why it can't be read or
    // written.
    void KeepIn(std::string file, std::function<void(const std::string& text)> tell = {});

    void Add(int32_t group);
    void Remove(int32_t group);

    std::set<int32_t> All() const;
    bool Has(int32_t group) const { return All().contains(group); }

private:
    void Save();
    void Tell(platform::Error error) const;

    mutable platform::Lock m_lock;
    std::set<int32_t> m_groups;
    std::string m_file;
    std::function<void(const std::string& text)> m_tell;
};

}  // namespace groupservice
