// What reads and writes files as a whole: replacing, copying, changing.
#include <cerrno>
#include <functional>
#include <optional>

#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/place.h"
#include "platform/files/share_marks.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// What is written whole takes the place of a link, not that of its target.
constexpr auto kLink = Place::LastLink::Kept;

// The new file gets the old one's owner and rights, and keeps its own read-only attribute. Only the superuser can give
// a file away; others keep the group at least, so that whoever shares the file still can write it.
void TakeRights(int next, const struct stat& old) {
    struct stat status;
    if (fstat(next, &status) != 0) return;
    [[maybe_unused]] bool kept =
        fchown(next, old.st_uid, old.st_gid) == 0 || fchown(next, status.st_uid, old.st_gid) == 0;
    fchmod(next, (old.st_mode & 0777 & ~S_IWUSR) | (status.st_mode & S_IWUSR));
}

// Puts the file at `from`, open as `next`, in the place of `target`. `holder` is the caller's own open file there, or
// -1. Only the refusals and the rename happen while others wait.
Error Rename(NativeFile& next, const Place& from, const Place& target, int holder) {
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        NativeFile opened;
        bool isBusy = false;
        if (holder < 0) opened = target.OpenToClaim();
        if (holder < 0 && !opened) {
            if (errno != ENOENT) return ErrorFromErrno(errno);
            if (!from.MoveToNew(target)) {
                if (errno == EEXIST) continue;
                if (errno != EBUSY) return ErrorFromErrno(errno);
                isBusy = true;
            }
        } else {
            int old = holder < 0 ? opened.Number() : holder;
            struct stat status;
            if (fstat(old, &status) != 0) return ErrorFromErrno(errno);
            Claim claim(old, kRemoves, kWrites | kDeniesWriting | kDeniesReading | kMaps);
            if (holder < 0 && !target.Holds(status)) continue;
            if (!S_ISREG(status.st_mode) || IsReadOnly(status)) return kErrorAccessDenied;
            if (!claim.IsGranted()) return claim.IsMapped() ? kErrorUserMappedFile : kErrorSharingViolation;
            TakeRights(next.Number(), status);
            if (!from.MoveTo(target)) {
                if (errno != EBUSY || holder >= 0) return ErrorFromErrno(errno);
                isBusy = true;
            }
        }
        if (!isBusy) return 0;
        // Some shares rename no file that is open.
        opened.Close();
        next.Close();
        return from.MoveTo(target) ? 0 : ErrorFromErrno(errno);
    }
    return kErrorSharingViolation;
}

// The same, with the disk flushed before and after.
Error PutInPlace(NativeFile& next, const Place& from, const Place& target, int holder,
                 const ChooseMoment& moment = {}) {
    if (fsync(next.Number()) != 0) return ErrorFromErrno(errno);
    const auto replace = [&] { return Rename(next, from, target, holder); };
    if (Error error = moment ? moment(replace) : replace()) return error;
    target.Flush();
    return 0;
}

// The next content of a file, written beside it under a name that no stored path can reach. Those who write the same
// file take turns; what a crash leaves behind is taken over by the next one.
class NextContent {
public:
    NextContent() = default;
    NextContent(const NextContent&) = delete;
    NextContent& operator=(const NextContent&) = delete;
    ~NextContent() {
        if (m_place) m_place->Remove();
    }

