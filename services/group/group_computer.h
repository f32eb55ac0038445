// What all channels of a computer's group service share.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "libs/datafile/configuration.h"
#include "platform/time/thread.h"
#include "services/group/connected_groups.h"
#include "services/group/ended_groups.h"
#include "services/group/files/incoming_files.h"
#include "services/group/files/offered_files.h"
#include "services/group/group_log.h"
#include "services/group/grouping_database.h"
#include "services/group/local_signs.h"
#include "services/group/told_signs.h"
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
    GroupingDatabase database = {};
    ConnectedGroups connected = {};
    EndedGroups ended{network};
    std::atomic<uint16_t> transferCount = 0;  // files that were sent

    // Messages to groups. It begins anywhere, so that nobody takes them for those before a restart.
    std::atomic<uint16_t> messageCount = static_cast<uint16_t>(platform::Ticks());
    platform::Event groupsNeedCare{platform::Event::Auto};  // see group_care.h

    // Of all groups, since signs may belong to several
    ToldSigns told{network, messageCount};  // by this computer
    OfferedFiles offered = {};
    IncomingFiles files = {};
    LocalSigns signs{setClock, files};  // its own, with what any computer told them

    // What is configured, where it makes sense.
    void ReadSettings();

    // What outlasts a restart stands in files of the folder from now on. `tell` learns why one can't be read or
    // written.
    void KeepIn(std::string_view folder, const KeptFile::Tell& tell = {});
    void Save();
};

}  // namespace groupservice
