/*
 * Drives two windows on one sequence with random commands, strokes and typed keys, and compares
 * both with what is stored. After each act the edits in both views are finished, and each view's
 * picture must equal an image made afresh from the bulbs of its current frame. A window that
 * missed a change made in the other would differ there. This is repeated for three signs of
 * different size and colour format.
 */
#include "apps/designer/view/frame_view.h"

#include <QMdiSubWindow>
#include <random>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/areas/bulb_image.h"
#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/tools/text_bars.h"
#include "apps/designer/view/frame_commands.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

// Windows draw only what has changed, each by itself.
TEST_F(DesignerWindow, TwoWindowsShowWhatIsStoredWhateverPeopleDo) {
    // The text tool is listed twice and so comes up in 2 of 30 draws.
    constexpr int commands[] = {kAddFrame,    kAddTextFrame, kCopyFrame, kNextFrame, kPreviousFrame,   kEditUndo,
                                kEditRedo,    kEditCopy,     kEditCut,   kEditPaste, kDuplicateArea,   kFillArea,
                                kInvert,      kMirror,       kQuadMode,  kBold,      kRotateClockwise, kAlignRight,
                                kPencilTool,  kEraseTool,    kLineTool,  kFillTool,  kRectangleTool,   kBezierTool,
                                kEllipseTool, kBrushTool,    kBlockTool, kTextTool,  kTextTool,        kFileSave};
    // A fixed seed, so that a failing act comes up again in the next run.
    std::mt19937 random(1);
    // Both ends of the distribution are included: some(2) gives 0 or 1. A count of 0 would wrap
    // around, so it must be at least 1.
    const auto some = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    for (const char* sign : {"16x80.RGB16M.L", "15x47.RGB32KB.L", "17x33.Quad256.I"}) {
        CLxeditDoc& sequence = Open(sign).Sequence();
        ASSERT_TRUE(Do(kNewWindow));
        for (int act = 0; act < 150; ++act) {
            auto& view = *static_cast<CLxeditView*>(sequence.Views()[some(2)]);
            static_cast<QMdiSubWindow*>(view.parentWidget())->setFocus();
            // The size is asked for at each call, from the view chosen for this act.
            const auto bulb = [&] {
                const QSize size = view.Picture().size();
                return QPoint(static_cast<int>(some(static_cast<size_t>(size.width()))),
                              static_cast<int>(some(static_cast<size_t>(size.height()))));
            };
            if (some(2)) {
                Do(commands[some(std::size(commands))]);
            } else {
                view.BeginStroke(bulb(), {});
                view.ContinueStroke(bulb(), {});
                view.EndStroke();
                QTest::keyClick(&view, 'g');
            }
            // A loop of its own, since finishing an edit in one view can change what the other has
            // to show.
            for (auto* each : sequence.Views()) static_cast<CLxeditView*>(each)->FinishEdit();
            for (auto* each : sequence.Views()) {
                const auto& shown = *static_cast<CLxeditView*>(each);
                const std::vector<std::byte> stored = sequence.Bulbs(shown.CurrentFrame());
                ASSERT_EQ(shown.Picture(), ImageOf({sequence.Layout(), stored.data()})) << sign << " act " << act;
            }
        }
        // Otherwise closing could stop to ask about unsaved changes.
        sequence.SetModified(false);
        while (m_window->ActiveDocument()) Do(kFileClose);
    }
}

}  // namespace
}  // namespace designer
