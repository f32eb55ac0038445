#include "libs/mirror/folder_sync.h"

#include <algorithm>
#include <unordered_set>

#include <sys/stat.h>

#include "libs/mirror/log_file.h"
#include "platform/base/file_time.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace mirror {

namespace fs = std::filesystem;

namespace {

using platform::Error;
using platform::FileInfo;
using platform::Format;
using platform::kTicksPerSecond;

constexpr size_t kMostChanges = 2'000;  // one by one; for more of them, everything is looked at

// From one copy of a file to the next: large ones that change all the time, as logs of plays do, would keep disks and
// network busy.
int64_t RestAfter(uint64_t size) {
    constexpr uint64_t kBytesASecond = 4'000'000, kLongestRest = 60;
    return static_cast<int64_t>(std::min(size / kBytesASecond, kLongestRest)) * kTicksPerSecond;
}

constexpr int64_t kSettled = kTicksPerSecond / 50;      // what was written longer ago has a time of its own
constexpr int64_t kCoarsestTime = 2 * kTicksPerSecond;  // of memory sticks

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

bool IsMissing(Error error) {
    return error == platform::kErrorFileNotFound || error == platform::kErrorPathNotFound;
}

std::string ReasonText(Error error) {
    return error == platform::kErrorAccessDenied ? "Access Denied" : Format("Error Code:%d", static_cast<int>(error));
}

std::string Below(const std::string& folder, const std::string& name) {
    return folder.empty() ? name : folder + "\\" + name;
}

Version VersionOf(const FileInfo& file) {
    return {file.writeTime, file.size};
}

// Nothing where there is no such file.
std::optional<Version> VersionAt(const fs::path& native) {
    struct stat status;
    if (stat(native.c_str(), &status) != 0) return std::nullopt;
    return Version{platform::FileTimeOf(status.st_mtim), static_cast<uint64_t>(status.st_size)};
}

bool HaveSameContents(const std::string& one, const std::string& other, const std::function<bool()>& goesOn) {
    platform::File files[2];
    if (files[0].Open(one, platform::Access::Read, platform::Share::ReadWrite) ||
        files[1].Open(other, platform::Access::Read, platform::Share::ReadWrite))
        return false;
    std::vector<char> pieces[2];
    for (auto& piece : pieces) piece.resize(1 << 18);
    for (size_t got[2]; goesOn();) {
        for (const int i : {0, 1})
            if (files[i].Read(pieces[i].data(), pieces[i].size(), got[i])) return false;
        if (got[0] != got[1] || !std::equal(pieces[0].begin(), pieces[0].begin() + got[0], pieces[1].begin()))
            return false;
        if (got[0] < pieces[0].size()) return true;
    }
    return false;
}

// Somebody works with it.
bool IsHeld(const std::string& path) {
    return platform::File().Open(path, platform::Access::Read, platform::Share::None) ==
           platform::kErrorSharingViolation;
}

}  // namespace

FolderSync::FolderSync(const CLxMirrorDef& definition, const MirrorHost& host)
    : CLxMirrorWorker(definition, host),
      m_isBidirectional(definition.Has(MIRROR_BIDIRECTIONAL)),
      m_sides{DiskSide(definition.source, "Source", definition.Has(MIRROR_RECURSIVE)),
              DiskSide(definition.destination, "Destination", definition.Has(MIRROR_RECURSIVE))},
      m_extensions(ToExtensions(definition.extensions)) {}

void FolderSync::Sync(const Names& names, bool isWhole) {
    if (!m_sides[kSource].IsThere() || !m_sides[kDestination].IsThere()) {
        m_isBehind = true;
        return;
    }
    for (const std::string& name : names) m_again.erase(name);
    const bool isFirst = m_sides[kSource].WasBlank() && !m_sides[kSource].IsBlank();
    if (std::exchange(m_isBehind, false) || isFirst || names.size() > kMostChanges) {
        isWhole = true;
        m_again.clear();
    }
    m_memory.Begin();
    isWhole ? SyncAll() : SyncNames(names);
}

void FolderSync::SyncAll() {
    Pass pass;
    Found folders;
    if (!Find("", folders) || !folders.infos[kSource] || !folders.infos[kDestination]) {
        m_isBehind = true;
        return;
    }
    m_memory.Confirm("", folders.ToPair());
    m_wholePass = &pass;
    SyncFolder(pass, "", {true, true});
    m_wholePass = nullptr;
    End(pass);
    m_allSeen = platform::Ticks();
    if (!m_isBidirectional) m_sides[kDestination].Watch();  // to be told nothing of what was just copied
}

