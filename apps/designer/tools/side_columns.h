// How many buttons stand side by side in the bars at the left and right. On low screens more do, so that the window has
// room on them.
#pragma once

#include <QGuiApplication>
#include <QScreen>

namespace designer {

inline int SideColumns() {
    constexpr int kHighEnough = 780;  // as an unscaled screen counts
    return QGuiApplication::primaryScreen()->availableGeometry().height() < kHighEnough ? 4 : 2;
}

}  // namespace designer
