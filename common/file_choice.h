// What a file-selection dialog is asked for.
#pragma once

#include <cstdint>

enum tag_LX_FILE_MODE : int32_t {
    LX_FILE_OPEN = 0,
    LX_FILE_SAVE_AS = 1,
    LX_FILE_SAVE = 2,
    LX_FILE_MANAGER = 3,
    LX_FILE_FOLDER = 4,
};

enum tag_LX_FILE_TYPE : int32_t {
    LX_FILE_SEQUENCE = 0,      // SQX
    LX_FILE_SCHEDULE = 1,      // SDX
    LX_FILE_SCRIPT = 2,        // SCX
    LX_FILE_OLD_SEQUENCE = 3,  // SEQ
    LX_FILE_DOWNLOAD = 4,      // DLX
    LX_FILE_PALETTE = 5,       // SPX
    LX_FILE_SEQUENCE_OR_PALETTE = 6,
    LX_FILE_ANY = 7,
    LX_FILE_NONE = 8,
    LX_FILE_SEQUENCE_OR_VIDEO = 9,
};
