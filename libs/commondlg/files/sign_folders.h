// Folders for the files of one kind of sign, named by its size, colours and pixels: "16x80.Mono1.I.Sign".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/sign_types.h"

inline constexpr int kLeastRows = 7, kMostRows = 2048;
inline constexpr int kLeastColumns = 16, kMostColumns = 16384;

struct SignFolder {
    int rows = 8;
    int columns = 16;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;
    bool isPalette = false;  // for signs of any size

    std::string Type() const;  // "16x80.Mono1.I"
    std::string Name() const { return Type() + ".Sign"; }
};

// What is wrong with a size whose rows and columns are within their limits, for the person to read; empty when nothing
// is. Columns come in steps.
std::vector<std::string> SizeFaults(int64_t rows, int64_t columns, int columnStep);

int NearestRows(int typed);
int NearestColumns(int typed);
int NextMultiple(int value, int step);  // upwards, or downwards with a negative step

// The pixels that signs of that colour format have, the ones chosen if possible.
tag_LX_PIXEL_TECH FittingPixels(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH chosen);

// With a library "Default", and beside it the folder for palettes of such signs. What went wrong, for the person to
// read; empty when nothing did.
std::string MakeSignFolder(std::string_view server, const SignFolder& folder);
