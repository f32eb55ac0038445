/*
 * A grid that edits the pictures of a template, one in each row, with empty rows below for new
 * ones. SetEntries fills it and Entries reads it back without the empty rows. A picture enters by
 * its path cell, which asks for a file and reads its size; the other cells can be edited only
 * after that. Changes made by choosing, typing or deleting set m_isModified.
 */
#include "apps/designer/import_template/template_grid.h"

#include <QKeyEvent>
#include <optional>

#include "common/bulb_layout.h"
#include "libs/commondlg/warn.h"
#include "libs/import/import_source.h"
#include "libs/import/picture_kinds.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

namespace {

// In the order of the columns given to the constructor, as EditCell compares column numbers with
// these.
enum Cell {
    kNumber,
    kPath,
    kRow,
    kColumn,
    kHeight,
    kWidth,
    kRowOffset,
    kColumnOffset,
    kSourceHeight,
    kSourceWidth,
    kEnabled,
    kNoScaling
};

constexpr int kEmptyRows = 25;  // below the pictures

// Shows nothing in empty rows.
template <class Class, class Value>
ListColumn<TemplateRow> Shown(const char* title, Value Class::*value) {
    ListColumn<TemplateRow> column(title, value);
    // Replaces only the text, so the row keeps its values and its isEmpty decides what is seen.
    column.text = [value](const TemplateRow& row) { return row.isEmpty ? "" : CellText(row.*value); };
    return column;
}

}  // namespace

CTemplateGridCtrl::CTemplateGridCtrl(int number)
    : List(number,
           {Shown("#", &TemplateRow::number), Shown("Bitmap", &CLxTemplateEntry::path),
            Shown("Row", &CLxTemplateEntry::row), Shown("Column", &CLxTemplateEntry::column),
            Shown("Height", &CLxTemplateEntry::height), Shown("Width", &CLxTemplateEntry::width),
            Shown("Row Offset", &CLxTemplateEntry::rowOffset), Shown("Column Offset", &CLxTemplateEntry::columnOffset),
            Shown("Src Height", &CLxTemplateEntry::sourceHeight), Shown("Src Width", &CLxTemplateEntry::sourceWidth),
            Shown("Enabled", &CLxTemplateEntry::isEnabled), Shown("No Scaling", &CLxTemplateEntry::isUnscaled)}) {
    SetGridStyle(GLS_ROWHEADER | GLS_ROWMARKER | GLS_EDITABLE | GLS_CHECKBOXES | GLS_EDITONCLICK | GLS_RETURNEDITS);
    SetEntries({});
}

// Gaps left by deleted rows close here, while the order of the others stays.
std::vector<CLxTemplateEntry> CTemplateGridCtrl::Entries() const {
    std::vector<CLxTemplateEntry> entries;
    for (const TemplateRow& row : Rows())
        if (!row.isEmpty) entries.push_back(row);
    return entries;
}

void CTemplateGridCtrl::SetEntries(const std::vector<CLxTemplateEntry>& entries) {
    std::vector<TemplateRow> rows;
    for (const CLxTemplateEntry& entry : entries) rows.push_back({entry, 0, false});
    // The added rows are empty ones; two pictures give 27 rows, numbered from 1 to 27.
    rows.resize(rows.size() + kEmptyRows);
    for (int number = 0; TemplateRow & row : rows) row.number = ++number;
    SetRows(std::move(rows));
}

void CTemplateGridCtrl::DeleteSelected() {
    for (const int row : SelectedRows()) {
        if (Rows()[static_cast<size_t>(row)].isEmpty) continue;
        // Empties the row instead of removing it, so the other selected row numbers stay right.
        // Rows count from 0, the number shown from 1.
        Change(row, {{}, row + 1});
        m_isModified = true;
    }
}

// --- Editing

void CTemplateGridCtrl::EditCell(int item, int column) {
    CGridListCtrl::EditCell(item, column);
    // Has to come before the test for empty rows, since this is how an empty row gets its picture.
    if (column == kPath) return ChoosePicture(item);
    if (Rows()[static_cast<size_t>(item)].isEmpty) return;
    if (column == kEnabled || column == kNoScaling)
        ToggleCell(item, column);
    else if (column != kNumber)
        CreateSpinnerIPE(item, column, 0,
                         static_cast<int>(column == kRow || column == kHeight ? kMaxRows : kMaxColumns));
}

void CTemplateGridCtrl::EndEditCell(int item, int column, const std::optional<std::string>& text) {
    // Compared before the base class ends the edit, while the cell can still show the old text.
    // Without a text nothing counts as changed.
    if (text && *text != GetCellText(item, column)) m_isModified = true;
    CGridListCtrl::EndEditCell(item, column, text);
}

void CTemplateGridCtrl::keyPressEvent(QKeyEvent* event) {
    event->key() == Qt::Key_Delete ? DeleteSelected() : CGridListCtrl::keyPressEvent(event);
}

void CTemplateGridCtrl::ChoosePicture(int item) {
    // Works on a copy, so leaving early, without a file or with one that cannot be read, changes
    // nothing in the grid.
    std::vector<TemplateRow> rows = Rows();
    TemplateRow& row = rows[static_cast<size_t>(item)];
    const auto path =
        AskForFile({.path = row.path, .extension = "bmp", .filters = {{"(All Valid Files)", PictureNames()}}}, this);
    if (!path) return;
    struct Read {
        std::string problem;
        std::optional<PictureSize> size;
    };
    const auto read = RunWithProgress(this, "Import Template", [path = *path](Progress& progress) {
        progress.Report(0, 0, path);
        Read result;
        if (const auto source = ImportSource::Open(path, result.problem)) result.size = source->Size();
        return result;
    });
    if (!read) return;
    if (!read->size) return Warn(read->problem);
    // Only a new picture is given a place; another picture in a filled row keeps the place and
    // size of the former one.
    if (row.isEmpty) {
        const std::vector<CLxTemplateEntry> entries = Entries();
        if (!entries.empty() && autoPosition != AutoPosition::None) {
            // This is the last filled row of the grid, wherever the new one is. After a picture at
            // row 5, column 10, 10 high and 100 wide, the new one goes to row 5, column 110 on the
            // right, or else to row 15, column 10 below, in the same size.
            const CLxTemplateEntry& last = entries.back();
            const bool isRight = autoPosition == AutoPosition::Right;
            row.row = last.row + (isRight ? 0 : last.height);
            row.column = last.column + (isRight ? last.width : 0);
            row.width = last.width;
            row.height = last.height;
        }
        row.isEmpty = false;
    }
    row.path = *path;
    row.sourceWidth = read->size->width;
    row.sourceHeight = read->size->height;
    // Keeps empty rows at the end however many pictures are chosen. `row` must not be used after
    // this, as the vector may have moved its contents.
    rows.push_back({{}, RowCount() + 1});
    SetRows(std::move(rows));
    // The rows have just been replaced, so the cell is selected again.
    SelectCell(item, kPath);
    m_isModified = true;
}

}  // namespace designer
