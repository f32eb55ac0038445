// What playing costs on a sign of 64 x 512 bulbs in 16 million colours, in copies of its picture. For effects, "steps"
// compares a step of the player with the bare effect.
#include <cstring>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "bench/timing.h"
#include "libs/datafile/bulb_codecs.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/sequence_testing.h"
#include "libs/playback/data_fields.h"
#include "libs/playback/frame_player.h"
#include "libs/playback/frame_source.h"
#include "libs/playback/window_merge.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"
#include "platform/files/file.h"
#include "platform/picture/picture_testing.h"
#include "platform/testing/test_root.h"

namespace {

constexpr SignSize kSign{64, 512, LX_RGB16MB};

struct Pictures {
    platform::Bitmap picture = platform::Gradient(512, 64);
    // The buffers take their size from the picture, and two of them copy the first, so the order
    // of the members matters.
    std::vector<std::byte> shown = std::vector<std::byte>(picture.Size()), out = shown, work = shown;

    // A view into the picture, not a copy: it holds as long as this object does.
    std::span<const std::byte> Frame() const { return std::as_bytes(std::span(picture.Data(), picture.Size())); }
};

void Entry(benchmark::State& state, int32_t effect) {
    Pictures p;
    const uint32_t steps = TransDisplayedSteps(effect, kSign.rows, kSign.columns, 1);
    const FramePlan plan{.entry = {effect, steps}, .hold = {}, .exit = {}, .holdTime = 1};
    FramePlayer player(kSign);
    const auto play = [&] {
        while (!player.Next(p.shown, p.out)) player.Begin(plan, p.Frame(), nullptr);
        // What was made becomes what is shown, the ground on which the next step builds.
        p.shown.swap(p.out);
    };
    uint32_t step = 0;
    const double bare = BestSeconds([&] {
        // Goes round the same steps as the player: with 512 steps, call 513 draws step 1. It uses
        // the same buffers, so the two differ by the work of the player.
        TransGdiRenderEffect(kSign.rows, kSign.columns, 24, effect, step++ % steps, 1,
                             {p.shown.data(), p.out.data(), p.picture.Data(), p.work.data()});
        p.shown.swap(p.out);
    });
    // A value of 1.2 says that the player adds a fifth to the bare effect.
    state.counters["steps"] = BestSeconds(play) / bare;
    CompareWithMemcpy(state, p.picture, play);
}
BENCHMARK_CAPTURE(Entry, Change, kTransChange);
BENCHMARK_CAPTURE(Entry, ScrollLeft, kTransScrollLeft);
BENCHMARK_CAPTURE(Entry, Coalesce, kTransCoalesce);
BENCHMARK_CAPTURE(Entry, Fade, kTransFade);

void Twinkle(benchmark::State& state) {
    Pictures p;
    FramePlayer player(kSign);
    // The hold has so many steps that it does not run out during the benchmark, which is why the
    // result of Next() needs no look and no new Begin().
    player.Begin({.entry = {}, .hold = {kHoldTwinkle, UINT32_MAX}, .exit = {}, .holdTime = 1}, p.Frame(), nullptr);
    CompareWithMemcpy(state, p.picture, [&] { player.Next(p.shown, p.out); });
}
BENCHMARK(Twinkle);

void Window(benchmark::State& state) {
    Pictures p;
    // The window is as large as the sign and starts at its corner, so the whole picture is merged.
    CompareWithMemcpy(state, p.picture, [&] { MergeWindow(p.out, kSign, p.Frame(), kSign, 0, 0); });
}
BENCHMARK(Window);

// Frames out of a sequence, one after another: pictures that stand for themselves, or say what differs from the one
// before.
void Frames(benchmark::State& state, int32_t method) {
    constexpr char kPath[] = "C:\\A.SQX";
    constexpr uint32_t kFrames = 30;
    Pictures p;
    std::vector<std::byte> previous(kSign.FrameBytes());
    std::vector<std::pair<int, std::string>> stored;
    for (uint32_t i = 0; i < kFrames; ++i) {
        std::vector<std::byte> picture(kSign.FrameBytes());
        // The even band loses 1000 bytes at either end with each picture, so neighbours differ in
        // 2000 bytes. With 64 * 512 * 3 = 98,304 bytes, picture 29 still has 40,304 left; many
        // more pictures would make the ends cross.
        std::fill(picture.begin() + i * 1000, picture.end() - i * 1000, std::byte{200});
        // Starts as a copy, so the raw method needs no step of its own.
        std::vector<std::byte> code = picture;
        if (method == LX_BULB_RLE) CompressRLE(picture, code);
        if (method == LX_BULB_XOR_RLE) CompressXOR_RLE(picture, previous, code);
        // The first picture has none before it and is stored raw whatever the method. The others
        // may need the one before to be unpacked.
        stored.emplace_back(
            i ? method : int{LX_BULB_RAW},
            std::string(reinterpret_cast<char*>((i ? code : picture).data()), (i ? code : picture).size()));
        // Keeps the plain picture, not its code, because the next one is compared with the bulbs.
        previous = picture;
    }
    const platform::TestRoot root;
    if (platform::WriteWhole(kPath, Foreign(stored, kSign))) return state.SkipWithError("no file");
    std::vector<std::byte> memory(MaxChunkBytes(kSign));
    const auto source = FrameSource::Open(kPath, kSign, memory);
    uint32_t number = 0;
    // Asks for 1 to 30 in order and then for 1 again. The order matters for pictures that say what
    // differs, and the way back is possible because picture 1 is raw.
    CompareWithMemcpy(state, p.picture, [&] { source->Frame(number++ % kFrames + 1); });
}
BENCHMARK_CAPTURE(Frames, Raw, LX_BULB_RAW);
BENCHMARK_CAPTURE(Frames, RLE, LX_BULB_RLE);
BENCHMARK_CAPTURE(Frames, OnTheOneBefore, LX_BULB_XOR_RLE);

// A scoreboard of eight texts beside a clock. Between their changes only the looking for them costs.
struct Scoreboard final : LiveData {
    Scoreboard() {
        settings.SetSizeAndColor(kSign.rows, kSign.columns, kSign.color);
        frame.SetBulbCompInfoPtr(&settings);
        // The settings give the frame its size, the empty frame is copied into the memory, and
        // then the frame works on that memory. Fields can be filled in after that, and the memory
        // must neither move nor go while the frame is in use.
        memory.resize(frame.BytesRequired(1, 1));
        frame.CopyEx(memory, 1, 1);
        frame.AttachToFile(memory);
        for (uint16_t i = 0; i < 9; ++i) {
            tag_LX_DATA_FLD& field = frame.DataHdr()->fields[i];
            field.kind = i < 8 ? 1 : 2;
            // Three rows by three columns: field 5 stands at row 41, column 161. Field 8, the
            // clock, comes last, at row 41, column 321.
            field.row = static_cast<uint16_t>(1 + i % 3 * 20);
            field.column = static_cast<uint16_t>(1 + i / 3 * 160);
            field.textColor = platform::kWhite;
            // The texts take ten characters each, one behind the other: text 0 from place 1, text
            // 5 from place 51.
            if (i < 8) field.source = {static_cast<uint16_t>(1 + 10 * i), 10};
        }
        fields.Begin(frame);
    }

