#include "libs/mirror/rule.h"

#include <cstdlib>

#include "platform/base/file_time.h"

namespace mirror {

namespace {

using platform::kTicksPerSecond;
using enum Verdict;

constexpr int64_t kSameTime = kTicksPerSecond / 1'000;
constexpr int64_t kFatTolerance = 4 * kTicksPerSecond;

constexpr int kStates = 6;

// clang-format off
constexpr Verdict kBothWays[kStates][kStates] = {
    // destination:  same             changed          doubtful         deleted       lost        unknown
    /* same */     { Rest,            TakeDestination, TakeLater,       DeleteSource, TakeSource, TakeSource },
    /* changed */  { TakeSource,      TakeLater,       TakeLater,       TakeSource,   TakeSource, TakeSource },
    /* doubtful */ { TakeLater,       TakeLater,       TakeLater,       TakeSource,   TakeSource, TakeSource },
    /* deleted */  { DeleteDestination, TakeDestination, TakeDestination, Rest,       Rest,       Rest },
    /* lost */     { TakeDestination, TakeDestination, TakeDestination, Rest,         Rest,       Rest },
    /* unknown */  { TakeDestination, TakeDestination, TakeDestination, Rest,         Rest,       Rest },
};

constexpr Verdict kOneWay[kStates][kStates] = {
    // destination:  same               changed             doubtful            deleted     lost        unknown
    /* same */     { Rest,              TakeLater,          TakeLater,          TakeSource, TakeSource, TakeSource },
    /* changed */  { TakeSource,        TakeLater,          TakeLater,          TakeSource, TakeSource, TakeSource },
    /* doubtful */ { TakeLater,         TakeLater,          TakeLater,          TakeSource, TakeSource, TakeSource },
    /* deleted */  { DeleteDestination, PutAwayDestination, PutAwayDestination, Rest,       Rest,       Rest },
    /* lost */     { Rest,              Rest,               Rest,               Rest,       Rest,       Rest },
    /* unknown */  { PutAwayDestination, PutAwayDestination, PutAwayDestination, Rest,      Rest,       Rest },
};
// clang-format on

}  // namespace

Verdict DecideBothWays(State source, State destination) {
    return kBothWays[static_cast<int>(source)][static_cast<int>(destination)];
}

Verdict DecideOneWay(State source, State destination) {
    return kOneWay[static_cast<int>(source)][static_cast<int>(destination)];
}

std::strong_ordering CompareVersions(const Version& one, const Version& other, bool toleratesFat) {
    const int64_t seconds = one.time / kTicksPerSecond - other.time / kTicksPerSecond;
    const bool isSame =
        toleratesFat ? std::abs(seconds) < kFatTolerance / kTicksPerSecond : IsSameTime(one.time, other.time);
    return isSame ? one.size <=> other.size : one.time <=> other.time;
}

bool IsSameTime(int64_t one, int64_t other) {
    const bool isWhole = one % kTicksPerSecond == 0 || other % kTicksPerSecond == 0;
    return std::abs(one - other) <= kSameTime || (isWhole && one / kTicksPerSecond == other / kTicksPerSecond);
}

}  // namespace mirror
