/*
 * Works out which places a window can take: limits from the two sizes, the nearest place for a
 * typed number, and the next place for an arrow, kept within the limits. Grid columns are 1 plus a
 * multiple of 8, also below 1, as in -7; rows on quad signs are odd.
 */
#include "libs/commondlg/signs/window_places.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kColumnStep = 8;

// Rounds towards minus infinity, unlike the division of C++: -2 by 8 gives -8.
constexpr int RoundDown(int value, int step) {
    const int rest = value % step;
    return value - (rest < 0 ? rest + step : rest);
}

// The place next to `place` within a range in which places are `step` apart.
constexpr int Within(int least, int most, int step, int place) {
    // Both limits move inwards to places on the grid: -8 to 127 by 8 becomes -7 to 121.
    return std::clamp(place, -RoundDown(1 - least, step) + 1, RoundDown(most - 1, step) + 1);
}

}  // namespace

WindowRange RangeOfWindow(const SignSetup& sign, int windowRows, int windowColumns) {
    auto most = [&](int size) { return HasQuadBulbs(sign.color) && size % 2 == 0 ? size - 1 : size; };
    WindowRange range{.mostRow = most(sign.rows), .mostColumn = most(sign.columns)};
    if (windowRows > 0) range.leastRow = NearestWindowRow(sign.color, 2 - windowRows);
    if (windowColumns > 0) range.leastColumn = kColumnStep - windowColumns;
    return range;
}

std::string_view WindowPlaceFault(tag_LX_SIGN_COLOR color, int row, int column) {
    if (HasQuadBulbs(color) && row % 2 == 0) return "For Quad color signs, row must be on odd boundry";
    if ((column - 1) % kColumnStep != 0) return "Columns must be on boundries of 8. (1 based)";
    return {};
}

int NearestWindowRow(tag_LX_SIGN_COLOR color, int row) {
    return HasQuadBulbs(color) && row % 2 == 0 ? row + 1 : row;
}

int NearestWindowColumn(int column) {
    // 13 is as near to 9 as to 17 and goes up, RoundDown(16, 8) + 1 = 17; 12 gives 9.
    return (column - 1) % kColumnStep == 0 ? column : RoundDown(column + 3, kColumnStep) + 1;
}

int NextWindowPlace(int place, int step) {
    // From 9 by -8 this is -8 * (0 / -8) + 1 = 1. A step of 0 must not reach the division.
    return step ? step * ((place + step - 1) / step) + 1 : place;
}

int NextWindowRow(tag_LX_SIGN_COLOR color, const WindowRange& range, int row, int step) {
    const int least = HasQuadBulbs(color) ? 2 : 1;
    if (std::abs(step) < least) step *= least;
    return Within(range.leastRow, range.mostRow, least, NextWindowPlace(row, step));
}

int NextWindowColumn(const WindowRange& range, int column, int step) {
    return Within(range.leastColumn, range.mostColumn, kColumnStep, NextWindowPlace(column, step));
}
