// The configuration of the suite: folders, services, signs, devices and what programs tell each other.
//
// Every reading gives true when all that it was asked for is there. What is missing leaves its target as it was, so
// give that a preset; the rest is read all the same. Numbers that make no sense read as ones that do.
#pragma once

#include "libs/datafile/registry_key.h"
#include "libs/datafile/setting_fields.h"
#include "platform/picture/font.h"

class CLxRegistry : public CLxRegistryKey {
public:
    // Without a "\" at the end. "C:\ORVID" and false where folders are configured, but not this one.
    static bool GetExePath(std::string& folder);
    static bool GetDataPath(std::string& folder);

    static bool GetDefaultDataFonts(std::span<platform::FontRecord, 16> fonts);
    static bool SetDefaultDataFonts(std::span<const platform::FontRecord, 16> fonts);

    // The sign services of a network, "Local" first, and the file servers of a service. Without a name they are those
    // of "Local Network" and "Local"; for reading, also with an empty one.
    static bool GetRegistryServices(std::vector<std::string>& services, std::string_view network = {});
    static bool GetRegistryServers(std::vector<std::string>& servers, std::string_view service = {},
                                   std::string_view network = {});
    static bool SetRegistryServers(std::span<const std::string> servers, std::string_view service = {},
                                   std::string_view network = {});
    static bool SetRegistryServers(std::string_view servers, std::string_view service = {},
                                   std::string_view network = {});  // a line feed ends each

    // The sign that the user works with.
    static bool GetSignControlCurrent(std::string& service, std::string& sign);
    static bool SetSignControlCurrent(std::string service, std::string sign);

    static bool GetLocalSignList(std::vector<std::string>& signs);
    static bool GetSignConfigEx(std::string_view sign, const SignConfigFields& fields);
    // Only the fields up to `epldFile`, with at most 8 rows listed and no columns.
    static bool GetSignConfig(std::string_view sign, const SignConfigFields& fields);
    static bool GetAdvSignConfig(std::string_view sign, const AdvSignConfigFields& fields);
    static bool GetSignRavexConfig(std::string_view sign, const SignRavexFields& fields);
    static bool GetSignDimming(std::string_view sign, tag_LX_SIGN_DIM_MODE& mode, uint8_t& level, int& offset);
    // A window shows another sign's picture; there are 1 to 16. Its place counts from 1 and may lie outside the sign.
    static bool GetSignWindow(std::string_view sign, int window, std::string& windowSign, int& row, int& column,
                              bool& isEnabled);

    static bool GetInputParams(int input, const InputFields& fields);  // 1 to 16
    static bool SetInputParams(int input, const InputFields& fields);
    static bool GetOutputParams(int output, const OutputFields& fields);  // 1 to 8
    static bool GetTempSensorConfig(int sensor, const TempSensorFields& fields);

    // The cards of a driver, as "Mavec_0" of "Mavec".
    static bool GetDriverList(std::string_view driver, std::vector<std::string>& devices);
    // Where the machine finds a card: the number of its slot or, for a Sepra card, of its address in the table; from 1.
    static bool GetDriverConfig(std::string_view device, int& addressIndex, uint32_t* memoryAddress = nullptr);
    static constexpr uint32_t m_adwOrvidDriverMemAddr[] = {0xD0000, 0xC9000, 0xCD000, 0xC4000, 0xCF000,
                                                           0xC8000, 0xCC000, 0xCE000, 0};

    // Appends the names of the machine's serial ports: by their numbers, then those without one.
    static bool GetSystemCommPort(std::vector<std::string>& ports);

    static bool GetLanguageList(std::vector<std::string>& languages);
    static bool GetDateLanguageConfig(std::string_view language, const DateLanguageFields& fields);

    // What the letters A to Z stand for, empty for nothing. Letters beyond the end of a list keep what they have.
    static bool GetDriveConversions(std::span<std::string, 26> folders);
    static bool SetDriveConversions(std::span<const std::string> folders);

    static bool GetActiveCRtdFiles(std::vector<std::string>& files);  // appends
    static bool SetActiveCRtdFiles(std::span<const std::string> files);

    static bool GetGroupingControlPort(uint32_t& port);
    static bool SetGroupingControlPort(uint32_t port);
    static bool GetGroupingMulticastAddr(std::string& address);
    static bool SetGroupingMulticastAddr(std::string address);
    static bool GetGroupingDatabaseName(std::string& name);
    static bool SetGroupingDatabaseName(std::string name);

    // What the previewer is to show; what is not given stays as it is.
    static bool GetPreviewOptions(std::string& openFile, const PreviewFields& fields);
    static bool SetPreviewOptions(std::string openFile, std::optional<std::string> signName = {},
                                  std::optional<tag_LX_PLAY_SEQ_MODE> playMode = {},
                                  std::optional<uint32_t> selectedFrame = {});

    // Settings of the video link that the user has given a name.
    static bool GetRxViewableArea(std::string_view name, uint32_t& top, uint32_t& left, uint32_t& height,
                                  uint32_t& width);
    static bool SetRxViewableArea(std::string_view name, uint32_t top, uint32_t left, uint32_t height, uint32_t width);
    static bool GetRxWindow(std::string_view name, uint32_t& top, uint32_t& bottom, uint32_t& left, uint32_t& right);
    static bool SetRxWindow(std::string_view name, uint32_t top, uint32_t bottom, uint32_t left, uint32_t right);
    static bool GetRxColorSettings(std::string_view name, uint32_t& contrast, uint32_t& brightness, uint32_t& hue,
                                   uint32_t& saturation);
    static bool SetRxColorSettings(std::string_view name, uint32_t contrast, uint32_t brightness, uint32_t hue,
                                   uint32_t saturation);
};

// Numbers separated by commas and blanks, as in "16, 16, 8": as many as there is room for, and zeros for the rest.
void ReadNumberList(std::string_view text, std::span<uint32_t> numbers);

// Appends the serial ports that no input, output or sign uses, and `portToKeep`, whoever uses it. Gives the number of
// elements in the list.
int LxGetAvailableComPorts(std::vector<std::string>& ports, std::string_view portToKeep = {});
