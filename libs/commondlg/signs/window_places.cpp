#include "libs/commondlg/signs/window_places.h"

namespace {

constexpr int kColumnStep = 8;

constexpr int RoundDown(int value, int step) {
    const int rest = value % step;
    return value - (rest < 0 ? rest + step : rest);
}

}  // namespace

WindowRange RangeOfWindow(const SignSetup& sign, int windowRows, int windowColumns) {
    auto most = [&](int size) { return HasQuadBulbs(sign.color) && size % 2 == 0 ? size - 1 : size; };
    WindowRange range{.mostRow = most(sign.rows), .mostColumn = most(sign.columns)};
    if (windowRows > 0) range.leastRow = 1 - windowRows;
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
    return (column - 1) % kColumnStep == 0 ? column : RoundDown(column + 3, kColumnStep) + 1;
}

int NextWindowPlace(int place, int step) {
    return step ? step * ((place + step - 1) / step) + 1 : place;
}
