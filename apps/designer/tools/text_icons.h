// The pictures on the buttons of all bars for text.
#pragma once

namespace designer {

// Pieces of SVG made of lines, where each M lifts the pen for the next line. The double stroke
// sets the bold letter apart.
inline constexpr char kBoldIcon[] =
    "<path d='M4.5 2.5h4a2.7 2.7 0 0 1 0 5.4h-4zM4.5 7.9h5a2.8 2.8 0 0 1 0 5.6h-5z' stroke-width='2'/>";
inline constexpr char kItalicIcon[] = "<path d='M7 2.5h5M4 13.5h5M9.5 2.5l-3 11'/>";
inline constexpr char kUnderlineIcon[] = "<path d='M4.5 2v5.5a3.5 3.5 0 0 0 7 0v-5.5M3.5 14.5h9'/>";
inline constexpr char kStrikeOutIcon[] = "<path d='M11 4.5c-1-3-6-2.5-6 .5s6 2 6 5.5-5.5 3.5-6.5 0M2.5 8h11'/>";
// This one and the two below differ just in where the short lines begin: at 2.5, 4.5 and 6.5.
inline constexpr char kLeftIcon[] = "<path d='M2.5 3.5h11M2.5 6.5h7M2.5 9.5h11M2.5 12.5h7'/>";
inline constexpr char kCenterIcon[] = "<path d='M2.5 3.5h11M4.5 6.5h7M2.5 9.5h11M4.5 12.5h7'/>";
inline constexpr char kRightIcon[] = "<path d='M2.5 3.5h11M6.5 6.5h7M2.5 9.5h11M6.5 12.5h7'/>";

}  // namespace designer
