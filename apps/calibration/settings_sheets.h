// What can be set: the shape of the area, how colours are adjusted and what is logged; and how the area is marked on
// the sign and which keys there are. False when the person cancels; else the settings have their new values and are
// saved.
#pragma once

#include <QWidget>

#include "apps/calibration/settings.h"
#include "libs/commondlg/hot_keys.h"

namespace calibration {

struct Configuration {
    CLxCalAreaSettings area = Loaded<CLxCalAreaSettings>();
    CLxCalColorAdjSettings adjust = Loaded<CLxCalColorAdjSettings>();
    CLxCalOutputSettings output = Loaded<CLxCalOutputSettings>();
};

bool Configure(Configuration& settings, QWidget* parent);
bool Customize(CLxCalDisplaySettings& display, HotKeys& keys, QWidget* parent);

}  // namespace calibration
