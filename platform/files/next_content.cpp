#include "platform/files/next_content.h"

#include <cerrno>

#include <fcntl.h>
#include <unistd.h>

#include "platform/files/share_marks.h"

namespace platform {
namespace {

// The new file gets the old one's owner and rights, and keeps its own read-only attribute. Only the superuser can give
// a file away; others keep the group at least, so that whoever shares the file still can write it.
void TakeRights(int next, const struct stat& old) {
    struct stat status;
    if (fstat(next, &status) != 0) return;
    [[maybe_unused]] bool kept =
        fchown(next, old.st_uid, old.st_gid) == 0 || fchown(next, status.st_uid, old.st_gid) == 0;
    fchmod(next, (old.st_mode & 0777 & ~S_IWUSR) | (status.st_mode & S_IWUSR));
}

// Only the refusals and the rename happen while others wait.
Error Rename(NativeFile& next, const Place& from, const Place& target, int holder) {
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        NativeFile opened;
        if (holder < 0) opened = target.OpenToClaim();
        if (holder < 0 && !opened && errno != ENOENT) return ErrorFromErrno(errno);
        int failure;
        if (const int old = holder < 0 ? opened.Number() : holder; old >= 0) {
            struct stat status;
            if (fstat(old, &status) != 0) return ErrorFromErrno(errno);
            const Claim claim(old, kRemoves, kWrites | kDeniesWriting | kDeniesReading | kMaps);
            if (holder < 0 && !target.Holds(status)) continue;
            if (!S_ISREG(status.st_mode) || IsReadOnly(status)) return kErrorAccessDenied;
            if (!claim.IsGranted()) return claim.IsMapped() ? kErrorUserMappedFile : kErrorSharingViolation;
            TakeRights(next.Number(), status);
            failure = from.MoveTo(target) ? 0 : errno;
        } else {
            failure = from.MoveToNew(target) ? 0 : errno;
        }
        if (failure == EEXIST) continue;  // it has come there at this moment
        if (failure != EBUSY || holder >= 0) return ErrorFromErrno(failure);
        // Some shares rename no file that is open.
        opened.Close();
        next.Close();
        return from.MoveTo(target) ? 0 : ErrorFromErrno(errno);
    }
    return kErrorSharingViolation;
}

}  // namespace

Error PutInPlace(NativeFile& next, const Place& from, const Place& target, int holder, const ChooseMoment& moment) {
    if (fsync(next.Number()) != 0) return ErrorFromErrno(errno);
    const auto replace = [&] { return Rename(next, from, target, holder); };
    if (Error error = moment ? moment(replace) : replace()) return error;
    target.Flush();
    return 0;
}

NextContent::~NextContent() {
    if (m_place) m_place->Remove();
}

Error NextContent::Begin(const Place& target, bool waits) {
    if (!target.MayChange()) return kErrorAccessDenied;
    const Place place = target.Beside(UnfinishedName(target.Name()));
    struct stat old, status;
    const bool exists = target.Look(old);
    const mode_t rights = exists ? (old.st_mode & 0777) | S_IRUSR | S_IWUSR : 0666;
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        m_file = place.Open(O_RDWR | O_CREAT, rights);
        if (!m_file) return ErrorFromErrno(errno);
        if (!TakeTurn(m_file.Number(), waits)) return waits ? ErrorFromErrno(errno) : kErrorIoPending;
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
Error NextContent::TakeTimes(const struct stat& source) {
    m_times[0] = source.st_atim;
    m_times[1] = source.st_mtim;
    return futimens(m_file.Number(), m_times) == 0 ? 0 : ErrorFromErrno(errno);
}

Error NextContent::PutInPlace(int holder, const ChooseMoment& moment) {
    return Placed(platform::PutInPlace(m_file, *m_place, m_target, holder, moment));
}

Error NextContent::ReplaceClaimed(mode_t rights) {
    if (fchmod(m_file.Number(), rights) || fsync(m_file.Number())) return ErrorFromErrno(errno);
    return Placed(m_place->MoveTo(m_target) ? 0 : ErrorFromErrno(errno));
}

Error NextContent::PutFlushedInPlace(const ChooseMoment& moment) {
    return Placed(moment([this] { return Rename(m_file, *m_place, m_target, -1); }));
}

Error NextContent::Placed(Error error) {
    if (error) return error;
    m_place.reset();
    // Shares that had it closed first have noted when it was written.
    if (!m_file) m_target.SetTimes(m_times);
    return 0;
}

NativeFile NextContent::Take() {
    lseek(m_file.Number(), 0, SEEK_SET);
    DropMarks(m_file.Number(), kTurn);
    return std::move(m_file);
}

}  // namespace platform
