/*
 * Builds bitmaps in memory, matches colours to pixel values, and converts to and from
 * device-independent bitmap blocks. In memory the top row comes first and the header has a
 * negative height; ToDib writes the rows from the bottom with a positive one, and FromDib accepts
 * both orders. FromDib checks header, colour table and length against the block before it builds a
 * Bitmap, whose constructor has the last word on size and depth.
 */
#include "platform/picture/bitmap.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <span>

#include "platform/base/bytes.h"

namespace platform {
namespace {

constexpr size_t kHeaderSize = 40;
constexpr uint32_t kBitFields = 3;  // a compression value: masks follow the header

bool IsDepth(int bits) {
    return bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24;
}

// Rounds up to whole groups of 32 bits: 5 pixels of 24 bits are 120 bits and take 16 bytes.
size_t RowBytes(int width, int bits) {
    return (static_cast<size_t>(width) * static_cast<size_t>(bits) + 31) / 32 * 4;
}

// The squared distance, at most 3 * 255 * 255, which fits an int; the order of distances is the
// same without the root.
int Distance(Color a, Color b) {
    int blue = a.blue - b.blue, green = a.green - b.green, red = a.red - b.red;
    return blue * blue + green * green + red * red;
}

uint32_t ColorCount(int bits) {
    return bits <= 8 ? 1u << bits : 0;
}

}  // namespace

Bitmap::Bitmap(int width, int height, int bits) {
    // Returning here leaves all members at their defaults, which is what an empty bitmap is.
    if (width < 1 || height < 1 || width > kMaxPictureSide || height > kMaxPictureSide || !IsDepth(bits)) return;
    m_width = width;
    m_height = height;
    m_stride = static_cast<ptrdiff_t>(RowBytes(width, bits));
    m_data.resize(static_cast<size_t>(m_stride) * static_cast<size_t>(height));
    m_info.width = width;
    m_info.height = -height;
    m_info.bits = static_cast<uint16_t>(bits);
    uint32_t colors = ColorCount(bits);
    for (uint32_t i = 0; i < colors; ++i) {
        // Spreads the greys evenly from 0 to 255: steps of 17 with 4 bits, just black and white
        // with 1.
        auto level = static_cast<uint8_t>(i * 255 / (colors - 1));
        m_info.colors[i] = {level, level, level};
    }
}

// The lowest int32_t has no positive counterpart, so it becomes height 0 and gives an empty
// bitmap. The greys set by the other constructor are then replaced by the header's colours.
Bitmap::Bitmap(const DibInfo& info)
    : Bitmap(info.width, info.height == std::numeric_limits<int32_t>::min() ? 0 : std::abs(info.height), info.bits) {
    std::copy(std::begin(info.colors), std::end(info.colors), m_info.colors);
    m_info.colorsUsed = info.colorsUsed;
    m_info.colorsImportant = info.colorsImportant;
}

uint32_t Bitmap::PixelFor(Color color) const {
    if (Bits() > 8) return PixelOf(color, Bits());
    uint32_t best = 0;
    int nearest = std::numeric_limits<int>::max();
    // Stops at an exact match. Of colours equally near, the one with the lowest index wins.
    for (uint32_t i = 0; i < ColorCount(Bits()) && nearest; ++i) {
        const int distance = Distance(color, m_info.colors[i]);
        if (distance < nearest) {
            nearest = distance;
            best = i;
        }
    }
    return best;
}

Color Bitmap::ColorAt(int x, int y) const {
    const uint32_t pixel = GetPixel(*this, x, y);
    return Bits() > 8 ? ColorOf(pixel, Bits()) : m_info.colors[pixel];
}

std::string ToDib(const Bitmap& bitmap) {
    if (bitmap.IsEmpty()) return {};
    DibInfo info = bitmap.Info();
    info.height = bitmap.Height();
    info.imageSize = static_cast<uint32_t>(bitmap.Size());
    // The full table for the depth, whatever the header said before, since that many colours are
    // copied below: 256 with 8 bits, none with 16 or 24.
    info.colorsUsed = info.colorsImportant = ColorCount(bitmap.Bits());

    // The colours follow the 40 bytes of the header without a gap, so one copy takes both.
    std::string block(reinterpret_cast<const char*>(&info), kHeaderSize + info.colorsUsed * sizeof(Color));
    block.reserve(block.size() + bitmap.Size());
    ConstPixels pixels = bitmap;
    for (int y = pixels.height; y-- > 0;) {
        block.append(reinterpret_cast<const char*>(pixels.Row(y)), static_cast<size_t>(pixels.stride));
    }
    return block;
}

std::optional<Bitmap> FromDib(std::string_view block) {
    DibInfo info;
    if (block.size() < kHeaderSize) return {};
    std::memcpy(static_cast<void*>(&info), block.data(), kHeaderSize);
    // A longer header is allowed, but it must lie within the block, as the reader is later set to
    // its end.
    if (info.size < kHeaderSize || info.size > block.size()) return {};

    ByteReader reader(block.substr(kHeaderSize));
    if (info.compression == kBitFields) {
        // Only the masks that uncompressed pictures have anyway. Longer headers hold them, the short one is followed.
        auto red = reader.Read<uint32_t>(), green = reader.Read<uint32_t>(), blue = reader.Read<uint32_t>();
        bool plain = info.bits == 16 ? red == 0x7C00 && green == 0x3E0 && blue == 0x1F
                                     : red == 0xFF0000 && green == 0xFF00 && blue == 0xFF;
        if (!plain) return {};
    } else if (info.compression != 0) {
        return {};
    }
    // Longer headers may contain the masks just read, so reading resumes at their stated end.
    // After the short one the reader already stands behind any masks.
    if (info.size > kHeaderSize) reader = ByteReader(block.substr(info.size));

    // A count of 0 means all colours of the depth. More than 256 would not fit the table, so this
    // is checked before any is read.
    uint32_t colors = info.colorsUsed ? info.colorsUsed : ColorCount(info.bits);
    if (colors > 256 || reader.Left() < colors * sizeof(Color)) return {};
    for (Color& color : std::span(info.colors, colors)) color = reader.Read<Color>();

    // Keeps the stored depth, which sets the row length in the block, while the bitmap gets 24
    // bits for 32.
    int bits = info.bits;
    if (bits == 32) info.bits = 24;
    if (info.width < 1 || info.height == std::numeric_limits<int32_t>::min() || !IsDepth(info.bits)) return {};
    size_t stride = RowBytes(info.width, bits), rows = static_cast<size_t>(std::abs(info.height));
    // Dividing what is left avoids a product that could overflow, and a height of 0 is refused
    // before it becomes the divisor. The block must hold all rows before memory is taken for them.
    if (!rows || reader.Left() / rows < stride) return {};

    Bitmap bitmap(info);
    if (bitmap.IsEmpty()) return {};
    // With a positive height the first stored row is the bottom one, so the view is turned and the
    // loop can fill it in stored order.
    Pixels pixels = info.height > 0 ? Pixels(bitmap).UpsideDown() : Pixels(bitmap);
    for (int y = 0; y < pixels.height; ++y) {
        std::string_view row = reader.Bytes(stride);
        uint8_t* to = pixels.Row(y);
        if (bits != 32) {
            std::memcpy(to, row.data(), row.size());
        } else {
            // The fourth byte of each stored pixel is dropped.
            for (int x = 0; x < pixels.width; ++x) std::memcpy(to + x * 3, row.data() + x * 4, 3);
        }
    }
    return bitmap;
}

}  // namespace platform
