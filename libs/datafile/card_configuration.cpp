/*
 * Backs up and restores the settings of the product and its cards in the registry, and reads,
 * writes and deletes the parameters of a single card. Export collects the product key and the
 * Parameters key of each listed card. Import lets ConfigurationRule decide by its path whether a
 * key is replaced, added to or refused, and then puts back the last orders of the signs. The
 * methods for one card find the driver from the name of the device and turn board numbers into
 * stored values and back.
 */
#include <algorithm>
#include <functional>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"

namespace {

constexpr char kDrivers[] = "SYSTEM\\CurrentControlSet\\Services\\";
constexpr std::string_view kSepra = "Sepra";
constexpr std::string_view kDriverNames[] = {"Mavec", "Tolan", kSepra};

// The addresses that the switches of a Sepra card choose.
constexpr struct {
    // The position in this table plus 1 is the board number in DriverSettings, so the order of the
    // rows has to stay.
    uint32_t memory, port;
} kSepraBoards[] = {{0xD0000, 0x1300}, {0xC9000, 0x1400}, {0xCD000, 0x1500}, {0xC4000, 0x1600},
                    {0xCF000, 0x2300}, {0xC8000, 0x2400}, {0xCC000, 0x2500}, {0xCE000, 0x2600}};

// The driver's name may stand anywhere in the name of the device, in the same case, and the first
// match in kDriverNames counts. The result is empty when none fits, which callers check before
// they build a key.
std::string_view DriverOf(std::string_view device) {
    for (std::string_view driver : kDriverNames)
        if (device.find(driver) != device.npos) return driver;
    return {};
}

std::string ParametersKey(std::string_view driver, std::string_view device) {
    return std::string(kDrivers).append(driver).append("\\").append(device).append("\\Parameters");
}

// A sign comes back without the windows that it has got since, and a list without its later elements. What other keys
// hold stands each for itself: signs, services and languages that were added since then stay.
bool IsOneThing(std::string_view path) {
    // A sign is a key with something after this prefix and no further backslash; keys below a sign
    // are not taken for one.
    const std::string signs = CLxRegistry::BuildRegistryKey("Signs", "");
    if (platform::StartsWithNoCase(path, signs))
        return path.size() > signs.size() && path.find('\\', signs.size()) == path.npos;
    return platform::EqualNoCase(path, CLxRegistry::BuildRegistryKey("Drive_Mapping")) ||
           platform::EqualNoCase(path, CLxRegistry::BuildRegistryKey("Custom RTD", "Active Files"));
}

// Beside the parameters of cards there stand the services, with the programs that they run.
platform::OnImport ConfigurationRule(std::string_view path) {
    using platform::OnImport;
    // The backslash on both sides lets the product key itself match, but not a neighbour whose
    // name merely begins the same.
    if (platform::StartsWithNoCase(std::string(path) + '\\', std::string(platform::kProductKey) + '\\'))
        return IsOneThing(path) ? OnImport::Replace : OnImport::Add;
    const bool isOfCard = std::ranges::any_of(kDriverNames, [&](std::string_view driver) {
        const std::string cards = kDrivers + std::string(driver) + '\\';
        if (!platform::StartsWithNoCase(path, cards)) return false;
        const std::string_view below = path.substr(cards.size());
        // What follows the name of the card has to be exactly \Parameters. Without a backslash
        // nothing is left to compare, so the card's own key is refused, and so is a key further
        // down.
        return platform::EqualNoCase(below.substr(std::min(below.size(), below.find('\\'))), "\\Parameters");
    });
    return isOfCard ? OnImport::Add : OnImport::Refuse;
}

// What the signs were told last, by their keys. The backup says only what they played when it was made.
std::vector<std::pair<std::string, std::vector<platform::Setting>>> LastOrders() {
    const auto isOrder = [](const platform::Setting& value) {
        return value.name == "DimmingData" ||
               (value.name.starts_with("Power_Fail_") && value.name != "Power_Fail_State");  // whether it recovers
    };
    std::vector<std::pair<std::string, std::vector<platform::Setting>>> orders;
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig(sign, play);
        // A sign without a schedule, a sequence or a changed mode has no orders to save, so it
        // keeps what the backup brings.
        const bool isNew = (play.powerFailSchedule + play.powerFailSequence).empty() &&
                           play.powerFailMode == SignPlaySettings().powerFailMode;
        const auto key =
            platform::SettingsKey::Open(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", sign));
        if (isNew || !key) continue;
        // Takes all values of the sign and then drops those that are not orders.
        auto& values = orders.emplace_back(key->Path(), key->Values()).second;
        std::erase_if(values, std::not_fn(isOrder));
    }
    return orders;
}

}  // namespace

