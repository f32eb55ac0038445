// Finds a file again that others rename or move while somebody works on it.
#pragma once

#include <string>

#include "platform/base/descriptor.h"

class FileTrack {
public:
    explicit FileTrack(std::string path);

    // Where it is now; the former place when it was deleted, or another has taken its place there.
    std::string Path() const;

private:
    std::string m_path;
    platform::OwnedFd m_file;  // holds up nobody
};
