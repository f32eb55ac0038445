/*
 * Shows the cells of a display page as buttons and carries out what the operator does with them.
 * Commands find their cell through the focus, read it from the page file, and either hand it to
 * the console's sign, script runner or previewer, or change it and write it back. After a change
 * the button is filled from the file again, so it shows what is stored and not what was intended.
 * Checks of cells are asked of the service and answered later, under a topic that changes with the
 * page on show.
 */
#include "apps/display/page_view.h"

#include "apps/display/categories_dialog.h"
#include "apps/display/configure_cell_dialog.h"
#include "apps/display/console_commands.h"
#include "apps/display/edit_script_dialog.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/files/select_script_dialog.h"
#include "libs/datafile/file_names.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace display {

using platform::Ask;
using platform::Format;
using platform::FromQt;
using platform::ToQt;

namespace {

constexpr int kTipWidth = 60;  // characters

}  // namespace

PageView::PageView(Console console) : m_console(std::move(console)) {
    // The handlers use FocusedCell() as an index without checking it; this condition keeps -1 away
    // from them.
    const auto hasCell = platform::EnabledIf([this] { return FocusedCell() >= 0; });
    const auto isOnCell = platform::EnabledIf([this] { return CellInFocus() >= 0; });
    // Makes the handler for page methods that need just a cell number. The method runs before
    // ShowCell fills the button, so a cut cell is seen empty at once, and a false result becomes
    // the given message.
    const auto change = [this](bool (CLxFileDCPage::*how)(int), const char* failure) {
        return [=, this] {
            const int cell = FocusedCell();
            ShowCell(cell, (m_page->file.*how)(cell) ? nullptr : failure);
        };
    };
    Handle(
        kActivateCell, [this] { CellClicked(FocusedCell()); }, isOnCell);
    Handle(
        kImmediate, [this] { Execute(FocusedCell(), SendKind::Play); }, hasCell);
    Handle(
        kSetDefault, [this] { Execute(FocusedCell(), SendKind::SetDefault); }, hasCell);
    Handle(
        kPreview, [this] { Preview(); }, hasCell);
    Handle(
        kProperties,
        [this] {
            const SCell cell = Read(FocusedCell());
            if (cell.type == kSequenceCell) m_console.showProperties(cell.path);
        },
        hasCell);
    Handle(
        kEditCell, [this] { EditCell(); }, hasCell);
    Handle(
        kCategory, [this] { ChooseCategory(); }, hasCell);
    Handle(kCutCell, change(&CLxFileDCPage::CutCell, "Could not cut cell."), hasCell);
    Handle(kCopyCell, change(&CLxFileDCPage::CopyCell, "Could not copy cell."), hasCell);
    Handle(
        kPasteCell, [this] { PasteCell(); }, hasCell);
    Handle(
        kClearCell,
        [this] {
            if (MayLose(FocusedCell(), "Clear")) Write(FocusedCell(), {});
        },
        hasCell);
    // Needs no focused cell, because it goes through the whole page.
    Handle(kVerifyPage, [this] { VerifyPage(); });
    Handle(
        kEditScriptFile,
        [this] {
            const std::string path = Read(FocusedCell()).path;
            if (path.empty())
                Ask({"No script path configured.  Cannot edit."});
            else
                CLxDsplyDlgEditScript(path, this, Interface()).exec();
        },
        hasCell);
}

void PageView::ShowPage(std::shared_ptr<DisplayPage> page) {
    m_page = std::move(page);
    // Verify asks under this topic, so it changes whenever the page does, even to none: answers
    // about the previous page do not belong to the new buttons.
    m_shown.Change();
    if (!m_page) return;
    m_categories.ReadConfigData();  // other consoles have them, too
    SetGrid(m_page->file.GetGridRows(), m_page->file.GetGridCols());
    for (int cell = 0; cell < CellCount(); ++cell) FillCell(cell);
    m_console.focusMoved();
}

std::string PageView::Description() const {
    const int cell = m_page ? FocusedCell() : -1;
    if (cell < 0) return {};
    const SCell read = Read(cell);
    return IsConfigured(read) ? LongDescription(read) : std::string();
}

// --- Cells

SCell PageView::Read(int cell) const {
    m_page->file.ReadCell(cell);
    return m_page->file.GetCell();
}

