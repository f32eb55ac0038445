/*
 * Brings two folders into line, either by a pass through everything or by the names that have
 * changed. Both ways end in SyncEntry, which sends files to SyncFile and folders through
 * SyncSubfolder back to SyncFolder, while Decide turns what the memory knows of each side into a
 * verdict. Copies start during the pass, but deletions are gathered in the Pass and done by End,
 * after a second look. Whatever can't be told for sure is put into the backlog for later instead
 * of being taken for a deletion. During a whole pass, SyncMeanwhile slips in newer changes, and
 * m_meanwhile tells the folders under way that their lists are old.
 */
#include "libs/mirror/folder_sync.h"

#include <algorithm>

#include "platform/files/path.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

using platform::Error;
using platform::FileInfo;
using platform::Format;

constexpr int kMeanwhile = 1'000;       // milliseconds that changes wait at most
constexpr size_t kMostChanges = 2'000;  // one by one; for more of them, everything is looked at

// The empty name is the mirrored folder itself, so an entry in it gets no leading backslash.
std::string Below(const std::string& folder, const std::string& name) {
    return folder.empty() ? name : folder + "\\" + name;
}

}  // namespace

FolderSync::FolderSync(CLxMirrorWorker& mirror, Sides& sides, Backlog& backlog, std::function<bool()> takeChanges)
    : m_mirror(mirror),
      m_sides(sides),
      m_backlog(backlog),
      m_takeChanges(std::move(takeChanges)),
      m_isBidirectional(mirror.Definition().Has(MIRROR_BIDIRECTIONAL)) {}

void FolderSync::Sync(const Names& names, bool isWhole) {
    // The names may be dropped here, because isBehind makes the next call that finds both folders
    // go through everything.
    if (!m_sides[kSource].IsThere() || !m_sides[kDestination].IsThere()) {
        m_backlog.isBehind = true;
        return;
    }
    // Taken off before the work: a name that fails once more is put back during it.
    for (const std::string& name : names) m_backlog.again.erase(name);
    // The mark is cleared before the pass, so that a failure within the pass can set it again for
    // the next one. Exactly 2000 names still go one by one, 2001 do not.
    if (std::exchange(m_backlog.isBehind, false) || names.size() > kMostChanges) {
        isWhole = true;
        m_backlog.again.clear();
    }
    m_memory.Begin();
    isWhole ? SyncAll() : SyncNames(names);
}

void FolderSync::SyncAll() {
    Pass pass{.isWhole = true};
    Found folders;
    if (!Find("", folders) || !folders.infos[kSource] || !folders.infos[kDestination]) {
        m_backlog.isBehind = true;
        return;
    }
    m_memory.Confirm("", folders.ToPair());
    SyncFolder(pass, "", {true, true});
    End(pass);
    m_allSeen = platform::Ticks();
    // When both sides count, the watch on the destination has to run on, since changes made there
    // meanwhile are wanted.
    if (m_isBidirectional) return;
    m_sides[kDestination].Watch();  // to be told nothing of what was just copied
    m_backlog.changes.clear();
}

void FolderSync::SyncNames(const Names& names) {
    if (names.empty()) return;
    m_filter.ForgetTwins();
    Pass pass;
    // All names share one pass, so what one of them has dealt with is skipped for the others, and
    // deletions wait until the last name is through.
    for (const std::string& name : names) SyncName(pass, name);
    End(pass);
}

void FolderSync::SyncName(Pass& pass, const std::string& change) {
    // The folders on the way may be new or gone themselves.
    for (size_t end = 0; end != change.npos && !m_mirror.IsStopped();) {
        // For "a\b\c.sqx" the names are "a", "a\b" and the whole. The walk goes on only through
        // folders that both sides have. If "a" is new on one side, all of "a" is synced at once
        // and noted as seen, and a later change "a\d.sqx" ends at the first step.
        end = change.find('\\', end + 1);
        const std::string name = change.substr(0, end);
        if (pass.seen.contains(name)) return;
        Found found;
        if (!Find(name, found)) {
            m_backlog.again.insert(name);
            return;
        }
        if (m_filter.HasTwin(name)) return m_filter.TellTwin(name);
        const Pair entry = found.ToPair();
        const bool isOnTheWay = end != change.npos &&
                                std::ranges::all_of(entry, [](const FileInfo* info) { return info && info->isFolder; });
        if (!isOnTheWay) {
            pass.seen.insert(name);
            return SyncEntry(pass, name, entry);
        }
        if (m_writer.IsOut(name) || !m_filter.TakesFolder(name)) return;
    }
}

