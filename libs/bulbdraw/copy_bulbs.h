// Rectangles of bulbs copied, scaled, combined and converted between pictures of any size and format.
#pragma once

#include <cstdint>

#include "libs/bulbdraw/bulb_picture.h"

// How copied bulbs meet those that are there, bit by bit. Settings and text frames store the numbers.
enum BulbDrawMode : uint32_t {
    kDrawCopy = 0,
    kDrawAdd = 1,
    kDrawOutline = 2,  // lit bulbs, with a dark outline around them
    kDrawSubtract = 3,
    kDrawMask = 4,
    kDrawInvert = 5,
};

struct BulbCopy {
    uint32_t drawMode = kDrawCopy;  // unknown ones copy
    int outlineWidth = 0;
    bool mergeQuads = false;  // squares of four lamps become single bulbs in formats that mix colours
    bool pairMode = false;    // squares of four bulbs stay together
};

// Whether pictures of one format go to the other in whole squares of four bulbs, so that each keeps its colour.
constexpr bool CopiesSquares(tag_LX_SIGN_COLOR from, tag_LX_SIGN_COLOR to) {
    return KindOf(from) == BulbKind::Quad || KindOf(to) == BulbKind::Quad;
}

// Copies an area onto another one. Scaling takes the nearest bulb to the left and above.
void StretchBulbRect(const ConstBulbView& from, const BulbRect& fromArea, const MutableBulbView& to,
                     const BulbRect& toArea, const BulbCopy& how = {});

// Moves an area of a picture within it. Where it was, the picture gets dark.
void StretchBulbPlanes(const MutableBulbView& picture, const BulbRect& fromArea, const BulbRect& toArea,
                       const BulbCopy& how = {});

void ClearBulbs(const MutableBulbView& picture, const BulbRect& area);

// The whole picture in another format, of the same size. With `mergeQuads` half as wide and high where both formats
// allow it.
BulbPicture ConvertBulbs(const ConstBulbView& picture, tag_LX_SIGN_COLOR color, bool mergeQuads = false);
