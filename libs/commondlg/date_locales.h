// The languages in which dates can be shown, with the names that the system knows for months and days.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "libs/datafile/configuration.h"

struct DateLanguage {
    std::string name;  // "English (United States)"
    DateLanguageSettings settings;
};

// Sorted. Those with letters that signs cannot show are left out.
std::vector<DateLanguage> SystemLanguages();
