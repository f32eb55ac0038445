// What follows when a person presses OK in the dialog that chooses files.
#pragma once

#include "common/file_choice.h"

enum class FileAnswer {
    Choose,
    Refuse,  // nothing was chosen yet
    Edit,    // the file opens in its own program, and the dialog stays
    AskToReplace,
    AskToCreate,
};

enum class FileChosen { Nothing, Folder, NewFile, ExistingFile };

constexpr FileAnswer AnswerTo(tag_LX_FILE_MODE mode, FileChosen chosen) {
    const bool saves = mode == LX_FILE_SAVE || mode == LX_FILE_SAVE_AS;
    switch (chosen) {
        case FileChosen::Nothing:
            return mode == LX_FILE_MANAGER ? FileAnswer::Choose : FileAnswer::Refuse;
        case FileChosen::Folder:
            return FileAnswer::Choose;
        case FileChosen::NewFile:
            return saves || mode == LX_FILE_MANAGER ? FileAnswer::Choose : FileAnswer::AskToCreate;
        case FileChosen::ExistingFile:
            break;
    }
    return saves ? FileAnswer::AskToReplace : mode == LX_FILE_MANAGER ? FileAnswer::Edit : FileAnswer::Choose;
}
