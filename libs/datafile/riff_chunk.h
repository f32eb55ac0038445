// Chunks, of which sequence files are made: four characters that name the kind, the size of the data (32 bits), the
// data, and a zero byte when that size is odd. The data of "RIFF" and "LIST" chunks begins with four more characters,
// which are their kind, and goes on with chunks.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/four_cc.h"

class ChunkWriter;

inline constexpr size_t kChunkHeadSize = 8;

// The chunks in some memory, one after another. Ends before the first that does not fit.
class ChunkWalk {
public:
    explicit ChunkWalk(std::span<std::byte> memory) : m_memory(memory) {}

    bool AtChunk() const;
    void Next();
    std::span<std::byte> Memory() const { return m_memory; }  // from this chunk on

    // Of the chunk here.
    uint32_t Kind() const;
    std::span<std::byte> Chunk() const;  // head and data

private:
    std::span<std::byte> m_memory;
};

// A view of one chunk in a mapped file or in a caller's buffer; it owns no bytes and never looks outside the chunk.
class CLxRiffChunk {
public:
    CLxRiffChunk() = default;  // for a chunk of any kind
    virtual ~CLxRiffChunk() = default;

    // Views the chunk at the start of `memory` and gives the address after it. Null, and nothing is viewed, when the
    // chunk is of another kind, lacks a part or does not fit. Setters refuse on a chunk that is not writeable.
    std::byte* AttachToFile(std::span<std::byte> memory, bool writeable = true);
    bool IsAttached() const { return !m_chunk.empty(); }

    uint32_t Type() const;
    std::byte* StartOfChunkPtr() const { return m_chunk.data(); }
    std::byte* Data() const { return Content().data(); }
    std::span<std::byte> Content() const;  // the data, without the kind of a "RIFF" or "LIST" chunk
    uint32_t GetSize() const;              // with it

    // Memory from the first sub-chunk of that kind on, for AttachToFile. Empty when there is none.
    std::span<std::byte> FindSubChunk(uint32_t kind) const;

    // Copies the chunk and gives the address after the copy, or null when it does not fit.
    // sizeMode: above 0 with all the room that an editor needs, below 0 as small as the content, 0 as it is.
    // compression: 1 expands pictures, -10 and -30 compress them at that level, 0 leaves them as they are.
    std::byte* CopyEx(std::span<std::byte> destination, int sizeMode, int compression) const;

    size_t BytesRequired(int sizeMode, int compression) const;  // for the copy

    // What CopyEx does. An object that views nothing writes an empty chunk of its kind when sizeMode is above 0.
    virtual void Write(ChunkWriter& out, int sizeMode, int compression) const;

protected:
    // For chunks of one kind whose data begins with a record of that size.
    explicit CLxRiffChunk(uint32_t kind, size_t recordSize = 0) : m_kind(kind), m_recordSize(recordSize) {}

    // Looks for what the chunk must hold; false refuses it.
    virtual bool AttachParts() { return true; }

    // Write for chunks that end with a zero, after `used` bytes of at most `most`.
    void WriteUsed(ChunkWriter& out, int sizeMode, size_t used, size_t most) const;

    uint32_t Kind() const { return m_kind; }
    bool IsWriteable() const { return m_writeable; }

private:
    std::span<std::byte> m_chunk;  // head and data
    uint32_t m_kind = 0;           // 0 is any
    size_t m_recordSize = 0;
    bool m_writeable = false;
};

// A chunk that is one record.
template <uint32_t kind, class Record>
class RecordChunk : public CLxRiffChunk {
public:
    RecordChunk() : CLxRiffChunk(kind, sizeof(Record)) {}

    Record* Get() const { return reinterpret_cast<Record*>(Data()); }
};

// Sub-chunks of one kind that follow each other in a list, such as the commands of a frame.
class ChunkRow {
public:
    ChunkRow() = default;
    ChunkRow(const CLxRiffChunk& list, uint32_t kind, int most);

    int Count() const { return m_count; }
    std::span<std::byte> At(int index) const;  // memory from that chunk on, for AttachToFile; empty when there is none

    // Calls use(index, At(index)) for the first `count` chunks, whether or not there are so many.
    template <class Use>
    void ForFirst(int count, Use use) const {
        ChunkWalk walk(m_memory);
        for (int i = 0; i < count; ++i) {
            use(i, i < m_count ? walk.Memory() : std::span<std::byte>());
            if (i < m_count) walk.Next();
        }
    }

    // Takes an existing chunk to the place of another; those between move up or down.
    void Move(int from, int to) const;

private:
    std::span<std::byte> From(int index) const;  // also from the end of the last

    std::span<std::byte> m_memory;  // from the first on
    int m_count = 0;
};
