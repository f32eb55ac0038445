// How long sequences play, with those that they include.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

class CLxSequenceFile;

// Milliseconds of one pass, whatever sign it is for. What cannot be opened takes no time.
uint32_t RunTimeOf(const std::string& path);

// Of a file that the caller has open, saved or not. Only what this gives reads the included ones, which may take long,
// and any thread may call it.
std::function<uint32_t()> RunTimeLater(CLxSequenceFile& file, const std::string& path);
