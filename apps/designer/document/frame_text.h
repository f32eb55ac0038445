// Frames in words: their kind, and all that there is to say of those without a picture.
#pragma once

#include <string>

#include "common/bulb_layout.h"
#include "libs/datafile/frame.h"

namespace designer {

const char* KindOf(uint32_t kind);  // of a chunk: "Graphic"

std::string SignText(const SignSize& sign);  // "16 X 80 RGB16M"

bool HasPicture(const CLxFrame* frame);
std::string TextOf(const CLxFrame& frame);  // of one without a picture, or with one that is too damaged to be shown

}  // namespace designer
