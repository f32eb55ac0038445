// The picture of one frame, as thumbnails show it.
#pragma once

#include <cstddef>
#include <vector>

#include "libs/datafile/sequence_file.h"

// Its raw bulbs. Empty for a frame without a picture, and for one that is damaged.
std::vector<std::byte> FrameBulbs(CLxSequenceFile& file, int number);
