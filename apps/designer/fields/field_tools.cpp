/*
 * Moves the selected fields by changing the row and column in their records. These count from 1,
 * while the areas count from 0, and Place keeps each position on the sign. The selection is copied
 * on construction, but frame and areas are held by reference and must outlive the object. The
 * areas are not updated by a move, so they have to be computed anew before a further step that
 * relies on them.
 */
#include "apps/designer/fields/field_tools.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace designer {

FieldTools::FieldTools(CLxDataFrame& frame, const std::vector<platform::Rect>& areas, const FieldSelection& selection,
                       int rows, int columns)
    : m_frame(frame),
      m_areas(areas),
      m_fields(selection.GetSelectedFields()),
      m_current(selection.Current()),
      m_rows(rows),
      m_columns(columns) {}

int FieldTools::Position(int field, Axis axis) const {
    return axis == Axis::Horizontal ? Record(field).column : Record(field).row;
}

void FieldTools::Place(int field, Axis axis, int position) const {
    const auto kept = static_cast<uint16_t>(std::clamp(position, 1, Size(axis)));
    if (axis == Axis::Horizontal)
        Record(field).column = kept;
    else
        Record(field).row = kept;
}

// A field that is not in use takes no room.
int FieldTools::First(int field, Axis axis) const {
    const platform::Rect& area = m_areas[static_cast<size_t>(field)];
    if (area.width == 0) return Position(field, axis) - 1;
    return axis == Axis::Horizontal ? area.x : area.y;
}

int FieldTools::End(int field, Axis axis) const {
    const platform::Rect& area = m_areas[static_cast<size_t>(field)];
    return First(field, axis) + (axis == Axis::Horizontal ? area.width : area.height);
}

platform::Point FieldTools::MoveBy(platform::Point way) const {
    const auto move = [this](Axis axis, int distance) {
        for (const int field : m_fields) {
            const int position = Position(field, axis);
            // Each field narrows the distance for the whole group: at position 3 a move by -5
            // shrinks to -2. The bounds include 0, so a field already outside the sign cannot turn
            // the move around.
            distance = std::clamp(distance, std::min(0, 1 - position), std::max(0, Size(axis) - position));
        }
        for (const int field : m_fields) Place(field, axis, Position(field, axis) + distance);
        return distance;
    };
    return {move(Axis::Horizontal, way.x), move(Axis::Vertical, way.y)};
}

void FieldTools::MoveTo(int row, int column) const {
    // Worked out before the loop, which moves the current field too. Unlike in MoveBy, each field
    // is stopped at the edge by itself, so the group can be squeezed together there.
    const int down = row - Position(m_current, Axis::Vertical), right = column - Position(m_current, Axis::Horizontal);
    for (const int field : m_fields) {
        Place(field, Axis::Vertical, Position(field, Axis::Vertical) + down);
        Place(field, Axis::Horizontal, Position(field, Axis::Horizontal) + right);
    }
}

void FieldTools::Align(Edge edge) const {
    const Axis axis = edge == Edge::Left || edge == Edge::Right ? Axis::Horizontal : Axis::Vertical;
    const bool isFirst = edge == Edge::Left || edge == Edge::Top;
    for (const int field : m_fields) {
        // For the far edges the distance between position and end is kept: at position 11 with its
        // end at 30, a field goes to 31 when the current one ends at 50.
        const int position =
            isFirst ? Position(m_current, axis) : Position(field, axis) - End(field, axis) + End(m_current, axis);
        if (field != m_current) Place(field, axis, position);
    }
}

void FieldTools::Center(Axis axis) const {
    int first = INT_MAX, end = 0;
    for (const int field : m_fields) {
        first = std::min(first, First(field, axis));
        end = std::max(end, End(field, axis));
    }
    // On 80 columns a group from 10 to 40 moves by (80 - 30) / 2 - 10 = 15, to 25.
    const int shift = (Size(axis) - (end - first)) / 2 - first;
    for (const int field : m_fields) Place(field, axis, Position(field, axis) + shift);
}

void FieldTools::SpaceOut(Axis axis) const {
    if (m_fields.size() < 3) return;
    std::vector<int> fields = m_fields;
    std::ranges::stable_sort(fields, {}, [&](int field) { return First(field, axis); });
    int total = 0;
    for (const int field : fields) total += End(field, axis) - First(field, axis);
    const int room = End(fields.back(), axis) - First(fields.front(), axis);
    // Three fields 10 wide that start at 0, 15 and 50 have 60 - 30 = 30 bulbs to share, thus gaps
    // of 15, and the middle one moves to 25. A remainder is dropped, so the last field can end up
    // a little before its old place.
    const int gap = (room - total) / (static_cast<int>(fields.size()) - 1);  // below 0 when they overlap

    int edge = End(fields.front(), axis);
    for (size_t i = 1; i < fields.size(); ++i) {
        const int first = std::clamp(edge + gap, 0, Size(axis) - 1);
        edge = first + End(fields[i], axis) - First(fields[i], axis);
        Place(fields[i], axis, Position(fields[i], axis) + first - First(fields[i], axis));
    }
}

}  // namespace designer
