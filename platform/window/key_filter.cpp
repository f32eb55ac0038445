#include "platform/window/key_filter.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <utility>

namespace platform {

KeyFilter::KeyFilter(QWidget& part, Take take) : m_part(part), m_take(std::move(take)) {
    qApp->installEventFilter(this);
}

// Each key comes twice: first with the question whether it is a shortcut, then to be acted upon. The question goes on
// to the parents of the control that has the focus while nobody takes it; the filter heeds its first stop alone.
bool KeyFilter::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::KeyPress) return std::exchange(m_isTaken, false);
    if (event->type() != QEvent::ShortcutOverride) return false;
    m_isTaken = false;
    const auto* receiver = qobject_cast<QWidget*>(object);
    if (!receiver || (receiver != &m_part && !m_part.isAncestorOf(receiver))) return false;
    const QWidget* focused = receiver->window()->focusWidget();
    if (receiver != (focused ? focused : receiver->window())) return false;
    m_isTaken = m_take(static_cast<QKeyEvent&>(*event));
    event->setAccepted(m_isTaken);
    return m_isTaken;
}

}  // namespace platform
