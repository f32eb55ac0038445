/*
 * Shows the levels of red, green, blue and white for the two colours in use and for the current
 * position. The constructor builds a grid of numbered labels, and ShowLevels finds them again by
 * number, so both must keep the same order. ShowColors and ShowPositionColor fill separate columns
 * and can be called in either order.
 */
#include "apps/designer/colors/color_info.h"

#include <QGridLayout>
#include <QLabel>

#include "platform/window/controls.h"

namespace designer {
namespace {

// Four labels each, for red, green, blue and white.
constexpr int kForegroundLevels = 2702, kBackgroundLevels = 2706, kPositionLevels = 2710;
constexpr int kForegroundCell = 1069, kBackgroundCell = 1070;
constexpr int kCellSide = 48;

// Writes to four labels with successive numbers: from 2702 on, blue is 2704. Without levels, when
// a colour isn't a single one, all four show P; the default value merely gives the loop something
// to go through.
void ShowLevels(const QWidget& bar, int first, const std::optional<SLxBulbValue>& levels) {
    const SLxBulbValue value = levels.value_or(SLxBulbValue());
    for (int number = first; const uint8_t level : {value.red, value.green, value.blue, value.white})
        platform::Control<QLabel>(bar, number++)->setText(levels ? QString::number(level) : QStringLiteral("P"));
}

}  // namespace

ColorInfo::ColorInfo() : m_foreground(new CPaletteButton(kCellSide)), m_background(new CPaletteButton(kCellSide)) {
    platform::SetNumber(*m_foreground, kForegroundCell);
    platform::SetNumber(*m_background, kBackgroundCell);
    auto* grid = new QGridLayout(this);
    grid->setHorizontalSpacing(16);
    const auto add = [grid](QWidget* widget, int row, int column) {
        grid->addWidget(widget, row, column, Qt::AlignCenter);
    };
    // These labels get 0 for a number, as their text stays the same and nothing here looks them
    // up.
    for (int row = 1; const char* name : {"R", "G", "B", "W"}) add(platform::Make<QLabel>(0, name), row++, 0);
    const std::pair<const char*, int> columns[] = {
        {"Foreground", kForegroundLevels}, {"Background", kBackgroundLevels}, {"Current Position", kPositionLevels}};
    for (int column = 1; const auto& [title, first] : columns) {
        add(platform::Make<QLabel>(0, title), 0, column);
        // The row follows the number, so label first + i stands beside the i-th letter above. The
        // columns' numbers lie 4 apart, which leaves no room for a fifth level.
        for (int i = 0; i < 4; ++i) add(platform::Make<QLabel>(first + i, "0"), i + 1, column);
        ++column;
    }
    // Below the four levels, in the columns of their colours. The current position has no cell.
    add(m_foreground, 5, 1);
    add(m_background, 5, 2);
}

void ColorInfo::ShowColors(const Palette& palette) {
    m_foreground->SetBulbColor(palette.Color(kForeground));
    m_background->SetBulbColor(palette.Color(kBackground));
    ShowLevels(*this, kForegroundLevels, SingleColor(palette.Color(kForeground)));
    ShowLevels(*this, kBackgroundLevels, SingleColor(palette.Color(kBackground)));
}

void ColorInfo::ShowPositionColor(const SLxBulbValue& levels) {
    // A plain value always fills the optional, so this column shows numbers and not P.
    ShowLevels(*this, kPositionLevels, levels);
}

}  // namespace designer
