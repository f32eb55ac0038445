// Measures the lamps of a sign in a photograph of it. Tie points tell where some lamps lie in the picture; the picture
// is divided evenly between them, one division for each lamp, and every division gets its average colour.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "apps/designer/drawing/edit_object.h"

namespace designer {

// Rows of places (column, row) in the picture, each from left to right.
struct TiePoints {
    int rows = 0;
    int columns = 0;
    std::vector<Point> points;

    const Point& At(int row, int column) const { return points[static_cast<size_t>(row * columns + column)]; }

    // A line for each row. Nothing when a text has fewer than that.
    std::string Text() const;
    static std::optional<TiePoints> Read(std::string_view text, int rows, int columns);
};

struct DivisionPlan {
    int rows = 176;  // of lamps
    int columns = 256;
    int rowMarks = 4;
    int rowsBetweenMarks = 64;  // but after the last but one what is left
    int columnMarks = 5;
    int columnsBetweenMarks = 64;

    bool IsPossible() const;
};

struct DivisionLevels {
    double red = 0;
    double green = 0;
    double blue = 0;
    double count = 0;  // of the bulbs in it
};

// Row by row. Afterwards the divisions can be told apart in the picture, and what lies around them is dark.
std::vector<DivisionLevels> DivideImage(const MutableBulbView& picture, const TiePoints& marks,
                                        const DivisionPlan& plan);

// Shows the divisions in a frame.
class DivisionEdit : public CLxEditObj {
public:
    DivisionEdit(TiePoints marks, const DivisionPlan& plan) : m_marks(std::move(marks)), m_plan(plan) {
        ExtendTo({0, 0});
    }
    const char* ClassName() const override { return "CLxFillEdit"; }
    bool HoldsPicture() const override { return true; }
    void Draw(FramePicture& picture) const override {
        DivideImage(picture.Change(WholeOf(picture.Layout())), m_marks, m_plan);
    }

private:
    const TiePoints m_marks;
    const DivisionPlan m_plan;
};

}  // namespace designer
