// The object archive: little-endian numbers, counted texts, and objects whose class is named at its first object.
//
//   text     length byte below 255, else FF and u16 below FFFE, else FF FFFF and u32; then the bytes
//   count    u16 below FFFF, else FFFF and u32
//   object   0000 none · FFFF u16 schema, u16 length, class name: first object of a class · 8000|index: one more of it
//            classes and objects share one running index from 1; indexes above 7FFE travel as 7FFF and u32, with the
//            class bit in bit 31
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/bytes.h"

namespace platform {

class ArchiveWriter {
public:
    template <class T>
    void Number(T value) {
        m_bytes.Write(value);
    }
    void Text(std::string_view text);
    void Count(uint32_t count);
    void BeginObject(std::string_view className, uint16_t schema = 1);  // the object's own data follows

    const std::string& Data() const { return m_bytes.Data(); }

private:
    ByteWriter m_bytes;
    std::vector<std::pair<std::string, uint32_t>> m_classes;
    uint32_t m_next = 1;
};

// Fails for good at the first thing that does not fit; failed reads give zeros and empty texts.
class ArchiveReader {
public:
    explicit ArchiveReader(std::string_view data) : m_bytes(data) {}

    template <class T>
    T Number() {
        return m_bytes.Read<T>();
    }
    std::string Text();
    uint32_t Count(size_t bytesPerItem = 1);  // fails when the items cannot lie in what is left

    // The class of the next object, one of `allowed`; empty for none and on failure. A reference to an object that was
    // read before is a failure: no file of the suite has one.
    std::string_view BeginObject(std::initializer_list<std::string_view> allowed);

    bool Ok() const { return m_bytes.Ok(); }
    size_t Left() const { return m_bytes.Left(); }

private:
    std::string_view ClassOf(uint16_t tag);
    void Fail() { m_bytes.Skip(m_bytes.Left() + 1); }

    ByteReader m_bytes;
    std::vector<std::pair<uint32_t, std::string>> m_classes;
    uint32_t m_next = 1;
};

}  // namespace platform
