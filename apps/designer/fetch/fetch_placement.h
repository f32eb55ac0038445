// Where the pictures of another sequence come to lie in frames of this one, in bulbs.
#pragma once

#include <Qt>

#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

class FetchPlacement {
public:
    FetchPlacement() = default;
    FetchPlacement(BulbSize source, BulbSize target);  // in its own size, in the middle

    const BulbRect& Area() const { return m_area; }
    void MoveTo(int left, int top);
    void SetWidth(int width);
    void SetHeight(int height);
    void Pull(const BulbRect& area);  // by hand

    // What a key does: arrows move, with Ctrl farther, or while it stretches they pull an edge outwards; with Shift,
    // too, inwards. False for one that does nothing.
    bool Key(int key, Qt::KeyboardModifiers held);

    bool stretches = false;  // the size may be changed
    bool keepsAspect = false;

    // Whole squares of four lamps stay together, so that each lamp keeps its colour.
    void KeepSquares(bool keeps);
    int Step() const { return m_step; }

private:
    void Set(const BulbRect& area);

    BulbSize m_source, m_target;
    BulbRect m_area;
    int m_step = 1;
};

}  // namespace designer
