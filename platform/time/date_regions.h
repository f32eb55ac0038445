// How people of many regions write dates, in all languages whose letters texts can hold.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "platform/time/date_text.h"

namespace platform {

struct DateRegion {
    uint32_t id;                 // as files and settings carry it
    std::string_view locale;     // "de_AT"
    std::string_view name;       // "German (Austria)"
    std::string_view shortDate;  // pictures
    std::string_view longDate;
    std::string_view words;

    DateNames Names() const;
};
std::span<const DateRegion> DateRegions();
// 0, 0x400 and 0x800 stand for the computer's own region. The United States stand in for unknown ones.
const DateRegion& DateRegionOf(uint32_t id);

}  // namespace platform
