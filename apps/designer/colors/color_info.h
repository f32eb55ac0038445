// The colours in use and the one under the pointer, in numbers.
#pragma once

#include <QWidget>

#include "apps/designer/colors/palette_cell.h"

namespace designer {

class ColorInfo : public QWidget {
public:
    ColorInfo();

    void ShowColors(const Palette& palette);
    void ShowPositionColor(const SLxBulbValue& levels);

private:
    CPaletteButton* m_foreground;
    CPaletteButton* m_background;
};

}  // namespace designer
