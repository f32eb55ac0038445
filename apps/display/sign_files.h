// The files in a sign's library, as the console lists them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/files/file_rows.h"

namespace display {

enum class FileType { Sequence, Schedule, Video };

std::string_view ExtensionOf(FileType type);  // "SQX"

struct SignFile : FileRow {
    uint32_t frames = 0;
    uint64_t milliseconds = 0;    // of one play
    bool includesOthers = false;  // whose time is not counted

    std::string SecondsText() const;    // "   12.50+"
    std::string KilobytesText() const;  // "  1,500KB"
};

// By name. Without details there are no frames and times, and no file is opened. One that cannot be read has none.
// Those that are as they were when `known` was read are not opened again: whoever saves a file finds it free.
std::vector<SignFile> ReadSignFiles(std::string_view folder, FileType type, bool withDetails,
                                    const std::vector<SignFile>& known = {});

SignFile ReadSignFile(const std::string& path);  // with details, as its extension has it

}  // namespace display
