// Recolouring: bulbs of an area whose levels lie in a range get others.
#pragma once

#include <cstdint>

#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/bulbdraw/bulb_picture.h"

struct BulbRange {
    SLxBulbValue low;
    SLxBulbValue high;
};

enum BulbChangeMode : uint32_t {
    kReplaceLevels = 0,  // each colour by itself, where it lies in the range
    kAddToLevels = 1,
    kReplaceColor = 2,  // all colours together, where all of them do
    kAddToColor = 3,
};

// Levels to set, or what is added to them.
struct BulbChange {
    int red = 0;
    int green = 0;
    int blue = 0;
    int white = 0;
    uint32_t mode = kReplaceLevels;  // unknown ones change nothing
};

// Right and bottom are the area's last column and row, unlike everywhere else. Quad formats are treated in squares of
// four lamps, and the area grows to whole ones. With kReplaceColor a pattern takes the place of the levels.
void DrawBulbRect(const BulbView& picture, const BulbRect& area, const BulbRange& range, const BulbChange& change,
                  const BulbPattern* pattern = nullptr);
