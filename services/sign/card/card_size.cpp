/*
 * Turns a sign's configuration into the size block that its make of card expects. Describe fills
 * in what holds for the whole sign, and each of the three functions then adds its own sections,
 * colour format and layout. Nothing is kept between calls and nothing is sent here.
 */
#include "services/sign/card/card_size.h"

#include <algorithm>
#include <numeric>
#include <span>

#include "driver/card/size_block.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"

namespace signservice {

namespace {

// What holds for the whole sign.
SIZE_BLOCK Describe(const SignConfig& config) {
    return {.Rows = config.rows,
            .Cols = config.columns,
            .Planes = config.BitsPerBulb(),
            .Color_Tech = static_cast<uint32_t>(config.color),
            .Packed = IsPacked(config.color),
            .DODE_TYPE = config.dodeType};
}

void SetSections(SIZE_BLOCK& size, const SignConfig::Output& output) {
    // The copies check no bounds: an output's lists must not be longer than the arrays of the
    // block.
    std::ranges::copy(output.rowList, size.RowList);
    std::ranges::copy(output.columnList, size.ColList);
    std::ranges::copy(output.sections, size.Section);
}

}  // namespace

// The programs for 24-bit pixels, and those that also serve formats with fewer bits, know one format of three colours.
SIZE_BLOCK MavecSize(const SignConfig& config) {
    SIZE_BLOCK size = Describe(config);
    SetSections(size, config.outputs[0]);
    // Compared in capitals, so "rgbp12o24a.mav" counts as well. For such a program LX_RGB4K
    // becomes LX_RGB16M, while Planes stays 12 and Packed 0, as the sign has them.
    const bool servesAll = platform::Upper(config.epldFile).find("O24") != std::string::npos;
    if (config.color == LX_RGB16MB || (servesAll && KindOf(config.color) == BulbKind::RGB)) size.Color_Tech = LX_RGB16M;
    return size;
}

std::array<std::byte, kSepraSizeBytes> SepraSize(const SignConfig& config) {
    SIZE_BLOCK size = Describe(config);
    // The whole sign is one section, whatever its outputs say.
    size.RowList[0] = config.rows;
    size.ColList[0] = config.columns;
    std::array<std::byte, kSepraSizeBytes> block{};
    WriteSizeBlock(size, block);
    return block;
}

std::array<std::byte, kTolanSizeBytes> TolanSize(const SignConfig& config, uint32_t txRate) {
    std::array<std::byte, kTolanSizeBytes> block{};
    const auto store = [&](size_t at, uint32_t value) { platform::Store32(&block[at], value); };
    uint32_t inUse = 0;
    for (uint32_t k = 0; k < config.outputCount && k < config.outputs.size(); ++k) {
        // firstOutput counts from 1. With firstOutput 2 and two outputs, k = 0 and 1 fill the
        // places 1 and 2, and inUse becomes 2 + 4 = 6. A firstOutput of 0 wraps to a huge number
        // and ends the loop with no output in use.
        const uint32_t output = config.firstOutput - 1 + k;
        if (output >= config.outputs.size()) break;
        SIZE_BLOCK size = Describe(config);
        SetSections(size, config.outputs[k]);
        // Each output is told its own part, not the size of the sign: row sections of 16 and 16
        // make 32 rows, even if the sign has 48.
        size.Rows = std::accumulate(std::begin(size.RowList), std::end(size.RowList), 0u);
        size.Cols = std::accumulate(std::begin(size.ColList), std::end(size.ColList), 0u);
        if (KindOf(config.color) == BulbKind::RGB) size.Color_Tech = LX_RGB16M;
        platform::Store(&block[output * sizeof size], size);
        store(1888 + output * 4, config.color == LX_RGB32KB ? 1 : 2);
        inUse |= 1u << output;
    }
    store(1904, inUse);
    store(1908, static_cast<uint32_t>(config.orientation));
    // The clamp keeps the result from 0 to 15: a rate of 12 gives 4, 0 gives 15 and 20 gives 0.
    store(1912, 16 - std::clamp(txRate, 1u, 16u));
    return block;
}

}  // namespace signservice
