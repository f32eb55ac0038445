/*
 * Tries lists the way a person uses them, with keys, clicks and drags sent to real widgets, and
 * checks the order of rows, what stays selected, the widths of columns, the exchange between
 * lists, editing and the other looks. MakeSigns gives each test a new list of the same four signs,
 * and Names turns the order of its rows into a short word to compare. Tests that aim the mouse at
 * a cell or a title show the list first, as places are known only then.
 */
#include "platform/window/lists.h"

#include <QAction>
#include <QHeaderView>
#include <QLineEdit>
#include <QMimeData>
#include <QScrollBar>
#include <QTest>
#include <memory>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/list_pages.h"
#include "platform/window/program.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

struct Sign {
    std::string name;
    int rows = 0;
    double height = 0;
    bool isOn = false;
};

// Chosen for their order: names mix capitals and small letters, 9 comes before 16 and 128 only as
// a number, and two signs share 16 rows and two share 1.5 m, which shows what becomes of equals.
const std::vector<Sign> kSigns = {
    {"south", 128, 1.5}, {"North", 16, 12.25, true}, {"east", 9, 1.5}, {"West", 16, 0.75}};

std::unique_ptr<List<Sign>> MakeSigns() {
    auto list = std::make_unique<List<Sign>>(
        1033, std::vector<ListColumn<Sign>>{
                  {"Sign", &Sign::name},
                  {"Rows", &Sign::rows},
                  {"Height", &Sign::height, [](const Sign& s) { return Format("%.2f m", s.height); }},
                  {"On", &Sign::isOn}});
    list->SetRows(kSigns);
    return list;
}

// The first letter of each name, from the top: kSigns as it stands gives "sNeW".
std::string Names(const List<Sign>& list) {
    std::string names;
    for (const Sign& sign : list.Rows()) names += sign.name.substr(0, 1);
    return names;
}

TEST(Lists, SortByValuesNotByTexts) {
    // Equal values keep the order in which they were given, whichever way the list is sorted:
    // North stands before West with 16 rows both ascending and descending. The last case puts the
    // one sign that is on first and leaves the others as they were.
    const struct {
        int column;
        Qt::SortOrder order;
        const char* names;
    } kCases[] = {
        {0, Qt::AscendingOrder, "eNsW"}, {1, Qt::AscendingOrder, "eNWs"},  {1, Qt::DescendingOrder, "sNWe"},
        {2, Qt::AscendingOrder, "WseN"}, {3, Qt::DescendingOrder, "NseW"},
    };
    for (const auto& [column, order, names] : kCases) {
        const auto list = MakeSigns();
        list->sortByColumn(column, order);
        EXPECT_EQ(Names(*list), names) << column;
    }
    EXPECT_EQ(MakeSigns()->GetCellText(1, 2), "12.25 m");
    EXPECT_EQ(MakeSigns()->GetCellText(1, 3), "TRUE");
}

TEST(Lists, KeepWhatIsSelectedWhileRowsMoveAndAreReadAnew) {
    const auto list = MakeSigns();
    EXPECT_FALSE(list->Selected());
    list->SelectRow(1);
    list->sortByColumn(1, Qt::DescendingOrder);
    QTest::keyClick(list.get(), Qt::Key_F5, Qt::ShiftModifier);  // a command whose keys are held while it runs
    // Sorted by rows from the highest, 64 belongs between 128 and 16, so the new row becomes row 1
    // and is selected there.
    list->Add({"Hall", 64});
    EXPECT_EQ(Names(*list), "sHNWe");
    ASSERT_TRUE(list->Selected());
    EXPECT_EQ(list->Selected()->name, "Hall");
    // With 8 rows Hall falls below east with its 9, and the selection has to go along to the last
    // row.
    list->Change(1, {"Hall", 8});
    EXPECT_EQ(Names(*list), "sNWeH");
    EXPECT_EQ(list->Selected()->name, "Hall");

    // The new Hall is another record, but its first cell has the same text, and by that it is
    // found and selected again.
    list->SetRows({{"Hall", 256}, {"Tower", 8}});
    EXPECT_EQ(list->Selected()->rows, 256);
    QTest::keyClick(list.get(), Qt::Key_Down);
    EXPECT_EQ(list->Selected()->name, "Tower") << "keys go on from there";
    list->selectAll();
    EXPECT_FALSE(list->Selected());
    EXPECT_THAT(list->SelectedRows(), ElementsAre(0, 1));
    list->RemoveSelected();
    EXPECT_EQ(list->RowCount(), 0);

    std::vector<Sign> halls;
    for (int i = 10; i < 90; ++i) halls.push_back({Format("Hall %d", i), 8});
    list->SetRows(halls);
    list->resize(400, 200);
    list->show();
    list->SelectRow(0);
    list->verticalScrollBar()->setValue(40);
    // Row 0 is selected again by its name, but this must not scroll to it, as SelectRow would.
    list->SetRows(halls);
    EXPECT_EQ(list->verticalScrollBar()->value(), 40) << "who has scrolled away stays there";
}

