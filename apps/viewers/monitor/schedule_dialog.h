// The schedule that a sign follows, and which of its events hold at the moment; kept up to date while it is open.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "apps/viewers/monitor/sign_watch.h"
#include "common/schedule_event.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/window_timer.h"

namespace monitor {

class ScheduleDialog : public CLxCmnDialog {
public:
    enum Number { kSign = 1001, kEvents, kUpdate };

    ScheduleDialog(const WatchedSign& watched, QWidget* parent);

private:
    struct Schedule {
        int32_t changes = -1;  // the sign's counter
        std::string name;
        std::vector<ScheduleEvent> events;
    };
    static bool ReadSchedule(CLxCmnSS& signs, const std::string& sign, Schedule& schedule);

    void Refresh(std::optional<int32_t> knownChanges);
    void ShowSchedule(const Schedule& schedule);

    WatchedSign m_watched;
    std::optional<int32_t> m_changes;
    platform::WindowTimer m_timer;
};

}  // namespace monitor
