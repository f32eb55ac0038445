/*
 * Ties the settings structures to named values in the registry of the current user. Each List
 * overload pairs the value names with the fields of one structure, and the same list serves for
 * reading and for writing, so the two cannot drift apart. Load and Save are defined here for the
 * six structures that are instantiated at the end.
 */
#include "apps/calibration/settings.h"

#include <cstdlib>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"

namespace calibration {

std::string DataFolder() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return folder;
}

namespace {

// All structures share this one key, so a value name may occur in only one of the lists. Renaming
// a value makes the program forget what was stored under the old name.
std::string SettingsPath() {
    return CLxRegistryKey::BuildRegistryKey("LxCalEx", "Settings");
}

}  // namespace

// The folder is filled in before a Load, so it stands wherever no path was ever saved.
CLxCalGeneralSettings::CLxCalGeneralSettings() : basePath(DataFolder()) {}
CLxCalImportSettings::CLxCalImportSettings() : path(DataFolder()) {}

template <class Values>
void List(Values& values, CLxCalAreaSettings& area) {
    values.Number("Module_Height", area.moduleHeight);
    values.Number("Module_Width", area.moduleWidth);
    values.Number("Group_Cols", area.groupColumns);
    values.Number("Group_Rows", area.groupRows);
    values.Number("Area_Pattern", area.mode);
}

// isFullSign is missing from this list, and face from the list of the general settings. That alone
// is what keeps them from being stored.
template <class Values>
void List(Values& values, CLxCalDisplaySettings& display) {
    values.Number("Show_Outline", display.showsOutline);
    values.Number("Outline_Width", display.outlineWidth);
    values.Number("Cross_Width", display.crossWidth);
    values.Number("Cross_Length", display.crossLength);
    values.Number("Show_Cross", display.showsCross);
    values.Number("Custom_Color", display.customColor);
}

template <class Values>
void List(Values& values, CLxCalGeneralSettings& general) {
    values.Text("Language", general.language);
    values.Text("Named_Settings", general.namedSettings);
    values.Text("Base_Path", general.basePath);
    values.Number("Show_Output_Wind", general.showsOutput);
    values.Number("Enable_Keyboard", general.isKeyboardEnabled);
    values.Number("On_Color", general.onColor);
    values.Number("Apply_Time_Out", general.applyTimeOut);
}

template <class Values>
void List(Values& values, CLxCalOutputSettings& output) {
    values.Text("Log_Path", output.logPath);
    values.Number("Log_To_File", output.logsToFile);
    values.Number("Output_Enabled", output.isEnabled);
    values.Number("Show_Date", output.showsDate);
    values.Number("Show_Time", output.showsTime);
    values.Number("Output_Type_Mask", output.types);
}

template <class Values>
void List(Values& values, CLxCalImportSettings& import) {
    values.Text("Import_Path", import.path);
    values.Number("Import_Merge", import.merges);
    values.Number("Import_Color", import.color);
    values.Number("Import_FileType", import.fileType);
    // Kept as text with two decimals: 0.4 is stored as "0.40", and 0.333 comes back as 0.33. Text
    // that is not a number reads as 0, with which CLxCalDataImport::Adjust changes nothing.
    values.Text(
        "Import_Percent_Change", import.percentChange,
        [](const std::string& text) { return std::strtod(text.c_str(), nullptr); },
        [](double percent) { return platform::Format("%1.2f", percent); });
}

template <class Values>
void List(Values& values, CLxCalColorAdjSettings& adjust) {
    values.Number("ColorAdj_Offset", adjust.isOffset);
    values.Number("ColorAdj_Average", adjust.isAverage);
}

template <class Settings>
void Load(Settings& settings) {
    ReadValues(SettingsPath(), settings, platform::Hive::User);
}

template <class Settings>
bool Save(const Settings& settings) {
    return WriteValues(SettingsPath(), settings, platform::Hive::User);
}

// The header only declares the templates, so other files can link only to the types named here. A
// new structure needs a List above and a line in both groups.
template void Load(CLxCalAreaSettings&);
template void Load(CLxCalDisplaySettings&);
template void Load(CLxCalGeneralSettings&);
template void Load(CLxCalOutputSettings&);
template void Load(CLxCalImportSettings&);
template void Load(CLxCalColorAdjSettings&);
template bool Save(const CLxCalAreaSettings&);
template bool Save(const CLxCalDisplaySettings&);
template bool Save(const CLxCalGeneralSettings&);
template bool Save(const CLxCalOutputSettings&);
template bool Save(const CLxCalImportSettings&);
template bool Save(const CLxCalColorAdjSettings&);

}  // namespace calibration
