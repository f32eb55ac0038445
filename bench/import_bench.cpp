// How long a preview takes to follow a slider, beside one conversion of the same picture.
#include <algorithm>
#include <memory>

#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "libs/import/import.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Bitmap;

const platform::TestRoot g_root;  // processes that convert colours share a few in their root folder

// 40 megapixels.
std::shared_ptr<const Bitmap> Photo() {
    // The static makes the lambda run once, on the first call. Later calls share that one picture,
    // so drawing it stays out of the times.
    static const auto photo = [] {
        auto picture = std::make_shared<Bitmap>(8000, 5000, 24);
        // A row holds 8000 * 3 = 24000 bytes, so the first term climbs from 0 to 239 along it and
        // the second adds 0 to 15 of noise. The sum is at most 254 and fits a byte.
        for (size_t i = 0; i < picture->Size(); ++i)
            picture->Data()[i] = static_cast<uint8_t>(i % 24000 / 100 + (i * 7919 >> 8) % 16);
        return picture;
    }();
    return photo;
}

CaptureSettings Whole() {
    CaptureSettings settings;
    settings.area.width = settings.area.height = 100;
    settings.area.mode = SizeMode::Percent;
    return settings;
}

// "conversions" says how many times the whole way from the picture to bulbs one step takes.
void Follow(benchmark::State& state, int PictureLevels::*level, tag_LX_SIGN_COLOR color, bool withEffects) {
    // The numbers come in the order that Signs() passes them: rows first, then columns.
    const SignSize sign{static_cast<uint32_t>(state.range(0)), static_cast<uint32_t>(state.range(1)), color};
    FrameMaker maker(sign);
    maker.SetPicture(Photo());
    CaptureSettings settings = Whole();
    if (withEffects) {
        settings.effects[Effect::Median] = {true, 5};
        settings.effects[Effect::Sharpen] = {true, 50};
    }
    // The first Make() stands outside the measurement, so that a step finds a maker that has
    // already made this picture once.
    maker.Make(settings);
    const auto step = [&] {
        // Runs through 1 to 128 and then back to 1 (128 % 128 + 1), so two steps in a row do not
        // ask for the same level.
        settings.levels.*level = settings.levels.*level % 128 + 1;
        benchmark::DoNotOptimize(maker.Make(settings));
    };
    // A new maker has nothing left from earlier steps. The settings are captured by reference, so
    // it converts with the level that the last step set.
    const auto conversion = [&] {
        FrameMaker anew(sign);
        anew.SetPicture(Photo());
        benchmark::DoNotOptimize(anew.Make(settings));
    };
    const TimesInTurns times = MeasureInTurns(state, step, conversion);
    state.counters["conversions"] = times.work / times.yardstick;
}

void Signs(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"rows", "columns"})->Args({16, 96})->Args({80, 160})->Args({512, 1024});
    // With manual time the library reports what the measuring code hands it, not the length of the
    // loop, which runs both the step and the yardstick.
    benchmark->Iterations(30)->UseManualTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(Follow, Brightness, &PictureLevels::brightness, LX_RGB16M, false)->Apply(Signs);
BENCHMARK_CAPTURE(Follow, Hue, &PictureLevels::hue, LX_RGB16M, false)->Apply(Signs);
BENCHMARK_CAPTURE(Follow, RedOfBulbs, &PictureLevels::red, LX_QUAD64K, false)->Apply(Signs);
BENCHMARK_CAPTURE(Follow, BrightnessWithEffects, &PictureLevels::brightness, LX_RGB16M, true)->Apply(Signs);

}  // namespace
