// The console beside a sign service that is a program of its own, on the computer of a test.
#pragma once

#include <QTest>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "apps/display/main_frame.h"
#include "libs/datafile/display_group.h"
#include "libs/datafile/registry.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace display {

using namespace platform;

inline constexpr char kLibrary[] = "C:\\Orvid\\Data\\16x80.Mono1.L.Sign\\News.Lib";

// The constructor prepares the computer and starts the service, but makes no window: a test can
// add its data before it calls Open.
class Console : public testing::Test {
protected:
    Console() {
        m_computer.SetSign("Main");
        m_computer.SetSign("Hall");
        CLxRegistry::SetRegistryServers("C:\\Orvid\\Data\n");
        for (const char* folder : {"C:\\Orvid", "C:\\Orvid\\Data", "C:\\Orvid\\Data\\16x80.Mono1.L.Sign", kLibrary})
            MakeFolder(folder);
        for (const char* file : {"\\Intro.SQX", "\\Weather.SQX"})
            signservice::SaveSequence(std::string(kLibrary) + file, m_computer.ConfigOf("Main"), 3,
                                      [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 120 * 60; });
        // Last, when the signs, the registry and the files are in place.
        m_service.Start();
    }
    // The window goes first, so that work which is still to finish has none to show it in. The
    // service and then the computer follow as members, in the reverse of their order below.
    ~Console() override {
        m_window.reset();
        FinishWork();
    }

    template <class Condition>
    static void Await(const char* what, const Condition& condition) {
        // Events are handled during the wait, up to 20 seconds. A failure leaves only this
        // function; the test itself goes on.
        ASSERT_TRUE(QTest::qWaitFor(condition, 20'000)) << what;
    }

    void Open() {
        m_window.emplace();
        m_window->show();
    }
    bool Do(int command) { return m_window->GetCommands().Run(command); }
    // The window must have a widget with the focus, which gets the key.
    void Press(int key) { QTest::keyClick(m_window->focusWidget(), static_cast<Qt::Key>(key)); }
    std::string Text(int label) { return FromQt(Control<QLabel>(*m_window, label)->text()); }

    // Goes down the tree by one name at a time, opening each row on the way. A name need only
    // begin the row's text. If one doesn't appear in time, the test fails and gets the last row
    // found, which may be the invisible root.
    QTreeWidgetItem* Row(const std::vector<std::string>& way) {
        auto* tree = Control<QTreeWidget>(*m_window, FilesView::kTree);
        QTreeWidgetItem* row = tree->invisibleRootItem();
        for (const std::string& name : way) {
            // Searched anew at each try, since rows may be added while the loop waits.
            const auto find = [&]() -> QTreeWidgetItem* {
                for (int i = 0; i < row->childCount(); ++i)
                    if (FromQt(row->child(i)->text(0)).starts_with(name)) return row->child(i);
                return nullptr;
            };
            if (row != tree->invisibleRootItem()) row->setExpanded(true);
            if (!QTest::qWaitFor([&] { return find() != nullptr; }, 20'000)) return ADD_FAILURE() << name, row;
            row = find();
        }
        return row;
    }
    void Select(const std::vector<std::string>& way) { Row(way)->treeWidget()->setCurrentItem(Row(way)); }

    signservice::SignComputer m_computer;
    signservice::SignServiceProgram m_service;
    std::optional<CMainFrame> m_window;
};

// A page whose cells play both sequences, and one that runs a script.
class ConsolePages : public Console {
protected:
    // Runs after the constructor of Console, so the service is already started, but no window is
    // open yet.
    ConsolePages() {
        CLxFileDCConfig config;
        config.SetGroupName("Game");
        config.AddCategory("Sponsors");
        config.SetCategoryBkColor(0, 0x2060FF);
        EXPECT_TRUE(config.WriteConfigData());
        CLxFileDCGroup group("Game");
        for (const auto& [place, name] : {std::pair(1, "Scores"), std::pair(7, "Opening")}) {
            group.SetPageName(name);
            EXPECT_TRUE(group.WritePage(place));
        }
        CLxFileDCPage scores("Scores");
        scores.SetServiceName("Local");
        scores.SetSignName("Main");
        // 3 rows of 2 make six cells. Only 0 to 2 are written; 3 to 5 stay empty.
        scores.SetGridRows(3);
        scores.SetGridCols(2);
        EXPECT_TRUE(scores.WritePageData());
        Write(scores, 0, {"Play Sequence", "Intro", "Sponsors", std::string(kLibrary) + "\\Intro.SQX", "Continuous"});
        Write(scores, 1, {"Play Sequence", "Weather", "", std::string(kLibrary) + "\\Weather.SQX", "Continuous"});
        // No such file is made above, so this cell names a sequence that is missing.
        Write(scores, 2, {"Play Sequence", "Gone", "", std::string(kLibrary) + "\\Gone.SQX", "Continuous"});
        CLxFileDCPage opening("Opening");
        opening.SetPageType("Scripting");
        EXPECT_TRUE(opening.WritePageData());
        Write(opening, 0, {"Scripting", "Blank all", "", "C:\\Blank.SCX", ""});
        // Its last command names a sign that the computer doesn't have.
        WriteWhole("C:\\Blank.SCX", "BlankSign Local Main\r\nPause\r\nBlankSign Local Nowhere\r\n");
    }

    static void Write(CLxFileDCPage& page, int number, SCell cell) {
        page.SetCell(std::move(cell));
        EXPECT_TRUE(page.WriteCell(number));
    }
    void OpenPage(int tab) { Control<QTabBar>(*m_window, CMainFrame::kPageTabs)->setCurrentIndex(tab); }
    // The numbers start at 102, as CellGrid gives them; both must change together.
    CLxDsplyCellButton& Cell(int cell) { return *Control<CLxDsplyCellButton>(*m_window, 102 + cell); }
    std::string Captions() {
        std::string captions;
        // Reads six cells, as many as the page Scores has. Each caption ends with a comma, so an
        // empty one still shows.
        for (int cell = 0; cell < 6; ++cell) captions += FromQt(Cell(cell).text()) + ",";
        return captions;
    }
    // Positions are those of the cell that was pressed, as CellGrid::Drag expects. The way between
    // the two corners brings the outline exactly over the target.
    void Drag(
        int from, int to, Qt::KeyboardModifier held, const std::function<void()>& beforeDrop = [] {}) {
        const QPoint start = Cell(from).rect().center(), way = Cell(to).pos() - Cell(from).pos();
        QTest::mousePress(&Cell(from), Qt::LeftButton, held, start);
        QTest::mouseMove(&Cell(from), start + way);
        // mouseMove takes neither buttons nor keys, so a move that has both is sent by hand. After
        // it the outline is there for beforeDrop to look at.
        QMouseEvent move(QEvent::MouseMove, start + way, Cell(from).mapToGlobal(start + way), Qt::NoButton,
                         Qt::LeftButton, held);
        QCoreApplication::sendEvent(&Cell(from), &move);
        beforeDrop();
        QTest::mouseRelease(&Cell(from), Qt::LeftButton, held, start + way);
    }
};

}  // namespace display
