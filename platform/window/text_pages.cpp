// Pages of plain text.
#include <QFontMetricsF>
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/window/printing.h"
#include "platform/window/qt_text.h"

namespace platform {

// The length must be at least 1, or the rest would never get shorter; TextPages() sees to that
// with its lower bound of one column.
std::vector<std::string> WrapLines(const std::vector<std::string>& lines, size_t length) {
    std::vector<std::string> wrapped;
    for (std::string_view rest : lines) {
        if (rest.find_first_not_of('-') == rest.npos) rest = rest.substr(0, length);  // drawn across the page
        while (rest.size() > length) {
            // A blank just behind the last column counts too: with length 10, "alpha beta gamma"
            // breaks at blank 10 into "alpha beta" and "gamma". A blank in the first half would
            // leave a short line, so "abc defghijklmnop" is cut after "abc defghi" instead.
            const size_t blank = rest.rfind(' ', length);
            const bool isBetweenWords = blank != rest.npos && blank > length / 2;
            wrapped.emplace_back(rest.substr(0, isBetweenWords ? blank : length));
            rest.remove_prefix(isBetweenWords ? blank + 1 : length);
        }
        wrapped.emplace_back(rest);
    }
    return wrapped;
}

Printout TextPages(std::string title, std::vector<std::string> lines) {
    constexpr int kTop = 2;   // lines
    constexpr int kLeft = 5;  // characters
    constexpr int kCharacterWidth = 80;
    const QFont font = PrintFont("Courier New", 180, QFont::DemiBold, kCharacterWidth);
    const QFontMetricsF metrics(font);
    const int lineHeight = static_cast<int>(std::lround(metrics.lineSpacing()));
    const int ascent = static_cast<int>(std::lround(metrics.ascent()));
    // Leaves the top margin, the same at the bottom and a line for the page number: a height of
    // 15840 with lines of 200 gives 79 - 4 - 1 = 74.
    const auto linesOn = [=](QSize page) { return std::max(1, page.height() / lineHeight - 2 * kTop - 1); };
    const auto columnsOn = [=](QSize page) { return std::max(1, page.width() / kCharacterWidth - 2 * kLeft); };

    auto countPages = [=](const QPrinter& printer) {
        const QSize paper = PageInTwips(printer);
        const int perPage = linesOn(paper);
        const int count = static_cast<int>(WrapLines(lines, static_cast<size_t>(columnsOn(paper))).size());
        // Rounds up, so 75 lines at 74 a page make 2 pages; an empty text still gets one.
        return std::max(1, (count + perPage - 1) / perPage);
    };
    auto drawPage = [=](QPainter& painter, int page) {
        const QSize paper = PageInTwips(*painter.device());
        const int perPage = linesOn(paper), columns = columnsOn(paper);
        // Wrapped anew for the device that is painted on, by the same measures as in countPages,
        // so that lines and page count agree.
        const std::vector<std::string> wrapped = WrapLines(lines, static_cast<size_t>(columns));
        const size_t first = static_cast<size_t>((page - 1) * perPage);
        painter.setFont(font);
        auto draw = [&](int column, int line, const std::string& text) {
            // drawText() takes the baseline, not the top of the line, hence the ascent.
            painter.drawText(column * kCharacterWidth, line * lineHeight + ascent, ToQt(text));
        };
        for (int i = 0; i < perPage && first + i < wrapped.size(); ++i) draw(kLeft, kTop + i, wrapped[first + i]);
        draw(columns / 2 + kLeft - 2, kTop + perPage, std::to_string(page));
    };
    return {std::move(title), std::move(countPages), std::move(drawPage)};
}

}  // namespace platform
