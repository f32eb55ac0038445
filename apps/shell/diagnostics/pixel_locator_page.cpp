/*
 * Draws the cross at the current lamp, moves it with the keys and collects marked lamps with their
 * place on the driver board. The methods share m_lamp, m_marked and m_isStarted: Move changes the
 * lamp and calls Draw, Mark adds to the list, and ShowTexts then brings labels and buttons in
 * line. Marks hold for one sign and one driver size, so before either changes, or the sign is
 * blanked, the person is asked whether existing marks may go. VerifyDialog works on the same list,
 * and the report is made from it.
 */
#include "apps/shell/diagnostics/pixel_locator_page.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>

#include "apps/shell/text_report.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/hot_keys.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/lists.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kDimLevel = 127;  // of LED signs that are lit all over

// --- The list of marked lamps

struct MarkedRow {
    // The lamp's place in the list of marks, counted from 1. Delete needs it to find the lamp
    // again.
    int number;
    DefectiveLamp lamp;
};

// Edits the page's own list of marks through a reference, so deletions stay however the dialog is
// closed, and the list must outlive the dialog.
class VerifyDialog : public CLxCmnDialog {
public:
    VerifyDialog(QWidget* parent, std::vector<DefectiveLamp>& marked, std::function<void()> print)
        : CLxCmnDialog(141, "Verify Marked Pixels", parent), m_marked(marked) {
        const auto text = [](std::string (DefectiveLamp::*part)() const) {
            return [part](const MarkedRow& row) { return (row.lamp.*part)(); };
        };
        m_list = new List<MarkedRow>(kList, {{"Pixel#", &MarkedRow::number},
                                             {"Display", text(&DefectiveLamp::Display)},
                                             {"Driver Location", text(&DefectiveLamp::Driver)},
                                             {"Pixel Location In Driver", text(&DefectiveLamp::OnDriver)},
                                             {"Problem", text(&DefectiveLamp::Problem)}});
        m_list->setMinimumSize(fontMetrics().averageCharWidth() * 110, fontMetrics().height() * 14);
        SetContents(Column({{m_list, 1}}), {kClose, {kDelete, "&Delete Pixel"}, {kPrint, "&Print"}});
        OnClick(kDelete, [this] { Delete(); });
        // Printing runs while this dialog is still open. The dialog closes afterwards even if the
        // person cancels the question where the report should go.
        OnClick(kPrint, [this, print = std::move(print)] {
            print();
            accept();
        });
        Fill();
    }

private:
    enum { kList = 1001, kDelete, kPrint };

    void Fill() {
        std::vector<MarkedRow> rows;
        for (const DefectiveLamp& lamp : m_marked) rows.push_back({static_cast<int>(rows.size()) + 1, lamp});
        m_list->SetRows(std::move(rows));
    }

    void Delete() {
        const std::vector<int> selected = m_list->SelectedRows();
        if (selected.empty()) {
            Ask({"There are no pixels selected to delete!", "", PromptIcon::Warning});
            return;
        }
        if (!SaysYes("Are you sure that you want to delete the selected pixel(s)?")) return;
        std::vector<int> numbers;  // rows may stand in another order
        for (const int row : selected) numbers.push_back(m_list->Rows()[static_cast<size_t>(row)].number);
        // Deleting from the highest number down keeps the lower ones true. With 2 and 5 selected,
        // removing 2 first would move the fifth lamp to fourth place, and the lamp after it would
        // be erased instead.
        std::ranges::sort(numbers, std::greater());
        for (const int number : numbers) m_marked.erase(m_marked.begin() + number - 1);
        m_list->clearSelection();
        // The remaining lamps are numbered from 1 again, so that numbers and places in m_marked
        // agree for the next deletion.
        Fill();
    }

    std::vector<DefectiveLamp>& m_marked;
    List<MarkedRow>* m_list;
};

}  // namespace

// --- The page

