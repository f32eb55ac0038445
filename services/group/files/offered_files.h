// What the groups of this computer offered to each other computer last. Where they send several versions of a file, the
// one that was asked for last counts, whichever of them is announced again to whom.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <string>
#include <utility>

#include "platform/time/lock.h"
#include "services/group/files/file_state.h"

namespace groupservice {

class OfferedFiles {
public:
    struct Place {
        uint32_t host = 0;
        std::string sign = {};  // in whose library the file lies there
        std::string library = {};
        std::string file = {};

        auto operator<=>(const Place&) const = default;
    };
    // `asked` is the moment when somebody asked for it. False when another version was asked for later.
    bool Offer(const Place& place, int64_t asked, const FileVersion& version);

private:
    platform::Lock m_lock;
    std::map<Place, std::pair<int64_t, FileVersion>> m_last;
};

}  // namespace groupservice
