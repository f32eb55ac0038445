// The palette in the main window: the two colours in use with the standard ones below them, and the person's own.
#pragma once

#include <QWidget>
#include <vector>

#include "apps/designer/palette_cell.h"
#include "platform/window/commands.h"

namespace designer {

class ColorCells : public QWidget {
public:
    // Those of the slots from `first` up to `end`.
    ColorCells(Palette& palette, int first, int end);
    void ShowColors();

private:
    Palette& m_palette;
    const int m_first;
    std::vector<CPaletteButton*> m_cells;
};

class PaletteBar : public QWidget {
public:
    PaletteBar(Palette& palette, platform::Commands& commands);
    void ShowColors();

private:
    Palette& m_palette;
    CPaletteButton* m_foreground;
    CPaletteButton* m_background;
    ColorCells* m_standard;
};

}  // namespace designer
