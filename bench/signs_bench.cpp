// What a full service costs: 24 signs of 64 x 512 bulbs in 16 million colours play at 30 pictures a second, each from
// its file to its virtual card. The yardstick is one copy of every picture.
#include <cstdio>
#include <string>
#include <vector>

#include "bench/processor_time.h"
#include "bench/timing.h"
#include "libs/transitions/effects.h"
#include "services/sign/frame_gen.h"
#include "services/sign/sign_testing.h"

namespace {

constexpr int kSigns = 24;
constexpr int kSeconds = 5;

struct Counts {
    uint32_t written = 0, late = 0, starved = 0;

    explicit Counts(const ServiceContext& service) {
        for (const auto& sign : service.signs) {
            written += sign->Counters()->framesWritten;
            late += sign->Counters()->framesLate;
            starved += sign->Counters()->framesStarved;
        }
    }
};

void Play(SignComputer& computer, const char* name, int32_t effect, int32_t hold) {
    const std::string path = "C:\\" + std::string(name) + ".SQX";
    const SignConfig config = computer.ConfigOf("Sign1");
    SaveSequence(path, config, 8, [&](int number, CLxGphFrame& frame) {
        std::byte* bulbs = frame.BulbData();
        for (size_t i = 0; i < config.FrameBytes(); ++i) bulbs[i] = std::byte(i * static_cast<size_t>(number) / 61);
        tag_LX_GRP_HDR& header = *frame.GphHdr();
        header.entryEffect = effect;
        header.entryMultiplier = 4;
        header.holdEffect = hold;
        header.holdTime = hold ? 600 : 4;
    });
    for (const auto& sign : computer.Service().signs) sign->PlaySequence(path, LX_PLAY_CONTINUOUS, 0, Store::No);
    platform::Sleep(2000);
    const Counts before(computer.Service());
    auto start = ProcessorSeconds();
    platform::Sleep(kSeconds * 1000);
    const auto end = ProcessorSeconds();
    const Counts after(computer.Service());
    double processor = 0;
    for (const auto& [thread, seconds] : end) processor += (seconds - start[thread]) / kSeconds;

    std::vector<char> from(config.FrameBytes()), to(config.FrameBytes());
    benchmark::DoNotOptimize(to.data());
    const double copy = BestSeconds([&] { std::memcpy(to.data(), from.data(), from.size()); });
    const double pictures = double(after.written - before.written) / kSeconds;
    std::printf("%-12s%4.0f pictures a second%6.2f processors%6.0f copies each%5u late%5u starved  ", name, pictures,
                processor, processor / pictures / copy, after.late - before.late, after.starved - before.starved);
    for (const auto& [thread, seconds] : end) {
        const double part = (seconds - start[thread]) / kSeconds / processor;
        if (part > 0.01) std::printf(" %s %.0f%%", thread.c_str(), 100 * part);
    }
    std::printf("\n");
}

}  // namespace

int main() {
    for (const tag_LX_SIGN_COLOR color : {LX_RGB16M, LX_RGB16MB}) {
        std::printf("%s\n", kSignColorNames[color]);
        SignComputer computer;
        for (int i = 1; i <= kSigns; ++i) computer.SetSign("Sign" + std::to_string(i), {64, 512, color, LX_LED, true});
        for (int i = 1; i <= kSigns; ++i) computer.StartSign("Sign" + std::to_string(i));
        computer.Resume();
        for (const auto& sign : computer.Service().signs) {
            for (bool isRunning = false; !isRunning; platform::Sleep(100)) {
                platform::Guard guard(sign->Lock());
                isRunning = sign->FrameGen().IsRunning();
            }
        }
        Play(computer, "Video", kTransChange, 0);
        Play(computer, "ScrollLeft", kTransScrollLeft, 0);
        Play(computer, "Coalesce", kTransCoalesce, 0);
        Play(computer, "Fade", kTransFade, 0);
        Play(computer, "Twinkle", kTransChange, kHoldTwinkle);
    }
}
