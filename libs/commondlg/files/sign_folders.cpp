/*
 * Checks and rounds the sizes of signs, finds pixels that go with a colour, and makes the folder
 * for such a sign on a server. MakeSignFolder gets the name from SignFolder, and
 * MakeFolderWithLibrary makes that folder first and "Default.Lib" in it second, returning the text
 * of the first failure.
 */
#include "libs/commondlg/files/sign_folders.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::Format;

namespace {

constexpr int kRowStep = 8, kColumnStep = 16;
constexpr int64_t kMostBulbs = 0x800000;

constexpr int Nearest(int value, int step, int most) {
    // Rounds to the nearest step, halves upwards: with a step of 8, 19 gives 23 / 8 * 8 = 16 and
    // 20 gives 24.
    return (std::min(value, most) + step / 2) / step * step;
}

// The failure, if any.
std::string MakeFolderWithLibrary(const std::string& folder) {
    if (platform::Error error = platform::MakeFolder(folder)) {
        return Format(" Error Creating Folder: %s\n %s", folder.c_str(), platform::ErrorText(error).c_str());
    }
    std::ignore = platform::SetReadOnly(folder, true);
    const std::string library = platform::Join(folder, "Default.Lib");
    const platform::Error error = platform::MakeFolder(library);
    if (!error) return {};
    return Format(" Error Creating Library: %s\n %s", library.c_str(), platform::ErrorText(error).c_str());
}

}  // namespace

std::string SignFolder::Type() const {
    return CLxFiles().BuildSign(rows, columns, color, pixelTech, isPalette);
}

std::vector<std::string> SizeFaults(int64_t rows, int64_t columns, int columnStep) {
    std::vector<std::string> faults;
    // 2048 x 4096 is exactly 0x800000 and passes; one column step more is too much.
    if (rows * columns > kMostBulbs) faults.push_back(Format("Rows x Cols cannot be > %u", unsigned{kMostBulbs}));
    if (rows != kLeastRows && rows % kRowStep) faults.push_back("Number of rows must be 7 or a multiple of 8.\n");
    if (columns % columnStep) faults.push_back(Format("Number of columns must be a multiple of %d.\n", columnStep));
    return faults;
}

int NearestRows(int typed) {
    return typed == kLeastRows ? typed : Nearest(typed, kRowStep, kMostRows);
}

int NearestColumns(int typed) {
    return Nearest(typed, kColumnStep, kMostColumns);
}

int NextMultiple(int value, int step) {
    // Moves on even from a multiple: with 16, 20 goes to 32 and 32 to 48. With -16, 20 gives 19 /
    // -16 * -16 = 16, and 32 also goes to 16.
    return (step > 0 ? value + step : value - 1) / step * step;
}

tag_LX_PIXEL_TECH FittingPixels(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH chosen) {
    // If none of the three fits the colour, the chosen one comes back unchanged.
    for (tag_LX_PIXEL_TECH pixels : {chosen, LX_INCANDESCENT, LX_LED}) {
        if (CLxFiles::IsColorAndPixelTechValid(color, pixels)) return pixels;
    }
    return chosen;
}

std::string MakeSignFolder(std::string_view server, const SignFolder& folder) {
    const std::string failure = MakeFolderWithLibrary(platform::Join(server, folder.Name()));
    if (!folder.isPalette) {
        SignFolder palettes = folder;
        palettes.isPalette = true;
        MakeFolderWithLibrary(platform::Join(server, palettes.Name()));  // most servers have it already
    }
    return failure;
}
