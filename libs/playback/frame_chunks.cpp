/*
 * Builds start, picture and end chunks in memory that the caller provides. The returned spans
 * point into that memory, so the next chunk written there replaces the previous one. A picture
 * comes back with its bulbs still to be filled in.
 */
#include "libs/playback/frame_chunks.h"

#include <algorithm>

#include "common/four_cc.h"
#include "libs/datafile/chunk_writer.h"

namespace {

// The record has 16 bits for this: 70000 becomes 65535 instead of wrapping round to 4464.
uint16_t FrameNumber(uint32_t number) {
    return static_cast<uint16_t>(std::min<uint32_t>(number, UINT16_MAX));
}

FrameChunk Written(std::span<std::byte> memory, const ChunkWriter& out) {
    return memory.first(out.Size());
}

template <class Record>
FrameChunk MakeRecord(std::span<std::byte> memory, uint32_t kind, const Record& record) {
    ChunkWriter out(memory);
    out.Put(kind, std::as_bytes(std::span(&record, 1)), sizeof record);
    return Written(memory, out);
}

}  // namespace

FrameChunk MakeStart(std::span<std::byte> memory, const SignSize& sign, uint32_t frameCount, uint32_t runTime) {
    // The braces zero the fields that are not set below.
    tag_LX_SOS_FRM start{};
    start.rows = static_cast<uint16_t>(sign.rows);
    start.columns = static_cast<uint16_t>(sign.columns);
    start.color = sign.color;
    start.pixelTech = LX_LED;
    start.runTime = runTime;
    start.thumbnailFrame = 1;
    start.frameCount = FrameNumber(frameCount);
    return MakeRecord(memory, FourCC("sos "), start);
}

PictureFrame MakePicture(std::span<std::byte> memory, const SignSize& sign, const tag_LX_GRP_HDR& header) {
    ChunkWriter out(memory);
    PictureFrame frame;
    out.List(FourCC("grp "), [&] {
        out.Put(FourCC("grph"), std::as_bytes(std::span(&header, 1)), sizeof header);
        // The room for the bulbs is opened within the list, so that the list's size includes it.
        frame.bulbs = out.Open(FourCC("bulb"), sign.FrameBytes());
    });
    frame.chunk = Written(memory, out);
    return frame;
}

FrameChunk MakeEnd(std::span<std::byte> memory, uint32_t number) {
    tag_LX_EOS_FRM end{};
    end.frame.frameNumber = FrameNumber(number);
    return MakeRecord(memory, FourCC("end "), end);
}
