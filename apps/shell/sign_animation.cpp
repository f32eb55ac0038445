/*
 * Draws a board of 40 by 16 lamps over which a word runs from right to left. The timer moves
 * m_shift by one column and asks for a repaint, and paintEvent looks up each lamp through IsLit.
 * While the timer rests, all lamps are dark.
 */
#include "apps/shell/sign_animation.h"

#include <QPainter>
#include <algorithm>
#include <string_view>

namespace shell {
namespace {

constexpr std::string_view kWord[] = {
    " ###  ####  #   #  ###  #### ", "#   # #   # #   #   #   #   #", "#   # #   # #   #   #   #   #",
    "#   # ####  #   #   #   #   #", "#   # # #    # #    #   #   #", "#   # #  #   # #    #   #   #",
    " ###  #   #   #    ###  #### ",
};
constexpr int kLetters = static_cast<int>(std::size(kWord)), kWordLength = static_cast<int>(kWord[0].size());
constexpr int kRows = 16, kColumns = 40, kGap = 16;
constexpr int kPeriod = 90;  // milliseconds for a column

const QColor kPanel(24, 26, 30), kDark(48, 50, 56), kLit(255, 176, 32);

// The word is 7 rows high and so lies in rows 4 to 10 of 16. Columns repeat after 29 of the word
// and 16 of gap: with a shift of 44 the last lamp asks for column 83, which becomes 38 and is
// dark.
bool IsLit(int row, int column) {
    row -= (kRows - kLetters) / 2;
    column %= kWordLength + kGap;
    return row >= 0 && row < kLetters && column < kWordLength && kWord[row][column] == '#';
}

}  // namespace

SignAnimation::SignAnimation()
    : m_timer([this] {
          m_shift = (m_shift + 1) % (kWordLength + kGap);
          update();
      }) {
    setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::MinimumExpanding);
}

void SignAnimation::Play(bool plays) {
    if (plays == Plays()) return;
    plays ? m_timer.Start(kPeriod) : m_timer.Stop();
    update();
}

QSize SignAnimation::sizeHint() const {
    // Seven pixels for a lamp make 280 by 112.
    return QSize(kColumns, kRows) * 7;
}

void SignAnimation::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(kPanel);
    painter.drawRoundedRect(rect(), 4, 4);

    // One lamp more in each direction leaves a margin of half a lamp. At 280 by 112 the height
    // decides: 112 / 17 is about 6.6.
    const double pitch = std::min(width() / (kColumns + 1.0), height() / (kRows + 1.0));
    painter.translate((width() - pitch * kColumns) / 2, (height() - pitch * kRows) / 2);
    for (int row = 0; row < kRows; ++row) {
        for (int column = 0; column < kColumns; ++column) {
            painter.setBrush(Plays() && IsLit(row, column + m_shift) ? kLit : kDark);
            painter.drawEllipse(QRectF((column + 0.15) * pitch, (row + 0.15) * pitch, pitch * 0.7, pitch * 0.7));
        }
    }
}

}  // namespace shell
