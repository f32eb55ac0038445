// What capture files say, as people read it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/capture_file.h"

namespace captureeditor {

std::string CharacterText(int code);  // "STX", "A"

// Of the bytes that fit a rule: a range only when both its ends are set, and single ones but 0.
std::string RangeText(const CLxFileCRtdSync& rule);
std::string BytesText(const CLxFileCRtdSync& rule);

std::string CommandName(const CLxFileCRtdCmd& command);  // empty for an unknown one
std::string CommandText(const CLxFileCRtdCmd& command);

std::vector<std::string> PrintedLines(const CLxFileCRtd& file);

}  // namespace captureeditor
