// A small sign on which a word runs as long as the sign service does.
#pragma once

#include <QWidget>

#include "platform/window/window_timer.h"

namespace shell {

class SignAnimation : public QWidget {
public:
    SignAnimation();

    void Play(bool plays);
    bool Plays() const { return m_timer.Runs(); }

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    int m_shift = 0;  // columns that the word has moved
    platform::WindowTimer m_timer;
};

}  // namespace shell
