#include "apps/designer/main_frame.h"

#include <QLineEdit>
#include <QTest>
#include <optional>

#include <gmock/gmock.h>

#include "apps/designer/command_numbers.h"
#include "apps/designer/designer_testing.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;

class DesignerWindow : public DesignerTest {
protected:
    DesignerWindow() {
        m_window.emplace();
        m_window->resize(1000, 700);
        m_window->show();
    }

    CLxeditView& Open(const std::string& sign) {
        EXPECT_TRUE(m_window->OpenDocument(PathFor(sign)));
        return *Control<CLxeditView>(*m_window, CLxeditView::kNumber);
    }
    CLxeditView& View() { return *Control<CLxeditView>(*m_window, CLxeditView::kNumber); }
    bool Do(int command) { return m_window->GetCommands().Run(command); }

    // With the left button, from one bulb (column, row) to another.
    void Drag(QPoint from, QPoint to, Qt::KeyboardModifiers keys = {}) {
        QWidget* viewport = View().viewport();
        const auto place = [&](QPoint bulb) { return View().PlaceOf({bulb, QSize(1, 1)}).center(); };
        QTest::mousePress(viewport, Qt::LeftButton, keys, place(from));
        QTest::mouseMove(viewport, place((from + to) / 2));
        QTest::mouseMove(viewport, place(to));
        QTest::mouseRelease(viewport, Qt::LeftButton, keys, place(to));
    }
    int LitBulbs() {
        const QImage picture = View().Picture();
        int lit = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x) lit += picture.pixel(x, y) != picture.pixel(0, 0);
        return lit;
    }

    std::optional<CMainFrame> m_window;
};

TEST_F(DesignerWindow, DrawsUndoesAndStores) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    EXPECT_FALSE(Do(kEditUndo));
    QTest::keyClick(&view, Qt::Key_Plus, Qt::KeypadModifier);
    Drag({10, 5}, {19, 5});
    EXPECT_EQ(LitBulbs(), 10);
    ASSERT_TRUE(Do(kRectangleTool));
    Drag({30, 2}, {39, 6});
    EXPECT_EQ(LitBulbs(), 10 + 26);
    EXPECT_TRUE(Do(kEditUndo)) << "it still has its handles";
    EXPECT_FALSE(Do(kEditRedo));
    EXPECT_EQ(LitBulbs(), 10);
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(LitBulbs(), 0);
    EXPECT_TRUE(Do(kEditRedo));

    Drag({30, 2}, {39, 6});
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_FALSE(view.GetDocument().IsModified());
    EXPECT_FALSE(Do(kEditUndo));
    m_window.emplace();
    m_window->show();
    Open("16x80.RGB16M.L");
    EXPECT_EQ(LitBulbs(), 10 + 26);
}

}  // namespace
}  // namespace designer
