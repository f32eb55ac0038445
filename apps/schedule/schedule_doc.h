// An open schedule: its events, and how they are shown.
#pragma once

#include <functional>
#include <string>

#include "apps/schedule/event_list.h"
#include "platform/window/document.h"

namespace schedule {

class CLxSchedDoc : public platform::Document {
public:
    // `report` is told how many events were loaded and saved.
    explicit CLxSchedDoc(std::function<void(const std::string&)> report);

    bool Open(const std::string& path) override;
    bool Create(const std::string&) override { return true; }
    bool Save(const std::string& path) override;

    EventList& Events() { return m_events; }
    std::string FileOf(int index) const;      // its full path
    std::string SequenceOf(int index) const;  // the same; empty for events that play none

    // Kept for schedules that are opened later.
    bool HasRunTimes() const { return m_hasRunTimes; }
    void SetRunTimes(bool hasRunTimes);

private:
    void EditPreferences();

    EventList m_events;
    bool m_hasRunTimes;
    std::function<void(const std::string&)> m_report;
};

}  // namespace schedule
