// What a step of each drawing tool costs on a sign of 512 x 1,024 bulbs, in copies of the frame: the pointer moves on
// by 20 bulbs, the edit is drawn, and the window has learnt what to show again. The stroke is long by then, and the
// history full.
#include <cmath>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/frame_edits.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "bench/timing.h"

namespace {

using namespace designer;

constexpr uint32_t kRows = 512, kColumns = 1024;

// Round and round in the middle of the sign.
Point PointerAt(int step) {
    // A circle of radius 240 round the centre, so rows stay within 16 to 496. A step turns by 1/12
    // of a radian, which is 240 / 12 = 20 bulbs, and a round takes about 75 steps.
    return {512 + static_cast<int>(240 * std::cos(step / 12.0)), 256 + static_cast<int>(240 * std::sin(step / 12.0))};
}

// A stored picture with the history of edits on top of it, and the two patterns the tools draw
// with. The frame reads the stored bulbs through a lambda that holds this, so a Desk has to stay
// where it was built.
class Desk {
public:
    explicit Desk(tag_LX_SIGN_COLOR color)
        : stored(kRows, kColumns, color),
          frame(stored.layout, [this] { return stored.bulbs.data(); }),
          foreground(color, {9, 9, 9, 9}),
          background(color) {
        // Ten thousand short lines fill the history before anything is timed. Each benchmark that
        // builds a Desk pays for this outside its measurement.
        for (int i = 0; i < 10'000; ++i) Commit(Ready(std::make_unique<CLxLineEdit>(), 1, i));
    }

    // Gives an edit the full set of attributes, whether its tool uses them or not, and hands it
    // back with its own type, so that the caller can go on with calls that CLxEditObj may lack.
    template <class Edit>
    std::unique_ptr<Edit> Ready(std::unique_ptr<Edit> edit, uint32_t mode, int step = 0) {
        edit->SetForegroundPattern(foreground);
        edit->SetBackgroundPattern(background);
        edit->SetForegroundColor(foreground);
        edit->SetBackgroundColor(background);
        edit->SetShadowColor(foreground);
        edit->SetDrawMode(mode);
        // The start lies 20 steps ahead of the end on the circle, so a shape has some size from
        // the beginning: the chord is about 355 bulbs long.
        edit->StartAt(PointerAt(step + 20));
        edit->ExtendTo(PointerAt(step));
        return edit;
    }
    // Takes the edit over; the caller has none left afterwards. Picture is called for its effect
    // here, and its result is not used.
    void Commit(std::unique_ptr<CLxEditObj> edit) {
        frame.Picture();
        frame.Commit(std::move(edit));
    }
    // One step as the window sees it: draw the edit into the picture, ask which bulbs changed, and
    // forget them, so that the next step reports its own changes alone. The edit is not committed,
    // so the history stays as long as it was. DoNotOptimize keeps the compiler from dropping the
    // bounds.
    void Show(CLxEditObj& edit) {
        edit.Render(frame.Picture());
        BulbRect changed = frame.Picture().Changed().Bounds();
        benchmark::DoNotOptimize(changed);
        frame.Picture().ClearChanged();
    }

    // Stands before frame because members are built in this order, and frame is given the layout
    // of stored.
    BulbPicture stored;
    FrameEdits frame;
    BulbPattern foreground, background;
};

// Runs the work and a copy of the whole frame in turns and reports their ratio: 5 means that a
// step costs as much as five copies. Whatever the callable does is timed, so preparations belong
// before this call.
void Compare(benchmark::State& state, const Desk& desk, const auto& work) {
    std::vector<uint8_t> copy(desk.stored.bulbs.size());
    const TimesInTurns times =
        MeasureInTurns(state, work, [&] { std::memcpy(copy.data(), desk.stored.bulbs.data(), copy.size()); });
    state.counters["frame_copies"] = times.work / times.yardstick;
}

// Names each benchmark by colour and tool. The lambdas capture by value, because the benchmarks
// run long after this function has returned.
void Register(tag_LX_SIGN_COLOR color) {
    const auto add = [=](const char* name, auto run) {
        benchmark::RegisterBenchmark((std::string(kSignColorNames[color]) + "/" + name).c_str(), run)->UseManualTime();
    };
    const auto addTool = [=](const char* name, uint32_t mode, auto create) {
        add(name, [=](benchmark::State& state) {
            Desk desk(color);
            auto edit = desk.Ready(create(), mode);
            int step = 0;
            // Makes the stroke long before the clock starts, about 100,000 bulbs of way for a tool
            // that keeps its whole path. The Show that follows draws all this once, so that the
            // first timed step isn't charged for it.
            for (; step < 5000; ++step) edit->ExtendTo(PointerAt(step));
            desk.Show(*edit);
            Compare(state, desk, [&] {
                edit->ExtendTo(PointerAt(++step));
                desk.Show(*edit);
            });
        });
    };
    addTool("pencil", 0, [] { return std::make_unique<CLxPointEdit>(); });
    addTool("brush of 9", 0, [] { return std::make_unique<CLxBrushEdit>(kToolBrush); });
    // The mode holds two numbers, 8 in the upper 16 bits and 12 in the lower ones, together
    // 0x8000C.
    addTool("eraser of 8", 8 << 16 | 12, [] { return std::make_unique<CLxBrushEdit>(kToolErase); });
    addTool("eraser of one colour", 8 << 16 | 12, [] {
        auto eraser = std::make_unique<CLxBrushEdit>(kToolErase);
        eraser->SetChannelMode(1);
        return eraser;
    });
    addTool("line", 1, [] { return std::make_unique<CLxLineEdit>(); });
    addTool("line of 9", 9, [] { return std::make_unique<CLxLineEdit>(); });
    addTool("curve", 1, [] {
        // The control points stay where they are put here, while Ready and the timed steps set the
        // two ends, so the curve bends anew with each step.
        auto curve = std::make_unique<CLxBezierEdit>();
        curve->AddControlPoint({20, 20});
        curve->AddControlPoint({1000, 20});
        return curve;
    });
    addTool("ellipse", 1 << 16, [] { return std::make_unique<CLxEllipseEdit>(); });
    // The filled shapes differ from the hollow ones in the lowest bit of the mode: 0x10001 against
    // 0x10000.
    addTool("filled ellipse", 1 << 16 | 1, [] { return std::make_unique<CLxEllipseEdit>(); });
    addTool("rectangle", 1 << 16, [] { return std::make_unique<CLxFillRect>(); });
    addTool("filled rectangle", 1 << 16 | 1, [] { return std::make_unique<CLxFillRect>(); });
    addTool("text", 1, [=] {
        auto text = std::make_unique<CLxTextEdit>(color);
        text->SetFont({.height = -32, .face = "Arial"});
        text->SetJustification(1);
        text->SetForegroundColor(BulbPattern(color, {1, 1, 1, 1}));
        for (char c : std::string("Forty letters in two lines\nof one colour")) text->InsertChar(c);
        return text;
    });
    add("block of 100 x 100", [=](benchmark::State& state) {
        Desk desk(color);
        CLxMoveRect block;
        // Lifted once, outside the time. A step then moves the block by setting its start, without
        // an ExtendTo.
        block.LiftBlock({10, 10, 110, 110});
        int step = 0;
        Compare(state, desk, [&] {
            block.StartAt(PointerAt(++step));
            desk.Show(block);
        });
    });

    // Commands on the whole frame.
    const auto addCommand = [=](const char* name, auto create) {
        add(name, [=](benchmark::State& state) {
            Desk desk(color);
            const auto edit = desk.Ready(create(), 0);
            // Replaces the points that Ready took from the circle, so that the command covers the
            // frame from corner to corner.
            edit->StartAt({0, 0});
            edit->ExtendTo({kColumns, kRows});
            Compare(state, desk, [&] { desk.Show(*edit); });
        });
    };
    addCommand("whole frame filled", [] { return std::make_unique<CLxFillEdit>(); });
    addCommand("whole frame inverted", [] { return std::make_unique<CLxInvertRect>(); });
    addCommand("whole frame mirrored", [] { return std::make_unique<CLxMirrorRect>(); });
    addCommand("whole frame shadowed", [] { return std::make_unique<CLxShadowRect>(); });
    addCommand("whole frame recoloured", [] {
        return std::make_unique<CLxClearColorRect>(BulbRange{{}, {9, 9, 9, 9}}, BulbChange{.red = 1, .mode = 1});
    });
    addCommand("whole frame turned by 30 degrees", [] {
        auto turned = std::make_unique<CLxRotateRect>();
        turned->SetRect({0, 0, kColumns, kRows});
        turned->SetAngle(30);
        return turned;
    });

    add("undo and redo of a line", [=](benchmark::State& state) {
        Desk desk(color);
        RedoList redo;
        // The redo puts back what the undo took away, so each round begins with the same history.
        Compare(state, desk, [&] {
            redo.Undo(desk.frame);
            redo.Redo(desk.frame);
        });
    });
    add("frame opened", [=](benchmark::State& state) {
        Desk desk(color);
        desk.frame.Merged();
        Compare(state, desk, [&] {
            desk.frame.Close();
            desk.frame.Picture();
        });
    });
}

// The comma operator runs the three calls while the program loads, before main looks for
// benchmarks; the constant itself is just the place to hang them on.
const bool kRegistered = (Register(LX_MONO1), Register(LX_RGB16M), Register(LX_RGB16MB), true);

}  // namespace
