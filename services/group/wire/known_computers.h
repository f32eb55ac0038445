// Which addresses are those of one computer. One with several network cards sends on each of them; who shares more than
// one network with it hears it from several addresses, with the same bytes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/time/lock.h"

namespace groupservice {

class KnownComputers {
public:
    void SetOwn(std::vector<uint32_t> addresses);  // of this computer, which is known by the first one

    // Who sent a datagram: the address by which that computer was known first. Nothing for what has come already, by
    // another way. `now` is a moment of the counter.
    std::optional<uint32_t> SenderOf(std::string_view datagram, uint32_t from, int64_t now);

    uint32_t ComputerAt(uint32_t address) const;
    std::vector<uint32_t> AddressesOf(uint32_t computer) const;

private:
    struct Heard {
        size_t hash;
        uint32_t from;
        int64_t when;
    };

    mutable platform::Lock m_lock;
    std::vector<uint32_t> m_own;
    std::deque<Heard> m_heard;
    std::map<std::pair<uint32_t, uint32_t>, int64_t> m_alike;  // two addresses that sent the same, and when
    std::map<uint32_t, uint32_t> m_computers;                  // by the further addresses of each
};

}  // namespace groupservice
