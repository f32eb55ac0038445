// The counters of the sign service as a system's performance tools take them: one object with an instance for each
// sign. All numbers are u32, little-endian, unless they say otherwise.
//
//     object, 64 bytes      length of all, 544, 64, name, 0, help, 0, detail level, number of counters, default
//     counter,
//                           number of instances, code page, i64 time, i64 frequency
//     12 counters, 40 each  40, name, 0, help, 0, scale, detail level, type, 4, offset in the block of an instance
//     for each instance     length up to its counters, 0, 0, -1, 24, bytes of the name; the name in UTF-16 with its
//                           closing zero, padded to 4 bytes; 52 and the values of its 12 counters
//
// Without a sign, 140 zeros stand in place of the instances. Names and helps are numbers of texts, counted from the
// "First Counter" and "First Help" of the settings: the object has the first one, its counters every second one after
// it.
#pragma once

#include <cstdint>

extern "C" {

// 0, or an error of the system. Each success needs a close. The device names are not used.
uint32_t OpenLxSSPerformanceData(const char16_t* deviceNames);

// Writes the object to *data and moves that behind it. 234 when *byteCount is too small. Nothing is written for the
// value "Foreign", or while the library is closed.
uint32_t CollectLxSSPerformanceData(const char16_t* valueName, void** data, uint32_t* byteCount, uint32_t* objectCount);

uint32_t CloseLxSSPerformanceData();
}
