// A colour of the palette as a button: its bulbs, what they are in numbers, and whether something is drawn in it.
#pragma once

#include <QAbstractButton>
#include <QImage>
#include <functional>

#include "apps/designer/colors/palette.h"

namespace designer {

class CPaletteButton : public QAbstractButton {
public:
    // Hears of clicks with the left and the right button.
    using Press = std::function<void(PaletteSide side)>;

    explicit CPaletteButton(int side, Press press = {});

    void SetBulbColor(const BulbPattern& color);
    void SetMarks(bool isForeground, bool isBackground);
    void OnDoubleClick(std::function<void()> run) { m_doubleClick = std::move(run); }

    QSize sizeHint() const override { return {m_side, m_side}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    const int m_side;
    Press m_press;
    std::function<void()> m_doubleClick;
    BulbPattern m_color;
    QImage m_picture;
    bool m_isForeground = false, m_isBackground = false;
};

// A pixel for each of its bulbs.
QImage PictureOf(const BulbPattern& color);

// "Pattern", or the levels of a single colour, as its format has them.
std::string TextOf(const BulbPattern& color);

}  // namespace designer
