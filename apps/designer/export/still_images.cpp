/*
 * Turns frames of a sequence into picture files in two steps: StillImages picks the frames and
 * fixes their file names, then WriteStillImages draws, encodes and writes them one after another.
 * Between the two, a caller may drop entries from the list. Live fields are drawn into a copy of
 * the frame's bulbs, so the sequence stays as it was. Files already written remain when a later
 * one fails or the export is ended.
 */
#include "apps/designer/export/still_images.h"

#include <algorithm>
#include <climits>
#include <optional>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/text_frame.h"
#include "libs/playback/data_fields.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"

namespace designer {

using namespace platform;

namespace {

// Turns the scale round: compression 2 gives quality 100, 128 gives 51 and 255 gives 1. Values
// outside the range are clamped first.
int QualityOf(int compression) {
    constexpr int kLeast = ImageKind::kLeastCompression, kMost = ImageKind::kMostCompression;
    return 100 - (std::clamp(compression, kLeast, kMost) - kLeast) * 99 / (kMost - kLeast);
}

}  // namespace

const std::vector<ImageType>& ImageTypes() {
    using enum PictureFormat;
    // Made once and never changed, so pointers to its entries stay valid. The dialog finds a type
    // by its place in this list.
    static const std::vector<ImageType> kTypes = {
        {"Bitmap Image", "bmp", Bmp, {1, 4, 8, 16, 24, 32}},
        {"JPEG", "jpg", Jpeg, {8, 24}},
        {"Lead Compressed", "cmp", ImageType::kNone, {8, 24}},
        {"Targa", "tga", Targa, {32}},
        {"Device Independent Bitmap", "dib", Bmp, {1, 4, 8, 16, 24, 32}},
        {"Encapsulated Postscript", "eps", PostScript, {8}},
        {"Macintosh", "mac", MacPaint, {1}},
        {"Macintosh Picture", "pct", MacPicture, {1, 4, 8, 24}},
        {"Photoshop", "psd", Photoshop, {1, 8, 24}},
        {"Raster Graphic", "pcx", Pcx, {1, 4, 8, 24}},
        {"Word Perfect Graphics", "wpg", WordPerfect, {1, 4, 8}},
    };
    return kTypes;
}

Bitmap AlphaOf(const Bitmap& picture, const ImageAlpha& alpha) {
    Bitmap levels(picture.Width(), picture.Height(), 8);
    for (int y = 0; y < picture.Height(); ++y) {
        for (int x = 0; x < picture.Width(); ++x) {
            const Color color = picture.ColorAt(x, y);
            // The weights add up to 100, so white gives 255 and pure red 76.
            const int grey = (color.red * 30 + color.green * 59 + color.blue * 11 + 10) / 100;
            // Only exact black counts; a colour of 1, 0, 0 already gets the level of the rest.
            const bool isBlack = color.red == 0 && color.green == 0 && color.blue == 0;
            SetPixel(levels, x, y,
                     static_cast<uint32_t>(alpha.mode == ImageAlpha::Opaque      ? 255
                                           : alpha.mode == ImageAlpha::GrayScale ? grey
                                           : isBlack                             ? 0
                                                                                 : alpha.level));
        }
    }
    return levels;
}

std::vector<StillImage> StillImages(CLxSequenceFile& sequence, int first, int last, std::string_view folder,
                                    std::string_view name, const ImageType& type) {
    std::vector<StillImage> images;
    for (int frame = first; frame <= last && images.size() < kMostImages; ++frame) {
        // Frames without a picture of their own are passed over and use up no number: if frame 3
        // of 2 to 4 is such a one, frames 2 and 4 become 001 and 002.
        if (!dynamic_cast<CLxGphFrame*>(sequence.Frame(frame))) continue;
        const std::string number = Format("%03d.", static_cast<int>(images.size()) + 1);
        images.push_back({frame, std::string(folder) + "\\" + std::string(name) + number + type.extension});
    }
    return images;
}

std::string WriteStillImages(CLxSequenceFile& sequence, const std::vector<StillImage>& images, const ImageKind& kind,
                             StillServiceData& live, const std::function<bool(int frame)>& goesOn) {
    const SLxBulbLayout sign(sequence.Sign());
    std::string dataPath;
    CLxRegistry::GetDataPath(dataPath);
    DataFields fields(live, dataPath, sign, platform::kFolderPatience);

    for (const auto& [frame, path] : images) {
        if (!goesOn(frame)) return {};
        std::vector<std::byte> bulbs = sequence.Picture(frame);
        if (const auto* data = dynamic_cast<const CLxDataFrame*>(sequence.Frame(frame))) {
            fields.Begin(*data);
            fields.DrawFields(bulbs, {}, true);
        }
        const Bitmap picture = ShownBulbs({sign, bulbs.data()});
        const bool isText = dynamic_cast<const CLxTextFrame*>(sequence.Frame(frame));
        const Bitmap alpha = kind.type->HasAlpha() ? AlphaOf(picture, isText ? kind.texts : kind.graphics) : Bitmap();
        std::string bytes = WritePicture(
            picture, kind.type->format,
            {.bits = kind.bits, .quality = QualityOf(kind.compression), .alpha = alpha.IsEmpty() ? nullptr : &alpha});
        // An encoder that gives no bytes is reported as a lack of memory.
        if (bytes.empty()) return path + "\n" + ErrorText(kErrorNotEnoughMemory);
        // The job owns its path and bytes, so it needs nothing from this loop.
        const auto write = [file = path, bytes = std::move(bytes)] { return std::optional(WriteWhole(file, bytes)); };
        const std::optional<Error> error = ReadInTime(path, write, INT_MAX, [&] { return goesOn(frame); });
        // Has to come before the next check, or ending the export during a write would be told as
        // a failure.
        if (!error && !goesOn(frame)) return {};
        // An optional without a value also differs from 0, so a write that gave no answer counts
        // as an error here.
        if (error != 0) return path + "\n" + ErrorText(error.value_or(kErrorNoAnswer));
    }
    return {};
}

}  // namespace designer