void FolderSync::SyncNames(const Names& names) {
    if (names.empty()) return;
    Pass pass;
    for (const std::string& name : names) SyncName(pass, name);
    End(pass);
}

void FolderSync::SyncName(Pass& pass, const std::string& change) {
    // The folders on the way may be new or gone themselves.
    for (size_t end = 0; end != change.npos && !IsStopped();) {
        end = change.find('\\', end + 1);
        const std::string name = change.substr(0, end);
        Found found;
        if (!Find(name, found)) {
            m_again.insert(name);
            return;
        }
        if (HasTwin(pass, kSource, name) || HasTwin(pass, kDestination, name)) return TellTwin(name);
        const Pair entry = found.ToPair();
        const bool isOnTheWay = end != change.npos &&
                                std::ranges::all_of(entry, [](const FileInfo* info) { return info && info->isFolder; });
        if (!isOnTheWay) return SyncEntry(pass, name, entry);
        if (IsOut(name) || !IsWalked(name, entry)) return;
    }
}

// A pass through everything may take minutes on a share; changes do not wait for it.
void FolderSync::SyncMeanwhile() {
    const bool isTold = m_sides[kSource].HasChanged() || m_sides[kDestination].HasChanged();
    if (!m_allSeen || !isTold || m_isBehind) return;
    m_wholePass->copies.Finish();  // they may be about the same files
    if (TakeChanges()) SyncNames(std::exchange(m_changes, {}));
}

Pair FolderSync::Found::ToPair() const {
    return {infos[kSource] ? &*infos[kSource] : nullptr, infos[kDestination] ? &*infos[kDestination] : nullptr};
}

// False when nobody can tell whether there is such an entry.
bool FolderSync::Find(const std::string& name, Found& found) {
    for (const Side side : kSides) {
        FileInfo info;
        const Error error = platform::GetInfo(m_sides[side].Path(name), info);
        if (error && (!IsMissing(error) || !m_sides[side].IsThere())) return false;
        if (error == 0) found.infos[side] = std::move(info);
    }
    return true;
}

bool FolderSync::Read(Side side, const std::string& name, std::vector<FileInfo>& entries) {
    const std::string folder = m_sides[side].Path(name);
    std::vector<std::string> foreign;
    const Error error = platform::ReadFolder(folder, entries, &foreign);
    if (side == kSource || m_isBidirectional)
        for (const std::string& entry : foreign) TellForeign(side, Below(name, platform::FromUtf8(entry)));
    if (error == 0) return true;
    if (name.empty() || !m_sides[side].IsThere())
        m_isBehind = true;
    else
        Refuse(name, error,
               Format("Error Reading Directory --\n%s  ( Error Code:%d )", folder.c_str(), static_cast<int>(error)));
    return false;
}

void FolderSync::SyncFolder(Pass& pass, const std::string& name, const std::array<bool, 2>& exists) {
    if (m_wholePass == &pass) SyncMeanwhile();
    std::array<std::vector<FileInfo>, 2> lists;
    std::map<std::string, Pair, platform::LessNoCase> entries;
    Names twins;
    for (const Side side : kSides) {
        if (exists[side] && !Read(side, name, lists[side])) return;
        for (const FileInfo& info : lists[side]) {
            const FileInfo*& place = entries[info.name][side];
            if (place) twins.insert(info.name);
            place = &info;
        }
    }
    m_memory.ForgetOthers(name, [&](std::string_view entry) { return entries.contains(entry); });
    for (const auto& [entry, infos] : entries) {
        if (IsStopped()) return;
        if (twins.contains(entry))
            TellTwin(Below(name, entry));
        else
            SyncEntry(pass, Below(name, entry), infos);
    }
}

void FolderSync::SyncEntry(Pass& pass, const std::string& name, const Pair& entry) {
    const Side side = entry[kSource] ? kSource : kDestination;
    if (!entry[side]) return m_memory.Forget(name);
    if (IsOut(name)) return;
    const FileInfo* other = entry[Other(side)];
    if (other && other->isFolder != entry[side]->isFolder) return SyncKinds(pass, name, entry);
    if (!entry[side]->isFolder) {
        if (IsMirrored(m_sides[side].Path(name))) SyncFile(pass, name, entry);
    } else if (m_definition.Has(MIRROR_RECURSIVE) && IsWalked(name, entry)) {
        SyncSubfolder(pass, name, entry);
    }
}

