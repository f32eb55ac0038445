/*
 * Checks the layout of outputs, the centred video area and the commands that follow from them. The
 * first two tests run tables of signs through the functions, and the third compares a computed
 * layout with configurations written as text. The expected numbers were chosen at the edges:
 * uneven bands, outputs left without rows, and signs too large or too small for whole zoom.
 */
#include "apps/video/output_layout.h"

#include <gmock/gmock.h>

namespace video {

// Googletest finds these printers by the namespace of the argument, so they stand in video itself
// and not in the unnamed namespace below.
static void PrintTo(const BoxSettings::Size& size, std::ostream* out) {
    *out << size.rows << "x" << size.columns;
}
static void PrintTo(const BoxSettings::Place& place, std::ostream* out) {
    *out << "y" << place.y << " x" << place.x;
}

namespace {

using testing::ElementsAre;
using Size = BoxSettings::Size;
using Place = BoxSettings::Place;

// Written out again because the constant in output_layout.cpp is local to that file.
constexpr Place kNowhere = {2040, 4080};

// Sizes that a row leaves out are 0 by 0, so unused outputs are checked to be empty. In the
// quadrants, 100 rows split into 56 and 44, and 200 columns into 112 and 88.
TEST(OutputLayout, OutputsShareTheSign) {
    const struct {
        Size sign;
        int outputs;
        Orientation orientation;
        std::array<Size, 4> sizes;
        std::array<Place, 4> places;
    } kRows[] = {
        {{64, 128}, 1, kStacked, {{{64, 128}}}, {{{0, 0}, kNowhere, kNowhere, kNowhere}}},
        {{100, 64}, 3, kStacked, {{{40, 64}, {40, 64}, {20, 64}}}, {{{0, 0}, {40, 0}, {80, 0}, kNowhere}}},
        {{48, 200}, 2, kSideBySide, {{{48, 112}, {48, 88}}}, {{{0, 0}, {0, 112}, kNowhere, kNowhere}}},
        {{100, 200},
         4,
         kQuadrants,
         {{{56, 112}, {56, 88}, {44, 112}, {44, 88}}},
         {{{0, 0}, {0, 112}, {56, 0}, {56, 112}}}},
        // The bands are used up before the outputs are.
        {{20, 64}, 4, kStacked, {{{8, 64}, {8, 64}, {4, 64}, {0, 64}}}, {{{0, 0}, {8, 0}, {16, 0}, {20, 0}}}},
    };
    for (const auto& row : kRows) {
        BoxSettings box = {.sign = row.sign, .outputCount = row.outputs, .orientation = row.orientation};
        ComputeOutputLayout(box);
        EXPECT_EQ(box.outputs, row.sizes) << row.outputs;
        EXPECT_EQ(OutputPlaces(box), row.places) << row.outputs;
    }
}

// 16 by 64 is zoomed 10 times. 8 by 16 would fit 40 times, which is past the limit for whole zoom,
// so it fills the width instead: 8 * 640 / 16 = 320 rows.
TEST(OutputLayout, TheAreaHasTheProportionsOfTheSign) {
    const struct {
        Size sign;
        bool hasWholeZoom;
        Size area;
        Place place;
    } kRows[] = {
        {{16, 64}, true, {160, 640}, {160, 0}},   {{100, 200}, false, {320, 640}, {80, 0}},
        {{100, 200}, true, {300, 600}, {90, 20}}, {{200, 100}, false, {480, 240}, {0, 200}},
        {{600, 800}, true, {480, 640}, {0, 0}},  // larger than the picture
        {{8, 16}, true, {320, 640}, {80, 0}},
    };
    for (const auto& row : kRows) {
        BoxSettings box = {.sign = row.sign, .hasWholeZoom = row.hasWholeZoom};
        CenterVideoArea(box);
        EXPECT_EQ(box.area, row.area) << row.sign.rows;
        EXPECT_EQ(box.areaPlace, row.place) << row.sign.rows;
    }
}

TEST(OutputLayout, OnlyWhatIsDifferentIsSent) {
    BoxSettings box = {.sign = {48, 200}, .outputCount = 2, .orientation = kSideBySide};
    ComputeOutputLayout(box);
    // The area follows from the sign: 48 * 640 / 200 = 153 rows, placed at (480 - 153) / 2 = 163.
    // The two literals join to read "AG 0".
    const std::string same =
        "GC\r\nCS 48 200\r\nCD 163 0 153 640\r\nCI 0 0 0\r\nCI 1 0 112\r\nCI 2 2040 4080\r\nCI 3 2040 4080\r\nAG "
        "0\r\nOK\r\n";
    EXPECT_THAT(CommandsFor(box, same), ElementsAre());
    box.hasAntiGamma = true;
    // CI 0, CI 2 and CI 3 are missing from this configuration, so nothing is sent for them
    // although the layout has places for them.
    EXPECT_THAT(CommandsFor(box, "CS 48 201\nCD 0 0 153 640 CI 1 0 0 AG 0"),
                ElementsAre("CS 48 200\r", "CD 163 0 153 640\r", "CI 1 0 112\r", "AG 1\r"));
}

}  // namespace

}  // namespace video
