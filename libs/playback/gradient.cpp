#include "libs/playback/gradient.h"

#include <algorithm>
#include <string>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/transform.h"

std::vector<uint8_t> LoadGradient(std::string_view dataPath, std::string_view name, uint32_t rows, uint32_t columns) {
    const std::string fileName = std::string(name) + ".bmp";
    std::string bytes;
    if (!platform::IsPlainFileName(fileName) ||
        platform::ReadWhole(platform::Join(platform::Join(dataPath, "Transitions"), fileName), bytes,
                            platform::kMaxPictureBytes))
        return {};

    const auto picture = platform::ReadPicture(bytes, 8);
    if (!picture) return {};
    const platform::Bitmap levels = platform::Resize(*picture, static_cast<int>(columns), static_cast<int>(rows),
                                                     platform::Scaling::Nearest);  // mixed levels would blur edges
    if (levels.IsEmpty()) return {};

    std::vector<uint8_t> gradient(size_t{rows} * columns);
    for (size_t row = 0; row < rows; ++row)
        std::copy_n(levels.Data() + row * (levels.Size() / rows), columns, gradient.data() + row * columns);
    return gradient;
}