void FolderSync::SyncSubfolder(Pass& pass, const std::string& name, const Pair& entry) {
    std::array<bool, 2> exists = {entry[kSource] != nullptr, entry[kDestination] != nullptr};
    const Side side = entry[kSource] ? kSource : kDestination;
    const bool isOnBoth = entry[Other(side)];
    const Verdict verdict = isOnBoth ? Verdict::Rest : Decide(name, entry);
    if (isOnBoth) {
        m_memory.Confirm(name, entry);
    } else if (verdict == Verdict::TakeSource || verdict == Verdict::TakeDestination) {
        if (!m_definition.Has(MIRROR_COPY) || !MakeFolder(Other(side), name)) return;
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
            if (entry[kSource] && entry[kDestination]) m_memory.Confirm(name, entry);
            return;
        case Verdict::TakeSource:
            return Copy(pass, name, entry, kSource, false);
        case Verdict::TakeDestination:
            return Copy(pass, name, entry, kDestination, false);
        case Verdict::TakeLater: {
            const auto order =
                CompareVersions(VersionOf(*entry[kSource]), VersionOf(*entry[kDestination]), m_host.usesFatTolerance());
            if (order == 0) return m_memory.Remember(name, entry);
            const bool takesSource =
                order > 0 || (!m_isBidirectional &&
                              platform::IsFromWrongClock(entry[kDestination]->writeTime, entry[kSource]->writeTime));
            if (takesSource || m_isBidirectional) Copy(pass, name, entry, takesSource ? kSource : kDestination, true);
            return;
        }
        case Verdict::DeleteSource:
            return static_cast<void>(pass.gone.emplace_back(name, kSource));
        case Verdict::DeleteDestination:
        case Verdict::PutAwayDestination:
            return static_cast<void>(pass.gone.emplace_back(name, kDestination));
    }
}

Verdict FolderSync::Decide(const std::string& name, const Pair& entry) {
    const State source = m_memory.StateOf(kSource, name, entry[kSource]);
    const State destination = m_memory.StateOf(kDestination, name, entry[kDestination]);
    const Verdict verdict = m_isBidirectional ? DecideBothWays(source, destination) : DecideOneWay(source, destination);
    if (m_definition.Has(MIRROR_DELETE)) return verdict;
    if (verdict == Verdict::DeleteSource) return Verdict::TakeSource;
    if (verdict == Verdict::DeleteDestination && m_isBidirectional) return Verdict::TakeDestination;
    return verdict == Verdict::DeleteDestination || verdict == Verdict::PutAwayDestination ? Verdict::Rest : verdict;
}

// A file on one side, and a folder on the other. What one side has put in the place of what both had goes to the other
// one, too, as soon as its place is free there.
void FolderSync::SyncKinds(Pass& pass, const std::string& name, const Pair& entry) {
    const Side former = entry[kSource]->isFolder == m_memory.WasFolder(name) ? kSource : kDestination;
    const Side changed = Other(former);
    if (!m_definition.Has(MIRROR_DELETE) || m_memory.StateOf(changed, name, entry[changed]) != State::Changed ||
        !IsUntouched(former, name, *entry[former]))
        return static_cast<void>(
            TellOnce(name, platform::kErrorAlreadyExists,
                     Format("Error Copying Newer File --\n%s\nis a file on one side, and a folder on the other. "
                            "Rename one of them.",
                            m_sides[kSource].Path(name).c_str())));
    const Side loser = m_isBidirectional ? former : kDestination;
    Pair old = {};
    old[loser] = entry[loser];
    SyncEntry(pass, name, old);
}

bool FolderSync::IsUntouched(Side side, const std::string& name, const FileInfo& info) {
    if (m_memory.StateOf(side, name, &info) != State::Same) return false;
    std::vector<FileInfo> entries;
    return !info.isFolder || (Read(side, name, entries) && std::ranges::all_of(entries, [&](const FileInfo& entry) {
                                  return IsUntouched(side, Below(name, entry.name), entry);
                              }));
}

