// The text of a frame, edited like a letter.
#pragma once

#include <functional>

#include "apps/designer/colors/palette_cell.h"
#include "apps/designer/text/letter_bar.h"
#include "apps/designer/text/text_pad.h"
#include "apps/designer/workbench.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class CDlgTextFrameEdit : public CLxCmnDialog {
public:
    // Takes the edited text, and the colour for all of it when the person has chosen one. The dialog may call it more
    // than once.
    using Take = std::function<void(const CodedText& text, const std::optional<BulbPattern>& color)>;

    CDlgTextFrameEdit(const CodedText& text, BulbSize area, Workbench& bench, Take take, QWidget* parent = nullptr);

    void accept() override;

private:
    LetterBar* MakeBar();
    void ShowFormat();
    void ShowColors();
    void ChooseColor();
    void CheckSpelling();
    bool Convert();  // false when the person doesn't want to, or the text has no room
    void ShowMenu(QPoint place);

    Workbench& m_bench;
    const Take m_take;
    TextPad* m_pad;
    LetterBar* m_bar;
    std::optional<BulbPattern> m_color;
    CPaletteButton* m_foreground;
    CPaletteButton* m_background;
};

}  // namespace designer
