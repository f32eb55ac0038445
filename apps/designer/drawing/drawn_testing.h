// For tests: what an edit lights, as text. A frame of one colour on which only the edit has drawn.
#pragma once

#include <string>

#include "apps/designer/drawing/edit_object.h"

namespace designer {

inline std::string TextOf(const ConstBulbView& picture, const BulbRect& area) {
    std::string lines;
    for (int row = area.top; row < area.bottom; ++row) {
        for (int column = area.left; column < area.right; ++column) {
            SLxBulbValue value;
            picture.layout.GetBulbPixel(static_cast<uint32_t>(row), static_cast<uint32_t>(column), picture.bulbs,
                                        value);
            lines += value == SLxBulbValue{} ? '.' : '#';
        }
        lines += '\n';
    }
    return lines;
}

// The foreground is lit and the background dark.
inline std::string Drawn(CLxEditObj& edit, const BulbRect& area) {
    FramePicture picture({64, 64, LX_MONO4});
    edit.SetForegroundPattern(BulbPattern(LX_MONO4, {.red = 3}));
    edit.SetBackgroundPattern(BulbPattern(LX_MONO4));
    edit.Draw(picture);
    return TextOf(picture.Shown(), area);
}

// A picture with the lit bulbs of a text; the rest is dark.
inline FramePicture PictureOf(const SLxBulbLayout& layout, const std::string& lines, const SLxBulbValue& color) {
    BulbPicture bulbs(layout.rows, layout.columns, layout.color);
    uint32_t row = 0, column = 0;
    for (char c : lines) {
        if (c == '\n') {
            ++row;
            column = 0;
        } else if (++column; c == '#') {
            bulbs.layout.SetBulbPixel(row, column - 1, bulbs.bulbs.data(), color);
        }
    }
    FramePicture picture(layout);
    picture.Load(bulbs.bulbs.data());
    return picture;
}

}  // namespace designer