// Links may lead anywhere, and one of the two folders may lie in the other.
bool FolderSync::IsWalked(const std::string& name, const Pair& entry) {
    const std::string_view last = platform::FileName(name);
    if (last.starts_with('.') || last == kFolderOfDisks) return false;
    for (const Side side : kSides) {
        if (!entry[side]) continue;
        const std::string path = m_sides[side].Path(name);
        const auto native = platform::NativePath(path);
        std::error_code error;
        if (!native || native == platform::NativePath(m_sides[kSource].Folder()) ||
            native == platform::NativePath(m_sides[kDestination].Folder()))
            return false;
        if (!fs::is_symlink(*native, error)) continue;
        TellOnce(name, platform::kErrorInvalidName,
                 Format("Error Reading Directory --\n%s\nis a link to another folder, which is not mirrored. Add a "
                        "mirror for that folder.",
                        path.c_str()));
        return false;
    }
    return true;
}

// The logs of mirrors grow with each copy: they would be copied for ever.
bool FolderSync::IsMirrored(const std::string& path) const {
    if (LogFile::IsLog(path)) return false;
    if (!m_extensions.empty() && m_extensions[0] == "*") return true;
    std::string_view extension = platform::ExtensionOf(path);
    if (!extension.empty()) extension.remove_prefix(1);
    return std::ranges::any_of(m_extensions,
                               [&](const std::string& one) { return platform::EqualNoCase(one, extension); });
}

// Whether it belongs on a disk that is not there, on either side.
bool FolderSync::IsOut(const std::string& name) {
    for (DiskSide& side : m_sides) {
        if (!side.IsOut(name)) continue;
        if (!side.IsOut(""))
            TellOnce(
                name, platform::kErrorNotReady,
                Format("Error Reading Directory --\n%s   Its disk or share is not mounted.", side.Path(name).c_str()));
        return true;
    }
    return false;
}

// Whether its folder has the name twice, but for capitals. Shares find it by a pass through everything.
bool FolderSync::HasTwin(Pass& pass, Side side, const std::string& name) {
    if (m_sides[side].IsShare()) return false;
    const std::string path = m_sides[side].Path(name);
    const auto [twins, isNew] = pass.twins.try_emplace(std::string(platform::FolderOf(path)));
    if (const auto folder = platform::NativePath(twins->first); isNew && folder) {
        std::unordered_set<std::string> names;
        std::error_code error;
        for (fs::directory_iterator entry(*folder, error), end; !error && entry != end; entry.increment(error))
            if (std::string one = platform::Upper(platform::FromUtf8(entry->path().filename().native()));
                !names.insert(one).second)
                twins->second.insert(std::move(one));
    }
    return twins->second.contains(platform::FileName(path));
}

// --- Copying and deleting

// With those that it lies in.
bool FolderSync::MakeFolder(Side side, const std::string& name) {
    const std::string path = m_sides[side].Path(name);
    if (IsOut(name)) return false;
    Error error = platform::MakeFolder(path);
    if (error == platform::kErrorAlreadyExists) return true;
    if (error == platform::kErrorPathNotFound && name.find('\\') != name.npos) {
        if (!MakeFolder(side, std::string(platform::FolderOf(name)))) return false;
        error = platform::MakeFolder(path);
    }
    if (error) {
        Refuse(name, error,
               Format("Error Creating New Directory --\n%s  ( Error Code:%d )", path.c_str(), static_cast<int>(error)));
        return false;
    }
    FileInfo made;
    made.isFolder = true;
    m_memory.Remember(name, {&made, &made});
    LogNamed(LogKind::FolderMade, Format("Creating New Directory --\n%s   created", path.c_str()));
    return true;
}

