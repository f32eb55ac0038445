// Blocks of bulbs copied, lit and merged between pictures of one sign, alike for bit planes and packed pixels: a row is
// a string of bits, the leftmost bulb first, and the bulbs of a packed picture are 16 or 24 bits wide.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// How every picture of a sign lies in memory.
struct PictureLayout {
    int width;  // in bulbs; those that pad the rows of a bit plane count
    int height;
    int bits;  // of a bulb: 1, 16 or 24
    size_t rowBytes;

    static PictureLayout Plane(uint32_t rows, uint32_t cols);
    static PictureLayout Packed(uint32_t rows, uint32_t cols, uint32_t bits);

    size_t Bytes() const { return rowBytes * static_cast<size_t>(height); }
};

struct Block {
    int x, y, width, height;
};

// Fills a block of `to` with the bulbs that lie dx further right and dy further down in `from`. Bulbs that either
// picture lacks are left out.
void CopyBlock(const PictureLayout& layout, void* to, Block block, const void* from, int dx, int dy);

// Fills a slanted block with the bulbs of the same places in `from`. Its first row lies in the picture, at x and y, and
// each other one dx further right and dy (-1 or 1) further down than the one before. What leaves the picture is left
// out.
void CopySlanted(const PictureLayout& layout, void* to, Block block, const void* from, int dx, int dy);

// Lights or darkens a block, as far as it lies in the picture.
void FillBlock(const PictureLayout& layout, void* to, Block block, bool lit);

// Picks bulbs by a pattern of 32 that repeats along the row, the leftmost in the highest bit.
class RowPattern {
public:
    RowPattern(const PictureLayout& layout, uint32_t pattern);

    // Takes the row `set` where the pattern has a 1 and the row `clear` where it has a 0.
    void Merge(uint8_t* to, const uint8_t* clear, const uint8_t* set) const;

    // Lights the bulbs of a row where the pattern has a 1 and darkens the others.
    void Light(uint8_t* row) const;

private:
    size_t m_rowBytes;
    size_t m_period;  // bytes after which the mask repeats: 16, 64 or 96
    alignas(16) std::array<uint8_t, 96> m_mask;
};
