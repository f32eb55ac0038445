// The counters of a sign on this computer as they run, and how well its windows keep up.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "apps/viewers/counters/counter_rates.h"
#include "platform/window/dialog.h"
#include "platform/window/window_timer.h"

namespace counters {

class CountersDialog : public platform::Dialog {
public:
    enum Number {
        kSign = 1001,
        kOneSecond,
        kHalfSecond,
        kWindow,
        kGetJitter,
        kShowTicks,
        kJitter,
        kAbout,
        kFirstValue = 1020,  // one for each row of kCounterRows
    };

    CountersDialog();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    std::string Sign() const;
    void ListSigns();
    void Read();
    void ShowCounters(const std::optional<CounterReading>& reading);  // none while the service does not tell
    void GetJitter();
    void ShowJitter();

    std::optional<CounterReading> m_former;  // of the same sign
    std::vector<FrameTraceEntry> m_jitter;
    platform::WindowTimer m_timer;
};

}  // namespace counters
