/*
 * Paints still pictures of 256 x 64 lamps for a sign. Each public function makes its own canvas,
 * lays the background first, then shapes and lights from back to front, and returns the finished
 * picture, so the order of calls decides what covers what. Shapes are functions of a spot that are
 * below zero inside; paints are one light or a function from a spot to a light. Rows count
 * downwards, so a smaller y is higher up.
 */
#include "apps/demo/scenes.h"

#include "apps/demo/canvas.h"

namespace demo {

namespace {

constexpr float kWidth = kDemoColumns, kHeight = kDemoRows;
constexpr float kPi = 3.14159265f;

const Light kWhite = Rgb(0xFFFFFF), kBlack{};

// --- Northern lights over hills

void AddCurtain(Canvas& canvas, float height, float length, Light foot, Light top) {
    // Light is full at the waving lower edge and falls off fast below it but slowly above: 3 rows
    // under it exp(-9/6) leaves 0.22, 14 rows over it exp(-1) leaves 0.37. Both branches give 1 at
    // the edge, so no seam shows.
    canvas.Add([=](Spot at) {
        const float lowest = height + 7 * std::sin(2 * at.x / length + height) + 4 * std::sin(5 * at.x / length + 1);
        const float above = lowest - at.y;
        const float folds = 0.65f + 0.35f * std::sin(at.x / 4 + 3 * std::sin(at.x / 19));
        const float light = above < 0 ? std::exp(-above * above / 6) : std::exp(-above / 14);
        return Mix(foot, top, above / 30) * (light * folds);
    });
}

// Below zero inside the hills, whose crest stays between rows 52 and 62 (57, give or take 3 and
// 2).
float AboveHills(Spot at) {
    return 57 + 3 * std::sin(at.x / 23) + 2 * std::sin(at.x / 9 + 1) - at.y;
}

// --- The sea at sunset

constexpr float kHorizon = 42;
constexpr Spot kSun{200, 36};

Light Sky(Spot at) {
    static const auto colors =
        Down({Rgb(0x1C1048), Rgb(0x6A1C68), Rgb(0xD8404C), Rgb(0xFF9830), Rgb(0xFFD070)}, 0, kHorizon);
    const float cloud = std::sin(at.x / 23 + at.y / 3) + std::sin(at.x / 41 - at.y / 2 + 2) + std::sin(at.y / 2.3f);
    // Cloud shows only where the three waves add up to more than 1.1, since 1.1 / 2 - 0.55 is 0,
    // and it thins out to nothing at the horizon.
    return Mix(colors(at), Rgb(0xFF8070), std::clamp(cloud / 2 - 0.55f, 0.f, 0.6f) * (1 - at.y / kHorizon));
}

// The sun leaves a track on the waves.
Light Sea(Spot at) {
    const float depth = at.y - kHorizon;
    const Light water = Mix(Rgb(0xB84858), Rgb(0x140C38), depth / 20);
    const float wave = std::sin(at.x / (2 + depth / 5) + 7 * std::sin(depth * 1.9f)) / 2 + 0.5f;
    // The track widens towards the viewer: its scale is 7 columns at the horizon and 23 at a depth
    // of 20.
    const float fromTrack = (at.x - kSun.x) / (7 + depth * 0.8f);
    return water + Rgb(0xFFC060) * (1.1f * wave * std::exp(-fromTrack * fromTrack)) + Rgb(0x502040) * (0.4f * wave);
}

void DrawBoat(Canvas& canvas) {
    canvas.Draw(Corners({{226, 46}, {246, 46}, {242, 50}, {230, 50}}), Rgb(0x180820));
    canvas.Draw(Corners({{235, 25}, {235, 44}, {225, 44}}), Rgb(0xFFE8D0));
    canvas.Draw(Corners({{237, 28}, {245, 44}, {237, 44}}), Rgb(0xE8B0A0));
}

// --- Coffee

void DrawCup(Canvas& canvas) {
    const Light china = Rgb(0xFFF4E4), shade = Rgb(0xC08858);
    canvas.Draw(Oval({46, 54}, 31, 5), shade);
    canvas.Draw(Oval({46, 53}, 31, 4.5f), china);
    const auto handle = Disc({68, 37}, 7);
    // The distance from the circle's line less 1.8 makes a ring 3.6 wide out of the disc.
    canvas.Draw([&](Spot at) { return std::abs(handle(at)) - 1.8f; }, china);
    const auto bowl = Oval({46, 29}, 22, 25);
    // The larger of two shapes is what they share: the oval below row 29, which leaves its lower
    // half as the bowl. It also hides the part of the handle that reaches into it.
    canvas.Draw([&](Spot at) { return std::max(bowl(at), 29 - at.y); },
                [&](Spot at) { return Mix(china, shade, (at.x - 40) / 34); });
    canvas.Draw(Oval({46, 29}, 22, 4.5f), china);
    canvas.Draw(Oval({46, 29.5f}, 19.5f, 3.2f), Rgb(0x4A1C08));
}

void AddSteam(Canvas& canvas, float middle) {
    constexpr float kTop = 7, kLength = 17;
    canvas.Add([=](Spot at) {
        const float along = (at.y - kTop) / kLength;
        if (along < 0 || along > 1) return kBlack;
        const float away = (at.x - middle - 2.5f * std::sin(at.y / 3.5f + middle / 9)) / 1.4f;
        // The sine is zero at both ends, so the wisp fades in and out between rows 7 and 24, just
        // above the cup's rim, without a hard edge.
        return Rgb(0xFFE8D0) * (0.5f * std::sin(along * kPi) * std::exp(-away * away));
    });
}

// --- A winter road

void DrawSnowflake(Canvas& canvas, Spot middle) {
    for (int arm = 0; arm < 6; ++arm) {
        const float turn = kPi / 3 * (float(arm) + 0.5f);
        const auto place = [&](float out, float aside) {
            return Spot{middle.x + out * std::cos(turn) - aside * std::sin(turn),
                        middle.y + out * std::sin(turn) + aside * std::cos(turn)};
        };
        canvas.Draw(Stroke(middle, place(9, 0), 1.3f), kWhite);
        for (float aside : {-2.6f, 2.6f}) canvas.Draw(Stroke(place(5, 0), place(7.5f, aside), 1.1f), kWhite);
    }
}

auto Triangle(Spot middle, float size) {
    // The triangle has equal sides, with size as the distance from the middle to each of them; the
    // tip is twice as far away. Sizes 15 and 9.5 about one middle therefore leave a border 5.5
    // wide.
    const float half = size * std::sqrt(3.f);
    return Corners(
        {{middle.x, middle.y - 2 * size}, {middle.x + half, middle.y + size}, {middle.x - half, middle.y + size}}, 3);
}

}  // namespace

platform::Bitmap DrawWelcome() {
    Canvas canvas(kDemoColumns, kDemoRows);
    canvas.Fill(Down({Rgb(0x02030F), Rgb(0x061030), Rgb(0x0A2440)}, 0, kHeight));
    AddStars(canvas, 90, 48);
    AddCurtain(canvas, 40, 41, Rgb(0x18E08C) * 0.85f, Rgb(0x3030C0) * 0.85f);
    AddCurtain(canvas, 30, 67, Rgb(0x20C8D8) * 0.6f, Rgb(0x9020B0) * 0.6f);
    canvas.Draw(AboveHills, Rgb(0x010408));

    const Letters name("ORVID", {kWidth / 2, 43}, 46, "Arial", true, 7);
    // A dark copy 2.5 wider all round goes under the glow and the letters; drawn later it would
    // cover them.
    canvas.Draw([&](Spot at) { return name(at) - 2.5f; }, Rgb(0x020818), 0.6f);
    canvas.Shine(name, Rgb(0x103060), 4);
    canvas.Draw(name, Down({kWhite, Rgb(0xFFF2C0), Rgb(0xFFB020)}, 12, 44));
    canvas.Draw(Letters("electronic message signs", {kWidth / 2, 59}, 12, "Arial", false, 1), Rgb(0xB8E8FF));
    return canvas.Picture();
}

platform::Bitmap DrawSunset() {
    Canvas canvas(kDemoColumns, kDemoRows);
    canvas.Fill(Sky);
    canvas.Shine(Disc(kSun, 11), Rgb(0x803808), 20);
    canvas.Draw(Disc(kSun, 11), Down({Rgb(0xFFFFD0), Rgb(0xFFD840)}, 24, kHorizon));
    // Covers the sun below row 42: the disc reaches from row 25 to 47.
    canvas.Draw([](Spot at) { return kHorizon - at.y; }, Sea);
    DrawBoat(canvas);
    return canvas.Picture();
}

platform::Bitmap DrawCoffee() {
    Canvas canvas(kDemoColumns, kDemoRows);
    canvas.Fill(
        [](Spot at) { return Mix(Rgb(0x7A3208), Rgb(0x1A0602), std::hypot((at.x - 48) / 150, (at.y - 36) / 60)); });
    DrawCup(canvas);
    for (float middle : {37, 46, 55}) AddSteam(canvas, middle);
    canvas.Draw(Letters("Fresh coffee", {162, 31}, 29, "Times New Roman"),
                Down({Rgb(0xFFF8E0), Rgb(0xFFC860)}, 10, 34));
    canvas.Draw(Letters("and warm apple pie", {162, 50}, 16, "Times New Roman", false), Rgb(0xFFB070));
    return canvas.Picture();
}

platform::Bitmap DrawRoad() {
    Canvas canvas(kDemoColumns, kDemoRows);
    const Light red = Rgb(0xFF1000), amber = Rgb(0xFFA800);
    constexpr Spot kWarning{33, 38}, kLimit{226, 32};
    canvas.Draw(Triangle(kWarning, 15), red);
    canvas.Draw(Triangle(kWarning, 9.5f), kBlack);
    DrawSnowflake(canvas, kWarning);
    canvas.Draw(Letters("ICY BRIDGE", {132, 29}, 21), amber);
    canvas.Draw(Letters("SLOW DOWN", {132, 52}, 21), amber);
    canvas.Draw(Disc(kLimit, 26), red);
    canvas.Draw(Disc(kLimit, 20), kBlack);
    canvas.Draw(Letters("60", {kLimit.x, 42}, 28), kWhite);
    return canvas.Picture();
}

platform::Bitmap DrawColors() {
    Canvas canvas(kDemoColumns, kDemoRows);
    canvas.Fill([](Spot at) {
        const float waves =
            std::sin(at.x / 31) + std::sin(at.y / 13 + at.x / 47) + std::sin(std::hypot(at.x - 90, at.y + 20) / 17);
        // The three sines add up to between -3 and 3, so the hue moves by at most a third and the
        // brightness stays between 0.5 and 1.
        return Hue(at.x / kWidth + waves / 9) * (0.75f + 0.25f * std::sin(waves * 3));
    });
    for (const Letters& text :
         {Letters("16,777,216", {kWidth / 2, 35}, 38, "Arial", true, 1), Letters("colours", {kWidth / 2, 56}, 20)}) {
        canvas.Draw([&](Spot at) { return text(at) - 2; }, kBlack, 0.75f);
        canvas.Draw(text, kWhite);
    }
    return canvas.Picture();
}

}  // namespace demo
