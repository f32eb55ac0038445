#include "apps/designer/export/film.h"

#include <QTest>
#include <random>

#include <fcntl.h>
#include <gtest/gtest.h>

#include "apps/designer/export/still_images.h"
#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/registry.h"
#include "libs/playback/field_place.h"
#include "libs/playback/preview_engine.h"
#include "libs/signclient/signclient.h"
#include "platform/base/descriptor.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/player_testing.h"
#include "platform/window/loop.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace designer {
namespace {

using namespace platform;
using namespace signservice;

constexpr char kScore[] = "Home 7", kPath[] = "C:\\Film.SQX";
constexpr int64_t kNoon = 0x01DC000000000000;

// What a preview asks for.
struct Score : LiveData {
    // Previewed moves this on by hand, so the clock in the sequence follows the time of the
    // preview and not that of the computer.
    int64_t now = kNoon;
    bool TestAndClearChange(uint32_t) override { return false; }
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override {
        // An offset past the end of the text would make substr throw; a length past the end just
        // gives fewer characters.
        data = std::string(kScore).substr(offset, length);
        return input == 0;
    }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }
    int64_t Now() const override { return now; }
};

// One picture of the preview and the moment it ends, counted from the start. The next picture
// begins right there, so no start is kept.
struct Seen {
    int64_t until;  // ticks
    Bitmap picture;
};

class Film : public testing::Test {
protected:
    Film() {
        // Input 1 of the registry is inputs[0] of the service. It gets its text before the server
        // starts, so the first answer can already hold it.
        CLxRegistry::SetInputParams(1, {.size = 32});
        EXPECT_TRUE(StartInput(m_computer.Service(), 1));
        m_computer.Service().inputs[0].SetDisplayData(0, kScore);
        StartRpcServer(m_server, m_computer.Service());
        // Until the service has answered, the data are samples, and a film made from them would
        // differ from the preview.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !m_data.ShowsSamples(); }));
    }
    ~Film() override {
        FinishWork();
        StopRpcServer(m_server, m_computer.Service());
    }

    void Picture(CLxSequenceFile& file, int32_t entry, uint32_t holdTime) {
        auto& frame = AddFrame<CLxGphFrame>(file, "grp ");
        // Random bulbs make a picture that is shifted or half drawn differ from the right one. The
        // generator has a fixed seed, so each run gets the same pictures. The byte count is that
        // of an 18 by 80 sign, which the file has to be.
        std::generate_n(frame.BulbData(), SignSize{18, 80, LX_RGB16M}.FrameBytes(),
                        [this] { return std::byte(m_random()); });
        frame.GphHdr()->entryEffect = entry;
        frame.GphHdr()->entryMultiplier = 2;
        frame.GphHdr()->holdTime = holdTime;
    }
    static void Begin(CLxSequenceFile& file, const std::string& path) {
        ASSERT_TRUE(file.OpenCreate(path, 18, 80, LX_RGB16M, LX_LED));
    }

    // Effects, a clock, live data, and another sequence.
    void Make(CLxSequenceFile& file) {
        CLxSequenceFile part;
        Begin(part, "C:\\Part.SQX");
        Picture(part, kTransUnveilLeft, 50);
        Picture(part, kTransChange, 17);
        // The part has to be written out before the main sequence includes it by its path.
        ASSERT_TRUE(part.Update());

        Begin(file, kPath);
        Picture(file, kTransScrollLeft, 100);
        auto& data = AddFrame<CLxDataFrame>(file, "dat ");
        // Three seconds are long enough for the clock, which shows seconds, to change while the
        // frame stays.
        data.GphHdr()->holdTime = 3 * kFrameTicksPerSecond;
        FontRecord font;
        font.height = -8;
        std::string_view("Lx Fixed  5 Wide").copy(font.face, sizeof font.face);
        data.DataHdr()->fonts[0] = font;
        tag_LX_DATA_FLD field{};
        field.row = field.column = field.font = 1;
        field.textColor = Color{255, 255, 255, 255};
        field.kind = kInputText;
        field.source = {1, 6};
        data.DataHdr()->fields[0] = field;
        // The second field starts from what the first was given, so it keeps its font, colour and
        // column and changes only kind, format and row.
        field.kind = kTime;
        field.format = 8;  // with seconds
        field.row = 10;
        data.DataHdr()->fields[1] = field;
        AddIncludes(file, {"C:\\Part.SQX"});
        Picture(file, kTransChange, 30);
        file.CalcRunTime();
    }

