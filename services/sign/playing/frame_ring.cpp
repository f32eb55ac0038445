/*
 * Keeps chunks of varying length in one block of memory and hands them out in the order they came.
 * No chunk is split: where the rest up to the end is too short, the writer goes back to 0, and
 * m_end marks where the reader has to follow. Until the ring is fully loaded, m_write equal to
 * m_read means empty. Methods that hold m_lock call others that take it again, so it has to be
 * re-entrant.
 */
#include "services/sign/playing/frame_ring.h"

#include <cstring>
#include <new>

#include "libs/datafile/riff_chunk.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "services/sign/perf_counters.h"

namespace signservice {

bool FrameRing::SetSize(size_t bytes, int consoleRow) {
    {
        platform::Guard guard(m_lock);
        m_memory.reset(new (std::nothrow) std::byte[bytes]);  // pages that no sequence reaches take no memory
        // Without memory the size is 0, so HasRingRoom refuses each chunk and nothing is written
        // through the null pointer.
        m_size = m_memory ? bytes : 0;
        m_consoleRow = consoleRow;
    }
    ResetRing();
    return m_memory != nullptr;
}

void FrameRing::ResetRing() {
    {
        platform::Guard guard(m_lock);
        m_write = m_read = m_end = 0;
        m_hasWrapped = m_isFullyLoaded = false;
        SetCount(0);
    }
    ShowCount();
}

// Whatever the writer puts, it leaves a byte free, so that a full ring never looks empty.
bool FrameRing::HasRingRoom(size_t size) const {
    platform::Guard guard(m_lock);
    if (m_write < m_read) return m_write + size < m_read;
    // With a size of 1000, m_write 900 and m_read 200, 150 bytes fit only at the start, and 200
    // bytes fit nowhere.
    return m_write + size < m_size || size < m_read;
}

bool FrameRing::PutRingFrame(std::span<const std::byte> chunk, bool isLast) {
    bool wasEmpty;
    {
        platform::Guard guard(m_lock);
        if (!HasRingRoom(chunk.size())) return false;
        wasEmpty = m_write == m_read;
        Append(chunk);
        // Only if the writer has not gone back since the reset is the first chunk still there;
        // chunks already taken then come again too.
        m_isFullyLoaded = isLast && !m_hasWrapped;
        SetCount(m_count + 1);
        if (m_counters) ++m_counters->framesLoaded;
    }
    ShowCount();
    if (wasEmpty) m_filled.Set();
    return true;
}

// The size in its head is written anew: the chunk may lie in a file that somebody changes meanwhile.
void FrameRing::Append(std::span<const std::byte> chunk) {
    const bool isBehindReader = m_write >= m_read;
    if (isBehindReader && m_write + chunk.size() >= m_size) {
        m_end = m_write;
        m_write = 0;
        m_hasWrapped = true;
    }
    std::memcpy(&m_memory[m_write], chunk.data(), chunk.size());
    platform::Store32(&m_memory[m_write + 4], static_cast<uint32_t>(chunk.size() - kChunkHeadSize));
    m_write += chunk.size();
    // After a return to the start m_write is below m_read, and m_end must keep the old end until
    // the reader gets there.
    if (m_write > m_read) m_end = m_write;
}

bool FrameRing::IsFullyLoaded() const {
    platform::Guard guard(m_lock);
    return m_isFullyLoaded;
}

// The chunk that is read at that position, which may be the end of the data.
std::span<const std::byte> FrameRing::ChunkFrom(size_t at) const {
    // Has to come before the comparison with m_write: in a fully loaded ring the end equals
    // m_write and would pass for empty.
    if (at >= m_end && (m_isFullyLoaded || m_write < m_read)) at = 0;
    if (at == m_write) return {};
    const std::byte* chunk = &m_memory[at];
    return {chunk, kChunkHeadSize + platform::Load32(chunk + 4)};
}

std::span<const std::byte> FrameRing::PeekRingFrame(int n) const {
    platform::Guard guard(m_lock);
    std::span<const std::byte> chunk = ChunkFrom(m_read);
    for (; n > 0 && !chunk.empty(); --n) chunk = ChunkFrom(chunk.data() + chunk.size() - m_memory.get());
    return chunk;
}

bool FrameRing::GetRingFrame() {
    {
        platform::Guard guard(m_lock);
        std::span<const std::byte> chunk = ChunkFrom(m_read);
        if (chunk.empty()) return false;
        m_read = static_cast<size_t>(chunk.data() + chunk.size() - m_memory.get());
        // A fully loaded ring gives up no chunk, so its count stays.
        if (!m_isFullyLoaded) SetCount(m_count - 1);
    }
    ShowCount();
    return true;
}

uint32_t FrameRing::Count() const {
    platform::Guard guard(m_lock);
    return m_count;
}

void FrameRing::SetCount(uint32_t count) {
    m_count = count;
    if (m_counters) m_counters->framesBuffered = count;
}

void FrameRing::ShowCount() const {
    platform::ConsoleStatus(49, m_consoleRow, platform::Format("Cnt=%-4u ", Count()));
}

}  // namespace signservice
