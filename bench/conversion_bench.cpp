// How long a picture takes on its way into a sequence of its own, among many that are converted together, beside
// reading and scaling it alone. Both use all processors.
#include <atomic>
#include <thread>

#include <benchmark/benchmark.h>

#include "apps/converter/engine/convert_engine.h"
#include "bench/timing.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/testing/test_root.h"

namespace {

using namespace platform;

constexpr int kFiles = 200;
// Both the number of iterations and the divisor of the time for a picture, so the two can't drift
// apart.
constexpr int kRounds = 5;

// A ramp over each 3,000 bytes with some grain on it, shifted by the number so that no two
// neighbouring files are alike. Sums above 255 wrap: byte 2,999 of picture 10 is 249 + 1 + 10 =
// 260, which is stored as 4.
std::string Photo(int width, int height, int number) {
    Bitmap picture(width, height, 24);
    for (size_t i = 0; i < picture.Size(); ++i)
        picture.Data()[i] = static_cast<uint8_t>(i % 3000 / 12 + (i * 7919 >> 8) % 16 + static_cast<size_t>(number));
    return WritePicture(picture, PictureFormat::Jpeg);
}

// The threads draw indexes from one atomic counter, so each file is read once and a slow one holds
// up only its own thread. The function returns when the vector has joined them all; the counter is
// declared before it and so outlives them.
void ReadAndScale(const converter::ConvertOrder& order) {
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i) {
        threads.emplace_back([&] {
            for (size_t index; (index = next++) < order.files.size();) {
                std::string problem;
                const auto source = ImportSource::Open(Join(order.sourceFolder, order.files[index]), problem);
                FrameMaker maker(order.sign);
                maker.SetPicture(source->Picture(1));
                benchmark::DoNotOptimize(maker.Make(order.settings.capture));
            }
        });
    }
}

void Convert(benchmark::State& state) {
    const TestRoot root;
    MakeFolder("C:\\In");
    MakeFolder("C:\\Out");
    converter::ConvertOrder order{
        .sourceFolder = "C:\\In", .files = {}, .destination = "C:\\Out", .sign = {80, 160, LX_RGB16M}, .settings = {}};
    order.settings.keepsArea = true;
    order.settings.capture.area = {0, 0, 100, 100, SizeMode::Percent};
    for (int i = 0; i < kFiles; ++i) {
        order.files.push_back(std::to_string(i) + ".jpg");
        WriteWhole(Join(order.sourceFolder, order.files.back()),
                   Photo(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), i));
    }
    // Each round has an engine of its own, but the folder keeps what earlier rounds made. The
    // callback answers the question about overwriting, so no round waits for a person.
    const auto convert = [&] {
        converter::CConvertEngine engine(order, [](const std::string&) {
            return converter::CConvertEngine::OverwriteAnswer{true, true};
        });
        engine.Convert();
        if (!engine.IsComplete()) state.SkipWithError("Not converted");
    };
    const TimesInTurns times = MeasureInTurns(state, convert, [&] { ReadAndScale(order); });
    // The work's seconds are summed over all rounds: 10 s would be 10,000 ms / 5 / 200 = 10 ms a
    // picture.
    state.counters["ms a picture"] = times.work * 1000 / kRounds / kFiles;
    state.counters["readings"] = times.work / times.yardstick;
}
// The arguments reach Convert as range(0), the width, and range(1), the height.
BENCHMARK(Convert)
    ->ArgNames({"width", "height"})
    ->Args({640, 480})
    ->Args({1600, 1200})
    ->Args({4000, 3000})
    ->Iterations(kRounds)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
