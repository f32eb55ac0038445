/*
 * Checks histories against a plain model that stores a full picture for every step. The long test
 * makes random edits, undoes, redoes, switches frames, closes and merges, and after these steps
 * compares the settled picture, the shown one and a window that refreshes only what was reported
 * as changed. The two short tests fix single rules: redo after leaving a frame and coming back,
 * and no drawing before a picture is asked for.
 */
#include "apps/designer/drawing/frame_edits.h"

#include <array>
#include <cstring>
#include <vector>

#include <gtest/gtest.h>

#include "apps/designer/drawing/edit_testing.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbconv/bulb_testing.h"
#include "libs/bulbdraw/bulb_codes.h"

namespace designer {
namespace {

BulbPicture CopyOf(const ConstBulbView& shown) {
    BulbPicture copy(shown.layout.rows, shown.layout.columns, shown.layout.color);
    std::memcpy(copy.bulbs.data(), shown.bulbs, copy.bulbs.size());
    return copy;
}

// A window that shows only what it is told has changed.
class Window {
public:
    explicit Window(const SLxBulbLayout& layout) : m_bulbs(layout.rows, layout.columns, layout.color) {}

    // Copies just the changed cells, so a change that the picture fails to report leaves old bulbs
    // here and Shows turns false. The last cell of a row is cut at the frame's edge. Clearing at
    // the end makes the next call start from what is shown now.
    void Refresh(FramePicture& picture) {
        std::vector<uint32_t> codes;
        picture.Changed().ForEachRun([&](size_t row, size_t first, size_t cells) {
            const size_t left = first * BulbCells::kWidth;
            codes.resize(std::min(cells * BulbCells::kWidth, m_bulbs.layout.columns - left));
            ReadCodes(picture.Shown(), static_cast<uint32_t>(row), static_cast<uint32_t>(left), codes);
            WriteCodes(m_bulbs, static_cast<uint32_t>(row), static_cast<uint32_t>(left), codes);
        });
        picture.ClearChanged();
    }
    bool Shows(const ConstBulbView& picture) const { return m_bulbs == CopyOf(picture); }

private:
    BulbPicture m_bulbs;
};

class Histories : public testing::TestWithParam<tag_LX_SIGN_COLOR> {};
INSTANTIATE_TEST_SUITE_P(Frames, Histories, testing::ValuesIn(kAllFormats),
                         [](const auto& color) { return std::string(kSignColorNames[color.param]); });

// Two frames, edited, undone and redone in any order, beside a plain list of what each looked like after every step.
TEST_P(Histories, UndoAndRedoGiveEveryPictureBack) {
    // Both sizes are odd, so squares of four bulbs are cut at the right and bottom edges.
    const SLxBulbLayout layout(27, 75, GetParam());
    RandomEdits random(layout, 3);
    struct Frame {
        BulbPicture stored;
        FrameEdits edits;
        std::vector<BulbPicture> looks;  // stored, and after every edit
    };
    // The lambdas refer to the array that is still being made. That works because FrameEdits only
    // keeps them and calls them when a picture is first built. Reading stored through the array
    // also gives the new bulbs after a merge.
    std::array<Frame, 2> frames{Frame{random.Picture(), {layout, [&] { return frames[0].stored.bulbs.data(); }}, {}},
                                Frame{random.Picture(),
                                      {layout, [&] { return frames[1].stored.bulbs.data(); },
                                       3000},  // so that most of its edits are drawn again
                                      {}}};
    for (Frame& frame : frames) frame.looks = {frame.stored};

    struct Undone {
        size_t frame;
        bool holdsPicture;
        BulbPicture before, look;
    };
    std::vector<Undone> undone;
    RedoList redo;
    size_t at = 0;
    std::array<Window, 2> windows{Window(layout), Window(layout)};

    const auto check = [&](const char* what) {
        Frame& frame = frames[at];
        ASSERT_EQ(CopyOf(frame.edits.Picture().Before()), frame.looks.back()) << what;
        ASSERT_EQ(CopyOf(frame.edits.Picture().Shown()), frame.looks.back()) << what;
        windows[at].Refresh(frame.edits.Picture());
        ASSERT_TRUE(windows[at].Shows(frame.edits.Picture().Shown())) << what;
    };
    const auto undo = [&] {
        Frame& frame = frames[at];
        if (frame.edits.IsEmpty()) return;
        // The record moves into the redo list below, so what the model needs from it is read
        // first.
        const EditRecord& last = frame.edits.Records().back();
        const BulbPicture look = std::move(frame.looks.back());
        frame.looks.pop_back();
        undone.push_back({at, last.edit->HoldsPicture(), frame.looks.back(), look});
        redo.Undo(frame.edits);
    };
    for (int i = 0; i < 1000; ++i) {
        Frame& frame = frames[at];
        // Of 100 numbers, 45 make an edit (5 of these are taken back), 25 undo, 18 redo, 6 change
        // the frame, 4 close it and 2 merge.
        const int what = random.Number(0, 99);
        if (what < 45) {
            auto edit = random.Edit(random.Number(0, RandomEdits::kKinds - 1));
            const std::string name = edit->ClassName();
            FramePicture& picture = frame.edits.Picture();
            // Four renders with three pointer movements between them. The loop ends right after
            // the last render, so the picture already shows what Commit will settle.
            for (int step = 0; step < 4; ++step) {
                edit->Render(picture);
                windows[at].Refresh(picture);
                ASSERT_TRUE(windows[at].Shows(picture.Shown())) << name;
                if (step == 3) break;
                const Point next = random.Bulb();
                if (!edit->SelectHandle(next) && edit->Number() != kToolMove && edit->Number() < kToolPaste)
                    edit->ExtendTo(next);
                edit->MovePointer(next);
                if (edit->Number() == kToolBezier || step == 1) edit->Release(next);
            }
            if (what < 5) {  // taken back under the pointer
                picture.Revert();
                check("an edit taken back");
                continue;
            }
            ASSERT_TRUE(frame.edits.Commit(std::move(edit)));
            frame.looks.push_back(CopyOf(picture.Shown()));
            // A new edit ends what could be redone, in the list and in the model alike.
            redo.Clear();
            undone.clear();
            check(name.c_str());
        } else if (what < 70) {
            undo();
            check("undo");
        } else if (what < 88) {
            // Redo would do nothing here, and the frame might have no last record to name.
            if (undone.empty()) continue;
            const Undone last = std::move(undone.back());
            undone.pop_back();
            redo.Redo(frame.edits);
            const std::string name = frame.edits.Records().back().edit->ClassName();
            // Elsewhere, edits that do not hold their picture are drawn on what is there.
            const bool isBack = last.frame == at && frame.looks.back() == last.before;
            // The stored look is expected where the edit returns to its old picture or brings its
            // own. Otherwise the model accepts what is shown, and the check covers only the
            // settled picture and the window.
            frame.looks.push_back(isBack || last.holdsPicture ? last.look : CopyOf(frame.edits.Picture().Shown()));
            check(("redone: " + name).c_str());
        } else if (what < 94) {
            // Must come before the switch, while the frame still has the picture that its undone
            // edits start from.
            redo.Leave(frame.edits);
            at = 1 - at;
        } else if (what < 98) {
            frame.edits.Close();
            check("closed and opened");
        } else {
            // Plays the file being written: the stored bulbs take the latest look before the
            // records go. What was undone stays in the redo list.
            frame.stored = frame.looks.back();
            frame.looks = {frame.stored};
            frame.edits.Merged();
            check("merged");
        }
        // A failed ASSERT inside check only leaves the lambda, so the loop has to stop by itself.
        if (HasFatalFailure()) return;
    }
    // Uses the outer at, because undo works on frames[at].
    for (at = 0; at < 2; ++at) {
        while (!frames[at].edits.IsEmpty()) undo();
        EXPECT_EQ(CopyOf(frames[at].edits.Picture().Shown()), frames[at].stored);
    }
}

TEST(RedoList, KeepsUpWithAFrameThatWasLeftAndFoundAgain) {
    const SLxBulbLayout layout(16, 32, LX_MONO1);
    const BulbPicture dark(16, 32, LX_MONO1);
    const auto stored = [&] { return dark.bulbs.data(); };
    FrameEdits first(layout, stored), second(layout, stored);
    for (const int left : {0, 16}) {
        auto invert = std::make_unique<CLxInvertRect>();
        invert->StartAt({left, 0});
        invert->ExtendTo({left + 16, 16});
        // Asks for the picture so that Commit draws at once and the record gets a patch.
        first.Picture();
        first.Commit(std::move(invert));
    }
    const BulbPicture both = CopyOf(first.Picture().Shown());

    RedoList redo;
    redo.Undo(first);
    redo.Undo(first);
    redo.Leave(first);
    redo.Leave(second);
    // The left half was undone last and returns first, to the state it came from. That clears the
    // origin of the right half, so the next Leave copies the picture with the left half inverted.
    // Redone on the second frame, the right half then brings both halves along.
    redo.Redo(first);
    redo.Leave(first);
    redo.Redo(second);
    EXPECT_EQ(CopyOf(second.Picture().Shown()), both);
    EXPECT_TRUE(redo.IsEmpty());
    redo.Undo(second);
    EXPECT_EQ(CopyOf(second.Picture().Shown()), dark);
}

TEST(FrameEdits, DrawsNothingOnFramesThatNobodySees) {
    const SLxBulbLayout layout(16, 32, LX_RGB16M);
    int reads = 0;
    const BulbPicture stored(16, 32, LX_RGB16M);
    // Counts how often the stored bulbs are asked for; Commit must not ask at all.
    FrameEdits frame(layout, [&] { return ++reads, stored.bulbs.data(); });
    auto shadow = std::make_unique<CLxShadowRect>();
    shadow->SetBackgroundColor(BulbPattern(LX_RGB16M, SLxBulbValue{.red = 7}));
    shadow->SetArea({0, 0, 32, 16});
    EXPECT_TRUE(frame.Commit(std::move(shadow)));
    EXPECT_EQ(reads, 0);
    // Asking for the picture draws the waiting edit, seen here at the last bulb of the 16 by 32
    // frame.
    EXPECT_EQ(ColorAt(frame.Picture().Shown(), 15, 31), (SLxBulbValue{.red = 7}));

    EXPECT_FALSE(frame.Commit(std::make_unique<CLxLineEdit>())) << "an empty edit leaves no record";
    EXPECT_EQ(frame.Records().size(), 1u);
}

}  // namespace
}  // namespace designer
