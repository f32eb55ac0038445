#include "libs/mirror/rule.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/file_time.h"

namespace mirror {

namespace {

using platform::kTicksPerSecond;

constexpr int64_t kSameTime = kTicksPerSecond / 1'000;
constexpr int64_t kFatSeconds = 4;
constexpr int64_t kFatStep = 2 * kTicksPerSecond, kExFatStep = kTicksPerSecond / 100;

// Whether the earlier one may be the later one on a disk whose times move in such steps.
bool IsRounded(int64_t one, int64_t other, int64_t step) {
    const auto [earlier, later] = std::minmax(one, other);
    return earlier == later - later % step;
}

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
    // Of two sizes at one time the smaller one has lost its end with the power, also beside its copy on a memory stick.
    const bool isCut = one.size != other.size && IsRounded(one.time, other.time, kFatStep);
    const bool isSame = toleratesFat ? std::abs(seconds) < kFatSeconds : isCut || IsSameTime(one.time, other.time);
    return isSame ? one.size <=> other.size : one.time <=> other.time;
}

bool IsSameTime(int64_t one, int64_t other) {
    return std::abs(one - other) <= kSameTime || IsRounded(one, other, kExFatStep) ||
           IsRounded(one, other, kTicksPerSecond);
}

}  // namespace mirror
