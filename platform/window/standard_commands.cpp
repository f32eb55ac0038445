#include "platform/window/standard_commands.h"

#include <algorithm>

namespace platform {
namespace {

constexpr StandardCommand kCommands[] = {
    {kFileNew, "&New", "Ctrl+N", "Begin a new file", "<path d='M3.5 1.5h6l3 3v10h-9zM9.5 1.5v3h3'/>"},
    {kFileOpen, "&Open...", "Ctrl+O", "Open a file",
     "<path d='M1.5 13.5v-10h5l1.5 2h5.5v2M1.5 13.5l2.5-6h11l-2.5 6z'/>"},
    {kFileClose, "&Close", "", "Close the file", ""},
    {kFileSave, "&Save", "Ctrl+S", "Save the file", "<path d='M2.5 2.5h9l2 2v9h-11zM5.5 2.5v4h5v-4M4.5 13.5v-4h7v4'/>"},
    {kFileSaveAs, "Save &As...", "", "Save the file under another name", ""},
    {kFileSaveAll, "Save A&ll", "", "Save all open files",
     "<path d='M1.5 4.5h8l2 2v8h-10zM4.5 4.5v3h4v-3M3.5 14.5v-4h6v4M4.5 1.5h8l2 2v8'/>"},
    {kPrint, "&Print...", "Ctrl+P", "Print the file",
     "<path d='M4.5 5.5v-4h7v4M4.5 11.5h-3v-6h13v6h-3M4.5 9.5h7v5h-7z'/>"},
    {kPrintPreview, "Print Pre&view", "", "See how the pages will look", ""},
    {kPrintSetup, "P&rint Setup...", "", "Choose the printer and its paper", ""},
    {kRecentFiles, "Recent &Files", "", "", ""},
    {kExit, "E&xit", "Ctrl+Q", "Close the program", ""},

    {kEditUndo, "&Undo", "Ctrl+Z; Alt+Backspace", "Take back the last change",
     "<path d='M5.5 2.5l-3 3 3 3M2.5 5.5h7a4 4 0 0 1 0 8h-4'/>"},
    {kEditRedo, "&Redo", "Ctrl+Shift+Z; Ctrl+Y", "Make the change again that was taken back",
     "<path d='M10.5 2.5l3 3-3 3M13.5 5.5h-7a4 4 0 0 0 0 8h4'/>"},
    {kEditCut, "Cu&t", "Ctrl+X; Shift+Del", "Move what is selected to the clipboard",
     "<circle cx='4.5' cy='12.5' r='2'/><circle cx='11.5' cy='12.5' r='2'/><path d='M5.5 11l5-9.5M10.5 11l-5-9.5'/>"},
    {kEditCopy, "&Copy", "Ctrl+C; Ctrl+Ins", "Copy what is selected to the clipboard",
     "<path d='M5.5 4.5h8v10h-8zM5.5 11.5h-3v-10h8v3'/>"},
    {kEditPaste, "&Paste", "Ctrl+V; Shift+Ins", "Insert what is on the clipboard",
     "<path d='M5.5 2.5h-3v12h11v-12h-3M5.5 1.5h5v3h-5zM5.5 8.5h5M5.5 11.5h5'/>"},
    {kEditSelectAll, "Select &All", "Ctrl+A", "Select everything", ""},

    {kToolbar, "&Toolbar", "", "Show or hide the toolbar", ""},
    {kStatusBar, "&Status Bar", "", "Show or hide the status bar", ""},
    {kZoomIn, "Zoom &In", "Ctrl++; Ctrl+=", "Show it larger",
     "<circle cx='6.5' cy='6.5' r='5'/><path d='M10.5 10.5l4 4M4 6.5h5M6.5 4v5'/>"},
    {kZoomOut, "Zoom &Out", "Ctrl+-", "Show it smaller",
     "<circle cx='6.5' cy='6.5' r='5'/><path d='M10.5 10.5l4 4M4 6.5h5'/>"},

    {kNewWindow, "&New Window", "", "Show the file in one more window", ""},
    {kCascade, "&Cascade", "", "Arrange the windows so that they overlap", ""},
    {kTile, "&Tile", "", "", ""},
    {kTileHorizontally, "&Horizontally", "", "Arrange the windows one above another", ""},
    {kTileVertically, "&Vertically", "", "Arrange the windows side by side", ""},
    {kArrangeIcons, "&Arrange Icons", "", "Arrange the minimized windows at the bottom", ""},

    {kHelpTopics, "&Help Topics", "F1", "Open the help",
     "<circle cx='8' cy='8' r='6.5'/><path d='M6 6.5a2 2 0 1 1 2.5 1.9q-.5.2-.5 1.1M8 11.5v.1'/>"},
    {kContextHelp, "&What's This?", "Shift+F1", "Explain what you click next", ""},
    {kAbout, "&About...", "", "Version and maker of the program", ""},
};

constexpr int kOwn = -1;  // where the program's own commands stand

struct Menu {
    std::string_view title;
    std::vector<int> numbers;
};

const std::vector<Menu>& Menus() {
    static const std::vector<Menu> menus = {
        {"&File",
         {kFileNew, kFileOpen, kFileClose, kFileSave, kFileSaveAs, kFileSaveAll, 0, kOwn, 0, kPrint, kPrintPreview,
          kPrintSetup, 0, kRecentFiles, 0, kExit}},
        {"&Edit", {kEditUndo, kEditRedo, 0, kEditCut, kEditCopy, kEditPaste, 0, kOwn, 0, kEditSelectAll}},
        {"&View", {kToolbar, kStatusBar, 0, kOwn, 0, kZoomIn, kZoomOut}},
        {"&Window", {kOwn, 0, kNewWindow, kCascade, kTile, kArrangeIcons}},
        {"&Help", {kHelpTopics, kContextHelp, kOwn, 0, kAbout}},
    };
    return menus;
}

// No line at either end, and none beside another.
std::vector<int> WithoutIdleLines(const std::vector<int>& numbers) {
    std::vector<int> tidy;
    for (int number : numbers) {
        if (number || (!tidy.empty() && tidy.back())) tidy.push_back(number);
    }
    if (!tidy.empty() && !tidy.back()) tidy.pop_back();
    return tidy;
}

}  // namespace

const StandardCommand* FindStandardCommand(int number) {
    const auto* found = std::ranges::find(kCommands, number, &StandardCommand::number);
    return found == std::end(kCommands) ? nullptr : found;
}

std::vector<int> MenuContents(std::string_view title, std::span<const int> own, const std::function<bool(int)>& has) {
    const auto menu = std::ranges::find(Menus(), title, &Menu::title);
    if (menu == Menus().end()) return {own.begin(), own.end()};
    std::vector<int> contents;
    for (int number : menu->numbers) {
        if (number == kOwn) {
            contents.insert(contents.end(), own.begin(), own.end());
        } else if (!number || (has(number) && std::ranges::find(own, number) == own.end())) {
            contents.push_back(number);
        }
    }
    return WithoutIdleLines(contents);
}

}  // namespace platform
