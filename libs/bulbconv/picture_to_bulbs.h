// ConvDIB2BulbEnh with a reason for its refusals.
#pragma once

#include "libs/bulbconv/bulbconv.h"

// Fills bulbs from a DIB; buffers that are too small are refused before bulbs is touched,
// unsupported formats after it is cleared.
BulbConversionResult ConvertPicture(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs,
                                    size_t bulbBytes, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                                    const BulbColorAdjustments& adjustments);
