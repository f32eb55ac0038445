/*
 * Tests the rules of selection and lines by themselves, then a whole grid in a dialog, driven by
 * simulated clicks and keys. PlaceGrid opens a different kind of editor in each column and logs
 * what EndEditCell() receives, so the tests can check the order of events as well as the stored
 * records. GridTest shows the dialog, gives the grid the focus and sends keys to whichever widget
 * has it, be it grid or editor. Steps within a test build on each other, as each starts from the
 * cell and focus that the last one left.
 */
#include "platform/window/grid_list.h"

#include <QApplication>
#include <QDialog>
#include <QTest>

#include <gmock/gmock.h>

#include "platform/window/dialog.h"
#include "platform/window/lists.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

TEST(GridRules, SelectCellsOfOneColumn) {
    // For a selected row and a click in one column: whether the cells of columns 0, 1 and 2 are selected.
    const struct {
        uint32_t style;
        int clicked;
        std::array<bool, 3> selected;
    } kCases[] = {
        {0, 1, {false, true, false}},
        {0, 0, {true, false, false}},
        {GLS_ROWSELECT, 1, {true, true, true}},
        {GLS_COL0SELECTSROW, 0, {true, true, true}},
        {GLS_COL0SELECTSROW, 2, {false, false, true}},
    };
    for (const auto& [style, clicked, selected] : kCases) {
        // New rules for each case, so the column starts at -1 and no earlier click counts.
        GridRules rules{style};
        rules.Select(clicked);
        for (int column = 0; column < 3; ++column) {
            EXPECT_EQ(rules.IsSelected(true, column), selected[column]) << style << ' ' << column;
            EXPECT_FALSE(rules.IsSelected(false, column));
        }
    }
    GridRules rules;
    // The column goes from -1 to 2, stays at 2, then goes to 1. Just the two changes report that
    // the rows selected so far are let go.
    EXPECT_TRUE(rules.Select(2));
    EXPECT_FALSE(rules.Select(2)) << "rows of the same column stay selected";
    EXPECT_TRUE(rules.Select(1));
}

TEST(GridRules, LeaveOutLinesButTheLast) {
    // Gives two characters for an inner cell and two for the cell that is last in both directions.
    // " |_|" thus means that the inner cell has just its right line and the last cell has both.
    auto lines = [](uint32_t style) {
        std::string text;
        for (bool isLast : {false, true}) {
            const auto [below, right] = GridRules{style}.LinesOf(isLast, isLast);
            text += below ? '_' : ' ';
            text += right ? '|' : ' ';
        }
        return text;
    };
    EXPECT_EQ(lines(0), "_|_|");
    EXPECT_EQ(lines(GLS_NOHORZLINES), " |_|");
    EXPECT_EQ(lines(GLS_NOVERTLINES), "_ _|");
    EXPECT_EQ(lines(GLS_NOHORZLINES | GLS_NOVERTLINES), "    ");
}

struct Place {
    int number = 0;
    bool isOn = false;
    std::string sign;
    int row = 0;
    std::string day;
};

// The values are the column numbers, so they must keep the order of the list in the constructor of
// PlaceGrid.
enum { kNumber, kOn, kSign, kRow, kDay };

class PlaceGrid : public List<Place, CGridListCtrl> {
public:
    PlaceGrid()
        : List(1110, {{"#", &Place::number},
                      {"On", &Place::isOn},
                      {"Sign", &Place::sign},
                      {"Row", &Place::row},
                      {"Day", &Place::day}}) {
        SetGridStyle(GLS_ROWHEADER | GLS_ROWMARKER | GLS_EDITABLE | GLS_CHECKBOXES | GLS_RETURNEDITS);
        // Items count from 0 and places from 1: item 1 has number 2 and row 20.
        for (int i = 1; i <= 30; ++i) m_places.push_back({i, false, "Main", 10 * i, "3/5/2001"});
        SetRows(m_places);
        resize(420, 260);
    }

    std::vector<std::string> log;

private:
    void EditCell(int item, int column) override {
        // The base scrolls the cell into view, which has to happen before an editor is laid over
        // it.
        CGridListCtrl::EditCell(item, column);
        if (column == kNumber) {
            // Connected after the grid's own handler but called directly, while that one is
            // queued, so "..." is logged before the button closes.
            connect(CreateButtonIPE(item, column, "..."), &QPushButton::clicked, this,
                    [this] { log.push_back("..."); });
        }
        if (column == kOn) ToggleCell(item, column);
        if (column == kSign) CreateComboBoxIPE(item, column, {"Main", "Hall"});
        if (column == kRow) CreateSpinnerIPE(item, column, -2048, 2048);
        // This editor gets its value from here and not from the cell. It is the same day as the
        // "3/5/2001" of the records.
        if (column == kDay) CreateDateTimeIPE(item, column, QDateTime({2001, 3, 5}, {}), "M/d/yyyy");
    }
    void EndEditCell(int item, int column, const std::optional<std::string>& text) override {
        // Logged before the base stores anything, so cancelled edits and toggles show up too.
        log.push_back(Format("%d,%d ", item, column) + text.value_or("cancelled"));
        CGridListCtrl::EndEditCell(item, column, text);
    }

    std::vector<Place> m_places;
};

class GridTest : public testing::Test {
protected:
    GridTest() {
        window.SetContents(Column({{grid, 1}}));
        window.show();
        grid->setFocus();
        // Lets showing and focus take effect, as Click() needs the final places of the cells.
        QApplication::processEvents();
    }

