#include "driver/card/card_driver.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/store/settings.h"

std::string CardDeviceName(int card) {
    return platform::Format("\\\\.\\Mavec_%d", card);
}

std::string CardSettingsPath(int card) {
    return platform::Format("SYSTEM\\CurrentControlSet\\Services\\Mavec\\Mavec_%d\\Parameters", card);
}

std::optional<CardSettings> OrvidGetRegistry(int card) {
    const auto key = platform::SettingsKey::Open(platform::Hive::Machine, CardSettingsPath(card));
    if (!key) return std::nullopt;
    CardSettings settings;
    settings.slotNumber = key->GetNumber("SlotNumber").value_or(settings.slotNumber);
    if (const uint32_t size = key->GetNumber("DmaBufferSize").value_or(0))
        settings.dmaBufferSize = std::clamp(size, 0x2000u, kMostFrameBytes);
    if (const auto offset = key->GetNumber("MaxDimmingOffset"))
        settings.maxDimmingOffset = static_cast<uint8_t>(std::min(*offset, 64u));
    return settings;
}

std::map<int, CardSettings> ConfiguredCards() {
    std::map<int, CardSettings> cards;
    for (int number = 0; number < kMaxCards; ++number)
        if (const auto settings = OrvidGetRegistry(number)) cards.emplace(number, *settings);
    return cards;
}

CardDriver::CardDriver(std::span<RegisterWindow* const> cards) {
    std::vector<RegisterWindow*> free(cards.begin(), cards.end());
    for (const auto& [number, settings] : ConfiguredCards()) {
        const uint32_t slot = settings.slotNumber;
        const auto card =
            std::ranges::find_if(free, [slot](RegisterWindow* window) { return OrvidCheckCardId(*window) == slot; });
        if (card == free.end()) continue;
        m_devices.push_back(std::make_unique<CardDevice>(CardDeviceName(number), **card, settings));
        free.erase(card);
    }
}
