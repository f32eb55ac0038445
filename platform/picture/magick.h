// The way to the picture library and back. It reads and writes memory alone: no files, no helper programs.
#pragma once

#include <memory>

#include <magick/api.h>

#include "platform/picture/bitmap.h"

namespace platform::magick {

struct Free {
    void operator()(Image* image) const { DestroyImageList(image); }
    void operator()(ImageInfo* info) const { DestroyImageInfo(info); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

// What a call of the library complains about; nobody reads it.
class Complaint {
public:
    Complaint() { GetExceptionInfo(&m_info); }
    ~Complaint() { DestroyExceptionInfo(&m_info); }
    Complaint(const Complaint&) = delete;
    Complaint& operator=(const Complaint&) = delete;

    operator ExceptionInfo*() { return &m_info; }

private:
    ExceptionInfo m_info;
};

// Sets the library up once for the process. While the object lives, calls of its thread end early when they have taken
// more than the seconds that a picture may take.
class Session {
public:
    Session();
    ~Session();
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;
};

// Null or empty when there is no memory.
Owned<Image> ToImage(const Bitmap& bitmap);
Bitmap FromImage(Image* image, int bits);  // 24 colours, 8 greys; transparent parts are black

}  // namespace platform::magick
