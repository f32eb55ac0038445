// The cards that the settings name, without the hardware, and the driver that makes devices of them.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "driver/card/card_driver.h"
#include "driver/card/virtual_card.h"

class VirtualCards {
public:
    VirtualCards();

    // By the name of the device; null when the settings have none of it.
    VirtualCard* Find(std::string_view device) const;

private:
    std::vector<std::unique_ptr<VirtualCard>> m_cards;
    CardDriver m_driver;
};
