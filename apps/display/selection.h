// What the operator works with, and how the window shows it. Everything is there again at the next start.
#pragma once

#include <cstdint>
#include <string>

#include "apps/display/display_mode.h"
#include "apps/display/sign_files.h"

namespace display {

struct Selection {
    int32_t group = -1;   // in the grouping database; -1 for a single sign
    std::string service;  // "Local" is this computer
    std::string sign;
    std::string server;  // of files: "C:\Orvid\Data"
    std::string library;
    std::string file;  // without its extension
    FileType fileType = FileType::Sequence;
    DisplayMode displayMode = DisplayMode::Continuous;
    int page = 0;  // of cells, from 1; 0 for the files

    bool showsDetails = false;
    bool hasStatusBar = true;
    bool isOnTop = false;
    int treeWidth = 400;

    static Selection Load();
    void Save() const;
};

}  // namespace display
