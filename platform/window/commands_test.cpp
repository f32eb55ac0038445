/*
 * Tests the command table with a real main window, real key events and the timer. Most tests build
 * an Editor and change its fields directly, without telling the table, to see whether keys, menus
 * and bars follow by themselves. Others check who gets a command, how standard commands fill in
 * what is left empty, and that clashes end the program.
 */
#include "platform/window/commands.h"

#include <QApplication>
#include <QMainWindow>
#include <QTest>

#include <gmock/gmock.h>

#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {
namespace {

// A window with three commands: one that can be disabled, one that can be checked, and 6400, which
// has no handler until a test offers one.
struct Editor {
    QMainWindow window;
    Commands commands{window};
    int zoom = 1;
    int zoomed = 0;

    Editor() {
        commands.Add({{32781, "Zoom &In", "Ctrl++", "Larger", [this] { ++zoom, ++zoomed; },
                       EnabledIf([this] { return zoom < 3; })},
                      {33045, "&Grid", "Ctrl+Alt+O; G", "Show the grid", [this] { hasGrid = !hasGrid; },
                       CheckedIf([this] { return hasGrid; })},
                      {6400, "&Clear"}});
        window.show();
        window.activateWindow();
        // Lets the window really appear and become active before a test sends keys to it.
        QApplication::processEvents();
    }
    // Initialized before the constructor's body runs, although it stands below it.
    bool hasGrid = false;
};

TEST(Commands, ADisabledCommandCannotBeKeyed) {
    Editor editor;
    QTest::keyClick(&editor.window, Qt::Key_Plus, Qt::ControlModifier);
    // The first key made zoom 2 and zoomed 1. With 5 the condition zoom < 3 fails, so neither the
    // next key nor Run may count.
    editor.zoom = 5;  // nobody updates the window in between
    QTest::keyClick(&editor.window, Qt::Key_Plus, Qt::ControlModifier);
    EXPECT_FALSE(editor.commands.Run(32781));
    EXPECT_EQ(editor.zoomed, 1);
    editor.zoom = 1;
    // The last update left the action disabled, so this key works only if the state is renewed
    // before Qt looks for the key.
    QTest::keyClick(&editor.window, Qt::Key_Plus, Qt::ControlModifier);
    EXPECT_EQ(editor.zoomed, 2);
}

TEST(Commands, MenusShowTheStateOfTheMoment) {
    Editor editor;
    QMenu menu;
    editor.commands.AddTo(menu, {32781, 0, 33045, 6400});
    // G is the second key of the grid command and turns the grid on.
    QTest::keyClick(&editor.window, Qt::Key_G);
    editor.zoom = 3;
    menu.popup({});
    // The 0 became a line at index 1, so the grid is at 2 and 6400 at 3.
    ASSERT_EQ(menu.actions().size(), 4);
    EXPECT_FALSE(menu.actions()[0]->isEnabled());
    EXPECT_TRUE(menu.actions()[2]->isChecked());
    EXPECT_FALSE(menu.actions()[3]->isEnabled()) << "nobody handles it";
}

TEST(Commands, BarsShowTheStateOfTheMomentBesideAnotherWindow) {
    Editor editor;
    QWidget other;
    other.show();
    other.activateWindow();
    editor.hasGrid = true;
    // Nothing here calls Update: only the timer can bring the check mark, and the editor's window
    // need not be the active one.
    EXPECT_TRUE(QTest::qWaitFor([&] { return editor.commands.Action(33045)->isChecked(); }, 2000));
}

TEST(Commands, MayChangeTheirTexts) {
    Editor editor;
    std::string last = "&Undo Typing";
    editor.commands.Add(
        {{57643, "&Undo", "", "", [&] { last.clear(); }, [&](CommandState& state) { state.text = last; }}});
    editor.commands.Update();
    EXPECT_EQ(FromQt(editor.commands.Action(57643)->text()), "&Undo Typing");
    // The handler empties `last`, and the update that follows in Run finds no text in the state,
    // so the table's returns.
    editor.commands.Run(57643);
    EXPECT_EQ(FromQt(editor.commands.Action(57643)->text()), "&Undo");
}

TEST(Commands, GoToWhoeverIsActiveFirst) {
    Editor editor;
    CommandTarget first, second;
    const CommandTarget* active = nullptr;
    std::string heard;
    first.Handle(6400, [&] { heard += "first "; });
    second.Handle(6400, [&] { heard += "second "; });
    // Captured by reference, so each change of `active` below redirects the command at once.
    editor.commands.Offer([&] { return active; });
    EXPECT_FALSE(editor.commands.Run(6400));
    active = &first;
    EXPECT_TRUE(editor.commands.Run(6400));
    active = &second;
    EXPECT_TRUE(editor.commands.Run(6400));
    EXPECT_EQ(heard, "first second ");
}

TEST(Commands, StandardOnesStandAtTheirPlacesInTheMenus) {
    // Stands in for a table that has just these three standard commands; others must not appear.
    const auto has = [](int number) { return number == kFileOpen || number == kExit || number == kEditCopy; };
    using Menu = std::vector<int>;
    EXPECT_EQ(MenuContents("&File", Menu{101, 0, 102}, has), (Menu{kFileOpen, 0, 101, 0, 102, 0, kExit}));
    // Here the program names kExit itself, so it keeps that place and isn't added at the end
    // again.
    EXPECT_EQ(MenuContents("&File", Menu{kExit, 101}, has), (Menu{kFileOpen, 0, kExit, 101})) << "the program's order";
    EXPECT_EQ(MenuContents("&Edit", Menu{}, has), Menu{kEditCopy});
    EXPECT_EQ(MenuContents("&Sign", Menu{101}, has), Menu{101});
}

TEST(Commands, EndAProgramThatHasTwoForOneNumberOrKey) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    // The Editor is built inside the statement, so it lives in the process that is meant to die.
    EXPECT_DEATH(Editor().commands.Add({{6400, "&Close"}}), "There are two commands 6400");
    EXPECT_DEATH(Editor().commands.Add({{6401, "&Go", "F5; G"}}), "G is the key of \"&Grid\" and of \"&Go\"");
}

TEST(Commands, StandardOnesMayBeOverridden) {
    Editor editor;
    // The same number twice in one call: the second entry brings key and tip, while the text is
    // still the standard one.
    editor.commands.Add({{kFileOpen}, {kFileOpen, "", "F3", "Open a note"}});
    const QAction& open = *editor.commands.Action(kFileOpen);
    EXPECT_EQ(FromQt(open.text()), "&Open...");
    EXPECT_EQ(FromQt(open.shortcut().toString()), "F3");
    EXPECT_EQ(FromQt(open.toolTip()), "Open a note");
}

}  // namespace
}  // namespace platform