// Changes do not wait for a pass through everything, which may take minutes on a share, nor for a large file.
void FolderSync::SyncMeanwhile(SideWriter::Copies& open) {
    // Its own copies are among them. The disk is flushed each time.
    if (m_backlog.isBehind || platform::Ticks() < m_meanwhileDue || !m_takeChanges()) return;
    // SyncFolder compares this number to learn that its lists may no longer hold.
    ++m_meanwhile;
    open.files.Finish();  // they may be about the same files
    SyncNames(std::exchange(m_backlog.changes, {}));
    // Set after the work, so a full second passes before the next turn, however long this one
    // took.
    m_meanwhileDue = platform::After(kMeanwhile);
}

// The pointers lead into this Found, which has to outlive the pair. Null means that the side has
// no such entry.
Pair FolderSync::Found::ToPair() const {
    return {infos[kSource] ? &*infos[kSource] : nullptr, infos[kDestination] ? &*infos[kDestination] : nullptr};
}

// False when nobody can tell whether there is such an entry.
bool FolderSync::Find(const std::string& name, Found& found) {
    for (const Side side : kSides) {
        FileInfo info;
        const Error error = platform::GetInfo(m_sides[side].Path(name), info);
        // A missing entry counts as missing only while the mirrored folder itself is there.
        // Otherwise a disk that was pulled out would look like one whose files were all deleted.
        if (error && (!IsMissing(error) || !m_sides[side].IsThere())) return false;
        if (error == 0) found.infos[side] = std::move(info);
    }
    return true;
}

bool FolderSync::Read(Side side, const std::string& name, std::vector<FileInfo>& entries) {
    const std::string folder = m_sides[side].Path(name);
    std::vector<std::string> foreign;
    const Error error = platform::ReadFolder(folder, entries, &foreign);
    // In a one-way mirror, names in the destination are never copied, so nobody has to rename
    // them.
    if (side == kSource || m_isBidirectional)
        for (const std::string& entry : foreign) m_filter.TellForeign(side, Below(name, platform::FromUtf8(entry)));
    if (error == 0) return true;
    // A failure at the top, or with the side gone, concerns everything and calls for a whole pass.
    // A single folder that can't be read is only noted by itself.
    if (name.empty() || !m_sides[side].IsThere())
        m_backlog.isBehind = true;
    else
        m_backlog.Refuse(
            name, error,
            Format("Error Reading Directory --\n%s  %s", folder.c_str(), SideWriter::ReasonText(error).c_str()));
    return false;
}

void FolderSync::SyncFolder(Pass& pass, const std::string& name, const std::array<bool, 2>& exists) {
    if (pass.isWhole) SyncMeanwhile(pass.copies);
    std::array<std::vector<FileInfo>, 2> lists;
    std::map<std::string, Pair, platform::LessNoCase> entries;
    Names twins;
    for (const Side side : kSides) {
        // One unreadable list ends the work on this folder: half a picture would make the entries
        // of that side look deleted.
        if (exists[side] && !Read(side, name, lists[side])) return;
        for (const FileInfo& info : lists[side]) {
            // The map ignores case and points into the lists, which must not change from here on.
            // A place that is taken already means two names of one side, such as "A.sqx" and
            // "a.sqx", and neither is synced, as nobody could tell which belongs to the other
            // side's file.
            const FileInfo*& place = entries[info.name][side];
            if (place) twins.insert(info.name);
            place = &info;
        }
    }
    m_backlog.Settle(name);
    m_memory.ForgetOthers(name, [&](std::string_view entry) { return entries.contains(entry); });
    // The number is taken after the lists were read. Once it has moved, the remaining entries are
    // looked up one by one, or else a file that was just copied or deleted would be judged by its
    // former state.
    for (const int meanwhile = m_meanwhile; const auto& [entry, infos] : entries) {
        if (m_mirror.IsStopped()) return;
        const std::string path = Below(name, entry);
        Found now;
        if (twins.contains(entry))
            m_filter.TellTwin(path);
        else if (m_meanwhile == meanwhile)
            SyncEntry(pass, path, infos);
        else if (Find(path, now))  // other changes were taken up since the folders were read
            SyncEntry(pass, path, now.ToPair());
        else
            m_backlog.again.insert(path);
    }
}

