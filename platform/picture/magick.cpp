/*
 * Turns bitmaps into images of GraphicsMagick and back, and keeps the library within bounds. A
 * Session comes first: it sets the library up once for the process and gives the thread a
 * deadline, which the library's progress reports check through GoOn. On the way back the picture
 * is turned upright, laid on black where it is transparent, and mixed by its colour profile.
 */
#include "platform/picture/magick.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <utility>

#include "platform/picture/color_profile.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/transform.h"

namespace platform::magick {
namespace {

// In the time of ThreadSeconds. A thread that has had no Session is at 0, so GoOn stops its work
// at the first report.
thread_local double t_deadline = 0;

// Processor time of this thread: waiting for others doesn't count.
double ThreadSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// The library calls this while it works, and gives up when it gets MagickFail.
MagickPassFail GoOn(const char*, magick_int64_t, magick_uint64_t, ExceptionInfo* exception) {
    if (ThreadSeconds() < t_deadline) return MagickPass;
    // Its twin without a place leaves the exception unusable, which ends the process.
    ThrowLoggedException(exception, MonitorError, nullptr, nullptr, __FILE__, __func__, __LINE__);
    return MagickFail;
}

// The library asks here before it opens files or starts programs.
MagickPassFail Refuse(ConfirmAccessMode, const char*, ExceptionInfo*) {
    return MagickFail;
}

void Ignore(ExceptionType, const char*, const char*) {}

bool SetUp() {
    Complaint complaint;
    InitializeMagickEx(nullptr, MAGICK_OPT_NO_SIGNAL_HANDER, complaint);
    MagickSetConfirmAccessHandler(Refuse);
    SetMonitorHandler(GoOn);
    SetWarningHandler(Ignore);
    SetErrorHandler(Ignore);
    SetMagickResourceLimit(WidthResource, kMaxPictureSide);
    SetMagickResourceLimit(HeightResource, kMaxPictureSide);
    SetMagickResourceLimit(PixelsResource, kMaxPicturePixels);
    // With no disk and no mapped files to move to, pixels must fit in memory or the call fails.
    SetMagickResourceLimit(DiskResource, 0);
    SetMagickResourceLimit(MapResource, 0);
    return true;
}

}  // namespace

Session::Session(double seconds) {
    static bool once = SetUp();
    // Helper threads would know no deadline, and every thread may have its own.
    thread_local bool alone = SetMagickResourceLimit(ThreadsResource, 1);
    (void)once, (void)alone;
    // The deadline outlasts the Session object: it holds until the next Session of this thread
    // replaces it.
    t_deadline = ThreadSeconds() + seconds;
}

Owned<ImageInfo> InfoFor(const char* kind) {
    Owned<ImageInfo> info(CloneImageInfo(nullptr));
    std::snprintf(info->magick, sizeof info->magick, "%s", kind);
    // The library reads what stands before the colon as the format, so "JPEG:" chooses one without
    // naming a file.
    std::snprintf(info->filename, sizeof info->filename, "%s:", kind);
    return info;
}

Owned<Image> ToImage(const Bitmap& bitmap) {
    Bitmap colors = ToDepth(bitmap, 24);
    ConstPixels pixels = colors;
    // The library expects rows without gaps, while those of a bitmap lie a stride apart.
    std::vector<uint8_t> packed(static_cast<size_t>(pixels.width) * static_cast<size_t>(pixels.height) * 3);
    for (int y = 0; y < pixels.height; ++y) {
        std::copy_n(pixels.Row(y), pixels.width * 3, packed.begin() + static_cast<ptrdiff_t>(y) * pixels.width * 3);
    }
    Complaint complaint;
    return Owned<Image>(ConstituteImage(static_cast<unsigned long>(pixels.width),
                                        static_cast<unsigned long>(pixels.height), "BGR", CharPixel, packed.data(),
                                        complaint));
}

namespace {

// Row by row; false when there is no memory.
bool TakeRow(Image* image, int y, const char* channels, uint8_t* to) {
    // The buffer must hold one byte for each column and each letter in channels.
    Complaint complaint;
    return DispatchImage(image, 0, y, image->columns, 1, channels, CharPixel, to, complaint);
}

// Where the pixels of a stored picture belong.
class Upright {
public:
    // Finds where the first stored pixel goes and the steps from there. With RightTopOrientation a
    // stored picture of 4 by 3 fills a bitmap of 3 by 4: the first pixel goes to the top right,
    // the next one below it, and the next row starts one pixel further left.
    Upright(const Pixels& to, OrientationType orientation) : m_pixelBytes(to.bits / 8) {
        const bool fromRight = orientation == TopRightOrientation || orientation == BottomRightOrientation ||
                               orientation == RightTopOrientation || orientation == RightBottomOrientation;
        const bool fromBottom = orientation == BottomRightOrientation || orientation == BottomLeftOrientation ||
                                orientation == RightBottomOrientation || orientation == LeftBottomOrientation;
        m_first = to.Row(fromBottom ? to.height - 1 : 0) + (fromRight ? to.width - 1 : 0) * m_pixelBytes;
        m_column = fromRight ? -m_pixelBytes : m_pixelBytes;
        m_row = fromBottom ? -to.stride : to.stride;
        if (LiesOnItsSide(orientation)) std::swap(m_column, m_row);
    }

