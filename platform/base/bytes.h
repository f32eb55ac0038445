// Little-endian numbers at any address, and bounded readers and writers for the records of files and calls.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

static_assert(std::endian::native == std::endian::little, "records are read and written as they lie in memory");

template <class T>
T Load(const void* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}
template <class T>
void Store(void* to, T value) {
    std::memcpy(to, &value, sizeof value);
}

inline uint16_t Load16(const void* from) {
    return Load<uint16_t>(from);
}
inline uint32_t Load32(const void* from) {
    return Load<uint32_t>(from);
}
inline uint64_t Load64(const void* from) {
    return Load<uint64_t>(from);
}
inline void Store16(void* to, uint16_t value) {
    Store(to, value);
}
inline void Store32(void* to, uint32_t value) {
    Store(to, value);
}
inline void Store64(void* to, uint64_t value) {
    Store(to, value);
}

// Reads records one after another. The first read past the end fails, and so does every one after it; failed reads
// give zeros and empty texts, so a caller may read a whole record and test Ok() once.
class ByteReader {
public:
    ByteReader(const void* data, size_t size) : m_at(static_cast<const std::byte*>(data)), m_left(size) {}
    explicit ByteReader(std::string_view data) : ByteReader(data.data(), data.size()) {}
    explicit ByteReader(std::span<const std::byte> data) : ByteReader(data.data(), data.size()) {}

    bool Ok() const { return m_ok; }
    size_t Left() const { return m_left; }

    template <class T>
    T Read() {
        const std::byte* from = Take(sizeof(T));
        return from ? Load<T>(from) : T{};
    }
    std::string_view Bytes(size_t count) {
        const std::byte* from = Take(count);
        return from ? std::string_view(reinterpret_cast<const char*>(from), count) : std::string_view();
    }
    bool Skip(size_t count) { return Take(count) != nullptr; }

private:
    const std::byte* Take(size_t count) {
        if (!m_ok || count > m_left) {
            m_ok = false;
            return nullptr;
        }
        const std::byte* from = m_at;
        m_at += count;
        m_left -= count;
        return from;
    }

    const std::byte* m_at;
    size_t m_left;
    bool m_ok = true;
};

// Collects a record in memory.
class ByteWriter {
public:
    template <class T>
    void Write(T value) {
        static_assert(std::is_trivially_copyable_v<T>);
        m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void Bytes(std::string_view bytes) { m_bytes.append(bytes); }
    const std::string& Data() const { return m_bytes; }
    std::string Take() { return std::move(m_bytes); }

private:
    std::string m_bytes;
};

}  // namespace platform
