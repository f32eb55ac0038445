// How parameters travel. Templates only note where each parameter lies and of what kind it is; all reading and writing
// of messages is ordinary code in marshal.cpp, so that tables of a hundred procedures compile quickly.
//
//     Text, std::string          u32 length, the bytes, a zero that the length does not count
//     Bytes                      u32 length, the bytes
//     numbers                    their 1, 2 or 4 bytes
//     OutBytes                   there: u32 room; back: as Bytes
//     Texts                      u16 count, then each as a text
#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/link/parameters.h"

namespace platform {

struct Argument {
    enum Kind : uint8_t { InText, InBytes, Number, String, Buffer, Strings };

    Kind kind;
    uint8_t size;  // of a number
    bool goes;     // from the caller to the service
    bool returns;
    void* at;
};

struct Marshal {
    enum Way { There, Back };  // with the request, with the reply

    static void Write(Way way, std::span<const Argument> arguments, std::string& message);
    static bool Read(Way way, std::span<const Argument> arguments, ByteReader& message);  // up to the message's end
};

// Parameter<P> tells for each kind P of a table what the service keeps while it answers (`Kept`), and how to find it.
template <class P>
struct Parameter;

template <>
struct Parameter<std::string_view> {
    using Kept = std::string_view;
    static Argument Of(const Kept& value) { return {Argument::InText, 0, true, false, const_cast<Kept*>(&value)}; }
};
template <>
struct Parameter<Bytes> {
    using Kept = Bytes;
    static Argument Of(const Kept& value) { return {Argument::InBytes, 0, true, false, const_cast<Kept*>(&value)}; }
};
template <std::integral T>
struct Parameter<T> {
    using Kept = T;
    static Argument Of(const T& value) { return {Argument::Number, sizeof(T), true, false, const_cast<T*>(&value)}; }
};
template <std::integral T>
struct Parameter<T&> {
    using Kept = T;
    static Argument Of(T& value) { return {Argument::Number, sizeof(T), false, true, &value}; }
};
template <std::integral T>
struct Parameter<InOut<T>> {
    using Kept = T;
    static Argument Of(InOut<T> value) { return {Argument::Number, sizeof(T), true, true, &*value}; }
};
template <>
struct Parameter<std::string&> {
    using Kept = std::string;
    static Argument Of(Kept& value) { return {Argument::String, 0, false, true, &value}; }
};
template <>
struct Parameter<InOut<std::string>> {
    using Kept = std::string;
    static Argument Of(InOut<std::string> value) { return {Argument::String, 0, true, true, &*value}; }
};
template <>
struct Parameter<OutBytes&> {
    struct Kept : OutBytes {
        Kept() : OutBytes(0) {}
    };
    static Argument Of(OutBytes& value) { return {Argument::Buffer, 0, true, true, &value}; }
};
template <>
struct Parameter<std::vector<std::string>&> {
    using Kept = std::vector<std::string>;
    static Argument Of(Kept& value) { return {Argument::Strings, 0, false, true, &value}; }
};

}  // namespace platform
