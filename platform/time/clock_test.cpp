/*
 * Checks that LocalTimeOf goes by what TZ holds at the moment, not by an earlier reading.
 */
#include "platform/time/clock.h"

#include <cstdlib>

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(LocalTime, FollowsATimeZoneThatIsSetMeanwhile) {
    const int64_t noon = (kSecondsTo1970 + 12 * 3600) * kTicksPerSecond;
    const char* const set = getenv("TZ");
    const std::string former = set ? set : "";
    // POSIX counts zones westwards, so XYZ9 is nine hours behind UTC: 12 - 9 = 3.
    for (const auto& [zone, hour] : {std::pair("XYZ0", 12), std::pair("XYZ9", 3)}) {
        setenv("TZ", zone, 1);
        Sleep(110);
        EXPECT_EQ(LocalTimeOf(noon).tm_hour, hour);
    }
    set ? setenv("TZ", former.c_str(), 1) : unsetenv("TZ");
}

}  // namespace
}  // namespace platform
