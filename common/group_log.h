// What the group service tells about its work: lines of text in memory that it shares with the group monitor, as
//
//     0 <tab> text                                       the control channel
//     1 <tab> group <tab> text                           a group
//     2 <tab> command <tab> number <tab> status <tab> status text <tab> computer <tab> address
//                                                        an answer to a command of the control channel
//     3 <tab> group <tab> command <tab> transfer <tab> status <tab> status text <tab> computer <tab> sign <tab> address
//                                                        an answer to a command of a group
//
// A reader takes no lock. Behind the last line there are zeros; a cleared log reads as an empty text.
#pragma once

#include <cstddef>
#include <string_view>

inline constexpr std::string_view kGroupLogName = "LxGrpMMF";
inline constexpr size_t kGroupLogSize = 0x100000;
