// Blocks that are dragged over a view: they are seen at their place while they move, and stay when they are dropped.
#pragma once

#include <QDropEvent>
#include <QObject>

#include "apps/designer/view/view_part.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

class BlockDrops : public QObject, public ViewPart {
public:
    explicit BlockDrops(CLxeditView& view);

private:
    bool eventFilter(QObject* viewport, QEvent* event) override;
    bool Enter(const QDropEvent& event);
    void MoveTo(QPoint pointer);
    void Leave();

    bool m_isOwn = false;  // the view's own block has come back
    BulbRect m_home;       // where it was
};

}  // namespace designer
