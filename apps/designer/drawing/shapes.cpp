/*
 * Turns dragged points into runs of bulbs and paints them with the edit's patterns. A line is
 * worked out from its start and current point at each Draw. A curve collects up to four points and
 * a box follows the drag until Release; both then keep their own geometry, which SelectHandle and
 * MovePointer change until Finish takes the handles away. Draw changes nothing in the edit, so it
 * can be repeated for any picture.
 */
#include "apps/designer/drawing/shapes.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "apps/designer/drawing/tool_numbers.h"

namespace designer {
namespace {

int WholeRoot(int64_t square) {
    return static_cast<int>(std::sqrt(static_cast<double>(square)));  // exact for squares of this size
}

bool IsSame(Point a, Point b) {
    return a.x == b.x && a.y == b.y;
}

int SignOf(int value) {
    return value < 0 ? -1 : value > 0;
}

// The end of a line of the same length in the nearest of eight directions.
Point Snapped(Point start, Point end) {
    // Differences are widened to 64 bits because their squares may not fit an int.
    const int64_t dx = std::abs(end.x - start.x), dy = std::abs(end.y - start.y);
    if (dx == 0 || dy == 0) return end;
    const int64_t square = dx * dx + dy * dy, sum = (dx + dy) * (dx + dy);
    const int right = SignOf(end.x - start.x), down = SignOf(end.y - start.y);
    // The same as dy / dx below the root of 2 less 1, the tangent of 22.5 degrees, but in whole
    // numbers. From (0, 0) to (10, 3), 169 is less than 200, so the line ends at (10, 0). To (10,
    // 8) neither test holds and it ends at (9, 9).
    if (sum < 2 * dx * dx) return {start.x + right * WholeRoot(square), start.y};  // closer than an eighth of a turn
    if (sum < 2 * dy * dy) return {start.x, start.y + down * WholeRoot(square)};
    const int side = WholeRoot(square / 2);
    return {start.x + right * side, start.y + down * side};
}

// The other end of a line whose middle is known: its bulbs on both sides are as many.
Point Opposite(Point middle, Point end) {
    const int dx = end.x - middle.x, dy = end.y - middle.y;
    if (dx == 0 || dy == 0) return {middle.x - dx, middle.y - dy};
    return {middle.x - dx + 1, middle.y - dy + 1};
}

}  // namespace

bool CLxLineEdit::IsEmpty() const {
    return OnePatternEdit::IsEmpty() || IsSame(m_start, m_current);
}

void CLxLineEdit::Draw(FramePicture& picture) const {
    Point first = m_start, last = m_current;
    // Constraining wins when both keys are on.
    if (m_isConstrained)
        last = Snapped(m_start, m_current);
    else if (m_isFromCentre)
        first = Opposite(m_start, m_current);
    BulbRuns runs;
    AddLine(runs, first, last, {static_cast<int>(DrawMode()), Cap::Flat});
    picture.Paint(runs, m_pattern);
}

bool CLxBezierEdit::AddControlPoint(Point bulb) {
    if (!m_isCollecting) return false;
    // Points still to come are put on this one too, so that m_points is complete if the curve is
    // finished early.
    std::fill(m_points.begin() + static_cast<ptrdiff_t>(m_count), m_points.end(), bulb);
    if (++m_count < m_points.size()) return false;
    m_isCollecting = false;
    m_hasHandles = true;
    return true;
}

bool CLxBezierEdit::FinishAt(Point bulb) {
    if (!m_isCollecting) return false;
    // The point after the last placed one stays where AddControlPoint put it, and those behind it
    // go to the bulb. With two points placed, the third lies on the second and only the fourth
    // moves; with three placed, nothing moves.
    std::fill(m_points.begin() + static_cast<ptrdiff_t>(std::min(m_count + 1, m_points.size())), m_points.end(), bulb);
    m_isCollecting = false;
    m_hasHandles = true;
    return true;
}

void CLxBezierEdit::MovePointer(Point bulb) {
    if (!m_hasHandles)
        m_current = bulb;
    else if (m_selected >= 0)
        m_points[static_cast<size_t>(m_selected)] = bulb;
}

bool CLxBezierEdit::Release(Point bulb) {
    AddControlPoint(bulb);
    return true;
}

std::vector<Point> CLxBezierEdit::Handles() const {
    return m_hasHandles ? std::vector<Point>(m_points.begin(), m_points.end()) : std::vector<Point>();
}

bool CLxBezierEdit::SelectHandle(Point bulb) {
    m_selected = -1;
    // Runs downwards without stopping, so the lowest index is kept. This matters after an early
    // end, when several points may share one place.
    for (int i = 3; m_hasHandles && i >= 0; --i) {  // the first one wins
        const Point at = m_points[static_cast<size_t>(i)];
        if (BulbRect{at.x - 2, at.y - 2, at.x + 2, at.y + 2}.Contains(bulb.x, bulb.y)) m_selected = i;
    }
    return m_selected >= 0;
}

void CLxBezierEdit::Finish() {
    // Once collecting is off, points that were not placed no longer follow the pointer but stay
    // where m_points has them.
    m_isCollecting = m_hasHandles = false;
    m_selected = -1;
}

std::array<Point, 4> CLxBezierEdit::Points() const {
    std::array<Point, 4> points = m_points;
    if (m_isCollecting) std::fill(points.begin() + static_cast<ptrdiff_t>(m_count), points.end(), m_current);
    return points;
}

bool CLxBezierEdit::IsEmpty() const {
    const std::array<Point, 4> points = Points();
    return OnePatternEdit::IsEmpty() || m_count == 0 ||
           std::ranges::all_of(points, [&](Point point) { return IsSame(point, points[0]); });
}

void CLxBezierEdit::Draw(FramePicture& picture) const {
    const std::array<Point, 4> points = Points();
    BulbRuns runs;
    // With one point placed the other three are all at the pointer, so a straight line is enough.
    if (m_isCollecting && m_count == 1)
        AddLine(runs, points[0], points[1], {static_cast<int>(DrawMode()), Cap::Flat});
    else
        AddCurve(runs, points, static_cast<int>(DrawMode()));
    picture.Paint(runs, m_pattern);
}

BulbRect BoxEdit::DraggedShape() const {
    const Point s = m_start, c = m_current;
    const int width = std::abs(c.x - s.x), height = std::abs(c.y - s.y);
    if (m_isConstrained) {
        // The shorter side sets the size and the drag its direction. From (10, 10) to (14, 20)
        // this gives 10 to 14 both ways; an upward drag leaves bottom above top, which Draw puts
        // right.
        if (width <= height) return {s.x, s.y, c.x, s.y + (c.y > s.y ? width : -width)};
        return {s.x, s.y, s.x + (c.x > s.x ? height : -height), c.y};
    }
    // The start is the middle bulb: from (10, 10) to (13, 12) columns 7 to 13 and rows 8 to 12 are
    // covered.
    if (m_isFromCentre) return {s.x - width, s.y - height, s.x + width + 1, s.y + height + 1};
    return {s.x, s.y, c.x + 1, c.y + 1};
}

BulbRect BoxEdit::Shape() const {
    return m_isPlaced ? m_shape : DraggedShape();
}

bool BoxEdit::Release(Point) {
    // Has to be read before m_isPlaced is set, as Shape() returns m_shape itself from then on. A
    // later release, after a handle was moved, keeps the shape as it is.
    m_shape = Shape();
    m_isPlaced = m_hasHandles = true;
    m_selected = -1;
    return true;
}

void BoxEdit::MovePointer(Point bulb) {
    if (!m_hasHandles) {
        m_current = bulb;
    } else if (m_selected >= 0) {
        (m_selected % 2 == 0 ? m_shape.left : m_shape.right) = bulb.x;
        (m_selected < 2 ? m_shape.top : m_shape.bottom) = bulb.y;
    }
}

std::vector<Point> BoxEdit::Handles() const {
    // Handles also show during the first drag, before they can be selected.
    if (IsEmpty() || (m_isPlaced && !m_hasHandles)) return {};
    const BulbRect box = Shape();
    return {{box.left, box.top}, {box.right - 1, box.top}, {box.left, box.bottom - 1}, {box.right - 1, box.bottom - 1}};
}

bool BoxEdit::SelectHandle(Point bulb) {
    m_selected = -1;
    if (!m_hasHandles) return false;
    const BulbRect& box = m_shape;
    const BulbRect around[] = {{box.left - 2, box.top - 2, box.left + 2, box.top + 2},
                               {box.right - 3, box.top - 2, box.right + 3, box.top + 2},
                               {box.left - 2, box.bottom - 3, box.left + 2, box.bottom + 2},
                               {box.right - 2, box.bottom - 2, box.right + 2, box.bottom + 2}};
    // In a small shape the squares overlap, and the lowest number wins.
    for (int i = 0; i < 4 && m_selected < 0; ++i)
        if (around[i].Contains(bulb.x, bulb.y)) m_selected = i;
    return m_selected >= 0;
}

void BoxEdit::Finish() {
    // Freezes a drag that was not released yet; for a placed shape this changes nothing.
    m_shape = Shape();
    m_isPlaced = true;
    m_hasHandles = false;
    m_selected = -1;
}

void BoxEdit::Draw(FramePicture& picture) const {
    const BulbRect area = Shape().Normalized();
    const uint32_t style = FillStyle();
    const int width = static_cast<int>(DrawMode() >> 16);
    // The inside goes first so that the outline lies on top of it. Draw mode 0x00030001 fills what
    // InsideOf leaves within a line of width 3; up to width 1 the whole area is filled and then
    // outlined. A style above 2 draws nothing.
    if (style == kOutlineAndFill || style == kFill) {
        BulbRuns inside;
        AddInside(inside, style == kOutlineAndFill && width > 1 ? InsideOf(area, width) : area);
        picture.Paint(inside, m_fillPattern);
    }
    if (style == kOutline || style == kOutlineAndFill) {
        BulbRuns outline;
        AddOutline(outline, area, width);
        picture.Paint(outline, m_linePattern);
    }
}

// A rectangle that is only filled lacks its last column and row: one more of each makes up for that.
BulbRect CLxFillRect::DraggedShape() const {
    BulbRect shape = BoxEdit::DraggedShape();
    if (FillStyle() == kFill) ++shape.right, ++shape.bottom;
    return shape;
}

void CLxFillRect::AddInside(BulbRuns& runs, const BulbRect& area) const {
    // Takes off what DraggedShape added: a drag from (2, 2) to (5, 5) has the shape 2 to 7 and
    // fills 2 to 6, the end not included.
    const int without = FillStyle() == kFill ? 1 : 0;
    AddRect(runs, {area.left, area.top, area.right - without, area.bottom - without});
}

std::unique_ptr<CLxFillRect> FilledArea(const BulbRect& area, const BulbPattern& color) {
    auto edit = std::make_unique<CLxFillRect>(kToolAreaFill);
    // The width in the high half is 0, so the inside takes the whole area. With kFill instead,
    // AddInside would leave out a row and a column.
    edit->SetDrawMode(1);  // outline and inside, both in this colour
    edit->SetForegroundPattern(color);
    edit->SetBackgroundPattern(color);
    edit->StartAt({area.left, area.top});
    // The dragged shape ends one past the current point, so this gives back the area's own right
    // and bottom.
    edit->ExtendTo({area.right - 1, area.bottom - 1});
    return edit;
}

}  // namespace designer
