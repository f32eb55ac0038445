// The frames of a sign on their way from the loader to the frame generator: chunks of sequence files, one after
// another, in a ring of memory. A sequence that fits in it as a whole is loaded once and goes round.
//
// One thread puts, one takes; each operation is whole in itself. Whoever looks at a chunk holds the sign's lock, and so
// does whoever empties the ring: until it is taken or the lock is left, a chunk stays where it is.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "platform/time/event.h"
#include "platform/time/lock.h"

struct PerfSlot;

namespace signservice {

class FrameRing {
public:
    // Sets `filled` when a chunk comes into the empty ring, and keeps the count in `counters`, if there are any.
    FrameRing(platform::Event& filled, PerfSlot* const& counters) : m_filled(filled), m_counters(counters) {}

    // Also empties it; false when there is no memory. The count is shown in that row of the console.
    bool SetSize(size_t bytes, int consoleRow);
    size_t Size() const { return m_size; }
    void ResetRing();  // empty, and not fully loaded

    bool HasRingRoom(size_t size) const;

    // One whole chunk; false when there is no room. After the last one of a sequence that fits into the ring as a
    // whole, chunks are not used up any more, but come again from the first on: the ring is fully loaded.
    bool PutRingFrame(std::span<const std::byte> chunk, bool isLast = false);
    bool IsFullyLoaded() const;

    // The chunk `n` places after the next one; empty when there is none.
    std::span<const std::byte> PeekRingFrame(int n = 0) const;
    bool GetRingFrame();  // takes the next one

    uint32_t Count() const;  // of the chunks not yet taken

private:
    std::span<const std::byte> ChunkFrom(size_t at) const;
    void Append(std::span<const std::byte> chunk);
    void SetCount(uint32_t count);
    void ShowCount() const;

    platform::Event& m_filled;
    PerfSlot* const& m_counters;

    mutable platform::Lock m_lock;
    std::unique_ptr<std::byte[]> m_memory;
    size_t m_size = 0;
    size_t m_write = 0;  // the same as m_read only while the ring is empty
    size_t m_read = 0;
    size_t m_end = 0;  // of the data before the writer went back to the start
    int m_consoleRow = 0;
    uint32_t m_count = 0;
    bool m_hasWrapped = false;  // since the last ResetRing
    bool m_isFullyLoaded = false;
};

}  // namespace signservice
