/*
 * Converts levels to planes and back, and pixels to components and back, with AVX2 instructions.
 * Each kernel passes inputs shorter than one block to its plain counterpart, since the overlapping
 * last block needs at least 32 bulbs to step back into. Avx2Kernels gives the table of these
 * kernels only if the processor has the instructions, and callers have to go through it.
 */
#include "libs/bulbconv/kernels.h"

#ifdef __x86_64__

#include <immintrin.h>

#include "platform/base/bytes.h"

// Lets the compiler use AVX2 in the marked functions alone, so the rest of the program still runs
// on processors without it.
#define AVX2 [[gnu::target("avx2")]]

// All loops take 32 bulbs at a time. The last 32 overlap those before them where the number is odd: work done twice
// costs less than a remainder done singly.

namespace {

constexpr size_t kBlock = 32;

// Unaligned, because an overlapping last block can start at any bulb.
AVX2 inline __m256i Load(const void* from) {
    return _mm256_loadu_si256(static_cast<const __m256i*>(from));
}
AVX2 inline void Store(void* to, __m256i value) {
    _mm256_storeu_si256(static_cast<__m256i*>(to), value);
}

// A constant whose halves are alike.
struct alignas(32) Bytes {
    uint8_t of[32];

    // The byte shuffle works within each half of 16 bytes and cannot cross over, so both halves
    // need the same places, counted from 0 to 15.
    template <class ValueAt>
    static constexpr Bytes Of(ValueAt valueAt) {
        Bytes bytes{};
        for (int i = 0; i < 32; ++i) bytes.of[i] = static_cast<uint8_t>(valueAt(i % 16));
        return bytes;
    }
};

// Turns each eight bulbs round, because movemask puts byte 0 in the lowest bit while a plane has
// its leftmost bulb on top.
constexpr Bytes kEightReversed = Bytes::Of([](int i) { return i ^ 7; });

// Moves the highest wanted bit of each level to the top of its byte, then peels off one plane per
// step, from the last plane to the first. `lowestBit + kPlanes` must not exceed 8, and `bytes`
// must be at least 4.
template <uint32_t kPlanes>
AVX2 void ToPlanes(const uint8_t* levels, size_t bytes, uint32_t lowestBit, uint8_t* firstPlane, size_t planeBytes) {
    const __m128i highestBitToTop = _mm_cvtsi32_si128(static_cast<int>(8 - lowestBit - kPlanes));
    const __m256i reversed = Load(kEightReversed.of);
    const size_t last = bytes - kBlock / 8;
    for (size_t next = 0; next < bytes; next += kBlock / 8) {
        // With 6 bytes the blocks start at 0 and 2, so bytes 2 and 3 are written twice with the
        // same values.
        const size_t at = next < last ? next : last;
        __m256i bits = _mm256_shuffle_epi8(Load(levels + at * 8), reversed);
        // There is no shift for single bytes. Bits that spill over from the neighbour land below
        // the planes that are read, so they do no harm.
        bits = _mm256_sll_epi16(bits, highestBitToTop);
        uint8_t* to = firstPlane + (kPlanes - 1) * planeBytes + at;
#pragma GCC unroll 8
        for (uint32_t plane = 0; plane < kPlanes; ++plane, to -= planeBytes) {
            platform::Store32(to, static_cast<uint32_t>(_mm256_movemask_epi8(bits)));
            // Doubling a byte brings its next lower bit to the top without a carry into its
            // neighbour.
            bits = _mm256_add_epi8(bits, bits);
        }
    }
}

// The number of planes becomes a template argument so that the inner loop can be unrolled. It has
// to be 1, 2, 4, 6 or 8.
void ToPlanes(const uint8_t* levels, size_t bytes, uint32_t lowestBit, uint32_t planes, uint8_t* firstPlane,
              size_t planeBytes) {
    if (bytes < kBlock / 8) return kPlainKernels.toPlanes(levels, bytes, lowestBit, planes, firstPlane, planeBytes);
    switch (planes) {
        case 1:
            return ToPlanes<1>(levels, bytes, lowestBit, firstPlane, planeBytes);
        case 2:
            return ToPlanes<2>(levels, bytes, lowestBit, firstPlane, planeBytes);
        case 4:
            return ToPlanes<4>(levels, bytes, lowestBit, firstPlane, planeBytes);
        case 6:
            return ToPlanes<6>(levels, bytes, lowestBit, firstPlane, planeBytes);
        case 8:
            return ToPlanes<8>(levels, bytes, lowestBit, firstPlane, planeBytes);
    }
}

// Each byte of a plane goes to the eight bulbs that have their bits in it.
alignas(32) constexpr uint8_t kSpread[32] = {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1,
                                             2, 2, 2, 2, 2, 2, 2, 2, 3, 3, 3, 3, 3, 3, 3, 3};
constexpr Bytes kOwnBit = Bytes::Of([](int i) { return 0x80 >> i % 8; });

// Builds each level from its highest bit down, doubling the sum and adding the bit of the next
// plane. With bits in planes 2 and 0 the sum goes 1, 2, 5.
AVX2 void FromPlanes(const std::array<const uint8_t*, 8>& planes, size_t bytes, uint8_t* levels) {
    if (bytes < kBlock / 8) return kPlainKernels.fromPlanes(planes, bytes, levels);
    const __m256i spread = Load(kSpread), ownBit = Load(kOwnBit.of);
    const auto from = planes;  // a copy that the stores below cannot change
    const size_t last = bytes - kBlock / 8;
    for (size_t next = 0; next < bytes; next += kBlock / 8) {
        const size_t at = next < last ? next : last;
        __m256i sum = _mm256_setzero_si256();
#pragma GCC unroll 8
        for (int plane = 7; plane >= 0; --plane) {
            // Repeats the four bytes throughout the vector, so that the shuffle finds all of them
            // in either half.
            const __m256i all = _mm256_set1_epi32(static_cast<int>(platform::Load32(from[plane] + at)));
            const __m256i own = _mm256_and_si256(_mm256_shuffle_epi8(all, spread), ownBit);
            // A match is 0xFF, which is -1, so subtracting it adds 1.
            const __m256i minusBit = _mm256_cmpeq_epi8(own, ownBit);
            sum = _mm256_sub_epi8(_mm256_add_epi8(sum, sum), minusBit);
        }
        Store(levels + at * 8, sum);
    }
}

// 16 pixels are three vectors. Byte `i` of vector `v` belongs to component (i + v) % 3, so that a component has each
// place in exactly one of them: the three are merged by place, and one shuffle brings the bytes in order.
constexpr Bytes kSecondPlaces = Bytes::Of([](int i) { return i % 3 == 1 ? 0xFF : 0; });
constexpr Bytes kThirdPlaces = Bytes::Of([](int i) { return i % 3 == 2 ? 0xFF : 0; });

// Where the bytes of a component lie once its three vectors are merged: green of pixel 6 is byte 6
// * 3 + 1 = 19, thus place 3.
constexpr Bytes PlacesOfPixels(int component) {
    return Bytes::Of([component](int pixel) { return (pixel * 3 + component) % 16; });
}
// The inverse of PlacesOfPixels: for green, place 3 takes (1 * 16 + 3) / 3 = pixel 6.
constexpr Bytes PixelsOfPlaces(int component) {
    return Bytes::Of([component](int i) { return ((component - i + 16 * 3) % 3 * 16 + i) / 3; });
}
constexpr Bytes kPlacesOfPixels[3] = {PlacesOfPixels(0), PlacesOfPixels(1), PlacesOfPixels(2)};
constexpr Bytes kPixelsOfPlaces[3] = {PixelsOfPlaces(0), PixelsOfPlaces(1), PixelsOfPlaces(2)};

// Takes `first` at the places 0, 3, 6, …, `second` at 1, 4, 7, … and `third` at 2, 5, 8, …
AVX2 inline __m256i Merge(__m256i first, __m256i second, __m256i third) {
    return _mm256_blendv_epi8(_mm256_blendv_epi8(first, second, Load(kSecondPlaces.of)), third, Load(kThirdPlaces.of));
}

// Puts pixels 0 to 15 in the low half and 16 to 31 in the high one, so one shuffle serves both.
AVX2 inline __m256i LoadHalves(const uint8_t* low, const uint8_t* high) {
    return _mm256_loadu2_m128i(reinterpret_cast<const __m128i*>(high), reinterpret_cast<const __m128i*>(low));
}
AVX2 inline void StoreHalves(uint8_t* low, uint8_t* high, __m256i value) {
    _mm256_storeu2_m128i(reinterpret_cast<__m128i*>(high), reinterpret_cast<__m128i*>(low), value);
}

AVX2 void SplitPixels(const uint8_t* pixels, size_t count, const LevelRows& levels) {
    if (count < kBlock) return kPlainKernels.splitPixels(pixels, count, levels);
    const size_t last = count - kBlock;
    for (size_t next = 0; next < count; next += kBlock) {
        const size_t at = next < last ? next : last;
        const uint8_t* from = pixels + at * 3;
        const __m256i a = LoadHalves(from, from + 48);
        const __m256i b = LoadHalves(from + 16, from + 64);
        const __m256i c = LoadHalves(from + 32, from + 80);
        // Blue has places 0, 3, … in `a`, 1, 4, … in `c` and 2, 5, … in `b`; the other components
        // are shifted by one vector each.
        Store(levels.blue + at, _mm256_shuffle_epi8(Merge(a, c, b), Load(kPlacesOfPixels[0].of)));
        Store(levels.green + at, _mm256_shuffle_epi8(Merge(b, a, c), Load(kPlacesOfPixels[1].of)));
        Store(levels.red + at, _mm256_shuffle_epi8(Merge(c, b, a), Load(kPlacesOfPixels[2].of)));
    }
}

AVX2 void JoinPixels(const ConstLevelRows& levels, size_t count, uint8_t* pixels) {
    if (count < kBlock) return kPlainKernels.joinPixels(levels, count, pixels);
    const size_t last = count - kBlock;
    for (size_t next = 0; next < count; next += kBlock) {
        const size_t at = next < last ? next : last;
        const __m256i blue = _mm256_shuffle_epi8(Load(levels.blue + at), Load(kPixelsOfPlaces[0].of));
        const __m256i green = _mm256_shuffle_epi8(Load(levels.green + at), Load(kPixelsOfPlaces[1].of));
        const __m256i red = _mm256_shuffle_epi8(Load(levels.red + at), Load(kPixelsOfPlaces[2].of));
        uint8_t* to = pixels + at * 3;
        // Runs the split backwards: the first 16 bytes start with blue, the next with green and
        // the last with red.
        StoreHalves(to, to + 48, Merge(blue, green, red));
        StoreHalves(to + 16, to + 64, Merge(green, red, blue));
        StoreHalves(to + 32, to + 80, Merge(red, blue, green));
    }
}

// The order has to match the members of Kernels. The pointer type picks the ToPlanes that takes
// `planes` as an argument.
constexpr Kernels kAvx2Kernels = {ToPlanes, FromPlanes, SplitPixels, JoinPixels};

}  // namespace

const Kernels* Avx2Kernels() {
    return __builtin_cpu_supports("avx2") ? &kAvx2Kernels : nullptr;
}

#else

// With none here, GfniKernels has none either, and BestKernels falls back to the plain ones.
const Kernels* Avx2Kernels() {
    return nullptr;
}

#endif
