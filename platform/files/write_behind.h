// For long files that are flushed once they are whole. What was written goes to the disk while the next part is made,
// and its memory goes to later parts: on virtual machines it takes longer to get fresh memory than to fill it.
#pragma once

#include <cstdint>

#include "platform/files/file.h"

namespace platform {

class WriteBehind {
public:
    explicit WriteBehind(const File& file) : m_file(file) {}

    // After each part, of some megabytes. What goes wrong on the disk may be told here alone, not by the flush.
    [[nodiscard]] Error GoOn();

private:
    static constexpr uint64_t kKept = 128 << 20;  // in memory, and all of shorter files

    const File& m_file;
    uint64_t m_begun = 0;  // up to there the disk is at work
    uint64_t m_left = 0;   // up to there nothing is in memory any more
};

}  // namespace platform
