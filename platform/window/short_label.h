// A text of one line that may get less room than it needs. What is cut off is whole in its tip.
#pragma once

#include <QLabel>

namespace platform {

// Wants the width that its longest text needed, so that the texts beside it stand still.
class ShortLabel : public QLabel {
public:
    ShortLabel();

    void Show(const QString& text);

    QSize sizeHint() const override { return {m_widest, QLabel::sizeHint().height()}; }
    QSize minimumSizeHint() const override { return {minimumWidth(), QLabel::minimumSizeHint().height()}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    int m_widest = 0;
};

}  // namespace platform