TEST(Lists, SelectMoreFromTheRowThatWasSelectedLast) {
    const auto list = MakeSigns();
    list->show();
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(0, 0)).center());
    // SelectRow has to move the start of a range too. If that stayed at the clicked row 0, Shift
    // and Down would select rows 0 to 2.
    list->SelectRow(1);
    QTest::keyClick(list.get(), Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_EQ(list->SelectedRows(), (std::vector{1, 2}));
}

// Drags the line at the right of a column's title.
void DragWidth(ListView& list, int column, int by) {
    QWidget* titles = list.header()->viewport();
    // One pixel inside the right edge of the column, where the header takes a press for a change
    // of width; the 5 is just a height within the titles.
    const QPoint line(list.header()->sectionViewportPosition(column) + list.columnWidth(column) - 1, 5);
    QTest::mousePress(titles, Qt::LeftButton, {}, line);
    QTest::mouseMove(titles, line + QPoint(by, 0));
    QTest::mouseRelease(titles, Qt::LeftButton, {}, line + QPoint(by, 0));
}

// Goes through the life of a width: fitted to the contents, set by a drag, kept for a second list
// with the same section, and given up again by a double click.
TEST(Lists, FitTheirColumnsUntilAPersonSetsThem) {
    TestRoot root;
    auto list = MakeSigns();
    list->RememberColumns("Signs");
    list->resize(600, 200);
    list->show();
    const int narrow = list->columnWidth(0), rows = list->columnWidth(1);
    // Add selects the new row, so Selected below is the sign with the long name. Its column has to
    // grow while the other one stays.
    list->Add({"The long one beside the northern road", 8});
    EXPECT_GE(list->columnWidth(0), list->fontMetrics().horizontalAdvance(ToQt(list->Selected()->name)));
    EXPECT_EQ(list->columnWidth(1), rows);

    // 60 pixels less than the long name needs is still more than the width at the start, so the
    // width can be told from both fitted ones.
    DragWidth(*list, 0, -60);
    const int set = list->columnWidth(0);
    EXPECT_GT(set, narrow);
    list->sortByColumn(1, Qt::DescendingOrder);
    // The first list has to be gone before the second one reads the section, as a list may leave
    // its columns there as late as when it ends.
    list.reset();

    list = MakeSigns();
    list->RememberColumns("Signs");
    EXPECT_EQ(list->columnWidth(0), set);
    EXPECT_EQ(list->columnWidth(1), rows);
    EXPECT_EQ(Names(*list), "sNWe");
    // A column that fitted itself would shrink to this short name; a width that a person set must
    // not.
    list->SetRows({{"One"}});
    EXPECT_EQ(list->columnWidth(0), set);
    list->resize(600, 200);
    list->show();
    // The first column begins at 0, so its right line lies at its width less one.
    QTest::mouseDClick(list->header()->viewport(), Qt::LeftButton, {}, {set - 1, 5});
    EXPECT_LT(list->columnWidth(0), set) << "a double click fits the column again";
    list.reset();
    // A column that fits itself is kept as 0, the mark for a width that nobody set.
    EXPECT_EQ(Profile().GetNumber("Signs", "ColWidth0", -1), 0);
}

