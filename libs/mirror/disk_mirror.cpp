#include "libs/mirror/disk_mirror.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "libs/mirror/log_file.h"
#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/trash.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

using platform::FileInfo;
using platform::Format;
using platform::Join;
using platform::kTicksPerSecond;

constexpr int kLookAgain = 5'000;       // milliseconds until lost folders are looked for
constexpr int kBurst = 100;             // milliseconds, in which further changes come that belong to the first
constexpr size_t kMostChanges = 2'000;  // one by one; for more of them, everything is looked at

// Until what was refused is tried again: longer each time.
constexpr int64_t kFirstPause = 5 * kTicksPerSecond, kLongestPause = 60 * kTicksPerSecond;

// From one look at a whole share to the next: a hundred times as long as it takes, for large ones ten times.
int64_t SharesPause(int64_t look) {
    return std::max(10 * look, std::min(60 * kTicksPerSecond, 100 * look));
}

// By then a copy is on the disk of whoever took it, though he was not asked to wait for that.
constexpr int64_t kTimeToKeep = 60 * kTicksPerSecond;

// From one copy of a file to the next: large ones that change all the time, as logs of plays do, would keep disks and
// network busy.
int64_t RestAfter(uint64_t size) {
    constexpr uint64_t kBytesASecond = 4'000'000, kLongestRest = 60;
    return static_cast<int64_t>(std::min(size / kBytesASecond, kLongestRest)) * kTicksPerSecond;
}

constexpr int64_t kSameTime = kTicksPerSecond / 1'000;  // what some disks round off
constexpr int kFatSeconds = 4;
constexpr int64_t kNever = std::numeric_limits<int64_t>::max();  // was a folder written
constexpr int64_t kSettled = kTicksPerSecond / 50;               // what was written longer ago has a time of its own

std::vector<std::string> ToExtensions(std::string_view text) {
    const auto pieces = platform::Split(text, ";, ");
    return {pieces.begin(), pieces.end()};
}

std::string TimeText(int64_t fileTime) {
    const std::tm time = platform::LocalTimeOf(fileTime);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%y %H:%M:%S", &time)};
}

bool IsBeingWritten(int64_t writeTime) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    const int64_t age = platform::FileTimeOf(now) - writeTime;
    return age >= 0 && age < kSettled;
}

std::string ReasonText(platform::Error error) {
    return error == platform::kErrorAccessDenied ? "Access Denied" : Format("Error Code:%d", static_cast<int>(error));
}

std::string Below(const std::string& folder, const std::string& name) {
    return folder.empty() ? name : folder + "\\" + name;
}

}  // namespace

DiskMirror::DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host)
    : CLxMirrorWorker(definition, host),
      m_extensions(ToExtensions(definition.extensions)),
      m_isBidirectional(definition.Has(MIRROR_BIDIRECTIONAL)),
      m_source(definition.source, "Source", definition.Has(MIRROR_RECURSIVE)),
      m_destination(definition.destination, "Destination", definition.Has(MIRROR_RECURSIVE)) {}

DiskMirror::~DiskMirror() {
    Stop();
    Wait();
}

bool DiskMirror::Prepare() {
    if (m_definition.source.empty()) return Fail("No Source Specified");
    if (m_definition.destination.empty()) return Fail("No Destination Specified");
    for (DiskSide* side : {&m_source, &m_destination}) {
        if (m_host.isAutomatic) side->RecallMount();
        if (const std::string why = TakeUp(*side); !why.empty()) Fail(why);
    }
    Sync({});
    return true;
}

// --- Folders that come and go

// Gives why it cannot be mirrored.
std::string DiskMirror::TakeUp(DiskSide& side) {
    const std::string why = side.TakeUp(m_host.signIn);
    if (why.empty() && side.WasBlank()) {  // it gets everything again
        m_known.clear();
        m_hasMet = false;
    }
    return why;
}

void DiskMirror::Look(DiskSide& side, const DiskSide& other, const char* otherName) {
    if (side.IsThere()) return;
    Lose(side, other);
    if (!TakeUp(side).empty()) return;
    m_retryDue = 0;
    const std::string state = other.IsAway() ? Format("Mirror execution pending recovery of %s.", otherName)
                                             : std::string("Mirror execution is resumed.");
    LogNamed(LogKind::State,
             Format("Disk notification has been recovered with\n%s   %s", side.Folder().c_str(), state.c_str()));
}

