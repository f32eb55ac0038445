// What reads and writes files as a whole.
#include <cerrno>
#include <functional>

#include <fcntl.h>

#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/next_content.h"
#include "platform/files/place.h"
#include "platform/files/share_marks.h"

namespace platform {
namespace {

constexpr auto kLink = NextContent::kLink;

// Replaces `target`. The new content is open as `next` then, with the marks of its holder from before anybody else
// could see it.
Error ReplaceWith(std::string_view newFile, std::string_view target, const Terms& terms, NativeFile& next) {
    Place from, place;
    if (Error error = from.Find(newFile, kLink)) return error;
    if (Error error = place.Find(target, kLink)) return error;
    if (!from.MayChange() || !place.MayChange()) return kErrorAccessDenied;
    // The holder of the target goes on with this descriptor, so it has to allow writing if the
    // former one did.
    next = from.Open(terms.marks & kWrites ? O_RDWR : O_RDONLY);
    if (!next) return ErrorFromErrno(errno);
    if (!from.MayRead(next.Number())) return kErrorAccessDenied;
    PlaceMarks(next.Number(), terms.marks);
    Error error = PutInPlace(next, from, place, terms);
    // Only a source on another disk leads on to the copy; success and all other errors end here.
    if (error != kErrorNotSameDevice) return error;
    if (!next) next = from.Open(O_RDONLY);

    NextContent copy;
    if ((error = copy.Begin(place)) || (error = CopyAll(next.Number(), copy.Number()))) return error;
    PlaceMarks(copy.Number(), terms.marks);
    if ((error = copy.PutInPlace(terms))) return error;
    // Removed only once the copy is in place: whatever fails before that leaves the source where
    // it was.
    from.Remove();
    next = copy.Take();
    return 0;
}

}  // namespace

Error Replace(std::string_view newFile, std::string_view target) {
    NativeFile next;
    return ReplaceWith(newFile, target, {}, next);
}

Error Replace(std::string_view newFile, File& target) {
    if (!target.IsOpen()) return kErrorInvalidHandle;
    NativeFile next;
    Error error = ReplaceWith(newFile, target.m_path, {target.m_descriptor, target.m_marks}, next);
    if (error) return error;
    // Takes over the old descriptor and closes it on return, while `target` goes on with the new
    // content. After an error, `target` still has its old one.
    NativeFile former(std::exchange(target.m_descriptor, next.Release()));
    return 0;
}

Error File::Lend(int descriptor, const std::function<Error(File&)>& write) {
    File file;
    file.m_marks = kWrites;
    file.m_descriptor = descriptor;
    const Error error = write(file);
    // The descriptor is only borrowed from NextContent. Without this, `file` would close it at the
    // end, before the content is put in place.
    file.m_descriptor = -1;
    return error;
}

Error WriteWhole(std::string_view path, const WriteContents& write, const ChooseMoment& moment) {
    Place target;
    if (Error error = target.Find(path, kLink)) return error;
    NextContent next;
    if (Error error = next.Begin(target)) return error;
    // `write` fills the new content only. If it fails, the target has not been replaced.
    if (Error error = File::Lend(next.Number(), write)) return error;
    return next.PutInPlace({}, moment);
}

Error WriteWhole(File& target, const WriteContents& write, const ChooseMoment& moment) {
    if (!target.IsOpen()) return kErrorInvalidHandle;
    if (!(target.m_marks & kWrites)) return kErrorAccessDenied;
    Place place;
    if (Error error = place.Find(target.m_path, kLink)) return error;
    NextContent next;
    if (Error error = next.Begin(place)) return error;
    if (Error error = File::Lend(next.Number(), write)) return error;
    // Before the content is put in place, so that nobody finds it there without the marks of its
    // holder.
    PlaceMarks(next.Number(), target.m_marks);
    if (Error error = next.PutInPlace({target.m_descriptor, target.m_marks}, moment)) return error;
    NativeFile former(std::exchange(target.m_descriptor, next.Take().Release()));
    return 0;
}

static WriteContents AllOf(std::string_view bytes) {
    // Holds only a view of the bytes, so they have to outlive the call in which this is used.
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
    // Wherever the holder had got to, reading begins at the start; the former position is not
    // restored.
    if (Error error = source.Seek(0)) return error;
    struct stat status;  // nobody is to take a file for empty whose size can't be told
    if (fstat(source.Descriptor(), &status) != 0) return ErrorFromErrno(errno);
    const auto size = static_cast<uint64_t>(status.st_size);
    // Refused before any memory is taken for it.
    if (size > limit) return kErrorNotEnoughMemory;
    bytes.resize(size);
    size_t got;
    Error error = source.Read(bytes.data(), bytes.size(), got);
    // If the file has become shorter since it was measured, the rest would be zeros that it never
    // contained.
    bytes.resize(got);
    return error;
}

// Calls `change` again, with bytes read anew, whenever somebody else was faster, so it must not
// count on being called once. If it returns false, nothing is written, and that is a success. A
// missing file is given to it as empty.
Error ChangeWhole(std::string_view path, const std::function<bool(std::string& bytes)>& change) {
    Place target;
    if (Error error = target.Find(path, kLink)) return error;
    NextContent turn;
    if (Error error = turn.Begin(target, NextContent::Kind::Change)) return error;
    const auto read = [path](std::string& bytes) {
        const Error error = ReadWhole(path, bytes);
        return error == kErrorFileNotFound ? Error() : error;
    };
    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        std::string former, now;
        NextContent next;
        struct stat there;
        if (Error error = next.Begin(target)) return error;
        // Taken before the content is read, so that a change in between doesn't go with the newer
        // version.
        const Version seen = target.LookAnew(there) ? VersionOf(InfoOf(there)) : Version();
        if (Error error = read(former)) return error;
        std::string bytes = former;
        if (!change(bytes)) return 0;
        // Some shares tell no computer that another one has the turn.
        const auto replace = [&](const std::function<Error()>& put) {
            const Error error = read(now);
            // If another computer has added a line since `former` was read, `now` differs and
            // nothing is put in place. kErrorIoIncomplete then starts the next attempt, which
            // begins with that line.
            return error ? error : now == former ? put() : kErrorIoIncomplete;
        };
        if (Error error = WriteAll(next.Number(), bytes.data(), bytes.size())) return error;
        if (Error error = next.PutInPlace({.version = seen}, replace); error != kErrorIoIncomplete) return error;
    }
    // Each attempt was overtaken by somebody else's change.
    return kErrorSharingViolation;
}

}  // namespace platform
