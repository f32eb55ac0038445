// Where windows may stand on a sign. A window shows another sign's picture; its row and column count from 1 and may lie
// outside, as long as some of the picture is on the sign.
#pragma once

#include <string_view>

#include "common/bulb_formats.h"
#include "libs/facades/sign_calls.h"

inline constexpr int kWindowsOfSign = 16;

// Single-coloured bulbs in squares of four: a window has to begin with a square.
constexpr bool HasQuadBulbs(tag_LX_SIGN_COLOR color) {
    return KindOf(color) == BulbKind::Quad;
}

struct WindowRange {
    int leastRow = 1, mostRow = 1;
    int leastColumn = 1, mostColumn = 1;
};
// For a window with a picture of that size on a sign; sizes of 0 are not known.
WindowRange RangeOfWindow(const SignSetup& sign, int windowRows, int windowColumns);

// Cells and commands say 0 for a window that stays where it is, so they cannot move one to that row.
inline constexpr char kRowWithoutMove[] = "Row 0 would leave the window where it is. Enter another row.";

// What is wrong with a place, for the person to read; empty when nothing is.
std::string_view WindowPlaceFault(tag_LX_SIGN_COLOR color, int row, int column);

int NearestWindowRow(tag_LX_SIGN_COLOR color, int row);
int NearestWindowColumn(int column);

// Where an arrow leads to: one behind a multiple of the step, which is negative downwards. At the ends of its range a
// window stands as far out as it may.
int NextWindowPlace(int place, int step);
int NextWindowRow(tag_LX_SIGN_COLOR color, const WindowRange& range, int row, int step);
int NextWindowColumn(const WindowRange& range, int column, int step);
