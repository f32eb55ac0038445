// Frames as picture files, one for each, as a preview shows them while they stay.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/sequence_file.h"
#include "libs/servicedata/service_data.h"
#include "platform/picture/picture_file.h"

namespace designer {

// Kinds of files, as lists show them.
struct ImageType {
    static constexpr platform::PictureFormat kNone{-1};  // nobody but its maker writes it

    const char* name;
    const char* extension;
    platform::PictureFormat format;
    std::vector<int> bits;  // that it can have

    bool IsCompressed() const { return format == platform::PictureFormat::Jpeg || format == kNone; }
    bool HasAlpha() const { return format == platform::PictureFormat::Targa; }
    bool IsGrey(int depth) const { return depth == 8 && (IsCompressed() || bits.size() == 1); }
};
const std::vector<ImageType>& ImageTypes();

// How much can be seen of what lies behind the picture: by the colours, from 0 for all of it to 255 for nothing.
struct ImageAlpha {
    enum Mode { Opaque, BlackTransparent, GrayScale };

    Mode mode = Opaque;
    int level = 0;  // of all that is not black, where that is transparent
};

struct ImageKind {
    static constexpr int kLeastCompression = 2, kMostCompression = 255;

    const ImageType* type = nullptr;
    int bits = 0;  // 0: those that come closest
    int compression = kLeastCompression;
    ImageAlpha graphics = {};
    ImageAlpha texts = {};  // the same for text frames
};

platform::Bitmap AlphaOf(const platform::Bitmap& picture, const ImageAlpha& alpha);

inline constexpr size_t kMostImages = 999;  // their numbers have three digits

// The frames with a picture, each with its file, as many as there may be.
struct StillImage {
    int frame;
    std::string path;
};
std::vector<StillImage> StillImages(CLxSequenceFile& sequence, int first, int last, std::string_view folder,
                                    std::string_view name, const ImageType& type);

// Why it ended early; empty when all were written, or `goesOn` has ended it.
std::string WriteStillImages(CLxSequenceFile& sequence, const std::vector<StillImage>& images, const ImageKind& kind,
                             StillServiceData& live, const std::function<bool(int frame)>& goesOn);

}  // namespace designer
