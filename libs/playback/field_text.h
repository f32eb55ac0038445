// What data fields that tell the time, the date or a temperature say, by the format in their record.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>

#include "platform/time/date_regions.h"

std::string TimeFieldText(uint32_t format, const std::tm& time);
std::string DateFieldText(uint32_t format, const std::tm& time,
                          const platform::DateNames& names = platform::EnglishDateNames(),
                          const platform::DateRegion& region = platform::DateRegions().front());
std::string TemperatureFieldText(uint32_t format, uint32_t reading);  // nine for a kelvin; 0 when none is known
