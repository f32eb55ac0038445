// What the video-link unit between a card and its sign can be set to. Values are sent in calls; commands use the names.
#pragma once

#include <array>
#include <cstdint>

enum tag_LX_RAVEX_VIDEO_FMT : int32_t { LX_RAVEX_AUTO = 0, LX_RAVEX_NTSC = 1, LX_RAVEX_PAL = 2, LX_RAVEX_SECAM = 3 };

enum tag_LX_RAVEX_INPUT : int32_t {
    LX_RAVEX_COMP1 = 0,
    LX_RAVEX_COMP2 = 1,
    LX_RAVEX_COMP3 = 2,
    LX_RAVEX_SVIDEO1 = 3,
    LX_RAVEX_SVIDEO2 = 4,
    LX_RAVEX_COMP4 = 5,
    LX_RAVEX_COMPONENT1 = 6,
    LX_RAVEX_VGA1 = 7,
    LX_RAVEX_SDI1 = 8,
};

// What the sign shows.
enum tag_LX_RAVEX_SOURCE : int32_t {
    LX_RAVEX_ORVID = 0,  // its own content
    LX_RAVEX_VIDEO = 1,
    LX_RAVEX_WINDOWED = 2,
    LX_RAVEX_OVERLAYED = 3,
};

// Name tables, indexed by value; an empty text ends a table.
inline constexpr std::array<const char*, 5> kRavexVideoFormatNames = {"AUTO", "NTSC", "PAL", "SECAM", ""};
inline constexpr std::array<const char*, 10> kRavexInputNames = {"COMP1", "COMP2",      "COMP3", "S-VIDEO1", "S-VIDEO2",
                                                                 "COMP4", "COMPONENT1", "VGA1",  "SDI1",     ""};
inline constexpr std::array<const char*, 5> kRavexSourceNames = {"ORVID", "VIDEO", "WINDOWED", "OVERLAYED", ""};
