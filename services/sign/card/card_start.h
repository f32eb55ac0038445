// What a controller card needs before it can show a picture: its logic program, then the size and the colour format of
// its sign. Both take seconds, so never under the sign's lock.
#pragma once

#include "platform/link/device.h"

namespace signservice {

class CSign;

// The card with its program. Not open when the sign has none, or the card refuses; the event log tells.
platform::Device DownloadController(CSign& sign);

// Also when an operator asks for it. False when the card refused: it is closed then, and the sign plays on without.
// Signs that share a card wait for each other's IsCardReady first.
bool SendSignSize(CSign& sign, platform::Device card);

}  // namespace signservice
