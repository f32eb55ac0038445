// A whole file in memory. A writable one grows in place: its base never moves, so addresses into it stay good until it
// is unmapped.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/files/file.h"

namespace platform {

class MappedFile {
public:
    MappedFile() = default;
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;
    ~MappedFile() { Unmap(); }

    // Maps `size` bytes, or the whole file with 0. A writable mapping beyond the end makes the file longer, with the
    // disk space taken at once (112 when there is none); a reader cannot go beyond it (38). An empty file cannot be
    // mapped (13). While the mapping exists, nobody replaces, cuts or deletes the file (1224, 32), this process
    // included: what the mapping shows stays. Programs outside of the suite may cut the file; what a reader then lacks
    // are zeros.
    Error Map(File& file, uint64_t size, bool writable);
    Error Resize(uint64_t size);  // writable ones only; the base stays
    Error Flush();
    void Unmap();

    // From now on others may replace or delete the file. What is mapped stays as it is all the same.
    void LetReplace();

    Error GetInfo(FileInfo& info) const;  // of the file, without a name

    // For a window that goes on reading: what lies on a share comes into memory, at the same base. A page that is still
    // there would stop the window for as long as the share hangs. Without effect when that takes too long.
    void FetchFromShare();

    std::byte* Base() const { return m_base; }
    uint64_t Size() const { return m_size; }

private:
    std::byte* m_base = nullptr;
    uint64_t m_size = 0;
    uint64_t m_reserved = 0;  // address range that a writable mapping can grow into
    int m_descriptor = -1;    // of our own, so that the file may be closed
    bool m_writable = false;
};

}  // namespace platform
