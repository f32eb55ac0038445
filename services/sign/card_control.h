// Controls of a sign's card, and pauses between them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "driver/card/card_interface.h"
#include "platform/link/device.h"

class CSign;

// Sends a control and waits for its end. 997 when the card still has it after so many milliseconds: it goes on with it.
// What the card gives back goes to `reply`, which is left alone when that is shorter.
platform::Error DriverIoctl(platform::Device card, uint32_t code, std::span<const std::byte> data = {},
                            int milliseconds = 333, std::span<std::byte> reply = {});

// False, and at once, when the sign or the service ends meanwhile.
bool Pause(const CSign& sign, int milliseconds);
