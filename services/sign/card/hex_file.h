// The programs of controller cards, kept as text files in the Intel HEX format.
#pragma once

#include <cstdint>
#include <string_view>

#include "driver/card/card_interface.h"

namespace signservice {

enum class HexResult { Read, NotOpened, NoRecord, Damaged, TooLong };

// Leaves `image` without a length unless the file was read to its end.
HexResult ReadHexImage(std::string_view path, EPLD_IMAGE& image);

}  // namespace signservice