std::optional<std::string> CLxRegistry::ExportConfiguration(platform::Hive hive) {
    std::vector<std::string> keys = {std::string(platform::kProductKey)};
    for (std::string_view driver : kDriverNames) {
        std::vector<std::string> cards;
        GetDriverList(driver, cards);
        for (const std::string& card : cards) keys.push_back(ParametersKey(driver, card));
    }
    return platform::ExportSettings(hive, keys);
}

platform::Error CLxRegistry::ImportConfiguration(std::string_view text) {
    // This has to come before the import, which can replace the keys that hold the orders.
    const auto orders = LastOrders();
    const platform::Error error = platform::ImportSettings(platform::Hive::Machine, ConfigurationRule, text);
    // Without the right to write for the machine, the settings go to the user's hive. The orders
    // came from the machine's keys, so they are not written there.
    if (error == platform::kErrorAccessDenied)
        return platform::ImportSettings(platform::Hive::User, ConfigurationRule, text);
    if (error) return error;
    // The orders go over what the backup brought for the same signs; the first refusal ends this
    // and is returned.
    for (const auto& [sign, values] : orders)
        if (const platform::Error refused = platform::WriteSettings(platform::Hive::Machine, sign, values))
            return refused;
    return 0;
}

bool CLxRegistry::GetDriverList(std::string_view driver, std::vector<std::string>& devices) {
    return EnumerateKeys(kDrivers + std::string(driver), devices, driver);
}

bool CLxRegistry::GetDriverConfig(std::string_view device, DriverSettings& settings) {
    const std::string_view driver = DriverOf(device);
    if (driver.empty()) return false;
    ValueReader values(platform::Hive::Machine, ParametersKey(driver, device));
    if (driver == kSepra) {
        uint32_t address = 0;
        values.Number("MemoryAddress", address);
        // The memory address alone tells the board: 0xC9000 is in the second row, so the board is
        // 2. An address that is not in the table leaves settings.board as it was.
        const auto board = std::ranges::find(kSepraBoards, address, [](const auto& of) { return of.memory; });
        if (board != std::end(kSepraBoards)) settings.board = static_cast<int32_t>(board - kSepraBoards) + 1;
    } else {
        // Slots are stored from 0 but boards count from 1; SetDriverConfig takes the 1 off again.
        values.Number("SlotNumber", settings.board, [](uint32_t slot) { return slot + 1; });
        values.Number("DmaBufferSize", settings.dmaBufferSize);
    }
    return values.IsComplete();
}

bool CLxRegistry::SetDriverConfig(std::string_view device, const DriverSettings& settings) {
    const std::string_view driver = DriverOf(device);
    if (driver.empty()) return false;
    ValueWriter values;
    if (driver == kSepra) {
        const bool isBoard = settings.board >= 1 && settings.board <= static_cast<int32_t>(std::size(kSepraBoards));
        // A number outside 1 to 8 gets the addresses of the first row.
        const auto& board = kSepraBoards[isBoard ? settings.board - 1 : 0];
        values.Number("MemoryAddress", board.memory);
        values.Number("PortAddress", board.port);
    } else {
        values.Number("SlotNumber", settings.board - 1);
        values.Number("DmaBufferSize", settings.dmaBufferSize);
    }
    return !platform::WriteSettings(platform::Hive::Machine, ParametersKey(driver, device), values.Settings());
}

bool CLxRegistry::DeleteDriver(std::string_view device) {
    const std::string_view driver = DriverOf(device);
    // The driver is checked first, because with an empty one the deletion would work directly
    // below the Services key.
    return !driver.empty() && DeleteRegistryKey(platform::Hive::Machine, kDrivers + std::string(driver), device);
}
