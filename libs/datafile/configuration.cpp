#include <algorithm>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"
#include "platform/base/text.h"

using platform::Format;
using platform::Hive;
using platform::SettingsKey;

namespace {

constexpr size_t kLongestPath = 260;

bool GetFolder(const char* name, std::string& folder) {
    auto key = SettingsKey::Open(Hive::Machine, CLxRegistry::BuildRegistryKey("File Locations"));
    if (!key) return false;
    auto stored = key->GetText(name);
    if (!stored || stored->size() > kLongestPath) {
        folder = "C:\\ORVID";
        return false;
    }
    if (stored->ends_with('\\')) stored->pop_back();
    folder = std::move(*stored);
    return true;
}

std::string ServicesKey(std::string_view network) {
    return CLxRegistry::BuildRegistryKey("Sign Control\\Services", network);
}

std::string_view OrLocalNetwork(std::string_view network) {
    return network.empty() ? "Local Network" : network;
}

// The groups that are both read and written: one list of values for a ValueReader and for a ValueWriter.

template <class Values>
bool CurrentSign(std::string& service, std::string& sign) {
    Values values(Hive::User, CLxRegistry::BuildRegistryKey("Sign Control", "Current Sign"));
    values.Text("Service", &service);
    values.Text("Sign", &sign);
    return values.Ok();
}

// What an input and an output have in common.
template <class Values, class Fields>
void Port(Values& values, const Fields& fields) {
    values.Text("Name", fields.name);
    values.Number("Source_Type", fields.sourceType);
    values.Text("Source", fields.source);
    values.Number("Source_Protocol", fields.protocol);
    values.Number("Baud_Rate", fields.baudRate);
    values.Text("Parity", fields.parity);
    values.Number("Data_Bits", fields.dataBits);
}

template <class Values>
bool Input(int input, const InputFields& fields) {
    Values values(Hive::Machine, CLxRegistry::BuildRegistryKey("RTD", Format("Input%d", input)));
    Port(values, fields);
    values.Number("Size", fields.size, [](uint32_t size) { return std::clamp(size, 32u, 65536u); });
    values.Text("Default_Input_Tpl", fields.defaultTemplate);
    values.NumberOr("Text_File", fields.textFile, false);
    const bool isTextFile = fields.textFile && *fields.textFile;
    values.Number("Line_Size", fields.lineSize, isTextFile);
    values.Number("Tab_Size", fields.tabSize, isTextFile);
    return values.Ok();
}

template <class Values>
bool Grouping(uint32_t* port, std::string* address, std::string* database) {
    Values values(Hive::Machine, CLxRegistry::BuildRegistryKey("Grouping"));
    values.Number("ControlPort", port);
    values.Text("MulticastAddr", address);
    values.Text("Database", database);
    return values.Ok();
}

template <class Values>
bool Preview(std::string& openFile, const PreviewFields& fields) {
    Values values(Hive::User, CLxRegistry::BuildRegistryKey("LxPrevu", "Settings"));
    values.Text("OpenFile", &openFile);
    values.Text("SignName", fields.signName);
    values.Number("PlayMode", fields.playMode);
    values.Number("SelFrame", fields.selectedFrame);
    return values.Ok();
}

// Settings of the video link: four numbers below a name that the user has given them.
struct LinkSettings {
    const char* key;
    const char* names[4];
};
constexpr LinkSettings kViewableArea = {"LXRXR\\Window Settings",
                                        {"View Area Top", "View Area Left", "View Area Height", "View Area Width"}};
constexpr LinkSettings kSourceWindow = {
    "LXRXR\\Window Settings",
    {"Source Window Top", "Source Window Bottom", "Source Window Left", "Source Window Right"}};
constexpr LinkSettings kColorSettings = {"LXRXR\\Color Settings", {"Contrast", "Brightness", "Hue", "Saturation"}};

template <class Values>
bool Link(const LinkSettings& settings, std::string_view name, std::array<uint32_t*, 4> numbers) {
    Values values(Hive::User, CLxRegistry::BuildRegistryKey(settings.key, name));
    for (int i = 0; i < 4; ++i) values.Number(settings.names[i], numbers[i]);
    return values.Ok();
}

template <size_t kCount>
void NumberedTexts(ValueReader& values, const char* name, std::array<std::string, kCount>* texts) {
    for (size_t i = 0; texts && i < kCount; ++i) values.Text(name + std::to_string(i + 1), &(*texts)[i]);
}

}  // namespace

bool CLxRegistry::GetExePath(std::string& folder) {
    return GetFolder("ExePath", folder);
}

bool CLxRegistry::GetDataPath(std::string& folder) {
    return GetFolder("DataPath", folder);
}

