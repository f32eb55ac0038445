// Changes each pixel of a picture by those around it. All take pictures of 24 bits, and leave others alone.
#pragma once

#include "platform/picture/bitmap.h"

namespace platform {

enum class Direction { North, NorthEast, East, SouthEast, South, SouthWest, West, NorthWest };

void Mosaic(Bitmap& picture, int size);     // squares of one colour
void Average(Bitmap& picture, int size);    // of a square around each pixel
void Median(Bitmap& picture, int size);     // the same, which keeps edges
void Sharpen(Bitmap& picture, int change);  // from -100, softer, to 100
void EnhanceEdges(Bitmap& picture);

enum class NoiseChannel { All, Red, Green, Blue };
void AddNoise(Bitmap& picture, int percent, NoiseChannel channel);  // a picture gets the same noise each time

// A grey relief with light from that side; the depth in percent.
void Emboss(Bitmap& picture, Direction direction, int depth);

// What finds edges and lines: these stay, all else gets dark. Dialogs offer the ways in this order.
void Gradient(Bitmap& picture, Direction direction);
enum class LaplacianWay { Cross, Square, Weighted, Diagonal, Horizontal, Vertical };
void Laplacian(Bitmap& picture, LaplacianWay way);
enum class EdgeWay { Horizontal, Vertical };
void Sobel(Bitmap& picture, EdgeWay way);
void Prewitt(Bitmap& picture, EdgeWay way);
enum class ShiftWay { Diagonal, Horizontal, Vertical };
void ShiftAndDifference(Bitmap& picture, ShiftWay way);
enum class LineWay { Horizontal, Vertical, LeftToRight, RightToLeft };
void FindLines(Bitmap& picture, LineWay way);

// Black and white dots, large where it is bright, in lines of that angle. Print has larger dots than View.
enum class HalftoneWay { Print, View };
void Halftone(Bitmap& picture, HalftoneWay way, int degrees);

}  // namespace platform
