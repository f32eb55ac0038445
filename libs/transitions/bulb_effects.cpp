#include "libs/transitions/bulb_effects.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/base/bytes.h"

namespace {

// From eight bytes of 0 or 1 to the bits of one, the first byte on top.
uint8_t Gather(uint64_t flags) {
    return static_cast<uint8_t>(flags * 0x8040201008040201 >> 56);
}

// Moves a color by the fraction share / 65536 of the way, which is rounded down. In these widths the compiler makes
// single instructions for many colors of it.
uint8_t Approach(uint8_t from, uint8_t to, uint16_t share) {
    const uint8_t down = to < from ? 0xFF : 0;
    const auto turn = [=](int way) { return static_cast<uint8_t>((way ^ down) - down); };  // negates the way down
    const uint8_t distance = turn(to - from);
    return static_cast<uint8_t>(from + turn(static_cast<uint8_t>(uint32_t{distance} * share >> 16)));
}

[[gnu::always_inline]] inline void ApproachEach(const uint8_t* from, const uint8_t* to, uint16_t share, uint8_t* output,
                                                size_t count) {
    for (size_t i = 0; i < count; ++i) output[i] = Approach(from[i], to[i], share);
}

#ifdef __x86_64__
[[gnu::target("avx2")]] void ApproachMany(const uint8_t* from, const uint8_t* to, uint16_t share, uint8_t* output,
                                          size_t count) {
    ApproachEach(from, to, share, output, count);
}
#endif

// A little above done / left, so that rounding down gives the exact quotient for all distances up to 255.
uint16_t Share(int done, int left) {
    return static_cast<uint16_t>(65536 * done / left + 1);
}

// Bulbs that are copied in every plane of a picture. They are gathered first: planes often lie so far apart that the
// same byte of all of them has to share a few lines of the cache.
class BulbsOfPlanes {
public:
    BulbsOfPlanes(const uint8_t* from, uint8_t* to, size_t planes, size_t planeBytes)
        : m_from(from), m_to(to), m_planes(planes), m_planeBytes(planeBytes) {}
    ~BulbsOfPlanes() { Copy(); }
    BulbsOfPlanes(const BulbsOfPlanes&) = delete;
    BulbsOfPlanes& operator=(const BulbsOfPlanes&) = delete;

    void Add(size_t at, uint8_t mask) {
        if (m_count == m_bulbs.size()) Copy();
        m_bulbs[m_count++] = {static_cast<uint32_t>(at), mask};
    }

private:
    struct Bulbs {
        uint32_t at;  // byte of a plane
        uint8_t mask;
    };

    void Copy() {
        for (size_t plane = 0; plane < m_planes; ++plane) {
            const uint8_t* const from = m_from + plane * m_planeBytes;
            uint8_t* const to = m_to + plane * m_planeBytes;
            for (size_t i = 0; i < m_count; ++i) {
                const auto [at, mask] = m_bulbs[i];
                to[at] = static_cast<uint8_t>((to[at] & ~mask) | (from[at] & mask));
            }
        }
        m_count = 0;
    }

    const uint8_t* m_from;
    uint8_t* m_to;
    size_t m_planes, m_planeBytes;
    size_t m_count = 0;
    std::array<Bulbs, 1024> m_bulbs;
};

}  // namespace

void ShowLevels(const PictureLayout& layout, uint32_t cols, uint32_t planes, size_t planeBytes, const uint8_t* levels,
                uint8_t low, uint8_t high, const void* next, void* output) {
    constexpr size_t kBlock = 64;
    const auto span = static_cast<uint8_t>(high - low);
    const auto bulbBytes = static_cast<size_t>(layout.bits / 8);
    const auto* from = static_cast<const uint8_t*>(next);
    auto* to = static_cast<uint8_t*>(output);
    BulbsOfPlanes bulbs(from, to, planes, planeBytes);

    for (size_t row = 0; row < layout.Bytes(); row += layout.rowBytes, levels += cols) {
        for (size_t x = 0; x < cols; x += kBlock) {
            uint8_t shown[kBlock] = {};
            uint8_t any = 0;
            const size_t count = std::min(kBlock, cols - x);
            for (size_t i = 0; i < count; ++i) any |= shown[i] = static_cast<uint8_t>(levels[x + i] - low) <= span;
            if (any == 0) continue;

            for (size_t i = 0; i < count; i += 8) {
                const uint64_t flags = platform::Load64(shown + i);
                if (flags == 0) continue;
                if (layout.bits == 1) {
                    bulbs.Add(row + (x + i) / 8, Gather(flags));
                    continue;
                }
                for (size_t bulb = x + i; bulb < x + i + 8; ++bulb) {
                    const size_t at = row + bulb * bulbBytes;
                    if (shown[bulb - x]) std::memcpy(to + at, from + at, bulbBytes);
                }
            }
        }
    }
}

void Fade(const PictureLayout& layout, int index, int size, const void* previous, const void* next, void* output) {
    const auto* from = static_cast<const uint8_t*>(previous);
    const auto* to = static_cast<const uint8_t*>(next);
    auto* out = static_cast<uint8_t*>(output);
    const size_t bytes = layout.Bytes();
    const int level = index * size;
    // The 32 levels of a 5-bit colour change at every eighth step only.
    const int done = layout.bits == 24 ? size : (level + size + 7) / 8 - (level + 7) / 8;
    const int left = layout.bits == 24 ? 255 - level : 31 - (level + 7) / 8;
    if (done == 0 || done >= left) {
        std::memcpy(out, done == 0 ? from : to, bytes);
        return;
    }

    const uint16_t share = Share(done, left);
    if (layout.bits == 24) {
#ifdef __x86_64__
        // Asked here and not left to target_clones, which the thread sanitizer does not bear.
        if (__builtin_cpu_supports("avx2")) return ApproachMany(from, to, share, out, bytes);
#endif
        return ApproachEach(from, to, share, out, bytes);
    }
    for (size_t i = 0; i < bytes; i += 2) {
        const uint16_t a = platform::Load16(from + i);
        const uint16_t b = platform::Load16(to + i);
        const auto color = [&](int shift) {
            const auto part = [&](uint16_t pixel) { return static_cast<uint8_t>(pixel >> shift & 31); };
            return Approach(part(a), part(b), share) << shift;
        };
        platform::Store16(out + i, static_cast<uint16_t>(color(0) | color(5) | color(10)));
    }
}