TEST(Lists, ShowARowWhereItWentWhenItWasRenamed) {
    const auto list = MakeSigns();
    list->EditInPlace(0, [](Sign& sign, const std::string& name) {
        sign.name = name;
        return true;
    });
    std::vector<Sign> signs;
    for (int i = 10; i < 90; ++i) signs.push_back({Format("Hall %d", i), 8});
    list->SetRows(signs);
    list->sortByColumn(0, Qt::AscendingOrder);
    list->resize(400, 200);
    list->show();
    // Names run from "Hall 10" to "Hall 89", so row 70 is "Hall 80", far below what the small
    // window shows at first. As "Arena" it goes to row 0, and the view has to follow it there.
    list->SelectRow(70);
    QTest::keyClick(list.get(), Qt::Key_F2);
    auto* editor = list->viewport()->findChild<QLineEdit*>();
    ASSERT_TRUE(editor);
    editor->setText(ToQt("Arena"));
    QTest::keyClick(editor, Qt::Key_Return);
    // The row may move only after the editor has closed, so the loop runs until it has.
    EXPECT_TRUE(QTest::qWaitFor([&] { return list->SelectedRow() == 0; }));
    EXPECT_TRUE(list->viewport()->rect().contains(list->visualRect(list->currentIndex()).center()));
}

TEST(Lists, TurnTheOrderWithEachClickIfAsked) {
    const auto list = MakeSigns();
    list->TurnOrderWithEachClick();
    list->resize(600, 200);
    list->show();
    std::vector<std::string> seen;
    // The first click sorts by rows from the highest, the second turns that round. The third goes
    // to another title and still turns the order, so names come from the last to the first: West,
    // south, North, east.
    for (int column : {1, 1, 0}) {
        QTest::mouseClick(list->header()->viewport(), Qt::LeftButton, {},
                          {list->header()->sectionViewportPosition(column) + 10, 5});
        seen.push_back(Names(*list));
    }
    EXPECT_THAT(seen, ElementsAre("sNWe", "eNWs", "WsNe"));
}

// Writes a line such as "south=128" for each sign. Only the name and the rows travel; a sign that
// was read has no height and is not on.
RowFormat<Sign> SignFormat() {
    RowFormat<Sign> format;
    format.name = "Test signs";
    format.write = [](const std::vector<Sign>& signs) {
        std::string bytes;
        for (const Sign& sign : signs) bytes += Format("%s=%d\n", sign.name.c_str(), sign.rows);
        return bytes;
    };
    format.read = [](std::string_view bytes) {
        std::vector<Sign> signs;
        for (std::string_view line : Split(bytes, "\n")) {
            // Without a '=' the whole line becomes the name, and since npos + 1 is 0, the number
            // is looked for from the start of the line too.
            const size_t end = line.find('=');
            signs.push_back({std::string(line.substr(0, end)), LeadingInt(line.substr(end + 1))});
        }
        return signs;
    };
    return format;
}

// What Qt does between the start of a drag and its end.
bool Drag(List<Sign>& from, ListView& to, int before, Qt::DropAction action) {
    // The rows are written to bytes before anything moves, so what is dropped does not depend on
    // what the source does with its rows later.
    const std::unique_ptr<QMimeData> data(from.Model().mimeData(from.selectionModel()->selectedIndexes()));
    from.Model().BeginDrag(from.SelectedRows());
    const bool isTaken = to.Model().canDropMimeData(data.get(), action, before, 0, {}) &&
                         to.Model().dropMimeData(data.get(), action, before, 0, {});
    // The source hears of the action only when the rows were taken. IgnoreAction tells it to keep
    // them, even where a move was asked for.
    from.Model().EndDrag(isTaken ? action : Qt::IgnoreAction);
    return isTaken;
}

// The first list holds back "West" when rows are moved away, the second takes no sign of 100 rows
// or more, and the third has no format and so takes part in nothing.
TEST(Lists, ExchangeRows) {
    const auto one = MakeSigns(), other = MakeSigns(), stranger = MakeSigns();
    RowFormat<Sign> format = SignFormat();
    format.mayLeave = [](const Sign& sign) { return sign.name != "West"; };
    one->Exchange(format);
    format.mayJoin = [](Sign& sign) { return sign.rows < 100; };  // not "south"
    other->Exchange(format);

    one->SelectRows([](int row) { return row == 1 || row == 3; });
    EXPECT_FALSE(Drag(*one, *stranger, 0, Qt::MoveAction));
    // North and West are copied in above row 1 of the other list: "s", then "NW", then "NeW".
    EXPECT_TRUE(Drag(*one, *other, 1, Qt::CopyAction));
    EXPECT_EQ(Names(*one) + " " + Names(*other), "sNeW sNWNeW");
    // A place of -1 puts the rows below the others. Both arrive, but only North leaves the first
    // list, so West is in both.
    EXPECT_TRUE(Drag(*one, *other, -1, Qt::MoveAction));
    EXPECT_EQ(Names(*one) + " " + Names(*other), "seW sNWNeWNW") << "one row may not leave";

    one->SelectRow(0);
    EXPECT_FALSE(Drag(*one, *other, 0, Qt::MoveAction));
    // South and east together: east alone would be welcome, but one refused row refuses the whole
    // drop.
    one->SelectRows([](int row) { return row < 2; });
    EXPECT_FALSE(Drag(*one, *other, 0, Qt::MoveAction));
    EXPECT_EQ(Names(*one), "seW") << "nothing gets lost when some are refused";
    one->SelectRow(0);
    // Within one list the place counts the rows as they stand before the move: above row 2 means
    // between east and West, where south ends up as row 1.
    EXPECT_TRUE(Drag(*one, *one, 2, Qt::MoveAction));
    EXPECT_EQ(Names(*one), "esW");
    EXPECT_EQ(one->Selected()->name, "south");

    one->Copy();
    EXPECT_FALSE(stranger->CanPaste());
    // What was copied is south. It is pasted above the selected east, which makes "sesW".
    one->SelectRow(0);
    one->Paste();
    EXPECT_EQ(Names(*one), "sesW");
}

