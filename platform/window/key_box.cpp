/*
 * Shows a chosen key as text in a line edit that can't be typed into. A key is first claimed from
 * the shortcuts in event() and then turned into a code in keyPressEvent().
 */
#include "platform/window/key_box.h"

#include "platform/window/qt_text.h"

namespace platform {
namespace {

bool IsForDialog(const QKeyEvent& event) {
    switch (event.key()) {
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Escape:
            return true;
        default:
            return false;
    }
}

// The number pad's own modifier doesn't count, so its Delete empties the box, too. With Ctrl or
// Shift the key can be chosen like others.
bool Empties(const QKeyEvent& event) {
    const bool isAlone = !(event.modifiers() & ~Qt::KeypadModifier);
    return isAlone &&
           (event.key() == Qt::Key_Backspace || event.key() == Qt::Key_Delete || event.key() == Qt::Key_Space);
}

}  // namespace

KeyBox::KeyBox(QWidget* parent) : QLineEdit(parent) {
    setReadOnly(true);
    setContextMenuPolicy(Qt::NoContextMenu);
    setPlaceholderText(ToQt("None"));
}

void KeyBox::SetKey(KeyCode key) {
    m_key = key;
    setText(ToQt(KeyName(key)));
}

bool KeyBox::event(QEvent* event) {
    // Keys that a menu or a button has are as good as others here.
    if (event->type() == QEvent::ShortcutOverride && !IsForDialog(static_cast<QKeyEvent&>(*event))) {
        event->accept();
        return true;
    }
    return QLineEdit::event(event);
}

void KeyBox::keyPressEvent(QKeyEvent* event) {
    if (IsForDialog(*event)) return event->ignore();
    if (Empties(*event)) return SetKey(0);
    // A key without a code leaves the earlier choice as it was.
    if (const KeyCode key = KeyCodeOf(*event)) SetKey(key);
}

}  // namespace platform
