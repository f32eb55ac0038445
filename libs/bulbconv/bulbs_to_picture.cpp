/*
 * Checks the buffers, describes the picture and its colour table, then turns bulbs into pixels in
 * one of three ways. Packed formats are copied whole, LX_MONO1 is copied row by row, and the rest
 * is read in runs of levels that become pixels of 24 bits or indexes of 4 or 8 bits. The indexes
 * mean something only together with the colour table that Describe puts into `info`, so both have
 * to change together.
 */
#include <cstring>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbconv/level_run.h"
#include "libs/bulbconv/master_colors.h"
#include "libs/bulbconv/process_colors.h"
#include "libs/bulbconv/shared_colors.h"
#include "platform/base/trace.h"

namespace {

struct PictureFormat {
    uint8_t bits;
    // Only reported to users of the picture: Describe copies whole palettes, however small this
    // number is.
    uint16_t colorsUsed;
};
// Indexed by tag_LX_SIGN_COLOR. CalcBulbDIBSize lets LX_NO_COLOR through, so that needs an entry
// too.
constexpr PictureFormat kPictureFormats[16] = {{1, 2},   {4, 5},   {4, 16},  {4, 14},  {4, 14},  {8, 64},
                                               {8, 28},  {8, 256}, {8, 256}, {24, 64}, {24, 64}, {24, 64},
                                               {8, 112}, {16, 64}, {24, 64}, {30, 0}};

platform::DibInfo Describe(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    platform::DibInfo info;
    info.width = static_cast<int32_t>(columns);
    // A negative height says that the top row comes first, the order in which the conversions
    // write rows.
    info.height = -static_cast<int32_t>(rows);
    info.bits = kPictureFormats[color].bits;
    info.colorsUsed = info.colorsImportant = kPictureFormats[color].colorsUsed;
    // The process's colours go in first, and the shared palettes then overwrite them from entry 0
    // on.
    std::ranges::copy(CurrentColors().All(), info.colors);
    if (color == LX_TRI256) std::ranges::copy(SharedColors::Instance().Tri256(), info.colors);
    if (KindOf(color) == BulbKind::RGB) std::ranges::copy(SharedColors::Instance().RGB64(), info.colors);
    return info;
}

// Turns levels into the pixels that stand for them.
class PixelsOfLevels {
public:
    // Prepares one table for each place in a quad. Mono formats get the white entries in all four,
    // so that Find needs no case of its own for them. Tri formats leave the tables empty, for Find
    // works out their indexes directly.
    explicit PixelsOfLevels(tag_LX_SIGN_COLOR color) : m_color(color) {
        const BulbKind kind = KindOf(color);
        if (kind != BulbKind::Mono && kind != BulbKind::Quad) return;
        for (uint32_t position = 0; position < 4; ++position)
            for (uint32_t level = 0; level <= MaxLevel(color); ++level)
                m_entries[position][level] =
                    MasterEntry(kind == BulbKind::Mono ? +kWhiteBulb : position, LevelBits(color), level);
    }

