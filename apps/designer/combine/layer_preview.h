// A sequence while it is laid over another one. Arrow keys move it.
#pragma once

#include <functional>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/bulbview/bulb_view.h"

namespace designer {

class LayerPreview : public BulbView {
public:
    explicit LayerPreview(std::function<void(QPoint step)> move);

    void Begin(const SLxBulbLayout& sign);  // as large as there is room
    void ShowPicture(const BulbPicture& picture);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {240, 80}; }

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    const std::function<void(QPoint)> m_move;
};

}  // namespace designer
