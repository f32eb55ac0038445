/*
 * Shows a document's fields as a grid and carries out the commands, keys and mouse actions that
 * change them. FieldRows reads the cells from the FieldList of the document, which its views
 * share. A change goes to that list first; then CellsChanged, for new values in the same rows, or
 * FieldsMoved, for rows that came or went, refreshes this view, marks the document as modified and
 * has the other views updated. Whole fields are handled from column 0, single values from the
 * other columns.
 */
#include "apps/templates/field_view.h"

#include <QClipboard>
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>
#include <algorithm>

#include "apps/templates/command_numbers.h"
#include "apps/templates/field_dialogs.h"
#include "apps/templates/field_texts.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"
#include "platform/window/table_pages.h"

namespace templates {

using namespace platform;

namespace {

// The headings stand in the order of FieldColumn, since column numbers go unchanged to FieldList.
class FieldRows : public OutsideRows {
public:
    explicit FieldRows(FieldList& fields)
        : OutsideRows({{"Field #"},
                       {"Field Name Description"},
                       {"Length", Qt::AlignRight},
                       {"Justification", Qt::AlignHCenter},
                       {"Item #", Qt::AlignRight},
                       {"Sample Text"}}),
          m_fields(fields) {}

    // Fields have no rows below them, so a valid parent has none.
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_fields.Count(); }
    std::string Text(int row, int column) const override { return m_fields.Text(row, column); }

private:
    std::vector<int> SortBy(int column) override { return m_fields.SortBy(column); }

    FieldList& m_fields;
};

}  // namespace

CLxTplEdtView::CLxTplEdtView(CLxTplEdtDoc& document, Commands& commands)
    : OutsideGrid(kNumber, *new FieldRows(document.Fields())),
      View(document),
      m_document(document),
      m_commands(commands) {
    RememberColumns("Fields");
    header()->setSortIndicatorShown(true);
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        // SortBy takes no direction but turns its own, so the one passed here does not count.
        // ShowOrder then sets the arrow by what the list did, as a click on Length sorts nothing.
        Rows().sort(column, {});
        ShowOrder();
        // The order is part of the shared list, so it changes for the other views too.
        m_document.UpdateAllViews(this);
    });
    HandleCommands();
    Show(0);
    // Posted, so that the constructor is done before a dialog opens.
    Post{this}([this] {
        if (m_document.Description().empty()) AskForDescription();
    });
}

void CLxTplEdtView::HandleCommands() {
    // In column 0 a selection means whole fields, in the others only their cells.
    const auto areWhole = [this] { return Column() == 0 && selectionModel()->hasSelection(); };
    const auto isOne = [this] { return Column() == 0 && SelectedRow() >= 0; };
    const auto inOrder = [this] { return Fields().IsInFileOrder(); };
    // Captured by copy, here and below, since the handlers run after these local lambdas are gone.
    const auto mayRemove = [=] { return inOrder() && areWhole(); };
    Handle(
        kEditField, [this] { EditRow(SelectedRow()); }, EnabledIf(isOne));
    // Needs no condition: adding below all rows works in any sort order, while inserting needs
    // rows that are also places in the file.
    Handle(kAddField, [this] { EditNew(RowCount()); });
    Handle(
        kInsertField, [this] { EditNew(SelectedRow()); }, EnabledIf([=] { return inOrder() && isOne(); }));
    Handle(
        kDelete, [this] { Delete(); }, EnabledIf(mayRemove));
    Handle(
        kEditCut, [this] { Cut(); }, EnabledIf(mayRemove));
    Handle(
        kEditCopy, [this] { Copy(RowText(Fields(), SelectedRows())); }, EnabledIf(areWhole));
    Handle(
        kCopyTable, [this] { Copy(TableText(Fields(), SelectedRows())); }, EnabledIf(areWhole));
    // An empty list has no row to select, so it takes a paste without one.
    Handle(
        kEditPaste, [this] { Paste(); }, EnabledIf([=, this] { return mayRemove() || RowCount() == 0; }));
    Handle(
        kEditUndo, [this] { FieldsMoved(Fields().Undo()); },
        [this](CommandState& state) {
            // Indexed by FieldList::Step and so in its order: Cut is 2, which gives "Undo Cut".
            constexpr const char* kWhat[] = {"", "Delete", "Cut", "Add", "Insert/Paste"};
            const FieldList::Step last = Fields().LastStep();
            state.isEnabled = last != FieldList::Step::None;
            state.text = std::string(state.isEnabled ? "Undo " : "Can't Undo ") + kWhat[static_cast<int>(last)];
        });
    Handle(
        kSelectAll,
        [this] {
            // Goes to column 0 first, because the commands for whole fields are enabled only
            // there.
            SelectCell(0, 0);
            SelectRows([](int) { return true; });
        },
        EnabledIf([this] { return RowCount() > 0; }));
    Handle(kFileDescription, [this] { AskForDescription(); });
    // One selected row gives the place, none means the end; with several the command is disabled.
    const auto mayInsert = EnabledIf([=, this] { return inOrder() && Column() == 0 && SelectedRows().size() <= 1; });
    Handle(
        kInsertTemplate, [this] { InsertTemplate(); }, mayInsert);
    Handle(
        kInsertFieldFile, [this] { InsertFieldFile(); }, mayInsert);
    Handle(kPrint, [this] { Print(this, Pages()); });
    Handle(kPrintPreview, [this] { ShowPrintPreview(this, Pages()); });
}

