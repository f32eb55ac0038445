/*
 * Copies one picture into another at a given place, layer by layer, and leaves the target as it is
 * when formats or buffer sizes do not fit.
 */
#include "libs/playback/window_merge.h"

#include <algorithm>

#include "libs/bulbconv/bulb_layers.h"
#include "platform/picture/raster.h"

void MergeWindow(std::span<std::byte> picture, const SignSize& size, std::span<const std::byte> source,
                 const SignSize& sourceSize, int32_t row, int32_t column) {
    const uint32_t layers = BulbLayers(size.color), sourceLayers = BulbLayers(sourceSize.color);
    const bool isAlike = size.color == sourceSize.color || !(IsPacked(size.color) || IsPacked(sourceSize.color));
    if (!isAlike || sourceLayers == 0 || picture.size() < size.FrameBytes() || source.size() < sourceSize.FrameBytes())
        return;

    // Windows begin at whole bytes of bulbs.
    const int64_t left = (int64_t{column} + (column < 0 ? -4 : 4)) / 8 * 8;
    // Halves round away from zero: 11 becomes 8, 12 becomes 16 and -4 becomes -8.
    const platform::Rect area{static_cast<int>(left), row, static_cast<int>(sourceSize.columns),
                              static_cast<int>(sourceSize.rows)};
    // The highest planes belong together; a source with fewer repeats its lowest one.
    for (uint32_t layer = 0; layer < layers; ++layer) {
        // The maximum comes before the subtraction because unsigned numbers would wrap below 0.
        // Four layers from a source with two take 0, 0, 0, 1; from one with eight they take 4 to
        // 7.
        const uint32_t from = std::max(layer + sourceLayers, layers) - layers;
        Blit(BulbLayer(picture.data(), size, layer), area, BulbLayer(source.data(), sourceSize, from), {0, 0},
             platform::rop::S);
    }
}
