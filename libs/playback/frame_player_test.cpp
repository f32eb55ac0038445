/*
 * Plays hand-made plans on a small sign and compares the pictures, states and times with what each
 * plan promises. Sign stands for the caller of the player: it feeds the picture on show back into
 * each step and takes over the result. PlayToEnd sums up the rest of a frame by state, so that a
 * test can start anywhere in a frame and compare what is still to come. Counter stands in for live
 * fields.
 */
#include "libs/playback/frame_player.h"

#include <algorithm>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"

namespace {

constexpr uint32_t kRows = 16, kColumns = 32;
using Picture = std::vector<std::byte>;

// Plays on a sign, and remembers what it showed.
class Sign {
public:
    // The player comes first because shown takes its size from it, and m_out from shown.
    explicit Sign(tag_LX_SIGN_COLOR color = LX_MONO1)
        : player({kRows, kColumns, color}), shown(player.FrameBytes()), m_out(shown) {}

    Picture Filled(int value) const { return Picture(shown.size(), static_cast<std::byte>(value)); }

    std::optional<PictureStep> Next() {
        const auto step = player.Next(shown, m_out);
        // When nothing was drawn, m_out still holds an older picture, which must not replace the
        // one on show.
        if (step && step->isChanged) shown = m_out;
        return step;
    }

    FramePlayer player;
    Picture shown;

private:
    Picture m_out;
};

// A run of steps in one state: how many there were, how many of them drew something, and their
// total time.
struct Played {
    PictureStep::State state;
    int steps, changes;
    int64_t time;

    bool operator==(const Played&) const = default;
};

std::vector<Played> PlayToEnd(Sign& sign) {
    std::vector<Played> played;
    while (const auto step = sign.Next()) {
        // A new entry begins only when the state changes, so a part that is left out leaves no
        // entry behind.
        if (played.empty() || played.back().state != step->state) played.push_back({step->state, 0, 0, 0});
        ++played.back().steps;
        played.back().changes += step->isChanged;
        played.back().time += step->time;
    }
    return played;
}

// The numbers fit the sign: 8 exit steps of 4 columns cover its 32. The picture must be complete
// exactly with the last entry step and dark exactly with the last exit step, which is why each
// loop also checks that it is not there yet.
TEST(FramePlayer, AFrameEntersHoldsAndLeaves) {
    for (const tag_LX_SIGN_COLOR color : {LX_MONO1, LX_RGB64, LX_RGB32KB, LX_RGB16MB}) {
        SCOPED_TRACE(kSignColorNames[color]);
        Sign sign(color);
        const Picture dark = sign.Filled(0), picture = sign.Filled(0x5A);
        sign.player.Begin({.entry = {kTransSlotMachine, 16, 1, 10},
                           .hold = {kHoldFlashOff, 2, 1, 20},
                           .exit = {kTransScrollLeft, 8, 4, 30},
                           .holdTime = 100},
                          picture, nullptr);
        for (int step = 0; step < 16; ++step) {
            EXPECT_NE(sign.shown, picture);
            EXPECT_EQ(sign.player.State(), PictureStep::Entry);
            EXPECT_EQ(sign.Next()->time, 10);
        }
        EXPECT_EQ(sign.shown, picture);

        // Two effect steps of 20 come out of the hold of 100, and the steady picture gets the
        // remaining 60.
        for (const auto& [time, expected] : {std::pair(20, picture), std::pair(20, dark), std::pair(60, picture)}) {
            EXPECT_EQ(sign.player.State(), PictureStep::Hold);
            EXPECT_EQ(sign.Next()->time, time);
            EXPECT_EQ(sign.shown, expected);
        }

        for (int step = 0; step < 8; ++step) {
            EXPECT_NE(sign.shown, dark);
            EXPECT_EQ(sign.player.State(), PictureStep::Exit);
            EXPECT_EQ(sign.Next()->time, 30);
        }
        EXPECT_EQ(sign.shown, dark);
        // The state is empty right after the last exit step, not only after a further call.
        EXPECT_EQ(sign.player.State(), std::nullopt);
        EXPECT_FALSE(sign.Next());
    }
}

TEST(FramePlayer, PartsThatAFrameDoesNotHaveTakeNoTime) {
    // Four steps of 4 rows cover the 16 rows.
    const EffectPlan effect{kTransWandUp, 4, 4, 10};
    const struct {
        FramePlan plan;
        std::vector<Played> played;
    } cases[] = {
        {{.entry = {}, .hold = {}, .exit = {}, .holdTime = 50}, {{PictureStep::Hold, 1, 1, 50}}},
        {{.entry = effect, .hold = {}, .exit = {}}, {{PictureStep::Entry, 4, 4, 40}}},
        {{.entry = {}, .hold = {}, .exit = effect}, {{PictureStep::Exit, 4, 4, 40}}},
        {{.entry = effect, .hold = {}, .exit = effect},
         {{PictureStep::Entry, 4, 4, 40}, {PictureStep::Exit, 4, 4, 40}}},
    };
    // One sign serves all cases, so each Begin also has to start cleanly after a finished frame.
    Sign sign;
    for (const auto& c : cases) {
        sign.player.Begin(c.plan, sign.Filled(0xFF), nullptr);
        EXPECT_EQ(PlayToEnd(sign), c.played);
    }
}

// The first row has level 100 and the others 200, so after the steps 0 to 100 only the first row
// may be lit.
TEST(FramePlayer, AGradientBringsBulbsInByTheirLevels) {
    Sign sign;
    const FramePlan plan{.entry = {kTransGradient, 255, 1, 10}, .hold = {}, .exit = {}};
    std::vector<uint8_t> gradient(kRows * kColumns, 200);
    std::fill_n(gradient.begin(), kColumns, 100);
    sign.player.Begin(plan, sign.Filled(0xFF), nullptr, gradient.data());
    for (int step = 0; step <= 100; ++step) sign.Next();
    Picture firstRow = sign.Filled(0);
    std::fill_n(firstRow.begin(), PlaneRowBytes(kColumns), std::byte{0xFF});
    EXPECT_EQ(sign.shown, firstRow);

    // Without levels the entry turns into a hold that lasts one entry step, 10, although the plan
    // has no hold time.
    sign.player.Begin(plan, sign.Filled(0xAA), nullptr);
    EXPECT_EQ(PlayToEnd(sign), (std::vector<Played>{{PictureStep::Hold, 1, 1, 10}}));
    EXPECT_EQ(sign.shown, sign.Filled(0xAA));

    // Levels are handed over here too, but the player passes them on for an entry only, so the
    // first exit step already gives a dark picture.
    sign.player.Begin({.entry = {}, .hold = {}, .exit = plan.entry}, sign.Filled(0xAA), nullptr, gradient.data());
    sign.Next();
    EXPECT_EQ(sign.shown, sign.Filled(0)) << "an exit has no levels";
}

// Counts in the first byte, at every third call.
class Counter : public FieldPainter {
public:
    bool DrawFields(std::span<std::byte> picture, std::span<const std::byte> background, bool all) override {
        // The background must never contain what was drawn into the picture.
        EXPECT_EQ(background.front(), std::byte{0x5A});
        // The count goes up on each call, drawn or not; the calls 1, 4 and 7 draw, and so does one
        // that asks for all.
        if (m_calls++ % 3 != 0 && !all) return false;
        picture.front() = static_cast<std::byte>(m_calls);
        return m_hasFields;
    }

