// Moves fields of a data frame on the sign: by some bulbs, in line with each other, into the middle, evenly apart. They
// never leave the sign.
#pragma once

#include <vector>

#include "apps/designer/fields/field_selection.h"
#include "libs/datafile/data_frame.h"
#include "platform/picture/pixels.h"

namespace designer {

enum class Axis { Horizontal, Vertical };
enum class Edge { Top, Bottom, Left, Right };

class FieldTools {
public:
    // `areas` holds the room that each field takes on the sign, by its number.
    FieldTools(CLxDataFrame& frame, const std::vector<platform::Rect>& areas, const FieldSelection& selection, int rows,
               int columns);

    // All together, as far as all of them have room. Gives how far.
    platform::Point MoveBy(platform::Point way) const;

    // The current field to this place, from 1; each of the others as far as that one.
    void MoveTo(int row, int column) const;

    void Align(Edge edge) const;     // with the current field
    void Center(Axis axis) const;    // on the sign, as a group
    void SpaceOut(Axis axis) const;  // evenly between the first and the last; three or more

private:
    int Position(int field, Axis axis) const;
    void Place(int field, Axis axis, int position) const;
    int First(int field, Axis axis) const;  // the edges of its area; the second one lies outside
    int End(int field, Axis axis) const;
    int Size(Axis axis) const { return axis == Axis::Horizontal ? m_columns : m_rows; }

    tag_LX_DATA_FLD& Record(int field) const { return m_frame.DataHdr()->fields[field]; }

    CLxDataFrame& m_frame;
    const std::vector<platform::Rect>& m_areas;
    const std::vector<int> m_fields;
    const int m_current;
    const int m_rows;
    const int m_columns;
};

}  // namespace designer
