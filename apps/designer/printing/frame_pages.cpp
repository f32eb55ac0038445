/*
 * Turns a range of frames into pages of items, each with its place, to be drawn later. Layout
 * walks over the frames and hands texts and pictures to PageFlow, which keeps the pages and how
 * far down the last one is filled. The heading must be written before the scale is found, since
 * the scale comes from the room left below it. That one scale then holds for all the pictures.
 */
#include "apps/designer/printing/frame_pages.h"

#include <QFontMetricsF>
#include <algorithm>
#include <cmath>
#include <utility>

#include "apps/designer/document/frame_text.h"
#include "apps/designer/printing/field_report.h"
#include "libs/datafile/include_frame.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"
#include "platform/window/printing.h"
#include "platform/window/qt_text.h"

namespace designer {

using platform::Format;

namespace {

constexpr int kInch = platform::kTwipsPerInch;
// An inch has 1440 twips, so a pixel of 1/96 inch is 15 and the 12 pixels of the text font are
// 180.
constexpr int kPixel = kInch / 96;
constexpr int kTop = kInch / 2, kBottom = kInch / 2;
constexpr int kGap = kInch / 4;          // below each frame
constexpr int kCaption = kInch * 3 / 8;  // two lines and a little room
// FontOf fits this many characters into the width of the paper, so a longer heading needs a higher
// number.
constexpr int kTableCharacters = 140;    // in the longest heading

// Fills pages from the top down.
class PageFlow {
public:
    // There has to be a page from the start, because the other methods work on m_pages.back().
    explicit PageFlow(const Paper& paper) : m_paper(paper) { NewPage(); }

    void NewPage() {
        m_pages.emplace_back();
        m_y = kTop;
    }
    // Goes by the items and not by m_y, since Skip can move down a page that is still empty.
    bool IsAtTop() const { return m_pages.back().empty(); }
    int Room() const { return m_paper.size.height() - kBottom - m_y; }

    // What is that high goes to the next page when it doesn't fit on this one.
    void MakeRoom(int height) {
        // What is higher than a whole page stays on an empty one. A new page would give it no more
        // room and leave a blank one behind.
        if (height > Room() && !IsAtTop()) NewPage();
    }

    void Write(const std::string& text, PrintStyle style = PrintStyle::Text, int mostLines = 1000) {
        const int width = m_paper.size.width() - (style == PrintStyle::Text ? kInch * 3 / 4 : 0);
        const QFontMetricsF metrics(FontOf(style, m_paper));
        // The rectangle has only a width; wrapping the text at it tells the height.
        const QRectF all = metrics.boundingRect(QRectF(0, 0, width, 0), Qt::TextWordWrap, platform::ToQt(text));
        // Rounded up, or the last line could lose its lower edge. A description of seven lines
        // with mostLines at 4 gets the height of four; the item keeps the whole text, and drawing
        // clips it to its place.
        const int height = static_cast<int>(std::ceil(std::min(all.height(), mostLines * metrics.lineSpacing())));
        // Must come before the place is made, because a new page sets m_y back to the top.
        MakeRoom(height);
        Add({QRectF(0, m_y, width, height), 0, text, style}, height);
    }
    void WriteLines(std::string_view text) {
        // A space stands for an empty line, so that it is measured as a line too.
        for (const std::string_view line : platform::SplitLines(text)) Write(line.empty() ? " " : std::string(line));
    }
    void Add(PrintedItem item, int height) {
        m_pages.back().push_back(std::move(item));
        m_y += height;
    }
    void Skip(int height) { m_y += height; }
    int Y() const { return m_y; }

