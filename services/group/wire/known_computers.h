// Which addresses are those of one computer. One with several network cards sends on each of them; who shares more than
// one network with it hears it from several addresses. With a key, it proves each of them. Else it is known by the same
// bytes: computers that were installed alike may say the same, too, so that counts only between different networks, and
// where messages are numbered at random.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/link/datagram.h"
#include "platform/time/lock.h"

namespace groupservice {

class KnownComputers {
public:
    // Of this computer, which is known by the first address.
    void SetOwn(std::vector<uint32_t> addresses, std::vector<platform::NetworkCard> cards);

    // Who sent a datagram: the address by which that computer was known first. Nothing for what has come already, by
    // another way. `now` is a moment of the counter.
    enum Numbers { AtRandom, InOrder };
    std::optional<uint32_t> SenderOf(std::string_view datagram, uint32_t from, int64_t now, Numbers numbers);

    void AreOne(uint32_t known, uint32_t address);  // as is proven

    // Others know this computer by the address that they call, and take what comes from another one in the same network
    // for somebody else's.
    void SetCalled(uint32_t caller, uint32_t own);
    uint32_t CalledBy(uint32_t caller) const;  // 0 when it has not called

    bool IsOwn(uint32_t address) const;
    uint32_t ComputerAt(uint32_t address) const;
    std::vector<uint32_t> AddressesOf(uint32_t computer) const;
    uint32_t LatestAddressOf(uint32_t computer) const;  // that was proven; former ones may be nobody's now

private:
    struct Heard {
        size_t hash;
        uint32_t from;
        int64_t when;
    };

    bool AreInOneNetwork(uint32_t one, uint32_t other) const;

    mutable platform::Lock m_lock;
    std::vector<uint32_t> m_own;
    std::vector<platform::NetworkCard> m_cards;
    std::deque<Heard> m_heard;
    std::map<std::pair<uint32_t, uint32_t>, int64_t> m_alike;  // two addresses that sent the same, and when
    std::map<uint32_t, uint32_t> m_computers;                  // by the further addresses of each
    std::map<uint32_t, uint32_t> m_latest;                     // address of each
    std::map<uint32_t, uint32_t> m_called;                     // own addresses, by those of the callers
};

}  // namespace groupservice