    // Despite its name it clears nothing, so a changing board reports a change at every look.
    bool TestAndClearChange(uint32_t) override { return isChanged; }
    bool GetData(uint32_t, uint32_t offset, uint32_t length, std::string& text) override {
        // Repeats one digit that moves on with the count of changes: at offset 11 after 3 changes
        // it is '4'. A text that is drawn again is therefore a different one.
        text.assign(length, static_cast<char>('0' + (offset + changes) % 10));
        return true;
    }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }

    SLxBulbCompInfo settings;
    std::vector<std::byte> memory;
    CLxDataFrame frame;
    bool isChanged = false;
    uint32_t changes = 0;
    // Declared last, because it is given this object as its source of data; Begin() follows once
    // the frame is filled in.
    DataFields fields{*this, "C:", kSign};
};

void Fields(benchmark::State& state, bool isChanging) {
    Pictures p;
    Scoreboard board;
    // The full drawing is done once before the measurement, while nothing counts as changed. The
    // measured calls pass false and build on its result.
    board.fields.DrawFields(p.out, p.Frame(), true);
    board.isChanged = isChanging;
    CompareWithMemcpy(state, p.picture, [&] {
        // Adds 1 on a changing board and 0 on a still one.
        board.changes += isChanging;
        board.fields.DrawFields(p.out, p.Frame(), false);
    });
}
BENCHMARK_CAPTURE(Fields, Still, false);
BENCHMARK_CAPTURE(Fields, Changing, true);

}  // namespace
