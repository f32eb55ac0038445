/*
 * Keeps the page's settings in the user's registry hive. Loading and saving use the same path and
 * hive, so a load finds what an earlier save left, and List pairs each stored name with its field.
 */
#include "apps/shell/diagnostics/intensity_settings.h"

#include "libs/datafile/registry_key.h"
#include "libs/datafile/setting_values.h"

namespace shell {

namespace {

std::string SettingsPath() {
    return CLxRegistryKey::BuildRegistryKey(kIntensityKey, "Settings");
}

}  // namespace

template <class Values>
void List(Values& values, IntensitySettings& settings) {
    // Users' values are stored under these names; one saved under an old name is not found after a
    // renaming.
    values.Number("Rect_Width", settings.marks.outlineWidth);
    values.Number("Cross_Width", settings.marks.crossWidth);
    values.Number("Cross_Length", settings.marks.crossLength);
    values.Number("Show_Cross", settings.marks.showsCross);
    values.Number("Show_Rect", settings.marks.showsOutline);
    values.Number("Apply_Time_Out", settings.applyTimeOut);
    values.Text("File_Name_Lang", settings.language);
    values.Number("Custom_Color", settings.marks.customColor);
}

IntensitySettings LoadIntensitySettings() {
    IntensitySettings settings;
    ReadValues(SettingsPath(), settings, platform::Hive::User);
    return settings;
}

bool Save(const IntensitySettings& settings) {
    return WriteValues(SettingsPath(), settings, platform::Hive::User);
}

}  // namespace shell
