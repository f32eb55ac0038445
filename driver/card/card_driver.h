// The driver of the controller cards: makes a device of each card that the settings name.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "driver/card/card_device.h"
#include "driver/card/register_window.h"

inline constexpr int kMaxCards = 8;
std::string CardDeviceName(int card);    // "\\.\Mavec_0" to "\\.\Mavec_7"
std::string CardSettingsPath(int card);  // of the machine

// Nothing for a card that the settings don't name.
std::optional<CardSettings> OrvidGetRegistry(int card);
std::map<int, CardSettings> ConfiguredCards();  // all that they name, by number; some may be left out

class CardDriver {
public:
    // `cards` are those in the computer, in any order: the settings ask for one by the number that it reports. Every
    // device has been closed when the driver goes.
    explicit CardDriver(std::span<RegisterWindow* const> cards);

private:
    std::vector<std::unique_ptr<CardDevice>> m_devices;
};
