#include "apps/demo/scenes.h"

#include <array>
#include <random>

#include "apps/demo/canvas.h"

namespace {

constexpr float kWidth = kDemoColumns, kHeight = kDemoRows;
constexpr float kPi = 3.14159265f;

Canvas Sign() {
    return Canvas(kDemoColumns, kDemoRows);
}

// From the top of the sign to its bottom through all colours, at equal distances.
auto Down(std::vector<Light> colours, float top = 0, float bottom = kHeight) {
    return [=](Spot at) {
        const float place = std::clamp((at.y - top) / (bottom - top), 0.f, 1.f) * float(colours.size() - 1);
        const auto first = std::min(static_cast<size_t>(place), colours.size() - 2);
        return Mix(colours[first], colours[first + 1], place - float(first));
    };
}

void AddStars(Canvas& canvas, int count, float lowest) {
    std::minstd_rand random(7);
    const auto upTo = [&](float most) { return float(random() % 10007) / 10007 * most; };
    for (int i = 0; i < count; ++i) {
        const Spot at{upTo(kWidth), upTo(lowest)};
        canvas.Add(at, Mix(Rgb(0x9FC4FF), Rgb(0xFFE9C8), upTo(1)) * (0.25f + upTo(0.75f)));
    }
}

}  // namespace

// Northern lights over hills.
platform::Bitmap DrawWelcome() {
    Canvas canvas = Sign();
    canvas.Fill(Down({Rgb(0x02030F), Rgb(0x061030), Rgb(0x0A2440)}));
    AddStars(canvas, 90, 48);
    struct Curtain {
        float height, wave, phase, strength;
        Light foot, top;
    };
    for (const Curtain& curtain : {Curtain{40, 41, 0.4f, 0.85f, Rgb(0x18E08C), Rgb(0x3030C0)},
                                   Curtain{30, 67, 2.1f, 0.6f, Rgb(0x20C8D8), Rgb(0x9020B0)}}) {
        canvas.Shine([](Spot) { return 0.f; },
                     [&](Spot at) {
                         const float foot = curtain.height + 7 * std::sin(at.x / curtain.wave * 2 + curtain.phase) +
                                            4 * std::sin(at.x / curtain.wave * 5 + 2 * curtain.phase);
                         const float above = foot - at.y;
                         const float folds = 0.65f + 0.35f * std::sin(at.x / 4 + 3 * std::sin(at.x / 19));
                         const float light = above < 0 ? std::exp(-above * above / 6) : std::exp(-above / 14);
                         return Mix(curtain.foot, curtain.top, above / 30) * (light * folds * curtain.strength);
                     },
                     1);
    }
    canvas.Draw([](Spot at) { return 57 + 3 * std::sin(at.x / 23) + 2 * std::sin(at.x / 9 + 1) - at.y; }, Rgb(0x010408));

    const Letters name("ORVID", {kWidth / 2, 43}, 46, "Arial", true, 7);
    canvas.Draw([&](Spot at) { return name(at) - 2.5f; }, Rgb(0x020818), 0.6f);
    canvas.Shine(name, Rgb(0x2060C0) * 0.5f, 4);
    canvas.Draw(name, Down({Rgb(0xFFFFFF), Rgb(0xFFF2C0), Rgb(0xFFB020)}, 12, 44));
    canvas.Draw(Letters("electronic message signs", {kWidth / 2, 59}, 12, "Arial", false, 1), Rgb(0xB8E8FF));
    return canvas.Picture();
}

platform::Bitmap DrawCoffee() {
    Canvas canvas = Sign();
    canvas.Fill([](Spot at) {
        return Mix(Rgb(0x7A3208), Rgb(0x1A0602), std::hypot((at.x - 48) / 150, (at.y - 36) / 60));
    });
    // Saucer, cup, handle, coffee.
    const auto oval = [](Spot centre, float width, float height) {
        return [=](Spot at) {
            return (std::hypot((at.x - centre.x) / width, (at.y - centre.y) / height) - 1) * std::min(width, height);
        };
    };
    const Light china = Rgb(0xFFF4E4), shade = Rgb(0xC08858);
    canvas.Draw(oval({46, 54}, 31, 5), shade);
    canvas.Draw(oval({46, 53}, 31, 4.5f), china);
    canvas.Draw([](Spot at) { return std::abs(std::hypot(at.x - 68, at.y - 37) - 7) - 1.8f; }, china);
    canvas.Draw([&](Spot at) { return std::max(oval({46, 29}, 22, 25)(at), 29 - at.y); },
                [&](Spot at) { return Mix(china, shade, (at.x - 40) / 34); });
    canvas.Draw(oval({46, 29}, 22, 4.5f), china);
    canvas.Draw(oval({46, 29.5f}, 19.5f, 3.2f), Rgb(0x4A1C08));
    for (int i = 0; i < 3; ++i) {
        const float middle = 37 + 9 * float(i);
        canvas.Shine([=](Spot at) {
                         const float away = std::abs(at.x - middle - 2.5f * std::sin(at.y / 3.5f + float(i)));
                         return at.y < 7 || at.y > 24 ? 99 : away;
                     },
                     [](Spot at) { return Rgb(0xFFE8D0) * (0.5f * std::sin((at.y - 7) / 17 * kPi)); }, 1.4f);
    }
    canvas.Draw(Letters("Fresh coffee", {162, 31}, 29, "Times New Roman"), Down({Rgb(0xFFF8E0), Rgb(0xFFC860)}, 10, 34));
    canvas.Draw(Letters("and warm apple pie", {162, 50}, 16, "Times New Roman", false), Rgb(0xFFB070));
    return canvas.Picture();
}

