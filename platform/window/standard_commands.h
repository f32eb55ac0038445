// The commands that many programs have: their texts, keys, tips and icons, and where they stand in the menus. A program
// adds those that it wants by number alone, or with what it has otherwise:
//
//     GetCommands().Add({{kFileOpen, "", "", "Open a sequence", [this] { Open(); }}, {kZoomIn, "Zoom &In", "F6"}});
#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace platform {

enum StandardCommandNumber {
    kFileNew = 57600,
    kFileOpen = 57601,
    kFileClose = 57602,
    kFileSave = 57603,
    kFileSaveAs = 57604,
    kPrintSetup = 57606,
    kPrint = 57607,
    kPrintPreview = 57609,
    kFileSaveAll = 57615,
    kRecentFiles = 57616,
    kEditCopy = 57634,
    kEditCut = 57635,
    kEditPaste = 57637,
    kEditSelectAll = 57642,
    kEditUndo = 57643,
    kEditRedo = 57644,
    kNewWindow = 57648,
    kArrangeIcons = 57649,
    kCascade = 57650,
    kTileHorizontally = 57651,
    kTileVertically = 57652,
    kTile = 57655,
    kAbout = 57664,
    kExit = 57665,
    kHelpTopics = 57667,
    kContextHelp = 57669,
    kToolbar = 59392,
    kStatusBar = 59393,
    kZoomIn = 59424,
    kZoomOut = 59425,
};

struct StandardCommand {
    int number;
    std::string_view text;
    std::string_view key;
    std::string_view tip;
    std::string_view icon;  // for LineIcon
};

const StandardCommand* FindStandardCommand(int number);  // null for a program's own

// What a menu with this title shows: the program's own commands, and around them, each at its place, the standard ones
// that it has. One that is among its own stays where the program put it. 0 is a line between groups.
std::vector<int> MenuContents(std::string_view title, std::span<const int> own, const std::function<bool(int)>& has);

}  // namespace platform