PixelLocatorPage::PixelLocatorPage()
    : SignTestPage(151), m_keys(*this, [this](const QKeyEvent& key) { return TakeKey(key); }) {
    auto* row = Make<QLabel>(kRow);
    row->setToolTip(
        ToQt("Use the up and down arrow keys to select the row.\n"
             "(Shift and Ctrl keys can be used in combination with the arrow keys)"));
    auto* column = Make<QLabel>(kColumn);
    column->setToolTip(
        ToQt("Use the left and right arrow keys to select the column.\n"
             "(Shift and Ctrl keys can be used in combination with the arrow keys)"));
    SetContents(Column({
        SignControls(),
        Row({Group("Driver Size", Column({Make<QRadioButton>(kSmallDrivers, "&8 x 16"),
                                          Make<QRadioButton>(kLargeDrivers, "&16 x 32"), Stretch()})),
             {Group("Pixel", Form({{"Row:", row},
                                   {"Column:", column},
                                   {"Driver Location:", Make<QLabel>(kDriver)},
                                   {"Pixel Position in Driver:", Make<QLabel>(kPlaceOnDriver)}})),
              1},
             Column({Make<QPushButton>(kStart, "S&tart"), Make<QPushButton>(kBlank, "&Blank Sign"),
                     Make<QCheckBox>(kInvert, "&Invert"), Stretch()})}),
        Row({Make<QPushButton>(kStuckOn, "Stuck On   F5"),
             Make<QPushButton>(kStuckOff, "Stuck Off   F6"),
             {new QLabel(ToQt("Pixels Marked:"))},
             {Make<QLabel>(kMarked), 1},
             Make<QPushButton>(kClearList, "Clear &List"),
             Make<QPushButton>(kVerify, "&Verify")}),
        Stretch(),
    }));
    row->setFocusPolicy(Qt::StrongFocus);  // for the keys
    // Checked before toggled is connected, so building the page doesn't run ChooseDrivers. It
    // matches m_drivers, which starts at 0. Listening to the other button alone is enough, as it
    // toggles whichever of the two is chosen.
    Control<QRadioButton>(kSmallDrivers)->setChecked(true);
    connect(Control<QRadioButton>(kLargeDrivers), &QRadioButton::toggled, this, [this] { ChooseDrivers(); });
    connect(Control<QCheckBox>(kInvert), &QCheckBox::toggled, this, [this] {
        if (HasSign()) Draw();
    });
    OnClick(kStart, [this] { Start(); });
    OnClick(kBlank, [this] { Blank(); });
    OnClick(kStuckOn, [this] { Mark(true); });
    OnClick(kStuckOff, [this] { Mark(false); });
    OnClick(kClearList, [this] {
        MayLoseMarks();
        ShowTexts();
    });
    OnClick(kVerify, [this] { Verify(); });
    SignChanged();
}

void PixelLocatorPage::SignChanged() {
    m_marked.clear();
    m_lamp = {};
    m_isStarted = m_isDimmed = false;
    ShowTexts();
}

// False when the person wants to keep them.
bool PixelLocatorPage::MayLoseMarks() {
    if (!m_marked.empty() &&
        !SaysYes("All marked pixels and their information will be lost.  Are you sure you want to continue?"))
        return false;
    m_marked.clear();
    return true;
}

void PixelLocatorPage::ChooseDrivers() {
    const int chosen = Control<QRadioButton>(kLargeDrivers)->isChecked();
    if (chosen == m_drivers) return;
    if (!MayLoseMarks()) {
        // Checking the old button again fires toggled once more and calls this method anew. That
        // call stops at the comparison above, because chosen and m_drivers agree again.
        Control<QRadioButton>(m_drivers ? kLargeDrivers : kSmallDrivers)->setChecked(true);
        return;
    }
    m_drivers = chosen;
    m_lamp = {};
    m_isStarted ? Draw() : ShowTexts();
}

void PixelLocatorPage::Start() {
    // The row label takes the focus so that the arrow keys serve to move the cross. While the
    // kSign control has it, TakeKey leaves them alone.
    Control<QLabel>(kRow)->setFocus();
    Draw();
}

void PixelLocatorPage::Blank() {
    if (!MayLoseMarks()) return;
    m_lamp = {};
    m_isStarted = false;
    Sign().Blank();
    ShowTexts();
}

void PixelLocatorPage::Draw() {
    const BulbRect sign = Canvas().Area();
    // Lamps count from 1, while rectangles count from 0 and leave out their right and bottom
    // edges. A lamp at row 5, column 12 gives a line from column 11 to 12 over the full height and
    // one from row 4 to 5 over the full width.
    const BulbRect cross[] = {{m_lamp.column - 1, 0, m_lamp.column, sign.bottom},
                              {0, m_lamp.row - 1, sign.right, m_lamp.row}};
    const BulbPattern lit = Canvas().InkFor(kWhite);
    const bool isInverted = Control<QCheckBox>(kInvert)->isChecked();
    Canvas().Clear();
    if (isInverted) Canvas().Fill(sign, lit);
    for (const BulbRect& line : cross) isInverted ? Canvas().Clear(line) : Canvas().Fill(line, lit);

    // Once a picture was inverted, dimming is sent with every later one, even after Invert is
    // switched off, until SignChanged resets the flag. It goes out before the picture, so that a
    // sign lit all over doesn't first appear at its old brightness.
    m_isDimmed |= isInverted;
    if (m_isDimmed && Setup().pixelTech == LX_LED)
        Sign().SetDimming(LX_DIM_MANUAL_LEVEL, kDimLevel);
    else if (m_isDimmed)
        Sign().SetDimming(LX_DIM_MANUAL_DIM, 0);
    ShowCanvas();
    m_isStarted = true;
    ShowTexts();
}