void FolderSync::SyncEntry(Pass& pass, const std::string& name, const Pair& entry) {
    const Side side = entry[kSource] ? kSource : kDestination;
    if (!entry[side]) {
        m_memory.Forget(name);
        m_backlog.Settle(name);
        return;
    }
    if (m_writer.IsOut(name)) return;
    const FileInfo* other = entry[Other(side)];
    if (other && other->isFolder != entry[side]->isFolder) return SyncKinds(pass, name, entry);
    if (!entry[side]->isFolder) {
        if (m_filter.TakesFile(m_sides[side].Path(name))) SyncFile(pass, name, entry);
    } else if (m_mirror.Definition().Has(MIRROR_RECURSIVE) && m_filter.TakesFolder(name)) {
        SyncSubfolder(pass, name, entry);
    }
}

// A folder on both sides is simply entered. One that is to be copied is made first, so that its
// files find a place. One that is to go is entered with the other side empty, and is noted only
// after its contents: for "old" with "old\a.sqx" the list holds the file first, then the folder,
// and is worked off in that order.
void FolderSync::SyncSubfolder(Pass& pass, const std::string& name, const Pair& entry) {
    std::array<bool, 2> exists = {entry[kSource] != nullptr, entry[kDestination] != nullptr};
    const Side side = entry[kSource] ? kSource : kDestination;
    const bool isOnBoth = entry[Other(side)];
    const Verdict verdict = isOnBoth ? Verdict::Rest : Decide(name, entry);
    if (isOnBoth) {
        m_memory.Confirm(name, entry);
    } else if (verdict == Verdict::TakeSource || verdict == Verdict::TakeDestination) {
        if (!m_mirror.Definition().Has(MIRROR_COPY) || !m_writer.MakeFolder(Other(side), name)) return;
        exists = {true, true};
    } else if (verdict == Verdict::Rest) {
        return;
    }
    SyncFolder(pass, name, exists);
    if (verdict != Verdict::Rest && !exists[Other(side)]) pass.gone.emplace_back(name, side);
}

void FolderSync::SyncFile(Pass& pass, const std::string& name, const Pair& entry) {
    switch (Decide(name, entry)) {
        case Verdict::Rest:
            if (!entry[kSource] || !entry[kDestination]) return;
            // Contents are compared only for reported changes, not in a whole pass.
            if (const auto side = pass.isWhole ? std::nullopt : FindReplaced(name, entry))
                return m_writer.Copy(pass.copies, name, entry, *side, true);
            m_backlog.Settle(name);
            return m_memory.Confirm(name, entry);
        case Verdict::TakeSource:
            return m_writer.Copy(pass.copies, name, entry, kSource, false);
        case Verdict::TakeDestination:
            return m_writer.Copy(pass.copies, name, entry, kDestination, false);
        case Verdict::TakeLater:
            return CopyLater(pass, name, entry);
        case Verdict::DeleteSource:
            pass.gone.emplace_back(name, kSource);
            break;
        // Which of the two it is isn't kept: DeleteOne decides anew.
        case Verdict::DeleteDestination:
        case Verdict::PutAwayDestination:
            pass.gone.emplace_back(name, kDestination);
            break;
    }
}

// The later file wins, except that a one-way mirror never copies back: there a newer destination
// is left alone, unless its time comes from a wrong clock, when the source replaces it.
void FolderSync::CopyLater(Pass& pass, const std::string& name, const Pair& entry) {
    const FileInfo &source = *entry[kSource], &destination = *entry[kDestination];
    const auto order = CompareVersions(VersionOf(source), VersionOf(destination), m_mirror.Host().usesFatTolerance());
    if (order == 0) return m_memory.Remember(name, entry);
    if (order > 0 || (!m_isBidirectional && platform::IsFromWrongClock(destination.writeTime, source.writeTime)))
        return m_writer.Copy(pass.copies, name, entry, kSource, true);
    m_isBidirectional ? m_writer.Copy(pass.copies, name, entry, kDestination, true) : m_writer.LeaveNewer(name, entry);
}

// Somebody may have put a file in the place of another one of the same time and size: pictures of one sign have one
// size, and unpacked ones one time.
std::optional<Side> FolderSync::FindReplaced(const std::string& name, const Pair& same) {
    const auto isTouched = [&](Side side) {
        return m_sides[side].TellsChanges() && m_memory.IsTouched(side, name, *same[side]);
    };
    // If both sides were touched and differ, the source wins.
    const bool isSource = isTouched(kSource);
    if (!isSource && !(m_isBidirectional && isTouched(kDestination))) return {};
    if (!m_writer.HaveSameContents(name)) return isSource ? kSource : kDestination;
    m_memory.Remember(name, same);
    return {};
}

