/*
 * Writes and reads the archive's lengths, counts and object tags. Neither side stores the indexes
 * of new classes and objects: both count them in m_next, so they must step it at the same moments
 * or later tags name the wrong class. What the reader can't accept goes to Fail, which skips past
 * the end and so leaves the byte reader failed for all later calls.
 */
#include "platform/store/archive.h"

#include <algorithm>

namespace platform {
namespace {

constexpr uint16_t kNone = 0;
constexpr uint16_t kNewClass = 0xFFFF;
constexpr uint16_t kClass = 0x8000;
constexpr uint16_t kLarge = 0x7FFF;  // the index follows in 32 bits
constexpr uint32_t kLargeClass = 0x80000000;

constexpr uint8_t kMore = 0xFF;  // a longer length follows
constexpr uint16_t kMoreText = 0xFFFE;
constexpr uint16_t kLongText = 0xFFFF;
constexpr uint16_t kMoreItems = 0xFFFF;

}  // namespace

void ArchiveWriter::Text(std::string_view text) {
    auto length = static_cast<uint32_t>(text.size());
    // FF is written in the head of the else-if, and so for both longer forms. The middle one ends
    // at FFFD, because FFFE marks another kind of text.
    if (length < kMore) {
        Number(static_cast<uint8_t>(length));
    } else if (Number(kMore); length < kMoreText) {
        Number(static_cast<uint16_t>(length));
    } else {
        Number(kLongText);
        Number(length);
    }
    m_bytes.Bytes(text);
}

void ArchiveWriter::Count(uint32_t count) {
    // FFFF is the mark itself, so a count of 65535 must take the long form too.
    Number(static_cast<uint16_t>(std::min<uint32_t>(count, kMoreItems)));
    if (count >= kMoreItems) Number(count);
}

void ArchiveWriter::BeginObject(std::string_view className, uint16_t schema) {
    auto known = std::find_if(m_classes.begin(), m_classes.end(), [&](auto& c) { return c.first == className; });
    if (known == m_classes.end()) {
        Number(kNewClass);
        Number(schema);
        Number(static_cast<uint16_t>(className.size()));
        m_bytes.Bytes(className);
        // The class takes its index before its first object does: the first class gets 1, its
        // object 2. The schema is written only here.
        m_classes.emplace_back(className, m_next++);
    } else if (known->second < kLarge) {
        // At most 7FFE gets here: 8000|7FFF would be the mark of a new class.
        Number(static_cast<uint16_t>(kClass | known->second));
    } else {
        Number(kLarge);
        Number(kLargeClass | known->second);
    }
    ++m_next;
}

std::string ArchiveReader::Text() {
    uint32_t length = Number<uint8_t>();
    if (length == kMore) {
        length = Number<uint16_t>();
        if (length == kMoreText) Fail();  // marks a text of 16-bit characters
        if (length == kLongText) length = Number<uint32_t>();
    }
    return std::string(m_bytes.Bytes(length));
}

uint32_t ArchiveReader::Count(size_t bytesPerItem) {
    uint32_t count = Number<uint16_t>();
    if (count == kMoreItems) count = Number<uint32_t>();
    // Multiplied in 64 bits, or 80000001 items of 2 bytes would wrap round to 2 and pass. With 0
    // bytes an item, any count passes.
    if (count * uint64_t{bytesPerItem} > Left()) Fail();
    return Ok() ? count : 0;
}

std::string_view ArchiveReader::BeginObject(std::initializer_list<std::string_view> allowed) {
    uint16_t tag = Number<uint16_t>();
    // A failed read gives 0 too, so only Ok() tells a missing object from broken data.
    if (tag == kNone) return {};
    auto found = std::find(allowed.begin(), allowed.end(), ClassOf(tag));
    ++m_next;
    // Gives the caller's own text, not one in m_classes, where texts can move as the list grows.
    if (found != allowed.end() && Ok()) return *found;
    Fail();
    return {};
}

std::string_view ArchiveReader::ClassOf(uint16_t tag) {
    if (tag == kNewClass) {
        Number<uint16_t>();  // schema
        std::string_view name = m_bytes.Bytes(Number<uint16_t>());
        for (auto& known : m_classes)
            if (known.second == name) return {};  // has its name already
        return m_classes.emplace_back(m_next++, name).second;
    }
    uint32_t index = tag & ~kClass;
    bool isClass = tag & kClass;
    if (tag == kLarge) {
        index = Number<uint32_t>();
        isClass = index & kLargeClass;
        index &= ~kLargeClass;
    }
    // Only classes are listed, so an object's index is not found even with the class bit set.
    for (auto& known : m_classes)
        if (isClass && known.first == index) return known.second;
    return {};
}

}  // namespace platform
