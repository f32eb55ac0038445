#include "libs/mirror/side_writer.h"

#include <algorithm>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>

#include "platform/base/descriptor.h"
#include "platform/base/file_time.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace mirror {

namespace fs = std::filesystem;

namespace {

using platform::Error;
using platform::FileInfo;
using platform::Format;
using platform::kTicksPerSecond;

constexpr uint64_t kLarge = 4'000'000;  // files that others do not wait for

// From one copy of a file to the next: large ones that change all the time would keep the network busy. Databases do so
// for years, where signs log their plays, and would wear out the disk with their copies.
int64_t RestAfter(const std::string& name, uint64_t size) {
    const bool isDatabase = platform::EqualNoCase(platform::ExtensionOf(name), ".mdb");
    const uint64_t bytesASecond = isDatabase ? 250'000 : 4'000'000, longestRest = isDatabase ? 3'600 : 60;
    return static_cast<int64_t>(std::min(size / bytesASecond, longestRest)) * kTicksPerSecond;
}

constexpr int64_t kSettled = kTicksPerSecond / 50;      // what was written longer ago has a time of its own
constexpr int64_t kCoarsestTime = 2 * kTicksPerSecond;  // of memory sticks

std::string TimeText(int64_t fileTime) {
    const std::tm time = platform::LocalTimeOf(fileTime);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%y %H:%M:%S", &time)};
}

bool IsBeingWritten(int64_t writeTime) {
    const int64_t age = platform::FileClockNow() - writeTime;
    return age >= 0 && age < kSettled;
}

// A log, or the like, of which nobody wants each version.
bool HasGrown(const FileInfo& file, const FileInfo& old) {
    const int64_t age = file.writeTime - old.writeTime;
    return file.size >= old.size && age > 0 && age < 3'600 * kTicksPerSecond;
}

// Nothing where there is no such file.
std::optional<FileInfo> FileAt(const fs::path& native) {
    struct stat status;
    return stat(native.c_str(), &status) == 0 ? std::optional(platform::InfoOf(status)) : std::nullopt;
}

// Somebody works with it.
bool IsHeld(const std::string& path) {
    return platform::File().Open(path, platform::Access::Read, platform::Share::None) ==
           platform::kErrorSharingViolation;
}

}  // namespace

SideWriter::SideWriter(CLxMirrorWorker& mirror, Sides& sides, Memory& memory, Backlog& backlog,
                       std::function<void(Copies& open)> meanwhile)
    : m_mirror(mirror), m_sides(sides), m_memory(memory), m_backlog(backlog), m_meanwhile(std::move(meanwhile)) {}

bool SideWriter::MakeFolder(Side side, const std::string& name) {
    const std::string path = m_sides[side].Path(name);
    if (IsOut(name)) return false;
    Error error = platform::MakeFolder(path);
    if (error == platform::kErrorAlreadyExists) return true;
    if (error == platform::kErrorPathNotFound && name.find('\\') != name.npos) {
        if (!MakeFolder(side, std::string(platform::FolderOf(name)))) return false;
        error = platform::MakeFolder(path);
    }
    if (error) {
        m_backlog.Refuse(name, error,
                         Format("Error Creating New Directory --\n%s  %s", path.c_str(), ReasonText(error).c_str()));
        return false;
    }
    FileInfo made;
    made.isFolder = true;
    m_memory.Remember(name, {&made, &made});
    m_mirror.LogNamed(LogKind::FolderMade, Format("Creating New Directory --\n%s   created", path.c_str()));
    return true;
}

bool SideWriter::HaveSameContents(const std::string& name) const {
    platform::File files[2];
    for (const Side side : kSides)
        if (files[side].Open(m_sides[side].Path(name), platform::Access::Read, platform::Share::ReadWrite))
            return false;
    std::vector<char> pieces[2];
    for (auto& piece : pieces) piece.resize(1 << 18);
    for (size_t got[2]; !m_mirror.IsStopped();) {
        for (const int i : {0, 1})
            if (files[i].Read(pieces[i].data(), pieces[i].size(), got[i])) return false;
        if (got[0] != got[1] || !std::equal(pieces[0].begin(), pieces[0].begin() + got[0], pieces[1].begin()))
            return false;
        if (got[0] < pieces[0].size()) return true;
    }
    return false;
}

