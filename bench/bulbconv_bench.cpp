// Pictures to bulbs and back, each beside memcpy of the same picture.
#include <vector>

#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Bitmap;

const platform::TestRoot g_root;  // processes that convert colours share a few in their root folder

void ColorsToBulbs(benchmark::State& state, tag_LX_SIGN_COLOR color) {
    const auto rows = static_cast<uint32_t>(state.range(0)), columns = static_cast<uint32_t>(state.range(1));
    Bitmap picture(static_cast<int>(columns), static_cast<int>(rows), 24);
    for (size_t i = 0; i < picture.Size(); ++i) picture.Data()[i] = static_cast<uint8_t>(i * 7919 >> 5);
    std::vector<uint8_t> bulbs(BulbBytes(rows, columns, color));
    CompareWithMemcpy(state, picture, [&] {
        ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), rows, columns,
                        color);
    });
}

void BulbsToPicture(benchmark::State& state, tag_LX_SIGN_COLOR color) {
    const auto rows = static_cast<uint32_t>(state.range(0)), columns = static_cast<uint32_t>(state.range(1));
    const int bits = static_cast<int>(CalcBulbDIBSize(rows, columns, color).bits);
    Bitmap picture(static_cast<int>(columns), static_cast<int>(rows), bits);
    const std::vector<uint8_t> bulbs(BulbBytes(rows, columns, color), 0x5A);
    CompareWithMemcpy(state, picture, [&] {
        Bulb2DIB(bulbs.data(), bulbs.size(), rows, columns, color, picture.Info(), picture.Data(), picture.Size());
    });
}

void PictureToBulbs(benchmark::State& state, tag_LX_SIGN_COLOR color) {
    const auto rows = static_cast<uint32_t>(state.range(0)), columns = static_cast<uint32_t>(state.range(1));
    Bitmap picture(static_cast<int>(columns), static_cast<int>(rows),
                   static_cast<int>(CalcBulbDIBSize(rows, columns, color).bits));
    std::vector<uint8_t> bulbs(BulbBytes(rows, columns, color), 0x5A);
    CompareWithMemcpy(state, picture, [&] {
        DIB2Bulb(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), rows, columns, color);
    });
}

// Another format each time, as where signs of several formats show videos.
void ColorsToBulbsOfTwoFormats(benchmark::State& state) {
    Bitmap picture(96, 16, 24);
    std::vector<uint8_t> bulbs(BulbBytes(16, 96, LX_MONO64));
    CompareWithMemcpy(state, picture, [&] {
        for (tag_LX_SIGN_COLOR color : {LX_MONO16, LX_QUAD256})
            ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), 16, 96, color);
    });
}

// A small sign, a large one, and a screen.
void Signs(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"rows", "columns"})->Args({16, 96})->Args({80, 160})->Args({480, 640});
}
BENCHMARK_CAPTURE(ColorsToBulbs, RGB16M, LX_RGB16M)->Apply(Signs);
BENCHMARK_CAPTURE(BulbsToPicture, RGB16M, LX_RGB16M)->Apply(Signs);
BENCHMARK_CAPTURE(ColorsToBulbs, RGB4K, LX_RGB4K)->Apply(Signs);
BENCHMARK_CAPTURE(ColorsToBulbs, Tri256, LX_TRI256)->Apply(Signs);
BENCHMARK_CAPTURE(ColorsToBulbs, Mono16, LX_MONO16)->Apply(Signs);
BENCHMARK_CAPTURE(BulbsToPicture, Mono16, LX_MONO16)->Apply(Signs);
BENCHMARK_CAPTURE(PictureToBulbs, Mono16, LX_MONO16)->Apply(Signs);
BENCHMARK(ColorsToBulbsOfTwoFormats);

}  // namespace