void DiskMirror::Lose(DiskSide& side, const DiskSide& other) {
    m_isBehind = true;
    if (side.IsAway()) return;
    side.Lose();
    TellLost(side, other);
}

void DiskMirror::TellLost(const DiskSide& side, const DiskSide& other) {
    LogNamed(LogKind::Failure,
             Format("Disk notification has been terminated with\n%s   %s", side.Folder().c_str(),
                    other.IsAway() ? "Mirror execution remains suspended." : "Mirror execution has been suspended."));
}

// --- Following changes

void DiskMirror::Follow() {
    m_isFollowing = true;
    if (IsStopped()) return;
    if (m_source.IsAway()) TellLost(m_source, m_destination);
    if (m_destination.IsAway()) TellLost(m_destination, m_source);
    for (int64_t lookDue = 0;;) {
        const int event = platform::WaitAny({&m_stop, &m_source.Changed(), &m_destination.Changed()},
                                            m_unsettled.empty() ? kLookAgain : kBurst);
        if (event == 0 || (event != platform::kTimeout && m_stop.Wait(kBurst))) return;
        if (platform::Ticks() >= lookDue) {
            Look(m_source, m_destination, "destination");
            Look(m_destination, m_source, "source");
            SyncUntold();
            lookDue = platform::Ticks() + kLookAgain * kTicksPerSecond / 1'000;
        }
        // What others change in the destination of a one-way mirror is put right with the next change of the source.
        const bool isForward = Take(m_source, m_destination), isBackward = Take(m_destination, m_source);
        if (!isForward && !(isBackward && m_isBidirectional) && m_unsettled.empty()) continue;
        Names names = std::exchange(m_changes, {});
        names.merge(std::exchange(m_unsettled, {}));
        Sync(names);
    }
}

// Whether anything has changed, which is noted then.
bool DiskMirror::Take(DiskSide& side, const DiskSide& other) {
    if (!side.Changed().IsSet()) return false;
    const DiskSide::Changes changes = side.TakeChanges();
    m_changes.insert(changes.names.begin(), changes.names.end());
    if (changes.isAll) m_isBehind = true;
    for (const std::string& name : changes.foreign) TellForeign(side, name);
    if (!side.IsAway() && !side.IsThere()) Lose(side, other);
    return changes.isAll || !changes.names.empty();
}

// What nobody tells: what other computers write into a share, what was missed while one was away, what they lost with
// their power while nobody asked for them, and when that could be copied which was refused before.
void DiskMirror::SyncUntold() {
    for (const DiskSide* side : {&m_source, &m_destination})
        if (const auto folder = platform::NativePath(side->Folder())) platform::MakeRoom(*folder);
    Names kept;
    for (; !m_fresh.empty() && m_fresh.front().first <= platform::Ticks(); m_fresh.pop_front())
        kept.insert(std::move(m_fresh.front().second));
    std::erase_if(m_resting,
                  [&](const auto& one) { return one.second <= platform::Ticks() && (kept.insert(one.first), true); });
    if (!kept.empty()) Sync(kept);

    const int64_t begin = platform::Ticks();
    const bool isLook = begin >= m_sharesDue, isRetry = begin >= m_retryDue;
    const bool isForward = isLook && !m_source.TellsChanges();
    const bool isBackward = isLook && m_isBidirectional && !m_destination.TellsChanges();
    if (!isForward && !isBackward && !(isRetry && (m_isBehind || !m_again.empty()))) return;
    Sync(isRetry ? std::exchange(m_again, {}) : Names(), isForward, isBackward);
    const int64_t end = platform::Ticks();
    m_sharesDue = end + SharesPause(end - begin);
    if (!isRetry) return;
    m_pause = m_isBehind || !m_again.empty() ? std::clamp(2 * m_pause, kFirstPause, kLongestPause) : 0;
    m_retryDue = end + m_pause;
}

// Only names that are told count for a side that is not gone through as a whole.
void DiskMirror::Sync(const Names& names, bool isForwardWhole, bool isBackwardWhole) {
    if (m_source.IsAway() || m_destination.IsAway()) {
        m_isBehind = true;
        return;
    }
    for (const std::string& name : names) m_again.erase(name);
    if (std::exchange(m_isBehind, false) || m_source.WasBlank() || names.size() > kMostChanges) {
        isForwardWhole = isBackwardWhole = true;
        m_again.clear();
    }
    isForwardWhole ? SyncFolders(m_source, m_destination) : SyncChanges(m_source, m_destination, names);
    if (!m_isBidirectional) return;
    if (isForwardWhole && isBackwardWhole) m_destination.Watch();  // there is more to tell than anybody keeps
    isBackwardWhole ? SyncFolders(m_destination, m_source) : SyncChanges(m_destination, m_source, names);
}

