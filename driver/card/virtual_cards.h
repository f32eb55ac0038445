// The cards that the settings name, without the hardware, and the driver that makes devices of them.
#pragma once

#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "driver/card/card_driver.h"
#include "driver/card/sign_view.h"
#include "driver/card/virtual_card.h"

// The program that they need, as a file in the service's program folder ("C256P1a.mav" for signs that name none).
inline constexpr std::string_view kVirtualCardProgram =
    ":0F00000053686F77732070696374757265732E20\n"
    ":00000001FF\n";
// The same for signs whose sections stand side by side.
inline constexpr std::string_view kAbreastCardProgram =
    ":1400000053686F777320706172747320616272656173742E5E\n"
    ":00000001FF\n";

// What has happened to the lamps of a sign, for those who try out how it is told and made up for: the card has them
// from its next start on. Nothing but tests and the demonstration says so.
void SetWeakLamps(int card, std::span<const WeakLamps> weak);

// Other programs see their signs through a SignView.
class VirtualCards {
public:
    VirtualCards();

    // By the name of the device; null when the settings have none of it.
    VirtualCard* Find(std::string_view device) const;

private:
    std::vector<std::unique_ptr<SignView>> m_views;
    std::map<int, std::unique_ptr<VirtualCard>> m_cards;  // by number
    CardDriver m_driver;
};
