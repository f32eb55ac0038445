// Which cells of a grid are selected, where keys lead, which clicks edit, and what lines there are.
#pragma once

#include <cstdint>
#include <optional>

namespace platform {

enum GridStyle : uint32_t {
    GLS_ROWHEADER = 0x1,       // the first column looks like a title, and keys don't enter it
    GLS_ROWMARKER = 0x2,       // a triangle in the first column points to the current row
    GLS_ROWSELECT = 0x4,       // whole rows are selected, no cells
    GLS_COL0SELECTSROW = 0x8,  // a click in the first column selects the whole row
    GLS_EDITABLE = 0x10,       // cells can be edited
    GLS_CHECKBOXES = 0x20,     // "TRUE" and "FALSE" are drawn as boxes
    GLS_NOHORZLINES = 0x40,    // between rows
    GLS_NOVERTLINES = 0x80,    // between columns
    GLS_EDITONCLICK = 0x200,   // the first click edits a cell, not only one on a selected cell
    GLS_RETURNEDITS = 0x400,   // Return edits, and doesn't press the dialog's button
};

enum class GridKey { Left, Right };

class GridRules {
public:
    explicit GridRules(uint32_t style = 0) : m_style(style) {}

    void SetStyle(uint32_t bits) { m_style = bits; }
    bool Has(GridStyle bit) const { return m_style & bit; }

    // Of the selected rows, the cells in this column are selected; -1 before any cell was.
    int Column() const { return m_column; }
    bool IsSelected(bool isRowSelected, int column) const;

    // True when the rows selected so far are so no more, since they were in another column.
    bool Select(int column);

    bool ClickEdits(bool wasSelected) const { return Has(GLS_EDITABLE) && (wasSelected || Has(GLS_EDITONCLICK)); }

    int FirstColumn() const { return Has(GLS_ROWHEADER) ? 1 : 0; }   // that keys lead to
    std::optional<int> ColumnAfter(GridKey key, int columns) const;  // nothing at the ends

    struct Lines {
        bool below;
        bool right;
    };
    Lines LinesOf(bool isLastRow, bool isLastColumn) const;

private:
    uint32_t m_style;
    int m_column = -1;
};

}  // namespace platform
