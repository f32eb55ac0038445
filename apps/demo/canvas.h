// Painting for signs: shapes with soft edges, shines that add up, letters made of light. One pixel is one lamp.
//
// A shape is a function that gives for each point how far it lies from the edge, in lamps, below 0 inside. A colour is
// a Light, or a function that gives one for each point.
#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <string_view>
#include <vector>

#include "platform/picture/bitmap.h"

namespace demo {

// From 0 dark to 1 bright; what is brighter is as bright as the lamp can be.
struct Light {
    float red = 0;
    float green = 0;
    float blue = 0;

    Light& operator+=(Light b) { return *this = {red + b.red, green + b.green, blue + b.blue}; }
    friend Light operator+(Light a, Light b) { return a += b; }
    friend Light operator*(Light a, float by) { return {a.red * by, a.green * by, a.blue * by}; }
};

constexpr Light Rgb(uint32_t code) {  // 0xRRGGBB
    return {static_cast<float>(code >> 16 & 255) / 255, static_cast<float>(code >> 8 & 255) / 255,
            static_cast<float>(code & 255) / 255};
}
inline Light Mix(Light a, Light b, float share) {
    share = std::clamp(share, 0.f, 1.f);
    return a * (1 - share) + b * share;
}
Light Hue(float turn);  // red at 0 and 1, green and blue between them

struct Spot {
    float x = 0;
    float y = 0;
};

// A colour that changes from `top` to `bottom` through all that are given, at equal distances.
inline auto Down(std::vector<Light> colors, float top, float bottom) {
    return [colors = std::move(colors), top, bottom](Spot at) {
        const float place = std::clamp((at.y - top) / (bottom - top), 0.f, 1.f) * float(colors.size() - 1);
        const size_t first = std::min(static_cast<size_t>(place), colors.size() - 2);
        return Mix(colors[first], colors[first + 1], place - float(first));
    };
}

// --- Shapes

inline auto Disc(Spot centre, float radius) {
    return [=](Spot at) { return std::hypot(at.x - centre.x, at.y - centre.y) - radius; };
}
inline auto Oval(Spot centre, float width, float height) {
    return [=](Spot at) {
        const float away = std::hypot((at.x - centre.x) / width, (at.y - centre.y) / height);
        return (away - 1) * std::min(width, height);
    };
}
inline auto Box(float left, float top, float right, float bottom) {
    return [=](Spot at) { return std::max({left - at.x, at.x - right, top - at.y, at.y - bottom}); };
}
inline auto Stroke(Spot from, Spot to, float width) {
    return [=](Spot at) {
        const float dx = to.x - from.x, dy = to.y - from.y;
        const float along = std::clamp(((at.x - from.x) * dx + (at.y - from.y) * dy) / (dx * dx + dy * dy), 0.f, 1.f);
        return std::hypot(at.x - from.x - along * dx, at.y - from.y - along * dy) - width / 2;
    };
}
// The corners in clockwise order; none points inwards.
inline auto Corners(std::vector<Spot> corners, float rounding = 0) {
    return [corners = std::move(corners), rounding](Spot at) {
        float farthest = -1e9f;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Spot a = corners[i], b = corners[(i + 1) % corners.size()];
            const float dx = b.x - a.x, dy = b.y - a.y;
            farthest = std::max(farthest, ((at.x - a.x) * dy - (at.y - a.y) * dx) / std::hypot(dx, dy));
        }
        return farthest - rounding;
    };
}

// Text as a shape.
class Letters {
public:
    // `at` is the middle of the text on its baseline. `height` is that of the characters with room for descenders.
    Letters(std::string_view text, Spot at, int height, const char* face = "Arial", bool isBold = true,
            int spacing = 0);
    float operator()(Spot at) const;  // far away beyond the reach

private:
    static constexpr int kReach = 12;

    int m_left = 0, m_top = 0, m_width = 0, m_height = 0;
    std::vector<float> m_distances;
};

class Canvas {
public:
    Canvas(int width, int height) : m_width(width), m_height(height), m_lights(size_t(width) * height) {}

    int Width() const { return m_width; }
    int Height() const { return m_height; }

    template <class Color>
    void Fill(const Color& color) {
        ForEach([&](Spot at, Light& light) { light = ColorAt(color, at); });
    }
    template <class Shape, class Color>
    void Draw(const Shape& shape, const Color& color, float opacity = 1) {
        ForEach([&](Spot at, Light& light) {
            const float covered = std::clamp(0.5f - shape(at), 0.f, 1.f) * opacity;
            if (covered > 0) light = Mix(light, ColorAt(color, at), covered);
        });
    }
    template <class Color>
    void Add(const Color& color) {
        ForEach([&](Spot at, Light& light) { light += ColorAt(color, at); });
    }
    // Light that shines out of the shape and has lost most of its strength after `reach` lamps.
    template <class Shape, class Color>
    void Shine(const Shape& shape, const Color& color, float reach) {
        ForEach([&](Spot at, Light& light) {
            const float far = std::max(shape(at), 0.f) / reach;
            if (far < 4) light += ColorAt(color, at) * std::exp(-far * far);
        });
    }
    void AddPoint(Spot at, Light light);  // shared out among the four lamps around it

    platform::Bitmap Picture() const;  // with 24 bits

private:
    template <class Color>
    static Light ColorAt(const Color& color, Spot at) {
        if constexpr (std::convertible_to<Color, Light>)
            return color;
        else
            return color(at);
    }
    template <class Visit>
    void ForEach(Visit visit) {
        for (int y = 0; y < m_height; ++y)
            for (int x = 0; x < m_width; ++x)
                visit(Spot{float(x) + 0.5f, float(y) + 0.5f}, m_lights[size_t(y) * m_width + x]);
    }

    int m_width;
    int m_height;
    std::vector<Light> m_lights;
};

// The same stars each time, from the top of the canvas down to that row.
void AddStars(Canvas& canvas, int count, float lowest);

}  // namespace demo
