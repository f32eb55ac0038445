/*
 * Computes tables with one entry for each of the 256 input levels, and the coefficients from which
 * the correction tables are made.
 */
#include "apps/video/color_tables.h"

#include <algorithm>
#include <cmath>

namespace video {

LevelTable GammaTable(double gamma, int blackCutoff) {
    LevelTable levels{};
    for (int i = std::max(blackCutoff, 0); i < 256; ++i) {
        // Adding 0.5 rounds, as the cast cuts off. With gamma 1, level 0 gives 256 * 0.099 / 1.099
        // + 0.5 = 23.56, so 23.
        const double corrected = 256 * std::pow((i / 256.0 + 0.099) / 1.099, gamma) + 0.5;
        levels[i] = static_cast<int>(std::min(corrected, 255.0));
    }
    return levels;
}

ColorCorrection::ColorCorrection(int gu, int gv)
    : red((606.0 * gu + 1798.0 * gv + 313600) / 1048576),
      green((614912 - 1191.0 * gu - 1507.0 * gv) / 1048576),
      blue((1793.0 * gu - 290.0 * gv + 119552) / 1048576),
      signs((red < 0 ? 1 : 0) | (blue > 0 ? 2 : 0)) {}

LevelTable CorrectionTable(double coefficient) {
    LevelTable levels;
    // The sign is dropped here; ColorCorrection::signs carries it for red and blue.
    for (int i = 0; i < 256; ++i) levels[i] = static_cast<int>(std::lround(std::abs(i * coefficient)));
    return levels;
}

}  // namespace video
