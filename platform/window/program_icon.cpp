/*
 * Paints the icon from a grid of 7 by 7 round lamps on a dark tile, anew for each of seven sizes
 * instead of scaling one picture.
 */
#include "platform/window/program_icon.h"

#include <QPainter>
#include <string_view>

namespace platform {
namespace {

constexpr int kSide = 7;
// '#' is a lit lamp. Each row needs kSide characters, as Draw() reads that many unchecked.
constexpr std::string_view kLamps[kSide] = {
    ".......", "..###..", ".#...#.", ".#...#.", ".#...#.", "..###..", ".......",
};

QPixmap Draw(int side) {
    QPixmap picture(side, side);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(32, 36, 42));
    painter.drawRoundedRect(0, 0, side, side, side / 8.0, side / 8.0);
    const double cell = static_cast<double>(side) / kSide;
    for (int row = 0; row < kSide; ++row) {
        for (int column = 0; column < kSide; ++column) {
            const bool isLit = kLamps[row][static_cast<size_t>(column)] == '#';
            // Below 48 pixels a cell is under 7 wide, and unlit lamps are left out.
            if (!isLit && side < 48) continue;
            painter.setBrush(isLit ? QColor(255, 176, 32) : QColor(58, 64, 72));
            // Share of the cell left free on each side: lit lamps fill 92 percent of its width,
            // unlit ones half.
            const double gap = isLit ? 0.04 : 0.25;
            painter.drawEllipse(
                QRectF((column + gap) * cell, (row + gap) * cell, (1 - 2 * gap) * cell, (1 - 2 * gap) * cell));
        }
    }
    return picture;
}

}  // namespace

QIcon ProgramIcon() {
    QIcon icon;
    for (int side : {16, 24, 32, 48, 64, 128, 256}) icon.addPixmap(Draw(side));
    return icon;
}

}  // namespace platform
