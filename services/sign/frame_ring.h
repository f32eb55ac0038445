// The frames of a sign on their way from the loader to the frame generator: chunks of sequence files, one after
// another, in a ring of memory. A sequence that fits in it as a whole is loaded once and goes round.
//
// One thread puts, one takes; each operation is whole in itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/time/event.h"
#include "platform/time/lock.h"

struct PerfSlot;

class FrameRing {
public:
    // Sets `filled` when a chunk comes into the empty ring, and keeps the count in `counters`, if there are any.
    FrameRing(platform::Event& filled, PerfSlot* const& counters) : m_filled(filled), m_counters(counters) {}

    void SetSize(size_t bytes);  // also empties it
    void Reset();                // empty, and not fully loaded

    bool HasRingRoom(size_t size) const;
    bool PutRingFrame(std::span<const std::byte> chunk);  // head included; false when there is no room

    // From now on chunks are not used up, but come again from the first on.
    void SetFullyLoaded();
    bool IsFullyLoaded() const;
    bool HasWrapped() const;  // something has been overwritten since the last Reset

    // The chunk `n` places after the next one; empty when there is none. It stays where it is until it was taken.
    std::span<const std::byte> PeekRingFrame(int n = 0) const;
    bool GetRingFrame();  // takes the next one

    uint32_t Count() const;  // of the chunks not yet taken

private:
    platform::Event& m_filled;
    PerfSlot* const& m_counters;

    mutable platform::Lock m_lock;
    std::vector<std::byte> m_memory;
    size_t m_write = 0;
    size_t m_read = 0;
    size_t m_end = 0;  // of the data before the writer went back to the start
    uint32_t m_count = 0;
    bool m_hasWrapped = false;
    bool m_isFullyLoaded = false;
};
