// Writes a video file of the AVI format, picture by picture.
//
//     const auto film = VideoWriter::Begin(file.Descriptor(), {.width = 80, .height = 16, .rate = 30});
//     film->Write(film->Pack(first), 0);
//     film->Write(film->Pack(second), 45);  // the first one stands until then
//     film->End(90);
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/base/error.h"
#include "platform/picture/bitmap.h"

namespace platform {

enum class VideoPacking {
    None,  // every player has it, and it takes a lot of room
    Png,   // without loss
    Jpeg,
};

struct VideoOutput {
    int width = 0;
    int height = 0;
    uint32_t rate = 30;  // rate / scale pictures a second
    uint32_t scale = 1;
    VideoPacking packing = VideoPacking::None;
};

class VideoWriter {
public:
    // Into an empty file, which has to stay open until the end. Null for a size that videos cannot have.
    static std::unique_ptr<VideoWriter> Begin(int descriptor, const VideoOutput& output);
    ~VideoWriter();

    // A picture of 24 bits and of the video's size, as the file holds it; empty for others, and without memory. From
    // any thread: this is what takes long.
    std::string Pack(const Bitmap& picture) const;

    // It is seen from that number on. The first has 0, each other one a higher number than the one before. Where it
    // stands it takes next to no room.
    Error Write(std::string packed, int64_t number);

    // How many there are to be seen. The file can be played only after this.
    Error End(int64_t length);

private:
    class Output;
    explicit VideoWriter(std::unique_ptr<Output> output);

    std::unique_ptr<Output> m_output;
};

}  // namespace platform
