// Replicas of the database of counts: copies that go ways of their own, on other computers for one, and are made alike
// now and then. People may change any of them, and each may count plays.
//
// Rows have the same key in all replicas, and the one changed last holds. What people have deleted is noted in
// [s_Deleted] and goes everywhere. [Event] has no such rows: whoever counts does it in rows of his own (OwnCounts),
// which the others only copy, so that no play is lost or counted twice. What one replica has purged goes from the
// others, too.
#pragma once

#include <string_view>

#include "platform/store/record_set.h"

// In a new file; 183 when there is one already.
platform::Error MakeReplica(platform::Database& database, std::string_view path);

// Makes both alike, one after the other: what a failure leaves to do is done the next time. 13 when the other is no
// replica of this one, 183 when it is this one itself, or a copy of its file and neither has counted plays since. The
// database must be closed afterwards.
platform::Error Synchronize(platform::Database& database, std::string_view path);
