// Controls of a controller card that are waited for.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "driver/card/card_interface.h"
#include "platform/link/device.h"

namespace signservice {

class SignBase;

// The reply is filled from its start, and `count` tells how far. 1460 when the card takes longer; what it has not begun
// by then is not done any more. Not under a lock that anybody else may want.
platform::Error DriverIoctl(platform::Device card, uint32_t code, std::span<const std::byte> data,
                            std::span<std::byte> reply = {}, int milliseconds = 333, size_t* count = nullptr);

int32_t LastReply(const platform::Device& card);  // to whatever it was sent; see kCardGetLastError

// What the sign's frame generator is at with the card, for the console of a service in debug mode.
void TellStep(const SignBase& sign, std::string_view step);

}  // namespace signservice
