#include "libs/transitions/effect_step.h"

#include <algorithm>
#include <cstring>

#include "libs/transitions/bulb_effects.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/patterns.h"

namespace {

// Where the bulbs of a stretch come from: `shift` further on in their own picture.
struct Stretch {
    int from, length, shift;
};

// A movement along one axis: the next picture covers more and more of a stretch from one end, the former one is left
// with the rest.
struct Motion {
    Stretch former, next;
};

Motion Rest(int length) {
    return {{0, length, 0}, {0, length, 0}};
}

// Towards lower coordinates (direction -1) or higher ones (1), `speed` bulbs a step, `covered` so far.
Motion Move(int direction, int from, int length, int covered, int speed) {
    if (direction < 0) return {{from, length - covered, speed}, {from + length - covered, covered, covered - length}};
    return {{from + covered, length - covered, -speed}, {from, covered, length - covered}};
}

// The next picture comes where it belongs. The former step holds what it has won so far.
Motion Reveal(int direction, int from, int length, int covered, int speed) {
    return {{}, {direction < 0 ? from + length - covered : from + covered - speed, speed, 0}};
}

class Painter {
public:
    Painter(const EffectStep& step, const PictureLayout& layout, const TransPictures& pictures)
        : m_step(step),
          m_covered(step.size * (step.index + 1)),
          m_layout(layout),
          m_width(layout.width),
          m_height(layout.height),
          m_former(static_cast<const uint8_t*>(pictures.previous)),
          m_next(static_cast<const uint8_t*>(pictures.next)),
          m_output(static_cast<uint8_t*>(pictures.output)),
          m_work(static_cast<uint8_t*>(pictures.work)) {}

    void Paint();

private:
    enum Moving { kNeither = 0, kFormer = 1, kNext = 2, kBoth = 3 };

    void Show(const uint8_t* picture) { std::memcpy(m_output, picture, m_layout.Bytes()); }
    void Copy(const uint8_t* picture, Block block, int dx = 0, int dy = 0) {
        CopyBlock(m_layout, m_output, block, picture, dx, dy);
    }
    void Copy(const uint8_t* picture, const Stretch& x, const Stretch& y, bool moves = true) {
        Copy(picture, {x.from, y.from, x.length, y.length}, moves ? x.shift : 0, moves ? y.shift : 0);
    }

    void Slide(Moving moving, int direction);
    void SlideHalves(Moving moving, int direction);
    void Slide(Moving moving, const Motion& x, const Motion& y);
    void Zoom(int anchor, bool grows);
    void Venetian(int direction);
    void Pattern();
    void Splice(uint32_t stripsThatMoveDown);
    void Pageturn(int corner, int reach);
    void Diamond(int inner, int outer);
    void Radar(int position);
    void SlotMachine();

    // An odd number of rows has its middle row in both halves.
    int HalfHeight() const { return (m_height + 1) / 2; }
    int LowerHalf() const { return m_height / 2; }

