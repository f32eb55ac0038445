// Changes each pixel of a picture by itself. All take pictures of 24 bits, and leave others alone.
//
// A change runs from -1000 to 1000, where 0 changes nothing.
#pragma once

#include "platform/picture/bitmap.h"

namespace platform {

void ChangeBrightness(Bitmap& picture, int change);  // up to black and white
void ChangeContrast(Bitmap& picture, int change);    // from one grey to the pure colours
void ChangeSaturation(Bitmap& picture, int change);  // from greys to four times the colour
void TurnHue(Bitmap& picture, int degrees);          // 120 turns red into green

void CorrectGamma(Bitmap& picture, double gamma);  // above 1 brighter; white and black stay
void Posterize(Bitmap& picture, int levels);       // of each colour, at least 2
void Invert(Bitmap& picture);
void TurnGrey(Bitmap& picture);

// These look at how bright the whole picture is.
void Equalize(Bitmap& picture);                              // as many dark pixels as bright ones
void StretchIntensity(Bitmap& picture);                      // until it has black and full colours
void ChangeContrastAroundMean(Bitmap& picture, int change);  // as ChangeContrast, but as bright as before

}  // namespace platform
