/*
 * Collects marks on a photograph, stores them in a text file and later measures the lamps from
 * that file. AddTiePoint gathers points until rows times columns are there and then writes them.
 * DivideImage asks for the plan, reads the marks back, writes four tables and starts an edit that
 * shows the division. The two halves share nothing but the file, so the marks must be complete
 * before the division, and the numbers of marks given in the dialog have to suit it.
 */
#include "apps/designer/colors/calibration.h"

#include <QLabel>
#include <QPushButton>
#include <cstring>

#include "apps/designer/number_rules.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/warn.h"
#include "platform/base/error.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kMark = 2909, kRow = 2910, kColumn = 2911, kRowMarks = 2906, kColumnMarks = 2905, kDivide = 2913;
constexpr int kRows = 2894, kColumns = 2895, kRowsBetween = 2907, kColumnsBetween = 2908;
constexpr int kMostMarks = 20;
constexpr char kMarksFile[] = "C:\\TiePoints.txt";

void Write(const std::string& path, const std::string& text) {
    // A failure is told to the person and not returned, so callers go on: one table that can't be
    // written doesn't keep the others from being tried.
    if (const Error error = WriteWhole(path, text)) TellFailure(path, error);
}

bool AskForPlan(DivisionPlan& plan, const SLxBulbLayout& frame, QWidget* parent) {
    const int rows = static_cast<int>(frame.rows), columns = static_cast<int>(frame.columns);
    // The plan's own numbers may exceed a small frame. They are cut to the upper limits that the
    // boxes below get.
    plan.rows = std::min(plan.rows, rows);
    plan.columns = std::min(plan.columns, columns);
    CLxCmnDialog dialog(5286, "Calibration Divisions", parent);
    dialog.SetContents(Form({
        {"Rows:", CountBox(kRows, 1, rows)},
        {"Columns:", CountBox(kColumns, 1, columns)},
        {"Number of Row Marks:", CountBox(kRowMarks, 2, kMostMarks)},
        {"Number of Rows Between Marks:", CountBox(kRowsBetween, 1, rows)},
        {"Number of Column Marks:", CountBox(kColumnMarks, 2, kMostMarks)},
        {"Number of Columns Between Marks:", CountBox(kColumnsBetween, 1, columns)},
    }));
    dialog.Bind(kRows, plan.rows);
    dialog.Bind(kColumns, plan.columns);
    dialog.Bind(kRowMarks, plan.rowMarks);
    dialog.Bind(kRowsBetween, plan.rowsBetweenMarks);
    dialog.Bind(kColumnMarks, plan.columnMarks);
    dialog.Bind(kColumnsBetween, plan.columnsBetweenMarks);
    // The same dialog opens again after the warning, until the plan is possible or the person
    // cancels.
    while (dialog.exec() == QDialog::Accepted) {
        if (plan.IsPossible()) return true;
        Warn("There are more marks than rows or columns for them.", "Calibration Divisions");
    }
    return false;
}

}  // namespace

CalibrationBox::CalibrationBox(std::function<void()> divide) : QGroupBox(QStringLiteral("Calibration")) {
    auto* divideImage = Make<QPushButton>(kDivide, "Divide Image");
    // In a dialog, Qt makes push buttons react to Enter by default, which would start the division
    // while numbers are typed.
    divideImage->setAutoDefault(false);
    connect(divideImage, &QPushButton::clicked, this, std::move(divide));
    setLayout(Row({
        Column({Make<QLabel>(kMark, "Mark Pos 0,0"),
                Form({{"Row", Make<QLabel>(kRow, "0")}, {"Column", Make<QLabel>(kColumn, "0")}})}),
        Stretch(),
        Column({Form({{"Number of Row Marks", CountBox(kRowMarks, 2, kMostMarks)},
                      {"Number of Column Marks", CountBox(kColumnMarks, 2, kMostMarks)}}),
                divideImage}),
    }));
    setToolTip(QStringLiteral("The Insert key marks the bulb at the caret, row by row"));
}

void CalibrationBox::AddTiePoint(Point bulb) {
    // The boxes are read at each mark, so a changed number counts from the next mark on.
    m_marks.rows = Control<SpinBox>(*this, kRowMarks)->value();
    m_marks.columns = Control<SpinBox>(*this, kColumnMarks)->value();
    const int all = m_marks.rows * m_marks.columns;
    // Further marks are ignored once all are there, and the file isn't written again.
    if (std::ssize(m_marks.points) >= all) return;
    m_marks.points.push_back(bulb);
    const int count = static_cast<int>(m_marks.points.size());
    const auto show = [this](int label, const std::string& text) {
        Control<QLabel>(*this, label)->setText(ToQt(text));
    };
    show(kRow, std::to_string(bulb.y));
    show(kColumn, std::to_string(bulb.x));
    // Row and Column show the bulb just marked, but this label tells which mark is next, counted
    // from 0. With 3 columns, after 4 marks it shows 4 / 3 = 1 and 4 % 3 = 1.
    show(kMark, count < all ? Format("Mark Pos %d,%d", count / m_marks.columns, count % m_marks.columns) : "Done");
    if (count == all) Write(kMarksFile, m_marks.Text());
}

void DivideImage(CLxeditView& view) {
    const ConstBulbView shown = view.Bulbs();
    DivisionPlan plan;
    // The frame is tested first, so that nobody fills in a dialog for one that can't be drawn on.
    if (!view.CanDraw() || !AskForPlan(plan, shown.layout, &view)) return;
    std::string text;
    // The result isn't needed: whatever text there is, TiePoints::Read decides whether it holds
    // the marks, and one warning serves for both.
    std::ignore = ReadWhole(kMarksFile, text);
    const std::optional<TiePoints> marks = TiePoints::Read(text, plan.rowMarks, plan.columnMarks);
    if (!marks) return Warn(Format("%s\nhas no place for each mark.", kMarksFile), "Divide Image");
    BulbPicture photo(shown.layout.rows, shown.layout.columns, shown.layout.color);
    // The picture is made with the rows, columns and colour of the frame, so its size is also the
    // number of bytes to take from there.
    std::memcpy(photo.bulbs.data(), shown.bulbs, photo.bulbs.size());
    const std::vector<DivisionLevels> lamps = DivideImage(photo, *marks, plan);
    const auto write = [&](const char* path, double DivisionLevels::*value) {
        std::string table;
        for (size_t i = 0; i < lamps.size(); ++i) {
            table += Format("%4.2f ", lamps[i].*value);
            // One line of text for each row of lamps: with 4 columns, lines end after the lamps 3
            // and 7. This relies on the lamps coming row by row.
            if ((i + 1) % static_cast<size_t>(plan.columns) == 0) table += '\n';
        }
        Write(path, table);
    };
    write("C:\\Red.txt", &DivisionLevels::red);
    write("C:\\Green.txt", &DivisionLevels::green);
    write("C:\\Blue.txt", &DivisionLevels::blue);
    write("C:\\Count.txt", &DivisionLevels::count);
    // Comes last, when the photograph has been measured and the tables are written. The edit is
    // given the same marks and plan that were used for them.
    view.Begin(std::make_unique<DivisionEdit>(*marks, plan));
}

}  // namespace designer