    // 997 instead of waiting for whoever has the turn.
    Error Begin(const Place& target, bool waits = true) {
        if (!target.MayChange()) return kErrorAccessDenied;
        const Place place = target.Beside(UnfinishedName(target.Name()));
        struct stat old, status;
        bool exists = target.Look(old);
        mode_t rights = exists ? (old.st_mode & 0777) | S_IRUSR | S_IWUSR : 0666;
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

    int Number() const { return m_file.Number(); }

    // Both of the old file: some shares take no single one.
    bool SetTimes(const struct stat& old) {
        m_times[0] = old.st_atim;
        m_times[1] = old.st_mtim;
        m_old.size = static_cast<uint64_t>(old.st_size);
        m_old.writeTime = FileTimeOf(old.st_mtim);
        m_old.changeTime = FileTimeOf(old.st_ctim);
        return futimens(m_file.Number(), m_times) == 0;
    }
    const FileInfo& Old() const { return m_old; }

    // Afterwards Take gives the file, open for reading and writing.
    Error PutInPlace(int holder = -1, const ChooseMoment& moment = {}) {
        return Placed(platform::PutInPlace(m_file, *m_place, m_target, holder, moment));
    }
    Error PutInPlace(mode_t rights) {  // also of a read-only file
        if (fchmod(m_file.Number(), rights) || fsync(m_file.Number())) return ErrorFromErrno(errno);
        return Placed(m_place->MoveTo(m_target) ? 0 : ErrorFromErrno(errno));
    }
    Error PutFlushedInPlace(const ChooseMoment& moment) {
        return Placed(moment([this] { return Rename(m_file, *m_place, m_target, -1); }));
    }
    NativeFile Take() {
        lseek(m_file.Number(), 0, SEEK_SET);
        DropMarks(m_file.Number(), kTurn);
        return std::move(m_file);
    }

private:
    Error Placed(Error error) {
        if (error) return error;
        m_place.reset();
        // Shares that had it closed first have noted when it was written.
        if (!m_file) m_target.SetTimes(m_times);
        return 0;
    }

    NativeFile m_file;
    std::optional<Place> m_place;  // until it is in that of its target
    Place m_target;
    timespec m_times[2] = {{0, UTIME_OMIT}, {0, UTIME_OMIT}};
    FileInfo m_old;
};

// Replaces `target`, which the caller may hold open as `holder`. The new content is open as `next` then, with `marks`
// from before anybody else could see it.
Error ReplaceWith(std::string_view newFile, std::string_view target, int holder, uint32_t marks, NativeFile& next) {
    Place from, place;
    if (Error error = from.Find(newFile, kLink)) return error;
    if (Error error = place.Find(target, kLink)) return error;
    if (!from.MayChange() || !place.MayChange()) return kErrorAccessDenied;
    next = from.Open(marks & kWrites ? O_RDWR : O_RDONLY);
    if (!next) return ErrorFromErrno(errno);
    if (!from.MayRead(next.Number())) return kErrorAccessDenied;
    PlaceMarks(next.Number(), marks);
    Error error = PutInPlace(next, from, place, holder);
    if (error != kErrorNotSameDevice) return error;

    NextContent copy;
    if ((error = copy.Begin(place)) || (error = CopyAll(next.Number(), copy.Number()))) return error;
    PlaceMarks(copy.Number(), marks);
    if ((error = copy.PutInPlace(holder))) return error;
    from.Remove();
    next = copy.Take();
    return 0;
}

}  // namespace

Error Replace(std::string_view newFile, std::string_view target) {
    NativeFile next;
    return ReplaceWith(newFile, target, -1, 0, next);
}

Error Replace(std::string_view newFile, File& target) {
    if (!target.IsOpen()) return kErrorInvalidHandle;
    NativeFile next;
    Error error = ReplaceWith(newFile, target.m_path, target.m_descriptor, target.m_marks, next);
    if (error) return error;
    NativeFile former(std::exchange(target.m_descriptor, next.Release()));
    return 0;
}

Error File::Lend(int descriptor, const std::function<Error(File&)>& write) {
    File file;
    file.m_marks = kWrites;
    file.m_descriptor = descriptor;
    const Error error = write(file);
    file.m_descriptor = -1;
    return error;
}

Error WriteWhole(std::string_view path, const WriteContents& write, const ChooseMoment& moment) {
    Place target;
    if (Error error = target.Find(path, kLink)) return error;
    NextContent next;
    if (Error error = next.Begin(target)) return error;
    if (Error error = File::Lend(next.Number(), write)) return error;
    return next.PutInPlace(-1, moment);
}

Error WriteWhole(File& target, const WriteContents& write, const ChooseMoment& moment) {
    if (!target.IsOpen()) return kErrorInvalidHandle;
    if (!(target.m_marks & kWrites)) return kErrorAccessDenied;
    Place place;
    if (Error error = place.Find(target.m_path, kLink)) return error;
    NextContent next;
    if (Error error = next.Begin(place)) return error;
    if (Error error = File::Lend(next.Number(), write)) return error;
    PlaceMarks(next.Number(), target.m_marks);
    if (Error error = next.PutInPlace(target.m_descriptor, moment)) return error;
    NativeFile former(std::exchange(target.m_descriptor, next.Take().Release()));
    return 0;
}

static WriteContents AllOf(std::string_view bytes) {
    return [bytes](File& next) { return next.Write(bytes.data(), bytes.size()); };
}

Error WriteWhole(std::string_view path, std::string_view bytes) {
    return WriteWhole(path, AllOf(bytes));
}