    int m_calls = 0;
    bool m_hasFields = true;
};

// Seven steps of 10 and a last one of 5 make 8 pictures. Fields are drawn at the calls 1, 4 and 7,
// and the last step always counts as changed, which gives 4 changes and leaves 7 in the first
// byte.
TEST(FramePlayer, LiveFieldsAreShownWhenTheyChange) {
    Sign sign;
    Counter fields;
    const FramePlan plan{.entry = {}, .hold = {.effect = 0, .steps = 7, .stepTime = 10}, .exit = {}, .holdTime = 75};
    sign.player.Begin(plan, sign.Filled(0x5A), &fields);
    EXPECT_TRUE(sign.player.HasFields());
    EXPECT_EQ(PlayToEnd(sign), (std::vector<Played>{{PictureStep::Hold, 8, 4, 75}}));
    EXPECT_EQ(sign.shown[0], std::byte{7});
    EXPECT_EQ(sign.shown[1], std::byte{0x5A});

    // The painter now reports no fields, so only the first and the last step count as changed.
    fields.m_hasFields = false;
    sign.player.Begin(plan, sign.Filled(0x5A), &fields);
    EXPECT_EQ(PlayToEnd(sign), (std::vector<Played>{{PictureStep::Hold, 8, 2, 75}}));

    // They come in with their frame, and a hold effect animates them.
    sign.player.Begin(
        {.entry = {kTransWandDown, 1, 16, 10}, .hold = {kHoldFlashOff, 2, 1, 10}, .exit = {}, .holdTime = 30},
        sign.Filled(0x5A), &fields);
    sign.Next();
    EXPECT_EQ(sign.shown[0], std::byte(fields.m_calls));
    // A hold effect draws at every step, so all 3 count as changed whatever the fields report.
    EXPECT_EQ(PlayToEnd(sign), (std::vector<Played>{{PictureStep::Hold, 3, 3, 30}}));
}

// The frame has 4 entry steps, one hold picture and 4 exit steps. After 1 step the entry must
// finish; after 4 or 5 the picture may go at once; after 6 the exit has begun and its 3 remaining
// steps play either way; after 9 the frame is over.
TEST(FramePlayer, AnotherFrameEndsTheHold) {
    Sign sign;
    const FramePlan plan{
        .entry = {kTransWandUp, 4, 4, 10}, .hold = {}, .exit = {kTransWandUp, 4, 4, 10}, .holdTime = 50};
    const Played entry{PictureStep::Entry, 3, 3, 30}, exit{PictureStep::Exit, 4, 4, 40},
        rest{PictureStep::Exit, 3, 3, 30};
    const struct {
        int steps;  // before
        bool isFree;
        std::vector<Played> asPlanned, withoutExit;
    } cases[] = {
        {1, false, {entry, exit}, {entry}}, {4, true, {exit}, {}}, {5, true, {exit}, {}},
        {6, false, {rest}, {rest}},         {9, true, {}, {}},
    };
    for (const auto& c : cases) {
        for (const auto& [how, played] : {std::pair(FramePlayer::Exit::AsPlanned, c.asPlanned),
                                          std::pair(FramePlayer::Exit::None, c.withoutExit)}) {
            sign.player.Begin(plan, sign.Filled(0xFF), nullptr);
            for (int step = 0; step < c.steps; ++step) sign.Next();
            EXPECT_EQ(sign.player.EndHold(how), c.isFree) << c.steps;
            EXPECT_EQ(PlayToEnd(sign), played) << c.steps;
        }
    }
}

}  // namespace
