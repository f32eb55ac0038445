// How long stored pictures take to expand, beside a copy of the same picture, and how long work on the longest sequence
// takes, beside what it comes down to.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "common/bulb_layout.h"
#include "libs/datafile/datafile.h"
#include "platform/testing/test_root.h"

namespace {

constexpr char kPath[] = "C:\\Bench.SQX";

// Work and yardstick take turns, so that other work of the machine slows both.
void Compare(benchmark::State& state, const char* ratio, const auto& work, const auto& yardstick) {
    double working = 0, measuring = 0;
    for (auto _ : state) {
        const double taken = Seconds(work);
        state.SetIterationTime(taken);
        working += taken;
        measuring += Seconds(yardstick);
    }
    state.counters[ratio] = working / measuring;
}

void Check(bool succeeded) {
    if (!succeeded) std::abort();
}

// Large letters on an even ground, pixel by pixel.
std::vector<uint8_t> Letters(size_t size, size_t rowBytes, size_t pixelBytes) {
    std::vector<uint8_t> picture(size);
    for (size_t i = 0; i < size; ++i) {
        const size_t row = i / rowBytes, pixel = i % rowBytes / pixelBytes;
        const bool isInk = (row / 16 * 131 + pixel / 12 * 17) % 7 < 3 && (pixel % 12 / 2 + row % 16 / 3) % 3 == 0;
        picture[i] = isInk ? 0xFF : static_cast<uint8_t>(row / 8 * 4 & 0x40);
    }
    return picture;
}

// Fine patterns of few values, with other ones strewn in.
std::vector<uint8_t> Pattern(size_t size, int values) {
    std::mt19937 random;
    std::vector<uint8_t> picture(size);
    for (uint8_t& byte : picture) {
        byte = static_cast<uint8_t>(random() % 16 ? random() % values * 0x55 : random());
    }
    return picture;
}

struct Method {
    const char* name;
    tag_LX_BULB_COMPRESS_TYPE method;
    tag_LX_SIGN_COLOR color;
    int level;
    int patternValues;  // 0 for letters
};
constexpr Method kMethods[] = {{"raw", LX_BULB_RAW, LX_RGB16M, LX_COMPRESS_OFF, 0},
                               {"RLE", LX_BULB_RLE, LX_RGB16M, LX_COMPRESS_LOSSLESS, 0},
                               {"Top4", LX_BULB_TOP4, LX_RGB16M, LX_COMPRESS_LOSSY, 4},
                               {"Top2", LX_BULB_TOP2, LX_RGB16M, LX_COMPRESS_LOSSY, 2},
                               {"Top1", LX_BULB_TOP1, LX_RGB16M, LX_COMPRESS_LOSSY, 1},
                               {"RLE of words", LX_BULB_RLE_WORD, LX_RGB32KB, LX_COMPRESS_LOSSLESS, 0},
                               {"RGB24", LX_BULB_RGB24, LX_RGB16MB, LX_COMPRESS_LOSSLESS, 0},
                               {"Cinepak", LX_BULB_CINEPAK, LX_RGB16MB, LX_COMPRESS_LOSSY, 0},
                               {"XOR-RLE", LX_BULB_XOR_RLE, LX_RGB16M, LX_COMPRESS_LOSSLESS, 0}};

// A picture of 240 by 320 lamps, as a player expands it.
void Expand(benchmark::State& state) {
    const Method& method = kMethods[state.range(0)];
    state.SetLabel(method.name);
    constexpr uint32_t kRows = 240, kColumns = 320;
    const size_t size = BulbBytes(kRows, kColumns, method.color);
    const size_t pixelBytes = IsPacked(method.color) ? PlanesOf(method.color) / 8 : 1;
    const std::vector<uint8_t> picture =
        method.patternValues ? Pattern(size, method.patternValues) : Letters(size, size / kRows, pixelBytes);

    platform::TestRoot root;
    CLxSequenceFile file;
    Check(file.OpenCreate(kPath, kRows, kColumns, method.color, LX_LED) && file.AddFrame(FourCC("grp "), 1) == 1);
    file.RiffHdr()->compression = method.level;
    std::memcpy(dynamic_cast<CLxGphFrame&>(*file.Frame(1)).BulbData(), picture.data(), size);
    Check(file.Update() && file.Open(kPath, LxOpenRead));
    CLxBulbData& stored = *dynamic_cast<CLxGphFrame&>(*file.Frame(1)).GetBulbObj();
    // Nobody writes differences from the picture before, but they look like any other run codes.
    if (method.method == LX_BULB_XOR_RLE) stored.SetCompressMethod(LX_BULB_XOR_RLE);
    Check(stored.GetCompressMethod() == method.method);

    std::vector<std::byte> expanded(size + 10), copy(size);
    Compare(
        state, "times_memcpy", [&] { stored.CopyEx(expanded, 0, 1); },
        [&] { std::memcpy(copy.data(), picture.data(), size); });
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * size));
}

