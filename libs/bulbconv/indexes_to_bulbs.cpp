/*
 * Turns a picture whose pixels are indexes into the bit planes of a sign. DIB2Bulb checks sizes
 * and format first, hands RGB formats on to ConvertPicture and copies pictures of 1 bit row by
 * row. For the rest a table gives the level of each index: a run of bulbs is read by ReadIndexes,
 * looked up by FindLevels and written by WriteBulbs. The tables are built once and shared, but a
 * 4-bit picture for LX_TRI256 gets one made from its own colours.
 */
#include <cstdlib>
#include <cstring>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbconv/level_run.h"
#include "libs/bulbconv/master_colors.h"
#include "libs/bulbconv/picture_source.h"
#include "libs/bulbconv/picture_to_bulbs.h"
#include "platform/base/trace.h"

namespace {

// The levels that pixels stand for: of red and green, or of single-coloured bulbs by their quad position.
using IndexLevels = std::array<std::array<uint8_t, 256>, 4>;

// Most formats mask the index, so for LX_TRI3 index 30 counts as 14. LX_QUAD16 compares all of it:
// 18 stays dark at row 0, column 0, although 2 lights that bulb.
uint8_t LevelOfIndex(tag_LX_SIGN_COLOR color, uint32_t channel, uint8_t index) {
    switch (color) {
        case LX_MONO1:
            return index != 0;
        case LX_QUAD16:
            return index == MasterEntry(channel, 1, 1);
        case LX_QUAD256:
        case LX_MONO4:
            return LevelOfMasterEntry(index & 15) >> 4;
        case LX_QUAD64K:
        case LX_MONO16:
            return LevelOfMasterEntry(index & 63) >> 2;
        case LX_QUAD16M:
        case LX_MONO64:
            return LevelOfMasterEntry(index);
        case LX_TRI3:
            return (index & 15) == kTri3Entries[3] || (index & 15) == kTri3Entries[channel == kRedBulb ? 2 : 1];
        case LX_TRI256:
            return channel == kRedBulb ? index >> 4 : index & 15;
        default:
            return 0;
    }
}

const IndexLevels& LevelsOfIndexes(tag_LX_SIGN_COLOR color) {
    // Built on the first call, and only once even if threads call together. The loops fill every
    // entry, so `levels` can start uninitialised.
    static const auto all = [] {
        std::array<IndexLevels, LX_MONO64 + 1> levels;
        for (int format = 0; format <= LX_MONO64; ++format)
            for (uint32_t channel = 0; channel < 4; ++channel)
                for (int index = 0; index < 256; ++index)
                    levels[format][channel][index] =
                        LevelOfIndex(ToSignColor(format), channel, static_cast<uint8_t>(index));
        return levels;
    }();
    // There is no range check here: DIB2Bulb has to turn away unknown and RGB formats first.
    return all[color];
}

// With 16 pixel values, a picture of a sign with 256 colours has colours of its own.
IndexLevels LevelsOfTri256Colors(const platform::DibInfo& info) {
    IndexLevels levels{};
    for (int index = 0; index < 16; ++index) {
        // A component of 8 bits keeps its upper four: 0x9F becomes level 9.
        levels[kRedBulb][index] = info.colors[index].red >> 4;
        levels[kGreenBulb][index] = info.colors[index].green >> 4;
    }
    return levels;
}

// Tri-coloured rows use one red table for all columns; others switch between even and odd columns.
// This takes `i` for the column's parity, so a run has to start at an even column, as multiples of
// LevelRun::kBulbs do.
void FindLevels(const IndexLevels& levels, bool tri, uint32_t row, const uint8_t* indexes, uint32_t count,
                LevelRun& run) {
    const auto& even = levels[tri ? kRedBulb : QuadPosition(row, 0)];
    const auto& odd = levels[tri ? kRedBulb : QuadPosition(row, 1)];
    for (uint32_t i = 0; i < count; ++i) run.red[i] = (i % 2 ? odd : even)[indexes[i]];
    if (tri)
        for (uint32_t i = 0; i < count; ++i) run.green[i] = levels[kGreenBulb][indexes[i]];
}

// Four bits give 16 values, too few for formats of 64 levels.
bool IsHandled(tag_LX_SIGN_COLOR color, uint32_t bits) {
    return bits == 8 || (bits == 4 && MaxLevel(color) < 63) || (bits == 1 && color == LX_MONO1);
}

// A header may leave out the size of its picture, which is the sign's then.
uint32_t Side(int32_t given, uint32_t ofSign) {
    // Widened first, because the lowest int32_t has no positive counterpart in 32 bits.
    return given ? static_cast<uint32_t>(std::abs(int64_t{given})) : ofSign;
}

}  // namespace