    // Moves the pages out, so it can be called only once, when all is written.
    std::vector<PrintedPage> Pages() { return std::move(m_pages); }

private:
    const Paper& m_paper;
    std::vector<PrintedPage> m_pages;
    int m_y = 0;
};

std::pair<int, int> FramesOf(CLxeditDoc& document, const PrintRange& range) {
    const int count = document.FrameCount();
    switch (range.kind) {
        case PrintRange::Thumbnail:
            return {document.File().ThumbnailFrame(), document.File().ThumbnailFrame()};
        case PrintRange::OneFrame:
            return {range.frame, range.frame};
        case PrintRange::FromTo:
            // The numbers may come in either order: from 9 to 4 is taken as 4 to 9.
            return std::minmax(range.first, range.last);
        default:
            return {1, count};
    }
}

class Layout {
public:
    Layout(CLxeditDoc& document, const PrintOptions& options, const Paper& paper)
        : m_document(document), m_options(options), m_paper(paper), m_flow(paper) {}

    std::vector<PrintedPage> Frames(int first, int last) {
        const int step = m_options.skips ? m_options.every : 1;
        // A page isn't divided among more frames than there are. Frames 1 to 5 with every second
        // one printed give (5 - 1) / 2 + 1 = 3, so a choice of 10 becomes 3 and the pictures get
        // larger.
        const int perPage = std::min(m_options.perPage, (last - first) / step + 1);
        WriteHeading();
        SetScale(perPage);
        // Gaps and captions alone can use up a frame's share of the page. The empty result tells
        // the caller so.
        if (m_scale <= 0) return {};
        int onPage = 0;
        for (int number = first; number <= last; number += step) {
            const CLxFrame& frame = *m_document.Frame(number);
            const auto* includes = dynamic_cast<const CLxIncFrame*>(&frame);
            // Without hasDataText a data frame is treated as a plain picture and shares its page
            // with others.
            const auto* data = m_options.hasDataText ? dynamic_cast<const CLxDataFrame*>(&frame) : nullptr;
            // Left out before the page is turned, so that it neither leaves a blank page nor
            // counts in onPage.
            if (includes && !m_options.hasIncludeText) continue;
            const bool isAlone = includes || data;
            // Frames with text begin a page of their own, but the first one printed may stay below
            // the heading.
            if (onPage == perPage || (isAlone && onPage > 0)) {
                m_flow.NewPage();
                onPage = 0;
            }
            if (includes)
                WriteIncludes(number, *includes);
            else
                AddFrame(number, frame);
            if (data) WriteFields(*data);
            // Counting the page as full sends whatever follows a frame with text to a new page.
            onPage = isAlone ? perPage : onPage + 1;
        }
        return m_flow.Pages();
    }

private:
    void WriteHeading() {
        constexpr int kMostLines = 4;
        m_flow.Write("Title:  " + m_document.Path());
        const std::string keywords(m_document.File().GetPtrToKeywords());
        const std::string description(m_document.File().GetPtrToComments());
        if (m_options.hasKeywords) m_flow.Write("Keywords:  " + keywords, PrintStyle::Text, kMostLines);
        if (m_options.hasDescription) m_flow.Write("Description:  " + description, PrintStyle::Text, kMostLines);
        m_flow.Skip(kGap / 2);
    }

    // The side of a bulb, from the first page on the same. Where there is room, a whole number of the printer's dots.
    void SetScale(int perPage) {
        const SLxBulbLayout& sign = m_document.Layout();
        const int around = kGap + (m_options.hasTransitions ? kCaption : 0);
        // The two extra rows are the black line around the picture. With 16 rows, two frames on a
        // page, 14000 twips of room and captions, a bulb gets (7000 - 900) / 18, about 339.
        const double high = (static_cast<double>(m_flow.Room()) / perPage - around) / (sign.rows + 2);
        const double wide = static_cast<double>(m_paper.size.width()) / (sign.columns + 2);
        m_scale = std::min(high, wide);
        // Rounds down to whole dots: with a dot of 2.4 twips, 50 becomes 20 dots, or 48. A scale
        // below one dot is left alone, because rounding would make it 0.
        if (m_scale > m_paper.dot) m_scale = std::floor(m_scale / m_paper.dot) * m_paper.dot;
    }

