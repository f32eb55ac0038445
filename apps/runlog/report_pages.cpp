#include "apps/runlog/report_pages.h"

#include <algorithm>
#include <numeric>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace runlog {

using namespace platform;

namespace {

constexpr int kMargin = kTwipsPerInch / 2;
constexpr int kLine = kTwipsPerInch / 5;
constexpr int kTitleLines = 3;
constexpr char kFace[] = "Arial";
constexpr int kLetters = kTwipsPerInch / 8;

// What a page shows of its group.
struct PageRows {
    size_t group = 0;
    size_t first = 0, end = 0;
    bool hasTotals = false;
};

class Pages {
public:
    Pages(const Report& report, std::vector<ReportGroup> groups) : m_report(report), m_groups(std::move(groups)) {}

    int Count(QSize paper) {
        m_pages.clear();
        const size_t lines = static_cast<size_t>(std::max((paper.height() - 2 * kMargin) / kLine - 1, 8));
        for (size_t group = 0; group < m_groups.size(); ++group) {
            const size_t rows = m_groups[group].rows.size();
            size_t first = 0;
            do {
                // The headings take a line, and the totals or an empty line another.
                const size_t taken = kTitleLines + 2 + (first ? 0 : m_groups[group].above.size() + 1);
                const size_t room = lines > taken + 3 ? lines - taken : 3;
                const size_t end = std::min(first + room, rows);
                m_pages.push_back({group, first, end, end == rows});
                first = end;
            } while (first < rows);
        }
        if (m_groups.empty()) m_pages.push_back({});
        return static_cast<int>(m_pages.size());
    }

    void Draw(QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        if (m_pages.empty()) Count(paper);
        painter.setPen(QPen(Qt::black, kLine / 20));
        painter.translate(kMargin, kMargin);
        m_width = paper.width() - 2 * kMargin;
        m_top = 0;

        painter.setFont(PrintFont(kFace, kLetters * 3 / 2, QFont::Bold));
        DrawText(painter, {0, 0, m_width, 2 * kLine}, Qt::AlignLeft, m_report.title);
        painter.setFont(PrintFont(kFace, kLetters));
        const QRect number(0, paper.height() - 2 * kMargin - kLine, m_width, kLine);
        DrawText(painter, number, Qt::AlignRight, Format("Page %d of %zu", page, m_pages.size()));
        m_top = kTitleLines * kLine;
        if (m_groups.empty()) {
            DrawText(painter, {0, m_top, m_width, kLine}, Qt::AlignLeft, "Nothing has been played.");
            return;
        }
        const PageRows& shown = m_pages[static_cast<size_t>(page) - 1];
        const ReportGroup& group = m_groups[shown.group];
        if (shown.first == 0) {
            for (const std::string& line : group.above) {
                DrawText(painter, {0, m_top, m_width, kLine}, Qt::AlignLeft, line);
                m_top += kLine;
            }
            m_top += kLine;
        }
        DrawRows(painter, group, shown);
    }

private:
    static void DrawText(QPainter& painter, const QRect& place, Qt::Alignment side, const std::string& text) {
        const QString fitting = painter.fontMetrics().elidedText(ToQt(text), Qt::ElideRight, place.width());
        painter.drawText(place, static_cast<int>(side | Qt::AlignVCenter), fitting);
    }

    void DrawRows(QPainter& painter, const ReportGroup& group, const PageRows& shown) {
        std::vector<std::string> headings;
        for (const ReportColumn& column : m_report.columns) headings.push_back(column.heading);
        painter.setFont(PrintFont(kFace, kLetters, QFont::Bold));
        DrawRow(painter, headings);
        painter.drawLine(0, m_top, m_width, m_top);
        painter.setFont(PrintFont(kFace, kLetters));
        for (size_t row = shown.first; row < shown.end; ++row) DrawRow(painter, group.rows[row]);
        const auto isSet = [](const std::string& total) { return !total.empty(); };
        if (!shown.hasTotals || std::ranges::none_of(group.totals, isSet)) return;
        painter.drawLine(0, m_top, m_width, m_top);
        painter.setFont(PrintFont(kFace, kLetters, QFont::Bold));
        DrawRow(painter, group.totals);
    }

    void DrawRow(QPainter& painter, const std::vector<std::string>& texts) {
        const auto& columns = m_report.columns;
        const int shares = std::accumulate(columns.begin(), columns.end(), 0,
                                           [](int sum, const ReportColumn& column) { return sum + column.width; });
        int before = 0;
        for (size_t i = 0; i < columns.size(); ++i) {
            const int left = m_width * before / shares;
            before += columns[i].width;
            const int right = m_width * before / shares - (i + 1 < columns.size() ? kLine / 2 : 0);
            const bool isText = columns[i].kind == ReportColumn::Kind::Text;
            DrawText(painter, {left, m_top, right - left, kLine}, isText ? Qt::AlignLeft : Qt::AlignRight, texts[i]);
        }
        m_top += kLine;
    }

    const Report m_report;
    const std::vector<ReportGroup> m_groups;
    std::vector<PageRows> m_pages;
    int m_width = 0, m_top = 0;
};

}  // namespace

Printout ReportPages(const Report& report, std::vector<ReportGroup> groups) {
    const auto pages = std::make_shared<Pages>(report, std::move(groups));
    return {report.title, [pages](const QPrinter& printer) { return pages->Count(PageInTwips(printer)); },
            [pages](QPainter& painter, int page) { pages->Draw(painter, page); }};
}

}  // namespace runlog
