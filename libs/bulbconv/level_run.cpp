/*
 * Moves a run of levels into the planes of a format and back, one colour after the other, through
 * the best kernels.
 */
#include "libs/bulbconv/level_run.h"

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"

void WriteBulbs(const LevelRun& levels, const PlaneRun& run, uint8_t* firstPlane) {
    const uint32_t bits = LevelBits(run.color);
    // Components of 8 bits lose their lower ones: with 2 bits a level, planes start at bit 6.
    const uint32_t lowestBit = KindOf(run.color) == BulbKind::RGB ? 8 - bits : 0;
    const uint32_t colors = PlanesOf(run.color) / bits;
    for (uint32_t i = 0; i < colors; ++i) {
        const uint8_t* from = i == 0 ? levels.red : i == 1 ? levels.green : levels.blue;
        BestKernels().toPlanes(from, run.bytes, lowestBit, bits, firstPlane + i * bits * run.planeBytes,
                               run.planeBytes);
    }
}

void ReadBulbs(const uint8_t* firstPlane, const PlaneRun& run, LevelRun& levels) {
    // Long enough for a full run, so `run.bytes` must not exceed 128.
    static constexpr uint8_t kDark[LevelRun::kBulbs / 8] = {};
    const uint32_t bits = LevelBits(run.color);
    const bool spread = KindOf(run.color) == BulbKind::RGB;
    const uint32_t colors = PlanesOf(run.color) / bits;
    for (uint32_t i = 0; i < colors; ++i, firstPlane += bits * run.planeBytes) {
        std::array<const uint8_t*, 8> planes;
        // With 2 bits, level 2 is repeated as 10101010, which is 170. Other kinds read zeros above
        // their own bits and keep the stored level.
        for (uint32_t bit = 0; bit < 8; ++bit)  // repeated bits make the highest level 255
            planes[bit] = bit < bits || spread ? firstPlane + bit % bits * run.planeBytes : kDark;
        BestKernels().fromPlanes(planes, run.bytes, i == 0 ? levels.red : i == 1 ? levels.green : levels.blue);
    }
}
