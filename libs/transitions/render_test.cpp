/*
 * Plays effects step by step and compares each bulb with a formula, a table or the other picture
 * format. Many tests use a helper that keeps the buffers of one sign, hands each output back as
 * the previous picture and returns bulb values that tell which picture and place they came from.
 * The formulas give the state after k steps directly, while the engine works on from its former
 * output, so a slip in one step can show up in later ones. Further tests cover steps past the end
 * and writing outside the buffers.
 */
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
// Row and column take the low 12 bits, which keeps them clear of the bits of kOld and kNew as long
// as a sign has at most 64 rows and 64 columns.
constexpr uint16_t kNew = 0x2000;
// No bulb of either picture has this value; it marks the fold of a turning page.
constexpr uint16_t kLit = 0xFFFF;

struct Size {
    int rows, cols;
};

// Plays one effect as a caller does: step numbers count up from 0, and the output of a step
// becomes the previous picture of the next. The work buffer lives as long as the journey, because
// the slot machine needs it from its first step to its last.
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

        // Read by position and not by byte, so that planes and packed pixels can be compared and
        // padding plays no part.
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
    // Offset of the byte that holds the bulb in this plane. Within it the leftmost bulb is the
    // highest bit, hence the shifts by 7 - x % 8 where it is used.
    size_t Plane(int plane, int x, int y) const {
        const auto rows = static_cast<uint32_t>(m_size.rows), cols = static_cast<uint32_t>(m_size.cols);
        return static_cast<size_t>(plane) * PlaneBytes(rows, cols) + static_cast<size_t>(y) * PlaneRowBytes(cols) +
               static_cast<size_t>(x / 8);
    }

    Buffer Picture(uint16_t kind) const {
        const auto rows = static_cast<uint32_t>(m_size.rows), cols = static_cast<uint32_t>(m_size.cols);
        Buffer picture(m_planes ? 16 * PlaneBytes(rows, cols) : rows * PackedRowBytes(cols, 16));
        ForEachBulb([&](int x, int y) {
            // The bulb in column 3 of row 2 of the new picture gets 0x2000 | 2 << 6 | 3 = 0x2083.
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

    // Size and format must be declared before the buffers: members are initialized in this order,
    // and Picture reads both.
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
// Counts rows from the middle line: rows 7 and 8 both have 0, rows 0 and 15 have 7.
int FromMiddle(int y) {
    return y < cy ? cy - 1 - y : y - cy;
}
// The page is turned back within a square of 8 * k bulbs at its corner. With k = 1 the bulb at
// distances 3 and 3 is new, as 6 < 7, while the one at 3 and 4 lies on the fold and is lit, like
// the rest of the square.
uint16_t Page(int x, int y, int k, int fromSide, int fromEnd) {
    const int side = 8 * k;
    if (fromSide >= side || fromEnd >= side) return Old(x, y);
    return fromSide + fromEnd < side - 1 ? New(x, y) : kLit;
}
// Even strips move down and odd ones up, each with the new picture behind it: after 1 step, row 0
// of an even strip shows the last row of the new picture.
uint16_t Splice(int x, int y, int k, int strip) {
    if (x / strip % 2 == 0) return y < k ? New(x, y + H - k) : Old(x, y - k);
    return y < H - k ? Old(x, y + k) : New(x, y + k - H);
}
// Zooms go by eight columns at once; v are the rows that they have won.
uint16_t Grown(int x, int y, int k, int first, int v, int dy) {
    if (x < cx - 8 * k || x >= cx + 8 * k || y < first || y >= first + v) return Old(x, y);
    // Each half shows the outer columns of the new picture: with k = 1, columns 8 to 15 show 0 to
    // 7 and columns 16 to 23 show 24 to 31.
    return New(x < cx ? x - cx + 8 * k : x + cx - 8 * k, y + dy);
}
uint16_t Shrunk(int x, int y, int k, int first, int end, int dy) {
    if (x < 8 * k || x >= W - 8 * k || y < first || y >= end) return New(x, y);
    // The old picture closes over its middle: with k = 1, column 8 shows old column 0 and column
    // 23 shows 31, while old columns 8 to 23 are gone.
    return Old(x < cx ? x - 8 * k : x + 8 * k, y + dy);
}

// Gives the bulb at x, y after k steps of size 1. The lambdas capture nothing, so they convert to
// plain function pointers. Effects without such a formula, like the radar and the slot machine,
// have tests of their own.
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
         // Rows won on each side of the middle, 4 for every step. The halves move apart: after one
         // step, rows 4 to 7 show new rows 0 to 3 and rows 8 to 11 show 12 to 15.
         const int v = cy * k / kZooms;
         return Grown(x, y, k, cy - v, 2 * v, y < cy ? v - cy : cy - v);
     }},
    {kTransZoomBottomOut,
     [](int x, int y, int k) { return Grown(x, y, k, H - H * k / kZooms, H * k / kZooms, H * k / kZooms - H); }},
    {kTransZoomTopIn, [](int x, int y, int k) { return Shrunk(x, y, k, 0, H - H * k / kZooms, H / kZooms * k); }},
    {kTransZoomCenterIn,
     [](int x, int y, int k) {
         // The old picture keeps its top and bottom rows and loses those at the middle: after one
         // step, row 4 shows old row 0.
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
         // Zero or negative for rows that the diamond has not reached, which makes the range
         // empty. After 1 step only rows 7 and 8 have a width, and it covers columns 15 and 16.
         const int width = k - FromMiddle(y);
         return x >= cx - width && x < cx + width ? New(x, y) : Old(x, y);
     }},
    {kTransWandDiamondIn,
     [](int x, int y, int k) {
         // Starts at least as wide as the sign: after 1 step the outermost rows still have width
         // 16 and show only the old picture, after 2 they lose a column at each side.
         const int width = (H + W) / 2 - k - FromMiddle(y);
         return x >= cx - width && x < cx + width ? Old(x, y) : New(x, y);
     }},
};