    void Find(const LevelRun& run, uint32_t row, uint32_t count, uint8_t* pixels) const {
        if (m_color == LX_TRI256) {
            // Red 1 and green 15 give 0x1F, the same number as the packed level.
            for (uint32_t i = 0; i < count; ++i) pixels[i] = static_cast<uint8_t>(run.red[i] << 4 | run.green[i]);
        } else if (m_color == LX_TRI3) {
            for (uint32_t i = 0; i < count; ++i) pixels[i] = kTri3Entries[run.red[i] * 2 + run.green[i]];
        } else {
            // A row of quads alternates between two colours: red and blue in even rows, green and
            // white in odd ones. The parity of `i` stands for that of the column, so a run has to
            // begin at an even column.
            const auto &even = m_entries[QuadPosition(row, 0)], &odd = m_entries[QuadPosition(row, 1)];
            for (uint32_t i = 0; i < count; ++i) pixels[i] = (i % 2 ? odd : even)[run.red[i]];
        }
    }

private:
    tag_LX_SIGN_COLOR m_color;
    std::array<std::array<uint8_t, 64>, 4> m_entries{};  // by quad position
};

// Takes indexes of 8 or 4 bits. With 4 bits the left pixel gets the high half of the byte: 3, 5, 1
// become 0x35, 0x10.
void WriteIndexes(uint8_t* indexes, uint32_t count, uint32_t bits, uint8_t* to) {
    if (bits == 8) {
        std::memcpy(to, indexes, count);
        return;
    }
    // Fills the unused half of the last byte. This writes behind the last index, so the array
    // needs room for one more whenever `count` is odd.
    if (count % 2) indexes[count] = 0;
    for (uint32_t i = 0; i < count; i += 2) to[i / 2] = static_cast<uint8_t>(indexes[i] << 4 | indexes[i + 1]);
}

void ConvertPlanes(const uint8_t* bulbs, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, uint8_t* pixels) {
    const uint32_t bits = kPictureFormats[color].bits;
    const PixelsOfLevels pixelsOfLevels(color);
    uint8_t indexes[LevelRun::kBulbs];
    LevelRun run;
    RowRuns runs = {rows, columns};
    // With 16 columns or a multiple, picture rows end without padding, so a run may go on into the
    // next row. Quad rows stay apart, since Find picks its two tables by a single row number.
    runs.JoinIf(KindOf(color) != BulbKind::Quad && columns % 16 == 0);
    runs.ForEach([&](uint32_t row, uint32_t first, uint32_t count) {
        uint8_t* to = pixels + row * PackedRowBytes(columns, bits) + size_t{first} * bits / 8;
        // Runs have to begin at a multiple of 8 columns for `first / 8` to hit their first bulb. A
        // run of 13 bulbs reads 2 bytes of each plane.
        ReadBulbs(bulbs + row * PlaneRowBytes(columns) + first / 8, {color, (count + 7) / 8, PlaneBytes(rows, columns)},
                  run);
        if (bits == 24) {
            BestKernels().joinPixels({run.red, run.green, run.blue}, count, to);
        } else {
            pixelsOfLevels.Find(run, row, count, indexes);
            WriteIndexes(indexes, count, bits, to);
        }
    });
}

BulbConversionResult RefuseFormat(tag_LX_SIGN_COLOR color) {
    platform::Trace("Bulb2DIB - Unknown bulb color format! %d \n", static_cast<int>(color));
    return kFormatUnknown;
}

}  // namespace

// A size of 0 bytes stands for bad dimensions as well as for a bad format, so Bulb2DIB reports
// both as kFormatUnknown.
BulbDIBSize CalcBulbDIBSize(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    if (rows < 1 || rows > kMaxRows || columns < 1 || columns > kMaxColumns || color < 0 || color > LX_NO_COLOR)
        return {};
    const uint32_t bits = kPictureFormats[color].bits;
    return {rows * PackedRowBytes(columns, bits), bits};
}

BulbConversionResult Bulb2DIB(const void* bulbs, size_t bulbBytes, uint32_t rows, uint32_t columns,
                              tag_LX_SIGN_COLOR color, platform::DibInfo& info, void* pixels, size_t pixelBytes) {
    const size_t needed = CalcBulbDIBSize(rows, columns, color).bytes;
    // The order of the checks decides which error is told when several apply: size and format,
    // then pixels, then bulbs.
    if (needed == 0) return RefuseFormat(color);
    if (pixelBytes < needed) {
        platform::Trace("Bulb2DIB - DIB buffer size too small! %d \n", static_cast<int>(pixelBytes));
        return kDIBBufferTooSmall;
    }
    if (bulbBytes < BulbBytes(rows, columns, color)) {
        platform::Trace("Bulb2DIB - Bulb buffer size too small! %d \n", static_cast<int>(bulbBytes));
        return kTooFewBytes;
    }

    info = Describe(rows, columns, color);
    // Catches LX_NO_COLOR, which has passed the size check. `info` is already filled in by then,
    // unlike after the earlier refusals.
    if (!IsKnown(color)) return RefuseFormat(color);
    const auto* from = static_cast<const uint8_t*>(bulbs);
    auto* to = static_cast<uint8_t*>(pixels);
    if (IsPacked(color)) {
        // Bulbs and pixels have the same layout here. The check above compares with BulbBytes,
        // which must therefore be no less than `needed`.
        std::memcpy(to, from, needed);
    } else if (color == LX_MONO1) {
        // Bulb rows and picture rows may be padded differently, so each row is placed by its own
        // stride.
        const size_t rowBytes = PlaneRowBytes(columns);
        for (uint32_t row = 0; row < rows; ++row)
            std::memcpy(to + row * PackedRowBytes(columns, 1), from + row * rowBytes, rowBytes);
    } else {
        ConvertPlanes(from, rows, columns, color, to);
    }
    return kBulbsConverted;
}
