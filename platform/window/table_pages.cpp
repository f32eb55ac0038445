#include "platform/window/table_pages.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr int kMostRows = 54;
constexpr int kTwipsPerPixel = kTwipsPerInch / 96;
constexpr int kTop = kTwipsPerInch;             // of the table
constexpr int kRowHeight = 235;                 // the title row and 54 others end above the page's number
constexpr int kNumberTop = 10 * kTwipsPerInch;  // or higher on low paper
constexpr int kLine = kTwipsPerInch / 3;

int NumberTop(QSize paper) {
    return std::min(kNumberTop, paper.height() - kLine);
}

int RowsOn(QSize paper) {
    return std::clamp((NumberTop(paper) - kTop) / kRowHeight - 1, 1, kMostRows);
}

void DrawCell(QPainter& painter, const QRect& cell, const QColor& ground, Qt::Alignment alignment, int margin,
              const std::string& text) {
    painter.setPen(QPen(Qt::black, kTwipsPerPixel));
    painter.fillRect(cell, ground);
    painter.drawRect(cell);
    const int room = cell.width() - margin * kTwipsPerPixel;
    const QString fitting = painter.fontMetrics().elidedText(ToQt(text), Qt::ElideRight, room);
    const int side = margin * kTwipsPerPixel / 2;
    painter.drawText(cell.adjusted(side, 0, -side, 0), static_cast<int>(alignment | Qt::AlignVCenter), fitting);
}

int WidthOf(const std::vector<PrintedTable::Column>& columns) {
    int width = 0;
    for (const PrintedTable::Column& column : columns) width += column.width * kTwipsPerPixel;
    return width;
}

// Letters can be read in three quarters of their width. Before they get any less, the longest texts are cut.
void CutLongest(std::vector<PrintedTable::Column>& columns, int room) {
    const int tooMuch = (WidthOf(columns) - room * 4 / 3) / kTwipsPerPixel;
    const auto widest = std::ranges::max_element(columns, {}, &PrintedTable::Column::width);
    if (tooMuch > 0) widest->width = std::max(widest->width - tooMuch, widest->width / 4);
}

// The titles of the columns, and the rows from `first` to before `end`.
void DrawRows(QPainter& painter, const PrintedTable& table, int first, int end) {
    const QColor shade(212, 208, 200);
    int x = 0;
    for (int i = 0; const PrintedTable::Column& column : table.columns) {
        QRect cell(x, kTop, column.width * kTwipsPerPixel, kRowHeight);
        DrawCell(painter, cell, shade, column.alignment, 4, column.title);
        for (int row = first; row < end; ++row) {
            cell.translate(0, kRowHeight);
            DrawCell(painter, cell, i == 0 ? shade : QColor(Qt::white), column.alignment, 12, table.text(row, i));
        }
        x += cell.width();
        ++i;
    }
}

}  // namespace

Printout TablePages(PrintedTable table) {
    auto countPages = [rows = table.rows](const QPrinter& printer) {
        const int perPage = RowsOn(PageInTwips(printer));
        return std::max(1, (rows + perPage - 1) / perPage);
    };
    const std::string title = table.title;
    auto drawPage = [whole = std::move(table)](QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        PrintedTable table = whole;
        const int left = static_cast<int>(table.left * kTwipsPerInch), room = paper.width() - left;
        CutLongest(table.columns, room);
        painter.setFont(PrintFont("Times New Roman", 18 * kTwipsPerPixel));
        if (page == 1 || table.titleOnEveryPage) {
            painter.drawText(QRect(kTwipsPerInch, kLine, paper.width() - kTwipsPerInch, kLine), Qt::AlignLeft,
                             ToQt(table.title));
        }
        painter.setFont(PrintFont("Times New Roman", table.letters * kTwipsPerPixel));
        painter.drawText(
            QRect(std::min(7 * kTwipsPerInch, paper.width() - kTwipsPerInch), NumberTop(paper), kTwipsPerInch, kLine),
            Qt::AlignLeft, ToQt(Format("Page %d", page)));

        painter.translate(left, 0);
        const int width = WidthOf(table.columns);
        if (width > room) painter.scale(static_cast<double>(room) / width, 1);
        const int first = (page - 1) * RowsOn(paper);
        DrawRows(painter, table, first, std::min(first + RowsOn(paper), table.rows));
    };
    return {title, std::move(countPages), std::move(drawPage)};
}

}  // namespace platform
