// Windows on a sign that show other signs, and where they may stand.
#pragma once

#include <string>
#include <vector>

#include "apps/shell/config/sign_draft.h"

namespace shell {

// Rows and columns at which a window may begin, counted from 1. At least a row and eight columns of it are on the sign.
struct WindowRange {
    int firstRow = 1, lastRow, firstColumn = 1, lastColumn;
};
WindowRange RangeOfWindow(const SignSettings& sign, std::string_view source);

// The signs with colours that this one can show.
std::vector<std::string> WindowSources(const SignDraft& sign);

int NearestWindowRow(int row, const SignSettings& sign);

// What is wrong with a window, for the person to read; empty when nothing is.
std::string WindowFault(const SignWindowSettings& window, const SignSettings& sign);

}  // namespace shell
