/*
 * Reads position, font, outline, colour and size out of a field's record and brings them into the
 * ranges that drawing uses. Places in the record count from 1, here from 0. AreaOfText and
 * LookOfText need the same text and font, since the justified text moves within the width of the
 * whole text.
 */
#include "libs/playback/field_place.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {

constexpr uint32_t kMaxOutline = 4;

enum Justification : uint32_t { kAsItComes = 0, kLeft, kCentred, kRight };

// 0 and 1 both give 0, so an unset place means the first; 3 gives 2.
int FromZero(uint16_t value) {
    return std::max<int>(value, 1) - 1;
}

}  // namespace

platform::Rect FieldPlace::Covered() const {
    return {area.x - outline, area.y - outline, area.width + 2 * outline, area.height + 2 * outline};
}

platform::Point PositionOf(const tag_LX_DATA_FLD& record) {
    return {FromZero(record.column), FromZero(record.row)};
}

size_t FontOf(const tag_LX_DATA_FLD& record) {
    // Numbers beyond the frame's fonts fall back to the first.
    return record.font <= kDataFonts ? static_cast<size_t>(FromZero(record.font)) : 0;
}

int OutlineOf(const tag_LX_DATA_FLD& record) {
    return static_cast<int>(std::min(uint32_t{record.overlay}, kMaxOutline));
}

platform::Rect AreaOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text) {
    const platform::Point at = PositionOf(record);
    return {at.x, at.y, font.Width(text), font.Metrics().height - font.Metrics().internalLeading};
}

TextLook LookOfText(const tag_LX_DATA_FLD& record, const platform::Font& font, std::string_view text) {
    TextLook look{text, PositionOf(record).x, record.textColor, (record.flags & 1) != 0};
    const uint32_t justification = record.kind == kInputText ? record.justification : kAsItComes;
    // Text that is not an input, has an unknown justification, or is already at the left stays
    // untrimmed.
    if (justification < kLeft || justification > kRight || (justification == kLeft && !text.starts_with(' ')))
        return look;
    look.text = platform::Trim(text);
    const int width = font.Width(text), trimmed = font.Width(look.text);
    // With a width of 40 and 21 after trimming, centred text moves by 20 - 10 = 10 and
    // right-aligned text by 19.
    if (justification == kCentred) look.x += width / 2 - trimmed / 2;
    if (justification == kRight) look.x += width - trimmed;
    return look;
}

std::optional<FieldPictureSize> PictureSizeOf(const tag_LX_DATA_FLD& record) {
    const auto& picture = record.picture;
    if (!(picture.flags & 1)) return {};
    return FieldPictureSize{picture.width, picture.height, (picture.flags & 2) != 0};
}
