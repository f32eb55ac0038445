// How long sequences play, with those that they include.
#pragma once

#include <cstdint>
#include <string>

class CLxSequenceFile;

// Milliseconds of one pass, whatever sign it is for. What cannot be opened takes no time.
uint32_t RunTimeOf(const std::string& path);
uint32_t RunTimeOf(CLxSequenceFile& file, const std::string& path);  // as the caller has it open, saved or not
