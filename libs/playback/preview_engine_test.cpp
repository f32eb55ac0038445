/*
 * Checks the preview against a running sign, and then the order in which it plays frames. Sequence
 * writes small files frame by frame through chained calls, HeldData stands for the live inputs,
 * and See joins equal pictures so that two recordings can be compared however many steps each
 * took. The first test plays one file through CLxPreviewEngine and then through a SignComputer,
 * and compares pictures and times. For the order of frames, Play turns the steps of a preview into
 * a line of text.
 */
#include "libs/playback/preview_engine.h"

#include <algorithm>
#include <random>
#include <utility>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/transitions/effects.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

using platform::kTicksPerMillisecond;

constexpr char kScore[] = "Home 7";

// The clock, and one input that stands still.
struct HeldData : LiveData {
    bool TestAndClearChange(uint32_t) override { return false; }
    // Only input 0 answers with success. The offset must not exceed the six characters of the
    // text, or substr throws.
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override {
        data = std::string(kScore).substr(offset, length);
        return input == 0;
    }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }
};

class Sequence {
public:
    // The body uses m_path because path has been moved from by then.
    Sequence(std::string path, const SignSize& sign) : m_path(std::move(path)), m_sign(sign) {
        EXPECT_TRUE(m_file.OpenCreate(m_path, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns),
                                      sign.color, LX_LED));
    }

    // With bulbs lit at random. Delays count in 1/120 s less four.
    Sequence& Picture(const tag_LX_GRP_HDR& effects, const char (&kind)[5] = "grp ") {
        Fill(AddFrame<CLxGphFrame>(m_file, kind), effects);
        return *this;
    }
    Sequence& Clock(uint32_t format, const tag_LX_GRP_HDR& effects) {
        tag_LX_DATA_FLD clock{};
        clock.kind = 2;
        clock.format = format;
        return Data(clock, effects);
    }
    // The field comes by value: its place, font and colour are filled in here, and the caller
    // gives just what it shows.
    Sequence& Data(tag_LX_DATA_FLD field, const tag_LX_GRP_HDR& effects) {
        auto& frame = AddFrame<CLxDataFrame>(m_file, "dat ");
        Fill(frame, effects);
        platform::FontRecord font;
        font.height = -8;
        std::string_view("Lx Fixed  5 Wide").copy(font.face, sizeof font.face);
        frame.DataHdr()->fonts[0] = font;
        field.row = field.column = field.font = 1;
        field.textColor = platform::Color{255, 255, 255, 255};
        frame.DataHdr()->fields[0] = field;
        return *this;
    }
    Sequence& Include(const std::vector<std::string>& paths) {
        AddIncludes(m_file, paths);
        return *this;
    }
    Sequence& Other(const char (&kind)[5]) {
        // With -1 the frame goes to the end.
        m_file.AddFrame(FourCC(kind), -1);
        return *this;
    }

    // Needed where the file is opened again by its path. Tests that hand over File() play it
    // without saving.
    void Save() { EXPECT_TRUE(m_file.Update()) << m_file.GetPtrToErrorString(); }
    CLxSequenceFile& File() { return m_file; }

private:
    // The effects replace the whole header, so nothing that was set in it before stays.
    void Fill(CLxGphFrame& frame, const tag_LX_GRP_HDR& effects) {
        std::generate_n(frame.BulbData(), m_sign.FrameBytes(), [this] { return std::byte(m_random()); });
        *frame.GphHdr() = effects;
    }

    const std::string m_path;
    const SignSize m_sign;
    CLxSequenceFile m_file;
    // The fixed seed gives the same pictures in every run. Each Sequence starts afresh, so the
    // first pictures of B.SQX and Main.SQX have the same bulbs.
    std::mt19937 m_random{7};
};

