// For tests that look for a part of a window by its class. findChild takes any dialog for one of the suite's own.
#pragma once

#include <QWidget>

namespace platform {

template <class Part>
Part* FindPart(const QWidget& window) {
    for (QWidget* part : window.findChildren<QWidget*>())
        if (auto* found = dynamic_cast<Part*>(part)) return found;
    return nullptr;
}

}  // namespace platform
