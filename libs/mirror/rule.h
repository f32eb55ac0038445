// By what rule mirrors decide about an entry that differs on their two sides. Times alone would lose work: clocks
// differ, disks are changed for others, and what is missing was not always deleted.
#pragma once

#include <compare>
#include <cstdint>

namespace mirror {

// What an entry is on one side, compared with what it was when both sides were last equal. Where a disk or a share has
// come or gone since, what differs proves nothing.
enum class State {
    Same,
    Changed,   // by somebody
    Doubtful,  // there, but nobody knows since when
    Deleted,   // by somebody
    Lost,      // missing, and nobody knows why
    Unknown,   // missing, and never seen there
};

enum class Verdict {
    Rest,
    TakeSource,
    TakeDestination,
    TakeLater,  // the other one goes to the trash
    DeleteSource,
    DeleteDestination,
    PutAwayDestination,  // into the trash; where none takes it, it stays
};

Verdict DecideBothWays(State source, State destination);
Verdict DecideOneWay(State source, State destination);  // the source is never written

struct Version {
    int64_t time = 0;  // of the last write
    uint64_t size = 0;
    bool operator==(const Version&) const = default;
};

// Which one is later; at equal times the larger one. Two that count as equal here are taken for the same.
std::strong_ordering CompareVersions(const Version& one, const Version& other, bool toleratesFat);

// Whether a disk may give one time for the other: most round them off.
bool IsSameTime(int64_t one, int64_t other);

}  // namespace mirror
