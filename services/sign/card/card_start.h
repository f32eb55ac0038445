// What a controller card needs before it can show a picture: its logic program, then the size and the colour format of
// its sign. Both take seconds, so never under the sign's lock.
#pragma once

#include <functional>
#include <string_view>
#include <utility>

#include "platform/link/device.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace signservice {

class CRavexLink;
class SignBase;

// The card with its program, which lies in `programFolder`. Not open when the sign has none, or the card refuses. That
// is a fault of the sign.
platform::Device DownloadController(SignBase& sign, std::string_view programFolder);

// The first ten characters of a device's name tell the make, not the card's number.
bool SharesCard(const SignBase& sign, const SignBase& other);

// Also when an operator asks for it. False when the card refused: it is closed then. Where signs share a card, it takes
// the size once each of them has its program.
bool SendSignSize(SignBase& sign, CRavexLink& videoLink, platform::Device card,
                  const std::function<bool()>& arePartnersReady);

// Starts a card that is busy, or switched on later: again and again until it succeeds, on a thread beside, since each
// attempt takes seconds and the sign plays on without its card.
class CardStarter {
public:
    // `start` gives the open card, or one that is not open.
    CardStarter(SignBase& sign, std::function<platform::Device()> start) : m_sign(sign), m_start(std::move(start)) {}

    void Begin();
    platform::Event& Succeeded() { return m_succeeded; }
    platform::Device TakeCard();  // then

private:
    SignBase& m_sign;
    const std::function<platform::Device()> m_start;
    platform::Device m_card;
    platform::Event m_succeeded;
    platform::Thread m_thread;  // until the sign ends
};

}  // namespace signservice
