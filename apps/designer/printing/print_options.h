// What people choose for printing a sequence.
#pragma once

#include "platform/window/pages.h"

namespace designer {

struct PrintOptions {
    bool hasDescription = true;  // of the sequence, on the first page
    bool hasKeywords = true;
    bool hasTransitions = true;  // how each frame comes, stays and goes
    bool isInverted = false;     // dark bulbs are white
    bool hasGrid = false;
    bool hasIncludeText = true;  // include frames are printed, as lists
    bool hasDataText = true;     // data frames with all that is known of their fields
    bool skips = false;          // prints only every so many frames
    int every = 2;
    int perPage = 1;  // frames
};

struct PrintRange {
    enum Kind { All, Thumbnail, OneFrame, FromTo } kind = All;
    int frame = 1;
    int first = 1, last = 1;
};

// For the dialogs of the platform: the options, and below them the range if there is one.
class PrintOptionsPage : public platform::Page {
public:
    explicit PrintOptionsPage(PrintOptions& options);
    PrintOptionsPage(PrintOptions& options, PrintRange& range, int frameCount);
};

}  // namespace designer
