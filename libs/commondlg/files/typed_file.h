// The file that a person means by what is typed where a file is chosen: a name in the place on show, or a whole path.
#pragma once

#include <string_view>

#include "libs/commondlg/files/file_place.h"

struct TypedFile {
    FilePlace place;
    bool exists = false;    // the file
    bool hasFolder = true;  // a file that does not exist could be made there
    bool isFolder = false;  // a path that leads to no file
};

bool IsPath(std::string_view typed);

// No dialog finds a file again whose name has none.
bool HasLetterOrDigit(std::string_view name);

// Folders may take their time.
TypedFile LookFor(const FilePlace& typed);
