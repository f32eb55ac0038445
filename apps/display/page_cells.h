// What the cells of a page say, and what they do.
#pragma once

#include <QColor>
#include <string>
#include <vector>

#include "apps/display/display_mode.h"
#include "libs/datafile/display_config.h"
#include "libs/datafile/display_page.h"
#include "libs/facades/sign_service.h"

namespace display {

inline constexpr char kSequenceCell[] = "Play Sequence";
inline constexpr char kWindowCell[] = "Window Control";
inline constexpr char kScriptCell[] = "Scripting";
inline constexpr char kNoCategory[] = "<Default Button>";

int ModeOf(const SCell& cell);  // a DisplayMode, or -1 when the cell has none
PlayOrder OrderOf(const SCell& cell);
inline bool IsConfigured(const SCell& cell) {
    return !cell.type.empty() || !cell.name.empty();
}

// Why a cell of the page was not written: what is given, or that somebody else has changed it since it was shown.
std::string WriteFailure(const CLxFileDCPage& page, const char* otherwise);

std::string ShortDescription(const SCell& cell, int width);  // "# Times,3: C:\…\Intro.SQX  [Played : 2]"
std::string LongDescription(const SCell& cell);

// Colours that aren't valid are the desktop's.
struct CellColors {
    QColor face = {};
    QColor text = {};
};
CellColors ColorsOf(const CLxFileDCConfig& categories, int category);  // of none with -1

// Whether the sign can do what each cell says. False when its service doesn't tell.
bool CheckCells(CLxCmnSS& signs, const std::string& sign, const std::vector<SCell>& cells, std::vector<bool>& areValid);

}  // namespace display
