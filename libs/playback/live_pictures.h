// Pictures in files that somebody replaces while they are shown. Threads beside look at the files, one for each folder,
// since a share may take long or not answer at all.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "libs/playback/field_picture.h"
#include "platform/files/slow_folders.h"

class LivePictures {
public:
    explicit LivePictures(const SignSize& sign) : m_sign(sign) {}

    // The picture as it is known; null where nothing is known yet. Has the file looked at again, and waits for that as
    // many milliseconds, but not where an earlier look has still to end. A file that somebody writes leaves the picture
    // as it was until it is whole.
    std::shared_ptr<const FieldPicture> Look(const std::string& path, platform::Point at,
                                             const std::optional<FieldPictureSize>& size, int patience);

private:
    struct File;

    void LookAside(const std::shared_ptr<File>& file, int patience);

    const SignSize m_sign;
    std::map<std::string, std::shared_ptr<File>> m_files;   // by path and place
    std::map<std::string, platform::FileWorker> m_workers;  // by folder
};