    // Plays one pass and joins steps that leave the picture as it is. Steps of 10, 10 and 20
    // ticks, of which the second changes nothing, give two entries that end at 20 and 40.
    static std::vector<Seen> Previewed(CLxSequenceFile& file) {
        std::vector<Seen> all;
        Score live;
        CLxPreviewEngine preview({18, 80, LX_RGB16M}, "C:\\Data", live);
        preview.Begin(file, kPath, CLxPreviewEngine::Passes::One);
        while (const auto step = preview.PlayStep()) {
            live.now += step->time;
            if (step->isChanged) all.push_back({0, ShownBulbs({{18, 80, LX_RGB16M}, preview.Picture().data()})});
            // The first step has to count as a change, or there would be no entry here to extend.
            all.back().until = live.now - kNoon;
        }
        return all;
    }

    PlayedVideo Played(CLxSequenceFile& file, const FilmKind& kind, const std::function<bool(int)>& goesOn) {
        const std::filesystem::path path = *NativePath("C:\\Film.avi");
        StillServiceData live = m_data.AsItIs();
        live.now = kNoon;
        // WriteFilm wants an empty file, so one left by an earlier rate is cut to nothing.
        const OwnedFd film(open(path.c_str(), O_RDWR | O_CREAT | O_TRUNC, 0600));
        // A film that `goesOn` has ended must also give 0 here, since it counts as whole.
        EXPECT_EQ(WriteFilm(file, kPath, live, kind, *film, goesOn), 0u);
        return PlayElsewhere(path);
    }

    SignComputer m_computer;
    CallServer m_server{signclient::kSignService};
    ServiceData m_data;
    std::mt19937 m_random{3};
};

TEST_F(Film, IsWhatThePreviewShows) {
    CLxSequenceFile file;
    Make(file);
    const std::vector<Seen> previewed = Previewed(file);
    // Keeps the comparison from passing on a sequence that hardly moves.
    ASSERT_GT(previewed.size(), 20u);
    const double length = double(previewed.back().until) / kTicksPerSecond;

    for (const int rate : {120, 30, 17, FilmKind::kTelevision}) {
        SCOPED_TRACE(rate);
        const double second = rate == FilmKind::kTelevision ? 29.97 : rate;
        const PlayedVideo played = Played(file, {rate, VideoPacking::Png}, [](int) { return true; });
        // The length may be off by half a picture, as the film can only end on a whole one: about
        // 4 ms at 120 a second, 30 ms at 17.
        EXPECT_NEAR(double(played.length) / 1e9, length, 0.51 / second);
        auto seen = previewed.begin();
        // Looks at the middle of each film picture, away from the rounding at its edges: at 30 a
        // second, picture 3 is compared at 3.5 / 30 s. That middle always lies before the end of
        // the preview, so `seen` can't run past its last entry.
        for (int i = 0; i < int(length * second); ++i) {
            while (double(seen->until) / kTicksPerSecond <= (i + 0.5) / second) ++seen;
            const Bitmap* shown = played.At(int64_t((i + 0.5) / second * 1e9));
            ASSERT_TRUE(shown);
            Bitmap middle(80, 18, 24);
            // A television picture has 486 rows and the sign sits in their middle, here from row
            // 234. At other rates the height is 18 and the offset 0.
            Blit(middle, {0, 0, 80, 18}, *shown, {0, (shown->Height() - 18) / 2}, rop::S);
            ASSERT_EQ(Difference(middle, seen->picture), 0) << "at " << i / second;
            ASSERT_EQ(shown->Height(), rate == FilmKind::kTelevision ? 486 : 18);
        }
    }
    // Here the hold times don't count: change number i must come at i / 30 s, to within 0.1 ms.
    const PlayedVideo each = Played(file, {FilmKind::kEachPicture}, [](int) { return true; });
    ASSERT_EQ(each.pictures.size(), previewed.size());
    for (size_t i = 0; i < previewed.size(); ++i) {
        EXPECT_NEAR(double(each.pictures[i].from), double(i) / 30 * 1e9, 1e5);
        ASSERT_EQ(Difference(each.pictures[i].picture, previewed[i].picture), 0) << i;
    }
}

