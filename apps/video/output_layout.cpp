/*
 * Works out how a sign is split among up to four outputs and which part of the camera's picture it
 * shows, then turns the result into commands. ComputeOutputLayout fills in the sizes and the area,
 * OutputPlaces derives the positions from those sizes, and CommandsFor compares it all with what
 * the box has reported. Sizes must therefore be set before places or commands are asked for. All
 * arithmetic is in whole numbers, and rows and columns of the sign must not be zero.
 */
#include "apps/video/output_layout.h"

#include <algorithm>

#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"

namespace video {

using platform::Format;

namespace {

constexpr BoxSettings::Place kOffSign = {2040, 4080};

constexpr int32_t RoundUp(int32_t size, int32_t multiple) {
    return (size + multiple - 1) / multiple * multiple;
}

// Equal bands in whole multiples; the last one takes what is left.
int32_t BandSize(int32_t size, int32_t count, int32_t multiple, int32_t band) {
    // 100 rows in 3 bands of multiples of 8: 33 is rounded up to 40, which gives 40, 40 and 20. 20
    // rows in 4 bands give 8, 8, 4 and 0. As the share is rounded down first, the last band can
    // also be the largest: 67 rows in 4 bands give 16, 16, 16 and 19.
    if (count == 1) return size;
    const int32_t whole = RoundUp(size / count, multiple);
    const int32_t left = std::max(size - band * whole, 0);
    return band == count - 1 ? left : std::min(whole, left);
}

}  // namespace

void ComputeOutputLayout(BoxSettings& box) {
    const auto [rows, columns] = box.sign;
    // Outputs past outputCount stay at 0 by 0. The count must not exceed 4, the length of the
    // array.
    box.outputs = {};
    for (int i = 0; i < box.outputCount; ++i) {
        auto& output = box.outputs[i];
        if (box.orientation == kStacked) output = {BandSize(rows, box.outputCount, 8, i), columns};
        if (box.orientation == kSideBySide) output = {rows, BandSize(columns, box.outputCount, 16, i)};
        if (box.orientation == kQuadrants) output = {BandSize(rows, 2, 8, i / 2), BandSize(columns, 2, 16, i % 2)};
    }
    CenterVideoArea(box);
}

void CenterVideoArea(BoxSettings& box) {
    if (!box.isCentered) return;
    const auto [rows, columns] = box.sign;
    // A sign wider than 4:3 takes the full width of the picture, any other the full height. 48 by
    // 200 gives 48 * 640 / 200 = 153 rows, rounded down.
    if (columns * 3 > rows * 4)
        box.area = {rows * kFrameColumns / columns, kFrameColumns};
    else
        box.area = {kFrameRows, columns * kFrameRows / rows};
    // 100 by 200 fits 4 times in height and 3 times in width, so the zoom is 3 and the area 300 by
    // 600. A sign larger than the picture gets 0 here and keeps the area from above.
    const int32_t zoom = std::min(kFrameRows / rows, kFrameColumns / columns);
    constexpr int32_t kMostZoom = 15;  // smaller signs are zoomed by whatever fits
    if (box.hasWholeZoom && zoom >= 1 && zoom < kMostZoom) box.area = {rows * zoom, columns * zoom};
    box.areaPlace = {(kFrameRows - box.area.rows) / 2, (kFrameColumns - box.area.columns) / 2};
}

std::array<BoxSettings::Place, 4> OutputPlaces(const BoxSettings& box) {
    std::array<BoxSettings::Place, 4> places;
    places.fill(kOffSign);
    places[0] = {0, 0};
    for (int i = 1; i < box.outputCount; ++i) {
        // Each band begins where the one before it ends, so the places must be worked out in
        // ascending order.
        const BoxSettings::Size& before = box.outputs[i - 1];
        if (box.orientation == kStacked) places[i] = {places[i - 1].y + before.rows, 0};
        if (box.orientation == kSideBySide) places[i] = {0, places[i - 1].x + before.columns};
        // Output 0 alone fixes both dividing lines: 1 lies to its right, 2 below it and 3 across
        // the corner.
        if (box.orientation == kQuadrants)
            places[i] = {i / 2 ? box.outputs[0].rows : 0, i % 2 ? box.outputs[0].columns : 0};
    }
    return places;
}

std::vector<std::string> CommandsFor(const BoxSettings& box, std::string_view configuration) {
    std::vector<std::string> commands;
    const auto tell = [&](const auto& known, const auto& wanted, std::string command) {
        // A setting missing from the configuration is passed over, and one that differs in a
        // single number is sent whole.
        if (known && *known != wanted) commands.push_back(std::move(command));
    };
    const std::array size = {box.sign.rows, box.sign.columns};
    tell(FindNumbers<2>(configuration, "CS"), size, Format("CS %d %d\r", size[0], size[1]));
    const std::array area = {box.areaPlace.y, box.areaPlace.x, box.area.rows, box.area.columns};
    tell(FindNumbers<4>(configuration, "CD"), area, Format("CD %d %d %d %d\r", area[0], area[1], area[2], area[3]));
    // All four places are compared, so an output that has gone out of use is moved off the sign
    // too.
    for (int i = 0; const auto& [y, x] : OutputPlaces(box)) {
        const std::string item = Format("CI %d", i++);
        tell(FindNumbers<2>(configuration, item), std::array{y, x}, Format("%s %d %d\r", item.c_str(), y, x));
    }
    const auto antiGamma = FindNumbers<1>(configuration, "AG");
    // Any number but 0 counts as on, so a box that reports another one than 1 isn't told again.
    if (antiGamma && (antiGamma->front() != 0) != box.hasAntiGamma)
        commands.push_back(Format("AG %d\r", box.hasAntiGamma ? 1 : 0));
    return commands;
}

}  // namespace video
