// What the properties sheet changes in a frame, kept for Cancel: its header, fields, entries and commands, but neither
// the picture nor the text that people draw and type in the window meanwhile.
#pragma once

#include <cstddef>
#include <vector>

#include "libs/datafile/frame.h"

namespace designer {

class FrameRecords {
public:
    FrameRecords() = default;
    explicit FrameRecords(CLxFrame& frame);

    void PutBack(CLxFrame& frame) const;  // into the frame that they were taken from

    friend bool operator==(const FrameRecords&, const FrameRecords&) = default;

private:
    std::vector<std::byte> m_bytes;
};

}  // namespace designer