// --- What changes

void CLxTplEdtView::CellsChanged() {
    Rows().Changed({0, RowCount() - 1});  // every field behind a longer one has moved
    m_document.SetModified();
    m_document.UpdateAllViews(this);
}

void CLxTplEdtView::FieldsMoved(int selected) {
    Show(selected);
    m_document.SetModified();
    m_document.UpdateAllViews(this);
}

void CLxTplEdtView::Show(int selected) {
    Rows().Refilled();
    // Remove and Undo put the list back into file order, so the arrow may have to move.
    ShowOrder();
    // The row may be -1, as after cutting the first one, and becomes 0. An empty list is kept away
    // from clamp, whose upper bound must not be below the lower.
    if (RowCount() > 0) SelectCell(std::clamp(selected, 0, RowCount() - 1), Column());
}

void CLxTplEdtView::Update(const View*, intptr_t) {
    // The current row is read before Show refills the grid; without one it is -1, and the first
    // row is selected.
    Show(currentIndex().row());
}

void CLxTplEdtView::AskForDescription() {
    CLxCmnDlgGetString dialog(this);
    dialog.m_strText = m_document.Description();
    const std::string text = dialog.DoGetString("File Description");
    // An empty answer leaves the description as it was.
    if (!text.empty()) m_document.Describe(text);
}

void CLxTplEdtView::ShowOrder() {
    header()->setSortIndicator(Fields().SortedBy(), Fields().IsDescending() ? Qt::DescendingOrder : Qt::AscendingOrder);
}

// --- Fields and their cells

void CLxTplEdtView::EditRow(int row) {
    // A copy, so that cancelling leaves the list untouched.
    Field field = Fields()[row];
    if (!EditField(field, Fields().NumberOf(row), this)) return;
    Fields().Change(row, std::move(field));
    // After this edit, an earlier deletion or insertion can no longer be undone.
    Fields().ForgetStep();
    CellsChanged();
}

void CLxTplEdtView::EditNew(int before) {
    Field field;
    field.length = 1;
    field.just = "N";
    // The dialog gets a number that counts from 1: a field inserted at row 0 is number 1.
    if (EditField(field, before + 1, this)) Insert(before, {std::move(field)}, FieldList::Step::Add);
}

void CLxTplEdtView::EditCells() {
    const std::vector<int> rows = SelectedRows();
    const int column = Column();
    // Item numbers follow from the lengths of the fields before, so nobody can enter them.
    if (rows.empty() || column == kItem) return;
    if (column == kPlace) {
        if (rows.size() == 1) EditRow(rows.front());
        return;
    }
    // Offers the text of the first selected row and writes the answer into all of them. A sample
    // is cleared by entering a single space, since an empty answer changes nothing.
    const std::string text = AskForCell(column, Fields().Text(rows.front(), column), this);
    if (text.empty()) return;
    Fields().SetCells(rows, column, text);
    CellsChanged();
}

void CLxTplEdtView::Insert(int before, std::vector<Field> fields, FieldList::Step step) {
    // Returns before the list is touched, so that pasting unrelated text neither marks the
    // document as modified nor loses the step that can be undone.
    if (fields.empty()) return;
    Fields().Insert(before, std::move(fields), step);
    FieldsMoved(before);
}

// --- Clipboard and Undo

void CLxTplEdtView::Copy(const std::string& text) const {
    QGuiApplication::clipboard()->setText(ToQt(text));
}

void CLxTplEdtView::Remove(FieldList::Step step) {
    // At least one row must be selected, as front() is used below; mayRemove asks for that.
    const std::vector<int> rows = SelectedRows();
    Fields().Remove(rows, step);
    FieldsMoved(rows.front() - 1);
}

void CLxTplEdtView::Cut() {
    Copy(RowText(Fields(), SelectedRows()));
    Remove(FieldList::Step::Cut);
}

void CLxTplEdtView::Delete() {
    // Copied before the question, so the fields are on the clipboard even after a No.
    Copy(RowText(Fields(), SelectedRows()));
    if (SaysYes("Are you sure you want to Delete the selected field(s)?", "Verify Delete"))
        return Remove(FieldList::Step::Delete);
    // A No gives up the earlier step as well.
    Fields().ForgetStep();
}

