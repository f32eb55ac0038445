// The frame that a picture becomes, as the sign will show it, as large as there is room. It is made aside: it follows a
// slider, and no window waits for a large picture.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <vector>

#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/pictures/capture_choice.h"
#include "libs/commondlg/pictures/newest_work.h"

class FramePreview : public BulbView {
public:
    explicit FramePreview(CaptureChoice& choice, QWidget* parent = nullptr);

    // One raw picture of the sign, made of what is chosen now. The person waits for it if need be; empty after Cancel.
    std::vector<std::byte> Bulbs();
    bool IsCurrent() const { return m_shown == m_asked; }  // that is on show already

    QSize sizeHint() const override { return {480, 200}; }

private:
    void Follow();
    std::function<std::vector<std::byte>()> Making() const;

    struct Maker;

    CaptureChoice& m_choice;
    std::shared_ptr<Maker> m_maker;  // the work that goes on may outlast the window
    SignSize m_sign;
    std::vector<std::byte> m_bulbs;
    int m_asked = 0;  // how often
    int m_shown = 0;
    NewestWork m_work{this};
};
