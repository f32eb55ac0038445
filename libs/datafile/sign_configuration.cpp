#include <algorithm>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"
#include "platform/base/text.h"

using platform::Format;
using platform::Hive;
using platform::LeadingInt;

namespace {

constexpr char kNumberSeparators[] = ", ";
constexpr char kDrivers[] = "SYSTEM\\CurrentControlSet\\Services\\";

ValueReader Sign(std::string_view sign) {
    return {Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", sign)};
}

void NumberList(ValueReader& values, const char* name, std::span<uint32_t> numbers) {
    if (numbers.empty()) return;
    std::optional<std::string> text;
    values.Text(name, &text);
    if (text) ReadNumberList(*text, numbers);
}

}  // namespace

void ReadNumberList(std::string_view text, std::span<uint32_t> numbers) {
    std::ranges::fill(numbers, 0);
    auto next = numbers.begin();
    for (std::string_view piece : platform::Split(text, kNumberSeparators)) {
        if (next == numbers.end()) break;
        *next++ = LeadingInt(piece);
    }
}

bool CLxRegistry::GetLocalSignList(std::vector<std::string>& signs) {
    return EnumerateKeys(BuildRegistryKey("Signs"), signs);
}

bool CLxRegistry::GetSignConfigEx(std::string_view sign, const SignConfigFields& fields) {
    ValueReader values = Sign(sign);
    values.Number("Rows", fields.rows);
    values.Number("Cols", fields.columns);
    values.Number("Color_Tech", fields.color, ToSignColor);
    values.Number("Pixel_Tech", fields.pixelTech, ToPixelTech);
    values.Text("Device", fields.device);
    NumberList(values, "RowList", fields.rowList);
    NumberList(values, "ColList", fields.columnList);
    values.Text("EpldFile", fields.epldFile);
    values.Number("DODE_TYPE", fields.dodeType);
    values.Number("Outputs", fields.outputs);
    values.Number("FirstOutput", fields.firstOutput);
    values.Number("Orientation", fields.orientation, [](uint32_t stored) {
        return stored <= LX_OUTPUTS_QUAD ? tag_LX_OUTPUT_ORIENTATION(stored) : LX_OUTPUTS_VERTICAL;
    });
    return values.Ok();
}

bool CLxRegistry::GetSignConfig(std::string_view sign, const SignConfigFields& fields) {
    return GetSignConfigEx(sign, {.rows = fields.rows,
                                  .columns = fields.columns,
                                  .color = fields.color,
                                  .pixelTech = fields.pixelTech,
                                  .device = fields.device,
                                  .rowList = fields.rowList.first(std::min<size_t>(fields.rowList.size(), 8)),
                                  .epldFile = fields.epldFile});
}

bool CLxRegistry::GetAdvSignConfig(std::string_view sign, const AdvSignConfigFields& fields) {
    ValueReader values = Sign(sign);
    values.Number("Sign_Number", fields.signNumber);
    values.Number("RTDInput", fields.rtdInput);
    values.Number("Buffer_Frames", fields.bufferFrames);
    values.Text("Default_Seq", fields.defaultSequence);
    values.Number("Power_Fail_State", fields.powerFailState);
    values.Text("Power_Fail_Schedule", fields.powerFailSchedule);
    values.Text("Power_Fail_Sequence", fields.powerFailSequence);
    values.Number("Power_Fail_Seq_Mode", fields.powerFailMode,
                  [](uint32_t stored) { return stored <= 12 ? tag_LX_PLAY_SEQ_MODE(stored) : LX_PLAY_CONTINUOUS; });
    values.Number("Power_Fail_Seq_Cnt", fields.powerFailCount);
    values.Text("RAVEX_Port", fields.ravexPort);
    values.Number("Run_Time_Logging", fields.runTimeLogging);
    values.Number("MaxFrameRate", fields.maxFrameRate, false);
    values.Number("Preview", fields.preview);
    return values.Ok();
}

bool CLxRegistry::GetSignRavexConfig(std::string_view sign, const SignRavexFields& fields) {
    ValueReader values = Sign(sign);
    values.Text("RAVEX_Port", fields.port);
    values.Number("DimmingGamma", fields.dimmingGamma);
    values.Number("DimmingGammaSunny", fields.sunny);
    values.Number("DimmingGammaCloudy", fields.cloudy);
    values.Number("DimmingGammaDuskDawn", fields.duskDawn);
    values.Number("DimmingGammaNight", fields.night);
    return values.Ok();
}

bool CLxRegistry::GetSignDimming(std::string_view sign, tag_LX_SIGN_DIM_MODE& mode, uint8_t& level, int& offset) {
    auto stored = platform::ReadText(Hive::Machine, BuildRegistryKey("Signs", sign), "DimmingData");
    if (!stored) return false;
    // "P, 255, -12": only the first letter of the mode counts.
    auto pieces = platform::Split(*stored, kNumberSeparators);
    const size_t letter = pieces.empty() ? 0 : kDimModeLetters.find(platform::UpperChar(pieces[0][0]));
    mode = letter == kDimModeLetters.npos ? LX_DIM_MANUAL_DIM : tag_LX_SIGN_DIM_MODE(letter);
    level = static_cast<uint8_t>(pieces.size() > 1 ? LeadingInt(pieces[1]) : 255);
    offset = pieces.size() > 2 ? LeadingInt(pieces[2]) : 0;
    return true;
}

bool CLxRegistry::GetSignWindow(std::string_view sign, int window, std::string& windowSign, int& row, int& column,
                                bool& isEnabled) {
    if (window < 1 || window > 16) return false;
    ValueReader values(Hive::Machine, BuildRegistryKey("Signs", sign) + Format("\\Window%d", window));
    values.Text("Sign", &windowSign);
    std::optional<std::string> position;
    values.Text("Position", &position);
    if (position) {
        uint32_t place[2];
        ReadNumberList(*position, place);
        row = static_cast<int>(place[0]);
        column = static_cast<int>(place[1]);
    }
    values.Number("Enabled", &isEnabled);
    return values.Ok();
}

bool CLxRegistry::GetDriverList(std::string_view driver, std::vector<std::string>& devices) {
    return EnumerateKeys(kDrivers + std::string(driver), devices, driver);
}

bool CLxRegistry::GetDriverConfig(std::string_view device, int& addressIndex, uint32_t* memoryAddress) {
    const bool isMavec = device.find("Mavec") != device.npos;
    if (!isMavec && device.find("Sepra") == device.npos) return false;
    std::string path = kDrivers + std::string(isMavec ? "Mavec\\" : "Sepra\\").append(device) + "\\Parameters";
    auto stored = platform::ReadNumber(Hive::Machine, path, isMavec ? "SlotNumber" : "MemoryAddress");
    if (!stored) return false;
    if (isMavec) {
        addressIndex = static_cast<int>(*stored + 1);
        return true;
    }
    if (memoryAddress) *memoryAddress = *stored;
    auto found = std::ranges::find(m_adwOrvidDriverMemAddr, *stored);
    if (*stored != 0 && found != std::end(m_adwOrvidDriverMemAddr)) {
        addressIndex = static_cast<int>(found - m_adwOrvidDriverMemAddr) + 1;
    }
    return true;
}
