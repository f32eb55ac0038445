// Tables on paper, as the lists of the programs are printed: the title above, the number of the page below, and the
// columns as wide as on the screen unless the paper is too narrow for all of them. Then all become narrower, and very
// long texts are cut.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/window/printing.h"

namespace platform {

struct PrintedTable {
    struct Column {
        std::string title;
        int width;  // in pixels at 96 to the inch
        Qt::Alignment alignment = Qt::AlignLeft;
    };

    std::string title = {};
    std::vector<Column> columns = {};
    int rows = 0;
    std::function<std::string(int row, int column)> text = {};

    bool titleOnEveryPage = true;
    int letters = 12;       // their height in the same pixels
    double left = 1.0 / 3;  // inches
};

Printout TablePages(PrintedTable table);

// Lists begin an inch below the top of the paper, and end above the number of the page.
inline constexpr int kListTop = kTwipsPerInch;
int ListRowsOn(QSize paper, int rowHeight, int most);
void DrawPageNumber(QPainter& painter, int page);

// For columns that are wider than the room for all of them: by how much they become narrower with their letters. Before
// these can't be read any more, the longest columns are cut.
double SqueezeColumns(std::vector<int>& widths, int room);  // in twips

}  // namespace platform
