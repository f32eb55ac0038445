// The sequence that frames are fetched from.
#pragma once

#include <QWidget>
#include <memory>
#include <string>

#include "libs/datafile/sequence_file.h"
#include "platform/window/prompts.h"

namespace designer {

struct FetchSource {
    std::string path;
    std::unique_ptr<CLxSequenceFile> file;  // null when it cannot be used, of which the person has been told
    bool isOlder = false;                   // it was made of one of the older generation
};

// Others can go on editing the file, and saving it. What is fetched is as it was saved now.
FetchSource OpenFetchSource(const std::string& path, QWidget* parent);

// Another file like that one, or nothing after Cancel.
std::string AskForFetchSource(const std::string& former, QWidget* parent);

// A sequence of the older generation to read, or to write. It begins where the last one was.
std::string AskForOlderSequence(platform::FileQuestion::Kind kind, QWidget* parent);

// Whether frames of that kind can be fetched from there.
bool CanFetch(const FetchSource& source, const CLxFrame* frame);

}  // namespace designer
