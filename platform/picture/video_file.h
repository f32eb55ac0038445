// Video files of the AVI format, picture by picture.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/picture/bitmap.h"

namespace platform {

// The first video stream: rate / scale pictures a second, numbered from `start` to start + length - 1.
struct VideoInfo {
    uint32_t start = 0;
    uint32_t length = 0;
    uint32_t scale = 1;
    uint32_t rate = 1;
    int width = 0;
    int height = 0;
    bool isCutOff = false;  // the file ends before its recording was finished: these are the pictures that it has
};

// A picture of a video as it was decoded, which takes less room than its bitmap.
class VideoPicture {
public:
    ~VideoPicture();

    Bitmap ToBitmap() const;  // with 24 bits, on any thread; empty when there is no memory

private:
    friend class VideoFile;
    struct Decoded;
    explicit VideoPicture(std::unique_ptr<Decoded> decoded);

    std::unique_ptr<Decoded> m_decoded;
};

class VideoFile {
public:
    // From an open file, which is read at places of its own and may be closed afterwards, or from bytes in memory. Null
    // when there is no video stream that can be shown.
    static std::unique_ptr<VideoFile> Open(int descriptor);
    static std::unique_ptr<VideoFile> Open(std::string bytes);
    ~VideoFile();

    const VideoInfo& Info() const;

    // The picture of that number with 24 bits, good until the next call. Quick for the same and the next one. Where one
    // is missing or damaged, the one before goes on. Null outside the stream, and when there is none before.
    const Bitmap* Picture(uint32_t number);

    // The same for those who leave the rest of the work to other threads.
    std::shared_ptr<const VideoPicture> Decode(uint32_t number);

    // Its disk was taken out, or somebody has cut it off: what comes now only repeats the last picture.
    bool HasVanished() const;

private:
    class Reader;
    explicit VideoFile(std::unique_ptr<Reader> reader);
    static std::unique_ptr<VideoFile> Open(std::unique_ptr<Reader> reader);

    std::unique_ptr<Reader> m_reader;
};

}  // namespace platform
