#include "libs/mirror/rule.h"

#include <cstdlib>

#include "platform/base/file_time.h"

namespace mirror {

namespace {

using platform::kTicksPerSecond;

constexpr int64_t kSameTime = kTicksPerSecond / 1'000;
constexpr int64_t kFatSeconds = 4;

// clang-format off

constexpr auto Rest = Verdict::Rest, Source = Verdict::TakeSource, Dest = Verdict::TakeDestination,
               Later = Verdict::TakeLater, DelSource = Verdict::DeleteSource, DelDest = Verdict::DeleteDestination,
               PutAway = Verdict::PutAwayDestination;

constexpr Verdict kBothWays[][6] = {
    // destination:  same     changed  doubtful deleted    lost    unknown
    /* same     */ { Rest,    Dest,    Later,   DelSource, Source, Source },
    /* changed  */ { Source,  Later,   Later,   Source,    Source, Source },
    /* doubtful */ { Later,   Later,   Later,   Source,    Source, Source },
    /* deleted  */ { DelDest, Dest,    Dest,    Rest,      Rest,   Rest   },
    /* lost     */ { Dest,    Dest,    Dest,    Rest,      Rest,   Rest   },
    /* unknown  */ { Dest,    Dest,    Dest,    Rest,      Rest,   Rest   },
};

constexpr Verdict kOneWay[][6] = {
    // destination:  same     changed  doubtful deleted    lost    unknown
    /* same     */ { Rest,    Later,   Later,   Source,    Source, Source },
    /* changed  */ { Source,  Later,   Later,   Source,    Source, Source },
    /* doubtful */ { Later,   Later,   Later,   Source,    Source, Source },
    /* deleted  */ { DelDest, PutAway, PutAway, Rest,      Rest,   Rest   },
    /* lost     */ { Rest,    Rest,    Rest,    Rest,      Rest,   Rest   },
    /* unknown  */ { PutAway, PutAway, PutAway, Rest,      Rest,   Rest   },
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
    const bool isSame = toleratesFat ? std::abs(seconds) < kFatSeconds : IsSameTime(one.time, other.time);
    return isSame ? one.size <=> other.size : one.time <=> other.time;
}

bool IsSameTime(int64_t one, int64_t other) {
    const bool isWhole = one % kTicksPerSecond == 0 || other % kTicksPerSecond == 0;
    return std::abs(one - other) <= kSameTime || (isWhole && one / kTicksPerSecond == other / kTicksPerSecond);
}

}  // namespace mirror
