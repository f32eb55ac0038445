// The bytes of sequence files, put together by hand from their layout: what tests compare with and read.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "common/bulb_layout.h"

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

// A sequence by whatever program, with some unknown part in its frames. Their pictures are stored by these methods.
inline std::string Foreign(const std::vector<std::pair<int, std::string>>& pictures, const SignSize& sign = {7, 16}) {
    std::string frames;
    for (const auto& [method, picture] : pictures)
        frames += List("grp ", Chunk("more", "?") + Chunk("grph", Zeros(48) + Number(method, 4) + Zeros(28)) +
                                   Chunk("bulb", picture));
    const std::string start = Number(sign.rows, 2) + Number(sign.columns, 2) + Number(sign.color, 4);
    return Chunk("RIFF", "seqx" + Chunk("lxhd", Zeros(520) + Number(pictures.size() + 3, 4) + Zeros(500)) +
                             Chunk("sos ", Zeros(16) + start + Zeros(24)) + frames + Chunk("end ", Zeros(32)));
}