Verdict FolderSync::Decide(const std::string& name, const Pair& entry) {
    const State source = m_memory.StateOf(kSource, name, entry[kSource]);
    const State destination = m_memory.StateOf(kDestination, name, entry[kDestination]);
    const Verdict verdict = m_isBidirectional ? DecideBothWays(source, destination) : DecideOneWay(source, destination);
    // Without the right to delete, a file that vanished from one side of a two-way mirror is
    // copied back from the other. A one-way mirror just leaves the surplus in the destination.
    if (m_mirror.Definition().Has(MIRROR_DELETE)) return verdict;
    if (verdict == Verdict::DeleteSource) return Verdict::TakeSource;
    if (verdict == Verdict::DeleteDestination && m_isBidirectional) return Verdict::TakeDestination;
    return verdict == Verdict::DeleteDestination || verdict == Verdict::PutAwayDestination ? Verdict::Rest : verdict;
}

// A file on one side, and a folder on the other. What one side has put in the place of what both had goes to the other
// one, too, as soon as its place is free there.
void FolderSync::SyncKinds(Pass& pass, const std::string& name, const Pair& entry) {
    // The former side still has the kind that the memory knows, the other one has changed it. If
    // both had a folder "x" and the source now has a file "x", the destination is the former side.
    const Side former = entry[kSource]->isFolder == m_memory.WasFolder(name) ? kSource : kDestination;
    const Side changed = Other(former);
    if (!m_mirror.Definition().Has(MIRROR_DELETE) ||
        m_memory.StateOf(changed, name, entry[changed]) != State::Changed ||
        !IsUntouched(former, name, *entry[former])) {
        m_backlog.TellOnce(name, platform::kErrorAlreadyExists,
                           Format("Error Copying Newer File --\n%s\nis a file on one side, and a folder on the other. "
                                  "Rename one of them.",
                                  m_sides[kSource].Path(name).c_str()));
        return;
    }
    const Side loser = m_isBidirectional ? former : kDestination;
    // With only the loser in the pair, SyncEntry sees an entry that the other side lacks, and the
    // usual way to a deletion follows.
    Pair old = {};
    old[loser] = entry[loser];
    SyncEntry(pass, name, old);
}

// One changed or unknown entry at any depth, or a folder that can't be read, makes the answer no,
// so that nothing new is deleted along with the old. An empty folder passes.
bool FolderSync::IsUntouched(Side side, const std::string& name, const FileInfo& info) {
    if (m_memory.StateOf(side, name, &info) != State::Same) return false;
    std::vector<FileInfo> entries;
    return !info.isFolder || (Read(side, name, entries) && std::ranges::all_of(entries, [&](const FileInfo& entry) {
                                  return IsUntouched(side, Below(name, entry.name), entry);
                              }));
}

void FolderSync::End(Pass& pass) {
    // Copies have to be finished before anything is deleted.
    pass.copies.files.Finish();
    if (pass.gone.empty()) return;
    if (!m_sides[kSource].CanTell() || !m_sides[kDestination].CanTell()) {
        m_backlog.isBehind = true;
        return;
    }
    for (const auto& [name, side] : pass.gone) {
        if (m_mirror.IsStopped()) return;
        Found found;
        // Minutes may lie between the verdict and this point, so each entry is looked up again. If
        // that fails, the rest of the list is dropped and a whole pass finds it anew.
        if (!Find(name, found)) {
            m_backlog.isBehind = true;
            return;
        }
        DeleteOne(name, side, found);
    }
}

// Unless the other side has it again, or a link to a disk that is away, or somebody has changed it meanwhile.
void FolderSync::DeleteOne(const std::string& name, Side side, const Found& found) {
    const std::optional<FileInfo>&file = found.infos[side], &other = found.infos[Other(side)];
    if (!file || (other ? other->isFolder == file->isFolder : m_sides[Other(side)].IsLink(name))) return;
    Pair entry = {};
    entry[side] = &*file;
    const Verdict verdict = Decide(name, entry);
    // The verdict has to be for deletion still, and on this very side. A file changed since the
    // pass gets another verdict and stays.
    if (verdict != (side == kSource ? Verdict::DeleteSource : Verdict::DeleteDestination) &&
        verdict != Verdict::PutAwayDestination)
        return;

    const bool isGone = m_writer.Delete(side, name, *file, verdict == Verdict::PutAwayDestination);
    if (isGone && other) m_backlog.unsettled.insert(name);  // a file in the place of a folder, or the reverse
}

}  // namespace mirror
