// What it takes to load one more picture of a sequence that is too long for its ring, for a sign of 64 by 512 bulbs:
// beside a copy of the picture, and as the part of a processor that 24 signs need at 30 pictures a second.
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "libs/datafile/datafile.h"
#include "platform/picture/cinepak.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"
#include "services/sign/perf_counters.h"
#include "services/sign/playing/sequence_loader.h"

namespace {

using namespace signservice;

// The ring in Load() has room for about 100 pictures, so 300 cannot all stay in it and the loader
// has to go on reading.
constexpr int kRows = 64, kColumns = 512, kPictures = 300;

void Check(bool succeeded) {
    // Works in every build, unlike assert, which matters because callers do the work itself inside
    // the argument.
    if (!succeeded) std::abort();
}

// Large letters that run across even ground.
bool IsInk(int x, int y, int number) {
    // Moves the pattern two columns to the left with each picture, so neighbouring pictures differ
    // and a codec has something to store.
    x += number * 2;
    // Cells are 12 columns by 16 rows. The first test picks the cells that carry a letter, the
    // second draws its strokes in blocks of 2 by 3 bulbs. In picture 0, row 0, the bulbs at
    // columns 0 and 1 are ink, 2 to 5 are ground, and 6 and 7 are ink again.
    return (y / 16 * 131 + x / 12 * 17) % 7 < 3 && (x % 12 / 2 + y % 16 / 3) % 3 == 0;
}

void DrawBulbs(std::span<std::byte> bulbs, const SignSize& sign, int number) {
    // Packed rows hold three bytes for a bulb, rows of a plane one. Dividing by the step turns a
    // place in the row into a column.
    const size_t rowBytes = IsPacked(sign.color) ? PackedRowBytes(kColumns, 24) : PlaneRowBytes(kColumns);
    const size_t step = IsPacked(sign.color) ? 3 : 1;
    // The remainder by kRows starts the picture again for each plane: with plane rows of 512
    // bytes, byte 32768 is in row 64, which becomes row 0 of the second plane. The planes are
    // therefore alike, and ink and ground are shades of grey.
    for (size_t i = 0; i < bulbs.size(); ++i)
        bulbs[i] = std::byte(
            IsInk(static_cast<int>(i % rowBytes / step), static_cast<int>(i / rowBytes % kRows), number) ? 0xFF : 0x40);
}

void SaveSequence(const char* path, const SignSize& sign, int compression) {
    CLxSequenceFile file;
    Check(file.OpenCreate(path, kRows, kColumns, sign.color, LX_LED));
    file.RiffHdr()->compression = compression;
    // Pictures count from 1, and adding at -1 must append: the check stops the run if a picture
    // gets another number than the one it is then fetched by.
    for (int number = 1; number <= kPictures; ++number) {
        Check(file.AddFrame(FourCC("grp "), -1) == number);
        // The cast to a reference throws if the new frame is not a picture frame, so no wrong
        // memory is drawn on.
        DrawBulbs({dynamic_cast<CLxGphFrame&>(*file.Frame(number)).BulbData(), sign.FrameBytes()}, sign, number);
    }
    Check(file.Update());
}

// Draws the same moving letters as the sequences, but in two colours, and encodes each picture
// with Cinepak, which is what the handler "cvid" announces.
void SaveVideo(const char* path, int width, int height) {
    platform::Clip clip;
    clip.width = width;
    clip.height = height;
    clip.handler = "cvid";
    for (int number = 0; number < kPictures; ++number) {
        platform::Bitmap picture(width, height, 24);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) SetPixel(picture, x, y, IsInk(x, y, number) ? 0xFFFFFF : 0x402010);
        clip.pictures.push_back(platform::EncodeCinepak(picture));
    }
    Check(platform::WriteWhole(path, clip.File()) == 0);
}