// Where it is doubtful that the other one is older, that is kept in the trash; shares may err as well.
void FolderSync::Copy(Pass& pass, const std::string& name, const Pair& entry, Side from, bool isDoubtful) {
    const Side to = Other(from);
    if (!m_definition.Has(MIRROR_COPY) || m_again.contains(name) || pass.isCut) return;
    if (m_isFollowing && IsBeingWritten(entry[from]->writeTime)) {
        m_unsettled.insert(name);
        return;
    }
    if (m_isFollowing && m_resting.contains(name)) return;
    if (!pass.begun.insert(name).second) return;  // with its folder, which has changed, too

    const auto job = std::make_shared<CopyJob>();
    *job = {.name = name, .from = m_sides[from].Path(name), .to = m_sides[to].Path(name), .fromSide = from};
    job->file = *entry[from];
    if (entry[to]) job->old = *entry[to];
    if (job->old && job->old->isReadOnly) return RefuseCopy(*job, platform::kErrorAccessDenied);
    if (const std::string folder(platform::FolderOf(job->to)); folder != pass.folder) {
        if (name.find('\\') != name.npos && !MakeFolder(to, std::string(platform::FolderOf(name)))) return;
        pass.folder = folder;
        pass.native = platform::NativePath(folder).value_or("");
    }
    job->target = pass.native / platform::ToUtf8(job->old ? job->old->name : job->file.name);

    const auto goesOn = [this] { return !IsStopped(); };
    job->keepsOld = job->old && (isDoubtful || m_sides[from].IsShare());
    if (job->keepsOld && job->old->size == job->file.size && HaveSameContents(job->from, job->to, goesOn)) {
        if (platform::SetWriteTime(job->to, job->file.writeTime) == 0) return Copied(*job);
        job->keepsOld = false;
    }
    const auto replace = [this, job](const std::function<Error()>& put) {
        const Error error = ClearPlace(*job);
        return error ? error : put();
    };
    const auto done = [this, &pass, job](Error error) {
        if (error == platform::kErrorOperationAborted) return;
        if (error == platform::kErrorIoIncomplete) return;  // it is being written: the next change brings it
        if (error && !(m_sides[kSource].IsThere() && m_sides[kDestination].IsThere())) pass.isCut = m_isBehind = true;
        if (pass.isCut) return;
        error ? RefuseCopy(*job, error) : Copied(*job);
    };
    if (!m_sides[to].IsShare()) platform::MakeRoom(pass.native, job->file.size);
    pass.copies.Add(
        job->from, job->target, [goesOn](size_t) { return goesOn(); }, replace, done);
}

// Just before a copy takes its place: somebody may have saved another one there since it was begun.
Error FolderSync::ClearPlace(const CopyJob& job) {
    if (m_sides[Other(job.fromSide)].IsOut(job.name)) return platform::kErrorNotReady;
    if (VersionAt(job.target) != (job.old ? std::optional(VersionOf(*job.old)) : std::nullopt)) {
        m_unsettled.insert(job.name);
        return platform::kErrorOperationAborted;
    }
    if (!job.keepsOld) return 0;
    if (IsHeld(job.to)) return platform::kErrorSharingViolation;
    m_memory.Forget(job.name);  // nobody deletes it, should the copy fail now
    if (!PutAway(job.to, platform::TrashOf::AnyDisk)) return 0;
    Refuse(job.name, platform::kErrorDiskFull,
           Format("Error Copying Newer File --\n%s   %s\nstays as it is: no trash takes it.", job.to.c_str(),
                  TimeText(job.old->writeTime).c_str()));
    return platform::kErrorOperationAborted;
}

Error FolderSync::PutAway(const std::string& path, platform::TrashOf disk) const {
    const auto native = platform::NativePath(path);
    return native ? platform::KeepInTrash(*native, disk, [this](size_t) { return !IsStopped(); })
                  : platform::kErrorPathNotFound;
}

void FolderSync::Copied(const CopyJob& job) {
    // As it was copied: disks round its time, and somebody may have saved another one since.
    FileInfo copy = job.file;
    if (const auto made = VersionAt(job.target);
        made && made->size == copy.size && std::abs(made->time - copy.writeTime) < kCoarsestTime)
        copy.writeTime = made->time;
    m_memory.Remember(job.name, job.fromSide == kSource ? Pair{&job.file, &copy} : Pair{&copy, &job.file});
    m_fresh.emplace_back(platform::Ticks() + kTimeToKeep, job.name);
    if (const int64_t rest = RestAfter(job.file.size)) m_resting[job.name] = platform::Ticks() + rest;
    m_refused.erase(job.name);

    const std::string time = TimeText(job.file.writeTime);
    LogNamed(LogKind::Copied, job.old
                                  ? Format("Copying Newer File --\n%s   %s    replaced with\n%s   %s.", job.to.c_str(),
                                           TimeText(job.old->writeTime).c_str(), job.from.c_str(), time.c_str())
                                  : Format("Copying New File --\n%s    copied to\n%s     Date = %s.", job.from.c_str(),
                                           std::string(platform::FolderOf(job.to)).c_str(), time.c_str()));
}

