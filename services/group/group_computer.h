// What all channels of a computer's group service share.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "libs/datafile/configuration.h"
#include "platform/time/thread.h"
#include "services/group/connected_groups.h"
#include "services/group/group_log.h"
#include "services/group/wire/network.h"

namespace groupservice {

// Sets the clock of the whole computer; false without the right to do so.
bool SetComputerClock(int64_t fileTime);

struct GroupComputer {
    GroupNetwork& network;
    uint16_t controlPort = 7000;
    uint32_t multicast = 0xE1060708;                         // what goes to a whole group goes there
    platform::Priority priority = platform::Priority::High;  // of the threads that serve the network
    std::function<bool(int64_t fileTime)> setClock = SetComputerClock;

    GroupLog log = {};
    ConnectedGroups connected = {};
    std::atomic<uint16_t> transferCount = 0;  // files that were sent

    // Messages to groups. It begins anywhere, so that nobody takes them for those before a restart.
    std::atomic<uint16_t> messageCount = static_cast<uint16_t>(platform::Ticks());
    platform::Event groupsNeedCare{platform::Event::Auto};  // see group_care.h

    // What is configured, where it makes sense.
    void ReadSettings();
};

}  // namespace groupservice
