// What writes picture files.
#include <algorithm>
#include <cstdio>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/picture/magick.h"
#include "platform/picture/own_formats.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/picture/reduce_colors.h"
#include "platform/picture/transform.h"

namespace platform {
namespace {

using magick::Complaint;
using magick::Owned;
using namespace std::string_view_literals;

// The depths that each format has, and the library's name where that writes it.
struct Format {
    // In ascending order, as NearestBits takes the first that is enough and falls back on the
    // last.
    std::vector<int> bits;
    // Null for formats that WritePicture gives to a writer of their own; only its default case
    // reads this.
    const char* kind = nullptr;
};
const Format& FormatOf(PictureFormat format) {
    // Indexed by the value of PictureFormat, so the rows must stay in the order of its
    // enumerators, and a new format needs a row here.
    static const Format kFormats[] = {{{1, 4, 8, 16, 24, 32}},
                                      {{1, 4, 8, 24}, "PNG"},
                                      {{8, 24}, "JPEG"},
                                      {{1, 4, 8, 24}, "PCX"},
                                      {{1, 4, 8, 24}, "PICT"},
                                      {{1}},
                                      {{1, 8, 24}},
                                      {{8}},
                                      {{24, 32}},
                                      {{1, 4, 8}}};
    return kFormats[static_cast<size_t>(format)];
}

// The smallest depth of the format that holds as much, or else its largest.
int NearestBits(const Format& format, int wanted) {
    // From {8, 24}, a wanted 16 gives 24; from {1, 4, 8}, a wanted 24 finds nothing and gives 8.
    const auto enough = std::ranges::find_if(format.bits, [=](int bits) { return bits >= wanted; });
    return enough == format.bits.end() ? format.bits.back() : *enough;
}

// The order of the table counts too: a picture with white first is not taken for one. The depth is
// tested first, so the two colours are read only where there is a table of two.
bool IsBlackAndWhite(const Bitmap& bitmap) {
    return bitmap.Bits() == 1 && bitmap.Info().colors[0] == kBlack && bitmap.Info().colors[1] == kWhite;
}

// Those of one bit are black and white.
Bitmap WithBits(const Bitmap& bitmap, int bits) {
    // One bit with other colours goes on to the reduction below, which puts it into the fixed
    // palette.
    if (bits == bitmap.Bits() && (bits > 1 || IsBlackAndWhite(bitmap))) return bitmap;
    // 32 becomes 24 here; WriteDibFile adds the fourth byte afterwards.
    if (bits >= 16) return ToDepth(bitmap, std::min(bits, 24));
    std::vector<Color> colors = ColorsFor(bitmap, bits, bits == 1 ? Palette::Fixed : Palette::Optimized);
    // Three colours at 4 bits, for example, are followed by thirteen copies of the first.
    colors.resize(size_t{1} << bits, colors[0]);  // however few there are, or the picture would get fewer bits
    return ReduceColors(bitmap, colors, Dither::None);
}

// Puts the 14 bytes of a file header before the DIB. With spare bytes, the bitmap must have 24
// bits, since three bytes are copied for each pixel.
std::string WriteDibFile(const Bitmap& bitmap, bool withSpareBytes) {
    std::string dib = ToDib(bitmap);
    if (dib.empty()) return {};
    // Whatever comes before the pixels, a colour table included. Widening leaves it as it is, so
    // it also serves for the offset in the file header.
    size_t headerSize = dib.size() - bitmap.Size();
    if (withSpareBytes) {
        std::string wide = dib.substr(0, headerSize);
        const size_t width = static_cast<size_t>(bitmap.Width()),
                     rowBytes = bitmap.Size() / static_cast<size_t>(bitmap.Height());
        // Steps by whole rows but copies only the pixels, which drops the filling: at a width of
        // 31, a row of 96 bytes holds 93 of pixels and becomes 124, a multiple of 4 without any
        // filling.
        for (size_t row = headerSize; row < dib.size(); row += rowBytes)
            for (size_t x = 0; x < width; ++x) wide.append(dib, row + x * 3, 3).push_back('\0');
        // The header was copied from the picture of 24 bits, so its depth (at 14) and the size of
        // its pixels (at 20) have to follow.
        Store16(&wide[14], 32);
        Store32(&wide[20], static_cast<uint32_t>(wide.size() - headerSize));
        dib = std::move(wide);
    }
    ByteWriter file;
    file.Bytes("BM");
    file.Write(static_cast<uint32_t>(14 + dib.size()));
    file.Write(uint32_t{0});
    file.Write(static_cast<uint32_t>(14 + headerSize));  // where the pixels begin
    file.Bytes(dib);
    return file.Take();
}

std::string WriteByLibrary(const Bitmap& bitmap, const char* kind, int quality) {
    // Declared first, so that it outlasts the image, the info and the blob, which are destroyed
    // before it.
    const magick::Session session;
    const Owned<Image> image = magick::ToImage(bitmap);
    if (!image) return {};
    const Owned<ImageInfo> info = magick::InfoFor(kind);
    info->quality = static_cast<unsigned long>(std::clamp(quality, 1, 100));
    std::snprintf(image->magick, sizeof image->magick, "%s", kind);
    if (bitmap.Bits() == 1) SetImageType(image.get(), BilevelType);
    // Depths with a colour table keep it as a palette, except in JPEG, which has none and gets
    // greys. 24 bits need no type.
    if (bitmap.Bits() == 4 || bitmap.Bits() == 8)
        SetImageType(image.get(), kind == "JPEG"sv ? GrayscaleType : PaletteType);
    Complaint complaint;
    size_t size = 0;
    // The library allocates the blob, so its own function has to free it once the bytes are
    // copied. Null, when encoding fails, becomes an empty text.
    const std::unique_ptr<void, decltype(&MagickFree)> blob(ImageToBlob(info.get(), image.get(), &size, complaint),
                                                            MagickFree);
    return blob ? std::string(static_cast<const char*>(blob.get()), size) : std::string();
}

}  // namespace

// Settles the depth first, from what the caller asks for or the picture has and what the format
// allows, then converts the picture and hands it to the format's writer. An empty picture gives an
// empty text.
std::string WritePicture(const Bitmap& bitmap, PictureFormat format, const PictureOutput& output) {
    if (bitmap.IsEmpty()) return {};
    const Format& possible = FormatOf(format);
    // One bit in other colours counts as 4, because WithBits would turn it black and white. A red
    // and blue picture thus gets 4 bits, or 8 in a format with {1, 8, 24}, unless the caller asks
    // for a depth.
    const int own = format == PictureFormat::Jpeg                    ? 24  // which has greys, but no colour tables
                    : bitmap.Bits() == 1 && !IsBlackAndWhite(bitmap) ? 4
                                                                     : bitmap.Bits();
    const int bits = NearestBits(possible, output.bits ? output.bits : own);
    switch (format) {
        case PictureFormat::Bmp:
            // Few programs read 16 bits, so only who asks for them gets them.
            return WriteDibFile(WithBits(bitmap, bits == 16 && !output.bits ? 24 : bits), bits == 32);
        case PictureFormat::MacPaint:
            return WriteMacPaint(bitmap);
        case PictureFormat::Photoshop:
            return WritePhotoshop(WithBits(bitmap, bits));
        case PictureFormat::PostScript:
            return WritePostScript(ToGrey(bitmap));
        // The picture goes in as it is; the depth only decides about the alpha. The caller's own
        // comes first, then for 32 bits one that is 255 everywhere, else none.
        case PictureFormat::Targa: {
            Bitmap opaque(bitmap.Width(), bitmap.Height(), 8);
            Fill(opaque, {0, 0, opaque.Width(), opaque.Height()}, 255);
            return WriteTarga(bitmap, output.alpha ? output.alpha : bits == 32 ? &opaque : nullptr);
        }
        case PictureFormat::WordPerfect:
            return WriteWordPerfect(WithBits(bitmap, bits));
        default:
            // JPEG gets 8 bits only when the caller asks for 8 or fewer. ToGrey then makes real
            // greys, where WithBits would choose a palette.
            return WriteByLibrary(format == PictureFormat::Jpeg && bits == 8 ? ToGrey(bitmap) : WithBits(bitmap, bits),
                                  possible.kind, output.quality);
    }
}

}  // namespace platform
