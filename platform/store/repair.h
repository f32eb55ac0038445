// Mends databases.
#pragma once

#include <string_view>

#include "platform/base/error.h"

namespace platform {

// A database that is whole stays as it is. Of a damaged one all rows that can still be read come into a new file, which
// takes its place; the damaged one stays beside it, as "LXRTL.mdb.damaged". 32 while others have it open.
Error RepairDatabase(std::string_view path);

}  // namespace platform
