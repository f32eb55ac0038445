#include "platform/window/table_pages.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr int kMostRows = 54;
constexpr int kTwipsPerPixel = kTwipsPerInch / 96;
constexpr int kRowHeight = 235;                 // the title row and 54 others end above the page's number
constexpr int kNumberTop = 10 * kTwipsPerInch;  // or higher on low paper
constexpr int kLine = kTwipsPerInch / 3;

int NumberTop(QSize paper) {
    return std::min(kNumberTop, paper.height() - kLine);
}

int RowsOn(QSize paper) {
    return std::max(ListRowsOn(paper, kRowHeight, kMostRows + 1) - 1, 1);  // below the titles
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

// The titles of the columns, and the rows from `first` to before `end`.
void DrawRows(QPainter& painter, const PrintedTable& table, const std::vector<int>& widths, int first, int end) {
    const QColor shade(212, 208, 200);
    int x = 0;
    for (int i = 0; const PrintedTable::Column& column : table.columns) {
        QRect cell(x, kListTop, widths[static_cast<size_t>(i)], kRowHeight);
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

int ListRowsOn(QSize paper, int rowHeight, int most) {
    return std::clamp((NumberTop(paper) - kListTop) / rowHeight, 1, most);
}

void DrawPageNumber(QPainter& painter, int page) {
    const QSize paper = PageInTwips(*painter.device());
    const int left = std::min(7 * kTwipsPerInch, paper.width() - kTwipsPerInch);
    painter.drawText(QRect(left, NumberTop(paper), kTwipsPerInch, kLine), Qt::AlignLeft, ToQt(Format("Page %d", page)));
}

double SqueezeColumns(std::vector<int>& widths, int room) {
    constexpr int kLong = 2 * kTwipsPerInch;
    const auto widthOf = [&](int longest) {
        int width = 0;
        for (const int column : widths) width += std::min(column, longest);
        return width;
    };
    int longest = widths.empty() ? 0 : std::ranges::max(widths);
    while (longest > kLong && widthOf(longest) > room * 4 / 3) --longest;
    for (int& column : widths) column = std::min(column, longest);
    return std::min(1.0, static_cast<double>(room) / std::max(widthOf(longest), 1));
}

Printout TablePages(PrintedTable table) {
    auto countPages = [rows = table.rows](const QPrinter& printer) {
        const int perPage = RowsOn(PageInTwips(printer));
        return std::max(1, (rows + perPage - 1) / perPage);
    };
    const std::string title = table.title;
    auto drawPage = [table = std::move(table)](QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        painter.setFont(PrintFont("Times New Roman", 18 * kTwipsPerPixel));
        if (page == 1 || table.titleOnEveryPage) {
            painter.drawText(QRect(kTwipsPerInch, kLine, paper.width() - kTwipsPerInch, kLine), Qt::AlignLeft,
                             ToQt(table.title));
        }
        painter.setFont(PrintFont("Times New Roman", table.letters * kTwipsPerPixel));
        DrawPageNumber(painter, page);

        const int left = static_cast<int>(table.left * kTwipsPerInch);
        std::vector<int> widths;
        for (const PrintedTable::Column& column : table.columns) widths.push_back(column.width * kTwipsPerPixel);
        painter.translate(left, 0);
        painter.scale(SqueezeColumns(widths, paper.width() - left), 1);
        const int first = (page - 1) * RowsOn(paper);
        DrawRows(painter, table, widths, first, std::min(first + RowsOn(paper), table.rows));
    };
    return {title, std::move(countPages), std::move(drawPage)};
}

}  // namespace platform
