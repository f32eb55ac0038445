// Raster operations on pictures of signs, each beside memcpy of the same picture.
#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "platform/picture/font.h"
#include "platform/picture/raster.h"

namespace platform {
namespace {

// Times block transfers and text drawing on bitmaps whose rows, columns and depth come from the
// benchmark's arguments, read by position. Each benchmark hands its operation to Measure, which
// makes target and source beforehand and leaves the timing to CompareWithMemcpy. Signs sets the
// sizes for the transfers; Text runs on the small one alone.
void Measure(benchmark::State& state, const auto& operation) {
    const int rows = static_cast<int>(state.range(0)), columns = static_cast<int>(state.range(1));
    const int bits = static_cast<int>(state.range(2));
    Bitmap to(columns, rows, bits), from(columns, rows, bits);
    CompareWithMemcpy(state, from, [&] { operation(to, from); });
}

void Copy(benchmark::State& state) {
    Measure(state, [](Bitmap& to, const Bitmap& from) {
        Blit(to, {0, 0, to.Width(), to.Height()}, from, {0, 0}, rop::S);
    });
}
// Source column 0 goes to target column 1, so at 1 bit each pixel lands in another bit of its byte
// and whole bytes can't simply be copied.
void CopyOneColumnAside(benchmark::State& state) {
    Measure(state, [](Bitmap& to, const Bitmap& from) {
        Blit(to, {1, 0, to.Width(), to.Height()}, from, {0, 0}, rop::S);
    });
}
// S | D depends on the old target too, so both pictures have to be read.
void Add(benchmark::State& state) {
    Measure(state, [](Bitmap& to, const Bitmap& from) {
        Blit(to, {0, 0, to.Width(), to.Height()}, from, {0, 0}, rop::S | rop::D);
    });
}
// Takes S where P is set and keeps D elsewhere; with half of the pattern filled, both cases occur.
void CopyThroughPattern(benchmark::State& state) {
    Bitmap pattern(8, 8, 1);
    Fill(pattern, {0, 0, 4, 8}, 1);
    Measure(state, [&](Bitmap& to, const Bitmap& from) {
        Blit(to, {0, 0, to.Width(), to.Height()}, from, {0, 0}, (rop::P & rop::S) | (~rop::P & rop::D),
             Brush::Pattern(pattern));
    });
}
// The mask takes the place of the source: a set bit gives the brush's colour, a clear one leaves
// the target.
void MaskInColor(benchmark::State& state) {
    Bitmap mask(static_cast<int>(state.range(1)), static_cast<int>(state.range(0)), 1);
    Measure(state, [&](Bitmap& to, const Bitmap&) {
        Blit(to, {0, 0, to.Width(), to.Height()}, mask, {0, 0}, (rop::P & rop::S) | (~rop::S & rop::D),
             Brush::Solid(5));
    });
}
void Text(benchmark::State& state) {
    FontRecord record;
    record.height = -16;
    const Font font(record);
    Bitmap mask(static_cast<int>(state.range(1)), static_cast<int>(state.range(0)), 1);
    Measure(state, [&](Bitmap&, const Bitmap&) { font.DrawMask(mask, 0, 0, "Gate 21  10:35"); });
}

// A small sign, a large one, and a screen in colour.
void Signs(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"rows", "columns", "bits"})->Args({16, 96, 1})->Args({80, 160, 24})->Args({480, 640, 24});
}
BENCHMARK(Copy)->Apply(Signs);
BENCHMARK(CopyOneColumnAside)->Apply(Signs);
BENCHMARK(Add)->Apply(Signs);
BENCHMARK(CopyThroughPattern)->Apply(Signs);
BENCHMARK(MaskInColor)->Apply(Signs);
BENCHMARK(Text)->Args({16, 96, 1});

}  // namespace
}  // namespace platform
