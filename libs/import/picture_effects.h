// What a person can do to a picture on its way to a sign, and how dialogs ask for it.
#pragma once

#include <array>
#include <string_view>

#include "common/sign_types.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/reduce_colors.h"

// In the order in which they are applied, whatever the order in which they were chosen. Colours are reduced after
// CorrectGamma.
enum class Effect {
    EdgeEnhance,
    Equalize,
    CorrectGamma,
    FlipVertical,
    FlipHorizontal,
    Rotate,
    Posterize,
    Mosaic,
    Average,
    Median,
    Sharpen,
    AddNoise,
    Emboss,
    Gradient,
    Laplacian,
    Sobel,
    Prewitt,
    ShiftAndDifference,
    LineSegment,
    Halftone,
    GrayScale,
    Invert,
    HistoContrast,
    StretchIntensity,
};
inline constexpr size_t kEffectCount = 24;

// What a dialog asks for. Effects without a caption are only switched on and off, and CorrectGamma has its own dialog.
struct EffectQuestion {
    std::string_view caption = {};
    std::string_view valueLabel = {};  // empty where there is no value
    int least = 0;
    int most = 0;
    int pageStep = 10;
    std::string_view choiceLabel = {};  // empty where there are no choices
    std::string_view choices = {};      // separated by "|"
    bool isOffAtZero = false;           // a value of 0 does nothing
};
const EffectQuestion& QuestionOf(Effect effect);

struct EffectSetting {
    bool isOn = false;
    int value = 0;   // as the dialog shows it
    int choice = 0;  // counted from 0
};

// How many colours are left.
struct ColorResolution {
    int bits = 24;  // 1, 4, 8 or 24; 0 leaves all as it is
    platform::Palette palette = platform::Palette::Fixed;
    platform::Dither dither = platform::Dither::Ordered;
    bool isDithered = false;  // also turns 24 bits into 8
};

struct PictureEffects {
    PictureEffects();  // all off, with the values that dialogs show first

    EffectSetting& operator[](Effect effect) { return settings[static_cast<size_t>(effect)]; }
    const EffectSetting& operator[](Effect effect) const { return settings[static_cast<size_t>(effect)]; }

    std::array<EffectSetting, kEffectCount> settings;
    double gamma = 1;  // of CorrectGamma
    ColorResolution colors;
};

// To a picture as large as the sign, for its format. It has 24 bits and keeps them, and its size.
void ApplyEffects(platform::Bitmap& picture, const PictureEffects& effects, tag_LX_SIGN_COLOR sign);
