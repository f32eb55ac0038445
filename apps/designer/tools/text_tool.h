// The Text tool: texts are typed into a frame, and moved with the mouse. Keys, caret and the looks chosen on the bars
// serve whatever text a part of the view offers.
#pragma once

#include "apps/designer/view/view_part.h"
#include "platform/window/window_timer.h"

namespace designer {

// False, and nothing happens, for a key that means nothing to texts.
bool TypeInto(CLxTextEdit& text, const QKeyEvent& key);

class TextTool : public ViewPart {
public:
    explicit TextTool(CLxeditView& view);

    void PaintOver(QPainter& painter) override;
    bool Press(const PointerPlace& place) override;
    void Move(const PointerPlace& place) override;
    void Release(const PointerPlace& place) override;
    bool Key(const QKeyEvent& key) override;
    CLxTextEdit* Text() const override;
    void TextChanged() override;

private:
    QRect CaretPlace() const;
    void BeginNextLine();

    QPoint m_pressed;  // the bulb
    QPoint m_grip;     // from the text's corner to there
    bool m_isMoving = false;
    platform::WindowTimer m_blinking;
    bool m_isCaretLit = true;
};

}  // namespace designer
