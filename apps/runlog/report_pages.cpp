/*
 * Cuts the groups of a report into pages and paints them. ReportPages wraps one Pages object in
 * two callbacks: Count divides the rows by the height of the paper, and Draw paints one of the
 * resulting pages. Both must agree on the lines a page uses up, or rows would run into the page
 * number. Column widths come from the texts of all groups, so that the columns stand alike on each
 * page with rows.
 */
#include "apps/runlog/report_pages.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"
#include "platform/window/table_pages.h"

namespace runlog {

using namespace platform;

namespace {

constexpr int kMargin = kTwipsPerInch / 2;
constexpr int kLine = kTwipsPerInch / 5;
constexpr int kGap = kLine / 2;  // between columns
// The title gets two lines, and the third stays empty.
constexpr int kTitleLines = 3;
constexpr char kFace[] = "Arial";
constexpr int kLetters = kTwipsPerInch / 8;

// What a page shows of its group.
struct PageRows {
    size_t group = 0;
    // Rows from first up to, but not including, end; both are 0 for a group without rows.
    size_t first = 0, end = 0;
    bool hasTotals = false;
};

// Report and groups don't change after construction, so the least widths need measuring just once;
// the pages are cut anew at each Count.
class Pages {
public:
    Pages(const Report& report, std::vector<ReportGroup> groups) : m_report(report), m_groups(std::move(groups)) {}

    int Count(QSize paper) {
        m_pages.clear();
        // One line is set aside for the page number. Paper 11 inches high gives (15,840 - 1,440) /
        // 288 = 50, so 49 lines are left; very small paper is treated as having 8.
        const size_t lines = static_cast<size_t>(std::max((paper.height() - 2 * kMargin) / kLine - 1, 8));
        for (size_t group = 0; group < m_groups.size(); ++group) {
            const size_t rows = m_groups[group].rows.size();
            size_t first = 0;
            // Runs at least once, so a group without rows still gets its page.
            do {
                // The headings take a line, and the totals or an empty line another.
                const size_t taken = kTitleLines + 2 + Above(m_groups[group], first).size() + 1;
                // With one line above, 7 of 49 lines are taken and 42 rows fit, so 200 rows need
                // five pages. At least three rows go on a page even if they don't fit, because
                // with none the loop would never end.
                const size_t room = lines > taken + 3 ? lines - taken : 3;
                const size_t end = std::min(first + room, rows);
                m_pages.push_back({group, first, end, end == rows});
                first = end;
            } while (first < rows);
        }
        // An empty report still has one page, on which Draw says that there is nothing.
        if (m_groups.empty()) m_pages.push_back({});
        return static_cast<int>(m_pages.size());
    }

    void Draw(QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        // Painting may come without a count before it; otherwise the division into pages that
        // Count made last is used.
        if (m_pages.empty()) Count(paper);
        painter.setPen(QPen(Qt::black, kLine / 20));
        // From here on, positions are measured from the corner inside the margins, and m_top runs
        // down the page as lines are drawn.
        painter.translate(kMargin, kMargin);
        m_width = paper.width() - 2 * kMargin;
        m_top = 0;

        painter.setFont(PrintFont(kFace, kLetters * 3 / 2, QFont::Bold));
        DrawText(painter, {0, 0, m_width, 2 * kLine}, Qt::AlignLeft, m_report.title);
        painter.setFont(PrintFont(kFace, kLetters));
        // The lowest line within the margins, which is the one that Count sets aside.
        const QRect number(0, paper.height() - 2 * kMargin - kLine, m_width, kLine);
        DrawText(painter, number, Qt::AlignRight, Format("Page %d of %zu", page, m_pages.size()));
        m_top = kTitleLines * kLine;
        if (m_groups.empty()) {
            DrawText(painter, {0, m_top, m_width, kLine}, Qt::AlignLeft, "Nothing has been played.");
            return;
        }
        // Pages count from 1, the list from 0, and the page must be one of those counted.
        const PageRows& shown = m_pages[static_cast<size_t>(page) - 1];
        const ReportGroup& group = m_groups[shown.group];
        for (const std::string& line : Above(group, shown.first)) {
            DrawText(painter, {0, m_top, m_width, kLine}, Qt::AlignLeft, line);
            m_top += kLine;
        }
        // The empty line before the headings, which Count has included in the lines taken.
        m_top += kLine;
        DrawRows(painter, group, shown);
    }

private:
    static void DrawText(QPainter& painter, const QRect& place, Qt::Alignment side, const std::string& text) {
        // Shortens by the painter's current font, so the font has to be set before the call.
        const QString fitting = painter.fontMetrics().elidedText(ToQt(text), Qt::ElideRight, place.width());
        painter.drawText(place, static_cast<int>(side | Qt::AlignVCenter), fitting);
    }

    // Pages on which a group goes on tell in one line whose it is.
    static std::vector<std::string> Above(const ReportGroup& group, size_t firstRow) {
        // "Ann" and "May 2026" become "Ann, May 2026" on the pages that follow. Count and Draw
        // both call this, which keeps the counted and the drawn lines the same.
        if (firstRow == 0 || group.above.empty()) return group.above;
        std::string all;
        for (const std::string& line : group.above) all += (all.empty() ? "" : ", ") + line;
        return {all};
    }

