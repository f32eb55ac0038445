// For tests of what people do in the designer's window.
#pragma once

#include <QTest>
#include <optional>
#include <string>

#include "apps/designer/designer_testing.h"
#include "apps/designer/main_frame.h"
#include "platform/window/testing/window_testing.h"

namespace designer {

// Gives each test a shown window of 1000 by 700, in which it can open a sign's file, run commands
// by number, drag over bulbs and count those that are lit. View, Drag and LitBulbs need the window
// to hold a CLxeditView, because they dereference what the lookup finds.
class DesignerWindow : public DesignerTest {
protected:
    DesignerWindow() {
        m_window.emplace();
        m_window->resize(1000, 700);
        m_window->show();
    }

    CLxeditView& Open(const std::string& sign) {
        EXPECT_TRUE(m_window->OpenOrCreate(PathFor(sign)));
        return *platform::Control<CLxeditView>(*m_window, CLxeditView::kNumber);
    }
    CLxeditView& View() { return *platform::Control<CLxeditView>(*m_window, CLxeditView::kNumber); }
    bool Do(int command) { return m_window->GetCommands().Run(command); }

    // With the left button, from one bulb (column, row) to another.
    void Drag(QPoint from, QPoint to, Qt::KeyboardModifiers keys = {}) {
        QWidget* viewport = View().viewport();
        // Aims at the middle of a bulb, so that rounding can't make the mouse hit its neighbour.
        const auto place = [&](QPoint bulb) { return View().PlaceOf({bulb, QSize(1, 1)}).center(); };
        QTest::mousePress(viewport, Qt::LeftButton, keys, place(from));
        // A stop halfway, as a hand would make: from (2, 2) to (10, 6) it is over bulb (6, 4).
        QTest::mouseMove(viewport, place((from + to) / 2));
        QTest::mouseMove(viewport, place(to));
        QTest::mouseRelease(viewport, Qt::LeftButton, keys, place(to));
    }
    int LitBulbs() {
        const QImage picture = View().Picture();
        int lit = 0;
        // The left top pixel is taken as dark and whatever differs from it as lit, so a test must
        // leave that corner dark.
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x) lit += picture.pixel(x, y) != picture.pixel(0, 0);
        return lit;
    }

    std::optional<CMainFrame> m_window;
};

}  // namespace designer
