/*
 * Maps the configuration structs to registry values and back. Each List template names the values
 * of one struct, and ReadValues and WriteValues go through it, so that a field has the same name
 * and limits in both directions. A read fills in what is stored, leaves the rest as the caller
 * passed it and gives false when a needed value is missing. Lists of varying length are replaced
 * as a whole instead. The current sign and the preview options lie in the user's hive, the rest in
 * the machine's.
 */
#include <algorithm>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"
#include "platform/base/text.h"

using platform::Format;
using platform::Hive;
using platform::Setting;

namespace {

constexpr size_t kLongestPath = 260;

std::string LocationsKey() {
    return CLxRegistry::BuildRegistryKey(platform::kLocationsKey);
}

constexpr std::string_view kExePath = "ExePath", kDataPath = platform::kDataFolder;

// Gives the stored folder without its last backslash. When nothing is stored, or more than 260
// characters, the folder becomes the preset and the result is false. A stored empty text is usable
// and comes back empty.
bool GetFolder(std::string_view name, std::string& folder) {
    auto stored = platform::ReadText(Hive::Machine, LocationsKey(), name);
    // Decided first, because the next line may move the text out of the stored value.
    const bool isUsable = stored && stored->size() <= kLongestPath;
    folder = isUsable ? std::move(*stored) : "C:\\ORVID";
    if (isUsable && folder.ends_with('\\')) folder.pop_back();
    return isUsable;
}

std::string ServicesKey(std::string_view network) {
    return CLxRegistry::BuildRegistryKey("Sign Control\\Services", network);
}

std::string ServiceKey(std::string_view service, std::string_view network) {
    return ServicesKey(network).append("\\").append(service);
}

// GetRegistryServices and GetRegistryServers take an empty network for the local one through this.
// The other service methods build their keys from the network as it is passed.
std::string_view OrLocalNetwork(std::string_view network) {
    return network.empty() ? "Local Network" : network;
}

// The number goes into the name without a check of its range, so 12 gives RTD\Input12.
std::string InputKey(int input) {
    return CLxRegistry::BuildRegistryKey("RTD", Format("Input%d", input));
}
std::string OutputKey(int output) {
    return CLxRegistry::BuildRegistryKey("TXD", Format("Output%d", output));
}
std::string SensorName(int sensor) {
    return Format("Sensor%d", sensor);
}
std::string SensorKey(int sensor) {
    return CLxRegistry::BuildRegistryKey("Temp Sensor", SensorName(sensor));
}
std::string LanguageKey(std::string_view language) {
    return CLxRegistry::BuildRegistryKey("Date Names", language);
}
std::string CurrentSignKey() {
    return CLxRegistry::BuildRegistryKey("Sign Control", "Current Sign");
}
std::string PreviewKey() {
    return CLxRegistry::BuildRegistryKey("LxPrevu", "Settings");
}

// Operators save them, and signs find them when a command names one. These are other users on an installed computer, so
// they lie with the machine's settings.
constexpr char kRxWindows[] = "LXRXR\\Window Settings", kRxColors[] = "LXRXR\\Color Settings";

// The source window and the viewable area of one name share this key.
std::string RxWindowKey(std::string_view name) {
    return CLxRegistry::BuildRegistryKey(kRxWindows, name);
}
std::string RxColorKey(std::string_view name) {
    return CLxRegistry::BuildRegistryKey(kRxColors, name);
}

}  // namespace

// Puts both texts into one struct, so that ReadValues and WriteValues can treat them like any
// other settings.
struct CurrentSign {
    std::string service;
    std::string sign;
};

// --- What the settings hold of each thing

template <class Values>
void List(Values& values, CurrentSign& current) {
    values.Text("Service", current.service);
    values.Text("Sign", current.sign);
}

