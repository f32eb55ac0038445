// The picture of one frame, as thumbnails show it.
#pragma once

#include "libs/datafile/sequence_file.h"
#include "platform/picture/bitmap.h"

// Empty for a frame without a picture, and for one that is damaged.
platform::Bitmap FramePicture(CLxSequenceFile& file, int number);
