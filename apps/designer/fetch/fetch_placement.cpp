/*
 * Keeps the area in the target where a source picture will lie. Moving, resizing, pulling and keys
 * all work out a wanted area and pass it to Set(), which aligns the corner to the step and limits
 * the size. The flags for stretching and aspect are public and steer the later calls; changing
 * them does not alter the area by itself.
 */
#include "apps/designer/fetch/fetch_placement.h"

#include <algorithm>

namespace designer {

FetchPlacement::FetchPlacement(BulbSize source, BulbSize target) : m_source(source), m_target(target) {
    // A source 64 wide on a target 128 wide starts at 32; one 200 wide starts at -36, so that it
    // sticks out on both sides.
    const int left = target.width / 2 - source.width / 2, top = target.height / 2 - source.height / 2;
    m_area = {left, top, left + source.width, top + source.height};
}

// Sizes stay: that of the source may be odd.
void FetchPlacement::Set(const BulbRect& area) {
    // The mask works for steps that are powers of two, and rounds down for negative numbers as
    // well: with a step of 2, 5 becomes 4 and -3 becomes -4.
    const int left = area.left - (area.left & (m_step - 1)), top = area.top - (area.top & (m_step - 1));
    m_area = {left, top, left + std::clamp(area.Width(), m_step, static_cast<int>(kMaxColumns)),
              top + std::clamp(area.Height(), m_step, static_cast<int>(kMaxRows))};
}

void FetchPlacement::KeepSquares(bool keeps) {
    m_step = keeps ? 2 : 1;
    // Setting the area again aligns a corner that was at an odd place.
    Set(m_area);
}

void FetchPlacement::MoveTo(int left, int top) {
    Set({left, top, left + m_area.Width(), top + m_area.Height()});
}

void FetchPlacement::SetWidth(int width) {
    // Whole-number division rounds down, and a very flat source can give 0: 60 by 7 at width 8
    // does. Set() then raises the height to one step.
    const int height = keepsAspect ? width * m_source.height / m_source.width : m_area.Height();
    Set({m_area.left, m_area.top, m_area.left + width, m_area.top + height});
}

void FetchPlacement::SetHeight(int height) {
    const int width = keepsAspect ? height * m_source.width / m_source.height : m_area.Width();
    Set({m_area.left, m_area.top, m_area.left + width, m_area.top + height});
}

// A plain move keeps the size and goes straight through. With the aspect kept, the scales of both
// sides are averaged: 64 by 32 pulled to 96 by 32 gives (1.5 + 1) / 2 = 1.25, so 80 by 40.
void FetchPlacement::Pull(const BulbRect& area) {
    const bool isPulled = area.Width() != m_area.Width() || area.Height() != m_area.Height();
    if (!isPulled || !keepsAspect) return Set(area);
    const double scale =
        (static_cast<double>(area.Width()) / m_source.width + static_cast<double>(area.Height()) / m_source.height) / 2;
    Set({area.left, area.top, area.left + static_cast<int>(m_source.width * scale),
         area.top + static_cast<int>(m_source.height * scale)});
}

bool FetchPlacement::Key(int key, Qt::KeyboardModifiers held) {
    const bool hasCtrl = held & Qt::ControlModifier, hasShift = held & Qt::ShiftModifier;
    const int x = (key == Qt::Key_Right) - (key == Qt::Key_Left), y = (key == Qt::Key_Down) - (key == Qt::Key_Up);
    if (x || y) {
        if (hasCtrl && hasShift && !stretches) return false;
        if (hasCtrl && stretches) {
            BulbRect pulled = m_area;
            // The arrow names the edge: Ctrl+Right moves the right edge out, and Shift turns the
            // sign so that the same edge moves in.
            const int way = hasShift ? -m_step : m_step;
            pulled.left -= x < 0 ? way : 0;
            pulled.right += x > 0 ? way : 0;
            pulled.top -= y < 0 ? way : 0;
            pulled.bottom += y > 0 ? way : 0;
            // A pull that would leave less than one step is dropped, yet the key still counts as
            // handled.
            if (pulled.Width() >= m_step && pulled.Height() >= m_step) Pull(pulled);
        } else {
            // Four is a multiple of both possible steps, so a far move keeps the alignment.
            const int way = hasCtrl ? 4 : m_step;
            MoveTo(m_area.left + x * way, m_area.top + y * way);
        }
        return true;
    }
    if (key == Qt::Key_F) {
        // F covers the whole target, whatever the two flags say.
        Set({0, 0, m_target.width, m_target.height});
        return true;
    }
    if (key == Qt::Key_J && hasCtrl) {
        // Ctrl+J centres from left to right, with Shift from top to bottom; the other coordinate
        // stays.
        if (hasShift)
            MoveTo(m_area.left, m_target.height / 2 - m_area.Height() / 2);
        else
            MoveTo(m_target.width / 2 - m_area.Width() / 2, m_area.top);
        return true;
    }
    return false;
}

}  // namespace designer
