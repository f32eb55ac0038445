// The running counters of each sign, for the programs that watch the service.
#pragma once

#include <string_view>

#include "common/perf_data.h"
#include "platform/time/named.h"

namespace signservice {

class PerfCounters {
public:
    // The slot of that sign, the same one after a restart while anybody watches. Null when all are taken.
    PerfSlot* Claim(std::string_view sign);

private:
    platform::SharedBlock m_block;
};

}  // namespace signservice