// SetCell and WriteCell belong together: a Read between them would replace the cell that is about
// to be written. When writing fails, ShowCell brings back what the file holds.
bool PageView::Write(int number, SCell cell) {
    m_page->file.SetCell(std::move(cell));
    const bool isWritten = m_page->file.WriteCell(number);
    ShowCell(number, isWritten ? nullptr : "Error writing button data");
    return isWritten;
}

// Nothing brings a cell back. The operator is asked about the one that he sees.
bool PageView::MayLose(int number, const char* how) const {
    const CLxDsplyCellButton& cell = Cell(number);
    // FillCell gives a tooltip to configured cells only, so the tooltip tells whether the button
    // shows something, without reading a file that may have changed meanwhile. An empty cell is
    // given up without a question.
    const bool isConfigured = !cell.toolTip().isEmpty();
    return !isConfigured || platform::SaysYes(Format("%s cell \"%s\"?", how, FromQt(cell.text()).c_str()));
}

void PageView::ShowCell(int number, const char* failure) {
    // The reason is worked out before FillCell, because that reads the cell again and the page may
    // then no longer know that others had changed it. The message comes last, when the button
    // already shows the present cell.
    const std::string why = failure ? WriteFailure(m_page->file, failure) : std::string();
    FillCell(number);
    m_console.focusMoved();
    if (failure) Ask({why});
}

void PageView::FillCell(int number) {
    const SCell cell = Read(number);
    CLxDsplyCellButton& button = Cell(number);
    button.setText(ToQt(cell.name));
    // This must follow setText, which makes a shortcut out of an ampersand in the name.
    button.setShortcut({});  // Alt+T is to play no cell "AT&T"
    button.setAccessibleName(cell.name.empty() ? ToQt(Format("Cell %d", number + 1)) : QString());
    button.SetColors(ColorsOf(m_categories, m_categories.GetCategoryIndex(cell.category)));
    // Each refill drops the mark of an invalid cell. Whoever wants to keep or set it must do so
    // afterwards, as CellDropped and PasteCell do.
    button.SetValid(true);
    button.setToolTip(IsConfigured(cell) ? ToQt(ShortDescription(cell, kTipWidth)) : QString());
}

void PageView::CellClicked(int cell) {
    Execute(cell, SendKind::Queue);
}

// The mark is remembered first, since writing the target resets it. The source is emptied only
// after the target has been written, so a refusal or a failed write leaves the dragged cell where
// it was.
void PageView::CellDropped(int from, int to, bool isCopy) {
    const bool isValid = Cell(from).IsValid();
    if (!MayLose(to, "Replace") || !Write(to, Read(from))) return;
    if (!isCopy) Write(from, {});
    Cell(to).SetValid(isValid);
}

// Cells are pasted into pages of any type.
void PageView::Execute(int number, SendKind kind) {
    const SCell cell = Read(number);
    // Scripts come first because they need no sign. The question for a sign comes before all that
    // does need one, and a cell with nothing in it falls through without a word.
    if (cell.type == kScriptCell && kind != SendKind::SetDefault) {
        m_console.runScript(cell.path);
    } else if (IsConfigured(cell) && !m_console.sign.IsSelected()) {
        Ask({"Must select service and sign."});
    } else if (cell.type == kSequenceCell && cell.path.empty()) {
        // Reported the way a failure of the sign is, under the cell's name, and not in a message
        // box.
        m_console.sign.Failing(cell.name)("Must select file to play.");
    } else if (cell.type == kSequenceCell) {
        // The answer may come when another page is on show. The callback therefore holds on to the
        // page that was played and counts there: 2 becomes 3. The tooltip follows only if that
        // page is still shown and its grid still has the cell.
        m_console.sign.Send(cell.name, kind, cell.path, OrderOf(cell),
                            [this, page = m_page, number](bool hasSucceeded) {
                                if (!hasSucceeded) return;
                                page->file.SetCellNumTimesPlayed(page->file.GetCellNumTimesPlayed(number) + 1, number);
                                if (page == m_page && number < CellCount())
                                    Cell(number).setToolTip(ToQt(ShortDescription(Read(number), kTipWidth)));
                            });
    } else if (cell.type == kWindowCell && kind != SendKind::Play && kind != SendKind::Queue) {
        Ask({"Window control buttons can only be played or queued."});
    } else if (cell.type == kWindowCell) {
        // The order has its own copies of the cell and the kind, so a later change to the button
        // does not alter what is sent.
        m_console.sign.Tell(cell.name, [=](CLxCmnSS& signs, const std::string& sign) {
            const bool opens = cell.mode == "Open";
            return kind == SendKind::Play ? signs.SetWindowState(sign, cell.winNum, opens, cell.row, cell.col)
                                          : signs.QueueWindowState(sign, cell.winNum, opens, cell.row, cell.col);
        });
    }
}

