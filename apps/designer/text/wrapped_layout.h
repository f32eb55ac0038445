// How a document of sign text stands on the screen: its lines break where those on the sign do.
#pragma once

#include <QAbstractTextDocumentLayout>
#include <functional>
#include <vector>

namespace designer {

class WrappedLayout : public QAbstractTextDocumentLayout {
public:
    // `wrap` tells at which places of the document lines begin anew, beside those after its paragraphs. Text that is
    // too long goes on below the page.
    WrappedLayout(QTextDocument& document, QSize page, std::function<std::vector<int>()> wrap)
        : QAbstractTextDocumentLayout(&document), m_page(page), m_wrap(std::move(wrap)) {}

    void draw(QPainter* painter, const PaintContext& context) override;
    int hitTest(const QPointF& point, Qt::HitTestAccuracy accuracy) const override;
    int pageCount() const override { return 1; }
    QSizeF documentSize() const override { return {m_page.width() + 2 * kMargin, m_height + 2 * kMargin}; }
    QRectF frameBoundingRect(QTextFrame*) const override { return {{}, documentSize()}; }
    QRectF blockBoundingRect(const QTextBlock& block) const override;

    static constexpr double kMargin = 4;

protected:
    void documentChanged(int from, int removed, int added) override;

private:
    void Place(const QTextBlock& block, const std::vector<int>& starts) const;

    const QSizeF m_page;
    const std::function<std::vector<int>()> m_wrap;
    double m_height = 0;
};

}  // namespace designer
