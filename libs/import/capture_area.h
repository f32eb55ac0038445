// The part of a picture that becomes a frame, and the rules by which a person chooses it. All are plain functions: they
// take the area as it is and give the next one.
#pragma once

#include <cstdint>

#include "common/bulb_layout.h"
#include "platform/picture/pixels.h"

enum class SizeMode : int32_t { Percent = 0, Pixels = 1 };  // settings store the numbers

// As dialogs show it.
struct CaptureArea {
    int x = 0;
    int y = 0;
    int width = 0;  // in pixels, or in percent of the picture's
    int height = 0;
    SizeMode mode = SizeMode::Pixels;
    bool keepAspect = true;  // the sign's
    bool constrain = true;   // it ends where the picture does, on the right and below
    bool autoCenter = false;

    bool operator==(const CaptureArea&) const = default;
};

// What an area lies on, and what sign it is for.
struct CaptureBounds {
    int width = 0;  // of the picture
    int height = 0;
    int columns = 0;  // of the sign
    int rows = 0;
};

// In pixels of the picture. Empty when nothing is left of it.
platform::Rect RectOf(const CaptureArea& area, const CaptureBounds& bounds);

// As large as the sign, in the middle of the picture: what each new picture begins with.
CaptureArea SignSized(CaptureArea area, const CaptureBounds& bounds);

// Each field with what follows from it.
CaptureArea WithWidth(CaptureArea area, int width, const CaptureBounds& bounds);
CaptureArea WithHeight(CaptureArea area, int height, const CaptureBounds& bounds);
CaptureArea WithPlace(CaptureArea area, int x, int y, const CaptureBounds& bounds);
CaptureArea WithMode(CaptureArea area, SizeMode mode, const CaptureBounds& bounds);
CaptureArea WithAspect(CaptureArea area, bool keepAspect, const CaptureBounds& bounds);
CaptureArea WithAutoCenter(CaptureArea area, bool autoCenter, const CaptureBounds& bounds);

// What the fields accept.
struct CaptureLimits {
    int mostWidth = 1;  // the least is 1
    int mostHeight = 1;
    int mostX = 0;  // the least is the same below 0
    int mostY = 0;
};
CaptureLimits LimitsOf(SizeMode mode, const CaptureBounds& bounds);

// Arrow keys: they move it, and with Shift they change its size.
CaptureArea Moved(CaptureArea area, int right, int down, const CaptureBounds& bounds);
CaptureArea Grown(CaptureArea area, int right, int down, const CaptureBounds& bounds);

// A mouse button that is held on the picture. Pressed within the area it moves that, elsewhere it draws a new one. All
// points are in pixels of the picture.
class CaptureDrag {
public:
    CaptureDrag(const CaptureArea& area, const CaptureBounds& bounds, platform::Point at);

    platform::Rect RectAt(platform::Point at) const;  // to show meanwhile
    CaptureArea End(platform::Point at) const;        // a click without a way changes nothing

private:
    CaptureArea m_area;
    CaptureBounds m_bounds;
    platform::Point m_anchor;
    bool m_isMoving;
};

bool IsWithin(const platform::Rect& rect, platform::Point at);  // its edges included
