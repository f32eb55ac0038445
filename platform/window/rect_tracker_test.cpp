/*
 * Drags a small rectangle about and checks where it ends up, then which cursor is shown at chosen
 * points. Pointers are in pixels and results in units, ten pixels each, so the rectangle covers 20
 * to 60 across and 20 to 50 down on the screen. Each case starts with a fresh tracker.
 */
#include "platform/window/rect_tracker.h"

#include <vector>

#include <gtest/gtest.h>

namespace platform {
namespace {

// A rectangle of 4 by 3 units at (2, 2), each 10 pixels large.
RectTracker Tracker() {
    RectTracker tracker;
    tracker.rect = {2, 2, 4, 3};
    tracker.scale = 10;
    tracker.picture = {0, 0, 20, 10};
    return tracker;
}

std::vector<int> Numbers(const QRect& rect) {
    // All empty rectangles count as equal. A click leaves one of size 0 at the place clicked,
    // which must match the plain {} of its case.
    if (rect.isEmpty()) return {};
    return {rect.x(), rect.y(), rect.width(), rect.height()};
}

struct Case {
    const char* what;
    QPointF from, to;
    QRect result;
    int step = 1;
};

TEST(RectTracker, FollowsTheMouse) {
    // For the corner, the pointer goes from unit (6, 5) to (9, 7), which is 3 across and 2 down,
    // so 4 by 3 becomes 7 by 5.
    const Case cases[] = {
        {"moves by its inside", {40, 35}, {65, 12}, {4, 0, 4, 3}},
        {"leaves the picture when moved", {40, 35}, {5, 35}, {-2, 2, 4, 3}},
        {"moves by its border", {30, 20}, {40, 40}, {3, 4, 4, 3}},
        {"grows by a corner", {60, 50}, {90, 71}, {2, 2, 7, 5}},
        {"grows by an edge alone", {20, 35}, {1, 99}, {0, 2, 6, 3}},
        {"turns over", {60, 35}, {5, 35}, {0, 2, 2, 3}},
        {"is drawn anew", {100, 60}, {121, 85}, {10, 6, 2, 2}},
        {"is drawn to the left and upwards, inside the picture", {100, 60}, {-50, -50}, {0, 0, 10, 6}},
        {"is gone after a click beside it", {100, 60}, {101, 61}, {}},
        {"keeps to pairs when moved", {40, 35}, {50, 35}, {2, 2, 4, 3}, 2},
        {"widens to pairs when drawn", {110, 70}, {140, 80}, {10, 6, 4, 2}, 2},
    };
    for (const Case& one : cases) {
        RectTracker tracker = Tracker();
        tracker.step = one.step;
        tracker.Press(one.from);
        // The detour turns the rectangle over or moves it far off, and would show in the result if
        // Drag() went on from the last position.
        tracker.Drag({0, 0});  // the way does not matter
        tracker.Drag(one.to);
        EXPECT_EQ(Numbers(tracker.rect), Numbers(one.result)) << one.what;
    }
}

TEST(RectTracker, ShowsWhatThePointerWillDo) {
    RectTracker tracker = Tracker();
    EXPECT_EQ(tracker.Cursor({20, 20}).shape(), Qt::SizeFDiagCursor);
    EXPECT_EQ(tracker.Cursor({60, 35}).shape(), Qt::SizeHorCursor);
    EXPECT_EQ(tracker.Cursor({40, 35}).shape(), Qt::SizeAllCursor);
    EXPECT_EQ(tracker.Cursor({90, 90}).shape(), Qt::CrossCursor);
    tracker.hasHandles = false;
    // The same point was a corner handle above; without handles it is part of the border.
    EXPECT_EQ(tracker.GripAt({20, 20}), RectTracker::Border);
}

}  // namespace
}  // namespace platform
