/*
 * Passes pictures of one sign size to the bulb view as raw bytes and turns arrow keys into steps
 * for the callback.
 */
#include "apps/designer/combine/layer_preview.h"

#include <algorithm>
#include <utility>

#include "libs/commondlg/arrow_step.h"

namespace designer {

LayerPreview::LayerPreview(std::function<void(QPoint step)> move) : m_move(std::move(move)) {
    setFocusPolicy(Qt::StrongFocus);
}

void LayerPreview::Begin(const SLxBulbLayout& sign) {
    SetSign(sign.rows, sign.columns, sign.color);
    ShowWhole();
}

void LayerPreview::ShowPicture(const BulbPicture& picture) {
    Show(std::as_bytes(std::span(picture.bulbs)));
}

QSize LayerPreview::sizeHint() const {
    const QSize bulbs = HasSign() ? Picture().size() : QSize(80, 16);
    // A sign of 16 by 80 bulbs gets 480 / 80 = 6 pixels a bulb and a hint of 484 by 100; past 480
    // columns the division gives 0, which the clamp lifts to 1.
    const int side = std::clamp(480 / bulbs.width(), 1, 8);
    return (bulbs * side + QSize(4, 4)).boundedTo({640, 260}).expandedTo(minimumSizeHint());
}

void LayerPreview::keyPressEvent(QKeyEvent* event) {
    const QPoint step = GetArrowKeyStep(*event);
    if (step.isNull()) return event->ignore();
    m_move(step);
}

}  // namespace designer
