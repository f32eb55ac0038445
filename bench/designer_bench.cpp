// What it costs that a stroke, or a group of live fields, follows the pointer in the designer's window, on a sign of
// 512 x 1024 bulbs in 16 million colours with a hundred strokes to undo: in parts of a processor at 60 pictures a
// second, and in copies of the frame.
#include <QApplication>
#include <QMdiArea>
#include <QMouseEvent>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/fields/field_values.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/view/fields_part.h"
#include "bench/processor_time.h"
#include "bench/timing.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/controls.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"

namespace {

using namespace designer;

constexpr int kSteps = 300;

// Sums what ProcessorSeconds lists thread by thread, so work handed to helper threads counts too.
// A step can thus come to more than one processor.
double ProcessorTime() {
    double all = 0;
    for (const auto& [thread, seconds] : ProcessorSeconds()) all += seconds;
    return all;
}

// A pointer whose place follows from m_step alone: a release happens where the last move ended. A
// fresh Hand starts at step 0, at the right end of the circle and half its height, and
// LayOutFields relies on this when it uses several Hands for one spot.
class Hand {
public:
    explicit Hand(CLxeditView& view) : m_view(view) {}

    void Press(Qt::KeyboardModifiers keys = {}) { Send(QEvent::MouseButtonPress, Qt::LeftButton, keys); }
    void Release() { Send(QEvent::MouseButtonRelease, Qt::LeftButton); }
    void Move() {
        // Counts first, so that the event already carries the new place. The button is NoButton
        // because no button causes a move; Send still reports the left one as held, which makes it
        // a drag.
        ++m_step;
        Send(QEvent::MouseMove, Qt::NoButton);
        QCoreApplication::processEvents();  // paints
    }

    // Round and round in what is seen of the frame, about 20 pixels at a time.
    QPointF Place() const {
        // The margin keeps the circle inside the viewport: 1040 pixels across leave a room of
        // 1000, and x runs from 20 to 1020. A full turn takes about 113 steps.
        const QRectF room = QRectF(m_view.viewport()->rect()).adjusted(20, 20, -20, -20);
        return room.center() +
               QPointF(std::cos(m_step / 18.0) * room.width() / 2, std::sin(m_step / 18.0) * room.height() / 2);
    }

private:
    void Send(QEvent::Type type, Qt::MouseButton button, Qt::KeyboardModifiers keys = {}) {
        const QPointF place = Place();
        QMouseEvent event(type, place, m_view.viewport()->mapToGlobal(place), button,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, keys);
        QCoreApplication::sendEvent(m_view.viewport(), &event);
    }

    CLxeditView& m_view;
    int m_step = 0;
};

// Twenty moves go ahead of the clock, so that what the beginning of a stroke costs stays out, and
// the release comes after it. A step of 0.005 seconds prints as 0.300 processors, and as 10 copies
// if one copy takes 0.0005.
void Measure(CLxeditView& view, const char* tool, double copy) {
    Hand hand(view);
    hand.Press();
    for (int i = 0; i < 20; ++i) hand.Move();
    const double before = ProcessorTime();
    for (int i = 0; i < kSteps; ++i) hand.Move();
    const double step = (ProcessorTime() - before) / kSteps;
    hand.Release();
    std::printf("  %-10s %.3f processors, %.0f copies\n", tool, step * 60, step / copy);
}

// Thirty live texts in a frame of their own, all selected, the last of them under the hand.
void LayOutFields(CLxeditView& view) {
    constexpr int kFields = 30;
    view.Properties()->SetActive(1);
    auto& frame = dynamic_cast<CLxDataFrame&>(*view.Sequence().Frame(view.CurrentFrame()));
    const QPoint hand = view.BulbAt(Hand(view).Place().toPoint());
    for (int i = 0; i < kFields; ++i) {
        tag_LX_DATA_FLD& field = frame.DataHdr()->fields[i];
        SetKind(field, kInputText);
        SetValue(field, FieldValue::Length, 8);
        frame.SetFieldSampleText(i, "Team 123");
        // Three across and ten down, growing left and up from the hand: field 29 lies at it, field
        // 0 lies 160 columns to the left and 144 rows up. The least is 1, since a negative number
        // would wrap round in 16 bits.
        field.column = static_cast<uint16_t>(std::max(1, hand.x() - (kFields - 1 - i) % 3 * 80));
        field.row = static_cast<uint16_t>(std::max(1, hand.y() - (kFields - 1 - i) / 3 * 16));
    }
    view.Sequence().Changed(view.CurrentFrame());
    // Field 0 is one end of the group, and the press with Shift falls on the place of field 29,
    // the other end. Measure then presses at the same spot to drag them.
    view.Part<FieldsPart>()->SelectOnly(0);
    Hand(view).Press(Qt::ShiftModifier);
    Hand(view).Release();
}

}  // namespace

int main(int argc, char** argv) {
    // Must come before Qt starts, which reads it then. The 0 leaves a platform chosen outside in
    // place.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    platform::TestRoot computer;
    platform::Program program(argc, argv, "Benchmark", "Benchmark");
    platform::MakeFolder("C:\\512x1024.RGB16M.L.Sign");
    platform::MakeFolder("C:\\512x1024.RGB16M.L.Sign\\Default.Lib");

    CMainFrame window;
    window.resize(1700, 1050);
    window.show();
    if (!window.OpenOrCreate("C:\\512x1024.RGB16M.L.Sign\\Default.Lib\\Intro.SQX")) return 1;
    platform::Commands& commands = window.GetCommands();
    auto* view = platform::Control<CLxeditView>(window, CLxeditView::kNumber);
    commands.Run(kPencilTool);
    for (int i = 0; i < 100; ++i) {
        Hand hand(*view);
        hand.Press();
        for (int step = 0; step < 5; ++step) hand.Move();
        hand.Release();
    }

    std::vector<uint8_t> from(view->Sequence().Layout().size), to(from.size());
    const double copy = BestSeconds([&] { std::memcpy(to.data(), from.data(), from.size()); });
    for (const int windows : {1, 2}) {
        if (windows == 2) {
            commands.Run(platform::kNewWindow);
            commands.Run(platform::kTileVertically);
        }
        for (const int zoom : {1, 2, 4, 16}) {
            std::printf("%d window%s, zoom %d\n", windows, windows == 1 ? "" : "s", zoom);
            // Each view gets the same zoom, and view ends up as the last one found, in which
            // Measure then draws. Tiled windows are not maximized, as that would undo the tiling.
            for (auto* each : window.findChildren<QWidget*>(QString::number(CLxeditView::kNumber))) {
                view = dynamic_cast<CLxeditView*>(each);
                view->SetZoom(zoom);
                if (windows == 1) view->parentWidget()->showMaximized();
            }
            QCoreApplication::processEvents();
            for (const auto& [tool, name] : {std::pair{kPencilTool, "pencil"},
                                             {kBrushTool, "brush"},
                                             {kLineTool, "line"},
                                             {kRectangleTool, "rectangle"}}) {
                commands.Run(tool);
                Measure(*view, name, copy);
            }
        }
    }
    commands.Run(kAddDataFrame);
    view = dynamic_cast<CLxeditView*>(window.ActiveView());
    for (const int zoom : {1, 2, 4}) {
        std::printf("zoom %d\n", zoom);
        view->SetZoom(zoom);
        // Laid out anew for each zoom, since the bulb under the hand depends on it.
        LayOutFields(*view);
        Measure(*view, "30 fields", copy);
    }
    view->GetDocument().SetModified(false);
}
