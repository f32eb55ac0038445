/*
 * Assigns the bulbs of a picture to divisions of a mesh spanned by tie points, and averages the
 * colours of each division. DivideImage walks over the rectangle around the mesh and asks
 * Mesh::DivisionAt for every bulb; that finds the cell of four marks around the place and counts
 * the divisions across and down in it. In the same pass the bulb is added to its division and
 * overwritten with a changed colour. Tie points and plan must agree on the number of marks.
 */
#include "apps/designer/drawing/bulb_divisions.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"

namespace designer {
namespace {

// Where a line between two points is at a place; `across` is the coordinate that is known, `along` the one wanted.
int Between(const Point& from, const Point& to, int Point::*across, int at, int Point::*along) {
    // Two marks at the same coordinate have no slope between them, so the first one's place is
    // taken and nothing is divided by zero.
    const int length = to.*across - from.*across;
    return length ? from.*along + (to.*along - from.*along) * (at - from.*across) / length : from.*along;
}

// An edge of the marks at a place. Beyond its ends it goes straight on.
int EdgeAt(const std::vector<Point>& edge, int Point::*across, int at, int Point::*along) {
    if (at <= edge.front().*across) return edge.front().*along;
    // The marks have to ascend in `across`, as the first stretch that reaches `at` is taken.
    for (size_t i = 1; i < edge.size(); ++i)
        if (at <= edge[i].*across) return Between(edge[i - 1], edge[i], across, at, along);
    return edge.back().*along;
}

// Refers to the tie points without copying them, so they must outlive it. The plan and the four
// outer edges are copies.
class Mesh {
public:
    Mesh(const TiePoints& marks, const DivisionPlan& plan) : m_marks(marks), m_plan(plan) {
        for (int row = 0; row < marks.rows; ++row) {
            m_left.push_back(marks.At(row, 0));
            m_right.push_back(marks.At(row, marks.columns - 1));
        }
        for (int column = 0; column < marks.columns; ++column) {
            m_top.push_back(marks.At(0, column));
            m_bottom.push_back(marks.At(marks.rows - 1, column));
        }
    }

    BulbRect Bounds() const {
        return {std::min(m_left.front().x, m_left.back().x), std::min(m_top.front().y, m_top.back().y),
                std::max(m_right.front().x, m_right.back().x), std::max(m_bottom.front().y, m_bottom.back().y)};
    }

    // Its column and row, from 1 on; 0 for places that lie in none. One more than the plan has is the far edge.
    Point DivisionAt(Point place) const {
        if (!Contains(place)) return {};
        const auto [column, row] = CellAt(place);
        const Point &topLeft = m_marks.At(row, column), &topRight = m_marks.At(row, column + 1);
        const Point &bottomLeft = m_marks.At(row + 1, column), &bottomRight = m_marks.At(row + 1, column + 1);
        // The four sides of the cell are taken where the column and the row of the place cross
        // them, so that a leaning cell is measured along its own slant.
        const int top = Between(topLeft, topRight, &Point::x, place.x, &Point::y);
        const int bottom = Between(bottomLeft, bottomRight, &Point::x, place.x, &Point::y);
        const int left = Between(topLeft, bottomLeft, &Point::y, place.y, &Point::x);
        const int right = Between(topRight, bottomRight, &Point::y, place.y, &Point::x);
        return {Count(place.x, left, right, column, m_plan.columnMarks, m_plan.columnsBetweenMarks, m_plan.columns),
                Count(place.y, top, bottom, row, m_plan.rowMarks, m_plan.rowsBetweenMarks, m_plan.rows)};
    }

private:
    bool Contains(Point place) const {
        return place.x >= EdgeAt(m_left, &Point::y, place.y, &Point::x) &&
               place.x <= EdgeAt(m_right, &Point::y, place.y, &Point::x) &&
               place.y >= EdgeAt(m_top, &Point::x, place.x, &Point::y) &&
               place.y <= EdgeAt(m_bottom, &Point::x, place.x, &Point::y);
    }

    // The mark at the upper left of the place.
    Point CellAt(Point place) const {
        // From the lowest row up, the last mark not to the right of the place is tried, and the
        // first row where that mark is not below the place wins.
        Point cell{0, 0};
        for (int row = m_marks.rows - 1; row >= 0; --row) {
            int column = m_marks.columns - 1;
            while (column >= 0 && m_marks.At(row, column).x > place.x) --column;
            if (column < 0 || m_marks.At(row, column).y > place.y) continue;
            cell = {column, row};
            break;
        }
        // Places at or past the last marks belong to the cell before them, because DivisionAt also
        // reads the next row and column of marks. This takes at least two marks each way.
        return {std::min(cell.x, m_marks.columns - 2), std::min(cell.y, m_marks.rows - 2)};
    }

