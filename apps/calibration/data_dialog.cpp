/*
 * Takes a copy of all corrections out of the document when the dialog opens, shows it as one long
 * list, and finds a lamp in it by arithmetic instead of by search. The two spin boxes hold row and
 * column counted from one; a change of either ends in GoTo, which turns the pair into a place in
 * the list. That works only while the list keeps the order in which LampsOf filled it. In module
 * mode the spin boxes are held to the first row or column of a module. Saving as text writes the
 * same rows in the same order.
 */
#include "apps/calibration/data_dialog.h"

#include <QLabel>
#include <QRadioButton>
#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace calibration {

using platform::Make;
using platform::SpinBox;

namespace {

// The numbers run on from 1001, so kList is 1002 and kModuleMode 1006; the tests reach the
// controls by them.
enum Control { kSaveAsText = 3, kFile = 1001, kList, kRow, kColumn, kPixelMode, kModuleMode };

// Column by column.
std::vector<CorrectedLamp> LampsOf(CLxCalDocument& document) {
    const auto data = document.GetData();
    const auto rows = static_cast<int>(document.GetRows()), columns = static_cast<int>(document.GetCols());
    std::vector<CorrectedLamp> lamps;
    lamps.reserve(data.size());
    // The data lies row by row and the list is to run column by column, so the loops turn it
    // round. With 256 rows and 512 columns, row 24 of column 13 comes from data[23 * 512 + 12] and
    // lands at place 12 * 256 + 23 = 3095.
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row)
            lamps.push_back({row + 1, column + 1, data[static_cast<size_t>(row * columns + column)]});
    return lamps;
}

}  // namespace

CDlgCalData::CDlgCalData(QWidget* parent, CLxCalDocument& document, const CLxCalAreaSettings& area)
    : CLxCmnDialog(139, "Calibration Data", parent), m_rows(static_cast<int>(document.GetRows())) {
    m_list = new platform::List<CorrectedLamp>(
        kList, {{"Row", &CorrectedLamp::row},
                {"Column", &CorrectedLamp::column},
                {"Red", [](const CorrectedLamp& lamp) { return int{lamp.value.red}; }},
                {"Green", [](const CorrectedLamp& lamp) { return int{lamp.value.green}; }},
                {"Blue", [](const CorrectedLamp& lamp) { return int{lamp.value.blue}; }}});
    m_list->setSortingEnabled(false);  // a lamp is found by its place
    // Spares the view from measuring each row; a sign of 256 by 512 has 131072 of them.
    m_list->setUniformRowHeights(true);
    m_list->setMinimumSize(360, 320);
    m_list->SetRows(LampsOf(document));
    auto* pixels = Make<QRadioButton>(kPixelMode, "&Pixel Mode");
    pixels->setChecked(true);
    SetContents(
        platform::Column({
            platform::Form(
                {{"Current Calibration File:", Make<QLabel>(kFile, platform::FileName(document.GetPath()))}}),
            {m_list, 1},
            platform::Group(
                "Go To",
                platform::Row({platform::Form({{"&Row:", Make<SpinBox>(kRow)}, {"&Column:", Make<SpinBox>(kColumn)}}),
                               platform::Column({pixels, Make<QRadioButton>(kModuleMode, "&Module Mode")}),
                               platform::Stretch()})),
        }),
        {platform::kClose, {kSaveAsText, "&Save As Text..."}});
    // AddSpin looks the spin boxes up by number, so it has to come after SetContents has put them
    // into the dialog.
    AddSpin(kRow, m_rows, area.moduleHeight);
    AddSpin(kColumn, static_cast<int>(document.GetCols()), area.moduleWidth);
    // Choosing the mode changes no value, so the signal is sent by hand to pull both boxes to the
    // start of their module. Going back to pixel mode needs nothing, as every value is allowed
    // there.
    OnClick(kModuleMode, [this] {
        for (const int number : {kRow, kColumn})
            Q_EMIT Control<SpinBox>(number)->valueChanged(Control<SpinBox>(number)->value());
    });
    OnClick(kSaveAsText, [this] { SaveAsText(); });
    // The ranges were set before the signals were connected, so nothing has selected a lamp yet.
    GoTo();
}

// In module mode only the first rows and columns of modules are there.
void CDlgCalData::AddSpin(int number, int highest, uint32_t moduleSide) {
    // A side of 0 becomes 1, which keeps the remainder below from dividing by zero; a module
    // larger than the face counts as the whole face.
    const int side = std::clamp(static_cast<int>(moduleSide), 1, highest);
    auto* spin = Control<SpinBox>(number);
    spin->setRange(1, highest);
    spin->SetStepRange(1, highest);
    // A step is one module long in module mode. With side 10 and highest 256, a step from 251
    // gives 261, is cut to 256, and the handler below brings it back to 251.
    spin->SetStepHook([=, this](int value, int step) {
        const int length = Control<QRadioButton>(kModuleMode)->isChecked() ? side : 1;
        return std::clamp(value + step * length, 1, highest);
    });
    // setValue calls this handler again with the corrected value, and that inner call does the
    // GoTo; the outer one returns without it. With side 10, 24 becomes 24 - 23 % 10 = 21.
    connect(spin, &QSpinBox::valueChanged, this, [=, this](int value) {
        const int first = value - (value - 1) % side;
        if (Control<QRadioButton>(kModuleMode)->isChecked() && first != value) return spin->setValue(first);
        GoTo();
    });
}

// The inverse of the order in LampsOf: whole columns before this one, then the rows above. Both
// values count from one and the list from zero.
void CDlgCalData::GoTo() {
    m_list->SelectRow((Control<SpinBox>(kColumn)->value() - 1) * m_rows + Control<SpinBox>(kRow)->value() - 1);
}

// The whole text is built in memory before the file is written. Cancelling the file question
// leaves without a message, while a failed write is told with its path.
void CDlgCalData::SaveAsText() {
    const auto path = platform::AskForFile({.kind = platform::FileQuestion::Save}, this);
    if (!path) return;
    std::string text;
    for (const auto& [row, column, value] : m_list->Rows())
        text += platform::Format("%-6d%-6d    %-7d%-7d%-7d\r\n", row, column, value.red, value.green, value.blue);
    if (const platform::Error error = platform::WriteWhole(*path, text)) platform::TellFailure(*path, error);
}

}  // namespace calibration
