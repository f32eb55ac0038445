// Single pictures compressed with Cinepak, each a key frame of its own.
#pragma once

#include <string>
#include <string_view>

#include "platform/picture/pixels.h"

namespace platform {

// Takes 16 and 24 bits. Empty when the codec cannot hold the picture: width and height must be multiples of four.
std::string EncodeCinepak(const ConstPixels& picture);

// Into a picture of 16 or 24 bits that has the size of the encoded one. Bytes behind the frame do not matter. False
// when it is damaged; the picture may then hold parts.
bool DecodeCinepak(std::string_view bytes, const Pixels& picture);

}  // namespace platform