// On a small sign, so that the frames weigh more than their pictures.
void SaveFrames(CLxSequenceFile& file, int frames, const char* path = kPath) {
    Check(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
    while (file.FrameCount() < frames) Check(file.AddFrame(FourCC("grp "), -1) > 0);
    Check(file.Update());
}

// Open, take that frame and close.
void Open(benchmark::State& state, LxOpenFlags mode, int frame) {
    platform::TestRoot root;
    CLxSequenceFile file;
    SaveFrames(file, CLxSequenceFile::kMaxFrames);
    file.Close();
    std::string bytes;
    Check(platform::ReadWhole(kPath, bytes) == 0);
    std::string copy(bytes);
    auto open = [&] {
        Check(file.Open(kPath, mode) && file.Frame(frame));
        file.Close();
    };
    Compare(state, "times_memcpy", open, [&] { std::memcpy(copy.data(), bytes.data(), bytes.size()); });
}

// A frame comes and goes at the front, beside the same in a sequence of ten.
void InsertAtFront(benchmark::State& state) {
    platform::TestRoot root;
    CLxSequenceFile file, shortFile;
    SaveFrames(shortFile, 10, "C:\\Short.SQX");
    SaveFrames(file, CLxSequenceFile::kMaxFrames - 1);
    auto insert = [](CLxSequenceFile& into) { Check(into.AddFrame(FourCC("grp "), 1) == 1 && into.RemoveFrame(1)); };
    Compare(
        state, "times_short_sequence", [&] { insert(file); }, [&] { insert(shortFile); });
}

// Beside writing the same bytes as safely.
void Save(benchmark::State& state) {
    platform::TestRoot root;
    CLxSequenceFile file;
    SaveFrames(file, CLxSequenceFile::kMaxFrames);
    std::string bytes;
    Check(platform::ReadWhole(kPath, bytes) == 0);
    Compare(
        state, "times_plain_file", [&] { Check(file.Update()); },
        [&] { Check(platform::WriteWhole("C:\\Plain.SQX", bytes) == 0); });
}

// ---- A film: 2,000 pictures of 512 by 1,024 lamps

constexpr char kFilm[] = "C:\\Film.SQX";

void SaveFilm(CLxSequenceFile& film) {
    constexpr uint16_t kRows = 512, kColumns = 1024;
    Check(film.OpenCreate(kFilm, kRows, kColumns, LX_RGB16M, LX_LED));
    film.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
    const std::vector<uint8_t> picture = Letters(BulbBytes(kRows, kColumns, LX_RGB16M), kColumns / 8, 1);
    FrameBatch batch(film);
    batch.Make([&, number = 0]() mutable -> FrameBatch::Work {
        if (++number > 2000) return {};
        return [&, number](LooseFrame& frame) {  // it runs to the left
            std::byte* bulbs = frame.Begin<CLxGphFrame>().BulbData();
            std::memcpy(bulbs, &picture[static_cast<size_t>(number)], picture.size() - static_cast<size_t>(number));
        };
    });
    batch.Insert(1);
    Check(film.FrameCount() == 2000 && film.Update());
}

// Without waiting for the disk, as a working copy is made.
void CopyFilm() {
    platform::File from, to;
    Check(!from.Open(kFilm, platform::Access::Read, platform::Share::ReadWrite) &&
          !to.Open("C:\\Temp\\Copy", platform::Access::ReadWrite, platform::Share::None,
                   platform::Disposition::CreateAlways));
    std::vector<std::byte> piece(1 << 20);
    for (size_t got = 1; got > 0;) Check(!from.Read(piece.data(), piece.size(), got) && !to.Write(piece.data(), got));
    to.Close();
    platform::Delete("C:\\Temp\\Copy");
}

void OpenFilm(benchmark::State& state) {
    platform::TestRoot root;
    CLxSequenceFile film;
    SaveFilm(film);
    film.Close();
    const auto open = [&] {
        Check(film.Open(kFilm, LxOpenEdit));
        film.Close();
    };
    Compare(state, "times_copy", open, CopyFilm);
}

// It was just opened, and one frame of it has changed. Beside writing the same bytes as safely.
void SaveFilmAgain(benchmark::State& state) {
    platform::TestRoot root;
    CLxSequenceFile film;
    SaveFilm(film);
    film.Close();
    std::string bytes;
    Check(platform::ReadWhole(kFilm, bytes, UINT32_MAX) == 0);
    double saving = 0, writing = 0;
    for (auto _ : state) {
        Check(film.Open(kFilm, LxOpenEdit));
        dynamic_cast<CLxGphFrame&>(*film.FrameToDraw(1000)).BulbData()[7] ^= std::byte{1};
        const double taken = Seconds([&] { Check(film.Update()); });
        state.SetIterationTime(taken);
        saving += taken;
        writing += Seconds([&] { Check(platform::WriteWhole("C:\\Plain.SQX", bytes) == 0); });
    }
    state.counters["times_plain_file"] = saving / writing;
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * bytes.size()));
}

BENCHMARK(OpenFilm)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(SaveFilmAgain)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Expand)->DenseRange(0, std::size(kMethods) - 1)->UseManualTime();
BENCHMARK_CAPTURE(Open, ToRead, LxOpenRead, 1)->UseManualTime();
BENCHMARK_CAPTURE(Open, ToReadTheLastFrame, LxOpenRead, CLxSequenceFile::kMaxFrames)->UseManualTime();
BENCHMARK_CAPTURE(Open, ToEdit, LxOpenEdit, 1)->UseManualTime();
BENCHMARK(InsertAtFront)->UseManualTime();
BENCHMARK(Save)->UseManualTime();

}  // namespace