// Whoever has put an older version back into the source expects it in the copy, too.
void SideWriter::LeaveNewer(const std::string& name, const Pair& entry) {
    const FileInfo &source = *entry[kSource], &copy = *entry[kDestination];
    const std::string path = m_sides[kDestination].Path(name);
    const bool isSame = source.size == copy.size && HaveSameContents(name);
    if (m_mirror.IsStopped()) return;
    if (!isSame)
        m_backlog.Refuse(
            name, platform::kErrorFileExists,
            Format("Error Copying Newer File --\n%s   %s    stays: it is not older than\n%s   %s.   Copy it back, or "
                   "delete it.",
                   path.c_str(), TimeText(copy.writeTime).c_str(), m_sides[kSource].Path(name).c_str(),
                   TimeText(source.writeTime).c_str()));
    else if (platform::SetWriteTime(path, source.writeTime) != 0)
        m_memory.Remember(name, entry);  // or they would be compared again and again
}

// Whether the file is not copied now. What is to be copied later is noted.
bool SideWriter::Waits(Copies& copies, const std::string& name, const FileInfo& file) {
    if (!m_mirror.Definition().Has(MIRROR_COPY) || m_backlog.again.contains(name) || copies.isCut) return true;
    if (!m_large.empty() && (file.size >= kLarge || platform::EqualNoCase(name, m_large))) {
        m_resting.try_emplace(name, 0);  // until that one is copied
        return true;
    }
    if (m_backlog.isFollowing && IsBeingWritten(file.writeTime)) {
        m_backlog.unsettled.insert(name);
        return true;
    }
    if (m_backlog.isFollowing && m_resting.contains(name)) return true;
    return !copies.begun.insert(name).second;  // with its folder, which has changed, too
}

// False where the folder for it can't be made.
bool SideWriter::FindTarget(Copies& copies, CopyJob& job) {
    if (const std::string folder(platform::FolderOf(job.to)); folder != copies.folder) {
        const bool isBelow = job.name.find('\\') != job.name.npos;
        if (isBelow && !MakeFolder(Other(job.fromSide), std::string(platform::FolderOf(job.name)))) return false;
        copies.folder = folder;
        copies.native = platform::NativePath(folder).value_or("");
    }
    job.target = copies.native / platform::ToUtf8(job.old ? job.old->name : job.file.name);
    return true;
}

// Where it is doubtful that the other one is older, that is kept in the trash; shares may err as well.
void SideWriter::Copy(Copies& copies, const std::string& name, const Pair& entry, Side from, bool isDoubtful) {
    if (Waits(copies, name, *entry[from])) return;
    const Side to = Other(from);
    const auto job = std::make_shared<CopyJob>();
    *job = {.name = name, .from = m_sides[from].Path(name), .to = m_sides[to].Path(name), .fromSide = from};
    job->file = *entry[from];
    if (entry[to]) job->old = *entry[to];
    if (job->old && job->old->isReadOnly) return RefuseCopy(*job, platform::kErrorAccessDenied);
    if (!FindTarget(copies, *job)) return;

    job->keepsOld = job->old && (isDoubtful || (m_sides[from].IsShare() && !HasGrown(job->file, *job->old)));
    if (job->keepsOld && job->old->size == job->file.size && HaveSameContents(name)) {
        if (platform::SetWriteTime(job->to, job->file.writeTime) == 0) return Copied(*job);
        job->keepsOld = false;
    }
    const auto goesOn = [this, &copies, carried = uint64_t{0}](size_t bytes) mutable {
        carried += bytes;
        if (carried >= kLarge) {
            carried = 0;
            m_meanwhile(copies);
        }
        return !m_mirror.IsStopped();
    };
    const auto replace = [this, job](const std::function<Error()>& put) {
        const Error error = ClearPlace(*job);
        return error ? error : put();
    };
    const auto done = [this, &copies, job](Error error, const FileInfo& copied) {
        EndCopy(copies, *job, error, copied);
    };
    if (!m_sides[to].IsShare()) platform::MakeRoom(copies.native, job->file.size);
    const bool isLarge = job->file.size >= kLarge;
    if (isLarge) m_large = name;
    copies.files.Add(job->from, job->target, goesOn, replace, done);
    if (isLarge) m_large.clear();
}

