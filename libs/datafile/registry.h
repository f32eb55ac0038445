// The configuration of the suite: folders, services, signs, devices and what programs tell each other.
//
// Every reading gives true when all that is needed is there. What is missing leaves its target as it was; the rest is
// read all the same. Numbers that make no sense read as ones that do. A writing gives true when everything is written,
// and puts all values of a thing in place in one step.
#pragma once

#include <span>

#include "common/bulb_layout.h"
#include "libs/datafile/configuration.h"
#include "libs/datafile/registry_key.h"
#include "platform/picture/font_record.h"

class CLxRegistry : public CLxRegistryKey {
public:
    // Without a "\" at the end; "C:\ORVID" and false where none is configured.
    static bool GetExePath(std::string& folder);
    static bool GetDataPath(std::string& folder);
    [[nodiscard]] static bool SetFileLocations(std::string_view exePath, std::string_view dataPath);

    static bool GetDefaultDataFonts(std::span<platform::FontRecord, 16> fonts);
    [[nodiscard]] static bool SetDefaultDataFonts(std::span<const platform::FontRecord, 16> fonts);

    // The sign services of a network, "Local" first, and the file servers of a service. Without a name they are those
    // of "Local Network" and "Local"; for reading, also with an empty one.
    static bool GetRegistryServices(std::vector<std::string>& services, std::string_view network = {});
    static bool GetRegistryServers(std::vector<std::string>& servers, std::string_view service = {},
                                   std::string_view network = {});
    [[nodiscard]] static bool SetRegistryServers(std::span<const std::string> servers,
                                                 std::string_view service = "Local",
                                                 std::string_view network = "Local Network");
    [[nodiscard]] static bool SetRegistryServers(std::string_view servers,  // a line feed ends each
                                                 std::string_view service = "Local",
                                                 std::string_view network = "Local Network");

    // How a service is reached: "Local", "Network" or "Dial-up". The first one of a network makes it, and with the last
    // one it goes.
    static bool GetRegistryServiceType(std::string& type, std::string_view service, std::string_view network);
    [[nodiscard]] static bool SetRegistryServiceType(std::string_view type, std::string_view service,
                                                     std::string_view network);
    [[nodiscard]] static bool DeleteRegistryService(std::string_view service, std::string_view network);

    // The sign that the user works with.
    static bool GetSignControlCurrent(std::string& service, std::string& sign);
    static bool SetSignControlCurrent(std::string service, std::string sign);

    static bool GetLocalSignList(std::vector<std::string>& signs);
    static bool GetSignConfig(std::string_view sign, SignSettings& settings);
    [[nodiscard]] static bool SetSignConfig(std::string_view sign, const SignSettings& settings);
    static bool GetSignOutput(std::string_view sign, int output, SignOutputSettings& settings);  // 1 to 4
    [[nodiscard]] static bool SetSignOutput(std::string_view sign, int output, const SignOutputSettings& settings);
    static bool GetAdvSignConfig(std::string_view sign, SignPlaySettings& settings);
    [[nodiscard]] static bool SetAdvSignConfig(std::string_view sign, const SignPlaySettings& settings);
    static bool GetSignRavexConfig(std::string_view sign, VideoLinkSettings& settings);
    [[nodiscard]] static bool SetSignRavexConfig(std::string_view sign, const VideoLinkSettings& settings);
    static bool GetSignCalibration(std::string_view sign, SignCalibrationFiles& files);
    [[nodiscard]] static bool SetSignCalibration(std::string_view sign,
                                                 const SignCalibrationFiles& files);  // of one that exists
    static bool GetSignDimming(std::string_view sign, SignDimming& dimming);          // its service stores it
    static bool GetSignWindow(std::string_view sign, int window, SignWindowSettings& settings);  // 1 to 16
    [[nodiscard]] static bool SetSignWindow(std::string_view sign, int window, const SignWindowSettings& settings);

    static bool GetInputParams(int input, InputSettings& settings);  // 1 to 16
    [[nodiscard]] static bool SetInputParams(int input, const InputSettings& settings);
    static bool GetOutputParams(int output, OutputSettings& settings);  // 1 to 8
    [[nodiscard]] static bool SetOutputParams(int output, const OutputSettings& settings);
    static bool GetTempSensorConfig(int sensor, TempSensorSettings& settings);  // 1 to 4
    [[nodiscard]] static bool SetTempSensorConfig(int sensor, const TempSensorSettings& settings);

    // The cards of a driver, as "Mavec_0" of "Mavec". There are "Tolan" and "Sepra", too.
    static bool GetDriverList(std::string_view driver, std::vector<std::string>& devices);
    static bool GetDriverConfig(std::string_view device, DriverSettings& settings);
    [[nodiscard]] static bool SetDriverConfig(std::string_view device, const DriverSettings& settings);
    [[nodiscard]] static bool DeleteDriver(std::string_view device);

    // The whole configuration of the machine, with its cards, or of the user, and back; no text when their settings are
    // damaged. A text with any other setting is refused as a whole, with 5: it may come from anybody.
    static std::optional<std::string> ExportConfiguration(platform::Hive hive);
    static platform::Error ImportConfiguration(std::string_view text);

    // Appends the names of the machine's serial ports: by their numbers, then those without one.
    static bool GetSystemCommPort(std::vector<std::string>& ports);

    static bool GetLanguageList(std::vector<std::string>& languages);
    static bool GetDateLanguageConfig(std::string_view language, DateLanguageSettings& settings);
    [[nodiscard]] static bool SetDateLanguageConfig(std::string_view language, const DateLanguageSettings& settings);

    // What the letters A to Z stand for, empty for nothing.
    static bool GetDriveConversions(std::span<std::string, 26> folders);
    [[nodiscard]] static bool SetDriveConversions(std::span<const std::string, 26> folders);

    static bool GetActiveCRtdFiles(std::vector<std::string>& files);  // appends
    [[nodiscard]] static bool SetActiveCRtdFiles(std::span<const std::string> files);

    static bool GetGrouping(GroupingSettings& settings);
    [[nodiscard]] static bool SetGrouping(const GroupingSettings& settings);

    static bool GetPreviewOptions(PreviewOptions& options);
    static bool SetPreviewOptions(const PreviewOptions& options);

    // How a video unit is set, by the names that operators have given it. A position is an area and a window.
    static std::vector<std::string> GetRxPositionNames();
    static std::vector<std::string> GetRxColorNames();
    static bool GetRxViewableArea(std::string_view name, RxViewableArea& area);
    [[nodiscard]] static bool SetRxViewableArea(std::string_view name, const RxViewableArea& area);
    static bool GetRxWindow(std::string_view name, RxWindow& window);
    [[nodiscard]] static bool SetRxWindow(std::string_view name, const RxWindow& window);
    static bool GetRxColorSettings(std::string_view name, RxColorSettings& colors);
    [[nodiscard]] static bool SetRxColorSettings(std::string_view name, const RxColorSettings& colors);
    [[nodiscard]] static bool DeleteRxPosition(std::string_view name);
    [[nodiscard]] static bool DeleteRxColorSettings(std::string_view name);
};

// The entries of the phone book over which other sites are reached, by name.
std::vector<std::string> ConfiguredPhoneEntries();

// How many pictures a second all signs of this computer show that are like that; 30 where there is none.
uint32_t MaxFrameRateOf(const SignSize& sign);

// Appends the serial ports that no input, output or sign uses, and `portToKeep`, whoever uses it. Gives the number of
// elements in the list.
int LxGetAvailableComPorts(std::vector<std::string>& ports, std::string_view portToKeep = {});