Error WriteWhole(File& target, std::string_view bytes) {
    return WriteWhole(target, AllOf(bytes));
}

Error ReadWhole(std::string_view path, std::string& bytes, uint64_t limit) {
    bytes.clear();
    File file;
    if (Error error = file.Open(path, Access::Read, Share::ReadWrite)) return error;
    return ReadWhole(file, bytes, limit);
}

Error ReadWhole(File& source, std::string& bytes, uint64_t limit) {
    bytes.clear();
    if (Error error = source.Seek(0)) return error;
    if (source.Size() > limit) return kErrorNotEnoughMemory;
    bytes.resize(source.Size());
    size_t got;
    Error error = source.Read(bytes.data(), bytes.size(), got);
    bytes.resize(got);
    return error;
}

Error ChangeWhole(std::string_view path, const std::function<bool(std::string& bytes)>& change) {
    Place target;
    if (Error error = target.Find(path, kLink)) return error;
    NextContent next;
    if (Error error = next.Begin(target)) return error;
    std::string bytes;
    if (Error error = ReadWhole(path, bytes); error && error != kErrorFileNotFound) return error;
    if (!change(bytes)) return 0;
    if (Error error = WriteAll(next.Number(), bytes.data(), bytes.size())) return error;
    return next.PutInPlace();
}

// Asked before, since whoever else writes there would meet a full disk meanwhile.
static bool HasRoom(int file, off_t bytes) {
    struct statvfs disk;
    if (fstatvfs(file, &disk) != 0 || disk.f_blocks == 0) return true;  // some shares do not tell
    return disk.f_bavail * disk.f_frsize >= static_cast<uint64_t>(bytes);
}

constexpr int kStep = 20;  // milliseconds: the times of files move in smaller steps

// Once more, but only the pieces that somebody has written since. `sums` are those of the last time.
static Error CopyChanged(File& from, int to, std::vector<size_t>& sums,
                         const std::function<bool(size_t bytes)>& goesOn) {
    std::vector<char> piece(1 << 14);   // small: who may end a copy wants to do so soon, however slow the way is
    const uint64_t size = from.Size();  // who goes on writing must not keep it going
    sums.resize(size / piece.size() + 1);
    if (Error error = from.Seek(0)) return error;
    for (size_t i = 0, got; i * piece.size() < size; ++i) {
        if (Error error = from.Read(piece.data(), piece.size(), got)) return error;
        const size_t sum = std::hash<std::string_view>()({piece.data(), got});
        if (std::exchange(sums[i], sum) == sum) got = 0;
        const auto at = static_cast<off_t>(i * piece.size());
        if (got && lseek(to, at, SEEK_SET) != at) return ErrorFromErrno(errno);
        if (Error error = WriteAll(to, piece.data(), got)) return error;
        if (!goesOn(got)) return kErrorOperationAborted;
    }
    return ftruncate(to, static_cast<off_t>(from.Position())) == 0 ? 0 : ErrorFromErrno(errno);
}

// Writes the copy beside its target.
static Error BeginCopy(std::string_view from, const std::optional<fs::path>& to, bool overwrite,
                       const std::function<bool(size_t bytes)>& goesOn, NextContent& next, int mostPasses = 1,
                       bool waits = true) {
    File source;
    Place target;
    if (Error error = source.Open(from, Access::Read, Share::ReadWrite)) return error;
    if (Error error = to ? target.FindNative(*to, kLink) : kErrorPathNotFound) return error;
    struct stat status, there;
    if (fstat(source.Descriptor(), &status) != 0) return ErrorFromErrno(errno);
    if (target.Holds(status)) return kErrorSharingViolation;  // the same file under another spelling
    if (!overwrite && target.Look(there)) return kErrorFileExists;

    if (Error error = next.Begin(target, waits)) return error;
    if (!HasRoom(next.Number(), status.st_size)) return kErrorDiskFull;
    // Whoever replaces the source leaves the open one as it is.
    const auto wasWritten = [&] {
        const struct stat former = status;
        return fstat(source.Descriptor(), &status) != 0 || status.st_size != former.st_size ||
               status.st_mtim.tv_sec != former.st_mtim.tv_sec || status.st_mtim.tv_nsec != former.st_mtim.tv_nsec;
    };
    std::vector<size_t> sums;
    Error error = goesOn ? kErrorIoIncomplete : CopyAll(source.Descriptor(), next.Number());
    for (int left = mostPasses; left > 0 && error == kErrorIoIncomplete; --left) {
        bool isWritten = false;  // the last pass might be in vain for minutes
        const auto carry = [&](size_t bytes) { return !(isWritten = left == 1 && wasWritten()) && goesOn(bytes); };
        error = CopyChanged(source, next.Number(), sums, carry);
        if (isWritten || (!error && wasWritten())) error = kErrorIoIncomplete;
        if (error == kErrorIoIncomplete) Sleep(kStep);
    }
    if (error) return error;
    if (!next.SetTimes(status)) return ErrorFromErrno(errno);
    if (IsReadOnly(status) && fstat(next.Number(), &there) == 0) fchmod(next.Number(), there.st_mode & ~S_IWUSR);
    return 0;
}

