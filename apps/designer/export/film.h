// A sequence as a film: the pictures of its preview, at the moments when they come there.
#pragma once

#include <functional>
#include <string_view>

#include "libs/datafile/sequence_file.h"
#include "libs/servicedata/service_data.h"
#include "platform/picture/video_writer.h"

namespace designer {

struct FilmKind {
    static constexpr int kEachPicture = 0;  // once, 30 of them a second, however long they stay on the sign
    static constexpr int kTelevision = 29;  // 29.97, and as many rows as television has

    int rate = 120;  // pictures a second
    platform::VideoPacking packing = platform::VideoPacking::None;
};

// Plays the sequence once, into an empty file. Its clocks tell the time of the film, from that of the live data on.
// `goesOn` hears again and again which frame is on; the film ends where it gives false, and is whole all the same.
platform::Error WriteFilm(CLxSequenceFile& sequence, std::string_view path, StillServiceData& live,
                          const FilmKind& kind, int descriptor, const std::function<bool(int frame)>& goesOn);

}  // namespace designer
