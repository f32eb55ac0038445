// When which rate holds on a sign.
#pragma once

#include <array>
#include <cstdint>
#include <ctime>
#include <map>
#include <string>

#include "platform/store/record_set.h"

class TimeSlots {
public:
    platform::Error Read(platform::Database& database, int64_t sign);
    void Put(const platform::RecordSet& row);  // a row of [Time Slot], also as it is being edited

    // The first active one that a play ends within; between two that adjoin, the one that begins. 0 without one.
    int64_t At(const std::tm& moment) const;

    bool IsUsed(int64_t key) const;  // at any minute of the week

private:
    struct Slot {
        std::string start, end;
        std::array<bool, 7> days;
    };
    std::map<int64_t, Slot> m_active;
};