// What an input and an output have in common.
template <class Values, class Settings>
void ListPort(Values& values, Settings& port, uint32_t lastType) {
    values.Text("Name", port.name);
    // A type above the last known one becomes 0. Inputs end at 6 and outputs at 4, so a stored 5
    // is kept for an input and becomes 0 for an output.
    values.Number("Source_Type", port.sourceType, [=](uint32_t type) { return type <= lastType ? type : 0; });
    values.Text("Source", port.source);
    values.Number("Source_Protocol", port.protocol);
    values.Number("Baud_Rate", port.baudRate);
    values.Text("Parity", port.parity);
    values.Number("Data_Bits", port.dataBits);
}
template <class Values>
void List(Values& values, OutputSettings& output) {
    ListPort(values, output, OutputSettings::Udp);
}
template <class Values>
void List(Values& values, InputSettings& input) {
    ListPort(values, input, InputSettings::Udp);
    // The limits hold in both directions: a size of 5 is stored as 32, and a stored 65537 is read
    // as 65536.
    values.Number("Size", input.size, [](uint32_t size) { return std::clamp(size, 32u, 65536u); });
    values.Text("Default_Input_Tpl", input.defaultTemplate);
    // From here on a missing value does not make the read incomplete.
    values.Need(false);
    values.Number("Text_File", input.isTextFile);
    // Uses the flag that the line before has just read, so Text_File has to be listed ahead of the
    // two sizes. They are needed for a text file and may be missing otherwise.
    values.Need(input.isTextFile);
    values.Number("Line_Size", input.lineSize);
    values.Number("Tab_Size", input.tabSize);
}

template <class Values>
void List(Values& values, TempSensorSettings& sensor) {
    values.Text("Device", sensor.device);
    // The offset is signed but stored as an unsigned 32-bit number, so -10 lies there as
    // 4294967286.
    values.Number("OffsetFreq", sensor.offset);
}

template <class Values, size_t kCount>
void ListNames(Values& values, const char* name, std::array<std::string, kCount>& texts) {
    // Stored names count from 1 while the array counts from 0: months[11] is Month12.
    for (size_t i = 0; i < kCount; ++i) values.Text(name + std::to_string(i + 1), texts[i]);
}
template <class Values>
void List(Values& values, DateLanguageSettings& language) {
    // With 12 months and 7 weekdays, each in full and abbreviated, a language has 39 values. If
    // one is missing, the read gives false and that name keeps its preset.
    values.Number("Lang_ID", language.id);
    ListNames(values, "Month", language.names.months);
    ListNames(values, "Month_Abbr", language.names.monthAbbreviations);
    ListNames(values, "DOW", language.names.weekdays);
    ListNames(values, "DOW_Abbr", language.names.weekdayAbbreviations);
}

template <class Values>
void List(Values& values, GroupingSettings& grouping) {
    values.Number("ControlPort", grouping.controlPort);
    values.Text("MulticastAddr", grouping.multicastAddress);
    values.Text("Database", grouping.databaseName);
}

template <class Values>
void List(Values& values, PreviewOptions& options) {
    values.Text("OpenFile", options.openFile);
    values.Text("SignName", options.signName);
    values.Number("PlayMode", options.playMode);
    values.Number("SelFrame", options.selectedFrame);
}

template <class Values>
void List(Values& values, RxViewableArea& area) {
    // These names have to differ from those of RxWindow, because both structs are stored in the
    // same key.
    values.Number("View Area Top", area.top);
    values.Number("View Area Left", area.left);
    values.Number("View Area Height", area.height);
    values.Number("View Area Width", area.width);
}
template <class Values>
void List(Values& values, RxWindow& window) {
    values.Number("Source Window Top", window.top);
    values.Number("Source Window Bottom", window.bottom);
    values.Number("Source Window Left", window.left);
    values.Number("Source Window Right", window.right);
    // The flag may be missing; the window is then still complete, and isArea stays as the caller
    // had it.
    values.Need(false);
    values.Number("Source Window Is Area", window.isArea);
}
template <class Values>
void List(Values& values, RxColorSettings& colors) {
    values.Number("Contrast", colors.contrast);
    values.Number("Brightness", colors.brightness);
    values.Number("Hue", colors.hue);
    values.Number("Saturation", colors.saturation);
}

