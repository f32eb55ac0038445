#include "libs/import/capture_area.h"

#include <algorithm>
#include <cstdlib>

using platform::Point;
using platform::Rect;

namespace {

// a * b / c without the last bits of it, however large a and b are.
int Share(int64_t a, int64_t b, int64_t c) {
    return static_cast<int>(std::clamp<int64_t>(c ? a * b / c : 0, INT32_MIN, INT32_MAX));
}

int Middle(int all, int part) {
    return std::max((all - part) / 2, 0);
}

CaptureArea Centered(CaptureArea area, const CaptureBounds& bounds) {
    CaptureArea whole = area;
    whole.constrain = false;  // what the picture's edge hides where it lies now counts, too
    const Rect rect = RectOf(whole, bounds);
    area.x = Middle(bounds.width, rect.width);
    area.y = Middle(bounds.height, rect.height);
    return area;
}

CaptureArea Settled(CaptureArea area, const CaptureBounds& bounds) {
    const CaptureLimits limits = LimitsOf(area.mode, bounds);
    area.width = std::clamp(area.width, 1, limits.mostWidth);
    area.height = std::clamp(area.height, 1, limits.mostHeight);
    return area.autoCenter ? Centered(area, bounds) : area;
}

// The height that gives the area the sign's aspect, and the other way round.
int HeightFor(const CaptureArea& area, const CaptureBounds& bounds) {
    return area.mode == SizeMode::Pixels
               ? Share(area.width, bounds.rows, bounds.columns)
               : Share(int64_t{area.width} * bounds.width, bounds.rows, int64_t{bounds.columns} * bounds.height);
}
int WidthFor(const CaptureArea& area, const CaptureBounds& bounds) {
    return area.mode == SizeMode::Pixels
               ? Share(area.height, bounds.columns, bounds.rows)
               : Share(int64_t{area.height} * bounds.height, bounds.columns, int64_t{bounds.rows} * bounds.width);
}

CaptureArea InPixels(CaptureArea area, const Rect& rect) {
    area.mode = SizeMode::Pixels;
    area.x = rect.x;
    area.y = rect.y;
    area.width = rect.width;
    area.height = rect.height;
    return area;
}

}  // namespace

Rect RectOf(const CaptureArea& area, const CaptureBounds& bounds) {
    Rect rect{area.x, area.y, area.width, area.height};
    if (area.mode == SizeMode::Percent) {
        rect.width = Share(area.width, bounds.width, 100);
        rect.height = Share(area.height, bounds.height, 100);
    }
    if (area.constrain) {
        rect.width = std::min(rect.width, bounds.width - rect.x);
        rect.height = std::min(rect.height, bounds.height - rect.y);
    }
    return {rect.x, rect.y, std::max(rect.width, 0), std::max(rect.height, 0)};
}

CaptureLimits LimitsOf(SizeMode mode, const CaptureBounds& bounds) {
    // A picture may be much smaller than the sign, whose size the area has at first.
    const auto most = [mode](int picture, int sign) {
        return mode == SizeMode::Pixels ? std::max({2 * picture, sign, 1}) : 200;
    };
    return {most(bounds.width, bounds.columns), most(bounds.height, bounds.rows), std::max(bounds.width - 1, 0),
            std::max(bounds.height - 1, 0)};
}

CaptureArea SignSized(CaptureArea area, const CaptureBounds& bounds) {
    return Centered(InPixels(area, {0, 0, bounds.columns, bounds.rows}), bounds);
}

CaptureArea WithWidth(CaptureArea area, int width, const CaptureBounds& bounds) {
    area.width = width;
    if (area.keepAspect) area.height = HeightFor(area, bounds);
    return Settled(area, bounds);
}

CaptureArea WithHeight(CaptureArea area, int height, const CaptureBounds& bounds) {
    area.height = height;
    if (area.keepAspect) area.width = WidthFor(area, bounds);
    return Settled(area, bounds);
}

CaptureArea WithPlace(CaptureArea area, int x, int y, const CaptureBounds& bounds) {
    const auto kept = [](int at, int size) { return at > size ? size - 1 : std::max(at, std::min(1 - size, 0)); };
    area.x = kept(x, bounds.width);
    area.y = kept(y, bounds.height);
    return Settled(area, bounds);
}

CaptureArea WithMode(CaptureArea area, SizeMode mode, const CaptureBounds& bounds) {
    if (mode == area.mode) return area;
    const Rect rect = RectOf(area, bounds);
    area.mode = mode;
    if (mode == SizeMode::Pixels) {
        area.width = rect.width;
        area.height = rect.height;
        return Settled(area, bounds);
    }
    area.height = Share(area.height, 100, bounds.height);
    return WithWidth(area, Share(area.width, 100, bounds.width), bounds);
}

CaptureArea WithAspect(CaptureArea area, bool keepAspect, const CaptureBounds& bounds) {
    area.keepAspect = keepAspect;
    if (keepAspect) area = InPixels(area, {area.x, area.y, bounds.columns, bounds.rows});
    return Settled(area, bounds);
}

CaptureArea WithAutoCenter(CaptureArea area, bool autoCenter, const CaptureBounds& bounds) {
    area.autoCenter = autoCenter;
    return Settled(area, bounds);
}

CaptureArea Moved(CaptureArea area, int right, int down, const CaptureBounds& bounds) {
    area.x = std::clamp(area.x + right, 0, bounds.width);
    area.y = std::clamp(area.y + down, 0, bounds.height);
    return Settled(area, bounds);
}

CaptureArea Grown(CaptureArea area, int right, int down, const CaptureBounds& bounds) {
    const bool isPixels = area.mode == SizeMode::Pixels;
    area.width = std::clamp(area.width + right, 0, isPixels ? bounds.width : 100);
    area.height = std::clamp(area.height + down, 0, isPixels ? bounds.height : 100);
    if (area.keepAspect) area.height = HeightFor(area, bounds);
    return Settled(area, bounds);
}

bool IsWithin(const Rect& rect, Point at) {
    return at.x >= rect.x && at.y >= rect.y && at.x <= rect.x + rect.width && at.y <= rect.y + rect.height;
}

CaptureDrag::CaptureDrag(const CaptureArea& area, const CaptureBounds& bounds, Point at)
    : m_area(area), m_bounds(bounds), m_anchor(at), m_isMoving(IsWithin(RectOf(area, bounds), at)) {}

Rect CaptureDrag::RectAt(Point at) const {
    const auto kept = [&](Point point) {
        return Point{std::clamp(point.x, 0, std::max(m_bounds.width - 1, 0)),
                     std::clamp(point.y, 0, std::max(m_bounds.height - 1, 0))};
    };
    const Point end = kept(at), begin = kept(m_anchor);
    if (m_isMoving) {
        CaptureArea whole = m_area;
        whole.constrain = false;  // what the picture's edge hides comes out again
        const Rect before = RectOf(whole, m_bounds);
        return {std::max(before.x + end.x - begin.x, 0), std::max(before.y + end.y - begin.y, 0), before.width,
                before.height};
    }
    return {std::min(begin.x, end.x), std::min(begin.y, end.y), std::abs(end.x - begin.x), std::abs(end.y - begin.y)};
}

CaptureArea CaptureDrag::End(Point at) const {
    if (at.x == m_anchor.x && at.y == m_anchor.y) return m_area;
    Rect rect = RectAt(at);
    if (m_area.keepAspect) rect.height = Share(rect.width, m_bounds.rows, m_bounds.columns);
    return IsEmpty(rect) ? m_area : Settled(InPixels(m_area, rect), m_bounds);
}
