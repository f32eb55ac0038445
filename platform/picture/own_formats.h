// Kinds of picture files that the library lacks.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/picture/bitmap.h"

namespace platform {

bool IsPhotoshop(std::string_view file);
std::optional<Bitmap> ReadPhotoshop(std::string_view file);  // all layers together, with 24 bits
std::string WritePhotoshop(const Bitmap& bitmap);            // of 1, 8 or 24 bits

// The small picture that most PostScript files hold, since few can run them.
std::optional<Bitmap> ReadPreview(std::string_view postScript);
std::string WritePostScript(const Bitmap& greys);  // with such a picture

std::string WriteMacPaint(const Bitmap& bitmap);     // black and white on a page of 576 x 720, made smaller if need be
std::string WriteWordPerfect(const Bitmap& bitmap);  // of 1, 4 or 8 bits
std::string WriteTarga(const Bitmap& bitmap, const Bitmap* alpha);  // alpha: of 8 bits, or null

}  // namespace platform
