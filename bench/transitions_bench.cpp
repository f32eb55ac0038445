// One step of each effect on a sign of 512 x 1,024 bulbs, as a share of the speed at which the same picture is copied.
#include <algorithm>
#include <cstring>
#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"

namespace {

// Registers a benchmark for each pair of colour format and effect, first the entry effects, then
// the holds. Register wraps the fitting renderer, packed or in planes, in a draw function; Measure
// later runs it on fresh Pictures, by turns with a memcpy. Each call draws the next step, so a
// result is a mean over the steps reached, not the cost of a particular one.
constexpr uint32_t kRows = 512;
constexpr uint32_t kCols = 1024;

using Buffer = std::vector<uint8_t>;

// The other buffers copy the size of previous, which must therefore be declared first. The
// generator keeps its default seed, so every run draws the same noise.
struct Pictures {
    explicit Pictures(tag_LX_SIGN_COLOR color)
        : previous(BulbBytes(kRows, kCols, color)), output(previous), next(previous), work(previous) {
        std::mt19937 random;
        for (Buffer* buffer : {&previous, &next})
            std::generate(buffer->begin(), buffer->end(), [&] { return static_cast<uint8_t>(random()); });
        // One byte for each bulb, rising from the top left to the bottom right: the last one gets
        // (511 + 1023) * 256 / 1536 = 255, which still fits.
        for (size_t i = 0; i < gradient.size(); ++i)
            gradient[i] = static_cast<uint8_t>((i / kCols + i % kCols) * 256 / (kRows + kCols));
    }

    Buffer previous, output, next, work, gradient = Buffer(kRows * kCols);
};

void Measure(benchmark::State& state, tag_LX_SIGN_COLOR color, const auto& draw) {
    Pictures pictures(color);
    uint32_t step = 0;
    const TimesInTurns times = MeasureInTurns(
        state, [&] { draw(pictures, step++); },
        [&] { std::memcpy(pictures.output.data(), pictures.previous.data(), pictures.output.size()); });
    // A result of 0.25 means that a step takes as long as four copies.
    state.counters["of_memcpy"] = times.yardstick / times.work;
}

void Register(tag_LX_SIGN_COLOR color) {
    const uint32_t bits = PlanesOf(color);
    for (int32_t effect = 0; effect < kTransEffectCount; ++effect) {
        // At least 1, because the step is taken modulo this count; after the last step the effect
        // starts over.
        const uint32_t count = std::max(1u, TransGetStepCount(effect, kRows, kCols));
        // Captures by value, since the benchmark runs after Register has returned.
        const auto draw = [=](Pictures& p, uint32_t step) {
            const TransPictures pictures{p.previous.data(), p.output.data(), p.next.data(), p.work.data(),
                                         p.gradient.data()};
            (IsPacked(color) ? TransGdiRenderEffect : TransPlaneRenderEffectPlanes)(kRows, kCols, bits, effect,
                                                                                    step % count, 1, pictures);
        };
        benchmark::RegisterBenchmark((kSignColorNames[color] + std::string("/") + TransEntryName(effect)).c_str(),
                                     [=](benchmark::State& state) { Measure(state, color, draw); })
            ->UseManualTime();
    }
    for (int32_t hold = kHoldTwinkle; hold <= kHoldBijouDblCCW; ++hold) {
        const auto draw = [=](Pictures& p, uint32_t step) {
            (IsPacked(color) ? TransGdiRenderHold : TransPlaneRenderHoldPlanes)(kRows, kCols, bits, hold, step,
                                                                                p.next.data(), p.output.data());
        };
        benchmark::RegisterBenchmark((kSignColorNames[color] + std::string("/") + TransHoldName(hold)).c_str(),
                                     [=](benchmark::State& state) { Measure(state, color, draw); })
            ->UseManualTime();
    }
}

// Initialising this constant registers everything before main starts. The three formats reach both
// the plane and the packed renderers.
const bool kRegistered = (Register(LX_MONO1), Register(LX_RGB16M), Register(LX_RGB16MB), true);

}  // namespace
