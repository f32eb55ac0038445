// The kinds of data files, as a person is offered them.
#pragma once

#include <string_view>
#include <vector>

#include "common/file_choice.h"

struct FileKind {
    std::string_view extension;     // "SQX"
    std::string_view title;         // of them all: "Sequences"
    std::string_view type;          // of one: "Orvid Seq"
    bool isInServer = false;        // lies directly in the server's folder, not in a library
    std::string_view program = {};  // that edits them

    friend bool operator==(const FileKind& a, const FileKind& b) { return a.extension == b.extension; }
};

// In the order in which a dialog of that type offers them.
std::vector<FileKind> KindsOf(tag_LX_FILE_TYPE type);

const FileKind* FindKind(std::string_view extension);  // null for what is no data file
