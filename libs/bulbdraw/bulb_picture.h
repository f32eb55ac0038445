// Bulbs with all that it takes to read them, and rectangles of them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "libs/bulbconv/bulb_layers.h"
#include "libs/bulbdraw/bulb_pixel.h"
#include "platform/picture/bitmap.h"

// Right and bottom are the first column and row outside. Dragged shapes may have their sides exchanged.
struct BulbRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
    bool Contains(int column, int row) const { return left <= column && column < right && top <= row && row < bottom; }
    BulbRect Normalized() const {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }
    BulbRect Grown(int by) const { return {left - by, top - by, right + by, bottom + by}; }
    BulbRect Moved(int columns, int rows) const { return {left + columns, top + rows, right + columns, bottom + rows}; }

    // To whole squares of four lamps.
    BulbRect Even() const { return {left & ~1, top & ~1, (right + 1) & ~1, (bottom + 1) & ~1}; }

    operator platform::Rect() const { return {left, top, Width(), Height()}; }
    bool operator==(const BulbRect&) const = default;
};

constexpr BulbRect Common(const BulbRect& a, const BulbRect& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

struct BulbSize {
    int width = 0;
    int height = 0;
};

inline BulbRect WholeOf(const SLxBulbLayout& layout) {
    return {0, 0, static_cast<int>(layout.columns), static_cast<int>(layout.rows)};
}

// Somebody else's bulbs.
struct MutableBulbView {
    SLxBulbLayout layout;
    void* bulbs = nullptr;

    platform::Pixels Layer(uint32_t i) const { return BulbLayer(bulbs, layout, i); }
    uint32_t Layers() const { return BulbLayers(layout.color); }
};
struct ConstBulbView {
    SLxBulbLayout layout;
    const void* bulbs = nullptr;

    ConstBulbView(const SLxBulbLayout& of, const void* at) : layout(of), bulbs(at) {}
    ConstBulbView(const MutableBulbView& view) : layout(view.layout), bulbs(view.bulbs) {}

    platform::ConstPixels Layer(uint32_t i) const { return BulbLayer(bulbs, layout, i); }
};

// As people see them, a pixel for each, in this process's colours. Empty for a size or format that no sign has.
platform::Bitmap ShownBulbs(const ConstBulbView& bulbs);

// Bulbs of its own, all dark at first.
struct BulbPicture {
    SLxBulbLayout layout;
    std::vector<uint8_t> bulbs;

    BulbPicture() = default;
    BulbPicture(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color)
        : layout(rows, columns, color), bulbs(layout.size) {}

    operator MutableBulbView() { return {layout, bulbs.data()}; }
    operator ConstBulbView() const { return {layout, bulbs.data()}; }
    bool operator==(const BulbPicture&) const = default;
};
