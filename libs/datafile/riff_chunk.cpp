/*
 * Walks, views and copies chunks in memory that belongs to somebody else. ChunkWalk tests the head
 * with AtChunk before its other methods may read it; CLxRiffChunk attaches to what the walk finds,
 * and ChunkRow counts and reorders neighbours of one kind. Copying and measuring both go through
 * the virtual Write, so one piece of code decides the size.
 */
#include "libs/datafile/riff_chunk.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"
#include "platform/base/bytes.h"

namespace {

bool HoldsChunks(const std::byte* chunk) {
    uint32_t id = platform::Load32(chunk);
    return id == FourCC("RIFF") || id == FourCC("LIST");
}

}  // namespace

bool ChunkWalk::AtChunk() const {
    if (m_memory.size() < kChunkHeadSize) return false;
    size_t size = platform::Load32(m_memory.data() + 4);
    // The head is taken off the memory, not added to the size, so a huge size cannot overflow. A
    // list needs 4 bytes of data because Kind reads them.
    return size <= m_memory.size() - kChunkHeadSize && (size >= 4 || !HoldsChunks(m_memory.data()));
}

void ChunkWalk::Next() {
    // The pad byte may be missing at the end of the memory: a chunk of 11 bytes in 11 would step
    // to 12, so the step is cut to 11.
    m_memory = m_memory.subspan(std::min(m_memory.size(), RoundUpToEven(Chunk().size())));
}

uint32_t ChunkWalk::Kind() const {
    return platform::Load32(m_memory.data() + (HoldsChunks(m_memory.data()) ? kChunkHeadSize : 0));
}

std::span<std::byte> ChunkWalk::Chunk() const {
    return m_memory.first(kChunkHeadSize + platform::Load32(m_memory.data() + 4));
}

std::byte* CLxRiffChunk::AttachToFile(std::span<std::byte> memory, bool writeable) {
    m_chunk = {};
    ChunkWalk walk(memory);
    if (!walk.AtChunk() || (m_kind && walk.Kind() != m_kind)) return nullptr;

    // Set before the checks, since Content and AttachParts look at m_chunk; a refusal clears it
    // again.
    m_chunk = walk.Chunk();
    m_writeable = writeable;
    if (Content().size() < m_recordSize || !AttachParts()) {
        m_chunk = {};
        return nullptr;
    }
    walk.Next();
    return walk.Memory().data();
}

uint32_t CLxRiffChunk::Type() const {
    return IsAttached() ? ChunkWalk(m_chunk).Kind() : m_kind;
}

std::span<std::byte> CLxRiffChunk::Content() const {
    if (!IsAttached()) return {};
    return m_chunk.subspan(kChunkHeadSize + (HoldsChunks(m_chunk.data()) ? 4 : 0));
}

uint32_t CLxRiffChunk::GetSize() const {
    return IsAttached() ? static_cast<uint32_t>(m_chunk.size() - kChunkHeadSize) : 0;
}

std::span<std::byte> CLxRiffChunk::FindSubChunk(uint32_t kind) const {
    if (!IsAttached() || !HoldsChunks(m_chunk.data())) return {};
    for (ChunkWalk walk(Content()); walk.AtChunk(); walk.Next()) {
        if (walk.Kind() == kind) return walk.Memory();
    }
    return {};
}

std::byte* CLxRiffChunk::CopyEx(std::span<std::byte> destination, int sizeMode, int compression) const {
    ChunkWriter out(destination);
    Write(out, sizeMode, compression);
    return out.End();
}

size_t CLxRiffChunk::BytesRequired(int sizeMode, int compression) const {
    ChunkWriter counter({});
    Write(counter, sizeMode, compression);
    return counter.Size();
}

void CLxRiffChunk::Write(ChunkWriter& out, int sizeMode, int /*compression*/) const {
    if (IsAttached()) {
        uint32_t id = platform::Load32(m_chunk.data());
        out.Put(id, m_chunk.subspan(kChunkHeadSize), GetSize());
    } else if (sizeMode > 0) {
        out.Put(m_kind, {}, m_recordSize);
    }
}

void CLxRiffChunk::WriteUsed(ChunkWriter& out, int sizeMode, size_t used, size_t most) const {
    // The qualified call passes by an override, which could lead back here.
    if (sizeMode == 0) return CLxRiffChunk::Write(out, 0, 0);
    // One more for the closing zero: with sizeMode below 0, 4 used bytes give 5, or 6 when the
    // object views a chunk.
    const size_t size = (sizeMode > 0 ? most : used) + 1;
    out.Put(m_kind, Content().first(std::min(Content().size(), used)), IsAttached() ? RoundUpToEven(size) : size);
}

ChunkRow::ChunkRow(const CLxRiffChunk& list, uint32_t kind, int most) : m_memory(list.FindSubChunk(kind)) {
    for (ChunkWalk walk(m_memory); m_count < most && walk.AtChunk() && walk.Kind() == kind; walk.Next()) ++m_count;
}

std::span<std::byte> ChunkRow::At(int index) const {
    return index >= 0 && index < m_count ? From(index) : std::span<std::byte>();
}

std::span<std::byte> ChunkRow::From(int index) const {
    ChunkWalk walk(m_memory);
    for (int i = 0; i < index; ++i) walk.Next();
    return walk.Memory();
}

void ChunkRow::Move(int from, int to) const {
    // Of A B C D, Move(3, 1) gives A D B C and Move(1, 3) gives A C D B. The bytes themselves
    // move, so views of these chunks must be attached again.
    auto start = [this](int index) { return From(index).data(); };
    if (from > to) {
        std::rotate(start(to), start(from), start(from + 1));
    } else {
        std::rotate(start(from), start(from + 1), start(to + 1));
    }
}
