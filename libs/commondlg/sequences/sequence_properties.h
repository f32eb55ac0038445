// What people see and change of a sequence file as a whole.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/sequence_file.h"

inline constexpr size_t kLongestFileText = 255;  // keywords and notes

struct CLxCmnSeqFileProperties {
    int rows = 0;
    int columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;
    int32_t compression = LX_COMPRESS_OFF;  // tag_LX_COMPRESS_TYPE, or what an older file has
    bool isPreviewOnly = false;
    int frameCount = 0;
    int thumbnailFrame = 1;
    std::string keywords = {};
    std::string comments = {};
    std::string path = {};

    // "goal, home" becomes "goal; home; ", unless that is too long for a file.
    void FormatKeyWords();

    friend bool operator==(const CLxCmnSeqFileProperties&, const CLxCmnSeqFileProperties&) = default;
};

// The words of a text in which people part them as they like.
std::vector<std::string_view> KeyWords(std::string_view text);

// Nothing for a file without a start record.
std::optional<CLxCmnSeqFileProperties> GetSeqFileInfo(CLxSequenceFile& file, std::string_view path);

// Both take over what a person may change, and give the reason when that fails, else an empty text: an open file, which
// is still to be stored, and the file at the path.
std::string SetSeqFileInfo(CLxSequenceFile& file, const CLxCmnSeqFileProperties& properties);
std::string SaveSeqFileInfo(const CLxCmnSeqFileProperties& properties);
