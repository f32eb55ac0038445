// Pictures become frames of a sign. The order of the steps is the same for everybody:
//
//     cut, fit to the sign, brightness, contrast, hue, saturation, effects, bulbs
#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/import/capture_area.h"
#include "libs/import/picture_effects.h"
#include "platform/picture/bitmap.h"

// Each from 0 to 128; 64 changes nothing.
inline constexpr int kNeutralLevel = 64;
struct PictureLevels {
    int brightness = kNeutralLevel;
    int contrast = kNeutralLevel;
    int hue = kNeutralLevel;
    int saturation = kNeutralLevel;
    // Of the bulbs: higher is brighter. Signs whose bulbs show every colour ignore them.
    int red = kNeutralLevel;
    int green = kNeutralLevel;
    int blue = kNeutralLevel;
    int white = kNeutralLevel;
};

// The first four levels. Dialogs that show the whole picture apply them to what they show, scaled to their window.
void Adjust(platform::Bitmap& picture, const PictureLevels& levels);
// The other four.
BulbColorAdjustments BulbAdjustments(const PictureLevels& levels);

// A picture as large as the sign.
std::vector<std::byte> BulbsOf(const platform::Bitmap& picture, const SignSize& sign,
                               const BulbColorAdjustments& adjustments = {});

struct CaptureSettings {
    CaptureArea area;
    bool drop = false;  // not scaled: the area's top left corner goes to that of the sign
    PictureLevels levels;
    PictureEffects effects;
};

// Makes frames of one picture after another. It keeps the part that was cut out and scaled, which takes longest with a
// large picture, so that a preview follows a slider. For one thread at a time; each thread may have its own.
class FrameMaker {
public:
    explicit FrameMaker(const SignSize& sign) : m_sign(sign) {}

    const SignSize& Sign() const { return m_sign; }
    void SetPicture(std::shared_ptr<const platform::Bitmap> picture);
    CaptureBounds Bounds() const;

    // One raw picture of the sign; dark where there is no picture.
    std::vector<std::byte> Make(const CaptureSettings& settings);

private:
    void Fit(const platform::Rect& rect, bool drop);

    SignSize m_sign;
    std::shared_ptr<const platform::Bitmap> m_picture;

    // As large as the sign, and what it was made of.
    platform::Bitmap m_fitted;
    platform::Rect m_rect;
    bool m_drop = false;
};
