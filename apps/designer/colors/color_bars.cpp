/*
 * Shows the palette as cells and passes the person's choices on to it. ColorCells knows a range of
 * slots and reports a click through the function it was given; PaletteBar has that function select
 * the slot in the palette, and its two large cells open a dialog for the colour in use. Choices
 * change the palette and not the cells: nothing here calls PaletteBar::ShowColors, which whoever
 * owns the bar must do after a change. The palette is held by reference and has to outlive the
 * widgets.
 */
#include "apps/designer/colors/color_bars.h"

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/tools/side_columns.h"
#include "platform/window/command_button.h"
#include "platform/window/layout.h"

namespace designer {
namespace {

constexpr int kFirstCell = 1034, kBackgroundCell = 1067, kForegroundCell = 1068;
constexpr int kSmall = 22, kLarge = 30;  // sides of cells, in pixels

}  // namespace

ColorCells::ColorCells(const Palette& palette, int first, int end, Choose choose) : m_palette(palette), m_first(first) {
    setContextMenuPolicy(Qt::PreventContextMenu);  // the right button chooses, and the window has a menu
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(4, 4, 4, 4);
    grid->setSpacing(3);
    for (int slot = first; slot < end; ++slot) {
        // The cell keeps its own copy of the function and of the slot, since both are gone when
        // the constructor ends.
        auto* cell = new CPaletteButton(kSmall, [=](PaletteSide side) { choose(side, slot); });
        // Numbers go by the slot and not by the place in the grid: slot 5 gets 1039 even where a
        // range starts at 4.
        platform::SetNumber(*cell, kFirstCell + slot);
        // Places count from the start of the range. With 2 columns and a first slot of 16, slot 19
        // lies in row 3 / 2 = 1, column 3 % 2 = 1.
        grid->addWidget(cell, (slot - first) / SideColumns(), (slot - first) % SideColumns());
        m_cells.push_back(cell);
    }
}

void ColorCells::OnDoubleClick(const std::function<void()>& run) {
    for (CPaletteButton* cell : m_cells) cell->OnDoubleClick(run);
}

// Both marks may fall on the same cell. A slot outside the range marks none, which suits a colour
// that isn't among these cells.
void ColorCells::ShowColors(int foreground, int background) {
    for (int i = 0; i < static_cast<int>(m_cells.size()); ++i) {
        const int slot = m_first + i;
        m_cells[static_cast<size_t>(i)]->SetBulbColor(m_palette.Slot(slot));
        m_cells[static_cast<size_t>(i)]->SetMarks(slot == foreground, slot == background);
    }
}

PaletteBar::PaletteBar(Palette& palette, platform::Commands& commands)
    : m_palette(palette),
      m_foreground(new CPaletteButton(kLarge)),
      m_background(new CPaletteButton(kLarge)),
      m_standard(new ColorCells(palette, 0, Palette::kStandardSlots,
                                [&palette](PaletteSide side, int slot) { palette.Select(side, slot); })) {
    setContextMenuPolicy(Qt::PreventContextMenu);
    platform::SetNumber(*m_foreground, kForegroundCell);
    platform::SetNumber(*m_background, kBackgroundCell);
    // The large cells get no function for choosing, as they show what is in use and stand for no
    // slot.
    m_foreground->OnDoubleClick([this] { EditColor(kForeground); });
    m_background->OnDoubleClick([this] { EditColor(kBackground); });
    QBoxLayout* colors = platform::Row({m_foreground, m_background});
    auto* buttons = new QGridLayout;
    // Fills the rows from the left in the order of the list: with 2 columns, the third command
    // starts the second row.
    for (int i = 0; int command : std::initializer_list<int>{kSwapColors, kPickColor, kCustomColorBar, kQuadMode}) {
        buttons->addWidget(platform::MakeToolButton(commands, command), i / SideColumns(), i % SideColumns());
        ++i;
    }
    for (QLayout* part : std::initializer_list<QLayout*>{colors, buttons})
        part->setSpacing(2), part->setAlignment(Qt::AlignHCenter);
    QBoxLayout* column = platform::Column({colors, buttons, m_standard});
    column->setContentsMargins(0, 4, 0, 0);
    column->setSpacing(2);
    setLayout(column);
}

void PaletteBar::ShowColors() {
    m_foreground->SetBulbColor(m_palette.Color(kForeground));
    m_background->SetBulbColor(m_palette.Color(kBackground));
    m_standard->ShowColors(m_palette.SlotOf(kForeground), m_palette.SlotOf(kBackground));
}

void PaletteBar::EditColor(PaletteSide side) {
    // The dialog starts from the colour in use, and the palette stays as it is unless the person
    // accepts.
    CDlgEditPattern dialog(this, m_palette.Color(side), m_palette);
    if (dialog.exec() == QDialog::Accepted) m_palette.SetColor(side, dialog.GetPattern());
}

}  // namespace designer