// --- Copying and deleting

void DiskMirror::SyncFolders(DiskSide& from, DiskSide& to) {
    if (!from.IsThere() || !to.IsThere()) {
        m_isBehind = true;
        return;
    }
    Pass pass{.from = from, .to = to};
    ++m_passes;
    m_wholePass = &pass;
    SyncFolder(pass, "");
    m_wholePass = nullptr;
    End(pass);
    m_hasMet = true;
    if (!m_isBidirectional) return to.Watch();  // to be told nothing of what was just copied
    if (pass.isWhole && !IsStopped())
        std::erase_if(m_known, [this](const auto& one) { return one.second.pass != m_passes; });
}

void DiskMirror::SyncChanges(DiskSide& from, DiskSide& to, const Names& names) {
    if (names.empty()) return;
    if (!from.IsThere() || !to.IsThere()) {
        m_isBehind = true;
        return;
    }
    Pass pass{.from = from, .to = to, .hasChanged = true};
    for (const std::string& name : names) SyncChange(pass, name);
    std::error_code error;
    if (!pass.gone.empty() && from.IsShare())  // some servers miss every file of a share that is away
        std::filesystem::directory_iterator(platform::NativePath(from.Folder()).value_or(""), error);
    if (error) {
        pass.gone.clear();
        m_isBehind = true;
    }
    End(pass);
}

void DiskMirror::SyncChange(Pass& pass, const std::string& change) {
    // The folders on the way may be new or gone themselves.
    for (size_t end = 0; end != change.npos && !IsStopped();) {
        end = change.find('\\', end + 1);
        const std::string name = change.substr(0, end);
        std::optional<FileInfo> source, target;
        if (!GetInfo(pass.from, name, source) || !GetInfo(pass.to, name, target)) {
            m_again.insert(name);
            return;
        }
        if (end == change.npos || !source || !source->isFolder || !target || !target->isFolder) {
            if (!source && !target) Forget(name);
            return SyncEntry(pass, name, source ? &*source : nullptr, target ? &*target : nullptr);
        }
        if (!IsWalked(Join(pass.from.Folder(), name))) return;
    }
}

// A pass through everything may take minutes on a share; changes do not wait for it.
void DiskMirror::SyncMeanwhile() {
    const bool isTold = m_source.Changed().IsSet() || m_destination.Changed().IsSet();
    if (!m_hasMet || !isTold || m_isBehind) return;
    m_wholePass->copies.Finish();  // they may be about the same files
    const bool isForward = Take(m_source, m_destination), isBackward = Take(m_destination, m_source);
    if (!isForward && !(isBackward && m_isBidirectional)) return;
    const Names names = std::exchange(m_changes, {});
    SyncChanges(m_source, m_destination, names);
    if (m_isBidirectional) SyncChanges(m_destination, m_source, names);
}

// False when nobody can tell whether there is such an entry.
bool DiskMirror::GetInfo(const DiskSide& side, const std::string& name, std::optional<FileInfo>& info) const {
    FileInfo found;
    const platform::Error error = platform::GetInfo(Join(side.Folder(), name), found);
    if (error == 0) info = std::move(found);
    return error == 0 ||
           ((error == platform::kErrorFileNotFound || error == platform::kErrorPathNotFound) && side.IsThere());
}

bool DiskMirror::Read(Pass& pass, const DiskSide& side, const std::string& name, Entries& entries) {
    const std::string folder = name.empty() ? side.Folder() : Join(side.Folder(), name);
    std::vector<FileInfo> list;
    std::vector<std::string> foreign;
    const platform::Error error = platform::ReadFolder(folder, list, &foreign);
    for (FileInfo& entry : list) {
        std::string key = entry.name;
        entries.emplace(std::move(key), std::move(entry));
    }
    if (&side == &pass.from)
        for (const std::string& entry : foreign) TellForeign(side, Below(name, platform::FromUtf8(entry)));
    if (error == 0) return true;
    pass.isWhole = false;
    if (name.empty() || !side.IsThere())
        m_isBehind = true;
    else
        Refuse(name, error,
               Format("Error Reading Directory --\n%s  ( Error Code:%d )", folder.c_str(), static_cast<int>(error)));
    return false;
}