    std::vector<std::string> Headings() const {
        std::vector<std::string> headings;
        for (const ReportColumn& column : m_report.columns) headings.push_back(column.heading);
        return headings;
    }

    // No figure may be cut: the columns are at least as wide as their longest texts.
    void MeasureColumns() {
        // Headings and totals are measured in bold, as DrawRows prints them so; normal letters
        // would come out too narrow.
        const QFontMetricsF bold(PrintFont(kFace, kLetters, QFont::Bold)), normal(PrintFont(kFace, kLetters));
        m_least.assign(m_report.columns.size(), 0);
        const auto measure = [&](const QFontMetricsF& letters, const std::vector<std::string>& texts) {
            for (size_t i = 0; i < texts.size(); ++i) {
                const double width = std::ceil(letters.horizontalAdvance(ToQt(texts[i])));
                // Rounded up, with the gap included. No list of texts may have more entries than
                // the report has columns.
                m_least[i] = std::max(m_least[i], static_cast<int>(width) + kGap);
            }
        };
        measure(bold, Headings());
        for (const ReportGroup& group : m_groups) {
            for (const auto& row : group.rows) measure(normal, row);
            measure(bold, group.totals);
        }
    }

    // What is left of the width goes to the columns by their shares. Gives by how much they are too wide for it.
    double LayOutColumns() {
        if (m_least.empty()) MeasureColumns();
        m_widths = m_least;
        const double squeeze = SqueezeColumns(m_widths, m_width);
        const int left = m_width - std::accumulate(m_widths.begin(), m_widths.end(), 0);
        const auto& columns = m_report.columns;
        const int shares = std::accumulate(columns.begin(), columns.end(), 0,
                                           [](int sum, const ReportColumn& column) { return sum + column.width; });
        // With 700 twips left and shares of 34, 12, 10 and 14, which make 70, the columns gain
        // 340, 120, 100 and 140. Rounding down may leave a few twips unused at the right, but it
        // never makes the columns too wide.
        for (size_t i = 0; left > 0 && i < columns.size(); ++i) m_widths[i] += left * columns[i].width / shares;
        return squeeze;
    }

    void DrawRows(QPainter& painter, const ReportGroup& group, const PageRows& shown) {
        const double squeeze = LayOutColumns();
        // Shrinks the breadth alone, so the lines keep the height that Count reckoned with.
        painter.scale(squeeze, 1);
        // The painter now shrinks lengths across, so the width is stretched to match: 10,800 at
        // 0.8 becomes 13,500, which is 10,800 on paper again. LayOutColumns needs the unstretched
        // width and so runs before.
        m_width = static_cast<int>(m_width / squeeze);
        painter.setFont(PrintFont(kFace, kLetters, QFont::Bold));
        DrawRow(painter, Headings());
        painter.drawLine(0, m_top, m_width, m_top);
        painter.setFont(PrintFont(kFace, kLetters));
        for (size_t row = shown.first; row < shown.end; ++row) DrawRow(painter, group.rows[row]);
        const auto isSet = [](const std::string& total) { return !total.empty(); };
        // Pages after which the group goes on have no totals, and a report that adds nothing up
        // gets no rule without figures below it.
        if (!shown.hasTotals || std::ranges::none_of(group.totals, isSet)) return;
        painter.drawLine(0, m_top, m_width, m_top);
        painter.setFont(PrintFont(kFace, kLetters, QFont::Bold));
        DrawRow(painter, group.totals);
    }

    void DrawRow(QPainter& painter, const std::vector<std::string>& texts) {
        int left = 0;
        for (size_t i = 0; i < texts.size(); ++i) {
            const bool isText = m_report.columns[i].kind == ReportColumn::Kind::Text;
            // The last column needs no gap behind it, so its figures reach the right edge.
            const int gap = i + 1 < texts.size() ? kGap : 0;
            DrawText(painter, {left, m_top, m_widths[i] - gap, kLine}, isText ? Qt::AlignLeft : Qt::AlignRight,
                     texts[i]);
            left += m_widths[i];
        }
        m_top += kLine;
    }

    // Copies, because the callbacks of the printout may run when the caller's report has gone.
    const Report m_report;
    const std::vector<ReportGroup> m_groups;
    std::vector<PageRows> m_pages;
    std::vector<int> m_least, m_widths;  // of the columns, with the gaps between them
    int m_width = 0, m_top = 0;
};

}  // namespace

Printout ReportPages(const Report& report, std::vector<ReportGroup> groups) {
    // Both callbacks share this object, so Draw sees the pages that Count has made, and it lives
    // as long as either of them.
    const auto pages = std::make_shared<Pages>(report, std::move(groups));
    return {report.title, [pages](const QPrinter& printer) { return pages->Count(PageInTwips(printer)); },
            [pages](QPainter& painter, int page) { pages->Draw(painter, page); }};
}

}  // namespace runlog
