// What films cost beside what has to be done for them: a sequence of 512 by 256 bulbs that is exported, beside its
// pictures packed or copied one after another by a single processor, and a film that is read, beside copies of its
// pictures.
#include <cstdlib>
#include <cstring>
#include <vector>

#include <benchmark/benchmark.h>
#include <fcntl.h>

#include "apps/designer/export/film.h"
#include "bench/timing.h"
#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/datafile.h"
#include "platform/base/descriptor.h"
#include "platform/picture/cinepak.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_file.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Bitmap;
using platform::VideoPacking;

constexpr int kPictures = 100;
// Rows come first: 256 high and 512 wide.
constexpr SignSize kSign{256, 512, LX_RGB16M};

// Unlike assert, this still evaluates its argument and stops the program in a release build, so
// calls that do the work can stand inside it.
void Check(bool succeeded) {
    if (!succeeded) std::abort();
}

// Soft ground with letters that move.
Bitmap Picture(int width, int height, int number) {
    Bitmap picture(width, height, 24);
    for (int y = 0; y < height; ++y) {
        uint8_t* pixel = platform::Pixels(picture).Row(y);
        for (int x = 0; x < width; ++x, pixel += 3) {
            // Cells of 12 by 16 pixels are inked by a remainder of 7, and of each inked cell rows
            // 0 to 2 and 9 to 11. Adding number * 2 moves the pattern two pixels to the left from
            // one picture to the next.
            const bool isInk = (y / 16 * 131 + (x + number * 2) / 12 * 17) % 7 < 3 && y % 16 / 3 % 3 == 0;
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<uint8_t>(isInk ? 255 : x * 100 / width + y * 50 / height * i);
        }
    }
    return picture;
}

void Export(benchmark::State& state) {
    const auto packing = static_cast<VideoPacking>(state.range(0));
    platform::TestRoot root;
    CLxSequenceFile file;
    Check(file.OpenCreate("C:\\Bench.SQX", kSign.rows, kSign.columns, kSign.color, LX_LED));
    std::vector<Bitmap> pictures;
    for (int number = 1; number <= kPictures; ++number) {
        // Frames count from 1, and the check holds the number of the new frame to that of the
        // loop, which the next line uses to fetch it.
        Check(file.AddFrame(FourCC("grp "), -1) == number);
        auto& frame = dynamic_cast<CLxGphFrame&>(*file.Frame(number));
        const Bitmap picture = Picture(kSign.columns, kSign.rows, number);
        ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), frame.BulbData(), kSign.FrameBytes(),
                        kSign.rows, kSign.columns, kSign.color);
        frame.GphHdr()->holdTime = 4;
        // Taken back from the bulbs and not from the drawn picture, so that the yardstick handles
        // what the sign shows.
        pictures.push_back(ShownBulbs({{kSign.rows, kSign.columns, kSign.color}, frame.BulbData()}));
    }
    const auto work = [&] {
        StillServiceData live;
        // A file without a name, which vanishes when film goes out of scope, so each round writes
        // to a fresh one and leaves nothing behind.
        const platform::OwnedFd film(open("/tmp", O_RDWR | O_TMPFILE, 0600));
        // Asked during the export whether to go on; it never stops it.
        const auto goesOn = [](int) { return true; };
        Check(!designer::WriteFilm(file, "C:\\Bench.SQX", live, {30, packing}, *film, goesOn));
    };
    std::vector<uint8_t> copy(pictures[0].Size());
    const auto yardstick = [&] {
        for (const Bitmap& picture : pictures) {
            if (packing == VideoPacking::None)
                std::memcpy(copy.data(), picture.Data(), picture.Size());
            else
                benchmark::DoNotOptimize(WritePng(picture));
            // Each copy overwrites the one before, so without this the compiler could leave copies
            // out.
            benchmark::ClobberMemory();
        }
    };
    const TimesInTurns times = MeasureInTurns(state, work, yardstick);
    // The counter is named after its yardstick. With packing, 0.25 means that the export took a
    // quarter of the time one thread needs to write the pictures as PNG.
    state.counters[packing == VideoPacking::None ? "memcpys" : "of_one_processor"] = times.work / times.yardstick;
}
// The argument becomes the VideoPacking in Export. Five rounds are fixed, as each goes through 100
// pictures.
BENCHMARK(Export)->Arg(0)->Arg(1)->ArgName("packing")->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

void Read(benchmark::State& state, const char* handler) {
    platform::Clip clip;
    clip.width = 1280;
    clip.height = 720;
    clip.handler = handler;
    for (int number = 0; number < kPictures; ++number) {
        const Bitmap picture = Picture(clip.width, clip.height, number);
        // Raw and JPEG pictures are chosen by their handler; any other handler gets Cinepak data,
        // so a new format needs a branch here.
        clip.pictures.push_back(clip.handler == "DIB " ? platform::Clip::Raw(picture)
                                : clip.handler == "MJPG"
                                    ? WritePicture(picture, platform::PictureFormat::Jpeg, {.quality = 85})
                                    : platform::EncodeCinepak(picture));
    }
    const std::string bytes = clip.File();
    // Blank, as the time of a copy depends on the size and not on what is in it.
    const Bitmap picture(clip.width, clip.height, 24);
    std::vector<uint8_t> copy(picture.Size());
    const bool isForThreads = state.range(0);
    const auto work = [&] {
        // Opened anew in each round, so that nothing the film keeps from earlier decoding helps
        // the next round. The cost of opening is part of the time.
        const auto film = platform::VideoFile::Open(bytes);
        for (uint32_t number = 0; number < kPictures; ++number) {
            // Two ways to the same picture: Decode, whose result is turned into a bitmap in a
            // second step, or Picture, which does it in one call.
            if (isForThreads)
                benchmark::DoNotOptimize(film->Decode(number)->ToBitmap());
            else
                benchmark::DoNotOptimize(film->Picture(number));
        }
    };
    const auto yardstick = [&] {
        for (int number = 0; number < kPictures; ++number) {
            std::memcpy(copy.data(), picture.Data(), picture.Size());
            benchmark::ClobberMemory();
        }
    };
    const TimesInTurns times = MeasureInTurns(state, work, yardstick);
    state.counters["memcpys"] = times.work / times.yardstick;
}
// Shared by the three formats, so that their figures can be set side by side.
void Ways(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(0)->Arg(1)->ArgName("for_threads")->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(Read, Uncompressed, "DIB ")->Apply(Ways);
BENCHMARK_CAPTURE(Read, Jpeg, "MJPG")->Apply(Ways);
BENCHMARK_CAPTURE(Read, Cinepak, "cvid")->Apply(Ways);

}  // namespace
