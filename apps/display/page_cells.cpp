/*
 * Turns the stored cells of a page into text, colours and play orders, and asks a sign's service
 * whether it can carry them out. Both descriptions build on ModeText and WindowText, so the short
 * and the long one word modes and windows alike. ModeOf maps a mode's name to its number, and the
 * orders, texts and checks go by it. CheckCells reads the sign's setup once and holds each cell
 * against it.
 */
#include "apps/display/page_cells.h"

#include <algorithm>

#include "libs/commondlg/signs/window_places.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/window/stored_color.h"

namespace display {

using platform::Format;

namespace {

constexpr int kLeastWidth = 20;
constexpr char kGap[] = "          ";

// A count follows the mode after a comma: "# Times" with 3 gives "# Times,3". A selected frame of
// 0 or less is left out.
std::string ModeText(const SCell& cell) {
    switch (static_cast<DisplayMode>(ModeOf(cell))) {
        case DisplayMode::NumTimes:
            return cell.mode + Format(",%d", cell.numTimes);
        case DisplayMode::SelFrame:
            return cell.selFrame > 0 ? cell.mode + Format(",%d", cell.selFrame) : cell.mode;
        default:
            return cell.mode;
    }
}

std::string WindowText(const SCell& cell) {
    std::string text = Format("Window %d: %s", cell.winNum, cell.mode.c_str());
    if (cell.row > 0 && cell.col > 0) text += Format(",   Move to Row %d, Col %d", cell.row, cell.col);
    return text;
}

// A sequence needs a known mode and a path that the service accepts. Row or column 0 passes for a
// window; scripts and empty cells pass unasked.
bool IsValid(CLxCmnSS& signs, const std::string& sign, const SignSetup& setup, const SCell& cell) {
    if (cell.type == kSequenceCell) return ModeOf(cell) >= 0 && signs.CheckSequence(sign, cell.path);
    if (cell.type != kWindowCell) return true;
    return cell.winNum >= 1 && cell.winNum <= kWindowsOfSign && cell.row <= setup.rows && cell.col <= setup.columns &&
           (cell.mode == "Open" || cell.mode == "Close");
}

}  // namespace

// The position in kDisplayModeNames is taken as the DisplayMode value, so both must keep the same
// order.
int ModeOf(const SCell& cell) {
    const auto* mode = std::ranges::find(kDisplayModeNames, cell.mode);
    return mode == kDisplayModeNames.end() ? -1 : static_cast<int>(mode - kDisplayModeNames.begin());
}

PlayOrder OrderOf(const SCell& cell) {
    // An unknown mode, -1, is raised to 0 and ordered as the first one.
    return OrderOf(static_cast<DisplayMode>(std::max(0, ModeOf(cell))), cell.numTimes, cell.selFrame);
}

std::string WriteFailure(const CLxFileDCPage& page, const char* otherwise) {
    return page.IsCellOfOthers() ? "The cell has been changed elsewhere. It is shown as it is now." : otherwise;
}

std::string ShortDescription(const SCell& cell, int width) {
    width = std::max(width, kLeastWidth);
    if (cell.type == kWindowCell) return WindowText(cell);
    if (cell.type != kSequenceCell) return CLxFiles(cell.path).GetAbbreviatedPath(width);
    // The mode comes off the path's share of the width: of 60 characters, "# Times,3: " takes 11
    // and leaves 49. The play count is added on top.
    const std::string mode = ModeText(cell) + ": ";
    return mode + CLxFiles(cell.path).GetAbbreviatedPath(width - static_cast<int>(mode.size())) +
           Format("  [Played : %d]", cell.numTimesPlayed);
}

std::string LongDescription(const SCell& cell) {
    if (cell.type == kWindowCell) return WindowText(cell);
    if (cell.type != kSequenceCell) return cell.path;
    const CLxFiles path(cell.path);
    std::string text;
    if (!path.GetShareDir().empty()) text = "Server:  " + path.GetShareDir() + kGap;
    if (!text.empty() && !path.GetLibrary().empty())
        text += "Lib:  " + path.GetLibrary() + kGap + "File:  " + path.GetFile() + kGap;
    return text + "Mode:  " + ModeText(cell);
}

CellColors ColorsOf(const CLxFileDCConfig& categories, int category) {
    if (category < 0) return {};
    const auto color = [](uint32_t stored) {
        return stored == CLxFileDCConfig::kNoColor ? QColor() : platform::FromStoredColor(stored);
    };
    return {color(categories.GetCategoryBkColor(category)), color(categories.GetCategoryTextColor(category))};
}

bool CheckCells(CLxCmnSS& signs, const std::string& sign, const std::vector<SCell>& cells,
                std::vector<bool>& areValid) {
    SignSetup setup;
    if (!signs.GetSignConfig(sign, setup)) return false;
    // Answers are appended in the order of the cells, so the vector must come in empty for the
    // indices to match.
    for (const SCell& cell : cells) areValid.push_back(IsValid(signs, sign, setup, cell));
    return true;
}

}  // namespace display
