#include "libs/bulbconv/kernels.h"

#include "platform/base/bytes.h"

namespace {

// Eight levels are one number, the leftmost in its lowest byte; eight bits of a plane have the leftmost on top.
void ToPlanes(const uint8_t* levels, size_t bytes, uint32_t lowestBit, uint32_t planes, uint8_t* firstPlane,
              size_t planeBytes) {
    for (size_t i = 0; i < bytes; ++i) {
        const uint64_t eight = platform::Load64(levels + i * 8) >> lowestBit;
        for (uint32_t plane = 0; plane < planes; ++plane) {
            const uint64_t bits = eight >> plane & 0x0101010101010101;
            // The product brings all eight together in its highest byte.
            firstPlane[plane * planeBytes + i] = static_cast<uint8_t>(bits * 0x8040201008040201 >> 56);
        }
    }
}

void FromPlanes(const std::array<const uint8_t*, 8>& planes, size_t bytes, uint8_t* levels) {
    for (size_t i = 0; i < bytes; ++i) {
        uint64_t eight = 0;
        for (uint32_t plane = 0; plane < 8; ++plane) {
            const uint64_t bits = planes[plane][i] * uint64_t{0x0101010101010101} & 0x0102040810204080;
            // What is not 0 carries into the top bit of its byte.
            eight |= ((bits + 0x7F7F7F7F7F7F7F7F) >> 7 & 0x0101010101010101) << plane;
        }
        platform::Store64(levels + i * 8, eight);
    }
}

void SplitPixels(const uint8_t* pixels, size_t count, const LevelRows& levels) {
    for (size_t i = 0; i < count; ++i) {
        levels.blue[i] = pixels[i * 3];
        levels.green[i] = pixels[i * 3 + 1];
        levels.red[i] = pixels[i * 3 + 2];
    }
}

void JoinPixels(const ConstLevelRows& levels, size_t count, uint8_t* pixels) {
    for (size_t i = 0; i < count; ++i) {
        pixels[i * 3] = levels.blue[i];
        pixels[i * 3 + 1] = levels.green[i];
        pixels[i * 3 + 2] = levels.red[i];
    }
}

}  // namespace

const Kernels kPlainKernels = {ToPlanes, FromPlanes, SplitPixels, JoinPixels};

const Kernels& BestKernels() {
    static const Kernels& best = [&]() -> const Kernels& {
        if (GfniKernels()) return *GfniKernels();
        if (Avx2Kernels()) return *Avx2Kernels();
        return kPlainKernels;
    }();
    return best;
}