bool CLxRegistry::GetExePath(std::string& folder) {
    return GetFolder(kExePath, folder);
}

bool CLxRegistry::GetDataPath(std::string& folder) {
    return GetFolder(kDataPath, folder);
}

bool CLxRegistry::SetFileLocations(std::string_view exePath, std::string_view dataPath) {
    // Both folders go out in one call, and 0 is its result for success.
    const Setting folders[] = {Setting::Text(kExePath, exePath), Setting::Text(kDataPath, dataPath)};
    return platform::WriteSettings(Hive::Machine, LocationsKey(), folders) == 0;
}

bool CLxRegistry::GetDefaultDataFonts(std::span<platform::FontRecord, 16> fonts) {
    CLxRegistryKey key;
    // The fonts are stored as their raw bytes, one record per element, so a change to the layout
    // of FontRecord changes what stored fonts mean.
    return key.OpenMachineRegistryKey("Default Data Fonts") &&
           key.GetBinaryArray(std::as_writable_bytes(fonts), sizeof fonts[0]);
}

bool CLxRegistry::SetDefaultDataFonts(std::span<const platform::FontRecord, 16> fonts) {
    CLxRegistryKey key;
    return key.CreateMachineRegistryKey("Default Data Fonts") &&
           key.SetBinaryArray(std::as_bytes(fonts), sizeof fonts[0], "Font");
}

bool CLxRegistry::GetRegistryServices(std::vector<std::string>& services, std::string_view network) {
    // Without any services the caller's list stays as it was.
    if (!EnumerateKeys(ServicesKey(OrLocalNetwork(network)), services)) return false;
    // The search ignores case, and a local service found further back gets its usual spelling.
    auto local = std::ranges::find_if(services, [](auto& name) { return platform::EqualNoCase(name, "Local"); });
    if (local != services.end() && local != services.begin()) {
        *local = "Local";
        // Brings that one entry to the front and keeps the order of the others: Arena, local, West
        // becomes Local, Arena, West.
        std::rotate(services.begin(), local, local + 1);
    }
    return true;
}

bool CLxRegistry::GetRegistryServers(std::vector<std::string>& servers, std::string_view service,
                                     std::string_view network) {
    CLxRegistryKey key;
    if (!key.OpenRegistryKey(Hive::Machine, ServiceKey(service.empty() ? "Local" : service, OrLocalNetwork(network))))
        return false;
    // Cleared once the key is open, so a service that does not exist leaves the list alone, while
    // one without a Servers value empties it and gives false.
    servers.clear();
    std::string text;
    const bool isThere = key.GetRegistryString("Servers", text);
    // Empty lines bring no server, so the line break behind the last one does no harm.
    for (std::string_view server : platform::Split(text, "\n")) servers.emplace_back(server);
    return isThere;
}

bool CLxRegistry::SetRegistryServers(std::span<const std::string> servers, std::string_view service,
                                     std::string_view network) {
    std::string text;
    // Each server ends with a line break, the last one too.
    for (const std::string& server : servers) text += server + '\n';
    return SetRegistryServers(text, service, network);
}

bool CLxRegistry::SetRegistryServers(std::string_view servers, std::string_view service, std::string_view network) {
    const Setting settings[] = {Setting::Text("Servers", servers)};
    return platform::WriteSettings(Hive::Machine, ServiceKey(service, network), settings) == 0;
}

bool CLxRegistry::GetRegistryServiceType(std::string& type, std::string_view service, std::string_view network) {
    CLxRegistryKey key;
    return key.OpenRegistryKey(Hive::Machine, ServiceKey(service, network)) && key.GetRegistryString("Type", type);
}
bool CLxRegistry::SetRegistryServiceType(std::string_view type, std::string_view service, std::string_view network) {
    const Setting settings[] = {Setting::Text("Type", type)};
    return platform::WriteSettings(Hive::Machine, ServiceKey(service, network), settings) == 0;
}
bool CLxRegistry::DeleteRegistryService(std::string_view service, std::string_view network) {
    std::vector<std::string> others;
    // After the service is gone, the enumeration fails if the network has no other, and then the
    // network's own key is deleted as well. With another service left, the enumeration succeeds
    // and the network stays.
    return DeleteRegistryKey(Hive::Machine, ServicesKey(network), service) &&
           (EnumerateKeys(ServicesKey(network), others) ||
            DeleteRegistryKey(Hive::Machine, BuildRegistryKey("Sign Control", "Services"), network));
}

