// The version of the suite, which every program shows: 5.10. Its digits are read as hexadecimal ones.
#pragma once

inline constexpr int kVersionMajor = 5;
inline constexpr int kVersionMinor = 0x10;
