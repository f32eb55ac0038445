#include "apps/demo/lamps.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/picture/raster.h"

namespace demo {

namespace {

constexpr int kPitch = 6;  // pixels from lamp to lamp
constexpr int kFrame = 2 * kPitch;
constexpr float kRadius = 2.6f;

// How much of its lamp's light each pixel has: all on the lamp, and some around it, where the board reflects it.
constexpr float kReflected = 0.3f;

std::array<float, kPitch * kPitch> LampShape() {
    std::array<float, kPitch * kPitch> shape;
    for (int i = 0; i < kPitch * kPitch; ++i) {
        const float fromMiddle =
            std::hypot(float(i % kPitch) - (kPitch - 1) / 2.f, float(i / kPitch) - (kPitch - 1) / 2.f);
        shape[size_t(i)] = std::clamp(kRadius + 0.5f - fromMiddle, kReflected, 1.f);
    }
    return shape;
}

}  // namespace

platform::Bitmap DrawLamps(const platform::Bitmap& picture) {
    constexpr int kBoard = 14;  // the grey of lamps that are off
    const auto shape = LampShape();
    platform::Bitmap shown(picture.Width() * kPitch + 2 * kFrame, picture.Height() * kPitch + 2 * kFrame, 24);
    platform::Fill(shown, {0, 0, shown.Width(), shown.Height()}, 0x0A0A0C);
    for (int y = 0; y < picture.Height() * kPitch; ++y) {
        for (int x = 0; x < picture.Width() * kPitch; ++x) {
            const platform::Color lamp = picture.ColorAt(x / kPitch, y / kPitch);
            const float light = shape[size_t(y % kPitch * kPitch + x % kPitch)];
            const auto level = [&](uint8_t of) {
                return static_cast<uint8_t>(float(std::max<int>(of, kBoard)) * light);
            };
            platform::SetPixel(shown, kFrame + x, kFrame + y,
                               platform::PixelOf({level(lamp.blue), level(lamp.green), level(lamp.red)}, 24));
        }
    }
    return shown;
}

}  // namespace demo