// Every network other than the local one counts as a phone entry. With nothing stored the list is
// empty.
std::vector<std::string> ConfiguredPhoneEntries() {
    std::vector<std::string> entries;
    CLxRegistry::EnumerateKeys(CLxRegistry::BuildRegistryKey("Sign Control", "Services"), entries);
    std::erase_if(entries, [](const std::string& entry) { return platform::EqualNoCase(entry, "Local Network"); });
    return entries;
}

bool CLxRegistry::GetSignControlCurrent(std::string& service, std::string& sign) {
    // Starts from the caller's texts, so that a missing value hands back what was passed in, even
    // though the result is then false.
    CurrentSign current{service, sign};
    const bool isComplete = ReadValues(CurrentSignKey(), current, Hive::User);
    service = current.service;
    sign = current.sign;
    return isComplete;
}
bool CLxRegistry::SetSignControlCurrent(std::string service, std::string sign) {
    return WriteValues(CurrentSignKey(), CurrentSign{std::move(service), std::move(sign)}, Hive::User,
                       platform::OnDisk::Soon);
}

bool CLxRegistry::GetInputParams(int input, InputSettings& settings) {
    return ReadValues(InputKey(input), settings);
}
bool CLxRegistry::SetInputParams(int input, const InputSettings& settings) {
    return WriteValues(InputKey(input), settings);
}

bool CLxRegistry::GetOutputParams(int output, OutputSettings& settings) {
    return ReadValues(OutputKey(output), settings);
}
bool CLxRegistry::SetOutputParams(int output, const OutputSettings& settings) {
    return WriteValues(OutputKey(output), settings);
}

bool CLxRegistry::GetTempSensorConfig(int sensor, TempSensorSettings& settings) {
    return ReadValues(SensorKey(sensor), settings);
}
bool CLxRegistry::SetTempSensorConfig(int sensor, const TempSensorSettings& settings) {
    // A sensor without a device is no sensor: instead of storing empty values this deletes its
    // key.
    if (!settings.device.empty()) return WriteValues(SensorKey(sensor), settings);
    const std::string sensors = BuildRegistryKey("Temp Sensor");  // missing until there is a first one
    // Where no sensor was ever stored there is nothing to delete, which counts as success.
    return !platform::SettingsKey::Open(Hive::Machine, sensors) ||
           DeleteRegistryKey(Hive::Machine, sensors, SensorName(sensor));
}

bool CLxRegistry::GetLanguageList(std::vector<std::string>& languages) {
    return EnumerateKeys(BuildRegistryKey("Date Names"), languages);
}
bool CLxRegistry::GetDateLanguageConfig(std::string_view language, DateLanguageSettings& settings) {
    return ReadValues(LanguageKey(language), settings);
}
bool CLxRegistry::SetDateLanguageConfig(std::string_view language, const DateLanguageSettings& settings) {
    return WriteValues(LanguageKey(language), settings);
}

bool CLxRegistry::GetDriveConversions(std::span<std::string, 26> folders) {
    // Cleared before the key is opened, so that no former folder remains when the key or a single
    // letter is missing.
    std::ranges::fill(folders, std::string());
    CLxRegistryKey key;
    if (!key.OpenMachineRegistryKey("Drive_Mapping")) return false;
    // The index gives the drive letter, 0 for A up to 25 for Z. The result is not looked at,
    // because a letter without a folder is normal.
    for (int i = 0; i < 26; ++i) key.GetRegistryString(std::string(1, 'A' + i), folders[i]);
    return true;
}
bool CLxRegistry::SetDriveConversions(std::span<const std::string, 26> folders) {
    std::vector<Setting> settings;
    for (int i = 0; i < 26; ++i)
        if (!folders[i].empty()) settings.push_back(Setting::Text(std::string(1, 'A' + i), folders[i]));
    // Replacing the whole key removes letters that have no folder now; writing the others alone
    // would leave their old folders behind.
    return platform::ReplaceSettings(Hive::Machine, BuildRegistryKey("Drive_Mapping"), settings) == 0;
}

