// Pictures for signs whose lamps are only on or off.
#pragma once

#include "common/sign_types.h"
#include "platform/picture/bitmap.h"

// What lies between the colours of such a sign gets mixed, for each kind of lamp among its own: grey lights all alike.
// Other signs get the picture as it is.
platform::Bitmap MixColors(const platform::Bitmap& picture, tag_LX_SIGN_COLOR color);
