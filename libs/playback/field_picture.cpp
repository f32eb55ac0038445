/*
 * Turns the name of a picture into a path and the file behind it into bulbs for one place on a
 * sign. LoadFieldPicture limits the area to the room left on the sign, cuts or stretches the
 * picture to it, and converts the result. Failures are not reported apart: they leave the bulbs
 * empty.
 */
#include "libs/playback/field_picture.h"

#include <algorithm>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbconv/mix_colors.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/picture/transform.h"

using platform::Bitmap;

namespace {

// The top left part of a picture that is stretched to a size, which may be far beyond any sign.
Bitmap Stretch(const Bitmap& picture, const FieldPictureSize& size, int width, int height) {
    // Counts the source pixels behind the shown ones, rounded up: 100 pixels stretched to 300, of
    // which 50 are shown, need (100 * 50 + 299) / 300 = 17. The product is taken in 64 bits
    // because the stretched size may be huge. That size must be above 0, which LoadFieldPicture
    // checks through the area.
    const auto behind = [](int pixels, int shown, int all) {
        return static_cast<int>((int64_t{pixels} * shown + all - 1) / all);
    };
    Bitmap part(behind(picture.Width(), width, size.width), behind(picture.Height(), height, size.height),
                picture.Bits());
    Blit(part, {0, 0, part.Width(), part.Height()}, picture, {0, 0}, platform::rop::S);
    return Resize(part, width, height, platform::Scaling::Smooth);
}

std::vector<std::byte> ToBulbs(const Bitmap& picture, tag_LX_SIGN_COLOR color) {
    const auto rows = static_cast<uint32_t>(picture.Height()), columns = static_cast<uint32_t>(picture.Width());
    std::vector<std::byte> bulbs(BulbBytes(rows, columns, color));
    if (ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), rows, columns,
                        color) != 0)
        return {};
    return bulbs;
}

}  // namespace

std::string FieldPicturePath(std::string_view dataPath, std::string_view name) {
    name = platform::Trim(name);
    // A drive letter or a leading double backslash marks a whole path, which is taken as it
    // stands.
    const bool isWhole = (name.size() > 1 && name[1] == ':') || name.starts_with("\\\\");
    // Two dots are refused anywhere in the name, so "a..b" gives an empty path as well.
    if (!isWhole && name.find("..") != std::string_view::npos) return {};
    std::string path = isWhole ? std::string(name) : platform::Join(platform::Join(dataPath, "Bitmaps"), name);
    const std::string_view ending = platform::ExtensionOf(path);
    // An ending counts if it has three characters after its dot: "logo" becomes "logo.bmp" and
    // "logo.v2" becomes "logo.v2.bmp".
    if (ending.size() != 4 && !platform::EqualNoCase(ending, ".jpeg")) path += ".bmp";
    return path;
}

FieldPicture LoadFieldPicture(std::string_view path, platform::Point at, const std::optional<FieldPictureSize>& size,
                              const SignSize& sign) {
    // A position beyond the edge leaves no room instead of a negative one.
    const int roomX = std::max(0, static_cast<int>(sign.columns) - at.x);
    const int roomY = std::max(0, static_cast<int>(sign.rows) - at.y);
    FieldPicture result;
    result.area = {at.x, at.y, 0, 0};
    // A given size sets the area before the file is read, so the field keeps its place when that
    // fails.
    if (size) {
        result.area.width = std::min(size->width, roomX);
        result.area.height = std::min(size->height, roomY);
    }

    std::string file;
    if (path.empty() || platform::ReadWhole(path, file, platform::kMaxPictureBytes)) return result;
    std::optional<Bitmap> picture = platform::ReadPicture(file, KindOf(sign.color) == BulbKind::Mono ? 8 : 24);
    if (!picture) return result;
    if (!size) {
        result.area.width = std::min(picture->Width(), roomX);
        result.area.height = std::min(picture->Height(), roomY);
    }
    if (result.area.width <= 0 || result.area.height <= 0) return result;
    if (size && size->isStretched) picture = Stretch(*picture, *size, result.area.width, result.area.height);

    // At column 5 the inset is 1: the part begins at column 4, is one wider, and the picture is
    // copied to its column 1.
    const platform::Point inset{at.x & 1, at.y & 1};
    Bitmap part(result.area.width + inset.x, result.area.height + inset.y, picture->Bits());
    Blit(part, {inset.x, inset.y, result.area.width, result.area.height}, *picture, {0, 0}, platform::rop::S);
    result.part = {at.x - inset.x, at.y - inset.y, part.Width(), part.Height()};
    result.bulbs = ToBulbs(MixColors(part, sign.color), sign.color);
    return result;
}
