/*
 * Turns a window's position and size into a line of ten numbers and back, and keeps windows within
 * reach on the screens there are. Saving puts the line from PlacementText into the program's
 * settings; restoring reads it, limits the size if that is wanted, moves the window and maximises
 * it last. BringOnScreen, ShowAside and ApplyPlacement share OnScreen, which limits a place to the
 * screen that RoomAt picks.
 */
#include "platform/window/placement.h"

#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <algorithm>
#include <cstdio>

#include "platform/base/text.h"
#include "platform/window/program.h"

namespace platform {
namespace {

constexpr int kNormal = 1, kMaximised = 3;    // show commands
constexpr unsigned kRestoresToMaximised = 2;  // flag

// Of the screen that a window there is on.
QRect RoomAt(QPoint place, QSize size) {
    // The middle of the window decides, then its corner, then the main screen, so a place on a
    // monitor that is gone still finds room.
    QScreen* screen = QGuiApplication::screenAt(QRect(place, size).center());
    if (!screen) screen = QGuiApplication::screenAt(place);
    if (!screen) screen = QGuiApplication::primaryScreen();
    return screen->availableGeometry();
}

// So that the window can be seen and moved, whatever screens there are by now.
QPoint OnScreen(QPoint place, QSize size) {
    const QRect room = RoomAt(place, size);
    // The lower limit is applied last, so a window too large for the room keeps its left and top
    // edges in it. In a room 1920 wide from 0, a place of 1800 becomes 1520 for a width of 400,
    // and 0 for a width of 2000.
    auto keep = [](int at, int low, int high) { return std::max(low, std::min(at, high)); };
    return {keep(place.x(), room.left(), room.right() + 1 - size.width()),
            keep(place.y(), room.top(), room.bottom() + 1 - size.height())};
}

// Which it has once it is shown. While Qt still has to choose the size, it takes the place for one without the frame.
QSize Fit(QWidget& window) {
    if (!window.testAttribute(Qt::WA_Resized)) window.adjustSize();
    return window.size();
}

}  // namespace

void Center(QWidget& window) {
    window.move(window.screen()->availableGeometry().center() - QRect({}, Fit(window)).center());
}

void BringOnScreen(QWidget& window) {
    const QPoint place = OnScreen(window.pos(), window.frameSize());
    if (place != window.pos()) window.move(place);
}

void ShowAside(QWidget& window, const QWidget& over) {
    if (window.isVisible()) return;
    window.setAttribute(Qt::WA_ShowWithoutActivating);
    const QSize size = Fit(window);
    const QWidget& place = over.isVisible() ? over : *over.window();
    const int top = over.isVisible() ? 0 : place.height();
    window.move(OnScreen(place.mapToGlobal(QPoint(place.width() - size.width(), top)), size));
    window.show();
}

std::string PlacementText(const QWidget& window) {
    const bool isMaximised = window.isMaximized();
    // The geometry lies inside the frame and pos() outside. The normal geometry of a maximised
    // window is also the inner one, so it needs this difference to become a place with the frame.
    const QPoint frame = window.geometry().topLeft() - window.pos();
    const QPoint place = isMaximised ? window.normalGeometry().topLeft() - frame : window.pos();
    const QSize size = isMaximised ? window.normalGeometry().size() : window.size();
    return Format("%u,%u,%d,%d,%d,%d,%d,%d,%d,%d", isMaximised ? kRestoresToMaximised : 0,
                  isMaximised ? kMaximised : kNormal, -1, -1, -1, -1, place.x(), place.y(), place.x() + size.width(),
                  place.y() + size.height());
}

bool ApplyPlacement(QWidget& window, std::string_view text, Restore what) {
    unsigned flags, show;
    int ignored, left, top, right, bottom;
    const int read = std::sscanf(std::string(text).c_str(), "%u,%u,%d,%d,%d,%d,%d,%d,%d,%d", &flags, &show, &ignored,
                                 &ignored, &ignored, &ignored, &left, &top, &right, &bottom);
    // With fewer than ten numbers some variables are still unset; an empty text ends here, too.
    if (read < 10) return false;
    const QSize title(0, window.style()->pixelMetric(QStyle::PM_TitleBarHeight));  // which the desktop adds
    if (what == Restore::PlaceAndSize && right > left && bottom > top) {
        const QSize size(right - left, bottom - top);
        // This comes before Fit, which keeps a size that was set and would otherwise choose one.
        window.resize(size.boundedTo(RoomAt({left, top}, size).size() - title));
    }
    window.move(OnScreen({left, top}, Fit(window) + title));
    if (show == kMaximised) window.setWindowState(window.windowState() | Qt::WindowMaximized);
    return true;
}

void SavePlacement(const QWidget& window, std::string_view section, std::string_view entry) {
    Profile().SetText(section, entry, PlacementText(window));
}

bool RestorePlacement(QWidget& window, std::string_view section, Restore what, std::string_view entry) {
    return ApplyPlacement(window, Profile().GetText(section, entry), what);
}

}  // namespace platform
