/*
 * Tells what has become of an entry since both sides were last equal, and keeps the record for it.
 * Remember and Confirm stamp entries with the break counts that Begin took, and StateOf trusts a
 * change or a deletion just while the side's count is still the same. Names are sorted without
 * regard to case, so all that lies below a folder stands together, which the walks over m_entries
 * need.
 */
#include "libs/mirror/memory.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace mirror {

using platform::FileInfo;

namespace {

// The top folder has an empty name, and everything lies inside it.
std::string Inside(std::string_view folder) {
    return folder.empty() ? "" : std::string(folder) + "\\";
}

}  // namespace

State Memory::StateOf(Side side, const std::string& name, const FileInfo* now) {
    const auto at = m_entries.find(name);
    if (at == m_entries.end()) return now ? State::Doubtful : m_sides[side].IsBlank() ? State::Lost : State::Unknown;
    const Entry& entry = at->second;
    const Version& former = entry.versions[side];
    if (now && now->isFolder == entry.isFolder &&
        (now->isFolder || (now->size == former.size && IsSameTime(now->writeTime, former.time))))
        return State::Same;

    // Whoever loses his power loses what was written last. And the disk of a share may be away though the share is not.
    DiskSide& disk = m_sides[side];
    // A file of 400 bytes that has 0 now, or is gone, may not have reached the disk of the share.
    // Once Confirm has set isKept, this excuse no longer holds.
    const bool isLost = disk.IsShare() && !entry.isKept && (!now || now->size < former.size);
    // A doubt turns Changed into Doubtful and Deleted into Lost.
    const bool isSure = disk.Breaks() == entry.breaks[side] && !isLost && (now || !IsSwept(side, name));
    if (now) return isSure ? State::Changed : State::Doubtful;
    return isSure ? State::Deleted : State::Lost;
}

// Whether a folder of a share held several entries, and is empty now, but was not written since.
bool Memory::IsSwept(Side side, std::string_view name) const {
    const DiskSide& disk = m_sides[side];
    if (!disk.IsShare()) return false;
    FileInfo info;
    // Climbs to the nearest folder that is still there, or to the top.
    do {
        name = platform::FolderOf(name);
    } while (!name.empty() && platform::GetInfo(disk.Path(name), info) != 0);
    const auto folder = m_entries.find(name);
    std::vector<FileInfo> entries;
    if (folder == m_entries.end() || platform::GetInfo(disk.Path(name), info) ||
        info.writeTime >= folder->second.versions[side].time || platform::ReadFolder(disk.Path(name), entries))
        return false;
    const std::string inside = Inside(name);
    // The names are sorted, so if the second one after the prefix has it, the first has it, too. A
    // folder with one remembered entry is thus not swept.
    const auto first = m_entries.upper_bound(inside);
    const auto second = first == m_entries.end() ? first : std::next(first);
    return entries.empty() && second != m_entries.end() && platform::StartsWithNoCase(second->first, inside);
}

bool Memory::WasFolder(const std::string& name) const {
    const auto at = m_entries.find(name);
    return at != m_entries.end() && at->second.isFolder;
}

bool Memory::IsTouched(Side side, const std::string& name, const FileInfo& now) const {
    const auto at = m_entries.find(name);
    return at != m_entries.end() && at->second.changeTimes[side] != now.changeTime;
}

void Memory::Remember(const std::string& name, const Pair& equal) {
    // The counts come from Begin and not from now: a break since then leaves the entry in doubt.
    m_entries[name] = {.isFolder = equal[kSource]->isFolder,
                       .versions = {VersionOf(*equal[kSource]), VersionOf(*equal[kDestination])},
                       .changeTimes = {equal[kSource]->changeTime, equal[kDestination]->changeTime},
                       .breaks = m_begun,
                       .keptFrom = platform::Ticks() + kTimeToKeep,
                       .isKept = false};
}

void Memory::Confirm(const std::string& name, const Pair& same) {
    const auto at = m_entries.find(name);
    if (at == m_entries.end() || at->second.isFolder != same[kSource]->isFolder) return Remember(name, same);
    Entry& entry = at->second;
    entry.breaks = m_begun;
    // Seen unchanged after the time to keep, so a later loss is no longer put down to unwritten
    // data.
    if (platform::Ticks() >= entry.keptFrom) entry.isKept = true;
    if (!entry.isFolder) return;
    // The time of a folder goes forward only. Were it set back to an older one, IsSwept would no
    // longer see that the empty folder is older than remembered.
    for (const Side side : kSides)
        entry.versions[side].time = std::max(entry.versions[side].time, same[side]->writeTime);
}

void Memory::Forget(const std::string& name) {
    m_entries.erase(name);
    // The backslash at the end spares neighbours: forgetting "Films" leaves "Filmstar".
    const std::string inside = Inside(name);
    const auto begin = m_entries.lower_bound(inside);
    auto end = begin;
    while (end != m_entries.end() && platform::StartsWithNoCase(end->first, inside)) ++end;
    m_entries.erase(begin, end);
}

// Of what lay in the folder.
void Memory::ForgetOthers(const std::string& folder, const std::function<bool(std::string_view name)>& exists) {
    const std::string inside = Inside(folder);
    for (auto at = m_entries.upper_bound(inside);
         at != m_entries.end() && platform::StartsWithNoCase(at->first, inside);) {
        // Asks about direct entries alone: in "Films", the name "Films\a\x" is cut to "Films\a",
        // and exists is given "a".
        const size_t end = at->first.find('\\', inside.size());
        const std::string entry = at->first.substr(0, end);
        if (!exists(entry.substr(inside.size())))
            at = m_entries.erase(at);
        else
            at = end == entry.npos ? std::next(at) : m_entries.lower_bound(entry + "]");  // the letter after "\"
    }
}

}  // namespace mirror
