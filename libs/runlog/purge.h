// What was played before the day in [Purged] is deleted in all copies of the database of counts, with the files that
// have no play left. A day that is still to come was set by a clock that was wrong, and replaced by whoever sets the
// next one.
#pragma once

#include "platform/store/record_set.h"

platform::Error DeletePurged(platform::Database& database, const char* copy);  // "main" or "other"