void DiskMirror::SyncFolder(Pass& pass, const std::string& name) {
    if (m_wholePass == &pass) SyncMeanwhile();
    Entries sources, targets;
    if (!Read(pass, pass.from, name, sources) || !Read(pass, pass.to, name, targets)) return;
    for (const auto& [entry, info] : sources) {
        if (IsStopped()) return;
        const auto target = targets.find(entry);
        SyncEntry(pass, Below(name, entry), &info, target == targets.end() ? nullptr : &target->second);
    }
    for (const auto& [entry, info] : targets)
        if (!sources.contains(entry)) SyncEntry(pass, Below(name, entry), nullptr, &info);
}

// Either may be missing.
void DiskMirror::SyncEntry(Pass& pass, const std::string& name, const FileInfo* source, const FileInfo* target) {
    if (!source && !target) return;
    const bool isFolder = source ? source->isFolder : target->isFolder;
    const std::string path = Join(source ? pass.from.Folder() : pass.to.Folder(), name);
    if (isFolder ? !m_definition.Has(MIRROR_RECURSIVE) || !IsWalked(path) : !IsMirrored(path)) return;
    See(name);
    if (!source) {
        if (m_definition.Has(MIRROR_DELETE)) pass.gone.push_back(name);
        return;
    }
    if (!isFolder) return CopyOne(pass, name, *source, target);
    if (target || MakeFolder(pass, name)) {
        Know(name, kNever);
        SyncFolder(pass, name);
    }
}

bool DiskMirror::MakeFolder(Pass& pass, const std::string& name) {
    if (!m_definition.Has(MIRROR_COPY)) return false;
    if (m_definition.Has(MIRROR_DELETE) && WasOnBothSides(name) && !HasNews(pass, name)) return false;
    const std::string to = Join(pass.to.Folder(), name);
    if (const platform::Error error = platform::MakeFolder(to); error && error != platform::kErrorAlreadyExists) {
        Refuse(name, error,
               Format("Error Creating New Directory --\n%s  ( Error Code:%d )", to.c_str(), static_cast<int>(error)));
        return false;
    }
    LogNamed(LogKind::FolderMade, Format("Creating New Directory --\n%s   created", to.c_str()));
    return true;
}

// Links may lead anywhere, and one of the two folders may lie in the other.
bool DiskMirror::IsWalked(const std::string& path) const {
    const std::string_view folder = platform::FileName(path);
    if (folder.starts_with('.') || folder == kFolderOfDisks) return false;
    std::error_code error;
    const auto native = platform::NativePath(path);
    return native && !std::filesystem::is_symlink(*native, error) &&
           native != platform::NativePath(m_source.Folder()) && native != platform::NativePath(m_destination.Folder());
}

// The logs of mirrors grow with each copy: they would be copied for ever.
bool DiskMirror::IsMirrored(const std::string& path) const {
    if (LogFile::IsLog(path)) return false;
    if (!m_extensions.empty() && m_extensions[0] == "*") return true;
    std::string_view extension = platform::ExtensionOf(path);
    if (!extension.empty()) extension.remove_prefix(1);
    return std::ranges::any_of(m_extensions,
                               [&](const std::string& one) { return platform::EqualNoCase(one, extension); });
}

bool DiskMirror::IsSourceNewer(const std::string& name, int64_t source, int64_t target) const {
    if (m_host.usesFatTolerance()) return source / kTicksPerSecond - target / kTicksPerSecond >= kFatSeconds;
    const bool isCoarse = target % kTicksPerSecond == 0 && source / kTicksPerSecond == target / kTicksPerSecond;
    if (!isCoarse) return source - target > kSameTime;
    const auto copied = m_copied.find(name);
    return copied != m_copied.end() && source - copied->second > kSameTime;
}

