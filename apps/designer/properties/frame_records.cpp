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

// What changes without the sheet: the number when frames are inserted before this one, and how its picture is packed
// when it is saved.
struct Outside {
    uint16_t number = 0;
    int32_t bulbMethod = 0;
};

Outside Exchange(CLxFrame& frame, const Outside& with) {
    Outside former{frame.GetFrameNumber()};
    frame.SetFrameNumber(with.number);
    if (auto* graphic = dynamic_cast<CLxGphFrame*>(&frame)) {
        former.bulbMethod = graphic->GphHdr()->bulbMethod;
        graphic->GphHdr()->bulbMethod = with.bulbMethod;
    }
    return former;
}

}  // namespace

FrameRecords::FrameRecords(CLxFrame& frame) {
    const Outside outside = Exchange(frame, {});
    ForRecords(frame,
               [this](std::span<std::byte> record) { m_bytes.insert(m_bytes.end(), record.begin(), record.end()); });
    Exchange(frame, outside);
}

void FrameRecords::PutBack(CLxFrame& frame) const {
    const Outside outside = Exchange(frame, {});
    auto kept = m_bytes.begin();
    ForRecords(frame, [&kept](std::span<std::byte> record) {
        std::copy_n(kept, record.size(), record.begin());
        kept += static_cast<std::ptrdiff_t>(record.size());
    });
    Exchange(frame, outside);
}

}  // namespace designer
