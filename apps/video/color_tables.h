// The tables by which a video unit corrects the levels of colours.
#pragma once

#include <array>

namespace video {

using LevelTable = std::array<int, 256>;

// Levels below the cut-off are black.
LevelTable GammaTable(double gamma, int blackCutoff);

// How much of each colour difference goes into red, green and blue.
struct ColorCorrection {
    ColorCorrection(int gu, int gv);

    double red, green, blue;
    int signs;  // bit 0: red is negative, bit 1: blue is positive
};
LevelTable CorrectionTable(double coefficient);

}  // namespace video
