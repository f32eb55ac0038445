// Fonts as files and settings carry them, for windows. Sign pictures are drawn with platform/picture/font.h alone.
#pragma once

#include <QFont>

#include "platform/picture/font_record.h"

namespace platform {

// Pixels count at 96 to the inch, whatever the screen, so that a stored font is the same size everywhere.
QFont ToQt(const FontRecord& record);
FontRecord FromQt(const QFont& font);

}  // namespace platform
