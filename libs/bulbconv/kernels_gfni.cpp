#include "libs/bulbconv/kernels.h"

#ifdef __x86_64__

#include <immintrin.h>

#include "platform/base/bytes.h"

#define GFNI [[gnu::target("avx2,gfni")]]

// One instruction turns 8 x 8 bits round, so planes are written and read in blocks of 64 bulbs. As with 32 at a time,
// the last block may overlap the one before it.

namespace {

constexpr size_t kBlockBytes = 8;  // of a plane

struct Rows {
    __m256i first, second;
};

// Turns 8 x 8 bytes round. Their rows come as 0, 1, 4, 5 and 2, 3, 6, 7 and leave in order.
GFNI inline Rows Transposed(Rows rows) {
    const __m256i pairs = _mm256_setr_epi8(0, 8, 1, 9, 2, 10, 3, 11, 4, 12, 5, 13, 6, 14, 7, 15,  //
                                           0, 8, 1, 9, 2, 10, 3, 11, 4, 12, 5, 13, 6, 14, 7, 15);
    const __m256i halves = _mm256_setr_epi32(0, 4, 1, 5, 2, 6, 3, 7);
    const __m256i a = _mm256_shuffle_epi8(rows.first, pairs), b = _mm256_shuffle_epi8(rows.second, pairs);
    return {_mm256_permutevar8x32_epi32(_mm256_unpacklo_epi16(a, b), halves),
            _mm256_permutevar8x32_epi32(_mm256_unpackhi_epi16(a, b), halves)};
}

// Byte i of each eight gets the bits that `picked` has in its byte i, of all eight; that of the first byte on top.
GFNI inline __m256i PickBits(__m256i eights, uint64_t picked) {
    return _mm256_gf2p8affine_epi64_epi8(_mm256_set1_epi64x(static_cast<int64_t>(picked)), eights, 0);
}

GFNI inline __m256i LoadHalves(const uint8_t* low, const uint8_t* high) {
    return _mm256_loadu2_m128i(reinterpret_cast<const __m128i*>(high), reinterpret_cast<const __m128i*>(low));
}

GFNI void ToPlanes(const uint8_t* levels, size_t bytes, uint32_t lowestBit, uint32_t planes, uint8_t* firstPlane,
                   size_t planeBytes) {
    if (bytes < kBlockBytes) return Avx2Kernels()->toPlanes(levels, bytes, lowestBit, planes, firstPlane, planeBytes);
    const uint64_t bitOfPlane = 0x8040201008040201 >> lowestBit * 8;
    const size_t last = bytes - kBlockBytes;
    for (size_t next = 0; next < bytes; next += kBlockBytes) {
        const size_t at = next < last ? next : last;
        const uint8_t* from = levels + at * 8;
        const Rows rows = Transposed({PickBits(LoadHalves(from, from + 32), bitOfPlane),
                                      PickBits(LoadHalves(from + 16, from + 48), bitOfPlane)});
        const __m128i pairs[4] = {_mm256_castsi256_si128(rows.first), _mm256_extracti128_si256(rows.first, 1),
                                  _mm256_castsi256_si128(rows.second), _mm256_extracti128_si256(rows.second, 1)};
        uint8_t* to = firstPlane + at;
#pragma GCC unroll 8
        for (uint32_t plane = 0; plane < 8; ++plane, to += planeBytes) {
            if (plane == planes) break;
            const __m128i pair = pairs[plane / 2];
            platform::Store64(to,
                              static_cast<uint64_t>(plane % 2 ? _mm_extract_epi64(pair, 1) : _mm_cvtsi128_si64(pair)));
        }
    }
}

GFNI void FromPlanes(const std::array<const uint8_t*, 8>& planes, size_t bytes, uint8_t* levels) {
    if (bytes < kBlockBytes) return Avx2Kernels()->fromPlanes(planes, bytes, levels);
    const auto from = planes;  // a copy that the stores below cannot change
    const size_t last = bytes - kBlockBytes;
    for (size_t next = 0; next < bytes; next += kBlockBytes) {
        const size_t at = next < last ? next : last;
        auto load = [&](int plane) { return platform::Load<int64_t>(from[plane] + at); };
        const Rows rows = Transposed({_mm256_setr_epi64x(load(7), load(6), load(3), load(2)),
                                      _mm256_setr_epi64x(load(5), load(4), load(1), load(0))});
        constexpr uint64_t kBitOfBulb = 0x0102040810204080;
        auto* to = reinterpret_cast<__m256i*>(levels + at * 8);
        _mm256_storeu_si256(to, PickBits(rows.first, kBitOfBulb));
        _mm256_storeu_si256(to + 1, PickBits(rows.second, kBitOfBulb));
    }
}

}  // namespace

const Kernels* GfniKernels() {
    if (!Avx2Kernels() || !__builtin_cpu_supports("gfni")) return nullptr;
    static const Kernels kernels = {ToPlanes, FromPlanes, Avx2Kernels()->splitPixels, Avx2Kernels()->joinPixels};
    return &kernels;
}

#else

const Kernels* GfniKernels() {
    return nullptr;
}

#endif
