/*
 * Prepares what the channels of a computer share: the configured address and port, and the files
 * for what outlasts a restart. KeepIn ties five collections to a file each and Save writes the
 * same five, so another one has to be added to both. The system clock is set here, too.
 */
#include "services/group/group_computer.h"

#include <ctime>

#include "libs/datafile/registry.h"
#include "platform/files/path.h"

namespace groupservice {

bool SetComputerClock(int64_t fileTime) {
    const int64_t sinceEpoch = fileTime - platform::kSecondsTo1970 * platform::kTicksPerSecond;
    // Ticks are 100 ns long: 15,000,000 of them after 1970 become 1 s and 500,000,000 ns.
    const timespec time = {sinceEpoch / platform::kTicksPerSecond, sinceEpoch % platform::kTicksPerSecond * 100};
    return clock_settime(CLOCK_REALTIME, &time) == 0;
}

void GroupComputer::ReadSettings() {
    GroupingSettings settings;
    CLxRegistry::GetGrouping(settings);
    uint32_t host = 0;
    // An address or port that makes no sense leaves the default in place.
    if (platform::ParseHost(settings.multicastAddress, host) && IsMulticast(host)) multicast = host;
    if (settings.controlPort > 0 && settings.controlPort <= UINT16_MAX)
        controlPort = static_cast<uint16_t>(settings.controlPort);
}

void GroupComputer::KeepIn(std::string_view folder, const KeptFile::Tell& tell) {
    connected.KeepIn(platform::Join(folder, "connected.groups"), tell);
    ended.KeepIn(platform::Join(folder, "ended.groups"), tell);
    told.KeepIn(platform::Join(folder, "missed.groups"), tell);
    signs.KeepIn(platform::Join(folder, "obeyed.groups"), tell);
    files.KeepIn(platform::Join(folder, "received.groups"), tell);
}

void GroupComputer::Save() {
    connected.Save();
    ended.Save();
    told.Save();
    signs.Save();
    files.Save();
}

}  // namespace groupservice