TEST(Render, StepsAddUpToTheMovementOfTheEffect) {
    for (const auto& movement : kMovements) {
        Journey journey({H, W}, movement.effect, 1, false);
        // Steps are numbered from 0, but k counts those already drawn, so the first picture is
        // compared with k = 1.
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
            // A zoom has 2 steps here, so at size 4 its one displayed step goes straight to the
            // next picture. The fine journey gets there as well, since steps past the end show
            // that picture.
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
        // Stops before Fade, the last effect. Gradient Transition gets no levels from a journey
        // and so shows the next picture in both formats.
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

// Every effect but these comes to its end in its own steps: Blank leads to the dark, and levels of 255 are left to the
// picture that is held afterwards.
TEST(Render, TheLastStepShowsTheWholeNextPicture) {
    for (const Size size : {Size{7, 48}, Size{16, 32}, Size{24, 64}, Size{8, 16}}) {
        // Begins and ends with a number that is no effect. Such a number has no steps, but one is
        // displayed and shows the next picture.
        for (int32_t effect = -1; effect <= kTransEffectCount; ++effect) {
            if (effect == kTransBlank) continue;
            for (const bool planes : {false, true}) {
                Journey journey(size, effect, 1, planes);
                std::vector<uint16_t> last, expected;
                for (uint32_t step = 0; step < Steps(effect, size, 1); ++step) last = journey.Step();
                for (int y = 0; y < size.rows; ++y)
                    for (int x = 0; x < size.cols; ++x) expected.push_back(New(x, y));
                ASSERT_EQ(last, expected) << TransEntryName(effect) << ' ' << size.rows;
            }
        }
    }
}

TEST(Render, PatternsBringTheirBulbsIn) {
    struct {
        int32_t effect;
        uint32_t step;
        uint8_t rows[8][2];  // what shows of a lit picture on a dark sign
    } cases[] = {
        {kTransCoalesce,
         0,
         {{0x02, 0x02}, {0x10, 0x10}, {8, 8}, {0x40, 0x40}, {1, 1}, {4, 4}, {0x80, 0x80}, {0x20, 0x20}}},
        {kTransKaleidoscopeLargeDiamond,
         1,
         {{0, 0}, {0, 0}, {3, 0xC0}, {0x0F, 0xF0}, {0x0F, 0xF0}, {3, 0xC0}, {0, 0}, {0, 0}}},
        {kTransKaleidoscopeSmallDiamond, 0, {{}, {}, {}, {0x18, 0x18}, {0x18, 0x18}, {}, {}, {}}},
        {kTransKaleidoscopeSpiral,
         6,
         {{}, {}, {0xFC, 0xFC}, {0xFC, 0xFC}, {0xFC, 0xFC}, {0xFC, 0xFC}, {0xC0, 0xC0}, {0xC0, 0xC0}}},
        {kTransKaleidoscopeZigzag, 4, {{}, {}, {}, {}, {3, 3}, {3, 3}, {0xFF, 0xFF}, {0xFF, 0xFF}}},
        {kTransKaleidoscopeDiagonal,
         5,
         {{0x3F, 0x3F},
          {0x7E, 0x7E},
          {0xFC, 0xFC},
          {0xF9, 0xF9},
          {0x3F, 0x3F},
          {0x3F, 0x3F},
          {0x7E, 0x7E},
          {0xFC, 0xFC}}},
    };
    for (const auto& c : cases) {
        const Buffer dark(16), lit(16, 0xFF);
        Buffer shown(16);
        // On a dark sign just the bulbs of this one step show, without those of earlier steps.
        TransPlaneRenderEffectPlanes(8, 16, 1, c.effect, c.step, 1,
                                     {.previous = dark.data(), .output = shown.data(), .next = lit.data()});
        EXPECT_EQ(shown, Buffer(&c.rows[0][0], &c.rows[0][0] + 16)) << TransEntryName(c.effect);
    }
}

// Reels show the end of one picture above the beginning of the other, and stop from left to right.
TEST(Render, TheReelsOfTheSlotMachineStopOneAfterTheOther) {
    // In the listed steps the left reel has its whole new picture from step 6 on, the middle one
    // at 12 and the right one at 15. New(0, 8) above Old(0, 0) means that the reel stands half a
    // sign away from rest.
    struct {
        int step;
        uint16_t left[2], middle[2], right[2];  // the bulbs of the reel's first column in rows 0 and 8
    } cases[] = {
        {0, {New(0, 8), Old(0, 0)}, {New(16, 8), Old(16, 0)}, {New(32, 8), Old(32, 0)}},
        {1, {New(0, 0), New(0, 8)}, {Old(16, 8), New(16, 0)}, {Old(32, 0), Old(32, 8)}},
        {3, {Old(0, 0), Old(0, 8)}, {Old(16, 8), New(16, 0)}, {New(32, 0), New(32, 8)}},
        {6, {New(0, 0), New(0, 8)}, {New(16, 8), Old(16, 0)}, {Old(32, 8), New(32, 0)}},
        {12, {New(0, 0), New(0, 8)}, {New(16, 0), New(16, 8)}, {Old(32, 8), New(32, 0)}},
        {15, {New(0, 0), New(0, 8)}, {New(16, 0), New(16, 8)}, {New(32, 0), New(32, 8)}},
    };
    for (const auto& c : cases) {
        Journey journey({16, 48}, kTransSlotMachine, 1, true);
        std::vector<uint16_t> shown;
        // Runs from step 0 up to the step of the case, for the slot machine puts the old picture
        // aside in step 0.
        for (int step = 0; step <= c.step; ++step) shown = journey.Step();
        for (int half = 0; half < 2; ++half) {
            const auto* row = &shown[static_cast<size_t>(half * 8 * 48)];
            EXPECT_EQ(row[0], c.left[half]) << c.step;
            EXPECT_EQ(row[16], c.middle[half]) << c.step;
            EXPECT_EQ(row[32], c.right[half]) << c.step;
        }
    }
}

// Clockwise from three o'clock. Counted are the new bulbs of the fourth row below the centre, then of its fellow above.
TEST(Render, TheRadarSweepsOneQuarterAfterTheOther) {
    // The first twelve positions sweep the lower half and the others the upper one, so each line
    // of the table goes from 0 to all 32 bulbs.
    constexpr int kNewBulbs[] = {0, 4, 8, 12, 14, 16, 18, 20, 24, 28, 32, 32,
                                 0, 4, 8, 12, 14, 16, 18, 20, 24, 28, 32, 32};
    Journey journey({16, 32}, kTransRadar, 1, true);
    for (int position = 0; position < 24; ++position) {
        const std::vector<uint16_t> shown = journey.Step();
        // A bulb counts only with the new value of its own place, so a picture that had moved
        // would not pass.
        const auto isNew = [&](int x, int y) { return shown[static_cast<size_t>(y * 32 + x)] == New(x, y); };
        int count = 0;
        for (int x = 0; x < 32; ++x) count += isNew(x, position < 12 ? 11 : 3);
        EXPECT_EQ(count, kNewBulbs[position]) << position;

        // Comparing two truth values tests both sides: the bulb must still be old at position 4
        // and be new from 5 on. The next three lines do the same for 11, 17 and 23.
        EXPECT_EQ(isNew(16, 15), position >= 5);  // beside the line where it ends a quarter
        EXPECT_EQ(isNew(0, 8), position >= 11);
        EXPECT_EQ(isNew(15, 0), position >= 17);
        EXPECT_EQ(isNew(31, 7), position >= 23);
    }
}

TEST(Render, AGradientBringsBulbsInByTheirLevels) {
    constexpr int kCols = 20;
    Buffer levels(2 * kCols);
    // The first row has levels 0 to 19, the second 255 down to 236, which covers both ends of the
    // scale.
    for (int i = 0; i < 2 * kCols; ++i)
        levels[static_cast<size_t>(i)] = static_cast<uint8_t>(i < kCols ? i : 255 - i + kCols);
    for (const uint32_t size : {1u, 4u}) {
        const Buffer lit(PlaneBytes(2, kCols) * 3, 0xFF);
        Buffer shown(lit.size()), drawn(lit.size());
        // With size 4 there are 63 steps and the last one reaches level 248, so bulbs of higher
        // levels are still dark at the end.
        for (uint32_t step = 0; step < 255 / size; ++step) {
            TransPlaneRenderEffectPlanes(
                2, kCols, 3, kTransGradient, step, size,
                {.previous = shown.data(), .output = drawn.data(), .next = lit.data(), .gradient = levels.data()});
            shown.swap(drawn);
            for (size_t i = 0; i < levels.size(); ++i) {
                // Looks into the last of the three planes, to show that the levels do not reach
                // the first one alone.
                const size_t at = 2 * PlaneBytes(2, kCols) + i / kCols * PlaneRowBytes(kCols) + i % kCols / 8;
                ASSERT_EQ(shown[at] >> (7 - i % kCols % 8) & 1, levels[i] <= step * size) << step << ' ' << i;
            }
        }
    }
}

TEST(Render, AFadeGoesEvenlyToEveryColor) {
    for (const uint32_t size : {1u, 5u}) {
        // From 0, 255 and 100 to 255, 0 and 103.
        Buffer shown{0, 255, 100, 0}, drawn(4);
        const Buffer next{255, 0, 103, 0};
        for (uint32_t step = 0; step < 255 / size; ++step) {
            TransGdiRenderEffect(1, 1, 24, kTransFade, step, size,
                                 {.previous = shown.data(), .output = drawn.data(), .next = next.data()});
            shown.swap(drawn);
            const int done = static_cast<int>((step + 1) * size);
            // The third byte is compared with itself here, because it may be up to 3 off the
            // straight line on its way; the next check allows for that, and the final one wants it
            // exact.
            ASSERT_EQ(shown, (Buffer{static_cast<uint8_t>(done), static_cast<uint8_t>(255 - done), shown[2], 0}));
            ASSERT_NEAR(shown[2], 100 + 3 * done / 255.0, 3);
        }
        EXPECT_EQ(shown, next);
    }

    Buffer shown(4), drawn(4);
    const Buffer next{0x1F, 0x7C, 0, 0};  // 31, 0, 31
    for (uint32_t step = 0; step < 255; ++step) {
        TransGdiRenderEffect(1, 1, 16, kTransFade, step, 1,
                             {.previous = shown.data(), .output = drawn.data(), .next = next.data()});
        shown.swap(drawn);
        // The 31 levels follow one another every 8 steps: step 0 shows 1, step 240 shows 31, and
        // the cap below holds it there. 0x401 is one unit in both outer colors.
        const unsigned level = step / 8 + 1;
        ASSERT_EQ(platform::Load16(shown.data()), std::min(level, 31u) * 0x401) << step;
    }
}

// Wand Close has steps 0 to 3 on 7 rows, so 4 is past its end, and the zoom has none on 8 columns.
// The largest step and size would wrap in 32 bits, and a size of 0 counts as 1.
TEST(Render, StepsThatAnEffectDoesNotHaveShowTheNextPicture) {
    struct {
        int32_t effect;
        uint32_t rows, cols, step, size;
    } cases[] = {
        {kTransRollUp, 7, 16, 0, 8},
        {kTransWandClose, 7, 16, 4, 1},
        {kTransZoomCenterIn, 16, 8, 0, 1},
        {kTransSlotMachine, 6, 16, 0, 1},
        {kTransGradient, 7, 16, 0, 1},
        {kTransCoalesce, 7, 16, 8, 1},
        {kTransFade, 7, 16, 0xFFFFFFFF, 0xFFFFFFFF},
        {kTransEffectCount, 7, 16, 0, 0},
        {-1, 7, 16, 3, 1},
    };
    for (const auto& c : cases) {
        const Buffer dark(PlaneBytes(c.rows, c.cols)), next(dark.size(), 0x5A);
        Buffer shown(dark.size()), work(dark.size());
        TransPlaneRenderEffectPlanes(
            c.rows, c.cols, 1, c.effect, c.step, c.size,
            {.previous = dark.data(), .output = shown.data(), .next = next.data(), .work = work.data()});
        // Only the bytes of the rows are compared, not what the buffer may hold beyond them.
        EXPECT_THAT(std::vector(shown.begin(), shown.begin() + static_cast<ptrdiff_t>(c.rows * PlaneRowBytes(c.cols))),
                    Each(0x5A))
            << TransEntryName(c.effect);
    }
}

// Any size of sign and step. The address sanitizer watches the reading, too.
TEST(Render, NothingIsWrittenBesideThePicture) {
    // Each written buffer has 64 bytes of 0xEE before and after the part that the engine is told
    // of. The picture holds 0x33, so a copy that ran over an edge would change them.
    constexpr size_t kGuard = 64;
    const auto isUntouched = [](const Buffer& buffer) {
        return std::all_of(buffer.end() - kGuard, buffer.end(), [](uint8_t byte) { return byte == 0xEE; }) &&
               std::all_of(buffer.begin(), buffer.begin() + kGuard, [](uint8_t byte) { return byte == 0xEE; });
    };
    for (const uint32_t bits : {1u, 16u, 24u}) {
        for (uint32_t rows = 1; rows <= 20; ++rows) {
            for (const uint32_t cols : {1u, 5u, 9u, 16u, 33u}) {
                const size_t bytes = bits == 1 ? 2 * PlaneBytes(rows, cols) : rows * PackedRowBytes(cols, bits);
                const Buffer picture(bytes, 0x33), levels(rows * cols, 7);
                Buffer output(bytes + 2 * kGuard, 0xEE), work(output);
                // Given by position: previous, output, next, work, gradient. Previous and next may
                // be one buffer here, as only the places written to matter.
                const TransPictures pictures{picture.data(), &output[kGuard], picture.data(), &work[kGuard],
                                             levels.data()};
                for (int32_t effect = 0; effect < kTransEffectCount; ++effect) {
                    for (const uint32_t size : {1u, 2u, 3u, 8u}) {
                        const uint32_t steps = TransDisplayedSteps(effect, rows, cols, size);
                        // Goes up to one step past the end and takes strides through long effects:
                        // 255 steps are passed in strides of 31.
                        for (uint32_t step = 0; step <= steps; step += std::max(1u, steps / 8))
                            (bits == 1 ? TransPlaneRenderEffectPlanes : TransGdiRenderEffect)(
                                rows, cols, bits == 1 ? 2 : bits, effect, step, size, pictures);
                    }
                    ASSERT_TRUE(isUntouched(output) && isUntouched(work))
                        << TransEntryName(effect) << ' ' << rows << ' ' << cols << ' ' << bits;
                }
                for (int32_t hold = kHoldTwinkle; hold <= kHoldBijouDblCCW; ++hold) {
                    for (uint32_t step = 0; step < 8; ++step)
                        (bits == 1 ? TransPlaneRenderHoldPlanes : TransGdiRenderHold)(
                            rows, cols, bits == 1 ? 2 : bits, hold, step, picture.data(), &output[kGuard]);
                    ASSERT_TRUE(isUntouched(output))
                        << TransHoldName(hold) << ' ' << rows << ' ' << cols << ' ' << bits;
                }
            }
        }
    }
}

}  // namespace