TEST_F(Film, AndStillImagesShowLiveData) {
    CLxSequenceFile file;
    Make(file);
    StillServiceData live = m_data.AsItIs();
    live.now = kNoon;
    const ImageType& bitmap = ImageTypes().front();
    const std::vector<StillImage> images = StillImages(file, 2, 2, "C:\\", "Data", bitmap);
    EXPECT_EQ(WriteStillImages(file, images, {.type = &bitmap}, live, [](int) { return true; }), "");
    std::string bytes;
    // Frame 2 was asked for, but files are numbered by picture, so it lands in 001.
    ASSERT_EQ(ReadWhole("C:\\Data001.bmp", bytes), 0u);
    const std::optional<Bitmap> picture = ReadPicture(bytes);
    ASSERT_TRUE(picture);
    const std::vector<Seen> previewed = Previewed(file);
    // Any moment of the preview will do, but the match has to be exact, live text and clock
    // included.
    EXPECT_TRUE(std::ranges::any_of(previewed, [&](const Seen& seen) { return !Difference(seen.picture, *picture); }));
}

TEST_F(Film, ShowsAllOfATallSignOnTelevision) {
    CLxSequenceFile file;
    // 972 rows are twice the 486 of television, so the sign is halved to 40 columns and centred in
    // 80: white from 20 to 59, black beside it. Rows 0 and 485 show that it fills the whole
    // height.
    ASSERT_TRUE(file.OpenCreate(kPath, 972, 80, LX_RGB16M, LX_LED));
    auto& frame = AddFrame<CLxGphFrame>(file, "grp ");
    std::fill_n(frame.BulbData(), SignSize{972, 80, LX_RGB16M}.FrameBytes(), std::byte{255});
    frame.GphHdr()->holdTime = 60;
    const PlayedVideo played = Played(file, {FilmKind::kTelevision}, [](int) { return true; });
    ASSERT_EQ(played.pictures.size(), 1u);
    const Bitmap& picture = played.pictures[0].picture;
    for (const auto& [x, color] : {std::pair(19, kBlack), {20, kWhite}, {59, kWhite}, {60, kBlack}})
        for (const int y : {0, 485}) EXPECT_EQ(picture.ColorAt(x, y), color) << x;
}

TEST_F(Film, EndsWhereThePersonHasEndedIt) {
    CLxSequenceFile file;
    Begin(file, kPath);
    Picture(file, kTransChange, 60);
    // Too large for a signed 32-bit number. The test could not finish if the film asked `goesOn`
    // only between frames.
    Picture(file, kTransChange, 3'000'000'000u);  // most of a year
    int calls = 0;
    // The first four calls say yes and the fifth ends the film, which must still play and be
    // longer than a second.
    const PlayedVideo played = Played(file, {120}, [&](int) { return ++calls < 5; });
    EXPECT_GE(played.pictures.size(), 2u);
    EXPECT_GT(played.length, 1'000'000'000);
}

}  // namespace
}  // namespace designer
