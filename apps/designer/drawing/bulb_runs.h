// Which bulbs lines, curves and shapes cover, as runs of rows. Runs may overlap and may leave the frame.
#pragma once

#include <span>
#include <vector>

#include "libs/bulbdraw/bulb_picture.h"
#include "platform/picture/pixels.h"

namespace designer {

struct BulbRun {
    int row;
    int left;
    int right;  // the first bulb after it

    bool operator==(const BulbRun&) const = default;
};
using BulbRuns = std::vector<BulbRun>;

// Sorts runs and joins those that meet, so that bulbs covered many times are painted once.
void Join(BulbRuns& runs);

enum class Cap { Flat, Square, Round };

struct Pen {
    int width = 1;  // 0 is 1
    Cap cap = Cap::Flat;
};

// Both ends are covered.
void AddLine(BulbRuns& runs, platform::Point first, platform::Point last, const Pen& pen);

// A curve from the first of four points to the last, drawn towards the two between them.
void AddCurve(BulbRuns& runs, std::span<const platform::Point, 4> points, int width);

// What a pen of this width leaves free inside of a rectangle or ellipse.
BulbRect InsideOf(const BulbRect& area, int width);

void AddRect(BulbRuns& runs, const BulbRect& area);
void AddRectOutline(BulbRuns& runs, const BulbRect& area, int width);

// Inscribed in the area.
void AddEllipse(BulbRuns& runs, const BulbRect& area);
void AddEllipseOutline(BulbRuns& runs, const BulbRect& area, int width);

}  // namespace designer
