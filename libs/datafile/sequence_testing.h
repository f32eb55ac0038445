// The bytes of sequence files, put together by hand from their layout: what tests compare with and read.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

inline std::string Number(uint64_t value, size_t bytes) {
    std::string text;
    for (size_t i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * i));
    return text;
}

inline std::string Zeros(size_t count) {
    return std::string(count, '\0');
}

// The text with zeros up to `size` bytes.
inline std::string Padded(std::string_view text, size_t size) {
    return std::string(text) + Zeros(size - text.size());
}

inline std::string Chunk(const char* kind, const std::string& data) {
    return kind + Number(data.size(), 4) + data + Zeros(data.size() % 2);
}

inline std::string List(const char* kind, const std::string& chunks) {
    return Chunk("LIST", kind + chunks);
}

// As a stored file has it: with a zero, and another one where the size would be odd.
inline std::string TextChunk(const char* kind, std::string_view text) {
    return Chunk(kind, Padded(text, (text.size() + 2) / 2 * 2));
}

inline std::string Repeat(const std::string& text, int count) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
}