// What is seen, and for how many milliseconds. Equal pictures that follow each other look like one.
struct Seen {
    std::vector<std::byte> bulbs;
    // In platform ticks; the test divides by kTicksPerMillisecond before it compares.
    int64_t time;
};
// A picture equal to the last one only lengthens it: 10, 10 and 5 ticks of the same bulbs become
// one entry of 25.
void See(std::vector<Seen>& all, std::span<const std::byte> bulbs, int64_t time) {
    if (all.empty() || !std::ranges::equal(all.back().bulbs, bulbs)) all.push_back({{bulbs.begin(), bulbs.end()}, 0});
    all.back().time += time;
}

// The mask is a ramp of greys, from black at the left to 79 * 3 = 237 at the right. Multiplying by
// 0x10101 puts that value into all three colour bytes, here 0xEDEDED.
void SaveMask() {
    platform::Bitmap mask(80, 16, 24);
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 80; ++x) platform::SetPixel(mask, x, y, static_cast<uint32_t>(x * 3) * 0x10101);
    platform::MakeFolder("C:\\Data");
    platform::MakeFolder("C:\\Data\\Transitions");
    EXPECT_EQ(platform::WriteWhole("C:\\Data\\Transitions\\Waves.bmp", platform::WriteBmp(mask)), 0u);
}

