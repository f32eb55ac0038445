// A file as a person looks at it before it is converted: a picture, a film, or a sequence of the older generation.
#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "libs/import/import_source.h"
#include "libs/olderfile/lw_converter.h"

namespace converter {

// Films begin at their second picture, as far as they have one.
uint32_t FirstOf(const ImportSource& source);

// The whole picture of an older sequence becomes that of the sign.
LwPlacement PlacementFor(const SignSize& from, const SignSize& to);

// What takes long may run on any thread.
class ShownSource {
public:
    // Null when it cannot be read; then `problem` tells why.
    static std::shared_ptr<ShownSource> Open(std::string_view path, std::string& problem);

    int GetFrameCount() const;
    bool IsPicture() const { return m_source && !m_source->IsFilm(); }

    // One of these. All are empty when a film has no such picture.
    struct Frame {
        std::shared_ptr<const platform::Bitmap> picture;
        std::vector<std::byte> bulbs;  // of an older sequence, for the sign
        std::string text;              // what a frame of it is that shows nothing
    };
    Frame LoadFrame(int number, const SignSize& sign);  // from 1

private:
    std::shared_ptr<ImportSource> m_source;  // null for older sequences
    CLwSeq m_older;
};

}  // namespace converter
