// The palette in windows: its colours to choose from, and the two in use.
#pragma once

#include <QWidget>
#include <vector>

#include "apps/designer/colors/palette_cell.h"
#include "platform/window/commands.h"

namespace designer {

class ColorCells : public QWidget {
public:
    using Choose = std::function<void(PaletteSide side, int slot)>;

    // Those of the slots from `first` up to `end`.
    ColorCells(const Palette& palette, int first, int end, Choose choose);
    void ShowColors(int foreground, int background);  // the slots to mark
    void OnDoubleClick(const std::function<void()>& run);

private:
    const Palette& m_palette;
    const int m_first;
    std::vector<CPaletteButton*> m_cells;
};

class PaletteBar : public QWidget {
public:
    PaletteBar(Palette& palette, platform::Commands& commands);
    void ShowColors();

private:
    void EditColor(PaletteSide side);

    Palette& m_palette;
    CPaletteButton* m_foreground;
    CPaletteButton* m_background;
    ColorCells* m_standard;
};

}  // namespace designer