bool CLxRegistry::GetDefaultDataFonts(std::span<platform::FontRecord, 16> fonts) {
    CLxRegistryKey key;
    return key.OpenMachineRegistryKey("Default Data Fonts") &&
           key.GetBinaryArray(std::as_writable_bytes(fonts), sizeof fonts[0]);
}

bool CLxRegistry::SetDefaultDataFonts(std::span<const platform::FontRecord, 16> fonts) {
    CLxRegistryKey key;
    return key.CreateMachineRegistryKey("Default Data Fonts") &&
           key.SetBinaryArray(std::as_bytes(fonts), sizeof fonts[0], "Font");
}

bool CLxRegistry::GetRegistryServices(std::vector<std::string>& services, std::string_view network) {
    if (!EnumerateKeys(ServicesKey(OrLocalNetwork(network)), services)) return false;
    auto local = std::ranges::find_if(services, [](auto& name) { return platform::EqualNoCase(name, "Local"); });
    if (local != services.end() && local != services.begin()) {
        *local = "Local";
        std::rotate(services.begin(), local, local + 1);
    }
    return true;
}

bool CLxRegistry::GetRegistryServers(std::vector<std::string>& servers, std::string_view service,
                                     std::string_view network) {
    CLxRegistryKey key;
    std::string path = ServicesKey(OrLocalNetwork(network)).append("\\").append(service.empty() ? "Local" : service);
    if (!key.OpenRegistryKey(Hive::Machine, path)) return false;
    servers.clear();
    std::string text;
    const bool isThere = key.GetRegistryString("Servers", text);
    for (std::string_view server : platform::Split(text, "\n")) servers.emplace_back(server);
    return isThere;
}

bool CLxRegistry::SetRegistryServers(std::span<const std::string> servers, std::string_view service,
                                     std::string_view network) {
    std::string text;
    for (const std::string& server : servers) text += server + '\n';
    return SetRegistryServers(text, service, network);
}

bool CLxRegistry::SetRegistryServers(std::string_view servers, std::string_view service, std::string_view network) {
    CLxRegistryKey key;
    std::string path = ServicesKey(network.data() ? network : "Local Network");
    path.append("\\").append(service.data() ? service : "Local");
    return key.CreateRegistryKey(Hive::Machine, path) && key.SetRegistryString("Servers", servers);
}

bool CLxRegistry::GetSignControlCurrent(std::string& service, std::string& sign) {
    return CurrentSign<ValueReader>(service, sign);
}

bool CLxRegistry::SetSignControlCurrent(std::string service, std::string sign) {
    return CurrentSign<ValueWriter>(service, sign);
}

bool CLxRegistry::GetInputParams(int input, const InputFields& fields) {
    return Input<ValueReader>(input, fields);
}

bool CLxRegistry::SetInputParams(int input, const InputFields& fields) {
    return Input<ValueWriter>(input, fields);
}

bool CLxRegistry::GetOutputParams(int output, const OutputFields& fields) {
    ValueReader values(Hive::Machine, BuildRegistryKey("TXD", Format("Output%d", output)));
    Port(values, fields);
    return values.Ok();
}

bool CLxRegistry::GetTempSensorConfig(int sensor, const TempSensorFields& fields) {
    ValueReader values(Hive::Machine, BuildRegistryKey("Temp Sensor", Format("Sensor%d", sensor)));
    values.Text("Device", fields.device);
    std::optional<int> offset;
    values.Number("OffsetFreq", &offset);
    if (offset && fields.offset) *fields.offset = *offset;
    if (offset && fields.fahrenheit) *fields.fahrenheit = *offset * 0.2;
    if (offset && fields.celsius) *fields.celsius = *offset * (1.0 / 9);
    return values.Ok();
}

bool CLxRegistry::GetLanguageList(std::vector<std::string>& languages) {
    return EnumerateKeys(BuildRegistryKey("Date Names"), languages);
}

bool CLxRegistry::GetDateLanguageConfig(std::string_view language, const DateLanguageFields& fields) {
    ValueReader values(Hive::Machine, BuildRegistryKey("Date Names", language));
    values.Number("Lang_ID", fields.languageId);
    NumberedTexts(values, "Month", fields.months);
    NumberedTexts(values, "Month_Abbr", fields.monthAbbreviations);
    NumberedTexts(values, "DOW", fields.weekdays);
    NumberedTexts(values, "DOW_Abbr", fields.weekdayAbbreviations);
    return values.Ok();
}

