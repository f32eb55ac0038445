#include "libs/mirror/disk_mirror.h"

#include <algorithm>
#include <utility>

#include "platform/files/path.h"
#include "platform/files/trash.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

using platform::Format;
using platform::kTicksPerSecond;

constexpr int kLookAgain = 5'000;     // milliseconds until lost folders are looked for
constexpr int kLookForDisks = 1'000;  // that may have been changed for others
constexpr int kBurst = 100;           // milliseconds, in which further changes come that belong to the first

// From one look at a whole share to the next: a hundred times as long as it takes, for large ones ten times.
int64_t SharesPause(int64_t look) {
    return std::max(10 * look, std::min(60 * kTicksPerSecond, 100 * look));
}

// What crashes have left half copied is cleared away by whoever looks at its folder.
constexpr int64_t kLookAtAll = 3'600 * kTicksPerSecond;

}  // namespace

DiskMirror::DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host)
    : CLxMirrorWorker(definition, host),
      m_sides{DiskSide(definition.source, "Source", definition.Has(MIRROR_RECURSIVE)),
              DiskSide(definition.destination, "Destination", definition.Has(MIRROR_RECURSIVE))} {}

DiskMirror::~DiskMirror() {
    Stop();
    Wait();
}

bool DiskMirror::Prepare() {
    if (m_definition.source.empty()) return Fail("No Source Specified");
    if (m_definition.destination.empty()) return Fail("No Destination Specified");
    for (DiskSide& side : m_sides)
        if (const std::string why = side.TakeUp(m_host.signIn, !m_host.isAutomatic); !why.empty()) Fail(why);
    m_sync.Sync({});
    return true;
}

// --- Folders that come and go

void DiskMirror::Look(Side side) {
    DiskSide& disk = m_sides[side];
    if (disk.IsThere()) return;
    Lose(side);
    if (!disk.TakeUp(m_host.signIn, false).empty()) return;
    m_backlog.retry.Reset();
    const std::string state = m_sides[Other(side)].IsAway() ? Format("Mirror execution pending recovery of %s.",
                                                                     side == kSource ? "destination" : "source")
                                                            : std::string("Mirror execution is resumed.");
    LogNamed(LogKind::State,
             Format("Disk notification has been recovered with\n%s   %s", disk.Folder().c_str(), state.c_str()));
}

void DiskMirror::Lose(Side side) {
    m_backlog.isBehind = true;
    if (m_sides[side].IsAway()) return;
    m_sides[side].Lose();
    TellLost(side);
}

void DiskMirror::TellLost(Side side) {
    LogNamed(LogKind::Failure,
             Format("Disk notification has been terminated with\n%s   %s", m_sides[side].Folder().c_str(),
                    m_sides[Other(side)].IsAway() ? "Mirror execution remains suspended."
                                                  : "Mirror execution has been suspended."));
}

// Disks that come or go below a folder, or in its place.
void DiskMirror::LookForBreaks() {
    for (const Side side : kSides) {
        if (m_sides[side].IsAway() || !m_sides[side].TakeBreak()) continue;
        m_backlog.isBehind = true;
        m_backlog.retry.Reset();
        m_backlog.Settle(platform::kErrorNotReady);
        if (!m_sides[side].TakeUp(m_host.signIn, false).empty()) Lose(side);
    }
}

// --- Following changes

void DiskMirror::Follow() {
    m_backlog.isFollowing = true;
    if (IsStopped()) return;
    for (const Side side : kSides)
        if (m_sides[side].IsAway()) TellLost(side);
    for (int64_t lookDue = 0;;) {
        const int event = platform::WaitAny({&m_stop, m_sides[kSource].Changed(), m_sides[kDestination].Changed()},
                                            m_backlog.unsettled.empty() ? kLookForDisks : kBurst);
        if (event == 0 || (event != platform::kTimeout && m_stop.Wait(kBurst))) return;
        LookForBreaks();
        if (platform::Ticks() >= lookDue) {
            for (const Side side : kSides) Look(side);
            SyncUntold();
            lookDue = platform::Ticks() + kLookAgain * platform::kTicksPerMillisecond;
        }
        if (TakeChanges()) m_sync.Sync(std::exchange(m_backlog.changes, {}));
    }
}

// What others change in the destination of a one-way mirror is put right with the next change of the source.
bool DiskMirror::TakeChanges() {
    const bool isForward = Take(kSource), isBackward = Take(kDestination), isSettled = !m_backlog.unsettled.empty();
    m_backlog.changes.merge(std::exchange(m_backlog.unsettled, {}));
    return isForward || (isBackward && m_definition.Has(MIRROR_BIDIRECTIONAL)) || isSettled;
}

// Whether anything has changed, which is noted then.
bool DiskMirror::Take(Side side) {
    DiskSide& disk = m_sides[side];
    if (!disk.HasChanged()) return false;
    const DiskSide::Changes changes = disk.TakeChanges();
    m_backlog.changes.insert(changes.names.begin(), changes.names.end());
    if (changes.isAll) m_backlog.isBehind = true;
    for (const std::string& name : changes.foreign) m_sync.TellForeign(side, name);
    if (!disk.IsAway() && !disk.IsThere()) Lose(side);
    return changes.isAll || !changes.names.empty();
}

// What nobody tells: what other computers write into a share, what was missed while one was away, what they lost with
// their power while nobody asked for them, and when that could be copied which was refused before.
void DiskMirror::SyncUntold() {
    for (const DiskSide& side : m_sides)
        if (const auto folder = platform::NativePath(side.Folder()); folder && !side.IsAway())
            platform::MakeRoom(*folder);

    if (const Names due = m_sync.TakeDue(); !due.empty()) m_sync.Sync(due);

    const int64_t begin = platform::Ticks();
    const bool isUntold = !m_sides[kSource].TellsChanges() ||
                          (m_definition.Has(MIRROR_BIDIRECTIONAL) && !m_sides[kDestination].TellsChanges());
    const bool isLook = begin >= m_sharesDue && (isUntold || begin >= m_sync.AllSeen().value_or(begin) + kLookAtAll);
    const bool isRetry = m_backlog.retry.IsDue() && (m_backlog.isBehind || !m_backlog.again.empty());
    if (!isLook && !isRetry) return;
    m_sync.Sync(isRetry ? std::exchange(m_backlog.again, {}) : Names(), isLook);
    const int64_t end = platform::Ticks();
    if (isLook) m_sharesDue = end + SharesPause(end - begin);
    if (!isRetry) return;
    const bool isDone = !m_backlog.isBehind && m_backlog.again.empty();
    isDone ? m_backlog.retry.Reset() : m_backlog.retry.PutOff();
}

}  // namespace mirror
