#include "platform/files/mapped_file.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <memory>

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/files/disk_kind.h"
#include "platform/files/lost_pages.h"
#include "platform/files/native.h"
#include "platform/files/share_marks.h"
#include "platform/files/slow_folders.h"

namespace platform {
namespace {

constexpr uint64_t kRoomToGrow = uint64_t{16} << 30;  // addresses are free: four times what a 32-bit format can hold

// Makes the file at least `end` bytes long, with real disk space behind `begin`: writing to a hole in a mapped file
// that the disk cannot fill would end the process.
Error TakeSpace(int descriptor, uint64_t begin, uint64_t end) {
    struct stat status;
    if (fstat(descriptor, &status) != 0) return ErrorFromErrno(errno);
    int result;
    do result = posix_fallocate(descriptor, static_cast<off_t>(begin), static_cast<off_t>(end - begin));
    while (result == EINTR);
    if (result == 0) return 0;
    if (ftruncate(descriptor, status.st_size) != 0) return kErrorDiskFull;
    return ErrorFromErrno(result);
}

// The first bytes of a file, in memory of their own.
class Fetched {
public:
    explicit Fetched(uint64_t size)
        : m_base(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0)), m_size(size) {}
    ~Fetched() {
        if (m_base != MAP_FAILED) munmap(m_base, m_size);
    }
    Fetched(const Fetched&) = delete;
    Fetched& operator=(const Fetched&) = delete;

    void Read(int file) {
        constexpr uint64_t kPiece = 1 << 20;
        uint64_t at = 0;
        while (m_base != MAP_FAILED && m_isWanted && at < m_size) {
            const ssize_t got = pread(file, static_cast<std::byte*>(m_base) + at, std::min(kPiece, m_size - at),
                                      static_cast<off_t>(at));
            if (got <= 0) return;
            at += static_cast<uint64_t>(got);
        }
        m_isWhole = at == m_size;
    }
    void GiveUp() { m_isWanted = false; }

    bool PutTo(void* base) {
        if (!m_isWhole || mprotect(m_base, m_size, PROT_READ) != 0) return false;
        if (mremap(m_base, m_size, m_size, MREMAP_MAYMOVE | MREMAP_FIXED, base) != base) return false;
        m_base = MAP_FAILED;
        return true;
    }

private:
    void* m_base;
    const uint64_t m_size;
    bool m_isWhole = false;
    std::atomic<bool> m_isWanted = true;
};

}  // namespace

Error MappedFile::Map(File& file, uint64_t size, bool writable) {
    Unmap();
    if (!file.IsOpen()) return kErrorInvalidHandle;
    if (writable && !(file.m_marks & kWrites)) return kErrorAccessDenied;
    // Opened once more, so that the mapping has a mark of its own: the file may be closed before it, or mapped twice.
    NativeFile own(open(PathOfOpen(file.Descriptor()).c_str(), (writable ? O_RDWR : O_RDONLY) | O_CLOEXEC));
    if (!own) return ErrorFromErrno(errno);
    if (!Claim(own.Number(), kMaps, 0).IsGranted()) return kErrorSharingViolation;

    struct stat status;
    if (fstat(own.Number(), &status) != 0) return ErrorFromErrno(errno);
    auto fileSize = static_cast<uint64_t>(status.st_size);
    if (size == 0) size = fileSize;
    if (size == 0) return kErrorInvalidData;
    if (writable) {
        if (Error error = TakeSpace(own.Number(), 0, size)) return error;
    } else if (size > fileSize) {
        return kErrorHandleEof;
    }

    // A writable mapping reaches beyond the end of the file from the start; what the file grows by is simply there.
    uint64_t reserved = writable ? std::max(kRoomToGrow, size) : size;
    int protection = writable ? PROT_READ | PROT_WRITE : PROT_READ;
    void* base = mmap(nullptr, reserved, protection, MAP_SHARED, own.Number(), 0);
    if (base == MAP_FAILED) return ErrorFromErrno(errno);
    if (!writable && !WatchForLostPages(base, size)) {
        munmap(base, reserved);
        return kErrorNotEnoughMemory;
    }
    m_base = static_cast<std::byte*>(base);
    m_size = size;
    m_reserved = reserved;
    m_descriptor = own.Release();
    m_writable = writable;
    return 0;
}

Error MappedFile::Resize(uint64_t size) {
    if (!m_writable) return kErrorAccessDenied;
    if (size == 0) return kErrorInvalidParameter;
    if (size > m_reserved) return kErrorNotEnoughMemory;
    Error error = size > m_size ? TakeSpace(m_descriptor, m_size, size) : SetLength(m_descriptor, size);
    if (error == 0) m_size = size;
    return error;
}

Error MappedFile::Flush() {
    return msync(m_base, m_size, MS_SYNC) == 0 ? 0 : ErrorFromErrno(errno);
}

Error MappedFile::GetInfo(FileInfo& info) const {
    struct stat status;
    if (fstat(m_descriptor, &status) != 0) return ErrorFromErrno(errno);
    info = InfoOf(status);
    return 0;
}

void MappedFile::LetReplace() {
    if (m_base) DropMarks(m_descriptor, kMaps);
}

void MappedFile::FetchFromShare() {
    if (!m_base || m_writable) return;
    const auto fetched = std::make_shared<Fetched>(m_size);
    const auto file = std::make_shared<OwnedFd>(fcntl(m_descriptor, F_DUPFD_CLOEXEC, 0));
    Thread fetching("files", [=] {
        if (DiskKindOf(PathOfOpen(**file)) != DiskKind::Own) fetched->Read(**file);
        file->Close();
    });
    if (!fetching.Join(kFolderPatience)) {
        fetched->GiveUp();
        LeaveBehind(std::move(fetching));
    } else if (fetched->PutTo(m_base)) {
        NativeFile closing(std::exchange(m_descriptor, -1));  // that could take long as well
    }
}

void MappedFile::Unmap() {
    if (!m_base) return;
    if (!m_writable) EndWatch(m_base);
    munmap(m_base, m_reserved);
    NativeFile closing(std::exchange(m_descriptor, -1));
    m_base = nullptr;
    m_size = 0;
    m_writable = false;
}

}  // namespace platform
