// Writes chunks one after another into bounded memory. Once one does not fit it only goes on counting, so that a first
// pass without memory tells how much room a copy takes.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

class ChunkWriter {
public:
    explicit ChunkWriter(std::span<std::byte> memory) : m_memory(memory) {}

    size_t Size() const { return m_size; }  // of everything, whether or not it fitted
    std::byte* End() const { return m_size <= m_memory.size() ? m_memory.data() + m_size : nullptr; }

    // A chunk whose data the caller writes. Empty when it does not fit.
    std::span<std::byte> Open(uint32_t kind, size_t size);

    // A chunk that begins with `content`, cut to `size`, and goes on with zeros.
    std::span<std::byte> Put(uint32_t kind, std::span<const std::byte> content, size_t size);

    // A chunk that begins with a record, which is zero where `content` ends early. Null when it does not fit.
    template <class Record>
    Record* PutRecord(uint32_t kind, std::span<const std::byte> content) {
        return reinterpret_cast<Record*>(Put(kind, content, std::max(content.size(), sizeof(Record))).data());
    }

    // A "LIST" chunk with the chunks that `writeContent` puts into it.
    template <class Content>
    void List(uint32_t kind, Content writeContent) {
        size_t start = BeginList(kind);
        writeContent();
        EndList(start);
    }

private:
    size_t BeginList(uint32_t kind);
    void EndList(size_t start);
    std::span<std::byte> Take(size_t size);

    std::span<std::byte> m_memory;
    size_t m_size = 0;
};

// Copies what fits and fills the rest with zeros.
void CopyAndClear(std::span<const std::byte> from, std::span<std::byte> to);

constexpr size_t RoundUpToEven(size_t size) {
    return size + (size & 1);
}
