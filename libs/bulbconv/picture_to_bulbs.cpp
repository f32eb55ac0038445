/*
 * Turns a DIB into the bulb memory of a sign. ConvertPicture checks both buffers, darkens the
 * bulbs and picks a path: pictures of 1 bit light bulbs fully, pixels already in the packed format
 * of the sign are copied, and others go through ConvertColors in runs. There PictureSource yields
 * the components, a lookup turns them into levels unless the bulbs are RGB, and WritePacked or
 * WriteBulbs stores them. The paths rely on the frame being dark already, since they do not clear
 * the rows below the picture.
 */
#include "libs/bulbconv/picture_to_bulbs.h"

#include <algorithm>
#include <cstring>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbconv/color_lookup.h"
#include "libs/bulbconv/level_run.h"
#include "libs/bulbconv/picture_source.h"
#include "platform/base/bytes.h"
#include "platform/base/trace.h"

namespace {

// A dark frame that a picture is brought to.
struct BulbFrame {
    tag_LX_SIGN_COLOR color;
    uint8_t* bulbs;
    size_t rowBytes;
    // The distance from one plane to the next. Packed signs make no use of it.
    size_t planeBytes;

    uint8_t* Row(uint32_t row) const { return bulbs + row * rowBytes; }
};

// A set bit lights all that a bulb has.
void D2BOneBitPlanes(const PictureSource& picture, const BulbFrame& frame) {
    const uint32_t columns = picture.Columns(), bytes = (columns + 7) / 8;
    for (uint32_t row = 0; row < picture.Rows(); ++row) {
        std::memcpy(frame.Row(row), picture.Row(row), bytes);
        // Clears the bits beyond the picture: for 13 columns 0xFF00 >> 5 ends in 0xF8, which keeps
        // five. For a multiple of 8 the mask would be 0 and wipe a full byte, hence the condition.
        if (columns % 8) frame.Row(row)[bytes - 1] &= static_cast<uint8_t>(0xFF00 >> columns % 8);
    }
    // A full level has all its bits set, so the other planes equal the first.
    for (uint32_t plane = 1; plane < PlanesOf(frame.color); ++plane)
        std::memcpy(frame.bulbs + plane * frame.planeBytes, frame.bulbs, frame.planeBytes);
}
void D2BOneBitPacked(const PictureSource& picture, const BulbFrame& frame) {
    // For packed signs PlanesOf counts the bits of one bulb.
    const size_t bulbBytes = PlanesOf(frame.color) / 8;
    for (uint32_t row = 0; row < picture.Rows(); ++row)
        for (uint32_t column = 0; column < picture.Columns(); ++column)
            if (picture.Row(row)[column / 8] & 0x80 >> column % 8)
                std::memset(frame.Row(row) + column * bulbBytes, 0xFF, bulbBytes);
}

// Pixels that already are what the sign wants.
void CopyPacked(const PictureSource& picture, const BulbFrame& frame) {
    // Goes row by row because padding and direction may differ between the two.
    for (uint32_t row = 0; row < picture.Rows(); ++row)
        std::memcpy(frame.Row(row), picture.Row(row), size_t{picture.Columns()} * picture.Bits() / 8);
}

void WritePacked(const LevelRun& colors, uint32_t count, tag_LX_SIGN_COLOR color, uint8_t* to) {
    if (color == LX_RGB16MB) {
        BestKernels().joinPixels({colors.red, colors.green, colors.blue}, count, to);
        return;
    }
    // Five bits each with red on top, the layout that ReadColors takes apart: white becomes
    // 0x7FFF.
    for (uint32_t i = 0; i < count; ++i)
        platform::Store16(to + i * 2, static_cast<uint16_t>(colors.red[i] >> 3 << 10 | colors.green[i] >> 3 << 5 |
                                                            colors.blue[i] >> 3));
}

// Replaces the colours of a run by the levels of bulbs that have one colour each, by their place in a square of four.
void FindSingleLevels(const ColorLookup& lookup, uint32_t row, uint32_t count, LevelRun& run) {
    // Even rows alternate between red and blue, odd ones between green and white. The parity of i
    // stands for that of the column, so a run has to begin at an even column, and row has to be
    // the true row.
    const auto even = row % 2 ? &SLxBulbValue::green : &SLxBulbValue::red;
    const auto odd = row % 2 ? &SLxBulbValue::white : &SLxBulbValue::blue;
    auto find = [&](uint32_t i) { return lookup[ColorLookup::Index(run.red[i], run.green[i], run.blue[i])]; };
    for (uint32_t i = 0; i + 1 < count; i += 2) {
        // The level takes the place of red[i], which find(i) has read by then. Green and blue keep
        // their old components.
        run.red[i] = find(i).*even;
        run.red[i + 1] = find(i + 1).*odd;
    }
    if (count % 2) run.red[count - 1] = find(count - 1).*even;
}
void FindTriLevels(const ColorLookup& lookup, uint32_t count, LevelRun& run) {
    for (uint32_t i = 0; i < count; ++i) {
        // Fetched once for both, as storing the red level destroys part of the index.
        const SLxBulbValue value = lookup[ColorLookup::Index(run.red[i], run.green[i], run.blue[i])];
        run.red[i] = value.red;
        run.green[i] = value.green;
    }
}

void ConvertColors(const PictureSource& picture, const BulbFrame& frame, const BulbColorAdjustments& adjustments) {
    const BulbKind kind = KindOf(frame.color);
    // RGB signs need no lookup, so the adjustments have no effect on them.
    const auto lookup = kind == BulbKind::RGB ? nullptr : BuildRGB2rgbwLUT(frame.color, adjustments);
    const size_t bulbBits = IsPacked(frame.color) ? PlanesOf(frame.color) : 1;
    RowRuns runs = {picture.Rows(), picture.Columns()};
    // Joined rows are handled as one long row. That takes memory without gaps on both sides and
    // levels that do not depend on the row, which rules out mono and quad signs.
    runs.JoinIf((kind == BulbKind::RGB || kind == BulbKind::Tri) && picture.IsSeamless() &&
                runs.columns * bulbBits == frame.rowBytes * 8);
    LevelRun run;
    runs.ForEach([&](uint32_t row, uint32_t first, uint32_t count) {
        picture.ReadColors(row, first, count, run);
        if (IsPacked(frame.color))
            return WritePacked(run, count, frame.color, frame.Row(row) + first * (PlanesOf(frame.color) / 8));
        if (kind == BulbKind::Tri)
            FindTriLevels(*lookup, count, run);
        else if (lookup)
            FindSingleLevels(*lookup, row, count, run);
        const uint32_t bytes = (count + 7) / 8;
        // Bulbs are written in whole bytes. For 13 of them levels 13 to 15 become 0; otherwise
        // values left in run from before could light bulbs beyond the picture.
        for (uint8_t* levels : {run.red, run.green, run.blue}) std::fill(levels + count, levels + bytes * 8, 0);
        // first / 8 finds the right byte only for runs that begin at a multiple of 8.
        WriteBulbs(run, {frame.color, bytes, frame.planeBytes}, frame.Row(row) + first / 8);
    });
}

int Traceable(size_t size) {
    // Makes a size fit %d: the SIZE_MAX of PictureSource::Size is shown as 2147483647.
    return static_cast<int>(std::min<size_t>(size, INT32_MAX));
}

bool HasColors(uint32_t bits) {
    // The depths that ReadColors handles. 1 bit has its own paths, and 15 becomes 16 beforehand,
    // but for packed signs only.
    return bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32;
}

}  // namespace

