#include "libs/mirror/disk_mirror.h"

#include <algorithm>

#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

using platform::FileInfo;
using platform::Format;
using platform::Join;
using platform::kTicksPerSecond;

constexpr int kLookAgain = 5'000;  // milliseconds until lost folders are looked for
constexpr int kBurst = 100;        // milliseconds, in which further changes come that belong to the first
constexpr int64_t kSharesPause = 60 * kTicksPerSecond;
constexpr int kFatSeconds = 4;

std::vector<std::string> ToExtensions(std::string_view text) {
    const auto pieces = platform::Split(text, ";, ");
    return {pieces.begin(), pieces.end()};
}

std::string TimeText(int64_t fileTime) {
    const std::tm time = platform::LocalTimeOf(fileTime);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%y %H:%M:%S", &time)};
}

bool IsMountPoint(const std::string& folder) {
    struct stat here, above;
    const auto native = platform::NativePath(folder);
    return native && stat(native->c_str(), &here) == 0 && stat((*native / "..").c_str(), &above) == 0 &&
           here.st_dev != above.st_dev;
}

bool IsReadable(const std::string& folder) {
    const auto native = platform::NativePath(folder);
    return native && access(native->c_str(), R_OK | X_OK) == 0;
}

// "\\server\share", or empty for a drive.
std::string ShareOf(const std::string& path) {
    if (!path.starts_with("\\\\")) return {};
    const size_t server = path.find('\\', 2);
    return server == path.npos ? path : path.substr(0, path.find('\\', server + 1));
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
    SyncFolders({m_source, m_destination});
    if (m_definition.Has(MIRROR_BIDIRECTIONAL)) SyncFolders({m_destination, m_source});
    return true;
}

bool DiskMirror::PrepareSide(Side& side, const char* name) {
    const std::string share = ShareOf(side.folder);
    if (!share.empty() && !platform::Exists(share)) return Fail("Could not open network connection");
    FileInfo info;
    platform::Error error = platform::GetInfo(side.folder, info);
    if (error == 0 && !info.isFolder) error = platform::kErrorPathNotFound;
    if (error) return Fail(Format("Invalid %s  ( Error Code:%d )", name, static_cast<int>(error)));
    side.isMount = IsMountPoint(side.folder);
    Watch(side);
    return true;
}

// --- Following changes

void DiskMirror::Watch(Side& side) {
    const auto native = platform::NativePath(side.folder);
    side.watch.emplace(native.value_or(std::filesystem::path()), m_definition.Has(MIRROR_RECURSIVE), true);
}

bool DiskMirror::IsThere(const Side& side) const {
    return platform::Exists(side.folder) && IsMountPoint(side.folder) == side.isMount;
}

void DiskMirror::Follow() {
    const bool isBidirectional = m_definition.Has(MIRROR_BIDIRECTIONAL);
    for (;;) {
        const int event =
            platform::WaitAny({&m_stop, &m_source.watch->Changed(), &m_destination.watch->Changed()}, kLookAgain);
        if (event == 0) return;
        if (event == platform::kTimeout) {
            Look(m_source, m_destination, "destination");
            Look(m_destination, m_source, "source");
            SyncShares();
            continue;
        }
        if (m_stop.Wait(kBurst)) return;
        Side& changed = event == 1 ? m_source : m_destination;
        Side& other = event == 1 ? m_destination : m_source;
        changed.watch->Arm();
        if (!IsThere(changed))
            Lose(changed, other);
        else if (event == 1 || isBidirectional)
            SyncFolders({changed, other});
    }
}

void DiskMirror::Lose(Side& side, const Side& other) {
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
    const std::string state = other.isLost ? Format("Mirror execution pending recovery of %s.", otherName)
                                           : std::string("Mirror execution is resumed.");
    LogNamed(LogKind::State,
             Format("Disk notification has been recovered with\n%s   %s", side.folder.c_str(), state.c_str()));
}

// --- Copying and deleting

void DiskMirror::SyncFolders(Pass pass) {
    if (!IsThere(pass.from) || !IsThere(pass.to)) return;
    if (m_definition.Has(MIRROR_COPY)) CopyTree(pass.from.folder, pass.to.folder);
    if (!m_definition.Has(MIRROR_DELETE)) return;
    DeleteTree(pass.from.folder, pass.to.folder, pass);
    if (m_definition.Has(MIRROR_BIDIRECTIONAL)) m_onBothSides = std::move(pass.found);
}

// Nobody tells what other computers write into a share.
void DiskMirror::SyncShares() {
    if (platform::Ticks() < m_sharesDue) return;
    m_sharesDue = platform::Ticks() + kSharesPause;
    if (!ShareOf(m_source.folder).empty()) SyncFolders({m_source, m_destination});
    if (m_definition.Has(MIRROR_BIDIRECTIONAL) && !ShareOf(m_destination.folder).empty())
        SyncFolders({m_destination, m_source});
}

std::vector<FileInfo> DiskMirror::Entries(const std::string& folder) const {
    std::vector<FileInfo> entries = platform::Find(Join(folder, "*.*"));
    std::ranges::sort(entries, platform::LessNoCase(), &FileInfo::name);
    return entries;
}

