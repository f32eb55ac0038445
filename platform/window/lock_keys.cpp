/*
 * Reads the lights of the keyboard from X11; there is no answer without an X display or when the
 * request returns anything but 0.
 */
#include "platform/window/lock_keys.h"

#include <QGuiApplication>

#include <X11/XKBlib.h>

namespace platform {

std::optional<LockKeys> ReadLockKeys() {
    const auto* desktop = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    unsigned int lights = 0;
    if (!desktop || !desktop->display() || XkbGetIndicatorState(desktop->display(), XkbUseCoreKbd, &lights)) return {};
    return LockKeys{(lights & 1) != 0, (lights & 2) != 0, (lights & 4) != 0};
}

}  // namespace platform