BulbConversionResult ConvertPicture(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs,
                                    size_t bulbBytes, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                                    const BulbColorAdjustments& adjustments) {
    const size_t needed = BulbBytesOfSign(rows, columns, color);
    // 0 bytes means a sign without a usable size, such as one that has no rows.
    if (needed == 0 || bulbBytes < needed) {
        platform::Trace("ConvDIB2BulbEnh  Bulb buffer too small, needs to be %d! \n", Traceable(needed));
        return kTooFewBytes;
    }
    const bool packed = IsPacked(color);
    const uint32_t bits = packed && info.bits == 15 ? 16 : info.bits;  // pixels of 15 bits take 16
    const size_t neededPixels = PictureSource::Size(info, bits);
    if (pixelBytes < neededPixels) {
        platform::Trace("ConvDIB2BulbEnh  DIB buffer too small, needs to be %d! \n", Traceable(neededPixels));
        return kTooFewBytes;
    }

    // Done after the checks of size, so that a refused buffer stays untouched. A depth or format
    // refused below leaves the sign dark.
    std::memset(bulbs, 0, needed);
    if (bits != 1 && !(HasColors(bits) && IsKnown(color))) {
        if (packed)
            platform::Trace(color == LX_RGB32KB ? "D2BRGB32KDIB - Error, no support for %d DIB yet!\n"
                                                : "D2BRGB16MDIB - Error, no support for %d DIB yet!\n",
                            static_cast<int>(bits));
        return kFormatUnknown;
    }
    const PictureSource picture(info, bits, pixels, rows, columns);
    const BulbFrame frame = {color, static_cast<uint8_t*>(bulbs),
                             packed ? PackedRowBytes(columns, PlanesOf(color)) : PlaneRowBytes(columns),
                             PlaneBytes(rows, columns)};
    if (bits == 1 && packed)
        D2BOneBitPacked(picture, frame);
    else if (bits == 1)
        D2BOneBitPlanes(picture, frame);
    else if (packed && bits == PlanesOf(color))
        CopyPacked(picture, frame);
    else
        ConvertColors(picture, frame, adjustments);
    return kBulbsConverted;
}

int ConvDIB2BulbEnh(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs, size_t bulbBytes,
                    uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, const BulbColorAdjustments& adjustments) {
    // 0 for success, 1 for any refusal.
    return ConvertPicture(info, pixels, pixelBytes, bulbs, bulbBytes, rows, columns, color, adjustments) !=
           kBulbsConverted;
}
