/*
 * Lays one sequence over another and steps through both. PlanRun keeps a copy of the state for
 * each frame and lets Advance move it on; CombinedFrames turns these states into frames, with Laid
 * drawing the picture. Both layers of a state must have a picture, which PlanRun checks before it
 * keeps one.
 */
#include "apps/designer/combine/combination.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "apps/designer/arrivals/source_frame.h"
#include "libs/bulbdraw/draw_bulb_rect.h"

namespace designer {

// --- One sequence

void CombinedLayer::Take(std::shared_ptr<CLxSequenceFile> sequence) {
    file = std::move(sequence);
    sign = SLxBulbLayout(file->Sign());
    frameCount = file->FrameCount();
    frame = 1;
    x = y = xIncrement = yIncrement = 0;
}

BulbRect CombinedLayer::AreaOn(const SLxBulbLayout& target) const {
    const int within = StepOn(target) - 1;
    // Clearing the lowest bit rounds down, also below zero: with a step of 2, x = 3 gives 2 and x
    // = -3 gives -4.
    return WholeOf(sign).Moved(x & ~within, y & ~within);
}

bool CombinedLayer::CanMove() const {
    return movement == Stay || (movement == Reverse ? frame > 1 : frame < frameCount);
}

bool CombinedLayer::Move() {
    const bool canMove = CanMove();
    // Relies on the order of Movement: Reverse gives -1, Stay 0 and Advance 1.
    if (canMove) frame += movement - Stay;
    return canMove;
}

void CombinedLayer::MoveBy(int columns, int rows, const SLxBulbLayout& target) {
    x = std::clamp(x + columns, -static_cast<int>(sign.columns), static_cast<int>(target.columns));
    y = std::clamp(y + rows, -static_cast<int>(sign.rows), static_cast<int>(target.rows));
}

BulbPicture CombinedLayer::Colored(const ConstBulbView& shown) const {
    BulbPicture picture(sign.rows, sign.columns, sign.color);
    // The picture must have the layout of sign, as the number of bytes copied comes from there.
    std::memcpy(picture.bulbs.data(), shown.bulbs, picture.bulbs.size());
    if (hasRed && hasGreen && hasBlue && hasWhite) return picture;

    // Levels of colours that take part lie in the range only where they are 0 already.
    const auto most = [all = static_cast<uint8_t>(MaxLevel(sign.color))](bool stays) {
        return stays ? uint8_t{0} : all;
    };
    // The limits are in the order blue, green, red, white. Without green, {10, 20, 30, 0} becomes
    // {10, 0, 30, 0}.
    DrawBulbRect(picture, {0, 0, static_cast<int>(sign.columns) - 1, static_cast<int>(sign.rows) - 1},
                 {{}, {most(hasBlue), most(hasGreen), most(hasRed), most(hasWhite)}}, {});
    return picture;
}

// --- Both

BulbPicture Combination::Laid(const ConstBulbView& under, const ConstBulbView& above) const {
    BulbPicture made(sign.rows, sign.columns, sign.color);
    StretchBulbRect(background.Colored(under), WholeOf(background.sign), made, background.AreaOn(sign));
    // With a step of 2 the outline is rounded up to whole squares: 1 and 2 give 2, 3 gives 4. Mode
    // 0 of the list becomes 1, past the copy.
    const int within = foreground.StepOn(sign) - 1;
    StretchBulbRect(foreground.Colored(above), WholeOf(foreground.sign), made, foreground.AreaOn(sign),
                    {.drawMode = static_cast<uint32_t>(mode) + 1,
                     .outlineWidth = (outline + within) & ~within,
                     .pairMode = within > 0});
    return made;
}

Combination::Step Combination::Advance(bool warns) {
    Step step;
    const auto move = [&](CombinedLayer& layer, const char* name) {
        if (layer.Move()) return true;
        step.goesOn = false;
        const char* end = layer.movement == CombinedLayer::Reverse ? "First" : "Last";
        if (warns) step.messages.push_back(std::string("The ") + name + " " + end + " frame has been combined");
        // With warnings the other layer and the positions still move after an end. Without them
        // Advance stops here, and a background that has moved already stays moved.
        return warns;
    };
    if (!move(background, "BG") || !move(foreground, "FG")) return step;
    for (CombinedLayer* layer : {&background, &foreground}) layer->MoveBy(layer->xIncrement, layer->yIncrement, sign);
    return step;
}

CombinationRun PlanRun(const Combination& from, int count, bool warns) {
    CombinationRun run{{}, from, {}};
    while (run.last.goesOn && std::ssize(run.frames) < count && run.next.HasPictures()) {
        run.frames.push_back(run.next);
        run.last = run.next.Advance(warns);
    }
    return run;
}

FrameBatch::Source CombinedFrames(const std::vector<Combination>& frames) {
    // The source and the work that it hands out refer to the elements of frames, so the vector
    // must outlive both. An empty Work marks the end.
    return [&frames, next = size_t{0}]() mutable -> FrameBatch::Work {
        if (next == frames.size()) return {};
        const Combination& how = frames[next++];
        const auto read = [](const CombinedLayer& layer) {
            return std::make_shared<SourceFrame>(*layer.file, *layer.Frame(), layer.frame);
        };
        return [&how, under = read(how.background), above = read(how.foreground)](LooseFrame& loose) {
            // The foreground begins the frame just when it alone has fields, which are then placed
            // by its area. If both have them, the background begins it.
            CLxGphFrame& made = above->HasFields() && !under->HasFields()
                                    ? above->Begin(loose, how.sign, how.foreground.AreaOn(how.sign))
                                    : under->Begin(loose, how.sign, how.background.AreaOn(how.sign));
            under->CopyTimes(made);
            const BulbPicture picture = how.Laid(under->Picture(), above->Picture());
            std::memcpy(made.BulbData(), picture.bulbs.data(), picture.bulbs.size());
        };
    };
}

}  // namespace designer
