// Gives a window the keys before the control that has the focus, its menus and buttons see them.
//
//     KeyFilter m_hotKeys{*this, [this](const QKeyEvent& key) { return RunCommandOf(KeyCodeOf(key)); }};
#pragma once

#include <QObject>
#include <functional>

class QKeyEvent;
class QWidget;

namespace platform {

class KeyFilter : public QObject {
public:
    // True when the key is done with.
    using Take = std::function<bool(const QKeyEvent&)>;

    // Sees the keys of the window, or of the part of it, while the focus is in there.
    KeyFilter(QWidget& part, Take take);

private:
    bool eventFilter(QObject* object, QEvent* event) override;

    QWidget& m_part;
    Take m_take;
    bool m_isTaken = false;
};

}  // namespace platform