TEST(Lists, EditCellsInPlace) {
    const auto list = MakeSigns();
    list->sortByColumn(0, Qt::AscendingOrder);
    // A command on the same key as the end of editing. It must not run while a cell is edited.
    QAction command(list.get());
    command.setShortcut(Qt::Key_Return);
    list->addAction(&command);
    int commands = 0;
    QObject::connect(&command, &QAction::triggered, [&] { ++commands; });
    // No function is given for the rows, so the model itself has to turn "24" into the number.
    list->EditInPlace(1);
    list->EditInPlace(0, [](Sign& sign, const std::string& text) {
        if (text.empty()) return false;
        sign.name = text;
        return true;
    });
    list->resize(600, 200);
    list->show();
    // Edits row 1 and ends with the given key; false where F2 opened no editor.
    auto edit = [&](int column, const char* text, Qt::Key end) {
        list->setCurrentIndex(list->Model().index(1, column));
        QTest::keyClick(list.get(), Qt::Key_F2);
        QWidget* editor = list->viewport()->focusWidget();
        if (editor == list.get()) return false;
        QTest::keyClicks(editor, ToQt(text));
        QTest::keyClick(editor, end);
        QApplication::processEvents();
        return true;
    };
    EXPECT_TRUE(edit(0, "Zoo", Qt::Key_Return));
    // Row 1 was North. As Zoo it sorts last, so the edits that follow meet south in row 1, whose
    // 128 becomes 24 and stays so after Escape.
    EXPECT_EQ(Names(*list), "esWZ") << "the row goes where it belongs by now";
    EXPECT_TRUE(edit(1, "24", Qt::Key_Return));
    EXPECT_TRUE(edit(1, "99", Qt::Key_Escape));
    EXPECT_EQ(list->Rows()[1].rows, 24);
    EXPECT_EQ(commands, 0) << "Return belongs to the editor";
    EXPECT_FALSE(list->Model().flags(list->Model().index(1, 2)) & Qt::ItemIsEditable);
    EXPECT_FALSE(list->Model().Write(1, 0, ""));
}

TEST(Lists, ShowTheSameRowsInOtherLooks) {
    auto* list = MakeSigns().release();
    ListPages pages(list);
    pages.resize(300, 200);
    pages.show();
    list->SelectRow(2);
    int opened = 0;
    // Listens to the list itself and not to the view shown, so a double click in any of the four
    // looks has to reach the list for the count to come to 4.
    QObject::connect(list, &QAbstractItemView::doubleClicked, [&] { ++opened; });
    for (ListLook look : {ListLook::Names, ListLook::SmallIcons, ListLook::LargeIcons, ListLook::Details}) {
        pages.Show(look);
        QApplication::processEvents();
        auto& shown = dynamic_cast<QAbstractItemView&>(*pages.currentWidget());
        // Each look has to begin with the row that was current in the one before.
        EXPECT_EQ(shown.currentIndex().row(), 2);
        const QPoint place = shown.visualRect(list->Model().index(2, 0)).center();
        QTest::mouseClick(shown.viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(shown.viewport(), Qt::LeftButton, {}, place);
    }
    EXPECT_EQ(opened, 4);
    EXPECT_EQ(list->Selected()->name, "east");
}

}  // namespace
}  // namespace platform
