// What a preview costs on a sign of 512 x 1024 bulbs in 16 million colours: for each effect the part of the time
// between two pictures that it takes to make one and to paint it, and how many copies of the picture that would be.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>

#include "bench/timing.h"
#include "libs/bulbview/bulb_view.h"
#include "libs/datafile/frames_testing.h"
#include "libs/playback/preview_engine.h"
#include "libs/transitions/effects.h"
#include "platform/testing/test_root.h"
#include "platform/window/program.h"

namespace {

// Plays sixty steps of a made-up sequence for each effect and sets the time to make and paint the
// pictures against the time the steps are to stay on show. main prepares the platform and makes
// one BulbView per colour and zoom, which Measure then reuses for each effect. Measure builds the
// sequence, lets the preview engine make a picture, paints it at once, and adds up both times. A
// memcpy of one frame turns the sum into a number of copies.
constexpr uint16_t kRows = 512, kColumns = 1024;
constexpr int kPictures = 60;

struct NoData : LiveData {
    bool TestAndClearChange(uint32_t) override { return false; }
    bool GetData(uint32_t, uint32_t, uint32_t, std::string&) override { return false; }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }
};

// Leaves without a line of output if the sequence can't be created. The shares are sums over all
// steps: sixty steps of 33 ms are 1980 ms, so 198 ms of making print as 10.0 %.
void Measure(BulbView& view, tag_LX_SIGN_COLOR color, const char* name, const tag_LX_GRP_HDR& effects) {
    const SignSize sign{kRows, kColumns, color};
    CLxSequenceFile file;
    if (!file.OpenCreate("C:\\Intro.SQX", kRows, kColumns, color, LX_LED)) return;
    for (int i = 0; i < 2; ++i) {
        auto& frame = AddFrame<CLxGphFrame>(file, "grp ");
        *frame.GphHdr() = effects;
        // The seed is the number of the frame: the two frames differ, so a transition has
        // something to change, and each run measures the same bulbs.
        std::mt19937 random(static_cast<uint32_t>(i));
        std::generate_n(frame.BulbData(), sign.FrameBytes(), [&] { return std::byte(random()); });
    }
    NoData live;
    CLxPreviewEngine preview(sign, "C:\\", live);
    preview.Begin(file, "C:\\Intro.SQX");
    double make = 0, paint = 0, time = 0, longest = 0;
    for (int i = 0; i < kPictures; ++i) {
        std::optional<PictureStep> step;
        const double made = Seconds([&] { step = preview.PlayStep(); });
        // repaint() paints before it returns; update() would only ask for it, and the work would
        // fall outside the measured time.
        const double painted = Seconds([&] {
            view.Show(preview.Picture());
            view.viewport()->repaint();
        });
        make += made;
        paint += painted;
        time += static_cast<double>(step->time) / platform::kTicksPerSecond;
        longest = std::max(longest, made + painted);
    }
    // Both buffers are written here, so the copy below doesn't pay for the first touch of their
    // memory.
    std::vector<std::byte> from(sign.FrameBytes()), to = from;
    const double copy = BestSeconds([&] { std::memcpy(to.data(), from.data(), from.size()); });
    std::printf("  %-12s make %4.1f %%, paint %4.1f %%, longest %4.1f ms; %.0f copies\n", name, 100 * make / time,
                100 * paint / time, 1000 * longest, (make + paint) / kPictures / copy);
}

}  // namespace

int main(int argc, char** argv) {
    // Qt reads this when its application object is made, so it comes first. The 0 keeps a value
    // that the caller has set.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    platform::TestRoot computer;
    platform::Program program(argc, argv, "Benchmark", "Benchmark");
    for (const tag_LX_SIGN_COLOR color : {LX_RGB16M, LX_RGB16MB}) {
        for (const int zoom : {1, 2}) {
            BulbView view;
            view.SetSign(kRows, kColumns, color);
            view.SetZoom(zoom);
            // Each side is limited on its own: a picture 2048 wide gets a view 1900 wide.
            view.resize(view.PictureSize().boundedTo({1900, 1000}));
            view.show();
            std::printf("%s, zoom %d\n", kSignColorNames[color], zoom);
            for (const auto& [effect, name] : {std::pair{kTransScrollLeft, "ScrollLeft"},
                                               {kTransScrollUp, "ScrollUp"},
                                               {kTransFade, "Fade"},
                                               {kTransCoalesce, "Coalesce"},
                                               {kTransZoomCenterOut, "Zoom"},
                                               {kTransRollLeft, "RollLeft"}}) {
                tag_LX_GRP_HDR effects{};
                effects.entryEffect = effect;
                effects.entryMultiplier = 1;
                effects.holdTime = 4;
                Measure(view, color, name, effects);
            }
            tag_LX_GRP_HDR twinkle{};
            twinkle.holdEffect = kHoldTwinkle;
            twinkle.holdTime = 1000;
            Measure(view, color, "Twinkle", twinkle);
        }
    }
}
