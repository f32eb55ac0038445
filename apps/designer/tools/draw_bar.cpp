/*
 * Builds a column of tool buttons over a grid of option buttons, and keeps the grid in step with
 * the tool in use. Tools and options are both commands, and a button does no more than show the
 * action of its command. A chosen option is stored in the tools of the workbench, which then tells
 * its listeners; the check marks read the same tools back. ShowOptions has to be called from
 * outside when the tool or the colour format changes, and fills the grid anew if the list of
 * options is another one.
 */
#include "apps/designer/tools/draw_bar.h"

#include <QFrame>
#include <QToolButton>
#include <algorithm>
#include <iterator>
#include <memory>

#include "apps/designer/drawing/tool_table.h"
#include "apps/designer/tools/side_columns.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/icons.h"
#include "platform/window/spin_box.h"

namespace designer {

using namespace platform;

namespace {

struct OptionRow {
    int option;
    const char* tip;
    const char* icon;
};

// The number of an option is also the number of its command, and the tip serves as the text of the
// command, too.
constexpr OptionRow kOptions[] = {
    {2552, "Large Circle Brush", "<circle cx='8' cy='8' r='5' fill='currentColor'/>"},
    {2553, "Medium Circle Brush", "<circle cx='8' cy='8' r='3' fill='currentColor'/>"},
    {2554, "Small Circle Brush", "<circle cx='8' cy='8' r='1.5' fill='currentColor'/>"},
    {2555, "Large Square Brush", "<path d='M3.5 3.5h9v9h-9z' fill='currentColor'/>"},
    {2556, "Medium Square Brush", "<path d='M5.5 5.5h5v5h-5z' fill='currentColor'/>"},
    {2557, "Small Square Brush", "<path d='M7 7h2v2h-2z' fill='currentColor'/>"},
    {2558, "Large Left Diagonal Brush", "<path d='M3 3l10 10'/>"},
    {2559, "Medium Left Diagonal Brush", "<path d='M5 5l6 6'/>"},
    {2560, "Small Left Diagonal Brush", "<path d='M6.5 6.5l3 3'/>"},
    {2561, "Large Right Diagonal Brush", "<path d='M13 3l-10 10'/>"},
    {2562, "Medium Right Diagonal Brush", "<path d='M11 5l-6 6'/>"},
    {2563, "Small Right Diagonal Brush", "<path d='M9.5 6.5l-3 3'/>"},
    {2564, "Outline", "<path d='M2.5 4.5h11v7h-11z'/>"},
    {2565, "Outline and Fill", "<path d='M2.5 4.5h11v7h-11z'/><path d='M5 7h6v2h-6z' fill='currentColor'/>"},
    {2566, "Fill", "<path d='M2.5 4.5h11v7h-11z' fill='currentColor'/>"},
    {2567, "Copy Paste Style", "<path d='M2.5 4.5h11v7h-11z' fill='currentColor'/><path d='M5 8h6' stroke='gray'/>"},
    {2568, "Add Paste Style", "<path d='M8 3.5v9M3.5 8h9'/>"},
    {2569, "Outline Paste Style", "<circle cx='8' cy='8' r='5.5'/><circle cx='8' cy='8' r='2' fill='currentColor'/>"},
    {2570, "Subtract Paste Style", "<path d='M3.5 8h9'/>"},
    {2571, "Mask Paste Style", "<circle cx='6' cy='8' r='4'/><circle cx='10' cy='8' r='4'/>"},
    {2572, "Invert Paste Style",
     "<circle cx='8' cy='8' r='5.5'/><path d='M8 2.5a5.5 5.5 0 0 1 0 11z' fill='currentColor'/>"},
    {2573, "One Pixel Thick Line", "<path d='M2 8.5h12'/>"},
    {2574, "Two Pixel Thick Line", "<path d='M2 8h12' stroke-width='2'/>"},
    {2575, "Four Pixel Thick Line", "<path d='M2.5 8h11' stroke-width='4' stroke-linecap='butt'/>"},
    {2576, "Eight Pixel Thick Line", "<path d='M2.5 8h11' stroke-width='7' stroke-linecap='butt'/>"},
    {2577, "User Specified Line", "<path d='M2 4.5h12M2 8h7M12.5 8v6M9.5 11h6'/>"},
    {2578, "One Pixel Tool", "<path d='M7.5 7.5h1v1h-1z' fill='currentColor'/>"},
    {2579, "2x3 Pixel Tool", "<path d='M6.5 7h3v2h-3z' fill='currentColor'/>"},
    {2580, "4x5 Pixel Tool", "<path d='M5.5 6h5v4h-5z' fill='currentColor'/>"},
    {2581, "8x9 Pixel Tool", "<path d='M3.5 4h9v8h-9z' fill='currentColor'/>"},
    {2582, "16x17 Pixel Tool", "<path d='M1.5 2h13v12h-13z' fill='currentColor'/>"},
};

constexpr int kLineWidth = 2585;

constexpr int kToolIcon = 20, kOptionIcon = 16;  // pixels

// Without a focus policy a click leaves the keyboard where it was. The button has no parent yet: a
// layout must take it, or the caller deletes it.
QToolButton* ButtonFor(QAction* action, int iconSide) {
    auto* button = new QToolButton;
    button->setDefaultAction(action);
    button->setIconSize({iconSide, iconSide});
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

// Where the side bars have two columns the brushes get three, as the table lists them in sets of
// large, medium and small; with four columns it stays at four.
int BrushColumns() {
    return std::max(SideColumns(), 3);
}

// The box lets up to 999 be typed, more than a byte holds, so the binding to the width has its own
// range of 0 to 255.
bool AskLineWidth(uint8_t& width, QWidget* parent) {
    CLxCmnDialog dialog(5097, "Line Width", parent);
    auto* box = Make<SpinBox>(kLineWidth);
    box->setRange(0, 999);
    box->SetStepRange(1, 255);
    dialog.SetContents(Form({{"&Line Width:", box}}));
    dialog.Bind(kLineWidth, width, 0, 255);
    return dialog.exec() == QDialog::Accepted;
}

}  // namespace

DrawBar::DrawBar(Workbench& bench, Commands& commands)
    : m_bench(bench), m_commands(commands), m_options(new QGridLayout) {
    // Comes first, because the buttons below and RoomForOptions ask for the actions of these
    // commands.
    AddCommands();
    // Options chosen elsewhere take the same way as a click here. The function holds this bar, so
    // it may be called just while the bar lives.
    bench.chooseOption = [this](int option) { Choose(option); };
    auto* tools = new QGridLayout;
    for (int i = 0; const ToolRow& row : ToolRows()) {
        // Filled row by row: with two columns, button 5 goes to row 2, column 1.
        tools->addWidget(ButtonFor(commands.Action(row.command), kToolIcon), i / SideColumns(), i % SideColumns());
        ++i;
    }
    auto* line = new QFrame;
    line->setFrameShape(QFrame::HLine);
    line->setFrameShadow(QFrame::Sunken);
    for (QGridLayout* grid : {tools, m_options}) grid->setSpacing(0);
    m_options->setAlignment(Qt::AlignTop | Qt::AlignHCenter);
    m_options->setContentsMargins(0, 0, 0, 0);
    auto* options = new QWidget;
    options->setLayout(m_options);
    options->setMinimumSize(RoomForOptions());
    QBoxLayout* column = Column({tools, line, options, Stretch()});
    column->setContentsMargins(2, 2, 2, 2);
    column->setSpacing(4);
    setLayout(column);
    ShowOptions();
}

// That of the brushes, which are most, so that what lies below and beside the bar stays where it is.
QSize DrawBar::RoomForOptions() const {
    // Made for measuring only. It never gets a parent, so the unique_ptr is its one owner.
    const std::unique_ptr<QToolButton> brush(ButtonFor(m_commands.Action(kFirstBrush), kOptionIcon));
    // Rows are rounded up: 12 brushes in 3 columns take (12 + 2) / 3 = 4 rows, and a 13th would
    // begin a fifth.
    const int count = kFirstFillStyle - kFirstBrush, columns = BrushColumns(), rows = (count + columns - 1) / columns;
    return {columns * brush->sizeHint().width(), rows * brush->sizeHint().height()};
}

void DrawBar::AddCommands() {
    for (const ToolRow& row : ToolRows()) {
        // The number of the tool is copied, as both functions are called long after this loop.
        const auto choose = [this, tool = row.tool] { m_bench.ChooseTool(tool); };
        const auto isChosen = [this, tool = row.tool] { return m_bench.tools.tool == tool; };
        m_commands.Add({{row.command, row.text, row.key, row.tip, choose, CheckedIf(isChosen)}});
        m_commands.SetIcon(row.command, LineIcon(row.icon));
        m_commands.Action(row.command)->setToolTip(ToQt(row.barTip));
    }
    for (const OptionRow& row : kOptions) {
        m_commands.Add({{row.option, row.tip, "", row.tip, [this, option = row.option] { Choose(option); },
                         CheckedIf([this, option = row.option] { return m_bench.tools.IsChosen(option); })}});
        m_commands.SetIcon(row.option, LineIcon(row.icon));
    }
}

void DrawBar::Choose(int option) {
    m_bench.tools.Choose(option);
    // The option stays chosen even if the dialog is cancelled. Listeners are told after it closes,
    // so they see the width as it was left.
    if (option == kOtherLineWidth) AskLineWidth(m_bench.tools.lineWidth, this);
    m_bench.choiceChanged(Choice::Option);
}

void DrawBar::ShowOptions() {
    const std::vector<int> wanted = m_bench.tools.Options(m_bench.palette.Format());
    // With the same list the buttons stay, and no work is done for a change that doesn't touch the
    // options.
    if (wanted == m_shown) return;
    m_shown = wanted;
    // takeAt hands over the item, but not its widget, so both are disposed of here. The button may
    // be the one whose click led here, so it is deleted later, and hidden at once to be out of
    // sight until then.
    while (QLayoutItem* item = m_options->takeAt(0)) {
        item->widget()->deleteLater();
        item->widget()->hide();
        delete item;
    }
    // The first option tells whether these are brushes; an empty list has no front to ask.
    const int columns = !wanted.empty() && wanted.front() == kFirstBrush ? BrushColumns() : SideColumns();
    for (int i = 0; int option : wanted) {
        m_options->addWidget(ButtonFor(m_commands.Action(option), kOptionIcon), i / columns, i % columns);
        ++i;
    }
    m_commands.Update();
}

}  // namespace designer
