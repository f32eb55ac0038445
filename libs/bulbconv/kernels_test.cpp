/*
 * Runs the same checks on each set of kernels that the processor supports. Random levels go to
 * planes and random pixels to components, are compared with a simple calculation bit by bit or
 * byte by byte, and are then brought back. The sizes lie around the block lengths, where kernels
 * change to shorter ones or let blocks overlap.
 */
#include "libs/bulbconv/kernels.h"

#include <cstdlib>
#include <vector>

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

Bytes RandomBytes(size_t size) {
    Bytes bytes(size);
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(std::rand());
    return bytes;
}

// Buffers have exactly the size that a kernel may touch, so that the address sanitizer sees every byte too many.
class KernelsTest : public testing::TestWithParam<const Kernels*> {};

TEST_P(KernelsTest, BulbsGoToPlanesAndBack) {
    // 1 to 3 bytes are too short for a block of AVX2 and up to 6 for one of GFNI; 6 and 11 make
    // last blocks overlap.
    for (size_t bytes : {1, 2, 3, 4, 6, 8, 11, 40})
        for (auto [lowestBit, planes] : {std::pair{0u, 1u}, {0u, 4u}, {0u, 6u}, {6u, 2u}, {4u, 4u}, {0u, 8u}}) {
            const Bytes levels = RandomBytes(bytes * 8);
            Bytes bits(bytes * planes);
            GetParam()->toPlanes(levels.data(), bytes, lowestBit, planes, bits.data(), bytes);
            // Bulb 0 is expected in bit 7 of its byte.
            for (size_t i = 0; i < levels.size(); ++i)
                for (uint32_t plane = 0; plane < planes; ++plane)
                    ASSERT_EQ(bits[plane * bytes + i / 8] >> (7 - i % 8) & 1, levels[i] >> (lowestBit + plane) & 1)
                        << bytes << " bytes, bulb " << i << ", plane " << plane;

            const Bytes dark(bytes);
            std::array<const uint8_t*, 8> sources;
            // Unsigned wrapping makes bits below `lowestBit` huge, so one comparison sends them to
            // `dark` too.
            for (uint32_t bit = 0; bit < 8; ++bit)
                sources[bit] = bit - lowestBit < planes ? &bits[(bit - lowestBit) * bytes] : dark.data();
            Bytes back(bytes * 8);
            GetParam()->fromPlanes(sources, bytes, back.data());
            // Only the bits that were stored come back: with 2 planes from bit 6 the mask is 0xC0.
            for (size_t i = 0; i < levels.size(); ++i)
                ASSERT_EQ(back[i], levels[i] & ((1 << planes) - 1) << lowestBit) << bytes << " bytes, bulb " << i;
        }
}

TEST_P(KernelsTest, PixelsGoToComponentsAndBack) {
    for (size_t count : {0, 1, 31, 32, 33, 64, 100}) {
        const Bytes pixels = RandomBytes(count * 3);
        Bytes red(count), green(count), blue(count), back(count * 3);
        GetParam()->splitPixels(pixels.data(), count, {red.data(), green.data(), blue.data()});
        for (size_t i = 0; i < count; ++i)
            ASSERT_EQ((Bytes{blue[i], green[i], red[i]}), Bytes(&pixels[i * 3], &pixels[i * 3] + 3)) << i;
        GetParam()->joinPixels({red.data(), green.data(), blue.data()}, count, back.data());
        ASSERT_EQ(back, pixels) << count;
    }
}

std::vector<const Kernels*> AllKernels() {
    std::vector<const Kernels*> all = {&kPlainKernels, Avx2Kernels(), GfniKernels()};
    // Sets that the processor lacks are null, and the tests would call through them.
    std::erase(all, nullptr);
    return all;
}
INSTANTIATE_TEST_SUITE_P(OfThisProcessor, KernelsTest, testing::ValuesIn(AllKernels()));

}  // namespace
