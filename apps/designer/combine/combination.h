// Two sequences laid over each other, frame by frame: which of their frames meet, where these lie, and what comes of
// it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/datafile/frame_batch.h"
#include "libs/datafile/graphic_frame.h"

namespace designer {

// One of the two sequences, in the state for the next frame that is made.
struct CombinedLayer {
    enum Movement { Reverse, Stay, Advance };

    std::shared_ptr<CLxSequenceFile> file;  // null until one is chosen
    SLxBulbLayout sign;
    int frame = 1;
    int frameCount = 0;
    Movement movement = Advance;
    int x = 0, y = 0;                    // of its top left corner on the frame that is made
    int xIncrement = 0, yIncrement = 0;  // from frame to frame
    bool hasRed = true, hasGreen = true, hasBlue = true, hasWhite = true;  // which of its colours take part

    void Take(std::shared_ptr<CLxSequenceFile> sequence);  // from its first frame on, in the corner

    // Where it is drawn. Squares of four lamps stay together, so there may be a place only every second bulb.
    BulbRect AreaOn(const SLxBulbLayout& target) const;
    int StepOn(const SLxBulbLayout& target) const { return CopiesSquares(sign.color, target.color) ? 2 : 1; }
    bool CanMove() const;
    bool Move();  // to the frame that is next; false when there is none
    void MoveBy(int columns, int rows, const SLxBulbLayout& target);  // as far as it can go

    // Null for one without a picture.
    const CLxGphFrame* Frame() const { return file ? dynamic_cast<CLxGphFrame*>(file->Frame(frame)) : nullptr; }
    BulbPicture Colored(const ConstBulbView& picture) const;  // in the colours that take part
};

struct Combination {
    SLxBulbLayout sign;  // of the frames that are made
    CombinedLayer background, foreground;
    int mode = 1;  // as the list has them: BulbDrawMode without the copy
    int outline = 1;

    bool HasPictures() const { return background.Frame() && foreground.Frame(); }
    BulbPicture Laid(const ConstBulbView& under, const ConstBulbView& above) const;  // the pictures of the two frames

    // What comes next, and what the person is told when there is an end to it.
    struct Step {
        bool goesOn = true;
        std::vector<std::string> messages = {};
    };
    Step Advance(bool warns);
};

// The frames that are made from there on: at most `count`, up to the first end, or to a frame without a picture. The
// messages are for a person who has all of them.
struct CombinationRun {
    std::vector<Combination> frames;
    Combination next;  // where it goes on afterwards
    Combination::Step last;
};
CombinationRun PlanRun(const Combination& from, int count, bool warns);

// Their frames: data frames where a layer has one, with its fields, and the times of the background.
FrameBatch::Source CombinedFrames(const std::vector<Combination>& frames);

}  // namespace designer
