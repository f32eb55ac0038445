// The list in which a sign to watch is chosen. It is put together anew each time it opens.
#pragma once

#include <QComboBox>
#include <QWheelEvent>
#include <functional>

#include "apps/viewers/monitor/sign_choices.h"
#include "platform/window/window_timer.h"

namespace monitor {

class SignList : public QComboBox {
public:
    explicit SignList(std::function<void(const SignChoice&)> choose);

    void ShowChoice(const MonitorView& view);  // what is watched

    void showPopup() override;

protected:
    void focusInEvent(QFocusEvent* event) override;  // a sign can be typed then
    void paintEvent(QPaintEvent* event) override;
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // nobody means another sign by it

private:
    void Fill();
    void Open();

    std::function<void(const SignChoice&)> m_choose;
    std::vector<SignChoice> m_choices;
    WatchedSign m_watched;  // empty while tracking
    std::string m_text;
    ServiceSearch m_search;
    platform::WindowTimer m_patience;
};

}  // namespace monitor
