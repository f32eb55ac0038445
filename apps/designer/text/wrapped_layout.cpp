/*
 * Lays out the document with one QTextLayout for each paragraph and breaks lines at the places
 * that m_wrap names, not where Qt would. documentChanged asks for those places once, has Place set
 * the lines of each block, and stacks the blocks below each other. Painting, hit testing and the
 * bounding rectangles only read the positions left there, so they depend on that pass having run.
 */
#include "apps/designer/text/wrapped_layout.h"

#include <QPainter>
#include <QTextBlock>
#include <QTextDocument>
#include <QTextLayout>
#include <algorithm>

namespace designer {

// The document is short: all of it is laid out anew after each change.
void WrappedLayout::documentChanged(int, int, int) {
    const std::vector<int> starts = m_wrap();
    m_height = 0;
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        Place(block, starts);
        block.layout()->setPosition({kMargin, kMargin + m_height});
        m_height += block.layout()->boundingRect().height();
    }
    // Sent only now, because documentSize is worked out from the finished m_height.
    documentSizeChanged(documentSize());
    update();
}

void WrappedLayout::Place(const QTextBlock& block, const std::vector<int>& starts) const {
    QTextLayout& layout = *block.layout();
    QTextOption option(block.blockFormat().alignment());
    option.setWrapMode(QTextOption::WrapAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    double top = 0;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        const int first = block.position() + line.textStart();
        // Looks for a start beyond the line's own first place, or the line would get no
        // characters. With starts at 5 and 9 in a block of length 12 at place 0, the lines take 5,
        // 4 and 3 columns. A start that lies in a later block is cut off at this block's end.
        const auto next = std::upper_bound(starts.begin(), starts.end(), first);
        const int end = block.position() + block.length();
        line.setNumColumns((next == starts.end() ? end : std::min(*next, end)) - first);
        // The line is set by columns and not by width, so its left edge is worked out here. On a
        // page of 256 a line of 56 leaves 200: it begins at 100 when centred and at 200 when
        // aligned right.
        const double room = m_page.width() - line.naturalTextWidth();
        const Qt::Alignment alignment = option.alignment();
        const double left = alignment & Qt::AlignHCenter ? room / 2 : alignment & Qt::AlignRight ? room : 0;
        line.setPosition({left, top});
        top += line.height();
    }
    layout.endLayout();
}

QRectF WrappedLayout::blockBoundingRect(const QTextBlock& block) const {
    const QTextLayout& layout = *block.layout();
    return {0, layout.position().y(), documentSize().width(), layout.boundingRect().height()};
}

int WrappedLayout::hitTest(const QPointF& point, Qt::HitTestAccuracy) const {
    // Finds the last block that begins at or above the point, then the last such line in it.
    // Points above or below the text thus end up in the first or last line.
    QTextBlock block = document()->begin();
    while (block.next().isValid() && point.y() >= block.next().layout()->position().y()) block = block.next();
    const QTextLayout& layout = *block.layout();
    const QPointF inside = point - layout.position();
    int number = 0;
    while (number + 1 < layout.lineCount() && inside.y() >= layout.lineAt(number + 1).y()) ++number;
    if (layout.lineCount() == 0) return block.position();
    const QTextLine line = layout.lineAt(number);
    // Counted within the block. Right of a wrapped line that holds the first 5 characters this
    // gives 5, which is taken back to 4.
    int place = line.xToCursor(inside.x());
    // The place after the last character of a wrapped line is shown at the beginning of the next one.
    if (number + 1 < layout.lineCount() && place == line.textStart() + line.textLength()) --place;
    return block.position() + place;
}

void WrappedLayout::draw(QPainter* painter, const PaintContext& context) {
    constexpr double kFar = 1e6;
    const QColor beside = context.palette.color(QPalette::Window);
    // Painted before the text, so that lines running on below the page stay readable there.
    painter->fillRect(QRectF(m_page.width() + 2 * kMargin, 0, kFar, kFar), beside);
    painter->fillRect(QRectF(0, m_page.height() + 2 * kMargin, kFar, kFar), beside);
    painter->setPen(context.palette.color(QPalette::Text));
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        QTextLayout& layout = *block.layout();
        QList<QTextLayout::FormatRange> selections;
        for (const Selection& selection : context.selections) {
            // Cut to this block and counted from its start: a selection from 8 to 13 gives 0 to 3
            // in a block of length 6 at 10. Blocks that it doesn't touch end up with nothing to
            // append.
            const int first = std::max(selection.cursor.selectionStart() - block.position(), 0);
            const int end = std::min(selection.cursor.selectionEnd() - block.position(), block.length());
            if (first < end) selections.append({first, end - first, selection.format});
        }
        layout.draw(painter, {}, selections, context.clip);
        const int cursor = context.cursorPosition - block.position();
        // The length includes the paragraph's end, so a cursor behind the last letter still
        // belongs here: "AB" has the places 0, 1 and 2. A negative position, for no cursor,
        // matches no block.
        if (0 <= cursor && cursor < block.length()) layout.drawCursor(painter, {}, cursor, 1);
    }
}

}  // namespace designer
