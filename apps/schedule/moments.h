// Times of the day and dates, as schedules have them in texts.
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

namespace schedule {

inline constexpr int kDayMinutes = 24 * 60;

// Minutes from midnight. "21:05", "9:05 PM"; a half of the day that an hour after 12 doesn't need is passed over.
std::optional<int> ReadTime(std::string_view text);
std::string TimeText(int minutes, bool is24Hour);  // "9:05", or "9:05 AM"

using Date = std::chrono::year_month_day;

Date Today();
std::optional<Date> ReadDate(std::string_view text);  // "7/4/1998", a day that there is
std::string DateText(Date date);
Date YearAfter(Date date);  // the day before for a 29th of February

}  // namespace schedule
