// Frames in words: their kind, and all that there is to say of those without a picture.
#pragma once

#include <string>

#include "libs/datafile/frame.h"

namespace designer {

const char* KindOf(uint32_t kind);  // of a chunk: "Graphic"

bool HasPicture(const CLxFrame* frame);
std::string TextOf(const CLxFrame& frame);  // of one without a picture, or with one that is too damaged to be shown

}  // namespace designer
