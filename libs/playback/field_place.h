// Where a data field stands on the sign and how it looks, as its record tells.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <optional>
#include <string_view>

#include "common/frame_records.h"
#include "libs/playback/field_picture.h"
#include "platform/picture/font.h"

enum FieldKind : uint32_t { kNoField = 0, kInputText, kTime, kDate, kTemperature, kInputPicture };

inline constexpr size_t kDataFonts = std::size(tag_LX_DATA_HDR{}.fonts);
inline constexpr uint32_t kMaxFieldText = 256;  // what an input has beyond that is not shown

// Where a field stands and how.
struct FieldPlace {
    platform::Rect area;
    int outline = 0;  // 0 on black; else over the picture, with a black outline that wide

    platform::Rect Covered() const;  // with the outline
};

struct TextLook {
    std::string_view text;
    int x = 0;
    platform::Color levels;  // as bulbs of the sign have them
    bool isSmooth = false;   // on signs of packed pixels
};

platform::Point PositionOf(const tag_LX_DATA_FLD& record);  // of the left top corner
size_t FontOf(const tag_LX_DATA_FLD& record);               // its place among the frame's
int OutlineOf(const tag_LX_DATA_FLD& record);

// The room for accents above the characters is cut off.
platform::Rect AreaOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text);
TextLook LookOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text);

std::optional<FieldPictureSize> PictureSizeOf(const tag_LX_DATA_FLD& record);
