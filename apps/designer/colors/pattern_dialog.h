// The dialogs in which colours are made and chosen.
#pragma once

#include <functional>
#include <optional>

#include "apps/designer/colors/palette.h"
#include "apps/designer/colors/pattern_editor.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class ColorCells;
class CPaletteButton;
class PatternGrid;

// Edits a pattern bulb by bulb, or a single colour:
//
//     CDlgEditPattern dialog(this, LX_RGB64, color);
//     if (dialog.exec() == QDialog::Accepted) color = dialog.Color();
class CDlgEditPattern : public CLxCmnDialog {
public:
    // The colours of the palette can be taken over.
    CDlgEditPattern(QWidget* parent, const BulbPattern& pattern, const Palette& palette);
    CDlgEditPattern(QWidget* parent, tag_LX_SIGN_COLOR format, const SLxBulbValue& color);

    const BulbPattern& GetPattern() const { return m_editor.Pattern(); }
    SLxBulbValue Color() const { return m_editor.Color(); }

private:
    QLayout* MakeSliders();
    void ShowPattern();

    PatternEditor m_editor;
    PatternGrid* m_grid = nullptr;  // none for a single colour
    CPaletteButton* m_preview;
};

// Chooses colours of the palette for something else than the tools, with the left and the right button. Each choice
// counts at once.
class CDlgSelectColor : public CLxCmnDialog {
public:
    using Choose = std::function<void(PaletteSide side, int slot)>;

    // The slots that are chosen now, -1 for none. Without a background only the left button chooses.
    CDlgSelectColor(QWidget* parent, const Palette& palette, int foreground, std::optional<int> background,
                    Choose choose);

private:
    void ShowChoice();

    const Palette& m_palette;
    int m_foreground;
    std::optional<int> m_background;
    ColorCells *m_standard, *m_own;
};

}  // namespace designer