platform::Bitmap DrawRoad() {
    Canvas canvas = Sign();
    const Light amber = Rgb(0xFFA800);
    const Spot middle{33, 38};
    const auto triangle = [&](float size) {
        return Corners({{middle.x, middle.y - 2 * size}, {middle.x + 1.732f * size, middle.y + size},
                        {middle.x - 1.732f * size, middle.y + size}}, 3);
    };
    canvas.Draw(triangle(15), Rgb(0xFF1000));
    canvas.Draw(triangle(9.5f), Rgb(0x000000));
    // A snowflake.
    for (int arm = 0; arm < 6; ++arm) {
        const float turn = float(arm) * kPi / 3 + kPi / 6;
        const auto out = [&](float far, float side) {
            return Spot{middle.x + far * std::cos(turn) - side * std::sin(turn), middle.y + far * std::sin(turn) + side * std::cos(turn)};
        };
        canvas.Draw(Stroke(middle, out(9, 0), 1.3f), Rgb(0xFFFFFF));
        for (float side : {-2.6f, 2.6f}) canvas.Draw(Stroke(out(5, 0), out(7.5f, side), 1.1f), Rgb(0xFFFFFF));
    }
    canvas.Draw(Letters("ICY BRIDGE", {132, 29}, 21), amber);
    canvas.Draw(Letters("SLOW DOWN", {132, 52}, 21), amber);
    canvas.Draw(Disc({226, 32}, 26), Rgb(0xFF1000));
    canvas.Draw(Disc({226, 32}, 20), Rgb(0x000000));
    canvas.Draw(Letters("60", {226, 42}, 28), Rgb(0xFFFFFF));
    return canvas.Picture();
}

platform::Bitmap DrawSunset() {
    Canvas canvas = Sign();
    constexpr float kHorizon = 42;
    const Spot sun{200, 36};
    const auto sky = Down({Rgb(0x1C1048), Rgb(0x6A1C68), Rgb(0xD8404C), Rgb(0xFF9830), Rgb(0xFFD070)}, 0, kHorizon);
    canvas.Fill(sky);
    canvas.Fill([&](Spot at) {
        const float cloud = std::sin(at.x / 23 + at.y / 3) + std::sin(at.x / 41 - at.y / 2 + 2) + std::sin(at.y / 2.3f);
        return Mix(sky(at), Rgb(0xFF8070), std::clamp(cloud / 2 - 0.55f, 0.f, 0.6f) * (1 - at.y / kHorizon));
    });
    canvas.Shine(Disc(sun, 11), Rgb(0xFF7010) * 0.5f, 20);
    canvas.Draw(Disc(sun, 11), Down({Rgb(0xFFFFD0), Rgb(0xFFD840)}, 24, 42));
    // The sea, with the sun on its waves.
    canvas.Draw([](Spot at) { return kHorizon - at.y; }, [&](Spot at) {
        const float depth = at.y - kHorizon;
        const Light water = Mix(Rgb(0xB84858), Rgb(0x140C38), depth / 20);
        const float wave = std::sin(at.x / (2 + depth / 5) + 7 * std::sin(depth * 1.9f)) * 0.5f + 0.5f;
        const float track = std::exp(-std::pow((at.x - sun.x) / (7 + depth * 0.8f), 2.f));
        return water + Rgb(0xFFC060) * (track * wave * 1.1f) + Rgb(0x502040) * (wave * 0.4f);
    });
    // A boat.
    const Light dark = Rgb(0x180820);
    canvas.Draw(Corners({{226, 46}, {246, 46}, {242, 50}, {230, 50}}), dark);
    canvas.Draw(Corners({{235, 25}, {235, 44}, {225, 44}}), Rgb(0xFFE8D0));
    canvas.Draw(Corners({{237, 28}, {245, 44}, {237, 44}}), Rgb(0xE8B0A0));
    return canvas.Picture();
}

