// A box that takes the key pressed in it, with what is held: hot keys are chosen so. Backspace, Delete and Space alone
// empty it; Tab, Enter and Esc do what they do in every dialog.
#pragma once

#include <QLineEdit>

#include "platform/window/keys.h"

namespace platform {

class KeyBox : public QLineEdit {
    Q_OBJECT

public:
    explicit KeyBox(QWidget* parent = nullptr);

    KeyCode Key() const { return m_key; }  // 0 for none
    void SetKey(KeyCode key);

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    KeyCode m_key = 0;
};

}  // namespace platform