// --- What the operator does with them

void PageView::Preview() {
    const SCell cell = Read(FocusedCell());
    if (cell.type != kSequenceCell) return;
    // Only a cell that plays a selected frame is previewed as that frame; all other modes run
    // continuously, whatever their count.
    const bool isFrame = OrderOf(cell).mode == LX_PLAY_SEL_FRAME;
    m_console.previewer.Show({cell.path, m_console.sign.Sign(), isFrame ? LX_PLAY_SEL_FRAME : LX_PLAY_CONTINUOUS,
                              static_cast<uint32_t>(cell.selFrame)});
}

void PageView::EditCell() {
    // Pages of scripts have no cell settings to edit; there a cell is just a chosen script.
    if (m_page->file.IsScripting()) return EditScriptCell();
    const int cell = FocusedCell();
    if (CLxDsplyDlgConfigureCell(m_page->file, cell, m_categories, this).exec() == QDialog::Accepted) ShowCell(cell);
}

// The cell is built anew: its name comes from the script's file name, and only the category is
// kept from the old one. Without a file name nothing is written.
void PageView::EditScriptCell() {
    const int number = FocusedCell();
    CLxCmnDlgScriptSel dialog(this);
    if (dialog.exec() != QDialog::Accepted) return;
    SCell cell;
    cell.name = CLxFiles(dialog.m_strScript).GetFile();
    if (cell.name.empty()) return;
    cell.type = kScriptCell;
    cell.path = dialog.m_strScript;
    cell.category = Read(number).category;
    Write(number, std::move(cell));
}

void PageView::ChooseCategory() {
    const int number = FocusedCell();
    SCell cell = Read(number);
    CLxDsplyDlgCellCategory dialog(m_categories, cell.category, this);
    if (dialog.exec() != QDialog::Accepted) return;
    cell.category = dialog.m_strCategory;
    // The whole cell goes back as it was read before the dialog, with only the category replaced.
    Write(number, std::move(cell));
}

void PageView::PasteCell() {
    const int number = FocusedCell();
    if (!MayLose(number, "Replace")) return;
    const bool isPasted = m_page->file.PasteCell(number);
    ShowCell(number, isPasted ? nullptr : "Could not paste cell.");
    // Script cells have nothing that a sign could check.
    if (!isPasted || m_page->file.IsScripting()) return;
    const auto failed = m_console.sign.Failing(Read(number).name);
    // The check comes after the pasting and does not undo it: an invalid cell stays, but is marked
    // and reported. One cell is asked about, so one answer comes back.
    Verify(
        {Read(number)},
        [this, number, failed](const std::vector<bool>& areValid) {
            if (areValid[0]) return;
            Cell(number).SetValid(false);
            failed("Warning: Pasted cell is not valid.");
        },
        [failed](const std::string& why) { failed("Warning: Button could not be verified. " + why); });
}

void PageView::VerifyPage() {
    std::vector<SCell> cells;
    // Empty cells are sent along, too, so that each answer has the index of its button. CheckCells
    // passes them as valid.
    for (int cell = 0; cell < CellCount(); ++cell) cells.push_back(Read(cell));
    Verify(
        std::move(cells),
        [this](const std::vector<bool>& areValid) {
            for (int cell = 0; cell < CellCount(); ++cell) Cell(cell).SetValid(areValid[static_cast<size_t>(cell)]);
        },
        [failed = m_console.sign.Failing("")](const std::string& why) {
            failed("Page could not be verified. " + why);
        });
}

void PageView::Verify(std::vector<SCell> cells, std::function<void(const std::vector<bool>&)> show,
                      std::function<void(const std::string&)> failed) {
    AskService(
        m_shown, m_console.sign.Service(),
        [sign = m_console.sign.Sign(), cells = std::move(cells)](CLxCmnSS& signs, std::vector<bool>& areValid) {
            return CheckCells(signs, sign, cells, areValid);
        },
        std::move(show), std::move(failed));
}

}  // namespace display
