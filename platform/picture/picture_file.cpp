#include "platform/picture/picture_file.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <mutex>

#include "platform/base/bytes.h"
#include "platform/picture/magick.h"
#include "platform/picture/own_formats.h"
#include "platform/picture/transform.h"

namespace platform {
namespace {

using magick::Complaint;
using magick::Owned;

// That a file may take, and more for those who ask for many pixels.
constexpr double kSeconds = 5, kPixelsInSecond = 4e6;

// How files of each kind begin; the first that fits decides.
struct Kind {
    const char* name;  // the library's
    size_t offset;
    std::string_view bytes;
};
using namespace std::string_view_literals;
constexpr Kind kKinds[] = {
    {"BMP", 0, "BM"sv},
    {"JPEG", 0, "\xFF\xD8\xFF"sv},
    {"PNG", 0, "\x89PNG\r\n\x1A\n"sv},
    {"GIF", 0, "GIF8"sv},
    {"TIFF", 0, "II*\0"sv},
    {"TIFF", 0, "MM\0*"sv},
    {"WPG", 0, "\xFFWPC"sv},
    {"PCD", 0, "PCD_OPA"sv},
    {"PCD", 2048, "PCD_IPI"sv},
    {"PCX", 0, "\x0A\x02"sv},
    {"PCX", 0, "\x0A\x03"sv},
    {"PCX", 0, "\x0A\x05"sv},
    {"PICT", 522, "\x00\x11\x02\xFF"sv},
    {"PICT", 522, "\x11\x01"sv},
    {"MAC", 65, "PNTG"sv},
    {"MAC", 0, "\0\0\0\x02\0\0\0\0"sv},
};

// The oldest kind has no mark of its own: a colour table or none, a picture type, and depths that go with it.
bool LooksLikeTga(std::string_view file) {
    if (file.size() < 18) return false;
    auto at = [&](size_t i) { return static_cast<uint8_t>(file[i]); };
    int type = at(2) & ~8, bits = at(16);
    bool depth = bits == 8 || bits == 15 || bits == 16 || bits == 24 || bits == 32;
    return at(1) == (type == 1 ? 1 : 0) && type >= 1 && type <= 3 && depth && Load16(&file[12]) && Load16(&file[14]);
}

const char* KindOf(std::string_view file) {
    for (const Kind& kind : kKinds) {
        if (file.size() > kind.offset && file.substr(kind.offset).starts_with(kind.bytes)) return kind.name;
    }
    return LooksLikeTga(file) ? "TGA" : nullptr;
}

// Some programs name a place for transparency in the header, though only pixels of 16 and 32 bits have one. The library
// then takes whatever was in memory for it.
bool IsOpaqueBmp(const char* kind, std::string_view file) {
    constexpr size_t kBits = 28;
    if (kind != "BMP"sv || file.size() < kBits + 2) return false;
    const uint16_t bits = Load16(&file[kBits]);
    return bits != 16 && bits != 32;
}

// The library takes a BMP for damaged that begins with its upper row and has masks for its colours.
constexpr size_t kBmpHeight = 22;
bool IsRefusedBmp(const char* kind, std::string_view file) {
    constexpr size_t kCompression = 30;
    constexpr uint32_t kMasks = 3;
    return kind == "BMP"sv && file.size() >= kCompression + 4 && static_cast<int32_t>(Load32(&file[kBmpHeight])) < 0 &&
           Load32(&file[kCompression]) == kMasks;
}

// A GIF may begin with a part of its picture. The rest is transparent.
Owned<Image> OnCanvas(Owned<Image> part, bool hasPixels) {
    const RectangleInfo& at = part->page;
    const unsigned long columns = std::max(at.width, part->columns + static_cast<unsigned long>(at.x)),
                        rows = std::max(at.height, part->rows + static_cast<unsigned long>(at.y));
    if (columns == part->columns && rows == part->rows) return part;
    Complaint complaint;
    Owned<Image> canvas(CloneImage(part.get(), columns, rows, MagickTrue, complaint));
    if (!canvas || !hasPixels) return canvas;
    SetImage(canvas.get(), TransparentOpacity);
    return CompositeImage(canvas.get(), CopyCompositeOp, part.get(), at.x, at.y) ? std::move(canvas) : nullptr;
}

// Instead of a transparency for each pixel, a PNG may name a colour that is transparent. With 8 bits for each of red,
// green and blue, the library overlooks it.
void ClearTransparentColor(std::string_view png, Image* image) {
    constexpr size_t kDepthAndKind = 24, kFirstChunk = 8, kAroundData = 12;
    if (!png.substr(kDepthAndKind).starts_with("\x08\x02"sv)) return;
    for (size_t at = kFirstChunk; at + kAroundData + 6 <= png.size();) {
        const std::string_view name = png.substr(at + 4, 4);
        if (name == "IDAT") return;
        if (name == "tRNS") {
            const auto level = [&](size_t i) { return static_cast<Quantum>(uint8_t(png[at + i]) * (MaxRGB / 255)); };
            PixelPacket color{};
            color.red = level(9);
            color.green = level(11);
            color.blue = level(13);
            return void(TransparentImage(image, color, TransparentOpacity));
        }
        at += kAroundData + __builtin_bswap32(Load32(&png[at]));
    }
}

// The pixels that may be read at once, by all threads together. While it lives, an object has its share of them.
class Room {
public:
    explicit Room(int64_t pixels) : m_pixels(pixels) {
        std::unique_lock lock(s_mutex);
        s_given.wait(lock, [&] { return pixels <= s_left; });
        s_left -= pixels;
    }
    ~Room() {
        const std::lock_guard lock(s_mutex);
        s_left += m_pixels;
        s_given.notify_all();
    }
    Room(const Room&) = delete;
    Room& operator=(const Room&) = delete;

private:
    static inline std::mutex s_mutex;
    static inline std::condition_variable s_given;
    static inline int64_t s_left = 2 * kMaxPicturePixels;

