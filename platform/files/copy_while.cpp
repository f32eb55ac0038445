#include "platform/files/copy_while.h"

#include <cerrno>
#include <optional>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "platform/files/databases.h"
#include "platform/files/native.h"
#include "platform/files/next_content.h"
#include "platform/files/path.h"
#include "platform/files/place.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr int kStep = 20;  // milliseconds: the times of files move in smaller steps
constexpr int kLongestTransaction = 10'000;
constexpr int kMostPasses = 3;  // through a source that is written meanwhile

// A source, and its copy beside the target.
struct Copying {
    File source;
    struct stat status = {};  // of the source, as it was copied
    NextContent next;
    Version replaced = {};  // whoever saves the target from then on keeps what he has saved

    Error Begin(std::string_view from, const std::optional<fs::path>& to, bool overwrite);
    Error Carry(const GoesOn& goesOn, int mostPasses);
    void End();
    Error PutInPlace() { return next.PutInPlace({.version = replaced}); }

private:
    Error CarryChanged(std::vector<size_t>& sums, const GoesOn& goesOn);
    bool WasWritten();

    Place m_target;
};

Error Copying::Begin(std::string_view from, const std::optional<fs::path>& to, bool overwrite) {
    if (Error error = source.Open(from, Access::Read, Share::ReadWrite)) return error;
    if (Error error = to ? m_target.FindNative(*to, NextContent::kLink) : kErrorPathNotFound) return error;
    if (fstat(source.Descriptor(), &status) != 0) return ErrorFromErrno(errno);
    if (m_target.Holds(status)) return kErrorSharingViolation;  // the same file under another spelling
    if (struct stat there; m_target.Look(there))
        replaced = VersionOf(InfoOf(there));
    else if (errno != ENOENT)
        return ErrorFromErrno(errno);
    if (!overwrite && replaced != Version()) return kErrorFileExists;
    if (Error error = next.Begin(m_target)) return error;
    // Whoever else writes there would meet a full disk meanwhile.
    return HasRoom(PathOfOpen(next.Number()), static_cast<uint64_t>(status.st_size)) ? 0 : kErrorDiskFull;
}

// All of it, and then what somebody has written meanwhile: 996 if he never rests.
Error Copying::Carry(const GoesOn& goesOn, int mostPasses) {
    std::vector<size_t> sums;
    for (int left = mostPasses; left > 0; --left) {
        for (int waited = 0; IsHalfChanged(source.Descriptor()); waited += kStep) {
            UndoCutChange(source.Descriptor());
            if (waited >= kLongestTransaction) return kErrorIoIncomplete;
            Sleep(kStep);
            if (!goesOn(0)) return kErrorOperationAborted;
            WasWritten();  // counts from here on
        }
        bool isInVain = false;  // the last pass might be so for minutes
        const auto carry = [&](size_t bytes) { return !(isInVain = left == 1 && WasWritten()) && goesOn(bytes); };
        const Error error = CarryChanged(sums, carry);
        if (error && !isInVain) return error;
        if (!isInVain && !WasWritten()) return End(), 0;
        Sleep(kStep);
    }
    return kErrorIoIncomplete;
}

// Only the pieces that differ from those of the last pass, of which `sums` tells.
Error Copying::CarryChanged(std::vector<size_t>& sums, const GoesOn& goesOn) {
    std::vector<char> piece(1 << 14);  // small: who may end a copy wants to do so soon, however slow the way is
    const auto size = static_cast<uint64_t>(status.st_size);  // who goes on writing must not keep it going
    sums.resize(size / piece.size() + 1);
    if (Error error = source.Seek(0)) return error;
    for (size_t i = 0, got; i * piece.size() < size; ++i) {
        if (Error error = source.Read(piece.data(), piece.size(), got)) return error;
        const size_t sum = std::hash<std::string_view>()({piece.data(), got});
        if (std::exchange(sums[i], sum) == sum) got = 0;
        const auto at = static_cast<off_t>(i * piece.size());
        if (got && lseek(next.Number(), at, SEEK_SET) != at) return ErrorFromErrno(errno);
        if (Error error = WriteAll(next.Number(), piece.data(), got)) return error;
        if (!goesOn(got)) return kErrorOperationAborted;
    }
    return ftruncate(next.Number(), static_cast<off_t>(source.Position())) == 0 ? 0 : ErrorFromErrno(errno);
}

// Since the last look. Whoever replaces the source leaves the open one as it is.
bool Copying::WasWritten() {
    const struct stat former = status;
    return fstat(source.Descriptor(), &status) != 0 || status.st_size != former.st_size ||
           FileTimeOf(status.st_mtim) != FileTimeOf(former.st_mtim);
}

void Copying::End() {
    struct stat copy;
    next.TakeTimes(status);
    if (IsReadOnly(status) && fstat(next.Number(), &copy) == 0) fchmod(next.Number(), copy.st_mode & ~S_IWUSR);
    source.Close();
}

// Over a slow way, what waits in memory would all go at the end, and nothing would be heard for minutes.
GoesOn FlushedEach(size_t most, const NextContent& next, const GoesOn& goesOn) {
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

}  // namespace

Error Copy(std::string_view from, std::string_view to, bool overwrite) {
    const GoesOn goesOn = [](size_t) { return true; };
    Copying copy;
    Error error = copy.Begin(from, NativePath(to), overwrite);
    const int source = copy.source.Descriptor();
    if (!error) error = IsDatabase(source) ? copy.Carry(goesOn, kMostPasses) : CopyAll(source, copy.next.Number());
    if (error) return error;
    copy.End();
    return copy.PutInPlace();
}

Error CopyWhile(std::string_view from, std::string_view to, const FileInfo& replaced, const GoesOn& goesOn) {
    Copying copy;
    Error error = copy.Begin(from, NativePath(to), true);
    copy.replaced = VersionOf(replaced);
    if (!error) error = copy.Carry(FlushedEach(1 << 17, copy.next, goesOn), 1);
    return error ? error : copy.PutInPlace();
}

struct CopyBatch::Copy : Copying {
    ChooseMoment moment;
    Done done;
};

CopyBatch::CopyBatch() = default;
CopyBatch::~CopyBatch() = default;

void CopyBatch::Add(std::string_view from, const fs::path& to, const GoesOn& goesOn, ChooseMoment moment, Done done) {
    constexpr size_t kMost = 64;  // are open until then
    auto copy = std::make_unique<Copy>();
    copy->moment = std::move(moment);
    copy->done = std::move(done);
    Error error = copy->Begin(from, to, true);
    if (!error) error = copy->Carry(FlushedEach(1 << 23, copy->next, goesOn), kMostPasses);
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
        copy->done(isThere ? copy->next.PutFlushedInPlace(copy->moment) : copy->next.PutInPlace({}, copy->moment),
                   InfoOf(copy->status));
    }
}

}  // namespace platform