// Links may lead anywhere, and one of the two folders may lie in the other.
bool DiskMirror::IsWalked(const FileInfo& folder, const std::string& path) const {
    if (folder.name.starts_with('.')) return false;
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

bool DiskMirror::IsSourceNewer(int64_t source, int64_t destination) const {
    const int64_t seconds = source / kTicksPerSecond - destination / kTicksPerSecond;
    return seconds >= (m_host.usesFatTolerance() ? kFatSeconds : 1);
}

void DiskMirror::CopyTree(const std::string& from, const std::string& to) {
    for (const FileInfo& entry : Entries(from)) {
        if (IsStopped()) return;
        const std::string source = Join(from, entry.name), target = Join(to, entry.name);
        if (!entry.isFolder) {
            if (MatchesFilter(entry.name)) CopyOne(entry, source, to);
        } else if (m_definition.Has(MIRROR_RECURSIVE) && IsWalked(entry, source)) {
            if (platform::MakeFolder(target) == 0)
                LogNamed(LogKind::FolderMade, Format("Creating New Directory --\n%s   created", target.c_str()));
            CopyTree(source, target);
        }
    }
}

void DiskMirror::CopyOne(const FileInfo& source, const std::string& from, const std::string& to) {
    const std::string target = Join(to, source.name), time = TimeText(source.writeTime);
    FileInfo old;
    const bool isNew = platform::GetInfo(target, old) != 0;
    if (!isNew && !IsSourceNewer(source.writeTime, old.writeTime)) return;
    const bool isRefused = !isNew && old.isReadOnly;
    const platform::Error error = isRefused
                                      ? platform::kErrorAccessDenied
                                      : platform::CopyWhile(from, target, [this](size_t) { return !IsStopped(); });
    if (error == platform::kErrorOperationAborted) return;
    if (isNew) {
        if (error)
            LogNamed(LogKind::Refused,
                     Format("Error Copying New File --\n%s    not copied to\n%s     ( Error Code:%d )", from.c_str(),
                            to.c_str(), static_cast<int>(error)));
        else
            LogNamed(LogKind::Copied, Format("Copying New File --\n%s    copied to\n%s     Date = %s.", from.c_str(),
                                             to.c_str(), time.c_str()));
        return;
    }
    const std::string oldTime = TimeText(old.writeTime);
    if (error)
        LogNamed(LogKind::Refused,
                 Format("Error Copying Newer File --\nCould not replace %s   %s    with\n%s   %s.   ( Access Denied )",
                        target.c_str(), oldTime.c_str(), from.c_str(), time.c_str()));
    else
        LogNamed(LogKind::Copied, Format("Copying Newer File --\n%s   %s    replaced with\n%s   %s.", target.c_str(),
                                         oldTime.c_str(), from.c_str(), time.c_str()));
}

void DiskMirror::DeleteTree(const std::string& from, const std::string& to, Pass& pass) {
    if (!IsReadable(from)) return;  // its files look as if they were gone
    for (const FileInfo& entry : Entries(to)) {
        if (IsStopped()) return;
        const std::string source = Join(from, entry.name), target = Join(to, entry.name);
        const bool isGone = !platform::Exists(source);
        if (!entry.isFolder) {
            if (!isGone)
                pass.found.insert(pass.NameOf(target));
            else if (!DeleteOne(entry, target, pass))
                LogNamed(LogKind::Refused, Format("Error Deleting File --\n%s  ( Access Denied )", target.c_str()));
        } else if (m_definition.Has(MIRROR_RECURSIVE) && IsWalked(entry, target)) {
            isGone ? RemoveTree(target, pass) : DeleteTree(source, target, pass);
        }
    }
}

void DiskMirror::RemoveTree(const std::string& folder, Pass& pass) {
    for (const FileInfo& entry : Entries(folder)) {
        if (IsStopped()) return;
        const std::string path = Join(folder, entry.name);
        if (!entry.isFolder)
            DeleteOne(entry, path, pass);
        else if (IsWalked(entry, path))
            RemoveTree(path, pass);
    }
    if (!IsStopped() && IsThere(pass.from) && platform::RemoveFolder(folder) == 0)
        LogNamed(LogKind::FolderDeleted, Format("Deleting Directory --\n%s   deleted", folder.c_str()));
}

// False when it should be gone and is not.
bool DiskMirror::DeleteOne(const FileInfo& file, const std::string& path, Pass& pass) {
    if (!MatchesFilter(file.name) || (file.isReadOnly && !m_definition.Has(MIRROR_DELETE_READONLY))) return true;
    // What was never on the other side, because it is new or could not be copied, was not deleted there.
    if (m_onBothSides && !m_onBothSides->contains(pass.NameOf(path))) return true;
    if (!IsThere(pass.from)) return true;  // with all its files
    if (file.isReadOnly) platform::SetReadOnly(path, false);
    if (m_host.deleteFile ? !m_host.deleteFile(path) : platform::Delete(path) != 0) return false;
    LogNamed(LogKind::Deleted, Format("Deleting File --\n%s   deleted", path.c_str()));
    return true;
}

}  // namespace mirror
