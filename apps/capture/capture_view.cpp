/*
 * Shows the transmissions of a document as rows and carries out the commands on them. The rows are
 * copies: editing, adding, pasting and deleting change the list first, and the signals of its
 * model then lead to Changed, which writes the rows back to the file and tells the document's
 * views. The document moves the input port's lines before that, as they name transmissions by
 * index. The file description and the ports bypass the rows and go straight to the file. Printing
 * and the clipboard share the lines of PrintedLines.
 */
#include "apps/capture/capture_view.h"

#include <QHeaderView>
#include <algorithm>
#include <cmath>

#include "apps/capture/capture_texts.h"
#include "apps/capture/command_numbers.h"
#include "apps/capture/ports_dialogs.h"
#include "apps/capture/transmission_sheet.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/standard_commands.h"
#include "platform/window/table_pages.h"

namespace captureeditor {

using namespace platform;

CLxCRtdView::CLxCRtdView(CLxCRtdDoc& document)
    : ItemList(kNumber,
               {{"Transmission", [this](const CLxFileCRtdTrans& each) { return NumberOf(each); },
                 [this](const CLxFileCRtdTrans& each) { return Format("Trans %2d", NumberOf(each)); }},
                {"Enabled", &CLxFileCRtdTrans::GetEnabled,
                 [](const CLxFileCRtdTrans& each) { return each.GetEnabled() ? "Yes" : "No"; }, Qt::AlignHCenter},
                {"Description", &CLxFileCRtdTrans::GetDescription}},
               "LxCRtdView"),
      View(document),
      m_document(document) {
    // Filled before the signals are connected, so that this first loading does not count as a
    // change to the file.
    ShowFile();
    RememberColumns("Transmissions");
    HandleCommands();
    connect(&Model(), &RowModel::rowsInserted, this, [this](const QModelIndex&, int first, int last) {
        // `last` is included, hence + 1. Pasting one row at 0 gives first 0 and count 1, and a
        // line set to transmission 1 moves on to 2.
        m_document.TransmissionsInserted(first, last - first + 1);
        Changed();
    });
    connect(&Model(), &RowModel::rowsRemoved, this, [this](const QModelIndex&, int first, int last) {
        m_document.TransmissionsRemoved(first, last - first + 1);
        Changed();
    });
    // An edited row keeps its place, so no line has to move.
    connect(&Model(), &RowModel::dataChanged, this, [this] { Changed(); });
    connect(this, &QAbstractItemView::doubleClicked, this, [this] { EditSelected(); });
}

void CLxCRtdView::HandleCommands() {
    const auto hasOne = EnabledIf([this] { return Selected(); });
    const auto hasAny = EnabledIf([this] { return !SelectedRows().empty(); });
    Handle(kFileDescription, [this] { EditDescription(); });
    Handle(kPorts, [this] { EditPorts(); });
    const auto edit = [this] { EditSelected(); };
    Handle(kEditTransmission, edit, hasOne);
    Handle(kAddTransmission, [this] { AddNew(RowCount()); });
    const auto insert = [this] { AddNew(SelectedRow()); };
    Handle(kInsertTransmission, insert, hasOne);
    const auto remove = [this] { DeleteSelected(); };
    Handle(kDeleteTransmission, remove, hasOne);
    Handle(kSelectAll, [this] {
        setFocus();
        selectAll();
    });
    const auto cut = [this] { Cut(); };
    Handle(kEditCut, cut, hasAny);
    const auto copy = [this] { Copy(); };
    Handle(kEditCopy, copy, hasAny);
    const auto paste = [this] { PasteItems(); };
    Handle(kEditPaste, paste, EnabledIf([this] { return CanPaste(); }));
    Handle(kPrint, [this] { Print(this, Pages()); });
    Handle(kPrintPreview, [this] { ShowPrintPreview(this, Pages()); });
    Handle(kPrintToClipboard, [this] { PrintToClipboard(); });
}

// Takes the number from the address, so `transmission` must be an element of Rows() itself and
// never a copy; the one at index 3 gives 4.
int CLxCRtdView::NumberOf(const CLxFileCRtdTrans& transmission) const {
    return static_cast<int>(&transmission - Rows().data()) + 1;
}

void CLxCRtdView::ShowFile() {
    std::vector<CLxFileCRtdTrans> transmissions;
    for (int i = 0; i < m_document.file.GetTransCount(); ++i) transmissions.push_back(*m_document.file.GetTransPtr(i));
    SetRows(std::move(transmissions));
}

void CLxCRtdView::Update(const platform::View*, intptr_t) {
    ShowFile();
}

// The list is what the file has.
void CLxCRtdView::Changed() {
    // Rows go back in their order, so that a row and its transmission in the file have the same
    // index.
    m_document.file.RemoveAllTransmissions();
    for (const CLxFileCRtdTrans& transmission : Rows()) m_document.file.AddTrans(-1, transmission);
    m_document.SetModified();
    m_document.UpdateAllViews(this);
    viewport()->update();  // others have a new number
}

void CLxCRtdView::EditSelected() {
    // A double click comes here without the check that the command has. What follows edits a copy,
    // so a cancelled sheet leaves the row as it was.
    if (!Selected()) return;
    CLxFileCRtdTrans transmission = *Selected();
    if (EditTransmission(transmission, this)) Change(SelectedRow(), transmission);
}

void CLxCRtdView::AddNew(int before) {
    CLxFileCRtdTrans transmission;
    if (EditTransmission(transmission, this)) Insert(before, transmission);
}

void CLxCRtdView::DeleteSelected() {
    // Needs a selected row, which hasOne sees to for the command. This is the row itself and not a
    // copy, as NumberOf requires.
    const CLxFileCRtdTrans& transmission = *Selected();
    const std::string question =
        Format("Delete transmission %d: %s", NumberOf(transmission), transmission.GetDescription().c_str());
    if (Ask({question, "", PromptIcon::Question, PromptButtons::OkCancel}) == PromptAnswer::Ok) RemoveSelected();
}

void CLxCRtdView::EditDescription() {
    CLxCmnDlgGetString dialog(this);
    dialog.m_strText = m_document.file.GetFileDescription();
    const std::string text = dialog.DoGetString("File Description");
    // An empty text leaves the old description and the modified mark alone.
    if (text.empty()) return;
    m_document.file.SetFileDescription(text);
    m_document.SetModified();
}

// The dialog changes the file at once, however it is left.
void CLxCRtdView::EditPorts() {
    // Compares the file as it would be stored, so that a visit to the dialog without a change does
    // not mark the document.
    const auto bytes = [this] {
        ArchiveWriter archive;
        m_document.file.Serialize(archive);
        return archive.Data();
    };
    const std::string before = bytes();
    CLxCRtdDlgPorts(m_document.file, m_document.Title(), this).exec();
    if (bytes() != before) m_document.SetModified();
}

// --- Printing

Printout CLxCRtdView::Pages() const {
    constexpr int kMostLines = 68, kLineHeight = 190, kLongestLine = 130, kCharacterWidth = 80;
    constexpr int kLeft = 180, kHeaderTop = 360, kNumberLeft = 10800, kNumberTop = 14760;
    const std::string title = m_document.Title();
    const auto linesOn = [](const QPaintDevice& paper) {
        return static_cast<size_t>(ListRowsOn(PageInTwips(paper), kLineHeight, kMostLines));
    };
    // The lines are taken from the file once, here, so later edits do not reach this printout. A
    // width of 12240 twips gives (12240 - 360) / 80 = 148 characters, held to 130; 8000 gives 95.
    // The lower bound of 1 keeps a tiny paper from turning into a huge unsigned width.
    const auto linesFor = [=, printed = PrintedLines(m_document.file)](const QPaintDevice& paper) {
        const int room = (PageInTwips(paper).width() - 2 * kLeft) / kCharacterWidth;
        return WrapLines(printed, static_cast<size_t>(std::clamp(room, 1, kLongestLine)));
    };
    const auto countPages = [=](const QPrinter& printer) {
        // Rounds up: 150 lines at 68 a page make (150 + 67) / 68 = 3 pages.
        return static_cast<int>((linesFor(printer).size() + linesOn(printer) - 1) / linesOn(printer));
    };
    const auto drawPage = [=](QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        // Qt draws from the baseline, so the ascent of the font now set is added to make `top` the
        // upper edge.
        const auto draw = [&](int left, int top, const std::string& text) {
            painter.drawText(left, top + static_cast<int>(std::lround(QFontMetricsF(painter.font()).ascent())),
                             ToQt(text));
        };
        painter.setFont(PrintFont("Courier New", 180, QFont::DemiBold, kCharacterWidth));
        const std::vector<std::string> lines = linesFor(*painter.device());
        const size_t perPage = linesOn(*painter.device()), first = static_cast<size_t>(page - 1) * perPage;
        for (size_t i = 0; i < perPage && first + i < lines.size(); ++i)
            draw(kLeft, kListTop + static_cast<int>(i) * kLineHeight, lines[first + i]);

        painter.setFont(PrintFont("Times New Roman", 240, QFont::Normal, 100));
        if (page == 1) {
            const int lineHeight = static_cast<int>(std::lround(QFontMetricsF(painter.font()).lineSpacing()));
            draw(kLeft, kHeaderTop, "Orvid Custom RTD Capture File Configuration:");
            draw(kLeft, kHeaderTop + lineHeight, "        " + title);
        } else {
            draw(kLeft, kHeaderTop, title + Format("  -  Page %d", page));
        }
        // On a sheet 12240 twips high the number moves up from 14760 to 11880, to stay on the
        // paper.
        draw(std::min(kNumberLeft, paper.width() - kTwipsPerInch / 2),
             std::min(kNumberTop, paper.height() - kTwipsPerInch / 4), std::to_string(page));
    };
    return {title, countPages, drawPage};
}

void CLxCRtdView::PrintToClipboard() const {
    std::string text;
    // Not wrapped, unlike on paper.
    for (const std::string& line : PrintedLines(m_document.file)) text += line + "\r\n";
    QGuiApplication::clipboard()->setText(ToQt(text));
}

}  // namespace captureeditor