void DiskMirror::CopyOne(Pass& pass, const std::string& name, const FileInfo& source, const FileInfo* target) {
    const bool isNewer = target && IsSourceNewer(name, source.writeTime, target->writeTime);
    // Times move in steps of some milliseconds, within which a file may be copied and written on. And computers that
    // lose their power keep the times of files whose contents are gone: those of the other side count then.
    const bool isTorn =
        target && !m_host.usesFatTolerance() && target->writeTime - source.writeTime <= kSameTime &&
        (source.size > target->size || (source.size < target->size && pass.hasChanged && !m_isBidirectional));
    if (target && !isNewer && !isTorn) return Know(name, std::max(source.writeTime, target->writeTime));
    if (!m_definition.Has(MIRROR_COPY) || m_again.contains(name) || pass.isCut) return;
    if (!target && m_definition.Has(MIRROR_DELETE) && WasOnBothSides(name, source.writeTime)) return;
    if (m_isFollowing && IsBeingWritten(source.writeTime)) {
        m_unsettled.insert(name);
        return;
    }
    if (m_isFollowing && m_resting.contains(name)) return;
    if (!pass.begun.insert(name).second) return;  // with its folder, which has changed, too
    const std::string from = Join(pass.from.Folder(), name), to = Join(pass.to.Folder(), name);
    const auto done = [this, &pass, name, from, to, source = source,
                       old = target ? std::optional(*target) : std::nullopt](platform::Error error) {
        if (error == platform::kErrorOperationAborted) return;
        if (error == platform::kErrorIoIncomplete) return;  // it is being written: the next change brings it
        if (error && !(pass.from.IsThere() && pass.to.IsThere())) pass.isCut = m_isBehind = true;
        if (pass.isCut) return;
        if (error) return RefuseCopy(name, from, to, source, old, error);
        m_copied[name] = source.writeTime;
        m_fresh.emplace_back(platform::Ticks() + kTimeToKeep, name);
        if (const int64_t rest = RestAfter(source.size)) m_resting[name] = platform::Ticks() + rest;
        m_refused.erase(name);
        Know(name, source.writeTime);
        TellCopy(from, to, source, old);
    };
    if (target && target->isReadOnly) return done(platform::kErrorAccessDenied);
    // The folder is there, and the name new or spelled as before.
    const std::string folder(platform::FolderOf(to));
    if (folder != pass.folder) {
        pass.folder = folder;
        pass.native = platform::NativePath(folder).value_or("");
    }
    platform::MakeRoom(pass.native, source.size);
    pass.copies.Add(
        from, pass.native / platform::ToUtf8(target ? target->name : source.name),
        [this](size_t) { return !IsStopped(); }, done);
}

void DiskMirror::TellCopy(const std::string& from, const std::string& to, const FileInfo& source,
                          const std::optional<FileInfo>& old) {
    const std::string time = TimeText(source.writeTime);
    LogNamed(LogKind::Copied, old ? Format("Copying Newer File --\n%s   %s    replaced with\n%s   %s.", to.c_str(),
                                           TimeText(old->writeTime).c_str(), from.c_str(), time.c_str())
                                  : Format("Copying New File --\n%s    copied to\n%s     Date = %s.", from.c_str(),
                                           std::string(platform::FolderOf(to)).c_str(), time.c_str()));
}

void DiskMirror::RefuseCopy(const std::string& name, const std::string& from, const std::string& to,
                            const FileInfo& source, const std::optional<FileInfo>& old, platform::Error error) {
    Refuse(name, error,
           old ? Format("Error Copying Newer File --\nCould not replace %s   %s    with\n%s   %s.   ( %s )", to.c_str(),
                        TimeText(old->writeTime).c_str(), from.c_str(), TimeText(source.writeTime).c_str(),
                        ReasonText(error).c_str())
               : Format("Error Copying New File --\n%s    not copied to\n%s     ( Error Code:%d )", from.c_str(),
                        std::string(platform::FolderOf(to)).c_str(), static_cast<int>(error)));
}

void DiskMirror::End(Pass& pass) {
    pass.copies.Finish();
    if (pass.from.IsBlank()) return;
    for (const std::string& name : pass.gone) {
        std::optional<FileInfo> source, target;
        if (IsStopped()) return;
        if (!GetInfo(pass.from, name, source) || !GetInfo(pass.to, name, target)) {
            m_isBehind = true;
            return;
        }
        if (source || !target) continue;
        if (target->isFolder)
            RemoveTree(pass, name);
        else
            DeleteOne(pass, name, *target);
    }
}

