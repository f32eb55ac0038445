// Texts in chunks of their own, and the list of texts that describes a file.
#pragma once

#include <string_view>

#include "libs/datafile/riff_chunk.h"

// A text that ends with a zero, in some chunks after a record. A file that is edited has room for the longest one.
class CLxRiffString : public CLxRiffChunk {
public:
    CLxRiffString(uint32_t kind, int maxLength, size_t recordSize = 0)
        : CLxRiffChunk(kind, recordSize + 1), m_textStart(recordSize), m_maxLength(maxLength) {}

    std::string_view GetPtrToString() const;  // empty when nothing is viewed
    bool SetString(std::string_view text);    // false for a text that is too long

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    std::span<std::byte> Room() const;  // for the text and its zero

    size_t m_textStart;
    size_t m_maxLength;
};

class CLxRiffInfo : public CLxRiffChunk {
public:
    static constexpr uint32_t kComments = FourCC("ICMT");
    static constexpr uint32_t kKeywords = FourCC("IKEY");
    static constexpr uint32_t kSoftware = FourCC("ISFT");
    static constexpr uint32_t kCopyright = FourCC("ICOP");
    static constexpr uint32_t kCreationDate = FourCC("ICRD");  // "2001-05-22"

    CLxRiffInfo() : CLxRiffChunk(FourCC("INFO")) {}

    CLxRiffString Text(uint32_t kind) const;

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;
};
