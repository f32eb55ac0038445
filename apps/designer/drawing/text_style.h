// How letters look that are typed next.
#pragma once

#include "platform/picture/font_record.h"

namespace designer {

struct TextStyle {
    platform::FontRecord font;
    int justification = 1;  // left, in the middle, right
    int charSpacing = 0;    // bulbs
    int lineSpacing = 0;
    int wordSpacing = 0;

    bool operator==(const TextStyle&) const = default;
};

}  // namespace designer