    void Click(int item, int column, Qt::KeyboardModifiers keys = {}) {
        // visualRect() is in coordinates of the viewport, so the click must go there and not to
        // the grid.
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, keys,
                          grid->visualRect(grid->Model().index(item, column)).center());
    }
    void Press(Qt::Key key) {
        QTest::keyClick(QApplication::focusWidget(), key);
        // Closing a button or popup editor is queued and would otherwise still be pending at the
        // next check.
        QApplication::processEvents();
    }
    void Enter(const char* text, Qt::Key end) {
        QTest::keyClicks(QApplication::focusWidget(), ToQt(text));
        Press(end);
    }
    std::vector<std::string> Selected() const {
        std::vector<std::string> cells;
        for (int item = 0; item < grid->RowCount(); ++item) {
            for (int column = 0; column < 5; ++column) {
                if (grid->IsCellSelected(item, column)) cells.push_back(Format("%d,%d", item, column));
            }
        }
        return cells;
    }

    PlaceGrid* grid = new PlaceGrid;
    Dialog window{163, "Places"};
};

TEST_F(GridTest, SelectsCellsByMouseAndKeys) {
    Click(1, kRow);
    Click(3, kRow, Qt::ShiftModifier);
    EXPECT_THAT(Selected(), ElementsAre("1,3", "2,3", "3,3"));
    Click(2, kSign, Qt::ShiftModifier);
    EXPECT_EQ(Selected().back(), "2,2") << "a click in another column lets go of the former cells";
    // Down leads from row 2 to 3, then Right from column 2 to 3 and 4. The third Right finds no
    // further column and stays.
    for (Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right}) Press(key);
    EXPECT_THAT(Selected(), ElementsAre("3,4"));
    // Three steps lead from column 4 to 1, and the other six change nothing.
    for (int i = 0; i < 9; ++i) Press(Qt::Key_Left);
    EXPECT_THAT(Selected(), ElementsAre("3,1")) << "the titles of the rows are not entered";
    // Selecting alone must not have edited anything.
    EXPECT_THAT(grid->log, ElementsAre());
    SavePicture(window, "grid");
    // The selected column is 1, the first that keys reach, so there is no cell before it.
    Press(Qt::Key_Backtab);
    EXPECT_NE(QApplication::focusWidget(), grid) << "at the end of a row Tab leaves the grid";
}

TEST_F(GridTest, EditsCellsInPlace) {
    Click(0, kOn);
    Click(0, kOn);
    EXPECT_TRUE(grid->Rows()[0].isOn) << "the first click only selects";
    // Return toggles at once, as this column has no editor to open.
    Press(Qt::Key_Return);
    EXPECT_FALSE(grid->Rows()[0].isOn);

    Click(1, kRow);
    Press(Qt::Key_Return);
    SavePicture(window, "grid_spinner");
    // The typed digits replace the 20 that the cell held.
    Enter("35", Qt::Key_Return);
    EXPECT_EQ(grid->Rows()[1].row, 35);
    Press(Qt::Key_Return);
    // Escape drops the 99, which the log shows as "1,3 cancelled".
    Enter("99", Qt::Key_Escape);
    EXPECT_EQ(grid->Rows()[1].row, 35);
    Press(Qt::Key_Return);
    // One step up makes 36 of 35, and Tab both stores it and moves the selection.
    Press(Qt::Key_Up);
    Press(Qt::Key_Tab);
    EXPECT_EQ(grid->Rows()[1].row, 36);
    EXPECT_THAT(Selected(), ElementsAre("1,4")) << "Tab goes on to the next cell";

    Press(Qt::Key_Return);
    SavePicture(window, "grid_date");
    // Up changes the month, which comes first in the format, from 3 to 4.
    Press(Qt::Key_Up);
    // The same click selects the cell whose list the next Return opens.
    Click(2, kSign);  // elsewhere: stores
    EXPECT_EQ(grid->Rows()[1].day, "4/5/2001");
    Press(Qt::Key_Return);
    // The letter picks the entry that begins with it, and Return stores the choice.
    Enter("H", Qt::Key_Return);
    EXPECT_EQ(grid->Rows()[2].sign, "Hall");
    EXPECT_TRUE(window.isVisible()) << "keys of editors don't reach the dialog";
    EXPECT_THAT(grid->log,
                ElementsAre("0,1 TRUE", "0,1 FALSE", "1,3 35", "1,3 cancelled", "1,3 36", "1,4 4/5/2001", "2,2 Hall"));

    grid->log.clear();
    // The first click selects the title cell, the second opens the button over it.
    for (int click = 0; click < 2; ++click) Click(3, kNumber);
    Press(Qt::Key_Space);
    // A button has no text, so its end is logged as cancelled after the click was heard.
    EXPECT_THAT(grid->log, ElementsAre("...", "3,0 cancelled"));
    EXPECT_EQ(QApplication::focusWidget(), grid);

    // Without styles nothing can be edited. The grid clears its selection on Escape and passes the
    // key on, which closes the dialog.
    grid->SetGridStyle(0);
    Click(2, kRow);
    Press(Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
}

TEST_F(GridTest, EditsWithTheFirstClickIfAsked) {
    grid->SetGridStyle(GLS_ROWHEADER | GLS_EDITABLE | GLS_EDITONCLICK);
    Click(0, kOn);
    EXPECT_TRUE(grid->Rows()[0].isOn);
    // With Shift held the press notes no cell to edit, so the release just leaves the selection.
    Click(3, kOn, Qt::ShiftModifier);
    EXPECT_FALSE(grid->Rows()[3].isOn) << "who selects several cells doesn't change them";
}

}  // namespace
}  // namespace platform
