/*
 * Finds a transition's picture by its name and turns it into one level per bulb; whatever fails on
 * the way gives an empty result.
 */
#include "libs/playback/gradient.h"

#include <algorithm>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/transform.h"

std::string GradientPath(std::string_view dataPath, std::string_view name) {
    return platform::Join(platform::Join(dataPath, "Transitions"), std::string(name) + ".bmp");
}

std::vector<uint8_t> LoadGradient(std::string_view dataPath, std::string_view name, uint32_t rows, uint32_t columns) {
    std::string bytes;
    // The name is checked before it becomes part of a path, since one with folders in it could
    // lead out of Transitions.
    if (!platform::IsPlainFileName(std::string(name) + ".bmp") ||
        platform::ReadWhole(GradientPath(dataPath, name), bytes, platform::kMaxPictureBytes))
        return {};

    const auto picture = platform::ReadPicture(bytes, 8);
    if (!picture) return {};
    const platform::Bitmap levels = platform::Resize(*picture, static_cast<int>(columns), static_cast<int>(rows),
                                                     platform::Scaling::Nearest);  // mixed levels would blur edges
    if (levels.IsEmpty()) return {};

    std::vector<uint8_t> gradient(size_t{rows} * columns);
    // Stored rows can be longer than the columns, so they are copied one by one: with 4 bytes for
    // 3 columns, row 1 is read from byte 4 and written to 3.
    for (size_t row = 0; row < rows; ++row)
        std::copy_n(levels.Data() + row * (levels.Size() / rows), columns, gradient.data() + row * columns);
    return gradient;
}
