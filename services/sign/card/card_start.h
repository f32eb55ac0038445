// What a controller card needs before it can show a picture: its logic program, then the size and the colour format of
// its sign. Both take seconds, so never under the sign's lock.
#pragma once

#include <functional>
#include <string_view>

#include "platform/link/device.h"

namespace signservice {

class CRavexLink;
class SignBase;

// The card with its program, which lies in `programFolder`. Not open when the sign has none, or the card refuses; the
// event log tells.
platform::Device DownloadController(SignBase& sign, std::string_view programFolder);

// The first ten characters of a device's name tell the make, not the card's number.
bool SharesCard(const SignBase& sign, const SignBase& other);

// Also when an operator asks for it. False when the card refused: it is closed then, and the sign plays on without.
// Where signs share a card, it takes the size once each of them has its program.
bool SendSignSize(SignBase& sign, CRavexLink& videoLink, platform::Device card,
                  const std::function<bool()>& arePartnersReady);

}  // namespace signservice
