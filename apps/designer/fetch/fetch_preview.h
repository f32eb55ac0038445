// The frame that would be fetched, as large as there is room, with the area that a person moves and pulls by mouse and
// keys.
#pragma once

#include <functional>
#include <string_view>

#include "apps/designer/fetch/fetch_placement.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/rect_tracker.h"

namespace designer {

class CFetchPreviewWnd : public BulbView {
public:
    // `changed` is called after each change of the placement, which is the dialog's.
    CFetchPreviewWnd(FetchPlacement& placement, const SignSize& sign, std::function<void()> changed);

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    platform::RectTracker Tracker() const;

    FetchPlacement& m_placement;
    const std::function<void()> m_changed;
    platform::RectTracker m_tracker;  // while a button is held
    bool m_isHeld = false;
};

}  // namespace designer
