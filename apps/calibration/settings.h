// What the calibration program remembers for its user.
#pragma once

#include <cstdint>
#include <string>

#include "libs/commondlg/calibration/area_marks.h"

namespace calibration {

// What is moved over the sign by keys.
enum AreaMode : uint32_t { kFree = 0, kSingleModule = 1, kModuleGroup = 2 };

// As they are stored.
inline constexpr uint32_t kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000, kWhite = 0xFFFFFF, kAmber = 0x00FFFF;

struct CLxCalAreaSettings {
    uint32_t moduleHeight = 8;
    uint32_t moduleWidth = 8;
    uint32_t groupColumns = 3;
    uint32_t groupRows = 3;
    AreaMode mode = kSingleModule;
};

struct CLxCalDisplaySettings : AreaMarks {
    bool isFullSign = true;  // forgotten at the end
};

std::string DataFolder();

struct CLxCalGeneralSettings {
    std::string language = "English";         // of the dates in file names
    std::string namedSettings = "<Default>";  // that are in use
    std::string basePath;                     // of calibration files; the data folder at first
    int face = 1;                             // forgotten at the end
    bool showsOutput = false;
    bool isKeyboardEnabled = false;
    uint32_t onColor = kRed;
    uint32_t applyTimeOut = 4000;  // milliseconds after a change, until the sign gets the corrections; 0 for never

    CLxCalGeneralSettings();
};

struct CLxCalOutputSettings {
    std::string logPath;
    bool logsToFile = false;
    bool isEnabled = true;
    bool showsDate = true;
    bool showsTime = true;
    uint32_t types = 15;  // a bit for each, see LogType
};

struct CLxCalImportSettings {
    std::string path;  // the data folder at first
    bool merges = true;
    uint32_t color = 0;     // an ImportColor
    uint32_t fileType = 0;  // texts, or all files
    double percentChange = 0.4;

    CLxCalImportSettings();
};

struct CLxCalColorAdjSettings {
    bool isOffset = true;   // changes are added to what each lamp has
    bool isAverage = true;  // the values on show are the area's average, not those of its first lamp
};

// For each of these. What was never saved stays as it is.
template <class Settings>
void Load(Settings& settings);
template <class Settings>
bool Save(const Settings& settings);

template <class Settings>
Settings Loaded() {
    Settings settings;
    Load(settings);
    return settings;
}

}  // namespace calibration
