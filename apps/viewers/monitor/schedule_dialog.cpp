/*
 * Shows the schedule of one sign and asks its service again on a timer. Such a question first
 * fetches the sign's change counter and reads the events only when it differs from the one shown,
 * so an unchanged schedule leaves list and selection alone. What was read is handed to
 * ShowSchedule, which stores the counter for the next question.
 */
#include "apps/viewers/monitor/schedule_dialog.h"

#include <QFontDatabase>
#include <QLabel>
#include <QPushButton>

#include "apps/viewers/monitor/monitor_texts.h"
#include "libs/asking/ask_service.h"
#include "platform/window/lists.h"

namespace monitor {

using namespace platform;

namespace {

constexpr int kInterval = 1000;  // milliseconds
// Counted from 0 in kScheduleHeadings, where "DOW" stands; it must move with that heading.
constexpr int kDaysColumn = 8;

using EventList = List<ScheduleTexts>;

}  // namespace

ScheduleDialog::ScheduleDialog(const WatchedSign& watched, QWidget* parent)
    : CLxCmnDialog(212, "Schedule", parent), m_watched(watched), m_timer([this] { Refresh(m_changes); }) {
    auto* events = new EventList(kEvents, TextColumns<ScheduleTexts>(kScheduleHeadings));
    // Rows must stay in the order of the events, as ShowSchedule selects by their position.
    events->setSortingEnabled(false);
    // Days off are blanks, which keep the letters in line only in a fixed font.
    events->SetLook([](const ScheduleTexts&, int column) {
        if (column != kDaysColumn) return CellLook();
        return CellLook{.font = QFontDatabase::systemFont(QFontDatabase::FixedFont)};
    });
    auto* sign = Make<QLabel>(kSign, watched.sign);

    SetContents(Column({Row({sign, Stretch()}), {events, 1}}), {kOk, kCancel, {kUpdate, "&Update"}});
    // Passes no known counter, so the events are read even if nothing changed.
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
        [sign = m_watched.sign, knownChanges](CLxCmnSS& signs, std::optional<Schedule>& news) {
            Schedule schedule;
            if (!signs.GetSchedChangeFlag(sign, schedule.changes)) return false;
            // Equal counters end here with success and empty news, so nothing is redrawn. An empty
            // knownChanges equals no counter, which forces the reading.
            return schedule.changes == knownChanges || ReadSchedule(signs, sign, news.emplace(schedule));
        },
        [this](const std::optional<Schedule>& news) {
            if (news) ShowSchedule(*news);
        },
        [this](const std::string&) { m_changes.reset(); });  // a service that starts anew counts anew
}

bool ScheduleDialog::ReadSchedule(CLxCmnSS& signs, const std::string& sign, Schedule& schedule) {
    std::string sequence;
    int32_t frames = 0, count = 0;
    signs.GetSignSchedSeq(sign, schedule.name, sequence, frames);
    OutBytes events;
    if (!signs.GetSchedule(sign, events, count)) return false;
    schedule.events = events.GetRecords<ScheduleEvent>();
    return true;
}

void ScheduleDialog::ShowSchedule(const Schedule& schedule) {
    m_changes = schedule.changes;
    setWindowTitle(ToQt("Schedule: " + schedule.name));
    std::vector<ScheduleTexts> rows;
    int applied = -1;
    for (const ScheduleEvent& event : schedule.events) {
        // If several events are applied, the last one is selected.
        if (event.applied) applied = static_cast<int>(rows.size());
        rows.push_back(ScheduleRow(static_cast<int>(rows.size()) + 1, event));
    }
    // The columns left out stay empty, and applied is still -1, so this row is not selected.
    if (rows.empty()) rows.push_back({"1", " ", " ", "No schedule is currently active."});
    auto* list = Control<EventList>(kEvents);
    list->clearSelection();
    list->SetRows(std::move(rows));
    if (applied >= 0) list->SelectRow(applied);
}

}  // namespace monitor
