// What the monitor keeps for its user: preferences, and for each sign how it is shown.
#pragma once

#include <QColor>
#include <QSize>
#include <array>
#include <cstdint>
#include <string>

#include "apps/viewers/monitor/sign_watch.h"

namespace monitor {

struct MonitorPreferences {
    bool hasGrid = false;
    bool snapsOnZoom = false;
    QColor background = Qt::white;
    std::array<QColor, 16> customColors;  // of the colour dialog
    QSize smallestImage{256, 256};        // what the window leaves room for
    int32_t monoColor = 0;                // BulbMonoColor

    void Load();
    void Save() const;
};

struct ViewSettings {
    int zoom = 2;  // screen pixels for a lamp; 0 shows every second one
    bool snaps = true;
    std::optional<QSize> window;  // once it was kept

    static ViewSettings Load(const WatchedSign& watched);
    static void SaveZoom(const WatchedSign& watched, int zoom);
    static void SaveSnap(const WatchedSign& watched);  // on: it is never kept off
    static void SaveWindow(const WatchedSign& watched, QSize window);
};

}  // namespace monitor
