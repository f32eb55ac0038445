// Running counters of each sign in memory that processes share, for the programs that watch the service.
//
//     0     u32  slots ever claimed
//     4     u32  offset of the first of them, 0 for none
//     8     u32  offset of the next to claim, 0 when none is left
//     12    32 slots of 180 bytes
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/time/named.h"

struct PerfSlot {
    uint32_t next;      // offset of the next slot, 0 at the end
    char16_t name[64];  // of the sign, with a closing zero
    uint32_t reserved;
    uint32_t framesLoaded;
    uint32_t framesWritten;
    uint32_t framesBuffered;  // now
    uint32_t framesStarved;
    uint32_t fieldsFormatted;
    uint32_t effectFrames;
    uint32_t framesLate;
    uint32_t lateTime;  // in milliseconds
    uint32_t windowFrames;
    uint32_t writesBuffered;  // now
    uint32_t reserved2;
};
static_assert(sizeof(PerfSlot) == 180);

class PerfCounters {
public:
    static constexpr const char* kBlockName = "LXSS_PERF_DATA";
    static constexpr const char* kLockName = "LXSS_PERF_DATA_MUTEX";
    static constexpr size_t kBlockSize = 5772;

    // The slot of that sign, the same one after a restart while anybody watches. Null when all are taken.
    PerfSlot* Claim(std::string_view sign);

private:
    platform::SharedBlock m_block;
};
