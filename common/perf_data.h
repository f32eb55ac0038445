// The counters of the signs in memory that processes share: the sign service counts, programs that watch it read.
//
//     0     u32  slots ever claimed
//     4     u32  offset of the first of them, 0 for none
//     8     u32  offset of the next to claim, 0 when none is left
//     12    32 slots of 180 bytes
//
// Whoever follows or changes the chains of slots holds the lock of that name; counters change without it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <string_view>
#include <vector>

inline constexpr char kPerfDataName[] = "LXSS_PERF_DATA";
inline constexpr char kPerfLockName[] = "LXSS_PERF_DATA_MUTEX";
inline constexpr int kPerfLockPatience = 1000;  // milliseconds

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

    std::u16string_view Name() const { return {name, static_cast<size_t>(std::find(name, std::end(name), 0) - name)}; }
};
static_assert(sizeof(PerfSlot) == 180 && offsetof(PerfSlot, reserved) == 132);

struct PerfData {
    static constexpr uint32_t kSlots = 32;

    uint32_t used;
    uint32_t firstUsed;
    uint32_t firstFree;
    PerfSlot slots[kSlots];

    static constexpr uint32_t OffsetOf(uint32_t slot) { return 12 + slot * sizeof(PerfSlot); }

    // For whoever comes first: the memory is all zeros then.
    void ChainSlots() {
        if (used != 0 || firstFree != 0) return;
        for (uint32_t i = 0; i < kSlots; ++i) slots[i].next = i + 1 < kSlots ? OffsetOf(i + 1) : 0;
        firstFree = OffsetOf(0);
    }

    // Null for what is no offset of a slot: other programs write here, too.
    PerfSlot* At(uint32_t offset) {
        const uint32_t slot = (offset - OffsetOf(0)) / sizeof(PerfSlot);
        return slot < kSlots && OffsetOf(slot) == offset ? &slots[slot] : nullptr;
    }

    std::vector<PerfSlot*> UsedSlots() {
        std::vector<PerfSlot*> found;
        PerfSlot* slot = At(firstUsed);
        for (uint32_t left = std::min(used, kSlots); left > 0 && slot; --left, slot = At(slot->next))
            found.push_back(slot);
        return found;
    }
};
static_assert(sizeof(PerfData) == 5772);