    // Which division it is between two marks, and those before them.
    static int Count(int place, int low, int high, int cell, int marks, int between, int all) {
        // Between the last two marks lies what is left over: 176 rows with 4 marks and 64 rows
        // between them leave 176 - 2 * 64 = 48.
        const int here = cell >= marks - 2 ? all - (marks - 2) * between : between;
        if (high <= low) return 0;
        // With marks at 29 and 59 and 3 divisions between them, places 30 to 39 give 1 and 40 to
        // 49 give 2. The half bulb makes place 29, the mark itself, give 0, so it counts to the
        // division before.
        const int number = static_cast<int>(std::ceil((place - low - 0.5) * here / (high - low)));
        const int division = cell * between + number;
        return division > all + 1 ? 0 : std::max(division, 0);
    }

    const TiePoints& m_marks;
    const DivisionPlan m_plan;
    std::vector<Point> m_left, m_right, m_top, m_bottom;
};

}  // namespace

std::string TiePoints::Text() const {
    std::string text;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column)
            text += platform::Format("%4d %4d ", At(row, column).x, At(row, column).y);
        text += '\n';
    }
    return text;
}

std::optional<TiePoints> TiePoints::Read(std::string_view text, int rows, int columns) {
    TiePoints read{rows, columns, {}};
    const std::vector<std::string_view> numbers = platform::Split(text, " \t\r\n");
    const auto count = static_cast<size_t>(rows) * static_cast<size_t>(columns);
    if (numbers.size() < 2 * count) return {};
    static constexpr int kFarthest = 32767;
    const auto place = [](std::string_view number) { return std::clamp(platform::LeadingInt(number), 0, kFarthest); };
    // Numbers past the needed ones are ignored. Clamped to 32767, the product of two distances
    // between marks is at most 1073676289, which still fits the 32-bit int that Between works
    // with.
    for (size_t i = 0; i < count; ++i) read.points.push_back({place(numbers[2 * i]), place(numbers[2 * i + 1])});
    return read;
}

bool DivisionPlan::IsPossible() const {
    return rowMarks >= 2 && columnMarks >= 2 && rowsBetweenMarks >= 1 && columnsBetweenMarks >= 1 &&
           rows > (rowMarks - 2) * rowsBetweenMarks && columns > (columnMarks - 2) * columnsBetweenMarks;
}

std::vector<DivisionLevels> DivideImage(const MutableBulbView& picture, const TiePoints& marks,
                                        const DivisionPlan& plan) {
    const Mesh mesh(marks, plan);
    std::vector<DivisionLevels> divisions(static_cast<size_t>(plan.rows) * static_cast<size_t>(plan.columns));
    const BulbRect area = Common(mesh.Bounds(), WholeOf(picture.layout));
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) {
            const auto row = static_cast<uint32_t>(y), column = static_cast<uint32_t>(x);
            const Point division = mesh.DivisionAt({x, y});
            SLxBulbValue color;
            if (division.x > 0 && division.y > 0) {
                // The level is read and added up before the bulb is overwritten below, so the
                // averages come from the picture as it was.
                picture.layout.GetBulbPixel(row, column, picture.bulbs, color);
                if (division.x <= plan.columns && division.y <= plan.rows) {
                    DivisionLevels& levels =
                        divisions[static_cast<size_t>((division.y - 1) * plan.columns + division.x - 1)];
                    levels.red += color.red, levels.green += color.green, levels.blue += color.blue, ++levels.count;
                }
                // The sum wraps round in its byte: in row 3, column 6, 9 * 32 = 288 adds 32, and
                // level 3 becomes 35. Divisions side by side get shifts that differ by 32.
                for (uint8_t* level : {&color.red, &color.green, &color.blue})
                    *level = static_cast<uint8_t>(*level + (division.x + division.y) * 32);
            }
            picture.layout.SetBulbPixel(row, column, picture.bulbs, color);
        }
    }
    // Sums turn into averages while count stays. A division that got no bulb keeps its zeros, as 0
    // / 0 would give no number.
    for (DivisionLevels& levels : divisions)
        if (levels.count > 0) levels.red /= levels.count, levels.green /= levels.count, levels.blue /= levels.count;
    return divisions;
}

}  // namespace designer
