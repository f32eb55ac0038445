// How long a sequence plays with the sequences that it includes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/sequence_file.h"

// What one file says of that: times are in milliseconds.
struct SequenceTime {
    std::string path = {};
    uint64_t ownTime = 0;
    std::vector<std::string> includes = {};  // the paths that play in its include frames, in their order
};
SequenceTime TimeOf(CLxSequenceFile& file, std::string_view path);

// Reads the included files. They count as deep as eight files below the first; one that cannot be read plays no time.
uint64_t PlayTime(const SequenceTime& first);
