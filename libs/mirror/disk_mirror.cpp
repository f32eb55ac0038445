#include "libs/mirror/disk_mirror.h"

#include <algorithm>
#include <utility>

#include <sys/stat.h>

#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/path.h"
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

// From one look at a whole share to the next: a hundred times as long as it takes, for large ones ten times.
int64_t SharesPause(int64_t look) {
    return std::max(10 * look, std::min(60 * kTicksPerSecond, 100 * look));
}

constexpr int64_t kSameTime = kTicksPerSecond / 1'000;  // what some disks round off
constexpr int kFatSeconds = 4;
constexpr int64_t kSettled = kTicksPerSecond / 50;  // what was written longer ago has a time of its own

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

bool IsMount(const std::string& folder) {
    const auto native = platform::NativePath(folder);
    return native && platform::IsMountPoint(*native);
}

// Of a kind that lies on another computer, or may.
bool IsShare(const std::string& folder) {
    const auto native = platform::NativePath(folder);
    return native && platform::DiskKindOf(*native) != platform::DiskKind::Own;
}

std::string Below(const std::string& folder, const std::string& name) {
    return folder.empty() ? name : folder + "\\" + name;
}

}  // namespace

DiskMirror::DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host)
    : CLxMirrorWorker(definition, host),
      m_extensions(ToExtensions(definition.extensions)),
      m_source{.folder = definition.source},
      m_destination{.folder = definition.destination} {}

DiskMirror::~DiskMirror() {
    Stop();
    Wait();
}

bool DiskMirror::Prepare() {
    if (m_source.folder.empty()) return Fail("No Source Specified");
    if (m_destination.folder.empty()) return Fail("No Destination Specified");
    // Both are there before the first pass: a folder that is missing must not look like one whose files were deleted.
    if (!PrepareSide(m_source, "Source") || !PrepareSide(m_destination, "Destination")) return false;
    SyncFolders(m_source, m_destination);
    if (!m_definition.Has(MIRROR_BIDIRECTIONAL)) return true;
    Watch(m_destination);  // anew: there is more to tell of what was copied than anybody keeps
    SyncFolders(m_destination, m_source);
    return true;
}

bool DiskMirror::PrepareSide(Side& side, const char* name) {
    if (side.folder.starts_with("\\\\") && !Connect(side.folder, m_host.signIn))
        return Fail("Could not open network connection");
    std::vector<FileInfo> entries;
    if (const platform::Error error = platform::ReadFolder(side.folder, entries))
        return Fail(Format("Invalid %s  ( Error Code:%d )", name, static_cast<int>(error)));
    side.isMount = IsMount(side.folder);
    side.isShare = IsShare(side.folder);
    Watch(side);
    return true;
}

// --- Following changes

void DiskMirror::Watch(Side& side) {
    const auto native = platform::NativePath(side.folder);
    side.watch.emplace(native.value_or(std::filesystem::path()), m_definition.Has(MIRROR_RECURSIVE), true);
}

