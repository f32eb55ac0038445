// How the monitor shows signs.
#pragma once

#include "apps/viewers/monitor/monitor_settings.h"

class QWidget;

namespace monitor {

enum PreferenceControl {
    kPrefWidth = 1001,
    kPrefHeight,
    kPrefGrid,
    kPrefSound,
    kPrefSnapOnZoom,
    kPrefMonoColor,
    kPrefBackground
};

// False, and the same preferences as before, when the user cancels.
bool EditPreferences(MonitorPreferences& preferences, QWidget* parent);

}  // namespace monitor
