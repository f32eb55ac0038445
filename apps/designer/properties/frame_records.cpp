#include "apps/designer/properties/frame_records.h"

#include <algorithm>
#include <initializer_list>

#include "libs/datafile/graphic_frame.h"

namespace designer {
namespace {

bool IsDrawn(uint32_t chunk) {
    const std::initializer_list<uint32_t> drawn = {FourCC("bulb"), FourCC("tblb"), FourCC("txth"), FourCC("ttxt"),
                                                   FourCC("tinf")};
    return std::ranges::find(drawn, chunk) != drawn.end();
}

// Calls use(bytes) for each record. While a file is edited they keep their places and sizes.
template <class Use>
void ForRecords(CLxFrame& frame, Use use) {
    if (!dynamic_cast<CLxGphFrame*>(&frame)) return use(frame.Content());
    for (ChunkWalk walk(frame.Content()); walk.AtChunk(); walk.Next())
        if (!IsDrawn(walk.Kind())) use(walk.Chunk());
}

}  // namespace

// Without the frame's number, which changes when others are inserted before it.
FrameRecords::FrameRecords(CLxFrame& frame) {
    const uint16_t number = frame.GetFrameNumber();
    frame.SetFrameNumber(0);
    ForRecords(frame,
               [this](std::span<std::byte> record) { m_bytes.insert(m_bytes.end(), record.begin(), record.end()); });
    frame.SetFrameNumber(number);
}

void FrameRecords::PutBack(CLxFrame& frame) const {
    const uint16_t number = frame.GetFrameNumber();
    auto kept = m_bytes.begin();
    ForRecords(frame, [&kept](std::span<std::byte> record) {
        std::copy_n(kept, record.size(), record.begin());
        kept += static_cast<std::ptrdiff_t>(record.size());
    });
    frame.SetFrameNumber(number);
}

}  // namespace designer
