// What calls between processes carry. Tables of procedures are written in these kinds, and both sides see the same
// parameters:
//
//     Text                              a text
//     Bytes                             a block of any bytes
//     Long, Short, Char                 a signed number of 32, 16, 8 bits
//     Long&, Short&, Char&, OutText      filled by the service; 0 or empty where it fills in nothing
//     InOut<Long>, …                    sent, and replaced by the service
//     OutBytes&                         a buffer of the caller: its room is sent, what was written into it comes back
//     Texts&                            a list filled by the service
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

// The longest message either way, with all its parameters. A call that needs more fails with 1783.
inline constexpr size_t kLongestMessage = 64u << 20;

// Lent for the time of a call.
class Bytes : public std::string_view {
public:
    Bytes() = default;
    Bytes(std::string_view bytes) : std::string_view(bytes) {}
    Bytes(const std::string& bytes) : std::string_view(bytes) {}
    Bytes(const char* text) : std::string_view(text) {}
    Bytes(const void* data, size_t size) : std::string_view(static_cast<const char*>(data), size) {}
};

// A buffer of fixed room, by default for all that a message can carry: room alone costs nothing. Texts stand in it with
// their closing zero, which needs room, too.
class OutBytes {
public:
    explicit OutBytes(size_t room = kLongestMessage) : m_room(room) {}

    size_t Room() const { return m_room; }
    size_t Size() const { return m_bytes.size(); }
    const char* Data() const { return m_bytes.data(); }
    std::string_view All() const { return m_bytes; }
    std::string_view Text() const { return m_bytes.c_str(); }  // up to the first zero

    // What is there as records: exactly one, or all that are whole.
    template <class T>
    bool GetRecord(T& record) const {
        if (Size() != sizeof record) return false;
        std::memcpy(&record, Data(), sizeof record);
        return true;
    }
    template <class T>
    std::vector<T> GetRecords() const {
        std::vector<T> records(Size() / sizeof(T));
        if (!records.empty()) std::memcpy(records.data(), Data(), records.size() * sizeof(T));
        return records;
    }

    // Each replaces what was there. What does not fit leaves the buffer empty (`SetText`: an empty text) and is
    // "false".
    bool SetBytes(Bytes bytes);
    bool SetText(std::string_view text);

    // One more line of a list, with a line feed between lines and none at the end. Where a line does not fit, the list
    // ends. The room must hold two characters more than the lines: callers of long standing count on where lists end.
    bool AddLine(std::string_view line);

private:
    friend struct Marshal;

    std::string m_bytes;
    size_t m_room;
};

template <class T>
class InOut {
public:
    InOut(T& variable) : m_variable(&variable) {}
    T& operator*() const { return *m_variable; }
    T* operator->() const { return m_variable; }

private:
    T* m_variable;
};

// The short names that tables use, for `using namespace platform::parameters`.
namespace parameters {

using Text = std::string_view;
using OutText = std::string&;
using Long = int32_t;
using Short = int16_t;
using Char = char;
using Texts = std::vector<std::string>;
using platform::Bytes;
using platform::Error;
using platform::InOut;
using platform::OutBytes;

}  // namespace parameters
}  // namespace platform
