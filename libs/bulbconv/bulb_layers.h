// Bulbs as pixels that can be drawn on: each bit plane is a layer of 1 bit, packed bulbs are one layer of 16 or 24
// bits.
#pragma once

#include "common/bulb_layout.h"
#include "platform/picture/pixels.h"

constexpr uint32_t BulbLayers(tag_LX_SIGN_COLOR color) {
    return IsPacked(color) ? 1 : PlanesOf(color);
}

inline platform::Pixels BulbLayer(void* bulbs, const SignSize& sign, uint32_t layer) {
    const auto& [rows, columns, color] = sign;
    const uint32_t bits = IsPacked(color) ? PlanesOf(color) : 1;
    const size_t rowBytes = IsPacked(color) ? PackedRowBytes(columns, bits) : PlaneRowBytes(columns);
    return {static_cast<uint8_t*>(bulbs) + layer * PlaneBytes(rows, columns), static_cast<ptrdiff_t>(rowBytes),
            static_cast<int>(columns), static_cast<int>(rows), static_cast<int>(bits)};
}
inline platform::ConstPixels BulbLayer(const void* bulbs, const SignSize& sign, uint32_t layer) {
    return BulbLayer(const_cast<void*>(bulbs), sign, layer);
}
