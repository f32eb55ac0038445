// Where a data field stands on the sign and how it looks, as its record tells.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <optional>
#include <string_view>

#include "common/frame_records.h"
#include "libs/playback/field_canvas.h"

enum FieldKind : uint32_t { kNoField = 0, kInputText, kTime, kDate, kTemperature, kInputPicture };

inline constexpr size_t kDataFonts = std::size(tag_LX_DATA_HDR{}.fonts);
inline constexpr uint32_t kMaxFieldText = 256;  // what an input has beyond that is not shown

platform::Point PositionOf(const tag_LX_DATA_FLD& record);  // of the left top corner
size_t FontOf(const tag_LX_DATA_FLD& record);               // its place among the frame's
int OutlineOf(const tag_LX_DATA_FLD& record);

// The room for accents above the characters is cut off.
platform::Rect AreaOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text);
TextLook LookOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text);

std::optional<FieldPictureSize> PictureSizeOf(const tag_LX_DATA_FLD& record);