    const int64_t m_pixels;
};

std::optional<Bitmap> ReadOwn(std::string_view file) {
    return IsPhotoshop(file) ? ReadPhotoshop(file) : ReadPreview(file);
}
bool IsOwn(std::string_view file) {
    return IsPhotoshop(file) || IsPostScript(file);
}

// Some programs leave out the first part of the file.
bool IsBareDib(std::string_view file) {
    return file.size() > 16 && Load32(file.data()) == 40 && Load16(&file[12]) == 1;
}

// The library takes these for damaged.
bool IsGiantPng(std::string_view file) {
    constexpr size_t kWidth = 16, kHeight = 20;
    const auto side = [&](size_t at) { return __builtin_bswap32(Load32(&file[at])); };
    return file.size() >= kHeight + 4 && std::max(side(kWidth), side(kHeight)) > uint32_t{kMaxPictureSide};
}

}  // namespace

Owned<Image> magick::Read(std::string_view file, decltype(&BlobToImage) read, double seconds, PictureProblem* problem) {
    const char* kind = KindOf(file);
    if (!kind || file.size() > kMaxPictureBytes) return {};
    std::string changed;
    // Some cameras leave out the mark at the end, and a copy may have its size before its bytes. With the mark behind
    // the last byte, which may be a 0, the library complains where pixels are missing, and only there.
    if (kind == "JPEG"sv && read == &BlobToImage)
        file = changed = std::string(file.substr(0, file.find_last_not_of('\0') + 2)) + "\xFF\xD9";
    const bool isUpsideDown = IsRefusedBmp(kind, file);
    if (isUpsideDown) {
        changed = file;
        Store32(&changed[kBmpHeight], -Load32(&file[kBmpHeight]));
        file = changed;
    }
    const Session session(seconds);
    Owned<ImageInfo> info = InfoFor(kind);
    info->subrange = 1;
    if (kind == "PCD"sv) info->subimage = 3;  // of several sizes the usual one, 768 x 512
    Complaint complaint;
    Owned<Image> image(read(info.get(), file.data(), file.size(), complaint));
    if (image && IsOpaqueBmp(kind, file)) image->matte = MagickFalse;
    if (image && isUpsideDown && read == &BlobToImage) image.reset(FlipImage(image.get(), complaint));
    if (image && kind == "PNG"sv && read == &BlobToImage) ClearTransparentColor(file, image.get());
    if (image && kind == "GIF"sv) image = OnCanvas(std::move(image), read == &BlobToImage);
    const bool isCutOff = image && complaint.Says("premature end");
    const bool isTooLarge = complaint.Kind() == ResourceLimitError || (kind == "PNG"sv && IsGiantPng(file));
    if (problem && isTooLarge) *problem = PictureProblem::TooLarge;
    if (problem && isCutOff) *problem = PictureProblem::CutOff;
    return isCutOff ? nullptr : std::move(image);
}

std::optional<PictureSize> ReadPictureSize(std::string_view file, PictureProblem* problem) {
    if (problem) *problem = PictureProblem::Damaged;
    if (IsOwn(file) || IsBareDib(file)) {
        const std::optional<Bitmap> picture = ReadPicture(file);
        return picture ? std::optional(PictureSize{picture->Width(), picture->Height()}) : std::nullopt;
    }
    const Owned<Image> image = magick::Read(file, PingBlob, kSeconds, problem);
    if (!image || !image->columns || !image->rows) return {};
    const PictureSize size{static_cast<int>(image->columns), static_cast<int>(image->rows)};
    return magick::LiesOnItsSide(magick::OrientationOf(image.get())) ? PictureSize{size.height, size.width} : size;
}

std::optional<Bitmap> ReadPicture(std::string_view file, int bits, PictureProblem* problem) {
    if (problem) *problem = PictureProblem::Damaged;
    if (IsOwn(file) || IsBareDib(file)) {
        std::optional<Bitmap> picture = IsOwn(file) ? ReadOwn(file) : FromDib(file);
        if (picture) picture = bits == 8 ? ToGrey(*picture) : ToDepth(*picture, bits);
        return picture;
    }
    const std::optional<PictureSize> size = ReadPictureSize(file, problem);
    const int64_t pixels = size ? int64_t{size->width} * size->height : 0;
    if (problem && pixels > kMaxPicturePixels) *problem = PictureProblem::TooLarge;
    if (pixels == 0 || pixels > kMaxPicturePixels) return {};
    const Room room(pixels);
    const Owned<Image> image = magick::Read(file, BlobToImage, kSeconds + double(pixels) / kPixelsInSecond, problem);
    if (!image) return {};
    const magick::Session session;
    Bitmap bitmap = magick::FromImage(image.get(), bits);
    if (bitmap.IsEmpty()) return {};
    return bitmap;
}

}  // namespace platform
