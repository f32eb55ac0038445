/*
 * Opens files under sharing rules that the system itself does not enforce, and reads and writes
 * them through one owned descriptor. Open resolves the path to a Place, opens that, checks rights,
 * and claims marks for what it does and what it denies to others; if the name changes hands
 * meanwhile, it starts again from the path. The granted marks stay in the object, where Write and
 * SetSize consult them.
 */
#include "platform/files/file.h"

#include <cerrno>
#include <cstdlib>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/place.h"
#include "platform/files/share_marks.h"

namespace platform {
namespace {

// Fails with EEXIST or ELOOP where something has come there since the place was looked for.
NativeFile OpenAt(const Place& place, bool writes, Disposition disposition) {
    const int flags = writes ? O_RDWR : O_RDONLY;
    if (disposition != Disposition::CreateNew) {
        NativeFile file = place.Open(flags);
        if (file || errno != ENOENT || disposition == Disposition::OpenExisting) return file;
    }
    // O_EXCL makes this fail if somebody has created the file since the attempt above, so that
    // Open looks again instead of taking a stranger's file for a new one.
    if (place.MayChange()) return place.Open(flags | O_CREAT | O_EXCL, 0666);
    errno = EACCES;
    return NativeFile();
}

}  // namespace

File::File(File&& other) noexcept {
    *this = std::move(other);
}

File& File::operator=(File&& other) noexcept {
    if (this == &other) return *this;
    Close();
    // The other object is left with -1, so its destructor does not close the descriptor that has
    // moved here.
    m_descriptor = std::exchange(other.m_descriptor, -1);
    m_marks = other.m_marks;
    m_path = std::move(other.m_path);
    return *this;
}

File::~File() {
    Close();
}

Error File::Open(std::string_view path, Access access, Share share, Disposition disposition) {
    Close();
    // CreateAlways empties the file, so it needs the right to write even where the caller asks
    // only to read.
    bool writes = access == Access::ReadWrite || disposition == Disposition::CreateAlways;
    bool deniesWriting = share != Share::ReadWrite, deniesReading = share == Share::None;
    uint32_t ours =
        kReads | (writes ? kWrites : 0) | (deniesWriting ? kDeniesWriting : 0) | (deniesReading ? kDeniesReading : 0);
    // The mirror of `ours`: the marks of others that rule this opening out. Reading with
    // Share::ReadWrite gives kReads here and conflicts only with kDeniesReading; writing with
    // Share::None sets all four on both sides.
    uint32_t theirs =
        kDeniesReading | (writes ? kDeniesWriting : 0) | (deniesWriting ? kWrites : 0) | (deniesReading ? kReads : 0);

    for (int attempt = 0; attempt < kMostReplacements; ++attempt) {
        Place place;
        const auto link = disposition == Disposition::CreateNew ? Place::LastLink::Kept : Place::LastLink::Followed;
        if (Error error = place.Find(path, link)) return error;
        NativeFile file = OpenAt(place, writes, disposition);
        if (!file && errno == EEXIST && disposition == Disposition::CreateNew) return kErrorFileExists;
        if (!file && (errno == EEXIST || errno == ELOOP)) continue;  // it has come there at this moment
        if (!file) return ErrorFromErrno(errno);
        struct stat status;
        if (fstat(file.Number(), &status) != 0) return ErrorFromErrno(errno);
        if (!S_ISREG(status.st_mode) || (writes && IsReadOnly(status)) || !place.MayRead(file.Number()) ||
            (writes && !place.MayChange()))
            return kErrorAccessDenied;
        {
            Claim claim(file.Number(), ours, theirs);
            // The name may have passed to another file between opening and claiming. The claim
            // would then guard a file that is no longer there, so the next attempt begins with the
            // path.
            if (!place.Holds(status)) continue;
            if (!claim.IsGranted()) return kErrorSharingViolation;
        }
        // Only now, with the claim granted: a refused opening must leave the content as it was.
        if (disposition == Disposition::CreateAlways)
            if (Error error = SetLength(file.Number(), 0)) return error;
        m_descriptor = file.Release();
        m_marks = ours;
        m_path = path;
        return 0;
    }
    return kErrorSharingViolation;
}

Error File::OpenUnnamed(std::string_view folder) {
    Close();
    Place place;
    if (Error error = place.Find(Join(folder, "new"))) return error;
    if (!place.MayChange()) return kErrorAccessDenied;
    // "new" above only served to find the folder; mkostemp replaces the six X in this buffer by a
    // name that is free.
    std::string name = place.Path().parent_path() / "new-XXXXXX";
    const int file = mkostemp(name.data(), O_CLOEXEC);  // nobody else has a right to it in this moment, either
    if (file < 0) return ErrorFromErrno(errno);
    // Without a name nobody else can open it by path, and the system frees its space once the last
    // descriptor is closed.
    unlink(name.c_str());
    m_descriptor = file;
    m_marks = kReads | kWrites;
    return 0;
}

void File::Close() {
    // The member is -1 before the temporary owner closes the descriptor, so a second Close finds
    // nothing left to close.
    NativeFile closing(std::exchange(m_descriptor, -1));
}

Error File::Read(void* data, size_t size, size_t& got) {
    auto to = static_cast<char*>(data);
    // One read may give less than was asked for, so it goes on until `size` or the end of the
    // file. The end is no error: with 20000 bytes and pieces of 16384, the second call returns 0
    // and sets `got` to 3616.
    for (got = 0; got < size;) {
        ssize_t count = read(m_descriptor, to + got, size - got);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return ErrorFromErrno(errno);
        if (count == 0) break;
        got += static_cast<size_t>(count);
    }
    return 0;
}

Error File::Write(const void* data, size_t size) {
    // A closed file passes this check, so the error then comes from the descriptor -1 and not from
    // missing rights.
    if (IsOpen() && !(m_marks & kWrites)) return kErrorAccessDenied;
    return WriteAll(m_descriptor, data, size);
}

Error File::Seek(uint64_t position) {
    return lseek(m_descriptor, static_cast<off_t>(position), SEEK_SET) < 0 ? ErrorFromErrno(errno) : 0;
}

uint64_t File::Position() const {
    off_t position = lseek(m_descriptor, 0, SEEK_CUR);
    // A failure looks like the beginning of the file; callers cannot tell the two apart.
    return position < 0 ? 0 : static_cast<uint64_t>(position);
}

uint64_t File::Size() const {
    struct stat status;
    return fstat(m_descriptor, &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
}

Error File::SetSize(uint64_t size) {
    if (IsOpen() && !(m_marks & kWrites)) return kErrorAccessDenied;
    return SetLength(m_descriptor, size);
}

Error File::Flush() {
    return fsync(m_descriptor) == 0 ? 0 : ErrorFromErrno(errno);
}

}  // namespace platform
