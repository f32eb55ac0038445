#include "apps/viewers/monitor/schedule_dialog.h"

#include <QFontDatabase>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>

#include "apps/viewers/monitor/monitor_texts.h"
#include "libs/asking/ask_service.h"
#include "platform/window/lists.h"

namespace monitor {

using namespace platform;

namespace {

constexpr int kInterval = 1000;  // milliseconds
constexpr int kDaysColumn = 8;
constexpr int kColumnWidths[] = {25, 25, 40, 250, 50, 40, 85, 75, 70, 40};

}  // namespace

ScheduleDialog::ScheduleDialog(const WatchedSign& watched, QWidget* parent)
    : CLxCmnDialog(212, "Schedule", parent), m_watched(watched), m_timer([this] { Refresh(m_changes); }) {
    auto* events = MakeList(kEvents, {kScheduleHeadings.begin(), kScheduleHeadings.end()});
    events->setSortingEnabled(false);
    for (int column = 0; column < events->columnCount(); ++column)
        events->header()->resizeSection(column, kColumnWidths[column]);
    auto* sign = Make<QLabel>(kSign, watched.sign);
    sign->setTextFormat(Qt::PlainText);

    SetContents(Column({Row({sign, Stretch()}), {events, 1}}), {kOk, kCancel, {kUpdate, "&Update"}});
    OnClick(kUpdate, [this] { Refresh({}); });
    resize(780, 320);
    Refresh({});
    m_timer.Start(kInterval);
}

// Nothing new comes while the sign's counter is the known one.
void ScheduleDialog::Refresh(std::optional<int32_t> knownChanges) {
    if (AwaitsService(this, m_watched.service)) return;
    AskService(
        this, m_watched.service,
        [sign = m_watched.sign, knownChanges](CLxCmnSS& signs, Schedule& schedule) {
            return signs.GetSchedChangeFlag(sign, schedule.changes) && schedule.changes != knownChanges &&
                   ReadSchedule(signs, sign, schedule);
        },
        [this](const Schedule& schedule) { ShowSchedule(schedule); });
}

bool ScheduleDialog::ReadSchedule(CLxCmnSS& signs, const std::string& sign, Schedule& schedule) {
    std::string sequence;
    int32_t frames = 0, count = 0;
    signs.GetSignSchedSeq(sign, schedule.name, sequence, frames);
    OutBytes events;
    if (signs.GetSchedule(sign, events, count)) schedule.events = events.GetRecords<ScheduleEvent>();
    return true;
}

void ScheduleDialog::ShowSchedule(const Schedule& schedule) {
    m_changes = schedule.changes;
    setWindowTitle(ToQt("Schedule: " + schedule.name));
    auto* list = Control<QTreeWidget>(kEvents);
    list->clear();
    if (schedule.events.empty()) AddRow(*list, {"1", " ", " ", "No schedule is currently active."});
    int number = 0;
    for (const ScheduleEvent& event : schedule.events) {
        const auto texts = ScheduleRow(++number, event);
        QTreeWidgetItem* row = AddRow(*list, {texts.begin(), texts.end()});
        row->setFont(kDaysColumn, QFontDatabase::systemFont(QFontDatabase::FixedFont));
        if (event.applied) list->setCurrentItem(row);
    }
    for (int column = 0; column < list->columnCount(); ++column) list->resizeColumnToContents(column);
}

}  // namespace monitor
