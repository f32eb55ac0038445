// What a sequence is, and what people may change about it without playing or editing it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/sign_types.h"

struct CLxCmnSeqFileProperties {
    std::string path;
    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;
    int frameCount = 0;
    bool isPreviewOnly = false;
    bool isReadOnly = false;

    int thumbnailFrame = 1;  // that stands for it in lists
    tag_LX_COMPRESS_TYPE compression = LX_COMPRESS_OFF;
    std::string keywords;
    std::string comments;

    void FormatKeyWords();  // "red,green" becomes "red; green; ", if there is room for it

    bool operator==(const CLxCmnSeqFileProperties&) const = default;
};

std::optional<CLxCmnSeqFileProperties> ReadProperties(const std::string& path);

// What people may change. Why it failed; empty when it did not.
std::string SaveProperties(const CLxCmnSeqFileProperties& properties);

// The raw picture of a frame, from 1; empty for a frame without one.
std::vector<std::byte> ReadPicture(const CLxCmnSeqFileProperties& properties, int frame);
