#include "platform/files/next_content.h"

#include <cerrno>
#include <fstream>

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/file_time.h"
#include "platform/files/databases.h"
#include "platform/files/disk_kind.h"
#include "platform/files/share_marks.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

// The new file gets the old one's owner and rights, and keeps its own read-only attribute. Only the superuser can give
// a file away; others keep the group at least, so that whoever shares the file still can write it. Each call takes its
// time on a share.
void TakeRights(int next, const struct stat& old) {
    struct stat status;
    if (fstat(next, &status) != 0) return;
    [[maybe_unused]] bool kept = (status.st_uid == old.st_uid && status.st_gid == old.st_gid) ||
                                 fchown(next, old.st_uid, old.st_gid) == 0 ||
                                 fchown(next, status.st_uid, old.st_gid) == 0;
    const mode_t rights = (old.st_mode & 0777 & ~S_IWUSR) | (status.st_mode & S_IWUSR);
    if (rights != (status.st_mode & 07777)) fchmod(next, rights);
}

// Also where a share would first answer from memory.
Error CheckVersion(const Place& target, const Terms& terms) {
    struct stat now;
    if (!terms.version) return 0;
    if (target.LookAnew(now)) return VersionOf(InfoOf(now)) == *terms.version ? 0 : kErrorIoIncomplete;
    if (errno != ENOENT) return ErrorFromErrno(errno);
    return *terms.version == Version() ? 0 : kErrorIoIncomplete;
}

// No file is replaced there while another computer looks at it. Some ways to a share have deleted it by then, and what
// gives up would leave nothing at all.
Error MoveAmongReaders(const Place& from, const Place& target) {
    constexpr int kPause = 20, kPatience = 2000;  // milliseconds
    for (int waited = 0; !from.MoveTo(target); waited += kPause) {
        if (errno != EEXIST && errno != EBUSY) return ErrorFromErrno(errno);
        if (waited >= kPatience) return kErrorSharingViolation;
        Sleep(kPause);
    }
    return 0;
}

// For shares, whose servers rename and replace no file that is open, and may note its closing as the time of its last
// write: nobody is to take it for newer than it is. Afterwards `next` is closed, but for a holder: he has the new file,
// or after a failure the former one, opened anew.
Error RenameClosed(NativeFile& next, const Place& from, const Place& target, const Terms& terms) {
    next.Close();
    if (terms.times) from.SetTimes(*terms.times);
    if (terms.descriptor >= 0) dup3(*OwnedFd(open("/dev/null", O_RDWR | O_CLOEXEC)), terms.descriptor, O_CLOEXEC);
    Error error = CheckVersion(target, terms);
    if (!error) error = MoveAmongReaders(from, target);
    if (terms.descriptor < 0) return error;
    NativeFile there = target.Open(O_RDWR);
    if (there) PlaceMarks(there.Number(), terms.marks);
    if (!error)
        next = std::move(there);
    else if (const OwnedFd old(there.Release()); old)
        dup3(*old, terms.descriptor, O_CLOEXEC);
    return error;
}

// Some shares tell no computer that another one has a file open, so each has a name of its own there.
std::string NameAmongWriters(const Place& target) {
    if (DiskKindOf(PathOfOpen(target.Folder())) == DiskKind::Own) return target.Name();
    std::string computer;
    std::ifstream("/etc/machine-id") >> computer;
    return target.Name() + computer.substr(0, 8);
}

// Only the refusals and the rename happen while others wait.
Error TakePlace(NativeFile& next, const Place& from, const Place& target, const Terms& terms) {
    // There the system would first delete an open target, or give it another name.
    const DiskKind kind = DiskKindOf(PathOfOpen(from.Folder()));
    const bool isShare = kind == DiskKind::Smb || kind == DiskKind::Program;
    const bool isHeld = terms.descriptor >= 0;
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        NativeFile opened;
        if (!isHeld) opened = target.OpenToClaim();
        if (!isHeld && !opened && errno != ENOENT) return ErrorFromErrno(errno);
        int failure;
        if (const int old = isHeld ? terms.descriptor : opened.Number(); old >= 0) {
            struct stat status;
            if (fstat(old, &status) != 0) return ErrorFromErrno(errno);
            const Claim claim(old, kRemoves, kWrites | kDeniesWriting | kDeniesReading | kMaps);
            if (!isHeld && !target.Holds(status)) continue;
            if (!S_ISREG(status.st_mode) || IsReadOnly(status)) return kErrorAccessDenied;
            if (!claim.IsGranted()) return claim.IsMapped() ? kErrorUserMappedFile : kErrorSharingViolation;
            TakeRights(next.Number(), status);
            if (Error error = isShare ? 0 : CheckVersion(target, terms)) return error;
            failure = isShare ? EBUSY : from.MoveTo(target) ? 0 : errno;
        } else {
            failure = from.MoveToNew(target) ? 0 : errno;
        }
        if (failure == EEXIST) continue;  // it has come there at this moment
        if (failure != EBUSY) return ErrorFromErrno(failure);
        opened.Close();
        return RenameClosed(next, from, target, terms);
    }
    return kErrorSharingViolation;
}