void FolderSync::RefuseCopy(const CopyJob& job, Error error) {
    Refuse(job.name, error,
           job.old
               ? Format("Error Copying Newer File --\nCould not replace %s   %s    with\n%s   %s.   ( %s )",
                        job.to.c_str(), TimeText(job.old->writeTime).c_str(), job.from.c_str(),
                        TimeText(job.file.writeTime).c_str(), ReasonText(error).c_str())
               : Format("Error Copying New File --\n%s    not copied to\n%s     ( Error Code:%d )", job.from.c_str(),
                        std::string(platform::FolderOf(job.to)).c_str(), static_cast<int>(error)));
}

void FolderSync::End(Pass& pass) {
    pass.copies.Finish();
    if (pass.gone.empty() || (!m_isBidirectional && m_sides[kSource].IsBlank())) return;
    if (!m_sides[kSource].CanTell() || !m_sides[kDestination].CanTell()) {
        m_isBehind = true;
        return;
    }
    for (const auto& [name, side] : pass.gone) {
        if (IsStopped()) return;
        Found found;
        if (!Find(name, found)) {
            m_isBehind = true;
            return;
        }
        DeleteOne(name, side, found);
    }
}

// Unless the other side has it again, or somebody has changed it meanwhile.
void FolderSync::DeleteOne(const std::string& name, Side side, const Found& found) {
    const std::optional<FileInfo>&file = found.infos[side], &other = found.infos[Other(side)];
    if (!file || (other && other->isFolder == file->isFolder)) return;
    Pair entry = {};
    entry[side] = &*file;
    const Verdict verdict = Decide(name, entry);
    if (verdict != (side == kSource ? Verdict::DeleteSource : Verdict::DeleteDestination) &&
        verdict != Verdict::PutAwayDestination)
        return;

    const std::string path = m_sides[side].Path(name);
    if (file->isFolder) {
        if (platform::RemoveFolder(path)) return;
        LogNamed(LogKind::FolderDeleted, Format("Deleting Directory --\n%s   deleted", path.c_str()));
    } else {
        if (file->isReadOnly && !m_definition.Has(MIRROR_DELETE_READONLY)) return;
        const bool isDoubtful = verdict == Verdict::PutAwayDestination || m_sides[Other(side)].IsShare();
        Error error = platform::kErrorSharingViolation;
        if (!IsHeld(path)) error = PutAway(path, isDoubtful ? platform::TrashOf::AnyDisk : platform::TrashOf::ItsDisk);
        if (error && !isDoubtful) {
            if (file->isReadOnly) std::ignore = platform::SetReadOnly(path, false);
            error = platform::Delete(path);
        }
        if (error) return Refuse(name, error, Format("Error Deleting File --\n%s  ( Access Denied )", path.c_str()));
        LogNamed(LogKind::Deleted, Format("Deleting File --\n%s   deleted", path.c_str()));
    }
    m_memory.Forget(name);
    m_refused.erase(name);
    if (other) m_unsettled.insert(name);  // a file in the place of a folder, or the reverse
}

// --- What cannot be done

// It is tried again, but a reason is told once.
void FolderSync::Refuse(const std::string& name, Error error, const std::string& text) {
    m_again.insert(name);
    if (!TellOnce(name, error, text)) return;
    m_pause = kFirstPause;
    m_retryDue = platform::Ticks() + m_pause;
}

bool FolderSync::TellOnce(const std::string& name, Error error, const std::string& text) {
    if (std::exchange(m_refused[name], error) == error) return false;
    LogNamed(LogKind::Refused, text);
    return true;
}

void FolderSync::TellTwin(const std::string& name) {
    TellOnce(name, platform::kErrorFileExists,
             Format("Error Copying New File --\n%s\nThere are two of this name, but for capitals. Rename one of them.",
                    m_sides[kSource].Path(name).c_str()));
}

// Folders have no ending by which they could be told from files that nobody wants.
void FolderSync::TellForeign(Side side, const std::string& name) {
    const std::string path = m_sides[side].Path(name);
    if (!platform::ExtensionOf(path).empty() && !IsMirrored(path)) return;
    TellOnce(name, platform::kErrorInvalidName,
             Format("Error Copying New File --\n%s\nIts name has letters that signs do not know: \"?\" stands for "
                    "them. Rename it.",
                    path.c_str()));
}

}  // namespace mirror
