// Cameras, telephones and screens mix colours of lights of their own. Their pictures carry a profile that tells which.
#pragma once

#include <span>

#include "platform/picture/pixels.h"

namespace platform {

// Pixels of 24 bits get the colours that everybody else means by red, green and blue. Those with a profile for
// printers, or a damaged one, stay as they are.
void MixByProfile(const Pixels& pixels, std::span<const unsigned char> profile);

}  // namespace platform