Error Rename(NativeFile& next, const Place& from, const Place& target, const Terms& terms) {
    const bool isDatabase = IsDatabase(next.Number());
    if (isDatabase) {  // or a power cut now would leave one of them the other's journal
        UndoCutChange(next.Number());
        UndoCutChange(target.Open(O_RDONLY).Number());
    }
    const Error error = TakePlace(next, from, target, terms);
    if (!error && isDatabase) MoveJournal(from, target);
    return error;
}

}  // namespace

Version VersionOf(const FileInfo& file) {
    return {file.size, file.writeTime / kTicksPerSecond};
}

Error PutInPlace(NativeFile& next, const Place& from, const Place& target, const Terms& terms,
                 const ChooseMoment& moment) {
    if (fsync(next.Number()) != 0) return ErrorFromErrno(errno);
    const auto replace = [&] { return Rename(next, from, target, terms); };
    if (Error error = moment ? moment(replace) : replace()) return error;
    target.Flush();
    return 0;
}

// Some shares remove no file that is open. If another writer has it by then, they refuse once more.
NextContent::~NextContent() {
    if (!m_place || m_place->Remove() || errno != EBUSY) return;
    m_file.Close();
    m_place->Remove();
}

Error NextContent::Begin(const Place& target, Kind kind) {
    if (!target.MayChange()) return kErrorAccessDenied;
    const bool isChange = kind == Kind::Change;
    int writer = isChange ? -1 : 0;
    const std::string name = isChange ? target.Name() : NameAmongWriters(target);
    struct stat old, status;
    const bool exists = target.Look(old);
    const mode_t rights = exists ? (old.st_mode & 0777) | S_IRUSR | S_IWUSR : 0666;
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        const Place place = target.Beside(UnfinishedName(name, writer));
        m_file = place.Open(O_RDWR | O_CREAT, rights);
        if (!m_file) return ErrorFromErrno(errno);
        if (!TakeTurn(m_file.Number(), isChange)) {
            if (isChange || (errno != EAGAIN && errno != EACCES)) return ErrorFromErrno(errno);
            ++writer;
            continue;
        }
        if (fstat(m_file.Number(), &status) != 0) return ErrorFromErrno(errno);
        if (!place.Holds(status)) continue;  // whoever had the turn has put it in place
        // Only its owner could set the times of what a crash has left.
        if (status.st_size > 0 && status.st_uid != geteuid() && place.Remove()) continue;
        if (exists) TakeRights(m_file.Number(), old);  // whoever may write the file may take the next turn
        m_place = place;
        m_target = target;
        return ftruncate(m_file.Number(), 0) == 0 ? 0 : ErrorFromErrno(errno);
    }
    return kErrorSharingViolation;
}

// Both of them: some shares take no single one.
void NextContent::TakeTimes(const struct stat& source) {
    m_times[0] = source.st_atim;
    m_times[1] = source.st_mtim;
    futimens(m_file.Number(), m_times);
}

Error NextContent::PutInPlace(Terms terms, const ChooseMoment& moment) {
    terms.times = &m_times;
    return Placed(platform::PutInPlace(m_file, *m_place, m_target, terms, moment));
}

Error NextContent::ReplaceClaimed(mode_t rights) {
    if (fchmod(m_file.Number(), rights) || fsync(m_file.Number())) return ErrorFromErrno(errno);
    return Placed(m_place->MoveTo(m_target) ? 0 : ErrorFromErrno(errno));
}

Error NextContent::PutFlushedInPlace(const ChooseMoment& moment) {
    return Placed(moment([this] { return Rename(m_file, *m_place, m_target, {.times = &m_times}); }));
}

Error NextContent::Placed(Error error) {
    if (!error) m_place.reset();
    return error;
}

NativeFile NextContent::Take() {
    lseek(m_file.Number(), 0, SEEK_SET);
    DropMarks(m_file.Number(), kTurn);
    return std::move(m_file);
}

}  // namespace platform
