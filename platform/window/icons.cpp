/*
 * Makes icons from SVG shapes that are drawn anew for each size and mode. LineIcon wraps the
 * shapes in an engine, and QIcon calls this when it needs a picture. The colour is taken from the
 * palette at each drawing, so it isn't fixed when the icon is made.
 */
#include "platform/window/icons.h"

#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

namespace platform {
namespace {

class LineEngine : public QIconEngine {
public:
    explicit LineEngine(QByteArray shapes) : m_shapes(std::move(shapes)) {}

    void paint(QPainter* painter, const QRect& place, QIcon::Mode mode, QIcon::State) override {
        const auto group = mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active;
        const auto role = mode == QIcon::Selected ? QPalette::HighlightedText : QPalette::WindowText;
        const QByteArray color = QGuiApplication::palette().color(group, role).name().toLatin1();
        // The colour on the outer element is what currentColor stands for. Shapes inherit the
        // outline and the missing fill unless they set their own.
        QSvgRenderer picture("<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16' color='" + color +
                             "'><g fill='none' stroke='currentColor' stroke-linecap='round' stroke-linejoin='round'>" +
                             m_shapes + "</g></svg>");
        picture.render(painter, place);
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap pixmap(size);
        // A new pixmap has undefined contents, and the shapes leave most of it uncovered.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, QRect({}, size), mode, state);
        return pixmap;
    }

    QIconEngine* clone() const override { return new LineEngine(m_shapes); }

private:
    QByteArray m_shapes;
};

}  // namespace

QIcon LineIcon(std::string_view shapes) {
    // QIcon takes over the engine. The bytes are copied, so the view needn't outlive the call.
    return QIcon(new LineEngine(QByteArray(shapes.data(), static_cast<qsizetype>(shapes.size()))));
}

}  // namespace platform
