// A stretch of a row between picture and bulbs: its levels, apart by colour.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "common/sign_types.h"
#include "libs/bulbconv/kernels.h"

// Short enough to stay in the fastest cache. Single-coloured bulbs have their levels in `red`.
struct LevelRun {
    static constexpr uint32_t kBulbs = 1024;

    alignas(32) uint8_t red[kBulbs];
    alignas(32) uint8_t green[kBulbs];
    alignas(32) uint8_t blue[kBulbs];
};

// The rows that a conversion goes through. Rows without a gap between them are one long row when their bulbs do not
// differ by row, which is much quicker for short ones.
struct RowRuns {
    uint32_t rows;
    uint32_t columns;

    void JoinIf(bool seamless) {
        if (seamless) *this = {1, rows * columns};
    }

    // Calls `convert` with the row, first column and length of each run.
    template <class Convert>
    void ForEach(Convert convert) const {
        for (uint32_t row = 0; row < rows; ++row)
            for (uint32_t first = 0; first < columns; first += LevelRun::kBulbs)
                convert(row, first, std::min(columns - first, LevelRun::kBulbs));
    }
};

// Where a run lies in the planes of a format: bytes * 8 bulbs from a byte of the first plane on.
struct PlaneRun {
    tag_LX_SIGN_COLOR color;
    size_t bytes;
    size_t planeBytes;
};

// RGB formats keep the highest bits of each component; others store levels as they are.
void WriteBulbs(const LevelRun& levels, const PlaneRun& run, uint8_t* firstPlane);

// Levels of RGB formats are spread over the range of a byte.
void ReadBulbs(const uint8_t* firstPlane, const PlaneRun& run, LevelRun& levels);