// The row serves as a place in the file. That holds in file order, which the commands ask for
// unless the list is empty.
int CLxTplEdtView::PlaceToInsert() const {
    const std::vector<int> rows = SelectedRows();
    return rows.empty() ? RowCount() : rows.front();
}

void CLxTplEdtView::Paste() {
    Insert(PlaceToInsert(), ReadRows(FromQt(QGuiApplication::clipboard()->text())), FieldList::Step::Paste);
}

// --- Fields of other files

void CLxTplEdtView::InsertTemplate() {
    const std::string entered = CLxCmnDlgGetString(this).DoGetString("Template File Name to Insert");
    // Only the name counts, not the folder: C:\Old\Team.txt becomes Team.itf.
    const std::string name(FileName(TemplatePath(entered)));
    if (name.empty()) return;
    const CLxFileInputTemplate file(name);
    std::vector<Field> fields;
    for (int i = 0; i < file.GetNumFields(); ++i) fields.push_back(file.GetField(i));
    // No return is needed here, as Insert does nothing without fields.
    if (fields.empty()) Warn(name + "\nis not in the data folder, or has no fields.");
    // Step::None means that this cannot be undone, and neither can the step before it.
    Insert(PlaceToInsert(), std::move(fields), FieldList::Step::None);
}

void CLxTplEdtView::InsertFieldFile() {
    const auto path =
        AskForFile({.title = "Insert .RTD File", .extension = ".rtd", .filters = {{"RTD Files", "*.rtd"}}}, this);
    if (!path) return;
    const auto refuse = [](const char* text) { Warn(text, "Insert .RTD File"); };
    std::string bytes;
    if (!EqualNoCase(ExtensionOf(*path), ".rtd")) return refuse("Illegal file extension!");
    // ReadWhole gives a true value when it fails.
    if (ReadWhole(*path, bytes)) return refuse("Could not open file!");
    Insert(PlaceToInsert(), ReadFieldFile(bytes), FieldList::Step::None);
}

// --- Keys and mouse

void CLxTplEdtView::keyPressEvent(QKeyEvent* event) {
    if (GoByKey(*event, kItem)) return;
    const int key = event->key();
    const bool isKeypad = event->modifiers() & Qt::KeypadModifier;
    const std::vector<int> rows = SelectedRows();
    switch (key) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return EditCells();
        case Qt::Key_Delete:
            m_commands.Run(kDelete);
            return;
        case Qt::Key_Insert:
            m_commands.Run(kInsertField);
            return;
        case Qt::Key_Plus:
        case Qt::Key_Minus:
            // Only the keypad's signs step lengths; in other columns, or from the main keys, they
            // do nothing.
            if (Column() != kLength || !isKeypad || rows.empty()) return;
            Fields().StepLength(rows, key == Qt::Key_Plus ? 1 : -1);
            return CellsChanged();
        case Qt::Key_C:
        case Qt::Key_L:
        case Qt::Key_N:
        case Qt::Key_R:
            // With Ctrl these letters are no entry, so Ctrl+C does not centre a field.
            if (Column() != kJustification || rows.empty() || event->modifiers() & Qt::ControlModifier) return;
            // Qt's codes for letters are their ASCII capitals, so the key itself is the text, with
            // or without Shift.
            Fields().SetCells(rows, kJustification, std::string(1, static_cast<char>(key)));
            return CellsChanged();
        default:
            return OutsideGrid::keyPressEvent(event);
    }
}

void CLxTplEdtView::mouseDoubleClickEvent(QMouseEvent* event) {
    // Below the last row there is no valid index, and nothing opens.
    if (indexAt(event->pos()).isValid() && event->button() == Qt::LeftButton) EditCells();
}

void CLxTplEdtView::contextMenuEvent(QContextMenuEvent* event) {
    QMenu menu;
    m_commands.AddTo(menu,
                     {kEditUndo, 0, kEditField, kAddField, kInsertField, 0, kEditCut, kEditCopy, kEditPaste, kDelete});
    menu.exec(event->globalPos());
}

// --- Paper

Printout CLxTplEdtView::Pages() const {
    constexpr const char* kTitles[] = {"Field #", "Description", "Length", "Justify", "Item", "Sample Text"};
    PrintedTable table{.title = m_document.Title(), .rows = Fields().Count()};
    for (int column = 0; column < kColumns; ++column) {
        // Columns 2 to 4: length, justification and item.
        const bool isCentred = column >= kLength && column <= kItem;
        table.columns.push_back(
            {kTitles[column], PrintedWidth(column, table.letters), isCentred ? Qt::AlignHCenter : Qt::AlignLeft});
    }
    // Rows are printed in the order shown. The callback holds this view and no copies of the
    // texts, while the number of rows is fixed above, so both must still fit when it is called.
    table.text = [this](int row, int column) { return Fields().Text(row, column); };
    return TablePages(std::move(table));
}

}  // namespace templates
