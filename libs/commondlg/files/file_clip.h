// What a person has cut or copied in the dialog that chooses files, and how it gets to another place. The system's
// clipboard has no part in it.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/shell_files.h"

struct FileClip {
    FilePlace from = {};  // the folder of the files; without files the library or the sign folder that was copied
    std::vector<std::string> files = {};  // names with their extensions
    bool isCut = false;

    bool IsEmpty() const { return from.server.empty(); }

    // Files and libraries stay with signs of their type.
    bool FitsInto(const FilePlace& selected) const;
};

// Copies or moves into the selected place, with all its questions and messages. Missing folders are made when the
// person agrees. Sources go when everything of theirs has arrived. True when all is done.
bool Paste(const FileClip& clip, const FilePlace& selected, platform::Progress* progress = nullptr);
