/*
 * Fills either by colour range, with one DrawBulbRect over the whole frame, or from the pressed
 * bulb through Matches. Matches divides the picture into cells of one or four bulbs; Find marks
 * those equal to the pressed cell, and All or Around turns marks into runs to paint. Find has to
 * come first, and taking a run clears its marks, so one Find serves one collection.
 */
#include "apps/designer/drawing/fill_edit.h"

#include <array>
#include <vector>

#include "libs/bulbdraw/bulb_codes.h"

namespace designer {
namespace {

// Which bulbs, or squares of four, have one colour.
class Matches {
public:
    // Rounds up so that a cell cut by the edge counts: 75 columns at step 2 give (75 + 1) / 2 =
    // 38.
    Matches(const ConstBulbView& picture, int step)
        : m_step(step),
          m_columns((static_cast<int>(picture.layout.columns) + step - 1) / step),
          m_rows((static_cast<int>(picture.layout.rows) + step - 1) / step),
          m_picture(picture) {}

    // Those of the colour that there is at this place.
    void Find(int atColumn, int atRow) {
        const Square color = ColorOf(atColumn, atRow);
        m_found.assign(static_cast<size_t>(m_columns) * static_cast<size_t>(m_rows), true);
        std::vector<uint32_t> codes(m_picture.layout.columns + 1);  // a last square may lack its right half
        for (int row = 0; row < m_rows; ++row) {
            uint8_t* found = &At(0, row);
            for (int i = 0; i < m_step; ++i) {
                const int y = row * m_step + i;
                // Bulbs outside the frame count as code 0, here as in ColorOf, so that cells cut
                // by the edge can be compared too.
                codes.assign(codes.size(), 0);
                if (y < static_cast<int>(m_picture.layout.rows))
                    ReadCodes(m_picture, static_cast<uint32_t>(y), 0, std::span(codes).first(codes.size() - 1));
                const uint32_t* wanted = &color[static_cast<size_t>(i * m_step)];
                for (int x = 0; x < m_columns; ++x) {
                    const uint32_t* code = &codes[static_cast<size_t>(x * m_step)];
                    found[x] &= code[0] == wanted[0] && (m_step == 1 || code[1] == wanted[1]);
                }
            }
        }
    }

    BulbRuns All() {
        BulbRuns runs;
        // Take returns the first place that does not match, so the ++x after it may skip that one.
        for (int row = 0; row < m_rows; ++row)
            for (int x = 0; x < m_columns; ++x)
                if (At(x, row)) x = Take(runs, x, row);
        return runs;
    }

    // Those that hang together with one of them by their sides.
    BulbRuns Around(int column, int row) {
        BulbRuns runs;
        std::vector<Point> next{{column, row}};
        while (!next.empty()) {
            Point at = next.back();
            next.pop_back();
            // An earlier run may have taken this place while it waited on the stack.
            if (!At(at.x, at.y)) continue;
            while (at.x > 0 && At(at.x - 1, at.y)) --at.x;
            const int end = Take(runs, at.x, at.y);
            // Only the first cell of each marked stretch beside the run is pushed. For a run over
            // 3 to 6 with 1 to 4 and 6 marked above it, these are 3 and 6; the step back to 1
            // comes when 3 is popped.
            for (int y : {at.y - 1, at.y + 1}) {
                if (y < 0 || y >= m_rows) continue;
                for (int x = at.x; x < end; ++x)
                    if (At(x, y) && (x == at.x || !At(x - 1, y))) next.push_back({x, y});
            }
        }
        return runs;
    }

private:
    using Square = std::array<uint32_t, 4>;

    Square ColorOf(int column, int row) const {
        Square square{};
        for (int i = 0; i < m_step * m_step; ++i) {
            const int x = column * m_step + i % m_step, y = row * m_step + i / m_step;
            if (!WholeOf(m_picture.layout).Contains(x, y)) continue;
            ReadCodes(m_picture, static_cast<uint32_t>(y), static_cast<uint32_t>(x),
                      {&square[static_cast<size_t>(i)], 1});
        }
        return square;
    }

    uint8_t& At(int column, int row) {
        return m_found[static_cast<size_t>(row) * static_cast<size_t>(m_columns) + static_cast<size_t>(column)];
    }

    // Moves a run from what was found to what is filled, and gives its end.
    int Take(BulbRuns& runs, int column, int row) {
        int end = column;
        while (end < m_columns && At(end, row)) At(end++, row) = false;
        // Cells become bulbs: at step 2, cell row 3 from 4 to 6 gives rows 6 and 7, each from 8 to
        // 12.
        for (int i = 0; i < m_step; ++i) runs.push_back({row * m_step + i, column * m_step, end * m_step});
        return end;
    }

    const int m_step, m_columns, m_rows;
    const ConstBulbView m_picture;
    std::vector<uint8_t> m_found;
};

}  // namespace

void CLxFillEdit::Draw(FramePicture& picture) const {
    const BulbRect frame = WholeOf(picture.Layout());
    if (m_range) {
        DrawBulbRect(picture.Change(frame), frame, *m_range, {.mode = kReplaceColor}, &m_color);
        return;
    }
    // Checked before dividing, since -1 / 2 is 0 and would pass for the first cell.
    if (!frame.Contains(m_start.x, m_start.y)) return;
    const int step = DrawMode() != 0 || picture.Layout().quad ? 2 : 1;
    const int column = m_start.x / step, row = m_start.y / step;
    Matches matches(picture.Before(), step);
    matches.Find(column, row);
    picture.Paint(m_replacesAll ? matches.All() : matches.Around(column, row), m_color);
}

}  // namespace designer
