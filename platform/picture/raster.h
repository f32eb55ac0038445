// Raster operations: rectangles of pixels combined with what is there, through patterns, always clipped.
#pragma once

#include <cstdint>

#include "platform/picture/bitmap.h"
#include "platform/picture/pixels.h"

namespace platform {

// An operation is an expression of the pattern, the source and what the target holds: rop::S | rop::D adds the source,
// rop::D & ~rop::S cuts it out. Its low byte is the truth table that the ternary operation codes carry in bits 16
// to 23.
namespace rop {
inline constexpr int P = 0xF0;
inline constexpr int S = 0xCC;
inline constexpr int D = 0xAA;
inline constexpr int kBlack = 0x00;
inline constexpr int kWhite = 0xFF;
}  // namespace rop

// What the pattern of an operation is made of. A picture repeats from the target's top-left corner; the brush only
// looks at it. One of the target's size is a mask: (rop::P & rop::S) | (~rop::P & rop::D) copies where it is set.
struct Brush {
    uint32_t pixel = 0;  // where there is no picture
    ConstPixels picture;

    static Brush Solid(uint32_t pixel) { return {pixel, {}}; }  // a pixel value: Bitmap::PixelFor(color)
    static Brush Pattern(const ConstPixels& picture) { return {0, picture}; }
};

// Combines the rectangle with the source's pixels from `from` on. What lies outside either picture is left out, and the
// source is read before anything is written, so both may be one picture.
//
// A source or pattern of 1 bit counts in a deeper target as all bits set where it is set: a mask. Other differences in
// depth draw nothing.
void Blit(const Pixels& to, const Rect& area, const ConstPixels& source, Point from, int operation,
          const Brush& brush = {});

// The same without a source.
void Fill(const Pixels& to, const Rect& area, int operation, const Brush& brush);
inline void Fill(const Pixels& to, const Rect& area, uint32_t pixel) {
    Fill(to, area, rop::P, Brush::Solid(pixel));
}

// The outermost pixels of the rectangle.
void DrawFrame(const Pixels& to, const Rect& area, uint32_t pixel);

}  // namespace platform
