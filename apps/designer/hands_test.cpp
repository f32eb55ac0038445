// Everything that people do with mouse and keys, in any order.
#include <QTest>
#include <random>

#include <gtest/gtest.h>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/tools/text_bars.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

// Each sign gets 500 random steps, then everything is undone and the picture must match the one
// from just after opening.
TEST_F(DesignerWindow, WhateverOneDoesCanBeUndone) {
    constexpr int kCommands[] = {
        kMoveTool,   kBlockTool, kTextTool,    kPencilTool,      kEraseTool,     kLineTool, kBezierTool,
        kBrushTool,  kFillTool,  kEllipseTool, kRectangleTool,   kGetColorTool,  kBold,     kAlignCenter,
        kSwapColors, kEditCopy,  kEditCut,     kEditPaste,       kDuplicateArea, kEditUndo, kEditRedo,
        kClearArea,  kInvert,    kMirror,      kRotateClockwise, kFillColor,     kQuadMode, kZoomIn,
        kZoomOut,    kBlockTool, kTextTool};
    constexpr Qt::Key kMoves[] = {Qt::Key_Left,   Qt::Key_Right,  Qt::Key_Up,  Qt::Key_Down,
                                  Qt::Key_Home,   Qt::Key_End,    Qt::Key_Tab, Qt::Key_F6,
                                  Qt::Key_Return, Qt::Key_PageUp, Qt::Key_J,   Qt::Key_R};
    constexpr Qt::Key kLetters[] = {Qt::Key_C, Qt::Key_D,     Qt::Key_E,      Qt::Key_M,         Qt::Key_R,
                                    Qt::Key_S, Qt::Key_Space, Qt::Key_Delete, Qt::Key_Backspace, Qt::Key_Insert};
    // Three of the seven entries are empty, so about three presses or moves in seven come without
    // a modifier.
    constexpr Qt::KeyboardModifiers kHeld[] = {
        {}, {}, {}, Qt::ShiftModifier, Qt::ControlModifier, Qt::ControlModifier | Qt::ShiftModifier, Qt::AltModifier};
    // The seed is fixed, so a failing run comes back with the same steps when the test is run
    // again.
    std::mt19937 random(7);
    const auto one = [&](const auto& of) { return of[random() % std::size(of)]; };
    for (const char* sign : {"16x80.RGB16M.L", "17x33.Quad256.I", "16x80.Mono1.I", "16x80.RGB32KB.L"}) {
        CLxeditView& view = Open(sign);
        const QImage dark = view.Picture();
        Qt::MouseButton held = Qt::NoButton;
        for (int i = 0; i < 500; ++i) {
            // Places run from -15 to 184 across and from -10 to 59 down, so some lie beyond the
            // left and top borders.
            const QPoint place(static_cast<int>(random() % 200) - 15, static_cast<int>(random() % 70) - 10);
            switch (random() % 7) {
                case 0:
                    // At most one button is down at a time; a press that comes while one is held
                    // uses up its step and does nothing.
                    if (held != Qt::NoButton) break;
                    held = random() % 4 ? Qt::LeftButton : Qt::RightButton;
                    QTest::mousePress(view.viewport(), held, one(kHeld), place);
                    break;
                case 1:
                    if (held != Qt::NoButton) QTest::mouseRelease(view.viewport(), held, {}, place);
                    held = Qt::NoButton;
                    break;
                case 2:
                    Do(one(kCommands));
                    break;
                case 3:
                    QTest::keyClick(&view, one(kMoves), one(kHeld));
                    break;
                case 4:
                    QTest::keyClick(&view, one(kLetters));
                    break;
                // The values 5 and 6 both end here, so moves are two steps in seven, with or
                // without a button held.
                default:
                    QTest::mouseMove(view.viewport(), place);
            }
        }
        // The steps may end with a button still down. It has to come up first, or the undoing
        // would start in the middle of a stroke.
        if (held != Qt::NoButton) QTest::mouseRelease(view.viewport(), held);
        // A change of tool finishes what is still under the pointer, so that this too is among the
        // edits to undo.
        Do(kMoveTool);
        while (Do(kEditUndo)) continue;
        EXPECT_EQ(view.Picture(), dark) << sign;
        // The document may still count as modified after all the undoing, and a question about
        // saving would hold up the close.
        view.GetDocument().SetModified(false);
        Do(kFileClose);
    }
}

}  // namespace
}  // namespace designer
