// The signs that a group consists of, on all its computers, and how each did what it was told last. The server of the
// group has it.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/time/lock.h"
#include "services/group/wire/network.h"

namespace groupservice {

inline constexpr uint32_t kNoHost = 0;  // of signs without a valid address, which are always missing

struct GroupSign {
    uint32_t host = 0;
    std::string computer;  // its name
    std::string name;
    std::string address = {};  // of the computer, as the group has it; it may have others, too
};

class Roster {
public:
    explicit Roster(const std::vector<GroupSign>& signs);

    std::set<uint32_t> Hosts() const;
    bool Has(uint32_t host) const;
    std::vector<GroupSign> SignsOf(const std::set<uint32_t>& hosts) const;

    void FindComputers(const GroupNetwork& network);  // some may turn out to be the same one

    void Expect(uint8_t command);  // answers to it, from now on
    uint8_t LastCommand() const;
    void TakeAnswer(uint32_t host, std::string_view sign, uint8_t command, uint32_t status, std::string_view text);
    bool HaveAnswered(const std::set<uint32_t>& hosts) const;  // all of their signs

    struct Failure {
        GroupSign sign;
        uint32_t status = 0;  // of kGroupStatusTexts
        std::string text = {};
    };
    // Those that did not do what they were told last, or are not there.
    std::vector<Failure> Failures(const std::set<uint32_t>& silentHosts) const;

private:
    struct Entry {
        Failure last;
        bool isAwaited = false;
    };

    mutable platform::Lock m_lock;
    std::vector<Entry> m_entries;
    uint8_t m_command = 0;
};

}  // namespace groupservice
