#include "libs/transitions/render.h"

#include <algorithm>
#include <functional>
#include <vector>

#include <gmock/gmock.h>

#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"
#include "platform/base/bytes.h"

namespace {

using testing::Each;
using Buffer = std::vector<uint8_t>;

// Signs of 16 bits a bulb on which every bulb of a picture has a value of its own, so that it is known again wherever
// it goes to.
constexpr uint16_t kOld = 0x1000;
constexpr uint16_t kNew = 0x2000;
constexpr uint16_t kLit = 0xFFFF;

struct Size {
    int rows, cols;
};

class Journey {
public:
    Journey(Size size, int32_t effect, int stepSize, bool planes)
        : m_size(size),
          m_effect(effect),
          m_stepSize(stepSize),
          m_planes(planes),
          m_shown(Picture(kOld)),
          m_next(Picture(kNew)),
          m_drawn(m_shown.size()),
          m_work(m_shown.size()) {}

    // Values of the bulbs after the next step, row by row.
    std::vector<uint16_t> Step() {
        const auto rows = static_cast<uint32_t>(m_size.rows), cols = static_cast<uint32_t>(m_size.cols);
        (m_planes ? TransPlaneRenderEffectPlanes : TransGdiRenderEffect)(
            rows, cols, 16, m_effect, m_step++, static_cast<uint32_t>(m_stepSize),
            {.previous = m_shown.data(), .output = m_drawn.data(), .next = m_next.data(), .work = m_work.data()});
        m_shown.swap(m_drawn);

        std::vector<uint16_t> values;
        ForEachBulb([&](int x, int y) { values.push_back(Value(x, y)); });
        return values;
    }

private:
    void ForEachBulb(const auto& use) const {
        for (int y = 0; y < m_size.rows; ++y)
            for (int x = 0; x < m_size.cols; ++x) use(x, y);
    }
    size_t Packed(int x, int y) const {
        return static_cast<size_t>(y) * PackedRowBytes(static_cast<uint32_t>(m_size.cols), 16) +
               2 * static_cast<size_t>(x);
    }
    size_t Plane(int plane, int x, int y) const {
        const auto rows = static_cast<uint32_t>(m_size.rows), cols = static_cast<uint32_t>(m_size.cols);
        return static_cast<size_t>(plane) * PlaneBytes(rows, cols) + static_cast<size_t>(y) * PlaneRowBytes(cols) +
               static_cast<size_t>(x / 8);
    }

    Buffer Picture(uint16_t kind) const {
        const auto rows = static_cast<uint32_t>(m_size.rows), cols = static_cast<uint32_t>(m_size.cols);
        Buffer picture(m_planes ? 16 * PlaneBytes(rows, cols) : rows * PackedRowBytes(cols, 16));
        ForEachBulb([&](int x, int y) {
            const auto value = static_cast<uint16_t>(kind | y << 6 | x);
            if (!m_planes) return platform::Store16(&picture[Packed(x, y)], value);
            for (int plane = 0; plane < 16; ++plane)
                picture[Plane(plane, x, y)] |= static_cast<uint8_t>((value >> plane & 1) << (7 - x % 8));
        });
        return picture;
    }
    uint16_t Value(int x, int y) const {
        if (!m_planes) return platform::Load16(&m_shown[Packed(x, y)]);
        unsigned value = 0;
        for (int plane = 0; plane < 16; ++plane) value |= (m_shown[Plane(plane, x, y)] >> (7 - x % 8) & 1u) << plane;
        return static_cast<uint16_t>(value);
    }

