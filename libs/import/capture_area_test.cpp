#include "libs/import/capture_area.h"

#include <ostream>
#include <random>

#include <gtest/gtest.h>

using platform::Rect;

void PrintTo(const CaptureArea& area, std::ostream* out) {
    *out << area.x << ", " << area.y << ": " << area.width << " x " << area.height
         << (area.mode == SizeMode::Percent ? " %" : "");
}
namespace platform {
bool operator==(const Rect& a, const Rect& b) {
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
}
void PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.x << ", " << rect.y << ": " << rect.width << " x " << rect.height;
}
}  // namespace platform

namespace {

constexpr CaptureBounds kPhoto{640, 480, 80, 16};

CaptureArea Area(int x, int y, int width, int height, SizeMode mode = SizeMode::Pixels) {
    return {x, y, width, height, mode};
}
CaptureArea Free(int x, int y, int width, int height, SizeMode mode = SizeMode::Pixels) {
    CaptureArea area{x, y, width, height, mode};
    area.keepAspect = false;
    return area;
}

TEST(CaptureArea, BecomesARectangle) {
    constexpr SizeMode kPercent = SizeMode::Percent;
    EXPECT_EQ(RectOf(Area(0, 0, 100, 100, kPercent), kPhoto), (Rect{0, 0, 640, 480}));
    EXPECT_EQ(RectOf(Area(10, 20, 33, 33, kPercent), kPhoto), (Rect{10, 20, 211, 158}));
    EXPECT_EQ(RectOf(Area(600, -20, 80, 16), kPhoto), (Rect{600, -20, 40, 16}));
    EXPECT_EQ(RectOf(Area(640, 0, 80, 16), kPhoto).width, 0);
    CaptureArea beyond = Area(600, 0, 200, 200, kPercent);
    beyond.constrain = false;
    EXPECT_EQ(RectOf(beyond, kPhoto), (Rect{600, 0, 1280, 960}));
}

TEST(CaptureArea, FieldsFollowEachOther) {
    const CaptureArea start = SignSized({}, kPhoto);
    EXPECT_EQ(start, Area(280, 232, 80, 16));
    EXPECT_EQ(SignSized({}, {40, 8, 80, 16}), Area(0, 0, 80, 16));

    EXPECT_EQ(WithWidth(start, 160, kPhoto), Area(280, 232, 160, 32));
    EXPECT_EQ(WithHeight(start, 8, kPhoto), Area(280, 232, 40, 8));
    EXPECT_EQ(WithHeight(start, 5, {640, 480, 96, 48}).width, 10);
    EXPECT_EQ(WithWidth(start, 3, kPhoto), Area(280, 232, 3, 1));
    EXPECT_EQ(WithWidth(Free(0, 0, 80, 16), 1000000, kPhoto), Free(0, 0, 1280, 16));

    EXPECT_EQ(WithPlace(start, 640, 481, kPhoto), Area(640, 479, 80, 16));
    EXPECT_EQ(WithPlace(start, -5, -100000, kPhoto), Area(-5, -479, 80, 16));

    const CaptureArea percent = WithMode(start, SizeMode::Percent, kPhoto);
    EXPECT_EQ(percent, Area(280, 232, 12, 3, SizeMode::Percent));
    EXPECT_EQ(WithWidth(percent, 50, kPhoto).height, 13);  // 320 x 64 pixels
    EXPECT_EQ(WithHeight(percent, 10, kPhoto).width, 37);
    EXPECT_EQ(WithMode(percent, SizeMode::Pixels, kPhoto), Area(280, 232, 76, 14));
    EXPECT_EQ(WithMode(start, SizeMode::Percent, {30000, 30000, 80, 16}).width, 1);

    EXPECT_EQ(WithAspect(Free(3, 4, 50, 50, SizeMode::Percent), true, kPhoto), Area(3, 4, 80, 16));
    EXPECT_EQ(WithAspect(Area(3, 4, 50, 10), false, kPhoto), Free(3, 4, 50, 10));

    const CaptureArea centered = WithAutoCenter(Area(0, 0, 80, 16), true, kPhoto);
    EXPECT_EQ(centered.x, 280);
    EXPECT_EQ(WithWidth(centered, 160, kPhoto).x, 240);
    EXPECT_EQ(WithMode(centered, SizeMode::Percent, kPhoto).x, 282);
}

// Whatever else is changed: there is as much of the picture on one side as on the other.
TEST(CaptureArea, StaysInTheMiddle) {
    std::mt19937 random(1);
    const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
    for (int run = 0; run < 2000; ++run) {
        const CaptureBounds bounds{1 + upTo(300), 1 + upTo(300), 1 + upTo(100), 1 + upTo(50)};
        CaptureArea area = WithPlace(SignSized({}, bounds), upTo(300), upTo(300), bounds);
        area = WithAutoCenter(area, true, bounds);
        for (int step = 0; step < 5; ++step) {
            const int what = upTo(5), number = 1 + upTo(150);
            area = what == 0   ? WithMode(area, static_cast<SizeMode>(upTo(1)), bounds)
                   : what == 1 ? WithAspect(area, upTo(1), bounds)
                   : what == 2 ? WithWidth(area, number, bounds)
                   : what == 3 ? WithHeight(area, number, bounds)
                   : what == 4 ? Grown(area, 4, -4, bounds)
                               : Moved(area, 1, 1, bounds);
            const Rect rect = RectOf(area, bounds);
            ASSERT_NEAR(rect.x, bounds.width - rect.x - rect.width, 1) << testing::PrintToString(area);
            ASSERT_NEAR(rect.y, bounds.height - rect.y - rect.height, 1) << testing::PrintToString(area);
        }
    }
}

TEST(CaptureArea, FollowsTheArrowKeys) {
    EXPECT_EQ(Moved(Area(2, 0, 80, 16), -4, 4, kPhoto), Area(0, 4, 80, 16));
    EXPECT_EQ(Grown(Area(0, 0, 80, 16), 5, 0, kPhoto), Area(0, 0, 85, 17));
    EXPECT_EQ(Grown(Free(0, 0, 640, 1), 4, -4, kPhoto), Free(0, 0, 640, 1));
}

TEST(CaptureDrag, DrawsAndMoves) {
    const CaptureArea area = Free(100, 100, 80, 16);
    struct Case {
        CaptureArea area;
        platform::Point from, to;
        CaptureArea after;
    };
    const Case cases[] = {
        {area, {10, 10}, {60, 30}, Free(10, 10, 50, 20)},
        {area, {60, 30}, {10, 10}, Free(10, 10, 50, 20)},
        {area, {600, 400}, {9999, 9999}, Free(600, 400, 39, 79)},
        {area, {10, 10}, {10, 10}, area},
        {area, {10, 10}, {50, 10}, area},
        {area, {110, 110}, {115, 100}, Free(105, 90, 80, 16)},
        {area, {180, 116}, {0, 0}, Free(0, 0, 80, 16)},
        {Area(0, 0, 8, 2), {100, 100}, {292, 101}, Area(100, 100, 192, 38)},
        {Free(600, 0, 80, 16), {610, 5}, {510, 5}, Free(500, 0, 80, 16)},
        {Free(0, 0, 50, 50, SizeMode::Percent), {5, 5}, {15, 5}, Free(10, 0, 320, 240)},
        {Free(0, 0, 50, 50, SizeMode::Percent), {5, 5}, {5, 5}, Free(0, 0, 50, 50, SizeMode::Percent)},
    };
    for (const Case& test : cases) EXPECT_EQ(CaptureDrag(test.area, kPhoto, test.from).End(test.to), test.after);
}

}  // namespace