    void AddFrame(int number, const CLxFrame& frame) {
        // A frame without a picture is printed as its number and its text, and may run over
        // several pages.
        if (!HasPicture(&frame)) {
            m_flow.Write(Format("%d", number));
            m_flow.WriteLines(TextOf(frame));
            m_flow.Skip(kGap);
            return;
        }
        const SLxBulbLayout& sign = m_document.Layout();
        const QSizeF size((sign.columns + 2) * m_scale, (sign.rows + 2) * m_scale);
        const int height = static_cast<int>(std::ceil(size.height()));
        // Asks for picture and caption at once, so that a caption doesn't land on the page after
        // its picture.
        m_flow.MakeRoom(height + (m_options.hasTransitions ? kCaption : 0));  // a long list may stand before it
        m_flow.Add({QRectF(QPointF(0, m_flow.Y()), size), number}, height);
        if (m_options.hasTransitions) {
            m_flow.Skip(4 * kPixel);
            std::string entry, hold, exit;
            // The cast needs a CLxGphFrame and relies on HasPicture above to let no other frame
            // through.
            TransDescribeFrame(static_cast<const CLxGphFrame&>(frame).GphHdr(), &entry, &hold, &exit);
            m_flow.Write(Format("%d \n%s Frame:      Entry Mode: %s      Hold Mode:  %s      Exit Mode:  %s", number,
                                KindOf(frame.Type()), entry.c_str(), hold.c_str(), exit.c_str()));
        }
        m_flow.Skip(kGap);
    }

    void WriteIncludes(int number, const CLxIncFrame& frame) {
        m_flow.Write(Format("Include Frame   Frame:  %d \n", number));
        for (int i = 0; i < frame.GetFieldCount(); ++i)
            m_flow.Write((frame.GetFieldStatus(i) ? "Enabled     " : "Disabled    ") +
                         std::string(frame.GetPtrToFieldPath(i)));
    }

    // A table that goes on to the next page begins there with its heading.
    void WriteFields(const CLxDataFrame& frame) {
        for (const ReportTable& table : FieldReport(frame)) {
            if (!table.heading.empty()) m_flow.Write(table.heading, PrintStyle::TableHeading);
            for (const std::string& line : table.lines) {
                // Turns the page while 360 twips are still asked for, before Write would do it by
                // itself and leave out the heading. The first table has no heading and leaves this
                // to Write.
                if (m_flow.Room() < 2 * kPixel * 12 && !table.heading.empty()) {
                    m_flow.NewPage();
                    m_flow.Write(table.heading, PrintStyle::TableHeading);
                }
                m_flow.Write(line, PrintStyle::TableLine);
            }
        }
    }

    CLxeditDoc& m_document;
    const PrintOptions& m_options;
    const Paper& m_paper;
    PageFlow m_flow;
    double m_scale = 0;
};

}  // namespace

QFont FontOf(PrintStyle style, const Paper& paper) {
    if (style == PrintStyle::Text) return platform::PrintFont("Times New Roman", 12 * kPixel);
    const int weight = style == PrintStyle::TableHeading ? QFont::Bold : QFont::Normal;
    const QFont natural = platform::PrintFont("Courier New", 9 * kPixel, weight);
    // On paper 11520 twips wide, a character may take 11520 / 140 = 82. If the natural font is
    // wider on average, it is made again with that width, so that table lines fit.
    const int room = paper.size.width() / kTableCharacters;
    if (QFontMetricsF(natural).averageCharWidth() <= room) return natural;
    return platform::PrintFont("Courier New", 9 * kPixel, weight, room);
}

std::vector<PrintedPage> LayOutFrames(CLxeditDoc& document, const PrintOptions& options, const PrintRange& range,
                                      const Paper& paper) {
    const auto [first, last] = FramesOf(document, range);
    // Layout only borrows the document, the options and the paper, and it is gone when this
    // returns; the pages hold copies of their texts.
    return Layout(document, options, paper).Frames(first, last);
}

}  // namespace designer
