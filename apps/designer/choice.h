// What people choose on the bars while something is being drawn: that takes on what is new, and nothing else.
#pragma once

namespace designer {

enum class Choice {
    Foreground,  // the colour
    Background,
    Option,   // of the tool
    Outline,  // how wide it is
    Palette,  // which colours there are: only what begins now goes by them
};

}  // namespace designer
