// The commands of the main window; its parts and those of its views have their own.
#pragma once

namespace designer {

enum MainCommand {
    kFileInfo = 33005,
    kFileProperties = 33046,
    kImport = 33200,  // opens the menu
    kExportMenu = 47001,
    kEditList = 33010,
    kPreferences = 6105,

    kSwapColors = 2613,
    kPickColor = 2592,
    kLoadCustomPalette = 33064,

    kGrid = 33045,
    kSnapToImage = 32783,
    kLoadBars = 33054,
    kSaveBars = 33053,

    kDrawBar = 32801,
    kPaletteBar = 33013,
    kCustomColorBar = 32829,
    kColorInfoBar = 33029,
    kFontBar = 33006,
    kTextDetailsBar = 33049,
    kSelectFrameBar = 32828,
    kFrameBar = 32802,
    kTransitionsBar = 32814,
    kFrameNumberBar = 33020,
};

}  // namespace designer
