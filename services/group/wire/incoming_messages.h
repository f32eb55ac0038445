// Puts messages together out of packets that come in any order and more than once. Senders number their messages each
// for itself, from 0 whenever they start.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "services/group/wire/packet.h"

namespace groupservice {

class IncomingMessages {
public:
    // The message that the packet completes. `now` is a moment of the counter.
    std::optional<std::string> Add(const CGsPacket& packet, uint32_t sender, int64_t now);

    void Forget(uint32_t sender);  // it begins anew

private:
    struct Partial {
        uint32_t length = 0;
        std::vector<std::string> fragments;
        std::vector<std::optional<uint16_t>> sums;  // of the fragments that came; they tell repeated ones from new ones
        size_t missing = 0;
        int64_t last = 0;  // when something came

        size_t Size() const;  // bytes of its fragments
    };
    struct Short {
        size_t hash = 0;
        int64_t came = 0;
    };
    struct Shorts {
        std::array<Short, kSequences> last;  // with each sequence number
        std::deque<Short> all;               // that came lately
        uint16_t number = 0;                 // of the last one
        bool areNumbered = false;
    };
    using Key = std::pair<uint32_t, uint16_t>;  // sender and message

    std::optional<std::string> AddFragment(const CGsPacket& packet, uint32_t sender, int64_t now);
    bool IsRepeated(const CGsPacket& packet, uint32_t sender, int64_t now);
    void ForgetOld(int64_t now);

    using Partials = std::map<Key, Partial>;
    Partials::iterator Erase(Partials::iterator at);

    Partials m_partials;
    std::map<uint32_t, Shorts> m_shorts;
    size_t m_held = 0;  // bytes of fragments
};

}  // namespace groupservice