// A video width of 0 makes Load() write a sequence; otherwise it writes a video and the
// compression has no effect.
struct Kind {
    const char* name;
    tag_LX_SIGN_COLOR color;
    int compression;
    int videoWidth, videoHeight;  // 0 for sequences
};
// The place in this table is the argument of the benchmark, so a new kind at the end is picked up
// by DenseRange below.
constexpr Kind kKinds[] = {{"planes, raw", LX_RGB16M, LX_COMPRESS_OFF, 0, 0},
                           {"planes, lossless", LX_RGB16M, LX_COMPRESS_LOSSLESS, 0, 0},
                           {"planes, lossy", LX_RGB16M, LX_COMPRESS_LOSSY, 0, 0},
                           {"packed, raw", LX_RGB16MB, LX_COMPRESS_OFF, 0, 0},
                           {"packed, lossless", LX_RGB16MB, LX_COMPRESS_LOSSLESS, 0, 0},
                           {"packed, lossy", LX_RGB16MB, LX_COMPRESS_LOSSY, 0, 0},
                           {"planes, video of the same size", LX_RGB16M, 0, kColumns, kRows},
                           {"packed, video of the same size", LX_RGB16MB, 0, kColumns, kRows},
                           {"packed, video of 640 by 480", LX_RGB16MB, 0, 640, 480}};

// Of this process, whose threads read and unpack: other programs may run meanwhile.
double ProcessorSeconds() {
    timespec time;
    // This clock adds up the processor time of all threads of the process. Time spent blocked, as
    // in waiting for a read, does not count.
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// One after another, as pictures come, so that none is in the processor's cache.
double CopySeconds(size_t size) {
    // Filling both buffers touches their memory before the clock starts; otherwise the first
    // access to the pages would count as copying.
    std::vector<std::byte> from(size * kPictures, std::byte(1)), to(size * kPictures, std::byte(2));
    const double start = ProcessorSeconds();
    for (size_t at = 0; at < from.size(); at += size) std::memcpy(&to[at], &from[at], size);
    // Makes the compiler treat the copies as used, so that it cannot leave them out.
    benchmark::ClobberMemory();
    return (ProcessorSeconds() - start) / kPictures;
}

void Load(benchmark::State& state) {
    const Kind& kind = kKinds[state.range(0)];
    state.SetLabel(kind.name);
    platform::TestRoot root;
    const SignSize sign{kRows, kColumns, kind.color};
    const char* path = kind.videoWidth ? "C:\\Bench.avi" : "C:\\Bench.SQX";
    if (kind.videoWidth)
        SaveVideo(path, kind.videoWidth, kind.videoHeight);
    else
        SaveSequence(path, sign, kind.compression);

    // The event and the slot are declared before the ring, and the ring before the loader, so what
    // is used outlives its user when the function ends.
    platform::Event filled;
    PerfSlot slot{};
    PerfSlot* counters = &slot;
    FrameRing ring(filled, counters);
    // Room for 100 pictures with 112 bytes beside each, and one chunk of the largest size on top.
    Check(ring.SetSize((sign.FrameBytes() + 112) * 100 + MaxChunkBytes(sign), 0));
    SequenceLoader loader(sign, 30, ring);
    loader.Play(path, {});

    // A picture is taken whenever the loader has to wait, as signs do.
    const double start = ProcessorSeconds();
    // An iteration is one call of the loader, not one picture. If a read is under way, the loop
    // sleeps until it is done; if the loader has to wait for another reason, taking a picture
    // makes room in the ring; otherwise it is called again at once.
    for (auto _ : state) {
        const int wait = loader.LoadFrames();
        if (loader.IsReading())
            loader.HasRead().Wait();
        else if (wait)
            ring.GetRingFrame();
    }
    // Divides by the pictures that the loader counted itself, since the number of iterations says
    // little about them. Writing the file and Play() lie before the start.
    const double perPicture = (ProcessorSeconds() - start) / slot.framesLoaded;
    state.counters["memcpys"] = perPicture / CopySeconds(sign.FrameBytes());
    state.counters["microseconds"] = perPicture * 1e6;
    // 24 signs at 30 pictures are 720 pictures a second: at 50 microseconds each, 0.036 of a
    // processor.
    state.counters["processors"] = perPicture * 24 * 30;
}

// DenseRange includes its last value, hence the - 1. The fixed number of iterations keeps the
// library from calling Load() again and again to find one, which would write the file each time.
BENCHMARK(Load)->DenseRange(0, std::size(kKinds) - 1)->Iterations(20000);

}  // namespace
