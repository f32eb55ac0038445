// How all signs of a service stand, as a table.
#pragma once

#include <QLabel>

#include "apps/viewers/monitor/monitor_texts.h"
#include "apps/viewers/monitor/sign_watch.h"
#include "platform/window/lists.h"

namespace monitor {

class ServiceReport : public QWidget {
public:
    explicit ServiceReport(int listNumber);

    void DrawServiceStatus(const MonitorView& view);
    void SetBackground(const QColor& color);
    int NeededWidth() const;  // so that the table is seen whole

private:
    QLabel* m_title;
    platform::List<ReportTexts>* m_signs;
    QLabel* m_silence;  // in place of the table while the service does not answer
};

}  // namespace monitor
