// Computers that were away when a group of this one ended, and so may still take part in it. They are reminded until
// they answer, also after a restart; some never come back.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "platform/time/lock.h"
#include "services/group/kept_file.h"
#include "services/group/wire/network.h"

namespace groupservice {

class EndedGroups {
public:
    using Member = std::pair<uint32_t, uint16_t>;  // a computer, and the port of the group

    explicit EndedGroups(const GroupNetwork& network) : m_network(network) {}

    // They stand in the file from now on, whenever it is saved. What the file has already counts.
    void KeepIn(const std::string& path, const KeptFile::Tell& tell = {});
    void Save();

    // They were in a group of that port, or may be in a former one. A restart forgets the latter: others still listen
    // at the ports that they know.
    enum Membership { Was, MayBe };
    void Add(uint16_t port, const std::set<uint32_t>& silent, Membership membership);
    void Remove(uint32_t host, uint16_t port);  // 0 for any one: older services don't tell which they have left
    std::set<Member> All();

private:
    void FindComputers();  // some may turn out to be the same one

    const GroupNetwork& m_network;
    platform::Lock m_lock;
    struct Told {
        int64_t when = 0;  // a moment of the counter
        Membership membership = Was;
    };
    std::map<Member, Told> m_members;
    KeptFile m_file;
};

}  // namespace groupservice
