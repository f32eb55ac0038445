// Chunks of a sequence for what comes from no sequence file: videos, and frames that operators hand over. Each function
// writes one to the start of `memory`, which has room for the sign's longest, and gives it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/bulb_layout.h"
#include "common/frame_records.h"

using FrameChunk = std::span<std::byte>;

FrameChunk MakeStart(std::span<std::byte> memory, const SignSize& sign, uint32_t frameCount, uint32_t runTime);

struct PictureFrame {
    FrameChunk chunk;
    std::span<std::byte> bulbs;  // in it, for the caller to fill
};
PictureFrame MakePicture(std::span<std::byte> memory, const SignSize& sign, const tag_LX_GRP_HDR& header);

FrameChunk MakeEnd(std::span<std::byte> memory, uint32_t number);