bool CLxRegistry::GetDriveConversions(std::span<std::string, 26> folders) {
    std::ranges::fill(folders, std::string());
    CLxRegistryKey key;
    if (!key.OpenMachineRegistryKey("Drive_Mapping")) return false;
    for (int i = 0; i < 26; ++i) key.GetRegistryString(std::string(1, 'A' + i), folders[i]);
    return true;
}

bool CLxRegistry::SetDriveConversions(std::span<const std::string> folders) {
    CLxRegistryKey key;
    if (!key.CreateMachineRegistryKey("Drive_Mapping")) return false;
    bool isWritten = true;
    for (size_t i = 0; i < std::min<size_t>(folders.size(), 26); ++i) {
        const std::string letter(1, static_cast<char>('A' + i));
        if (folders[i].empty()) {
            key.Key()->DeleteValue(letter);
        } else if (!key.SetRegistryString(letter, folders[i])) {
            isWritten = false;
        }
    }
    return isWritten;
}

bool CLxRegistry::GetActiveCRtdFiles(std::vector<std::string>& files) {
    CLxRegistryKey key;
    return key.OpenMachineRegistryKey("Custom RTD", "Active Files") && key.GetStringArray(files);
}

bool CLxRegistry::SetActiveCRtdFiles(std::span<const std::string> files) {
    CLxRegistryKey key;
    DeleteRegistryKey(Hive::Machine, BuildRegistryKey("Custom RTD"), "Active Files");
    return key.CreateMachineRegistryKey("Custom RTD", "Active Files") && key.SetStringArray(files, "ActiveFiles");
}

bool CLxRegistry::GetGroupingControlPort(uint32_t& port) {
    return Grouping<ValueReader>(&port, nullptr, nullptr);
}
bool CLxRegistry::SetGroupingControlPort(uint32_t port) {
    return Grouping<ValueWriter>(&port, nullptr, nullptr);
}
bool CLxRegistry::GetGroupingMulticastAddr(std::string& address) {
    return Grouping<ValueReader>(nullptr, &address, nullptr);
}
bool CLxRegistry::SetGroupingMulticastAddr(std::string address) {
    return Grouping<ValueWriter>(nullptr, &address, nullptr);
}
bool CLxRegistry::GetGroupingDatabaseName(std::string& name) {
    return Grouping<ValueReader>(nullptr, nullptr, &name);
}
bool CLxRegistry::SetGroupingDatabaseName(std::string name) {
    return Grouping<ValueWriter>(nullptr, nullptr, &name);
}

bool CLxRegistry::GetPreviewOptions(std::string& openFile, const PreviewFields& fields) {
    return Preview<ValueReader>(openFile, fields);
}
bool CLxRegistry::SetPreviewOptions(std::string openFile, std::optional<std::string> signName,
                                    std::optional<tag_LX_PLAY_SEQ_MODE> playMode,
                                    std::optional<uint32_t> selectedFrame) {
    return Preview<ValueWriter>(openFile, {.signName = signName ? &*signName : nullptr,
                                           .playMode = playMode ? &*playMode : nullptr,
                                           .selectedFrame = selectedFrame ? &*selectedFrame : nullptr});
}

bool CLxRegistry::GetRxViewableArea(std::string_view name, uint32_t& top, uint32_t& left, uint32_t& height,
                                    uint32_t& width) {
    return Link<ValueReader>(kViewableArea, name, {&top, &left, &height, &width});
}
bool CLxRegistry::SetRxViewableArea(std::string_view name, uint32_t top, uint32_t left, uint32_t height,
                                    uint32_t width) {
    return Link<ValueWriter>(kViewableArea, name, {&top, &left, &height, &width});
}
bool CLxRegistry::GetRxWindow(std::string_view name, uint32_t& top, uint32_t& bottom, uint32_t& left, uint32_t& right) {
    return Link<ValueReader>(kSourceWindow, name, {&top, &bottom, &left, &right});
}
bool CLxRegistry::SetRxWindow(std::string_view name, uint32_t top, uint32_t bottom, uint32_t left, uint32_t right) {
    return Link<ValueWriter>(kSourceWindow, name, {&top, &bottom, &left, &right});
}
bool CLxRegistry::GetRxColorSettings(std::string_view name, uint32_t& contrast, uint32_t& brightness, uint32_t& hue,
                                     uint32_t& saturation) {
    return Link<ValueReader>(kColorSettings, name, {&contrast, &brightness, &hue, &saturation});
}
bool CLxRegistry::SetRxColorSettings(std::string_view name, uint32_t contrast, uint32_t brightness, uint32_t hue,
                                     uint32_t saturation) {
    return Link<ValueWriter>(kColorSettings, name, {&contrast, &brightness, &hue, &saturation});
}
