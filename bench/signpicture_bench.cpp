// Whether a sign of 256 x 512 lamps in 16 million colours keeps up with a key that is held down: at each repeat of the
// key a lit module moves on, and the whole sign is painted and sent. The yardstick are bare calls with pictures that
// are there already. What counts is what the lamps show, and how long after the key.
#include <algorithm>
#include <cstdio>
#include <functional>
#include <optional>
#include <vector>

#include "bench/timing.h"
#include "driver/card/sign_view.h"
#include "libs/signclient/signclient.h"
#include "libs/signpicture/held_sign.h"
#include "libs/signpicture/sign_canvas.h"
#include "platform/time/thread.h"
#include "platform/time/work.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

using platform::kTicksPerMillisecond;
using platform::kTicksPerSecond;
using platform::Ticks;

constexpr uint32_t kRows = 256, kColumns = 512;
constexpr int kSide = 8;  // of a module
constexpr int kModules = kColumns / kSide;
constexpr int kSeconds = 6;

void Paint(SignCanvas& canvas, int step, const BulbPattern& ink) {
    const int left = step % kModules * kSide;
    canvas.Clear();
    canvas.Fill({left, 0, left + kSide, kSide}, ink);
}

// The step whose module is lit; -1 on a dark sign.
int StepOn(const SignPicture& picture) {
    for (int i = 0; i < kModules && !picture.bulbs.empty(); ++i)
        if (picture.bulbs[static_cast<size_t>(i)] != std::byte{0}) return i;
    return -1;
}

// Presses the key so often a second, and watches the lamps.
void Measure(const char* how, int repeats, const std::function<void(int step)>& press) {
    std::vector<int64_t> pressed(static_cast<size_t>(repeats * kSeconds));
    std::vector<int64_t> lags;
    std::atomic<int> done = 0;
    platform::Event end;
    int pictures = 0;
    platform::Thread watcher("lamps", [&] {
        const SignView lamps("\\\\.\\Mavec_0");
        uint64_t last = 0;
        while (!end.Wait(2)) {
            const auto shown = lamps.Look();
            if (!shown || std::exchange(last, shown->number) == shown->number) continue;
            int step = StepOn(*shown);
            if (step < 0 || step >= done) continue;           // from before the first key
            step += (done - 1 - step) / kModules * kModules;  // the last one that lit this module
            ++pictures;
            lags.push_back(shown->since - pressed[static_cast<size_t>(step)]);
        }
    });
    int64_t longest = 0;
    const int64_t start = Ticks();
    for (int step = 0; step < static_cast<int>(pressed.size()); ++step) {
        platform::SleepUntil(start + step * kTicksPerSecond / repeats);
        const int64_t now = pressed[static_cast<size_t>(step)] = Ticks();
        done = step + 1;
        press(step);
        longest = std::max(longest, Ticks() - now);
    }
    platform::Sleep(1000);
    end.Set();
    watcher.Join();
    std::sort(lags.begin(), lags.end());
    const auto milliseconds = [](int64_t ticks) { return double(ticks) / kTicksPerMillisecond; };
    std::printf(
        "%2d a second, %-10s %3.0f pictures a second, %3.0f ms after the key, at most %3.0f; it waits %.1f ms\n",
        repeats, how, double(pictures) / kSeconds, lags.empty() ? 0 : milliseconds(lags[lags.size() / 2]),
        lags.empty() ? 0 : milliseconds(lags.back()), milliseconds(longest));
}

}  // namespace

int main() {
    SignComputer computer;
    computer.SetSign("Main", {kRows, kColumns, LX_RGB16M, LX_LED, true});
    CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1, .dmaBufferSize = 0x60000});
    SignServiceProgram service;
    service.Start();
    platform::Sleep(3000);

    SignCanvas canvas(kRows, kColumns, LX_RGB16M);
    const BulbPattern ink = canvas.InkFor({.red = 255});
    std::vector<std::vector<std::byte>> ready;
    for (int i = 0; i < kModules; ++i) {
        Paint(canvas, i, ink);
        ready.emplace_back(canvas.Bulbs().begin(), canvas.Bulbs().end());
    }
    std::vector<std::byte> copy(ready[0].size());
    const double yardstick = BestSeconds([&] { std::memcpy(copy.data(), ready[0].data(), copy.size()); });
    std::printf("Painting takes as long as %.1f copies of the picture.\n",
                BestSeconds([&] { Paint(canvas, 7, ink); }) / yardstick);

    signclient::lxssConnectSign(".");
    std::optional<HeldSign> sign(std::in_place, "Local", "Main", [](const HeldSign::News& news) {
        if (!news.failure.empty()) std::printf("%s\n", news.failure.c_str());
    });
    for (const int repeats : {10, 30, 100}) {
        Measure("bare calls", repeats, [&](int step) {
            const auto& bulbs = ready[static_cast<size_t>(step % kModules)];
            signclient::lxssShowFrame("Main", {reinterpret_cast<const char*>(bulbs.data()), bulbs.size()});
        });
        Measure("a held key", repeats, [&](int step) {
            Paint(canvas, step, ink);
            sign->Show(canvas.Bulbs());
        });
    }
    signclient::lxssDisconnectSign();
    sign.reset();
    platform::JoinWork();
}
