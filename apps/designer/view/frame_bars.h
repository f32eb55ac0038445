// The frame on show, on the bars of the main window.
#pragma once

#include <QLineEdit>
#include <functional>

#include "apps/designer/view/frame_view.h"
#include "platform/window/commands.h"

namespace designer {

// Which of how many it is, and of which kind. Whoever types another number goes there.
class FrameNumber : public QWidget {
public:
    // `go` hears of what was typed, and `done` of Enter.
    FrameNumber(const std::function<void(int frame)>& go, const std::function<void()>& done);

    void Show(const CLxeditView::OnShow& shown);

private:
    QLineEdit* m_number;
};

// How it comes, stays and goes, with a button for its properties.
class FrameTransitions : public QWidget {
public:
    explicit FrameTransitions(platform::Commands& commands);

    void Show(const CLxeditView::OnShow& shown);
};

}  // namespace designer
