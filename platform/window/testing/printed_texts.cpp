#include "platform/window/testing/printed_texts.h"

#include <QPaintDevice>
#include <QPaintEngine>

#include "platform/window/qt_text.h"

namespace platform {

namespace {

// Paper that remembers nothing but texts.
class Paper : public QPaintDevice {
public:
    explicit Paper(const QPrinter& printer)
        : m_size(printer.width(), printer.height()), m_dots(printer.logicalDpiX()), m_pen(*this) {}

    QPaintEngine* paintEngine() const override { return &m_pen; }

    std::vector<std::string> texts;

protected:
    int metric(PaintDeviceMetric what) const override {
        switch (what) {
            case PdmWidth:
                return m_size.width();
            case PdmHeight:
                return m_size.height();
            case PdmDpiX:
            case PdmDpiY:
            case PdmPhysicalDpiX:
            case PdmPhysicalDpiY:
                return m_dots;
            default:
                return QPaintDevice::metric(what);
        }
    }

private:
    class Pen : public QPaintEngine {
    public:
        explicit Pen(Paper& paper) : QPaintEngine(AllFeatures), m_paper(paper) {}

        bool begin(QPaintDevice*) override { return true; }
        bool end() override { return true; }
        void updateState(const QPaintEngineState&) override {}
        void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
        void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
        Type type() const override { return User; }

        void drawTextItem(const QPointF& place, const QTextItem& item) override {
            const QRectF taken(place.x(), place.y() - item.ascent(), item.width(), item.ascent() + item.descent());
            const bool fits = QRectF({}, m_paper.m_size).contains(painter()->transform().mapRect(taken));
            m_paper.texts.push_back(FromQt(item.text()) + (fits ? "" : "..."));
        }

    private:
        Paper& m_paper;
    };

    const QSize m_size;
    const int m_dots;
    mutable Pen m_pen;
};

}  // namespace

std::vector<std::string> PrintedTexts(const Printout& printout, QPageSize::PageSizeId size,
                                      QPageLayout::Orientation orientation) {
    QPrinter printer(QPrinter::HighResolution);
    printer.setPageSize(QPageSize(size));
    printer.setPageMargins({0.25, 0.25, 0.25, 0.25}, QPageLayout::Inch);
    printer.setPageOrientation(orientation);
    Paper paper(printer);
    const int pages = printout.countPages(printer);
    for (int page = 1; page <= pages; ++page) {
        QPainter painter(&paper);
        DrawPage(printout, painter, page);
    }
    return std::move(paper.texts);
}

}  // namespace platform
