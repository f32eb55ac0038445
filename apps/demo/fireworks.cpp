/*
 * Computes a film of rockets that climb and burst over a town at night. Each picture is worked out
 * from its time alone: DrawFireworks copies the town and has AddClimb or AddBurst draw each rocket
 * that has started. No spark is remembered between pictures, so the random numbers behind them
 * have to repeat exactly, which Chance ensures through fixed seeds.
 */
#include "apps/demo/fireworks.h"

#include <random>

#include "apps/demo/canvas.h"
#include "apps/demo/scenes.h"

namespace demo {

namespace {

constexpr float kPi = 3.14159265f;
constexpr float kHeight = kDemoRows;
constexpr float kLength = 6;  // seconds

struct Rocket {
    float start;  // of its way up, in seconds; it bursts a second later
    Spot burst;
    int sparks;
    float speed;  // of the sparks, in lamps a second
    uint32_t color;
    uint32_t youngColor;  // of sparks that have just begun
};

constexpr uint32_t kWhite = 0xFFFFFF, kGold = 0xFFB030, kRed = 0xFF2030, kGreen = 0x30FF60, kBlue = 0x3070FF,
                   kViolet = 0xD040FF;
constexpr Rocket kRockets[] = {{0.0f, {66, 24}, 110, 62, kGold, kWhite},    {0.5f, {190, 20}, 110, 59, kBlue, kWhite},
                               {1.1f, {128, 17}, 150, 75, kRed, kGold},     {1.9f, {34, 20}, 100, 54, kGreen, kWhite},
                               {2.1f, {226, 25}, 100, 54, kViolet, kWhite}, {2.7f, {96, 21}, 120, 64, kBlue, kViolet},
                               {2.9f, {160, 21}, 120, 64, kGold, kWhite},   {3.3f, {128, 19}, 190, 89, kRed, kWhite}};

// From 0 to 1, alike on every machine.
class Chance {
public:
    explicit Chance(uint32_t seed) : m_random(seed) {}
    // The standard fixes the numbers of this generator but not those of its distributions, hence
    // the remainder. The result runs from 0 to 0.999 and does not reach 1.
    float operator()() { return float(m_random() % 1000) / 1000; }

private:
    std::minstd_rand m_random;
};

Canvas DrawTown() {
    Canvas canvas(kDemoColumns, kDemoRows);
    canvas.Fill(Down({Rgb(0x01020C), Rgb(0x0A0C30), Rgb(0x2A1440)}, 0, kHeight));
    AddStars(canvas, 50, 40);
    Chance chance(3);
    for (float left = 0; left < kDemoColumns;) {
        // Houses are 8 to 21 lamps wide and 7 to 23 high. They are drawn after the stars and so
        // hide those behind them.
        const float right = left + 8 + std::floor(14 * chance()), top = kHeight - 7 - std::floor(17 * chance());
        canvas.Draw(Box(left, top, right, kHeight), Rgb(0x05060C));
        for (float y = top + 2.5f; y < kHeight - 0.5f; y += 3)
            for (float x = left + 1.5f; x < right - 1.5f; x += 3)
                if (chance() < 0.4f) canvas.AddPoint({x, y}, Rgb(0xFFC060) * (0.3f + 0.4f * chance()));
        left = right;
    }
    return canvas;
}

void AddClimb(Canvas& canvas, Spot burst, float time) {
    for (int i = 0; i < 12; ++i) {
        // The part of the way still to go, squared so that the rocket slows down: after half a
        // second a quarter of the height is left. Each further point lies 0.012 seconds back and
        // is fainter. The sideways swing shrinks with the same factor, so the path ends exactly at
        // the burst.
        const float left = 1 - std::max(0.f, time - 0.012f * float(i)), away = left * left;
        canvas.AddPoint({burst.x + 9 * away * std::sin(burst.x), burst.y + (kHeight - burst.y) * away},
                        Rgb(0xFFD090) * (0.6f / float(i + 1)));
    }
}

// Sparks are slowed down by the air, fall, and leave a short trail.
void AddBurst(Canvas& canvas, const Rocket& rocket, float time) {
    const Light color = Rgb(rocket.color), young = Rgb(rocket.youngColor);
    canvas.Shine(Disc(rocket.burst, 0), color * (0.8f * std::exp(-7 * time)), 16);
    // The same seed for each picture gives each spark the same direction, speed and life again.
    // The three numbers are drawn before anything depends on the time, or the sparks would jump
    // from picture to picture.
    Chance chance(static_cast<uint32_t>(rocket.burst.x));
    for (int spark = 0; spark < rocket.sparks; ++spark) {
        const float turn = 2 * kPi * chance(), speed = rocket.speed * std::sqrt(0.15f + 0.85f * chance());
        const float life = 1.3f + 0.9f * chance();
        for (int i = 0; i < 10; ++i) {
            const float age = time - 0.025f * float(i);
            // Later points of the trail are younger, so none can follow one from before the burst.
            // A spark past its life stops at its first point and vanishes with its trail.
            if (age < 0 || age > life) break;
            // Distance under a drag that grows with speed. It approaches speed / 2.2, about 28
            // lamps for a speed of 62.
            const float way = speed * (1 - std::exp(-2.2f * age)) / 2.2f, left = 1 - age / life;
            canvas.AddPoint(
                {rocket.burst.x + way * std::cos(turn), rocket.burst.y + way * std::sin(turn) + 5 * age * age},
                Mix(color, young, 2 * left - 1) * (2.4f * left / float(i + 2)));
        }
    }
}

}  // namespace

std::vector<platform::Bitmap> DrawFireworks() {
    const Canvas town = DrawTown();
    std::vector<platform::Bitmap> film;
    for (int i = 0; i < int(kLength * kFilmPicturesPerSecond); ++i) {
        Canvas canvas = town;
        for (const Rocket& rocket : kRockets) {
            // Picture 60 is at 2 seconds. The rocket that started at 0.5 is then 1.5 seconds on
            // its way, so its burst is half a second old.
            const float time = float(i) / kFilmPicturesPerSecond - rocket.start;
            if (time > 1)
                AddBurst(canvas, rocket, time - 1);
            else if (time > 0)
                AddClimb(canvas, rocket.burst, time);
        }
        film.push_back(canvas.Picture());
    }
    return film;
}

}  // namespace demo