BulbConversionResult DIB2Bulb(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs,
                              size_t bulbBytes, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    if (bulbBytes < BulbBytesOfSign(rows, columns, color)) {
        platform::Trace("DIB2Bulb - Bulb buffer size too small! %d \n", static_cast<int>(bulbBytes));
        return kTooFewBytes;
    }
    const BulbKind kind = KindOf(color);
    if (kind == BulbKind::None) {
        platform::Trace("DIB2Bulb - Unknown bulb color format! %d \n", static_cast<int>(color));
        return kFormatUnknown;
    }
    if (kind == BulbKind::RGB)
        return ConvertPicture(info, pixels, pixelBytes, bulbs, bulbBytes, rows, columns, color, {});
    if (!IsHandled(color, info.bits)) return kFormatUnknown;

    const uint32_t width = Side(info.width, columns);
    // Rows beyond the sign are dropped and need not be in the buffer either.
    const uint32_t shownRows = std::min(Side(info.height, rows), rows);
    const size_t pixelRowBytes = PackedRowBytes(width, info.bits), rowBytes = PlaneRowBytes(columns);
    if (pixelBytes < shownRows * pixelRowBytes) return kTooFewBytes;

    const IndexLevels levels =
        color == LX_TRI256 && info.bits == 4 ? LevelsOfTri256Colors(info) : LevelsOfIndexes(color);
    const auto* from = static_cast<const uint8_t*>(pixels);
    auto* to = static_cast<uint8_t*>(bulbs);
    if (info.bits == 1) {
        // Bulbs right of a narrower picture go dark: 12 bytes of a 14-byte row are copied, 2 are
        // cleared.
        const size_t copied = std::min(rowBytes, pixelRowBytes);
        for (uint32_t row = 0; row < shownRows; ++row) {
            std::memcpy(to + row * rowBytes, from + row * pixelRowBytes, copied);
            std::memset(to + row * rowBytes + copied, 0, rowBytes - copied);
        }
        return kBulbsConverted;
    }

    // Rows can be joined only where neither side pads them and levels do not depend on the row, as
    // they do for LX_QUAD16.
    const bool seamless = color != LX_QUAD16 && columns % 16 == 0 && width == columns;
    RowRuns runs = {shownRows, static_cast<uint32_t>(rowBytes * 8)};
    runs.JoinIf(seamless);
    const uint32_t shownColumns = seamless ? runs.columns : std::min(width, columns);
    uint8_t indexes[LevelRun::kBulbs];
    LevelRun run;
    runs.ForEach([&](uint32_t row, uint32_t first, uint32_t count) {
        // The inner minimum keeps the subtraction from wrapping: with 500 picture columns, the run
        // at 1024 shows 500 - 500 = 0 bulbs.
        const uint32_t shown = std::min(count, shownColumns - std::min(first, shownColumns));
        ReadIndexes(from + row * pixelRowBytes, info.bits, first, shown, indexes);
        FindLevels(levels, kind == BulbKind::Tri, row, indexes, shown, run);
        // `run` is reused, so what lies past the picture would otherwise show levels of an earlier
        // run.
        std::memset(run.red + shown, 0, count - shown);
        std::memset(run.green + shown, 0, count - shown);
        WriteBulbs(run, {color, count / 8, PlaneBytes(rows, columns)}, to + row * rowBytes + first / 8);
    });
    return kBulbsConverted;
}