void PixelLocatorPage::ShowTexts() {
    const auto show = [this](int label, const std::string& text) { Control<QLabel>(label)->setText(ToQt(text)); };
    const auto place = [](LampPlace at) { return Format("Down %d   Right %d", at.row, at.column); };
    show(kRow, std::to_string(m_lamp.row));
    show(kColumn, std::to_string(m_lamp.column));
    show(kDriver, place(DriverOf(m_lamp, Drivers())));
    show(kPlaceOnDriver, place(PlaceOnDriver(m_lamp, Drivers())));
    show(kMarked, std::to_string(m_marked.size()));
    Control<QWidget>(kStart)->setEnabled(HasSign() && !m_isStarted);
    for (const int control : {kBlank, kInvert, kStuckOn, kStuckOff}) Control<QWidget>(control)->setEnabled(HasSign());
    for (const int control : {kClearList, kVerify}) Control<QWidget>(control)->setEnabled(!m_marked.empty());
}

// Tells whether the key was used. Ctrl goes before Shift: with both held, the stride is Edge.
bool PixelLocatorPage::TakeKey(const QKeyEvent& key) {
    if (Control<QWidget>(kSign)->hasFocus() || IsForWindow(key)) return false;
    const Stride stride = key.modifiers() & Qt::ControlModifier ? Stride::Edge
                          : key.modifiers() & Qt::ShiftModifier ? Stride::Driver
                                                                : Stride::Lamp;
    switch (key.key()) {
        case Qt::Key_Left:
            Move(0, -1, stride);
            return true;
        case Qt::Key_Right:
            Move(0, 1, stride);
            return true;
        case Qt::Key_Up:
            Move(-1, 0, stride);
            return true;
        case Qt::Key_Down:
            Move(1, 0, stride);
            return true;
        case Qt::Key_F5:
        case Qt::Key_F6:
            Mark(key.key() == Qt::Key_F5);
            return true;
        default:
            return false;
    }
}

void PixelLocatorPage::Move(int down, int right, Stride stride) {
    if (!HasSign()) return;
    // On a sign without a cross the first key only draws it at the current lamp; moving begins
    // with the next one. Mark does the same, so no lamp is marked before the person can see which
    // one it is.
    if (!m_isStarted) return Start();
    LampPlace to = m_lamp;
    if (down) to.row = Moved(to.row, down, stride, Drivers().rows, Setup().rows);
    if (right) to.column = Moved(to.column, right, stride, Drivers().columns, Setup().columns);
    if (to == m_lamp) return;
    m_lamp = to;
    Draw();
}

void PixelLocatorPage::Mark(bool isStuckOn) {
    if (!HasSign()) return;
    if (!m_isStarted) return Start();
    // The board and the place on it are worked out now, from the driver size in force, and stored
    // with the lamp. They would be wrong for the other size, which is why ChooseDrivers gives up
    // the marks. Marking the same lamp again adds another entry.
    m_marked.push_back({m_lamp, DriverOf(m_lamp, Drivers()), PlaceOnDriver(m_lamp, Drivers()), isStuckOn});
    ShowTexts();
}

void PixelLocatorPage::Verify() {
    VerifyDialog(this, m_marked, [this] { PrintReport(); }).exec();
    // The dialog may have deleted marks, so the count and the buttons that need marks are brought
    // up to date.
    ShowTexts();
}

void PixelLocatorPage::PrintReport() {
    enum { kToPrinter = 1001, kToFile };
    ReportTo destination = ReportTo::Printer;
    CLxCmnDialog dialog(157, "Orvid Diagnostics Report", this);
    dialog.SetContents(Column({Group("Report Options:", Column({
                                                            Make<QRadioButton>(kToPrinter, "Send Report To Printer"),
                                                            Make<QRadioButton>(kToFile, "Send Report To File"),
                                                        })),
                               Stretch()}));
    // The two buttons are tied to destination, which starts as the printer. After a cancel nothing
    // is sent.
    dialog.BindChoice({kToPrinter, kToFile}, destination);
    if (dialog.exec() != QDialog::Accepted) return;
    SendReport(this, "LxDiagnostics.Txt", "Orvid Diagnostics", DefectsReport(SignName(), Setup(), m_marked),
               destination);
}

}  // namespace shell