bool CLxRegistry::GetActiveCRtdFiles(std::vector<std::string>& files) {
    CLxRegistryKey key;
    return key.OpenMachineRegistryKey("Custom RTD", "Active Files") && key.GetStringArray(files);
}
bool CLxRegistry::SetActiveCRtdFiles(std::span<const std::string> files) {
    // The size of the list so far numbers the next element, so the first file is stored as
    // ActiveFiles00001 and the order of the files is kept.
    std::vector<Setting> settings;
    for (const std::string& file : files)
        settings.push_back(Setting::Text(ElementName("ActiveFiles", settings.size()), file));
    // Replaced as a whole, so that a shorter list leaves nothing of a longer one.
    return platform::ReplaceSettings(Hive::Machine, BuildRegistryKey("Custom RTD", "Active Files"), settings) == 0;
}

// An empty text counts as none.
bool CLxRegistry::GetGrouping(GroupingSettings& settings) {
    // Keeps the caller's texts aside, since the read overwrites them with a stored empty text and
    // they then have to come back.
    const GroupingSettings preset = settings;
    const bool isComplete = ReadValues(BuildRegistryKey("Grouping"), settings);
    if (settings.multicastAddress.empty()) settings.multicastAddress = preset.multicastAddress;
    if (settings.databaseName.empty()) settings.databaseName = preset.databaseName;
    return isComplete;
}
bool CLxRegistry::SetGrouping(const GroupingSettings& settings) {
    return WriteValues(BuildRegistryKey("Grouping"), settings);
}

bool CLxRegistry::GetPreviewOptions(PreviewOptions& options) {
    return ReadValues(PreviewKey(), options, Hive::User);
}
bool CLxRegistry::SetPreviewOptions(const PreviewOptions& options) {
    return WriteValues(PreviewKey(), options, Hive::User, platform::OnDisk::Soon);
}

bool CLxRegistry::GetRxViewableArea(std::string_view name, RxViewableArea& area) {
    return ReadValues(RxWindowKey(name), area);
}
bool CLxRegistry::SetRxViewableArea(std::string_view name, const RxViewableArea& area) {
    return WriteValues(RxWindowKey(name), area);
}
bool CLxRegistry::GetRxWindow(std::string_view name, RxWindow& window) {
    return ReadValues(RxWindowKey(name), window);
}
bool CLxRegistry::SetRxWindow(std::string_view name, const RxWindow& window) {
    return WriteValues(RxWindowKey(name), window);
}
bool CLxRegistry::GetRxColorSettings(std::string_view name, RxColorSettings& colors) {
    return ReadValues(RxColorKey(name), colors);
}
bool CLxRegistry::SetRxColorSettings(std::string_view name, const RxColorSettings& colors) {
    return WriteValues(RxColorKey(name), colors);
}

std::vector<std::string> CLxRegistry::GetRxPositionNames() {
    std::vector<std::string> names;
    // The result is not needed: with nothing stored the list simply stays empty.
    EnumerateKeys(BuildRegistryKey(kRxWindows), names);
    return names;
}
std::vector<std::string> CLxRegistry::GetRxColorNames() {
    std::vector<std::string> names;
    EnumerateKeys(BuildRegistryKey(kRxColors), names);
    return names;
}
bool CLxRegistry::DeleteRxPosition(std::string_view name) {
    // Removes the source window and the viewable area of this name together, as they share the
    // key.
    return DeleteRegistryKey(Hive::Machine, BuildRegistryKey(kRxWindows), name);
}
bool CLxRegistry::DeleteRxColorSettings(std::string_view name) {
    return DeleteRegistryKey(Hive::Machine, BuildRegistryKey(kRxColors), name);
}