    void Put(const std::vector<uint8_t>& row, int y) const {
        uint8_t* to = m_first + y * m_row;
        // Pixels that lie side by side in reading order can go in one piece; mirrored or turned
        // rows go pixel by pixel.
        if (m_column == m_pixelBytes) return void(std::ranges::copy(row, to));
        for (auto from = row.begin(); from != row.end(); from += m_pixelBytes, to += m_column)
            std::copy_n(from, m_pixelBytes, to);
    }

private:
    const ptrdiff_t m_pixelBytes;
    uint8_t* m_first;
    ptrdiff_t m_column;  // from the place of a pixel to that of the next one
    ptrdiff_t m_row;
};

// Many programs write the bytes for transparency and leave them empty: then a picture has none.
bool IsTransparent(Image* image) {
    std::vector<uint8_t> row(image->columns);
    for (int y = 0; image->matte && y < static_cast<int>(image->rows) && TakeRow(image, y, "A", row.data()); ++y)
        if (std::ranges::any_of(row, [](uint8_t alpha) { return alpha != 0; })) return true;
    return false;
}

}  // namespace

OrientationType OrientationOf(Image* image) {
    if (image->orientation != UndefinedOrientation) return image->orientation;
    // The size alone is read without it.
    const ImageAttribute* stored = GetImageAttribute(image, "EXIF:Orientation");
    // Text that is no number gives 0, which like all else outside 1 to 8 counts as upright.
    const int number = stored && stored->value ? std::atoi(stored->value) : 0;
    return number >= TopLeftOrientation && number <= LeftBottomOrientation ? static_cast<OrientationType>(number)
                                                                           : TopLeftOrientation;
}

Bitmap FromImage(Image* image, int bits) {
    const int columns = static_cast<int>(image->columns), rows = static_cast<int>(image->rows);
    const OrientationType orientation = OrientationOf(image);
    const bool isOnSide = LiesOnItsSide(orientation);
    Bitmap bitmap(isOnSide ? rows : columns, isOnSide ? columns : rows, bits);
    if (bitmap.IsEmpty() || (bits != 8 && bits != 24)) return {};
    if (IsLABColorspace(image->colorspace)) return {};  // which the library takes for red, green and blue
    // This changes the caller's image itself.
    if (image->colorspace != RGBColorspace) TransformColorspace(image, RGBColorspace);

    const Pixels pixels = bitmap;
    const size_t channels = bits / 8;
    const Upright upright(pixels, orientation);
    // An empty alpha marks an opaque picture, and turns off the mixing below as well.
    std::vector<uint8_t> row(image->columns * channels), alpha(IsTransparent(image) ? image->columns : 0);
    for (int y = 0; y < rows; ++y) {
        if (!TakeRow(image, y, bits == 8 ? "I" : "BGR", row.data())) return {};
        if (!alpha.empty() && !TakeRow(image, y, "A", alpha.data())) return {};
        // Adding 127 rounds to the nearest: level 100 at alpha 129 gives 13027 / 255 = 51, where
        // 12900 / 255 would be cut to 50. The levels of one pixel share one alpha.
        for (size_t i = 0; i < alpha.size() * channels; ++i)
            row[i] = static_cast<uint8_t>((row[i] * alpha[i / channels] + 127) / 255);
        upright.Put(row, y);
    }
    size_t profileSize = 0;
    const unsigned char* profile = GetImageProfile(image, "ICM", &profileSize);
    if (profile && bits == 24) MixByProfile(pixels, {profile, profileSize});
    return bitmap;
}

}  // namespace platform::magick
