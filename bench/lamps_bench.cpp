// How long an operator waits until the lamps of a sign show what was asked for: from the call to a service of its own
// process to the picture on a virtual card. The yardstick is what nobody can do without: a call, and one picture read
// from its file and made.
//
//     bench_lamps ROUNDS
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "driver/card/sign_view.h"
#include "libs/facades/sign_service.h"
#include "libs/playback/frame_player.h"
#include "libs/playback/frame_source.h"
#include "libs/transitions/effects.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;
using platform::Ticks;

constexpr char kSign[] = "Main", kStill[] = "C:\\Still.SQX", kMoving[] = "C:\\Moving.SQX";

// At least 1, which main() sees to: Middle() takes an element of the list of times, and there is
// none without a round.
int g_rounds = 30;

// In milliseconds, the middle one of all rounds.
template <class Round>
double Middle(Round round) {
    std::vector<double> times;
    // A round returns ticks, either a duration or the difference of two moments.
    for (int i = 0; i < g_rounds; ++i) times.push_back(double(round()) / platform::kTicksPerMillisecond);
    std::ranges::sort(times);
    // With an even number of rounds this is the upper of the two in the middle: of 30 sorted
    // times, the one at index 15.
    return times[times.size() / 2];
}

template <class Work>
int64_t Duration(Work work) {
    const int64_t start = Ticks();
    work();
    return Ticks() - start;
}

// The upper half of a bulb byte tells the sequence and the lower half the picture: picture 2 of a
// sequence saved with 0x10 is filled with 0x12. ShownLamps::Await() relies on this, so the value
// passed must leave the lower four bits clear.
void Save(const char* path, const SignConfig& sign, int effect, std::byte bulbs) {
    SaveSequence(path, sign, 2, [&](int number, CLxGphFrame& frame) {
        std::fill_n(frame.BulbData(), sign.FrameBytes(), bulbs | std::byte(number));
        frame.GphHdr()->entryEffect = effect;
        frame.GphHdr()->entryMultiplier = 1;
        // Effect zero holds its picture for 120 * 60 = 7200, while another effect goes on to the
        // next picture without a hold.
        frame.GphHdr()->holdTime = effect ? 0 : 120 * 60;
    });
}

// The yardstick opens the file anew in each call, so opening and reading count as well as making
// the picture. The buffer has room for the largest chunk of this sign.
void MakePicture(const SignConfig& sign) {
    std::vector<std::byte> memory(MaxChunkBytes(sign)), shown(sign.FrameBytes()), out(sign.FrameBytes());
    const auto source = FrameSource::Open(kStill, sign, memory);
    const FrameChunk chunk = source->Frame(1);
    FramePlayer player(sign);
    // The bulbs are the last FrameBytes() bytes of the chunk; what stands before them is not for
    // the player. The plan has neither entry nor exit, so a single Next() is enough.
    player.Begin({.entry = {}, .hold = {}, .exit = {}, .holdTime = 1}, chunk.last(sign.FrameBytes()), nullptr);
    player.Next(shown, out);
}

class ShownLamps {
public:
    explicit ShownLamps(const SignConfig& sign) : m_view(sign.device) {}

    // When they began to show such bulbs.
    int64_t Await(std::byte bulbs) const {
        // Looks once a millisecond and has no time limit: if such bulbs do not appear, it does not
        // return.
        for (;; platform::Sleep(1)) {
            const auto picture = m_view.Look();
            // The first byte stands for the whole picture, because Save() fills a picture with one
            // value. The mask drops the picture number. The test for emptiness has to come before
            // the access to that byte.
            if (picture && !picture->bulbs.empty() && (picture->bulbs[0] & std::byte{0xF0}) == bulbs)
                return picture->since;
        }
    }

private:
    const SignView m_view;
};

}  // namespace

int main(int argc, char** argv) {
    // Text that is no number gives 0 from atoi, which becomes 1 round.
    if (argc > 1) g_rounds = std::max(1, std::atoi(argv[1]));
    SignComputer computer;
    computer.SetSign(kSign, {64, 512, LX_RGB16MB, LX_LED, true});
    const SignConfig sign = computer.ConfigOf(kSign);
    // Both files are written with the configuration of the sign, and before the service starts.
    Save(kStill, sign, kTransChange, std::byte{0x10});
    Save(kMoving, sign, kTransScrollLeft, std::byte{0x20});
    SignServiceProgram service;
    service.Start();

    CLxCmnSS signs;
    const ShownLamps lamps(sign);
    const auto play = [&](const char* path) { signs.PlaySequence(".", kSign, path, LX_PLAY_CONTINUOUS, 0); };
    play(kStill);
    // The still picture has to be on the lamps before the yardsticks run, so that the start of the
    // service does not weigh on them.
    lamps.Await(std::byte{0x10});

    int32_t flag;
    const double call = Middle([&] { return Duration([&] { signs.GetChangeFlag(".", kSign, flag); }); });
    const double picture = Middle([&] { return Duration([&] { MakePicture(sign); }); });
    std::printf("a call %.2f ms, a picture %.2f ms\n", call, picture);

    const auto show = [&](const char* what, const auto& prepare) {
        // A round begins with the still sequence shown by the round before, or by the wait above.
        // The preparation must take it off the lamps, or Await() would find the old picture at
        // once, with a moment that lies before the start.
        const double way = Middle([&] {
            prepare();
            // Waits 700 to 732 ms. The changing part keeps the rounds from giving their order at
            // one fixed distance from the preparation.
            platform::Sleep(700 + std::rand() % 33);
            const int64_t start = Ticks();
            play(kStill);
            // The end is the moment the view gives for the picture, not the moment it was noticed,
            // so the millisecond between two looks does not lengthen the result.
            return lamps.Await(std::byte{0x10}) - start;
        });
        // For example, a way of 40 ms beside a call of 0.5 ms and a picture of 1.5 ms is 20 times
        // the two together.
        std::printf("%-20s %.0f ms until the lamps change: %.0f times a call and a picture\n", what, way,
                    way / (call + picture));
    };
    show("On a dark sign", [&] { signs.BlankSign(".", kSign); });
    show("While another plays", [&] { play(kMoving); });
}
