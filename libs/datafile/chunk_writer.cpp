/*
 * Lays out RIFF chunks and lists in a given block of memory. Take hands out each piece and goes on
 * counting when the memory is too small, so later pieces fail as well. BeginList gives the
 * position of its head, which EndList needs to fill in the size once the contents are written.
 */
#include "libs/datafile/chunk_writer.h"

#include <algorithm>
#include <cstring>

#include "libs/datafile/riff_chunk.h"
#include "platform/base/bytes.h"

void CopyAndClear(std::span<const std::byte> from, std::span<std::byte> to) {
    const size_t size = std::min(from.size(), to.size());
    // An empty span may have a null pointer, which memcpy must not get even for no bytes.
    if (size > 0) std::memcpy(to.data(), from.data(), size);
    if (size < to.size()) std::memset(to.data() + size, 0, to.size() - size);
}

std::span<std::byte> ChunkWriter::Take(size_t size) {
    size_t start = m_size;
    m_size += size;
    return m_size <= m_memory.size() ? m_memory.subspan(start, size) : std::span<std::byte>();
}

std::span<std::byte> ChunkWriter::Open(uint32_t kind, size_t size) {
    std::span<std::byte> chunk = Take(kChunkHeadSize + RoundUpToEven(size));
    if (chunk.empty()) return {};
    platform::Store32(chunk.data(), kind);
    // The size is stored without the padding: 5 bytes of data take up 6, but the head says 5.
    platform::Store32(chunk.data() + 4, static_cast<uint32_t>(size));
    if (size & 1) chunk.back() = {};
    return chunk.subspan(kChunkHeadSize, size);
}

std::span<std::byte> ChunkWriter::Put(uint32_t kind, std::span<const std::byte> content, size_t size) {
    std::span<std::byte> data = Open(kind, size);
    CopyAndClear(content, data);
    return data;
}

size_t ChunkWriter::BeginList(uint32_t kind) {
    size_t start = m_size;
    std::span<std::byte> data = Open(FourCC("LIST"), 4);
    if (!data.empty()) platform::Store32(data.data(), kind);
    return start;
}

void ChunkWriter::EndList(size_t start) {
    // Replaces the 4 that BeginList stored, which covered only the kind.
    if (End()) platform::Store32(m_memory.data() + start + 4, static_cast<uint32_t>(m_size - start - kChunkHeadSize));
}
