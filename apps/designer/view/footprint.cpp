#include "apps/designer/view/footprint.h"

#include "apps/designer/drawing/footprint.h"
#include "apps/designer/view/frame_view.h"

namespace designer {
namespace {

QRegion BulbsAt(const CLxeditView& view, QPoint bulb) {
    const ToolChoice& tools = view.Bench().tools;
    const bool isQuad = view.Sequence().Layout().quad != 0;
    QRegion bulbs;
    for (const BulbRun& run : FootprintOf(tools.tool, tools.GetToolOption(), {bulb.x(), bulb.y()}, isQuad))
        bulbs += view.PlaceOf({run.left, run.row, run.right - run.left, 1});
    return bulbs;
}

QRegion Grown(const QRegion& region) {
    QRegion grown;
    for (const QRect& part : region) grown += part.adjusted(-1, -1, 1, 1);
    return grown;
}

}  // namespace

// White, and black around it: one of them is seen on every frame.
void Footprint::Frame(QPainter& painter, const CLxeditView& view, QPoint bulb) {
    QRegion inside = BulbsAt(view, bulb);
    for (const Qt::GlobalColor color : {Qt::white, Qt::black}) {
        const QRegion grown = Grown(inside);
        for (const QRect& part : grown - inside) painter.fillRect(part, color);
        inside = grown;
    }
}

QRegion Footprint::Place() const {
    return m_bulb && HasFootprint(m_view.Bench().tools.tool) && m_view.CanDraw()
               ? Grown(Grown(BulbsAt(m_view, *m_bulb)))
               : QRegion();
}

void Footprint::PointerAt(std::optional<QPoint> bulb) {
    if (bulb == m_bulb) return;
    const QRegion former = Place();
    m_bulb = bulb;
    m_view.viewport()->update(former + Place());
}

void Footprint::ChoiceChanged(Choice) {
    m_view.viewport()->update();
}

void Footprint::PaintOver(QPainter& painter) {
    if (!Place().isEmpty()) Frame(painter, m_view, *m_bulb);
}

}  // namespace designer
