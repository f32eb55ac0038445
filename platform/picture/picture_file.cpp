#include "platform/picture/picture_file.h"

#include <cstring>

#include "platform/base/bytes.h"
#include "platform/picture/magick.h"
#include "platform/picture/transform.h"

namespace platform {
namespace {

using magick::Complaint;
using magick::Owned;

constexpr double kSeconds = 5;  // that a file may take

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

Owned<ImageInfo> InfoFor(const char* kind) {
    Owned<ImageInfo> info(CloneImageInfo(nullptr));
    std::snprintf(info->magick, sizeof info->magick, "%s", kind);
    std::snprintf(info->filename, sizeof info->filename, "%s:", kind);
    return info;
}

}  // namespace

Owned<Image> magick::Read(std::string_view file, decltype(&BlobToImage) read, double seconds) {
    const char* kind = KindOf(file);
    if (!kind || file.size() > kMaxPictureBytes) return {};
    const Session session(seconds);
    Owned<ImageInfo> info = InfoFor(kind);
    info->subrange = 1;
    if (kind == "PCD"sv) info->subimage = 3;  // of several sizes the usual one, 768 x 512
    Complaint complaint;
    return Owned<Image>(read(info.get(), file.data(), file.size(), complaint));
}

std::optional<PictureSize> ReadPictureSize(std::string_view file) {
    const Owned<Image> image = magick::Read(file, PingBlob, kSeconds);
    if (!image || !image->columns || !image->rows) return {};
    return PictureSize{static_cast<int>(image->columns), static_cast<int>(image->rows)};
}

std::optional<Bitmap> ReadPicture(std::string_view file, int bits) {
    const Owned<Image> image = magick::Read(file, BlobToImage, kSeconds);
    if (!image) return {};
    const magick::Session session;
    Bitmap bitmap = magick::FromImage(image.get(), bits);
    if (bitmap.IsEmpty()) return {};
    return bitmap;
}

std::string WriteBmp(const Bitmap& bitmap) {
    if (bitmap.Bits() == 16) return WriteBmp(ToDepth(bitmap, 24));  // few programs read others
    std::string dib = ToDib(bitmap);
    if (dib.empty()) return {};
    ByteWriter file;
    file.Bytes("BM");
    file.Write(static_cast<uint32_t>(14 + dib.size()));
    file.Write(uint32_t{0});
    file.Write(static_cast<uint32_t>(14 + dib.size() - bitmap.Size()));  // where the pixels begin
    file.Bytes(dib);
    return file.Take();
}

std::string WritePng(const Bitmap& bitmap) {
    magick::Session session;
    Owned<Image> image = magick::ToImage(bitmap);
    if (!image) return {};
    Owned<ImageInfo> info = InfoFor("PNG");
    std::snprintf(image->magick, sizeof image->magick, "PNG");
    Complaint complaint;
    size_t size = 0;
    std::unique_ptr<void, decltype(&MagickFree)> blob(ImageToBlob(info.get(), image.get(), &size, complaint),
                                                      MagickFree);
    return blob ? std::string(static_cast<const char*>(blob.get()), size) : std::string();
}

}  // namespace platform