// The preview runs to its end and its file is closed before the sign plays the same file. The
// settings, the mask and the included files are in place before either starts.
TEST(PreviewEngine, ShowsWhatTheCardOfASignReceives) {
    for (const tag_LX_SIGN_COLOR color : {LX_MONO1, LX_QUAD16, LX_RGB16M, LX_RGB16MB}) {
        SCOPED_TRACE(kSignColorNames[color]);
        std::vector<Seen> received;
        // The picture that the card holds, and below when it came. How long it stays is known only
        // when the next one arrives.
        std::vector<std::byte> last;
        int64_t since = 0;
        SignComputer computer({.isDriven = true});
        computer.SetSign("Main", {.color = color, .hasCard = true});
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig("Main", play);
        // Two frame rates are covered: 60 for LX_RGB16M and 30 for the others.
        play.maxFrameRate = color == LX_RGB16M ? 60 : 30;
        CLxRegistry::SetAdvSignConfig("Main", play);
        CLxRegistry::SetInputParams(1, {.size = 32});
        CRtdInput& input = computer.Service().inputs[0];
        ASSERT_TRUE(StartInput(computer.Service(), 1));
        input.SetDisplayData(0, kScore);
        const SignSize size = computer.ConfigOf("Main");
        SaveMask();

        tag_LX_GRP_HDR scroll{}, merge{}, twinkle{}, gradient{}, plain{};
        scroll.entryEffect = kTransScrollLeft;
        scroll.entryMultiplier = 1;
        scroll.holdTime = 60;
        scroll.exitEffect = kTransRollLeft;
        scroll.exitMultiplier = 3;
        merge.entryEffect = kTransFade;
        merge.entryMultiplier = 8;
        merge.holdTime = 30;
        twinkle.holdEffect = 33;
        twinkle.holdDelay = 6;
        twinkle.holdTime = 100;
        gradient.entryEffect = kTransGradient;
        gradient.entryMultiplier = 4;
        // The header was zeroed, so the copied name ends with a zero. It names the mask from
        // SaveMask without folder and extension.
        std::string_view("Waves").copy(gradient.gradientMap, sizeof gradient.gradientMap);
        gradient.holdTime = 20;
        plain.holdTime = 24;

        tag_LX_DATA_FLD score{};
        score.kind = 1;
        // sizeof counts the closing zero too, so the length is 7 - 1 = 6.
        score.source = {1, sizeof kScore - 1};

        // Ten pictures a second, so the three below last 0.3 s.
        platform::Clip clip{.scale = 1, .rate = 10};
        for (const uint32_t pixel : {0xFFFFFFu, 0x00FF00u, 0xFF0000u}) {
            platform::Bitmap picture(32, 16, 24);
            for (int x = 0; x < 32; ++x) platform::SetPixel(picture, x, x / 2, pixel);
            clip.pictures.push_back(platform::Clip::Raw(picture));
        }
        EXPECT_EQ(platform::WriteWhole("C:\\Clip.avi", clip.File()), 0u);
        Sequence("C:\\B.SQX", size).Picture(merge).Picture(plain).Save();
        // Gone.SQX is never written, so the preview and the sign both have to get past it. The
        // clock comes last, as frame 10, so that the pictures before it can be compared by time as
        // well.
        Sequence("C:\\Main.SQX", size)
            .Picture(scroll)
            .Include({"B.SQX", "Gone.SQX", "Clip.avi"})
            .Picture(twinkle)
            .Other("cmd ")
            .Other("snd ")
            .Other("txd ")
            .Picture(gradient)
            .Picture(merge, "txt ")
            .Data(score, scroll)
            .Clock(3, merge)
            .Save();

        HeldData live;
        CLxPreviewEngine preview(size, "C:\\Data", live);
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open("C:\\Main.SQX", LxOpenRead));
        preview.Begin(file, "C:\\Main.SQX", CLxPreviewEngine::Passes::One);
        std::vector<Seen> previewed;
        size_t clock = 0;  // the first picture of the frame that tells the time
        while (const auto step = preview.PlayStep()) {
            See(previewed, preview.Picture(), step->time);
            ASSERT_EQ(preview.Shown().missingGradient, "");
            // Frames of B.SQX and the clip are numbered from 1 too, but they come before frame 10,
            // so the count still moves on until the clock begins.
            if (preview.Shown().frame < 10) clock = previewed.size();
        }
        // With few pictures the comparison below would prove little.
        ASSERT_GT(previewed.size(), 80u);
        file.Close();

        computer.Service().dataPath = "C:\\Data";
        CSign& sign = computer.StartSign("Main");
        computer.Resume();
        computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
            // Records the picture before this one, which stayed from since until now.
            if (!last.empty()) See(received, last, picture.since - since);
            last = picture.bulbs;
            since = picture.since;
        });
        platform::Sleep(10'000);
        // With last empty, the next picture only starts the timing, so the dark time is not
        // recorded as part of the sequence.
        last.clear();  // the sign is dark
        ASSERT_TRUE(sign.PlaySequence("C:\\Main.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
        // Has to last longer than one pass, as more pictures must be received than were previewed.
        platform::Sleep(40'000);

        ASSERT_GT(received.size(), previewed.size());
        for (size_t i = 0; i + 1 < previewed.size(); ++i) {  // the last one goes over into the next pass
            // Comparing inside ASSERT_TRUE prints the index on failure and not all the bytes.
            ASSERT_TRUE(previewed[i].bulbs == received[i].bulbs) << "picture " << i << " of " << previewed.size();
            if (i >= clock) continue;  // those are made when they are due, and a little late
            EXPECT_NEAR(double(previewed[i].time) / kTicksPerMillisecond,
                        double(received[i].time) / kTicksPerMillisecond, 1.5)
                << "picture " << i;
        }
        input.Stop();
    }
}

// What the frames of a preview are, each as "path:number/count", up to `most`.
class PreviewEngineTest : public testing::Test {
protected:
    // Each picture adds an entry such as ":3/4 " for frame 3 of 4; the path before the colon is
    // empty for the file itself. The text ends with "over" when the preview does, with "nothing
    // yet" at the first step without a change, and with a space after `most` pictures.
    std::string Play(CLxSequenceFile& file, CLxPreviewEngine::Passes passes, std::optional<FrameRange> part = {},
                     int most = 12) {
        CLxPreviewEngine preview(kSize, "C:\\Data", live);
        preview.Begin(file, "C:\\A.SQX", passes, part);
        std::string all;
        for (int i = 0; i < most; ++i) {
            const auto step = preview.PlayStep();
            if (!step) return all + "over";
            if (!step->isChanged) return all + "nothing yet";
            const CLxPreviewEngine::Place& place = preview.Shown();
            all += place.included + ":" + std::to_string(place.frame) + "/" + std::to_string(place.frameCount) + " ";
        }
        return all;
    }

    static constexpr SignSize kSize{16, 32, LX_MONO1};
    // All zero, so without effects: the expected texts count on one picture for each such frame.
    const tag_LX_GRP_HDR plain{};
    platform::TestRoot root;
    HeldData live;
};

TEST_F(PreviewEngineTest, PlaysAPartAgainAndAgainOrOnce) {
    Sequence sequence("C:\\A.SQX", kSize);
    sequence.Picture(plain).Other("snd ").Picture(plain).Picture(plain);
    using enum CLxPreviewEngine::Passes;
    // Parts count from 1 and include both ends. Frame 2 has no picture, so part 2 to 3 shows frame
    // 3 alone, and part 2 to 2 is over even when endless. Frame 9 is beyond the last one. The
    // count stays 4 for a part too.
    const struct {
        CLxPreviewEngine::Passes passes;
        std::optional<FrameRange> part;
        const char* played;
    } cases[] = {{One, {}, ":1/4 :3/4 :4/4 over"}, {Endless, {}, ":1/4 :3/4 :4/4 :1/4 :3/4 "},
                 {One, {{2, 3}}, ":3/4 over"},     {Endless, {{3, 3}}, ":3/4 :3/4 :3/4 :3/4 :3/4 "},
                 {Endless, {{2, 2}}, "over"},      {Endless, {{9, 9}}, "over"}};
    for (const auto& [passes, part, played] : cases) EXPECT_EQ(Play(sequence.File(), passes, part, 5), played);
}

// While the file is edited, and not yet saved.
TEST_F(PreviewEngineTest, IncludesItself) {
    Sequence sequence("C:\\A.SQX", kSize);
    sequence.Picture(plain).Include({"A.SQX"});
    std::string all = ":1/2 ";
    // Eight levels in all, the file itself and seven within each other. That is fewer than the 12
    // pictures Play would take, so the text does reach the end.
    for (int i = 0; i < 7; ++i) all += "C:\\A.SQX:1/2 ";
    EXPECT_EQ(Play(sequence.File(), CLxPreviewEngine::Passes::One), all + "over");
}

TEST_F(PreviewEngineTest, ManyFramesWithoutPicturesLeaveTimeForOthers) {
    Sequence sequence("C:\\A.SQX", kSize);
    for (int i = 0; i < 150; ++i) sequence.Other("cmd ");
    // One step passes many frames but not all 150, and so returns to the caller.
    EXPECT_EQ(Play(sequence.File(), CLxPreviewEngine::Passes::Endless), "nothing yet");

    CLxPreviewEngine preview(kSize, "C:\\Data", live);
    preview.Begin(sequence.File(), "C:\\A.SQX");
    int steps = 0;
    while (preview.PlayStep()) ++steps;
    EXPECT_EQ(steps, 1);
}

// A selected frame comes on from the dark each time, a whole sequence goes on from its last picture.
TEST_F(PreviewEngineTest, PartsBeginInTheDark) {
    tag_LX_GRP_HDR scroll{};
    scroll.entryEffect = kTransScrollLeft;
    scroll.entryMultiplier = 16;
    scroll.holdTime = 4;
    Sequence sequence("C:\\A.SQX", kSize);
    sequence.Picture(scroll);
    // Frame 1 is all there is, so both rounds play the same frame and differ only in whether it
    // was asked for as a part.
    for (const bool isPart : {false, true}) {
        CLxPreviewEngine preview(kSize, "C:\\Data", live);
        preview.Begin(sequence.File(), "C:\\A.SQX", CLxPreviewEngine::Passes::Endless,
                      isPart ? std::optional<FrameRange>({1, 1}) : std::nullopt);
        std::vector<std::vector<std::byte>> firsts;
        // Keeps the first picture of each entry, known by the change of state, until two passes
        // have given one.
        for (uint32_t last = 0; firsts.size() < 2;) {
            const auto step = preview.PlayStep();
            ASSERT_TRUE(step);
            if (step->state == PictureStep::Entry && last != PictureStep::Entry)
                firsts.emplace_back(preview.Picture().begin(), preview.Picture().end());
            last = step->state;
        }
        // In a whole sequence the second entry scrolls in over the held picture instead of the
        // dark, so its first picture differs.
        EXPECT_EQ(firsts[0] == firsts[1], isPart);
    }
}

}  // namespace
