// Mends databases.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

struct RepairReport {
    struct Table {
        std::string name;
        int64_t rows;                    // that are there
        std::optional<int64_t> missing;  // where an index knows
    };
    std::vector<Table> incomplete;
    std::string damagedFile;  // as it was before; empty when nothing was to be mended
};

// A database that is whole stays as it is. Of a damaged one all rows that can still be read come into a new file, which
// takes its place; the damaged one stays beside it, as "LXRTL.mdb.damaged". 32 while others have it open. Where it
// can't be read what tables there are, they are those of `emptyOne`, the path of another database; without it that
// is 13.
Error RepairDatabase(std::string_view path, RepairReport& report, std::string_view emptyOne = {});
inline Error RepairDatabase(std::string_view path) {
    RepairReport nobodyAsks;
    return RepairDatabase(path, nobodyAsks);
}

}  // namespace platform
