// What is sent to everybody comes by each network card that this machine has in the sender's network, as where both its
// cable and its wireless one are in use. This tells such copies from what a sender repeats.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string_view>
#include <vector>

#include "platform/link/datagram.h"

namespace platform {

class CardCopies {
public:
    // To be asked once about each datagram that comes.
    bool IsCopy(std::string_view data, const DatagramAddress& from, int card);

private:
    struct Arrival {
        size_t content;  // its hash
        DatagramAddress from;
        std::vector<int> cards;  // that have brought it
        int64_t time;
    };
    std::deque<Arrival> m_arrivals;
};

}  // namespace platform
