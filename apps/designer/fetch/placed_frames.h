// Frames of a sequence for any sign as frames for another one: their pictures placed, stretched and in its colours.
#pragma once

#include <vector>

#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/datafile/frame_batch.h"

namespace designer {

struct PictureArea {
    BulbRect area;  // that the whole picture comes to fill
    BulbCopy how;
};

// Those with pictures come as graphic frames, or as data frames with their fields; others as they are.
FrameBatch::Source PlacedFrames(CLxSequenceFile& source, const std::vector<int>& numbers, const SignSize& sign,
                                const PictureArea& place);

}  // namespace designer
