// How all signs of a service stand, as a table.
#pragma once

#include <QLabel>
#include <QTreeWidget>
#include <array>
#include <string>
#include <vector>

#include "apps/viewers/monitor/sign_watch.h"

namespace monitor {

class ServiceReport : public QWidget {
public:
    explicit ServiceReport(int listNumber);

    void DrawServiceStatus(const MonitorView& view);
    void SetBackground(const QColor& color);

private:
    QLabel* m_title;
    QTreeWidget* m_signs;
    QLabel* m_silence;  // in place of the table while the service does not answer
    std::vector<std::array<std::string, 5>> m_rows;
};

}  // namespace monitor