    const EffectStep& m_step;
    const int m_covered;  // bulbs or rows that the next picture has won after this step
    const PictureLayout& m_layout;
    const int m_width;
    const int m_height;
    const uint8_t* const m_former;
    const uint8_t* const m_next;
    uint8_t* const m_output;
    uint8_t* const m_work;
};

void Painter::Slide(Moving moving, const Motion& x, const Motion& y) {
    if (moving & kFormer) Copy(m_former, x.former, y.former);
    if (moving != kFormer) Copy(m_next, x.next, y.next, moving & kNext);
}

// Left, right, up, down.
void Painter::Slide(Moving moving, int direction) {
    if (moving != kBoth) Show(moving == kFormer ? m_next : m_former);
    const int towards = direction % 2 == 0 ? -1 : 1;
    const int length = direction < 2 ? m_width : m_height;
    Motion motion = (moving == kNeither ? Reveal : Move)(towards, 0, length, m_covered, m_step.size);
    if (moving == kBoth) {
        // The former step holds what the next picture has won so far, and moves on with it.
        motion = Move(towards, 0, length, m_step.size, m_step.size);
        motion.next.shift -= towards * (m_covered - m_step.size);
    }
    if (direction < 2)
        Slide(moving, motion, Rest(m_height));
    else
        Slide(moving, Rest(m_width), motion);
}

// In, out (the left and right half), close, open (the upper and lower half).
void Painter::SlideHalves(Moving moving, int direction) {
    Show(moving == kFormer ? m_next : m_former);
    const int first = direction % 2 == 0 ? 1 : -1;
    const auto half = [&](int towards, int from, int length) {
        return (moving == kNeither ? Reveal : Move)(towards, from, length, m_covered, m_step.size);
    };
    if (direction < 2) {
        const int middle = m_width / 2;
        Slide(moving, half(first, 0, middle), Rest(m_height));
        Slide(moving, half(-first, middle, m_width - middle), Rest(m_height));
    } else {
        Slide(moving, Rest(m_width), half(first, 0, HalfHeight()));
        Slide(moving, Rest(m_width), half(-first, LowerHalf(), HalfHeight()));
    }
}

// Towards the top, the centre or the bottom row, and always towards the middle column: the next picture grows from
// there, its edges first, or the former one shrinks into it.
void Painter::Zoom(int anchor, bool grows) {
    Show(grows ? m_former : m_next);
    const int inward = grows ? -1 : 1;
    const auto part = [&](int towards, int from, int length) {
        return Move(towards, from, length, length * m_covered / m_step.count, length / m_step.count * m_step.size);
    };
    const int middle = m_width / 2;
    const int above = anchor == 0 ? 0 : anchor == 1 ? HalfHeight() : m_height;
    const int below = anchor == 0 ? m_height : anchor == 1 ? HalfHeight() : 0;
    for (const Motion& y : {part(inward, 0, above), part(-inward, m_height - below, below)}) {
        for (const Motion& x : {part(inward, 0, middle), part(-inward, middle, m_width - middle)})
            grows ? Copy(m_next, x.next, y.next) : Copy(m_former, x.former, y.former);
    }
}

// Blinds of eight columns or rows; those that open upwards are counted from the bottom row.
void Painter::Venetian(int direction) {
    if (direction < 2) {
        const uint32_t blind = direction == 0 ? (1u << m_covered) - 1 : 0xFF & (0xFF00u >> m_covered);
        const RowPattern pattern(m_layout, blind * 0x01010101);
        for (size_t at = 0; at < m_layout.Bytes(); at += m_layout.rowBytes)
            pattern.Merge(m_output + at, m_former + at, m_next + at);
        return;
    }
    Show(m_former);
    for (int blind = 0; blind < m_height; blind += 8)
        Copy(m_next, {0, direction == 2 ? m_height - blind - m_covered : blind, m_width, m_covered});
}

void Painter::Pattern() {
    for (int first = 0; first < std::min(m_height, 8); ++first) {
        const RowPattern pattern(m_layout, PatternRow(m_step.effect, static_cast<uint32_t>(m_step.index), first));
        for (size_t at = static_cast<size_t>(first) * m_layout.rowBytes; at < m_layout.Bytes();
             at += 8 * m_layout.rowBytes)
            pattern.Merge(m_output + at, m_former + at, m_next + at);
    }
}

// Strips that scroll up and down side by side.
void Painter::Splice(uint32_t stripsThatMoveDown) {
    const RowPattern strips(m_layout, stripsThatMoveDown);
    const auto row = [&](const uint8_t* picture, int y) {
        return picture + static_cast<size_t>(y) * m_layout.rowBytes;
    };
    const int left = m_height - m_covered;
    for (int y = 0; y < m_height; ++y) {
        const uint8_t* up = y < left ? row(m_former, y + m_step.size) : row(m_next, y - left);
        const uint8_t* down = y < m_covered ? row(m_next, y + left) : row(m_former, y - m_step.size);
        strips.Merge(m_output + static_cast<size_t>(y) * m_layout.rowBytes, up, down);
    }
}

// From the bottom left, bottom right, top left or top right. The page is folded over along a diagonal that leaves the
// corner: on the corner's side lies the next picture, beyond the fold the lit back of the page. Only what this step
// turns is drawn.
void Painter::Pageturn(int corner, int reach) {
    Show(m_former);
    const bool fromTop = corner >= 2;
    const bool fromRight = corner % 2 == 1;
    const auto fromCorner = [&](int x, int y, int width, int height) {
        return Block{fromRight ? m_width - x - width : x, fromTop ? y : m_height - y - height, width, height};
    };
    const int side = 8 * reach;
    const int turned = std::max(0, side - 8 * m_step.size);
    FillBlock(m_layout, m_output, fromCorner(turned, 0, side - turned, turned), true);
    FillBlock(m_layout, m_output, fromCorner(0, turned, side, side - turned), true);
    const int width = 8 * m_step.size;
    Block fold = fromCorner(side - 1 - width, 0, width, 1);
    fold.height = side;
    CopySlanted(m_layout, m_output, fold, m_next, fromRight ? 1 : -1, fromTop ? 1 : -1);
}

// Brings in the bulbs between two diamonds. One reaches as many columns to each side of the centre in the middle rows,
// and one less in each row above and below them.
void Painter::Diamond(int inner, int outer) {
    Show(m_former);
    inner = std::max(inner, 0);
    const int middle = m_width / 2;
    const int width = outer - inner;
    for (const int down : {-1, 1}) {
        const int first = down < 0 ? HalfHeight() - 1 : LowerHalf();
        const int rows = std::min(inner, HalfHeight());
        CopySlanted(m_layout, m_output, {middle - outer, first, width, rows}, m_next, 1, down);
        CopySlanted(m_layout, m_output, {middle + inner, first, width, rows}, m_next, -1, down);
        for (int row = rows; row < std::min(outer, HalfHeight()); ++row)
            Copy(m_next, {middle - outer + row, first + down * row, 2 * (outer - row), 1});
    }
}

// A line through the centre turns clockwise from three o'clock, six positions a quarter. Each position shows all of its
// quarter that the line has passed.
void Painter::Radar(int position) {
    constexpr double kColumnsPerRow[] = {3.0, 1.5, 1.0, 0.666, 0.333, 0.0};
    const int quarter = position / 6;
    const int place = position % 6;
    const bool lower = quarter < 2;
    const bool right = quarter == 0 || quarter == 3;
    const bool fromLevel = quarter % 2 == 0;  // the line leaves the horizontal, not the vertical
    const int middle = m_width / 2;

    double slope = place == 5 ? 0 : m_width * kColumnsPerRow[fromLevel ? place : 4 - place] / m_height;
    if (slope > 1) slope = static_cast<int>(slope + 0.5);
    for (int row = 0; row < HalfHeight(); ++row) {
        const int line = std::min(middle, static_cast<int>(slope * (lower ? row + 1 : row)));
        const int near = fromLevel ? line : 0;
        const int far = fromLevel || place == 5 ? middle : line;
        const int y = lower ? LowerHalf() + row : HalfHeight() - 1 - row;
        Copy(m_next, {right ? middle + near : middle - far, y, far - near, 1});
    }
}

// Three reels of whole bytes of a bit plane that stop one after the other.
void Painter::SlotMachine() {
    const int rows = (m_height + 1) & ~1;
    const int symbols = (rows + 1) / 8;
    if (symbols == 0) return Show(m_next);
    if (m_work == nullptr) return Show(m_former);
    if (m_step.index == 0) std::memcpy(m_work, m_former, m_layout.Bytes());

    const int bytes = (m_width + 15) / 16 * 2;
    const int outer = 8 * (bytes / 3 + (bytes % 3 == 2));
    const int inner = 8 * (bytes / 3 + (bytes % 3 == 1));
    const int done = m_step.size * m_step.index;
    const bool leftSpins = done < rows / 8 + rows / 4;
    const bool middleSpins = done < rows - rows / 4;

    // A spinning reel shows the end of one picture above the beginning of the other, and turns faster by one for every
    // reel that spins to its left.
    Copy(m_next, {0, 0, leftSpins ? 0 : middleSpins ? outer : outer + inner, m_height});
    const auto spin = [&](int x, int width, int speed, bool inStep) {
        const int turns = speed * m_step.index;
        const int passed = 8 * (symbols - turns % symbols - 1);
        const bool nextAbove = (turns % (2 * symbols) < symbols) == inStep;
        Copy(nextAbove ? m_next : m_work, {x, 0, width, m_height - passed}, 0, passed);
        Copy(nextAbove ? m_work : m_next, {x, m_height - passed, width, passed}, 0, passed - m_height);
    };
    if (leftSpins) spin(0, outer, m_step.size, true);
    if (middleSpins) spin(m_width - outer - inner, inner, m_step.size + leftSpins, leftSpins);
    spin(m_width - outer, outer, m_step.size + leftSpins + middleSpins, leftSpins && middleSpins);
}

void Painter::Paint() {
    const int32_t effect = m_step.effect;
    const auto among = [&](TransEffect first, TransEffect last) { return effect >= first && effect <= last; };

    if (effect == kTransBlank) {
        std::memset(m_output, 0, m_layout.Bytes());
        return;
    }
    if (among(kTransVenetianLeft, kTransVenetianDown)) return Venetian(effect - kTransVenetianLeft);
    if (among(kTransRollLeft, kTransRollDown)) return Slide(kNext, effect - kTransRollLeft);
    if (among(kTransScrollLeft, kTransScrollDown)) return Slide(kBoth, effect - kTransScrollLeft);
    if (among(kTransWandLeft, kTransWandDown)) return Slide(kNeither, effect - kTransWandLeft);
    if (among(kTransUnveilLeft, kTransUnveilDown)) return Slide(kFormer, effect - kTransUnveilLeft);
    if (among(kTransZoomTopOut, kTransZoomBottomOut)) return Zoom(effect - kTransZoomTopOut, true);
    if (among(kTransZoomTopIn, kTransZoomBottomIn)) return Zoom(effect - kTransZoomTopIn, false);
    if (effect == kTransSpliceNarrow) return Splice(0xFF00FF00);
    if (effect == kTransSpliceWide) return Splice(0xFFFF0000);
    if (effect == kTransSlotMachine) return SlotMachine();
    if (effect == kTransCoalesce || among(kTransKaleidoscopeLargeDiamond, kTransKaleidoscopeDiagonal)) return Pattern();
    if (effect == kTransGradient) return Show(m_former);
    if (effect == kTransFade && m_layout.bits != 1)
        return Fade(m_layout, m_step.index, m_step.size, m_former, m_next, m_output);
    if (effect == kTransRadar) {
        Show(m_former);
        for (int position = m_covered - m_step.size; position < m_covered; ++position) Radar(position);
        return;
    }

    // The size of the sign seldom divides evenly into larger steps of these: the last one shows what is left.
    if (m_step.size > 1 && m_covered + m_step.size > m_step.count) return Show(m_next);
    const int reach = m_step.size * m_step.index + 1;
    if (among(kTransWandIn, kTransWandOpen)) return SlideHalves(kNeither, effect - kTransWandIn);
    if (among(kTransUnveilIn, kTransUnveilOpen)) return SlideHalves(kFormer, effect - kTransUnveilIn);
    if (among(kTransPageturnBottomLeft, kTransPageturnTopRight))
        return Pageturn(effect - kTransPageturnBottomLeft, reach);
    if (effect == kTransWandDiamondOut) return Diamond(reach - m_step.size, reach);
    if (effect == kTransWandDiamondIn) {
        const int left = m_step.count - reach;
        return Diamond(left, m_step.index == 0 ? m_width + m_height : left + m_step.size);
    }
    Show(m_next);
}

}  // namespace

void EffectStep::Draw(const PictureLayout& layout, const TransPictures& pictures) const {
    Painter(*this, layout, pictures).Paint();
}