Error ChangeRightsOfOthers(const Place& file, mode_t rights) {
    const NativeFile old = file.Open(O_RDONLY | O_NOCTTY | O_NONBLOCK);
    struct stat status;
    if (!old || fstat(old.Number(), &status) != 0) return ErrorFromErrno(errno);
    const Claim claim(old.Number(), kRemoves, kWrites | kDeniesWriting | kDeniesReading | kMaps);
    if (!claim.IsGranted()) return kErrorSharingViolation;
    NextContent next;
    if (Error error = next.Begin(file)) return error;
    if (Error error = CopyAll(old.Number(), next.Number())) return error;
    return next.SetTimes(status) ? next.PutInPlace(rights) : ErrorFromErrno(errno);
}

Error Copy(std::string_view from, std::string_view to, bool overwrite) {
    NextContent next;
    const Error error = BeginCopy(from, NativePath(to), overwrite, {}, next);
    return error ? error : next.PutInPlace();
}

// Over a slow way, what waits in memory would all go at the end, and nothing would be heard for minutes.
static std::function<bool(size_t bytes)> FlushedEach(size_t most, const NextContent& next,
                                                     const std::function<bool(size_t bytes)>& goesOn) {
    return [&, most, waiting = size_t{0}](size_t bytes) mutable {
        waiting += bytes;
        if (waiting >= most) {
            const int64_t start = Ticks();
            fdatasync(next.Number());  // a failure is met again when the copy is put in place
            if (Ticks() - start < kTicksPerSecond) most *= 2;
            waiting = 0;
        }
        return goesOn(bytes);
    };
}

Error CopyWhile(std::string_view from, std::string_view to, const std::function<bool(size_t bytes)>& goesOn) {
    NextContent next;
    const Error error = BeginCopy(from, NativePath(to), true, FlushedEach(1 << 17, next, goesOn), next);
    return error ? error : next.PutInPlace();
}

struct CopyBatch::Copy {
    ChooseMoment moment;
    Done done;
    NextContent next;
};

CopyBatch::CopyBatch() = default;
CopyBatch::~CopyBatch() = default;

void CopyBatch::Add(std::string_view from, const fs::path& to, const std::function<bool(size_t bytes)>& goesOn,
                    ChooseMoment moment, Done done) {
    constexpr size_t kMost = 64;  // are open until then
    auto copy = std::make_unique<Copy>();
    copy->moment = std::move(moment);
    copy->done = std::move(done);
    const auto carry = FlushedEach(1 << 23, copy->next, goesOn);
    constexpr int kMostPasses = 3;
    Error error = BeginCopy(from, to, true, carry, copy->next, kMostPasses, m_copies.empty());
    if (error == kErrorIoPending) {  // who has turns must not wait for others
        Finish();
        error = BeginCopy(from, to, true, carry, copy->next, kMostPasses);
    }
    if (error) return copy->done(error, {});
    m_copies.push_back(std::move(copy));
    if (m_copies.size() == kMost) Finish();
}

void CopyBatch::Finish() {
    const auto copies = std::exchange(m_copies, {});
    if (copies.empty()) return;
    // They may lie on several disks; most lie on one, which is clean after the first.
    const int one = copies.front()->next.Number();
    struct stat flushed, status;
    const bool isFlushed = copies.size() > 1 && fstat(one, &flushed) == 0 && syncfs(one) == 0;
    for (const auto& copy : copies) {
        const bool isThere = isFlushed && fstat(copy->next.Number(), &status) == 0 && status.st_dev == flushed.st_dev;
        copy->done(isThere ? copy->next.PutFlushedInPlace(copy->moment) : copy->next.PutInPlace(-1, copy->moment),
                   copy->next.Old());
    }
}

}  // namespace platform
