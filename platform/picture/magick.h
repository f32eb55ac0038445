// The way to the picture library and back. It reads and writes memory alone: no files, no helper programs.
#pragma once

#include <memory>
#include <string_view>

#include <magick/api.h>

#include "platform/picture/picture_file.h"

namespace platform::magick {

struct Free {
    void operator()(Image* image) const { DestroyImageList(image); }
    void operator()(ImageInfo* info) const { DestroyImageInfo(info); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

// What a call of the library complains about.
class Complaint {
public:
    Complaint() { GetExceptionInfo(&m_info); }
    ~Complaint() { DestroyExceptionInfo(&m_info); }
    Complaint(const Complaint&) = delete;
    Complaint& operator=(const Complaint&) = delete;

    operator ExceptionInfo*() { return &m_info; }

    ExceptionType Kind() const { return m_info.severity; }
    bool Says(std::string_view words) const {
        return m_info.reason && std::string_view(m_info.reason).find(words) != std::string_view::npos;
    }

private:
    ExceptionInfo m_info;
};

// Sets the library up. Calls of this thread that follow end early when they have taken more than the seconds given, of
// its own work, so that a busy machine refuses nothing. Only reading may be ended: what is written is our own, and the
// library's writers don't clean up.
class Session {
public:
    explicit Session(double seconds = 1e9);
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;
};

Owned<ImageInfo> InfoFor(const char* kind);  // of file: "JPEG"

// The first picture of a file, whose content decides the format. `read` is the library's function for the pixels,
// BlobToImage, or for the size alone, PingBlob. Null when the file is damaged, too large, no picture, or takes longer.
Owned<Image> Read(std::string_view file, decltype(&BlobToImage) read, double seconds,
                  PictureProblem* problem = nullptr);

// Cameras store what they see as it lies on their chip, and how they were held.
OrientationType OrientationOf(Image* image);
inline bool LiesOnItsSide(OrientationType orientation) {
    return orientation >= LeftTopOrientation;
}

// Null or empty when there is no memory.
Owned<Image> ToImage(const Bitmap& bitmap);
Bitmap FromImage(Image* image, int bits);  // upright; 24 colours, 8 greys; transparent parts are black

}  // namespace platform::magick
