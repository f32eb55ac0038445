// How a video box divides the picture of a camera among the outputs of a sign, and the commands that tell it so.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace video {

inline constexpr int kFrameRows = 480, kFrameColumns = 640;  // of the camera's picture

enum Orientation {
    kStacked,     // bands one above another
    kSideBySide,  // bands one beside another
    kQuadrants,   // two by two
};

struct BoxSettings {
    struct Size {
        int32_t rows = 0, columns = 0;

        bool operator==(const Size&) const = default;
    };
    struct Place {
        int32_t y = 0, x = 0;

        bool operator==(const Place&) const = default;
    };

    Size sign{64, 128};
    int32_t outputCount = 1;
    Orientation orientation = kStacked;
    std::array<Size, 4> outputs = {};

    Place areaPlace = {};  // what of the picture is shown
    Size area = {};
    bool isCentered = true;
    bool hasWholeZoom = false;  // a lamp shows a square of whole pixels

    bool hasAntiGamma = false;
};

// The sizes of the outputs by that of the sign, and the area with it.
void ComputeOutputLayout(BoxSettings& box);

// The middle of the picture in the proportions of the sign, unless the person has chosen the area.
void CenterVideoArea(BoxSettings& box);

// Where the outputs lie on the sign. Those that are not used lie where no sign reaches.
std::array<BoxSettings::Place, 4> OutputPlaces(const BoxSettings& box);

// What the box needs to be told after it has told its configuration. What that leaves out, the box doesn't know.
std::vector<std::string> CommandsFor(const BoxSettings& box, std::string_view configuration);

}  // namespace video