    Size m_size;
    int32_t m_effect;
    int m_stepSize;
    bool m_planes;
    uint32_t m_step = 0;
    Buffer m_shown, m_next, m_drawn, m_work;
};

uint32_t Steps(int32_t effect, Size size, int stepSize) {
    return TransDisplayedSteps(effect, static_cast<uint32_t>(size.rows), static_cast<uint32_t>(size.cols),
                               static_cast<uint32_t>(stepSize));
}

// Where each bulb comes from once the next picture has won k columns, rows or bulbs: the effects add up over their
// steps, and this is what they must have come to.
constexpr int W = 32, H = 16, cx = W / 2, cy = H / 2, kZooms = 2;

uint16_t Old(int x, int y) {
    return static_cast<uint16_t>(kOld | y << 6 | x);
}
uint16_t New(int x, int y) {
    return static_cast<uint16_t>(kNew | y << 6 | x);
}
int FromMiddle(int y) {
    return y < cy ? cy - 1 - y : y - cy;
}
uint16_t Page(int x, int y, int k, int fromSide, int fromEnd) {
    const int side = 8 * k;
    if (fromSide >= side || fromEnd >= side) return Old(x, y);
    return fromSide + fromEnd < side - 1 ? New(x, y) : kLit;
}
uint16_t Splice(int x, int y, int k, int strip) {
    if (x / strip % 2 == 0) return y < k ? New(x, y + H - k) : Old(x, y - k);
    return y < H - k ? Old(x, y + k) : New(x, y + k - H);
}
// Zooms go by eight columns at once; v are the rows that they have won.
uint16_t Grown(int x, int y, int k, int first, int v, int dy) {
    if (x < cx - 8 * k || x >= cx + 8 * k || y < first || y >= first + v) return Old(x, y);
    return New(x < cx ? x - cx + 8 * k : x + cx - 8 * k, y + dy);
}
uint16_t Shrunk(int x, int y, int k, int first, int end, int dy) {
    if (x < 8 * k || x >= W - 8 * k || y < first || y >= end) return New(x, y);
    return Old(x < cx ? x - 8 * k : x + 8 * k, y + dy);
}

struct {
    int32_t effect;
    uint16_t (*bulb)(int x, int y, int k);
} constexpr kMovements[] = {
    {kTransVenetianLeft, [](int x, int y, int k) { return x % 8 >= 8 - k ? New(x, y) : Old(x, y); }},
    {kTransVenetianRight, [](int x, int y, int k) { return x % 8 < k ? New(x, y) : Old(x, y); }},
    {kTransVenetianUp, [](int x, int y, int k) { return y % 8 >= 8 - k ? New(x, y) : Old(x, y); }},
    {kTransVenetianDown, [](int x, int y, int k) { return y % 8 < k ? New(x, y) : Old(x, y); }},
    {kTransRollLeft, [](int x, int y, int k) { return x < W - k ? Old(x, y) : New(x + k - W, y); }},
    {kTransRollRight, [](int x, int y, int k) { return x >= k ? Old(x, y) : New(x + W - k, y); }},
    {kTransRollUp, [](int x, int y, int k) { return y < H - k ? Old(x, y) : New(x, y + k - H); }},
    {kTransRollDown, [](int x, int y, int k) { return y >= k ? Old(x, y) : New(x, y + H - k); }},
    {kTransScrollLeft, [](int x, int y, int k) { return x < W - k ? Old(x + k, y) : New(x + k - W, y); }},
    {kTransScrollRight, [](int x, int y, int k) { return x >= k ? Old(x - k, y) : New(x + W - k, y); }},
    {kTransScrollUp, [](int x, int y, int k) { return y < H - k ? Old(x, y + k) : New(x, y + k - H); }},
    {kTransScrollDown, [](int x, int y, int k) { return y >= k ? Old(x, y - k) : New(x, y + H - k); }},
    {kTransWandLeft, [](int x, int y, int k) { return x < W - k ? Old(x, y) : New(x, y); }},
    {kTransWandRight, [](int x, int y, int k) { return x >= k ? Old(x, y) : New(x, y); }},
    {kTransWandUp, [](int x, int y, int k) { return y < H - k ? Old(x, y) : New(x, y); }},
    {kTransWandDown, [](int x, int y, int k) { return y >= k ? Old(x, y) : New(x, y); }},
    {kTransWandIn, [](int x, int y, int k) { return x >= k && x < W - k ? Old(x, y) : New(x, y); }},
    {kTransWandOut, [](int x, int y, int k) { return x < cx - k || x >= cx + k ? Old(x, y) : New(x, y); }},
    {kTransWandClose, [](int x, int y, int k) { return y >= k && y < H - k ? Old(x, y) : New(x, y); }},
    {kTransWandOpen, [](int x, int y, int k) { return y < cy - k || y >= cy + k ? Old(x, y) : New(x, y); }},
    {kTransUnveilLeft, [](int x, int y, int k) { return x < W - k ? Old(x + k, y) : New(x, y); }},
    {kTransUnveilRight, [](int x, int y, int k) { return x >= k ? Old(x - k, y) : New(x, y); }},
    {kTransUnveilUp, [](int x, int y, int k) { return y < H - k ? Old(x, y + k) : New(x, y); }},
    {kTransUnveilDown, [](int x, int y, int k) { return y >= k ? Old(x, y - k) : New(x, y); }},
    {kTransUnveilIn,
     [](int x, int y, int k) { return x < k || x >= W - k ? New(x, y) : Old(x < cx ? x - k : x + k, y); }},
    {kTransUnveilOut,
     [](int x, int y, int k) { return x >= cx - k && x < cx + k ? New(x, y) : Old(x < cx ? x + k : x - k, y); }},
    {kTransUnveilClose,
     [](int x, int y, int k) { return y < k || y >= H - k ? New(x, y) : Old(x, y < cy ? y - k : y + k); }},
    {kTransUnveilOpen,
     [](int x, int y, int k) { return y >= cy - k && y < cy + k ? New(x, y) : Old(x, y < cy ? y + k : y - k); }},
    {kTransZoomTopOut, [](int x, int y, int k) { return Grown(x, y, k, 0, H * k / kZooms, H - H * k / kZooms); }},
    {kTransZoomCenterOut,
     [](int x, int y, int k) {
         const int v = cy * k / kZooms;
         return Grown(x, y, k, cy - v, 2 * v, y < cy ? v - cy : cy - v);
     }},
    {kTransZoomBottomOut,
     [](int x, int y, int k) { return Grown(x, y, k, H - H * k / kZooms, H * k / kZooms, H * k / kZooms - H); }},
    {kTransZoomTopIn, [](int x, int y, int k) { return Shrunk(x, y, k, 0, H - H * k / kZooms, H / kZooms * k); }},
    {kTransZoomCenterIn,
     [](int x, int y, int k) {
         const int v = cy * k / kZooms;
         return Shrunk(x, y, k, v, H - v, y < cy ? -v : v);
     }},
    {kTransZoomBottomIn, [](int x, int y, int k) { return Shrunk(x, y, k, H * k / kZooms, H, -H / kZooms * k); }},
    {kTransPageturnBottomLeft, [](int x, int y, int k) { return Page(x, y, k, x, H - 1 - y); }},
    {kTransPageturnBottomRight, [](int x, int y, int k) { return Page(x, y, k, W - 1 - x, H - 1 - y); }},
    {kTransPageturnTopLeft, [](int x, int y, int k) { return Page(x, y, k, x, y); }},
    {kTransPageturnTopRight, [](int x, int y, int k) { return Page(x, y, k, W - 1 - x, y); }},
    {kTransSpliceNarrow, [](int x, int y, int k) { return Splice(x, y, k, 8); }},
    {kTransSpliceWide, [](int x, int y, int k) { return Splice(x, y, k, 16); }},
    {kTransWandDiamondOut,
     [](int x, int y, int k) {
         const int width = k - FromMiddle(y);
         return x >= cx - width && x < cx + width ? New(x, y) : Old(x, y);
     }},
    {kTransWandDiamondIn,
     [](int x, int y, int k) {
         const int width = (H + W) / 2 - k - FromMiddle(y);
         return x >= cx - width && x < cx + width ? Old(x, y) : New(x, y);
     }},
};

TEST(Render, StepsAddUpToTheMovementOfTheEffect) {
    for (const auto& movement : kMovements) {
        Journey journey({H, W}, movement.effect, 1, false);
        for (int k = 1; k <= static_cast<int>(Steps(movement.effect, {H, W}, 1)); ++k) {
            std::vector<uint16_t> expected;
            for (int y = 0; y < H; ++y)
                for (int x = 0; x < W; ++x) expected.push_back(movement.bulb(x, y, k));
            ASSERT_EQ(journey.Step(), expected) << TransEntryName(movement.effect) << " after " << k;
        }
    }
}

TEST(Render, LargerStepsOfAnEffectPassTheSamePictures) {
    for (const auto& movement : kMovements) {
        for (const int size : {2, 4}) {
            if (movement.effect >= kTransPageturnBottomLeft && movement.effect <= kTransPageturnTopRight) continue;
            if (movement.effect >= kTransWandDiamondOut) continue;  // these show the first bulbs of each step
            Journey fine({H, W}, movement.effect, 1, false), coarse({H, W}, movement.effect, size, false);
            for (uint32_t step = 0; step < Steps(movement.effect, {H, W}, size); ++step) {
                std::vector<uint16_t> expected;
                for (int i = 0; i < size; ++i) expected = fine.Step();
                ASSERT_EQ(coarse.Step(), expected) << TransEntryName(movement.effect) << ' ' << size << ' ' << step;
            }
        }
    }
}

TEST(Render, BitPlanesAndPackedPixelsShowTheSame) {
    for (const Size size : {Size{7, 48}, Size{16, 32}, Size{19, 64}}) {
        for (int32_t effect = 0; effect < kTransFade; ++effect) {
            for (const int stepSize : {1, 2, 3, 8, 16}) {
                Journey planes(size, effect, stepSize, true), packed(size, effect, stepSize, false);
                for (uint32_t step = 0; step < Steps(effect, size, stepSize); ++step)
                    ASSERT_EQ(planes.Step(), packed.Step())
                        << TransEntryName(effect) << ' ' << size.rows << ' ' << stepSize << ' ' << step;
            }
        }
    }
}

}  // namespace