void DiskMirror::RemoveTree(Pass& pass, const std::string& name) {
    if (IsNewThere(name)) return;
    See(name);
    const std::string folder = Join(pass.to.Folder(), name);
    std::vector<FileInfo> entries;
    if (platform::ReadFolder(folder, entries)) return;
    std::ranges::sort(entries, platform::LessNoCase(), &FileInfo::name);
    for (const FileInfo& entry : entries) {
        if (IsStopped()) return;
        if (!entry.isFolder)
            DeleteOne(pass, Below(name, entry.name), entry);
        else if (IsWalked(Join(folder, entry.name)))
            RemoveTree(pass, Below(name, entry.name));
    }
    if (IsStopped() || !pass.from.IsThere() || platform::RemoveFolder(folder)) return;
    Forget(name);
    LogNamed(LogKind::FolderDeleted, Format("Deleting Directory --\n%s   deleted", folder.c_str()));
}

void DiskMirror::DeleteOne(Pass& pass, const std::string& name, const FileInfo& file) {
    const std::string path = Join(pass.to.Folder(), name);
    if (!IsMirrored(path) || IsNewThere(name, file.writeTime)) return;
    See(name);
    if (file.isReadOnly && !m_definition.Has(MIRROR_DELETE_READONLY)) return;
    if (file.isReadOnly) std::ignore = platform::SetReadOnly(path, false);
    if (platform::File().Open(path, platform::Access::Read, platform::Share::None) ==
            platform::kErrorSharingViolation ||
        (platform::KeepInTrash(*platform::NativePath(path), platform::TrashOf::ItsDisk) && platform::Delete(path)))
        return Refuse(name, platform::kErrorAccessDenied,
                      Format("Error Deleting File --\n%s  ( Access Denied )", path.c_str()));
    Forget(name);
    LogNamed(LogKind::Deleted, Format("Deleting File --\n%s   deleted", path.c_str()));
}

// --- What is known of the entries

void DiskMirror::Know(const std::string& name, int64_t writeTime) {
    if (m_isBidirectional) m_known[name] = {writeTime, m_passes};
}

void DiskMirror::See(const std::string& name) {
    if (const auto known = m_known.find(name); known != m_known.end()) known->second.pass = m_passes;
}

bool DiskMirror::WasOnBothSides(const std::string& name, int64_t writeTime) const {
    const auto known = m_known.find(name);
    return known != m_known.end() && writeTime <= known->second.time;
}

// Because it was made there, or could not be copied: it was not deleted on the other side.
bool DiskMirror::IsNewThere(const std::string& name, int64_t writeTime) const {
    return m_isBidirectional && !WasOnBothSides(name, writeTime);
}

// Whether a folder that was deleted on the other side holds anything that has never been there.
bool DiskMirror::HasNews(Pass& pass, const std::string& folder) {
    Entries entries;
    bool hasNews = !Read(pass, pass.from, folder, entries);
    for (const auto& [entry, info] : entries) {
        const std::string name = Below(folder, entry), path = Join(pass.from.Folder(), name);
        if (info.isFolder ? !IsWalked(path) : !IsMirrored(path)) continue;
        See(name);
        const bool isNew = !WasOnBothSides(name, info.isFolder ? 0 : info.writeTime);
        if (isNew || (info.isFolder && HasNews(pass, name))) hasNews = true;
    }
    return hasNews;
}

void DiskMirror::Forget(const std::string& name) {
    m_copied.erase(name);
    m_known.erase(name);
    m_refused.erase(name);
}

// --- What cannot be done

// It is tried again, but a reason is told once.
void DiskMirror::Refuse(const std::string& name, platform::Error error, const std::string& text) {
    m_again.insert(name);
    if (std::exchange(m_refused[name], error) == error) return;
    m_pause = kFirstPause;
    m_retryDue = platform::Ticks() + m_pause;
    LogNamed(LogKind::Refused, text);
}

// Folders have no ending by which they could be told from files that nobody wants.
void DiskMirror::TellForeign(const DiskSide& side, const std::string& name) {
    const std::string path = Join(side.Folder(), name);
    if (!platform::ExtensionOf(path).empty() && !IsMirrored(path)) return;
    if (std::exchange(m_refused[name], platform::kErrorInvalidName) == platform::kErrorInvalidName) return;
    LogNamed(
        LogKind::Refused,
        Format("Error Copying New File --\n%s\nIts name has letters that signs do not know: \"?\" stands for them. "
               "Rename it.",
               path.c_str()));
}

}  // namespace mirror
