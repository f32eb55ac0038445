/*
 * Turns shapes, letters and points into light, and light into a bitmap. Letters draws its text
 * once and keeps a table of distances, so that Canvas can use it like any other shape at the cost
 * of a lookup. Light adds up without a limit in the canvas and is cut to the range of a lamp when
 * Picture is made.
 */
#include "apps/demo/canvas.h"

#include <random>

#include "platform/picture/font.h"
#include "platform/picture/raster.h"

namespace demo {

Light Hue(float turn) {
    const auto component = [&](float middle) {
        // The shorter way round the circle, at most half a turn.
        const float away = std::abs(std::remainder(turn - middle, 1.f));
        // Full up to a sixth of a turn away, gone at a third. A turn of 0.25 gives red 0.5, green
        // 1 and blue 0.
        return std::clamp(2 - 6 * away, 0.f, 1.f);
    };
    return {component(0), component(1 / 3.f), component(2 / 3.f)};
}

namespace {

constexpr float kFar = 1000;

}  // namespace

// The edge runs where the letters cover half of a lamp.
Letters::Letters(std::string_view text, Spot at, int height, const char* face, bool isBold, int spacing) {
    platform::FontRecord record;
    record.height = -height;
    record.weight = isBold ? 700 : 400;
    std::string_view(face).copy(record.face, sizeof record.face);
    const platform::Font font(record);

    // Takes off the spacing behind the last letter, which would push the text off its middle.
    const int width = font.Width(text, spacing) - spacing;
    m_left = static_cast<int>(at.x) - width / 2 - kReach;
    m_top = static_cast<int>(at.y) - font.Metrics().ascent - kReach;
    m_width = width + 2 * kReach;
    m_height = font.Metrics().height + 2 * kReach;
    platform::Bitmap picture(m_width, m_height, 24);
    font.DrawSmooth(picture, kReach, kReach, text, platform::kWhite, spacing);

    // White on black has equal channels, so the lowest byte is enough.
    const auto coverage = [&](int x, int y) { return float(platform::GetPixel(picture, x, y) & 0xFF) / 255; };
    m_distances.resize(size_t(m_width) * m_height, kFar);
    for (int y = 0; y < m_height; ++y) {
        for (int x = 0; x < m_width; ++x) {
            const float covered = coverage(x, y);
            if (covered == 0) continue;
            for (int dy = -kReach; dy <= kReach; ++dy) {
                for (int dx = -kReach; dx <= kReach; ++dx) {
                    if (x + dx < 0 || x + dx >= m_width || y + dy < 0 || y + dy >= m_height) continue;
                    float& distance = m_distances[size_t(y + dy) * m_width + x + dx];
                    // A lamp that is fully covered gets -0.5, one half covered 0, and one 3 lamps
                    // beside a full one 2.5. Canvas::Draw takes 0.5 minus this and so gets the
                    // drawn coverage back.
                    distance = std::min(distance, std::hypot(float(dx), float(dy)) + 0.5f - covered);
                }
            }
        }
    }
}

float Letters::operator()(Spot at) const {
    // Rounds down before the cast, which would turn -0.3 into 0 and not into -1.
    const int x = static_cast<int>(std::floor(at.x)) - m_left, y = static_cast<int>(std::floor(at.y)) - m_top;
    return x >= 0 && x < m_width && y >= 0 && y < m_height ? m_distances[size_t(y) * m_width + x] : kFar;
}

void Canvas::AddPoint(Spot at, Light light) {
    // Centres of lamps lie at halves. A point at (3, 2.5) has left 2 and right 0.5, so lamps 2 and
    // 3 of row 2 get half each.
    const float left = std::floor(at.x - 0.5f), top = std::floor(at.y - 0.5f);
    const float right = at.x - 0.5f - left, below = at.y - 0.5f - top;
    for (int i = 0; i < 4; ++i) {
        const int x = static_cast<int>(left) + i % 2, y = static_cast<int>(top) + i / 2;
        // The share of a lamp beyond the border is lost; the others keep theirs.
        if (x < 0 || x >= m_width || y < 0 || y >= m_height) continue;
        m_lights[size_t(y) * m_width + x] += light * ((i % 2 ? right : 1 - right) * (i / 2 ? below : 1 - below));
    }
}

platform::Bitmap Canvas::Picture() const {
    platform::Bitmap picture(m_width, m_height, 24);
    // Cut before the cast, as a value beyond 255 has no defined result there; 0.5 rounds to 128.
    const auto level = [](float light) { return static_cast<uint8_t>(std::clamp(light, 0.f, 1.f) * 255 + 0.5f); };
    for (int y = 0; y < m_height; ++y) {
        for (int x = 0; x < m_width; ++x) {
            const Light& light = m_lights[size_t(y) * m_width + x];
            platform::SetPixel(picture, x, y,
                               platform::PixelOf({level(light.blue), level(light.green), level(light.red)}, 24));
        }
    }
    return picture;
}

void AddStars(Canvas& canvas, int count, float lowest) {
    std::minstd_rand random(7);
    // Uses the bare engine, whose numbers the standard fixes, while its distributions may differ
    // between libraries. Every call moves the engine on, so one more call would change all later
    // stars.
    const auto upTo = [&](float most) { return float(random() % 10007) / 10007 * most; };
    for (int i = 0; i < count; ++i) {
        const float x = upTo(float(canvas.Width())), y = upTo(lowest);
        const Light tint = Mix(Rgb(0x9FC4FF), Rgb(0xFFE9C8), upTo(1));
        canvas.AddPoint({x, y}, tint * (0.25f + upTo(0.75f)));
    }
}

}  // namespace demo
