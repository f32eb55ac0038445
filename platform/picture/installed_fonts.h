// The outline fonts that this computer has, beside those with which signs draw.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/picture/strike.h"

namespace platform {

std::vector<std::string> InstalledFonts();  // their names

// Null when the face is not there. What it returns stays.
const OutlineFile* FindInstalledFont(std::string_view face, bool isBold, bool isItalic);

}  // namespace platform
