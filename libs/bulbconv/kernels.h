// The inner loops of every conversion: levels of one byte each to bits in planes and back, pixels of 24 bits to levels
// and back. Each has a plain form and one for the vector units of current processors; both give the same bytes.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The levels of red, green and blue in places of their own.
struct LevelRows {
    uint8_t* red;
    uint8_t* green;
    uint8_t* blue;
};
struct ConstLevelRows {
    const uint8_t* red;
    const uint8_t* green;
    const uint8_t* blue;
};

struct Kernels {
    // Writes a row of `planes` planes, bytes * 8 bulbs long: the first plane takes bit `lowestBit` of the levels.
    void (*toPlanes)(const uint8_t* levels, size_t bytes, uint32_t lowestBit, uint32_t planes, uint8_t* firstPlane,
                     size_t planeBytes);

    // Gives bytes * 8 levels whose bit k comes from planes[k].
    void (*fromPlanes)(const std::array<const uint8_t*, 8>& planes, size_t bytes, uint8_t* levels);

    void (*splitPixels)(const uint8_t* pixels, size_t count, const LevelRows& levels);
    void (*joinPixels)(const ConstLevelRows& levels, size_t count, uint8_t* pixels);
};

extern const Kernels kPlainKernels;

// None where the processor lacks the instructions.
const Kernels* Avx2Kernels();
const Kernels* GfniKernels();

// The quickest ones that this processor can run.
const Kernels& BestKernels();
