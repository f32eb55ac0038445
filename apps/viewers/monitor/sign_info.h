// A summary of the sign that is watched.
#pragma once

#include "apps/viewers/monitor/sign_watch.h"

class QWidget;

namespace monitor {

void ShowSignInfo(const MonitorView& view, QWidget* parent);

}  // namespace monitor
