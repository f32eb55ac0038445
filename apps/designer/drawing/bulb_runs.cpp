/*
 * Turns lines, curves, rectangles and ellipses into runs of bulbs, appended to a list that the
 * caller owns. Wide lines and the pieces of wide curves become four-cornered shapes that AddConvex
 * scans row by row, with discs for round caps; thin ones are walked bulb by bulb. Outlines take
 * the rows of a widened shape and leave out those of a narrowed one. Runs are half-open, and the
 * list is neither cleared nor kept in order while shapes are added, so Join has to follow wherever
 * a bulb may be met just once.
 */
#include "apps/designer/drawing/bulb_runs.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "platform/picture/line.h"

namespace designer {
namespace {

using platform::Point;

// A place between bulbs, whose middles have whole numbers. What lies exactly on an edge belongs to the shape on its
// left and upper edges, so that a pen of any width covers as many bulbs.
struct Spot {
    double x;
    double y;
};

// Used for both ends of a run, rounding up gives the half-open rule: from 2.0 to 5.0 it yields 2
// and 5, which covers bulbs 2, 3 and 4.
int FirstFrom(double at) {
    return static_cast<int>(std::ceil(at));
}

// In each row, the edges that cross it give the leftmost and the rightmost place. The corners may
// go round either way, but a hollow in the outline would be filled.
void AddConvex(BulbRuns& runs, std::span<const Spot> corners) {
    const auto [top, bottom] =
        std::minmax_element(corners.begin(), corners.end(), [](const Spot& a, const Spot& b) { return a.y < b.y; });
    for (int row = FirstFrom(top->y); row < bottom->y; ++row) {
        double left = std::numeric_limits<double>::max(), right = std::numeric_limits<double>::lowest();
        for (size_t i = 0; i < corners.size(); ++i) {
            Spot upper = corners[i], lower = corners[(i + 1) % corners.size()];
            if (upper.y > lower.y) std::swap(upper, lower);  // neighbours that share an edge find the same places on it
            // A level edge has equal ends and is skipped here, which also keeps the division below
            // from dividing by zero.
            if (row < upper.y || row >= lower.y) continue;
            const double x = upper.x + (row - upper.y) * (lower.x - upper.x) / (lower.y - upper.y);
            left = std::min(left, x);
            right = std::max(right, x);
        }
        // A sliver between two bulbs, such as 2.2 to 2.8, gives 3 and 3 and adds no run.
        if (FirstFrom(left) < FirstFrom(right)) runs.push_back({row, FirstFrom(left), FirstFrom(right)});
    }
}

void AddDisc(BulbRuns& runs, Point middle, int width) {
    const double radius = width / 2.0;
    for (int dy = FirstFrom(-radius); dy < radius; ++dy) {
        const double half = std::sqrt(radius * radius - dy * dy);
        runs.push_back({middle.y + dy, middle.x + FirstFrom(-half), middle.x + FirstFrom(half)});
    }
}

void AddThinLine(BulbRuns& runs, Point first, Point last) {
    const auto add = [&](Point at) {
        // A step to the right lengthens the last run, even one from an earlier call; steps to the
        // left or to another row begin a new one.
        if (!runs.empty() && runs.back().row == at.y && runs.back().right == at.x)
            ++runs.back().right;
        else
            runs.push_back({at.y, at.x, at.x + 1});
    };
    WalkLine(first, last, add);
    add(last);
}

// Half a pen's width, across a line; nothing for a line of no length.
std::optional<Spot> Across(const Spot& first, const Spot& last, int width) {
    const double dx = last.x - first.x, dy = last.y - first.y, length = std::sqrt(dx * dx + dy * dy);
    if (length == 0) return std::nullopt;
    // The direction turned by a quarter and scaled: a line from {0, 0} to {10, 0} with width 4
    // gives {0, 2}, from which Along gets back to the direction of the line.
    return Spot{-dy / length * width / 2, dx / length * width / 2};
}

// Further along the line, by parts of half its width.
Spot Along(const Spot& at, const Spot& side, double by) {
    return {at.x + side.y * by, at.y - side.x * by};
}
constexpr double kJustBeyond = 1e-3;  // so that the bulb at an end is covered, whichever way the line goes

void AddWideLine(BulbRuns& runs, const Spot& first, const Spot& last, const Spot& side) {
    const Spot corners[] = {{first.x + side.x, first.y + side.y},
                            {last.x + side.x, last.y + side.y},
                            {last.x - side.x, last.y - side.y},
                            {first.x - side.x, first.y - side.y}};
    AddConvex(runs, corners);
}

// The bulbs of one row of an ellipse.
BulbRun RowOfEllipse(const BulbRect& area, int row) {
    // Where the middle of the row lies between the top, -1, and the bottom, 1. In an area of 4 x 4
    // at 0, row 0 gives -0.75 and a half of 1.32 around 1.5, thus bulbs 1 and 2. The area must not
    // be empty, as its height divides.
    const double across = (2.0 * row + 1 - area.top - area.bottom) / area.Height();
    const double half = area.Width() * std::sqrt(std::max(0.0, 1 - across * across)) / 2;
    const double middle = (area.left + area.right - 1) / 2.0;
    return {row, FirstFrom(middle - half), static_cast<int>(std::floor(middle + half)) + 1};
}

// What a pen of this width covers on the far side of the edge that it follows.
BulbRect OutsideOf(const BulbRect& area, int width) {
    // Together with InsideOf this makes a band as wide as the pen: with a left edge at 10, width 3
    // covers 9 to 11 and width 4 covers 8 to 11.
    return {area.left - width / 2, area.top - width / 2, area.right + (width - 1) / 2, area.bottom + (width - 1) / 2};
}

// A run without those bulbs in its middle that lie in [left, right).
void AddAround(BulbRuns& runs, const BulbRun& run, int left, int right) {
    // An empty or reversed gap leaves the run whole; the outlines rely on this for rows without a
    // hole.
    if (left >= right) {
        runs.push_back(run);
        return;
    }
    if (run.left < left) runs.push_back({run.row, run.left, left});
    if (right < run.right) runs.push_back({run.row, right, run.right});
}

}  // namespace

void Join(BulbRuns& runs) {
    // In this order a run can only meet the one kept last, so a single pass is enough.
    std::sort(runs.begin(), runs.end(),
              [](const BulbRun& a, const BulbRun& b) { return a.row != b.row ? a.row < b.row : a.left < b.left; });
    size_t last = 0;
    for (size_t i = 1; i < runs.size(); ++i) {
        // Touching counts as meeting: 0 to 3 and 3 to 5 become 0 to 5. The larger right end is
        // kept, because a run may lie wholly within the one before.
        if (runs[i].row == runs[last].row && runs[i].left <= runs[last].right)
            runs[last].right = std::max(runs[last].right, runs[i].right);
        else
            runs[++last] = runs[i];
    }
    // An empty list has to stay empty; last + 1 would give it a run.
    if (!runs.empty()) runs.resize(last + 1);
}

void AddLine(BulbRuns& runs, Point first, Point last, const Pen& pen) {
    if (pen.width <= 1 && pen.cap == Cap::Flat) return AddThinLine(runs, first, last);
    const int width = std::max(pen.width, 1);
    const Spot from{double(first.x), double(first.y)}, to{double(last.x), double(last.y)};
    // In half widths: a square cap goes on by half the pen, a flat one by just enough to keep its
    // last bulb off the excluded edge. Round caps need nothing, since the discs cover the ends.
    const double reach = pen.cap == Cap::Square ? 1 : pen.cap == Cap::Flat ? kJustBeyond : 0;
    if (const auto side = Across(from, to, width))
        AddWideLine(runs, Along(from, *side, -reach), Along(to, *side, reach), *side);
    if (pen.cap == Cap::Round) {
        AddDisc(runs, first, width);
        AddDisc(runs, last, width);
    }
}

void AddCurve(BulbRuns& runs, std::span<const Point, 4> points, int width) {
    double length = 0;
    for (size_t i = 0; i < 3; ++i) length += std::hypot(points[i + 1].x - points[i].x, points[i + 1].y - points[i].y);
    // Legs of 43 bulbs in sum give 10 pieces. At least one is needed because the count divides
    // below, and 1000 bounds the work for points far apart.
    const int pieces = std::clamp(static_cast<int>(length / 4), 1, 1000);
    const auto at = [&](int i) {
        const double t = double(i) / pieces, s = 1 - t;
        const double weights[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
        Spot spot{0, 0};
        for (size_t k = 0; k < 4; ++k) spot = {spot.x + weights[k] * points[k].x, spot.y + weights[k] * points[k].y};
        return spot;
    };

    Spot from = at(0);
    if (width <= 1) {
        const auto bulb = [](const Spot& spot) {
            return Point{static_cast<int>(std::lround(spot.x)), static_cast<int>(std::lround(spot.y))};
        };
        for (int i = 1; i <= pieces; ++i) {
            const Spot to = at(i);
            AddThinLine(runs, bulb(from), bulb(to));
            from = to;
        }
        return;
    }
    std::optional<Spot> before;
    for (int i = 1; i <= pieces; ++i) {
        const Spot to = at(i);
        const auto side = Across(from, to, width);
        if (!side) continue;
        AddWideLine(runs, Along(from, *side, -kJustBeyond), Along(to, *side, kJustBeyond), *side);
        if (before) {  // closes the gap on the outer side of the bend
            // Either side can be the outer one, depending on the bend, so both get their triangle;
            // overlapping is allowed.
            for (int sign : {1, -1}) {
                const Spot corners[] = {from,
                                        {from.x + sign * before->x, from.y + sign * before->y},
                                        {from.x + sign * side->x, from.y + sign * side->y}};
                AddConvex(runs, corners);
            }
        }
        before = side;
        from = to;
    }
}

BulbRect InsideOf(const BulbRect& area, int width) {
    return {area.left + (width + 1) / 2, area.top + (width + 1) / 2, area.right - 1 - width / 2,
            area.bottom - 1 - width / 2};
}

void AddRect(BulbRuns& runs, const BulbRect& area) {
    if (area.IsEmpty()) return;
    for (int row = area.top; row < area.bottom; ++row) runs.push_back({row, area.left, area.right});
}

void AddRectOutline(BulbRuns& runs, const BulbRect& area, int width) {
    if (area.IsEmpty()) return;
    const BulbRect outer = OutsideOf(area, std::max(width, 1)), inner = InsideOf(area, std::max(width, 1));
    for (int row = outer.top; row < outer.bottom; ++row) {
        const bool isEdge = row < inner.top || row >= inner.bottom;
        AddAround(runs, {row, outer.left, outer.right}, inner.left, isEdge ? inner.left : inner.right);
    }
}

void AddEllipse(BulbRuns& runs, const BulbRect& area) {
    if (area.IsEmpty()) return;
    for (int row = area.top; row < area.bottom; ++row) runs.push_back(RowOfEllipse(area, row));
}

void AddEllipseOutline(BulbRuns& runs, const BulbRect& area, int width) {
    if (area.IsEmpty()) return;
    if (width <= 1) {  // as thin as it can be without gaps: each row reaches to where its narrower neighbour begins
        for (int row = area.top; row < area.bottom; ++row) {
            const BulbRun run = RowOfEllipse(area, row);
            if (row == area.top || row == area.bottom - 1) {
                runs.push_back(run);
                continue;
            }
            // A run from 2 to 12 below one from 5 to 9 keeps 2 to 5 and 9 to 12. The + 1 and - 1
            // leave a bulb at both ends where the neighbours are as wide or wider.
            const BulbRun above = RowOfEllipse(area, row - 1), below = RowOfEllipse(area, row + 1);
            AddAround(runs, run, std::max({run.left + 1, above.left, below.left}),
                      std::min({run.right - 1, above.right, below.right}));
        }
        return;
    }
    const BulbRect outer = OutsideOf(area, width), inner = InsideOf(area, width);
    for (int row = outer.top; row < outer.bottom; ++row) {
        const BulbRun run = RowOfEllipse(outer, row);
        // IsEmpty has to be asked before RowOfEllipse, which divides by the height of the inner
        // area.
        const bool isEdge = inner.IsEmpty() || row < inner.top || row >= inner.bottom;
        const BulbRun hole = isEdge ? run : RowOfEllipse(inner, row);
        AddAround(runs, run, hole.left, isEdge ? hole.left : hole.right);
    }
}

}  // namespace designer
