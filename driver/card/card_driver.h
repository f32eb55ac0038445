// The driver of the controller cards: makes a device, "\\.\Mavec_0" to "\\.\Mavec_7", of each card that the settings
// name.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "driver/card/card_device.h"
#include "driver/card/register_window.h"

// By the number in the device's name. Cards are numbered without a gap: the first that is missing ends the list.
std::optional<CardSettings> OrvidGetRegistry(int card);

class CardDriver {
public:
    // `cards` are those in the computer, in any order; a card belongs to the settings that ask for the number it
    // reports. By the driver's end every device is closed.
    explicit CardDriver(std::span<RegisterWindow* const> cards);

    size_t Devices() const { return m_devices.size(); }

private:
    std::vector<std::unique_ptr<CardDevice>> m_devices;
};