platform::Bitmap DrawColours() {
    Canvas canvas = Sign();
    canvas.Fill([](Spot at) {
        const float wave = std::sin(at.x / 31) + std::sin(at.y / 13 + at.x / 47) + std::sin(std::hypot(at.x - 90, at.y + 20) / 17);
        return Hue(at.x / kWidth + wave / 9) * (0.75f + 0.25f * std::sin(wave * 3));
    });
    const Letters count("16,777,216", {kWidth / 2, 35}, 38, "Arial", true, 1), what("colours", {kWidth / 2, 56}, 20);
    for (const Letters* text : {&count, &what}) {
        canvas.Draw([=](Spot at) { return (*text)(at) - 2; }, Light{}, 0.75f);
        canvas.Draw(*text, Rgb(0xFFFFFF));
    }
    return canvas.Picture();
}

namespace {

struct Rocket {
    float start;  // of its way up, in seconds; it bursts a second later
    Spot burst;
    int sparks;
    float speed;  // of the sparks, in lamps a second
    Light colour, tip;
};

constexpr float kPicturesPerSecond = 30;

Canvas DrawTown() {
    Canvas canvas = Sign();
    canvas.Fill(Down({Rgb(0x01020C), Rgb(0x0A0C30), Rgb(0x2A1440)}));
    AddStars(canvas, 50, 40);
    std::minstd_rand random(3);
    for (float left = 0; left < kWidth;) {
        const float width = 8 + float(random() % 14), top = kHeight - 7 - float(random() % 17);
        canvas.Draw(Box(left, top, left + width, kHeight), Rgb(0x05060C));
        for (float y = top + 2; y < kHeight - 1; y += 3)
            for (float x = left + 1; x < left + width - 2; x += 3)
                if (random() % 5 < 2) canvas.Add({x + 0.5f, y + 0.5f}, Rgb(0xFFC060) * (0.3f + 0.05f * float(random() % 9)));
        left += width;
    }
    return canvas;
}

// `time` seconds after the rocket left the ground.
void AddRocket(Canvas& canvas, const Rocket& rocket, float time) {
    if (time < 0) return;
    if (time < 1) {
        for (int i = 0; i < 12; ++i) {
            const float at = std::max(0.f, time - 0.012f * float(i)), left = (1 - at) * (1 - at);
            canvas.Add({rocket.burst.x + 9 * left * std::sin(rocket.burst.x), rocket.burst.y + (kHeight - rocket.burst.y) * left},
                       Rgb(0xFFD090) * (0.6f / float(i + 1)));
        }
        return;
    }
    time -= 1;
    canvas.Shine([&](Spot at) { return std::hypot(at.x - rocket.burst.x, at.y - rocket.burst.y); },
                 rocket.colour * (0.8f * std::exp(-time * 7)), 16);
    std::minstd_rand random(static_cast<uint32_t>(rocket.burst.x * 31 + 1));
    for (int spark = 0; spark < rocket.sparks; ++spark) {
        const float turn = float(random() % 1000) / 1000 * 2 * kPi;
        const float speed = rocket.speed * std::sqrt(0.15f + 0.85f * float(random() % 1000) / 1000);
        const float life = 1.3f + float(random() % 100) / 110;
        for (int i = 0; i < 10; ++i) {
            const float at = time - 0.025f * float(i);
            if (at < 0 || at > life) break;
            const float way = (1 - std::exp(-2.2f * at)) / 2.2f * speed;
            const float left = 1 - at / life;
            canvas.Add({rocket.burst.x + way * std::cos(turn), rocket.burst.y + way * std::sin(turn) + 5 * at * at},
                       Mix(rocket.colour, rocket.tip, left * 2 - 1) * (2.4f * left / float(i + 2)));
        }
    }
}

}  // namespace

std::vector<platform::Bitmap> DrawFireworks() {
    constexpr float kLength = 6;  // seconds
    const Light white = Rgb(0xFFFFFF), gold = Rgb(0xFFB030), red = Rgb(0xFF2030), green = Rgb(0x30FF60),
                blue = Rgb(0x3070FF), violet = Rgb(0xD040FF);
    const Rocket rockets[] = {{0.0f, {66, 24}, 110, 62, gold, white},   {0.5f, {190, 20}, 110, 59, blue, white},
                              {1.1f, {128, 17}, 150, 75, red, gold},    {1.9f, {34, 20}, 100, 54, green, white},
                              {2.1f, {226, 25}, 100, 54, violet, white}, {2.7f, {96, 21}, 120, 64, blue, violet},
                              {2.9f, {160, 21}, 120, 64, gold, white},  {3.3f, {128, 19}, 190, 89, red, white}};
    const Canvas town = DrawTown();
    std::vector<platform::Bitmap> film;
    for (int i = 0; i < int(kLength * kPicturesPerSecond); ++i) {
        Canvas canvas = town;
        for (const Rocket& rocket : rockets) AddRocket(canvas, rocket, float(i) / kPicturesPerSecond - rocket.start);
        film.push_back(canvas.Picture());
    }
    return film;
}
