// What people have chosen for the designer as a whole, kept with the user's settings.
#pragma once

#include <cstdint>
#include <functional>

#include "common/frame_records.h"
#include "common/sign_types.h"
#include "platform/picture/font_record.h"

namespace designer {

// As the settings and the list in the preferences number them.
inline constexpr tag_LX_COMPRESS_TYPE kCompressions[] = {LX_COMPRESS_OFF, LX_COMPRESS_LOSSLESS, LX_COMPRESS_LOSSY};

struct EditorSettings {
    static constexpr uint32_t kMostMinutes = 30, kUsualMinutes = 15;  // between two such questions

    tag_LX_GRP_HDR defaultHeader = {};  // of new frames: how they come, stay and go
    platform::FontRecord font{.height = -13, .face = "Arial"};
    tag_LX_COMPRESS_TYPE compression = LX_COMPRESS_LOSSLESS;  // of new files
    bool hasAutoTransitions = false;                          // new frames enter with an effect chosen by chance
    bool skipsFrames = true;                                  // previews that are late do
    bool savesByItself = false;                               // asks whether to save, every so many minutes
    uint32_t saveMinutes = kUsualMinutes;
    int32_t monoColor = 0;  // BulbMonoColor
    int marqueeWidth = 4;   // of the handles of a selection, in pixels
    int outlineWidth = 1;   // in bulbs; holds until the program ends

    EditorSettings();  // as stored

    // What is different then is stored at once, and nothing else: another designer may have changed the rest meanwhile.
    void Change(const std::function<void(EditorSettings&)>& change);
};

}  // namespace designer
