/*
 * Drags a large selection of fields across three signs and prints the time per step, without
 * setting a limit for it. Open builds a window with a data frame full of text fields; the test
 * then selects by a Shift click, drags, and prints where field 0 ended.
 */
#include "apps/designer/fields_part.h"

#include <QtTest>
#include <optional>

#include <gmock/gmock.h>

#include "apps/designer/command_numbers.h"
#include "apps/designer/designer_testing.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/properties/data_field_page.h"
#include "apps/designer/properties/properties_sheet.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;

// A data frame in its window, with the sheet beside it.
class FieldsWindow : public DesignerTest {
protected:
    void Open(const std::string& sign, int fields) {
        m_window.emplace();
        m_window->resize(1400, 900);
        m_window->show();
        ASSERT_TRUE(m_window->OpenDocument(PathFor(sign)));
        ASSERT_TRUE(m_window->GetCommands().Run(kAddDataFrame));
        for (int i = 0; i < fields; ++i) {
            tag_LX_DATA_FLD& record = Record(i);
            record.kind = kInputText;
            // Three fields stand side by side: field 7 gets row 1 + 2 * 30 = 61 and column 1 + 1 *
            // 60 = 61.
            record.row = static_cast<uint16_t>(1 + i / 3 * 30);
            record.column = static_cast<uint16_t>(1 + i % 3 * 60);
            record.font = 1;
            record.source = {1, 4};
            Frame().SetFieldSampleText(i, "Team");
        }
        View().Sequence().Changed(2);
    }

    CLxeditView& View() { return *Control<CLxeditView>(*m_window, CLxeditView::kNumber); }
    CLxDataFrame& Frame() { return dynamic_cast<CLxDataFrame&>(*View().Sequence().Frame(2)); }
    tag_LX_DATA_FLD& Record(int field) { return Frame().DataHdr()->fields[field]; }
    FieldsPart& Fields() { return *View().Part<FieldsPart>(); }
    QPoint PlaceOf(QPoint bulb) { return View().PlaceOf({bulb, QSize(1, 1)}).center(); }

    std::optional<CMainFrame> m_window;
};

TEST_F(FieldsWindow, Speed) {
    for (const char* sign : {"512x1024.RGB16M.L", "512x1024.RGB16MB.L", "512x1024.Quad256.I"}) {
        Open(sign, 30);
        // Aims at field 28, whose record has row 271 and column 61, to select a range up to it.
        QTest::mouseClick(View().viewport(), Qt::LeftButton, Qt::ShiftModifier, PlaceOf({63, 274}));
        printf("%d selected\n", Fields().Selection().GetSelectedFieldCount());
        // Without a key, pressing a field that is already selected keeps the selection, so the
        // whole group moves.
        QTest::mousePress(View().viewport(), Qt::LeftButton, {}, PlaceOf({3, 4}));
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; i < 200; ++i) {
            QTest::mouseMove(View().viewport(), PlaceOf({3 + i, 4 + i}));
            // Lets pending repaints run within the measured time.
            QCoreApplication::processEvents();
        }
        // 200 steps times a million nanoseconds in a millisecond: 1e9 ns in all are 5 ms a step.
        printf("%s %f ms a step\n", sign, static_cast<double>(timer.nsecsElapsed()) / 200e6);
        QTest::mouseRelease(View().viewport(), Qt::LeftButton, {}, PlaceOf({202, 203}));
        printf("%d %d\n", Record(0).column, Record(0).row);
        View().GetDocument().SetModified(false);
    }
}

}  // namespace
}  // namespace designer