// Just before it is replaced or deleted: somebody may have saved another one there since. Shares go by what they heard
// seconds ago, until somebody opens the file and asks anew.
bool SideWriter::IsAsSeen(const std::string& name, const fs::path& native, const std::optional<FileInfo>& seen) {
    const platform::OwnedFd opened(open(native.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct statx anew;
    std::ignore = statx(AT_FDCWD, native.c_str(), AT_STATX_FORCE_SYNC, STATX_BASIC_STATS, &anew);
    const auto now = FileAt(native);
    const bool isIt = now && seen ? VersionOf(*now) == VersionOf(*seen) : !now && !seen;
    if (!isIt) m_backlog.unsettled.insert(name);
    return isIt;
}

// Just before a copy takes it.
Error SideWriter::ClearPlace(const CopyJob& job) {
    if (m_sides[Other(job.fromSide)].IsOut(job.name)) return platform::kErrorNotReady;
    if (!IsAsSeen(job.name, job.target, job.old)) return platform::kErrorOperationAborted;
    if (!job.keepsOld) return 0;
    if (IsHeld(job.to)) return platform::kErrorSharingViolation;
    m_memory.Forget(job.name);  // nobody deletes it, should the copy fail now
    if (!PutAway(job.target, platform::TrashOf::AnyDisk)) return 0;
    m_backlog.Refuse(job.name, platform::kErrorDiskFull,
                     Format("Error Copying Newer File --\n%s   %s\nstays as it is: no trash takes it.", job.to.c_str(),
                            TimeText(job.old->writeTime).c_str()));
    return platform::kErrorOperationAborted;
}

Error SideWriter::PutAway(const fs::path& file, platform::TrashOf disk) const {
    return platform::KeepInTrash(file, disk, [this](size_t) { return !m_mirror.IsStopped(); });
}

void SideWriter::EndCopy(Copies& copies, CopyJob& job, Error error, const FileInfo& copied) {
    if (error == platform::kErrorOperationAborted) return;
    if (const int64_t rest = RestAfter(job.name, job.file.size)) m_resting[job.name] = platform::Ticks() + rest;
    if (error && !(m_sides[kSource].IsThere() && m_sides[kDestination].IsThere()))
        copies.isCut = m_backlog.isBehind = true;
    if (copies.isCut || (error == platform::kErrorFileNotFound && !platform::Exists(job.from))) return;
    if (error) return RefuseCopy(job, error);
    job.file = copied;
    Copied(job);
}

void SideWriter::Copied(const CopyJob& job) {
    // As it was copied: disks round its time, shares may keep their own, and somebody may have saved another one since.
    FileInfo copy = job.file;
    if (const auto made = FileAt(job.target);
        made && made->size == copy.size &&
        (std::abs(made->writeTime - copy.writeTime) < kCoarsestTime || HaveSameContents(job.name)))
        copy = *made;
    m_memory.Remember(job.name, job.fromSide == kSource ? Pair{&job.file, &copy} : Pair{&copy, &job.file});
    m_fresh.emplace_back(platform::Ticks() + kTimeToKeep, job.name);
    m_backlog.Settle(job.name);

    const std::string time = TimeText(job.file.writeTime);
    m_mirror.LogNamed(LogKind::Copied,
                      job.old ? Format("Copying Newer File --\n%s   %s    replaced with\n%s   %s.", job.to.c_str(),
                                       TimeText(job.old->writeTime).c_str(), job.from.c_str(), time.c_str())
                              : Format("Copying New File --\n%s    copied to\n%s     Date = %s.", job.from.c_str(),
                                       std::string(platform::FolderOf(job.to)).c_str(), time.c_str()));
}

void SideWriter::RefuseCopy(const CopyJob& job, Error error) {
    m_backlog.Refuse(job.name, error,
                     job.old ? Format("Error Copying Newer File --\nCould not replace %s   %s    with\n%s   %s.   %s",
                                      job.to.c_str(), TimeText(job.old->writeTime).c_str(), job.from.c_str(),
                                      TimeText(job.file.writeTime).c_str(), ReasonText(error).c_str())
                             : Format("Error Copying New File --\n%s    not copied to\n%s     %s", job.from.c_str(),
                                      std::string(platform::FolderOf(job.to)).c_str(), ReasonText(error).c_str()));
}

// What goes on the word of a share, or for another doubtful reason, lies in a trash afterwards, or stays.
bool SideWriter::Delete(Side side, const std::string& name, const FileInfo& entry, bool isDoubtful) {
    const std::string path = m_sides[side].Path(name);
    if (entry.isFolder) {
        if (platform::RemoveFolder(path)) return false;
        m_mirror.LogNamed(LogKind::FolderDeleted, Format("Deleting Directory --\n%s   deleted", path.c_str()));
    } else {
        if (entry.isReadOnly && !m_mirror.Definition().Has(MIRROR_DELETE_READONLY)) return false;
        const fs::path native = platform::NativePath(path).value_or("");
        if (!IsAsSeen(name, native, entry)) return false;
        isDoubtful = isDoubtful || m_sides[Other(side)].IsShare();
        Error error = platform::kErrorSharingViolation;
        if (!IsHeld(path))
            error = PutAway(native, isDoubtful ? platform::TrashOf::AnyDisk : platform::TrashOf::ItsDisk);
        if (error && !isDoubtful) {
            if (entry.isReadOnly) std::ignore = platform::SetReadOnly(path, false);
            error = platform::Delete(path);
        }
        if (error) {
            m_backlog.Refuse(name, error, Format("Error Deleting File --\n%s  ( Access Denied )", path.c_str()));
            return false;
        }
        m_mirror.LogNamed(LogKind::Deleted, Format("Deleting File --\n%s   deleted", path.c_str()));
    }
    m_memory.Forget(name);
    m_backlog.Settle(name);
    return true;
}

// --- What waits

Names SideWriter::TakeDue() {
    const int64_t now = platform::Ticks();
    Names due;
    for (; !m_fresh.empty() && m_fresh.front().first <= now; m_fresh.pop_front())
        due.insert(std::move(m_fresh.front().second));
    for (const auto& [name, until] : m_resting)
        if (until <= now) due.insert(name);
    std::erase_if(m_resting, [&](const auto& one) { return one.second <= now; });
    return due;
}

// --- What cannot be done

// Whether it belongs on a disk that is not there, on either side.
bool SideWriter::IsOut(const std::string& name) {
    for (DiskSide& side : m_sides) {
        if (!side.IsOut(name)) continue;
        if (!side.IsOut(""))
            m_backlog.TellOnce(
                name, platform::kErrorNotReady,
                Format("Error Reading Directory --\n%s   Its disk or share is not mounted.", side.Path(name).c_str()));
        return true;
    }
    return false;
}

std::string SideWriter::ReasonText(Error error) {
    if (error == platform::kErrorAccessDenied) return "( Access Denied )";
    if (error == platform::kErrorIoIncomplete) return "It is still being written: its copy waits.";
    return Format("( Error Code:%d )\n%s", static_cast<int>(error), platform::ErrorSentence(error).c_str());
}

}  // namespace mirror