// Some shares seem to be there for ever, but cannot tell what lies in them while they are away.
bool DiskMirror::IsThere(const Side& side) const {
    const auto native = platform::NativePath(side.folder);
    struct stat status;
    if (!native || stat(native->c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) return false;
    if (side.isShare && stat((*native / "\u2192").c_str(), &status) != 0 && errno != ENOENT) return false;
    return IsMount(side.folder) == side.isMount;
}

void DiskMirror::Follow() {
    const bool isBidirectional = m_definition.Has(MIRROR_BIDIRECTIONAL);
    m_isFollowing = true;
    for (;;) {
        const bool isAgain = std::exchange(m_isUnsettled, false);
        const int event = platform::WaitAny({&m_stop, &m_source.watch->Changed(), &m_destination.watch->Changed()},
                                            isAgain ? kBurst : kLookAgain);
        if (event == 0) return;
        if (event == platform::kTimeout && !isAgain) {
            Look(m_source, m_destination, "destination");
            Look(m_destination, m_source, "source");
            SyncShares();
            continue;
        }
        if (event != platform::kTimeout && m_stop.Wait(kBurst)) return;
        // What others change in the destination of a one-way mirror is put right with the next change of the source.
        const bool isForward = Take(m_source, m_destination) || isAgain;
        const bool isChanged = Take(m_destination, m_source) || isAgain;
        const bool isBackward = isChanged && isBidirectional;
        if (!isForward && !isBackward) continue;
        m_changes.merge(std::exchange(m_again, {}));
        const bool isAll = m_isBehind || m_changes.size() > kMostChanges;
        if (isForward) isAll ? SyncFolders(m_source, m_destination) : SyncChanges(m_source, m_destination);
        if (isBackward) isAll ? SyncFolders(m_destination, m_source) : SyncChanges(m_destination, m_source);
        m_changes.clear();
    }
}

// Whether anything has changed, which is noted then.
bool DiskMirror::Take(Side& side, const Side& other) {
    if (!side.watch->Changed().IsSet()) return false;
    const auto changes = ChangesOf(side);
    side.watch->Arm();
    if (changes)
        m_changes.insert(changes->begin(), changes->end());
    else
        m_isBehind = true;
    if (!IsThere(side)) Lose(side, other);
    return true;
}

void DiskMirror::Lose(Side& side, const Side& other) {
    m_isBehind = true;
    if (side.isLost) return;
    side.isLost = true;
    LogNamed(LogKind::Failure,
             Format("Disk notification has been terminated with\n%s   %s", side.folder.c_str(),
                    other.isLost ? "Mirror execution remains suspended." : "Mirror execution has been suspended."));
}

void DiskMirror::Look(Side& side, const Side& other, const char* otherName) {
    if (!IsThere(side)) return Lose(side, other);
    if (!side.isLost) return;
    Watch(side);
    side.isLost = false;
    m_sharesDue = 0;
    const std::string state = other.isLost ? Format("Mirror execution pending recovery of %s.", otherName)
                                           : std::string("Mirror execution is resumed.");
    LogNamed(LogKind::State,
             Format("Disk notification has been recovered with\n%s   %s", side.folder.c_str(), state.c_str()));
}

// Below the side's folder; nothing when everything has to be looked at.
std::optional<std::vector<std::string>> DiskMirror::ChangesOf(const Side& side) const {
    const auto& changes = side.watch->Changes();
    const auto native = platform::NativePath(side.folder);
    if (!changes || !native) return std::nullopt;
    std::vector<std::string> names;
    for (const std::filesystem::path& change : *changes) {
        std::string name;
        for (const auto& part : change.lexically_relative(*native))
            name = Below(name, platform::FromUtf8(part.native()));
        // No stored path leads to files that are not finished, nor to any with such names.
        if (platform::ToUtf8(name).size() == change.native().size() - (*native / "").native().size())
            names.push_back(name);
    }
    return names;
}

// Nobody tells what other computers write into a share, nor what was missed while one was away.
void DiskMirror::SyncShares() {
    const bool isBidirectional = m_definition.Has(MIRROR_BIDIRECTIONAL);
    const int64_t begin = platform::Ticks();
    if (begin < m_sharesDue) return;
    m_isUnsettled = !m_again.empty();
    if (m_source.isShare || (m_isBehind && m_destination.isShare)) SyncFolders(m_source, m_destination);
    if (isBidirectional && (m_destination.isShare || (m_isBehind && m_source.isShare)))
        SyncFolders(m_destination, m_source);
    const int64_t end = platform::Ticks();
    m_sharesDue = end + SharesPause(end - begin);
}

// --- Copying and deleting

void DiskMirror::SyncFolders(Side& from, Side& to) {
    if (!IsThere(from) || !IsThere(to)) return;
    Pass pass{.from = from, .to = to};
    m_isBehind = false;
    m_wholePass = &pass;
    SyncFolder(pass, "");
    m_wholePass = nullptr;
    End(pass);
    if (!pass.isWhole) m_isBehind = true;
    if (!m_definition.Has(MIRROR_BIDIRECTIONAL)) return Watch(to);  // to be told nothing of what was just copied
    if (m_onBothSides && (!pass.isWhole || IsStopped())) pass.found.merge(*m_onBothSides);
    m_onBothSides = std::move(pass.found);
}

void DiskMirror::SyncChanges(Side& from, Side& to) {
    if (!IsThere(from) || !IsThere(to)) return;
    Pass pass{.from = from, .to = to, .hasChanged = true};
    for (const std::string& name : m_changes) SyncChange(pass, name);
    std::error_code error;
    if (!pass.gone.empty() && from.isShare)  // some servers miss every file of a share that is away
        std::filesystem::directory_iterator(platform::NativePath(from.folder).value_or(""), error);
    if (error) pass.gone.clear();
    End(pass);
    if (!pass.isWhole || error) {
        m_isBehind = true;
        m_sharesDue = 0;
    }
    if (!m_onBothSides) return;
    if (m_wholePass) m_wholePass->found.insert(pass.found.begin(), pass.found.end());
    pass.found.merge(*m_onBothSides);
    m_onBothSides = std::move(pass.found);
}

void DiskMirror::SyncChange(Pass& pass, const std::string& change) {
    // The folders on the way may be new or gone themselves.
    for (size_t end = 0; end != change.npos && !IsStopped();) {
        end = change.find('\\', end + 1);
        const std::string name = change.substr(0, end);
        std::optional<FileInfo> source, target;
        if (!GetInfo(pass.from, name, source) || !GetInfo(pass.to, name, target)) {
            pass.isWhole = false;
            return;
        }
        if (end == change.npos || !source || !source->isFolder || !target || !target->isFolder) {
            if (!source && !target) Forget(name);
            return SyncEntry(pass, name, source ? &*source : nullptr, target ? &*target : nullptr);
        }
        if (!IsWalked(Join(pass.from.folder, name))) return;
    }
}

// False when nobody can tell whether there is such an entry.
bool DiskMirror::GetInfo(const Side& side, const std::string& name, std::optional<FileInfo>& info) const {
    FileInfo found;
    const platform::Error error = platform::GetInfo(Join(side.folder, name), found);
    if (error == 0) info = std::move(found);
    return error == 0 ||
           ((error == platform::kErrorFileNotFound || error == platform::kErrorPathNotFound) && IsThere(side));
}

bool DiskMirror::Read(Pass& pass, const Side& side, const std::string& name, Entries& entries) {
    const std::string folder = name.empty() ? side.folder : Join(side.folder, name);
    std::vector<FileInfo> list;
    const platform::Error error = platform::ReadFolder(folder, list);
    for (FileInfo& entry : list) {
        std::string key = entry.name;
        entries.emplace(std::move(key), std::move(entry));
    }
    if (error == 0) return true;
    pass.isWhole = false;
    if (IsThere(side))
        LogNamed(LogKind::Refused,
                 Format("Error Reading Directory --\n%s  ( Error Code:%d )", folder.c_str(), static_cast<int>(error)));
    return false;
}

// A pass through everything may take minutes on a share; changes do not wait for it.
void DiskMirror::SyncMeanwhile() {
    const bool isTold = m_source.watch->Changed().IsSet() || m_destination.watch->Changed().IsSet();
    if (!m_isFollowing || !isTold || m_isBehind) return;
    m_wholePass->copies.Finish();  // they may be about the same files
    std::set<std::string> former = std::exchange(m_changes, {});
    const bool isForward = Take(m_source, m_destination), isChanged = Take(m_destination, m_source);
    if (isForward) SyncChanges(m_source, m_destination);
    if (isChanged && m_definition.Has(MIRROR_BIDIRECTIONAL)) SyncChanges(m_destination, m_source);
    m_changes.merge(former);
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
    const bool isFolder = source ? source->isFolder : target && target->isFolder;
    const std::string to = Join(pass.to.folder, name);
    if (isFolder && (!m_definition.Has(MIRROR_RECURSIVE) || !IsWalked(source ? Join(pass.from.folder, name) : to)))
        return;
    if (!source) {
        if (target && m_definition.Has(MIRROR_DELETE)) pass.gone.push_back(name);
        return;
    }
    if (!isFolder) {
        if (MatchesFilter(name)) CopyOne(pass, name, *source, target);
        return;
    }
    if (!target) {
        if (!m_definition.Has(MIRROR_COPY)) return;
        if (platform::MakeFolder(to) == 0)
            LogNamed(LogKind::FolderMade, Format("Creating New Directory --\n%s   created", to.c_str()));
    }
    SyncFolder(pass, name);
}

// Links may lead anywhere, and one of the two folders may lie in the other.
bool DiskMirror::IsWalked(const std::string& path) const {
    if (platform::FileName(path).starts_with('.')) return false;
    std::error_code error;
    const auto native = platform::NativePath(path);
    return native && !std::filesystem::is_symlink(*native, error) && native != platform::NativePath(m_source.folder) &&
           native != platform::NativePath(m_destination.folder);
}

bool DiskMirror::MatchesFilter(std::string_view file) const {
    if (!m_extensions.empty() && m_extensions[0] == "*") return true;
    std::string_view extension = platform::ExtensionOf(file);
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
    // Times move in steps of some milliseconds, within which a file may be copied and written on.
    const bool isTorn = pass.hasChanged && target && target->size != source.size && !m_host.usesFatTolerance() &&
                        std::abs(source.writeTime - target->writeTime) <= kSameTime;
    if (target && !isTorn && !IsSourceNewer(name, source.writeTime, target->writeTime)) {
        pass.found[name] = std::max(source.writeTime, target->writeTime);
        return;
    }
    if (!m_definition.Has(MIRROR_COPY)) return;
    if (!target && m_definition.Has(MIRROR_DELETE) && WasOnBothSides(name, source)) return;  // but not any more
    if (m_isFollowing && IsBeingWritten(source.writeTime)) {
        m_again.insert(name);
        m_isUnsettled = true;
        return;
    }
    if (!pass.begun.insert(name).second) return;  // with its folder, which has changed, too
    const std::string from = Join(pass.from.folder, name), to = Join(pass.to.folder, name);
    const auto done = [this, &pass, name, from, to, source = source,
                       old = target ? std::optional(*target) : std::nullopt](platform::Error error) {
        if (error == platform::kErrorOperationAborted) return;
        if (error == platform::kErrorIoIncomplete) return;  // it is being written: the next change brings it
        if (error == 0)
            pass.found[name] = m_copied[name] = source.writeTime;
        else
            m_again.insert(name);
        TellCopy(from, to, source, old, error);
    };
    if (target && target->isReadOnly) return done(platform::kErrorAccessDenied);
    // The folder is there, and the name new or spelled as before.
    const std::string folder(platform::FolderOf(to));
    if (folder != pass.folder) {
        pass.folder = folder;
        pass.native = platform::NativePath(folder).value_or("");
    }
    pass.copies.Add(
        from, pass.native / platform::ToUtf8(target ? target->name : source.name),
        [this](size_t) { return !IsStopped(); }, done);
}

void DiskMirror::TellCopy(const std::string& from, const std::string& to, const FileInfo& source,
                          const std::optional<FileInfo>& old, platform::Error error) {
    const std::string time = TimeText(source.writeTime), folder(platform::FolderOf(to));
    if (!old && error)
        return LogNamed(LogKind::Refused,
                        Format("Error Copying New File --\n%s    not copied to\n%s     ( Error Code:%d )", from.c_str(),
                               folder.c_str(), static_cast<int>(error)));
    if (!old)
        return LogNamed(LogKind::Copied, Format("Copying New File --\n%s    copied to\n%s     Date = %s.", from.c_str(),
                                                folder.c_str(), time.c_str()));
    const std::string oldTime = TimeText(old->writeTime);
    if (error)
        LogNamed(LogKind::Refused,
                 Format("Error Copying Newer File --\nCould not replace %s   %s    with\n%s   %s.   ( Access Denied )",
                        to.c_str(), oldTime.c_str(), from.c_str(), time.c_str()));
    else
        LogNamed(LogKind::Copied, Format("Copying Newer File --\n%s   %s    replaced with\n%s   %s.", to.c_str(),
                                         oldTime.c_str(), from.c_str(), time.c_str()));
}

void DiskMirror::End(Pass& pass) {
    pass.copies.Finish();
    for (const std::string& name : pass.gone) {
        std::optional<FileInfo> source, target;
        if (IsStopped() || !GetInfo(pass.from, name, source) || !GetInfo(pass.to, name, target)) return;
        if (source || !target) continue;
        const std::string path = Join(pass.to.folder, name);
        if (target->isFolder)
            RemoveTree(pass, name);
        else if (!DeleteOne(name, path, *target))
            LogNamed(LogKind::Refused, Format("Error Deleting File --\n%s  ( Access Denied )", path.c_str()));
    }
}

void DiskMirror::RemoveTree(Pass& pass, const std::string& name) {
    const std::string folder = Join(pass.to.folder, name);
    std::vector<FileInfo> entries;
    if (platform::ReadFolder(folder, entries)) return;
    std::ranges::sort(entries, platform::LessNoCase(), &FileInfo::name);
    for (const FileInfo& entry : entries) {
        if (IsStopped()) return;
        const std::string path = Join(folder, entry.name);
        if (!entry.isFolder)
            DeleteOne(Below(name, entry.name), path, entry);
        else if (IsWalked(path))
            RemoveTree(pass, Below(name, entry.name));
    }
    if (!IsStopped() && IsThere(pass.from) && platform::RemoveFolder(folder) == 0)
        LogNamed(LogKind::FolderDeleted, Format("Deleting Directory --\n%s   deleted", folder.c_str()));
}

// False when it should be gone and is not.
bool DiskMirror::DeleteOne(const std::string& name, const std::string& path, const FileInfo& file) {
    if (!MatchesFilter(file.name) || (file.isReadOnly && !m_definition.Has(MIRROR_DELETE_READONLY))) return true;
    // What was never on the other side, because it is new or could not be copied, was not deleted there; and what was
    // written since then is newer than that.
    if (m_onBothSides && !WasOnBothSides(name, file)) return true;
    if (file.isReadOnly) platform::SetReadOnly(path, false);
    if (m_host.deleteFile ? !m_host.deleteFile(path) : platform::Delete(path) != 0) return false;
    Forget(name);
    LogNamed(LogKind::Deleted, Format("Deleting File --\n%s   deleted", path.c_str()));
    return true;
}

bool DiskMirror::WasOnBothSides(const std::string& name, const FileInfo& file) const {
    if (!m_onBothSides) return false;
    const auto both = m_onBothSides->find(name);
    return both != m_onBothSides->end() && file.writeTime <= both->second;
}

void DiskMirror::Forget(const std::string& name) {
    m_copied.erase(name);
    if (m_onBothSides) m_onBothSides->erase(name);
}

}  // namespace mirror
