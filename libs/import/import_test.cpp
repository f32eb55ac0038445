/*
 * Runs whole imports against files written for the test: opening by content, frame timing,
 * threads, a film that shrinks while in use, sound and named settings. Films come from Counting,
 * where brightness gives the number of a picture, so the first bulb byte of a frame tells which
 * picture it was made of.
 */
#include "libs/import/import.h"

#include <atomic>
#include <thread>

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"

using platform::Bitmap;
using platform::Clip;
using platform::SoundResult;

namespace {

class ImportTest : public testing::Test {
protected:
    // Writes the bytes under the path and opens them. It also checks that there is a problem text
    // exactly when there is no source.
    static std::shared_ptr<ImportSource> Open(const std::string& bytes, std::string_view path = "C:\\a.bmp") {
        EXPECT_EQ(platform::WriteWhole(path, bytes), 0u);
        std::string problem;
        std::shared_ptr<ImportSource> source = ImportSource::Open(path, problem);
        EXPECT_EQ(source == nullptr, !problem.empty());
        return source;
    }

    platform::TestRoot m_root;
};

// Its pictures tell their numbers by their brightness.
Clip Counting(int count) {
    Clip clip;
    for (int i = 0; i < count; ++i) {
        Bitmap picture(32, 16, 24);
        // Picture i is grey 4 * i in all channels, so picture 59 has 236. More than 64 pictures
        // would no longer fit a byte.
        Fill(picture, {0, 0, 32, 16}, static_cast<uint32_t>(i * 4) * 0x010101);
        clip.pictures.push_back(Clip::Raw(picture));
    }
    return clip;
}

TEST_F(ImportTest, TheContentDecides) {
    const Bitmap picture = platform::Gradient(50, 30);
    // The names contradict the content on purpose: a PNG is called .avi here, and a film .bmp
    // below.
    const auto photo = Open(WritePng(picture), "C:\\photo.avi");
    ASSERT_TRUE(photo);
    EXPECT_FALSE(photo->IsFilm());
    EXPECT_EQ(photo->Last(), 1u);
    EXPECT_EQ(Difference(*photo->Picture(1), picture), 0);

    const auto film = Open(Counting(5).File(), "C:\\film.bmp");
    ASSERT_TRUE(film);
    EXPECT_TRUE(film->IsFilm());
    // Films count from 0, so five pictures end at 4. Picture 3 has the brightness 3 * 4 = 12, and
    // number 5 is behind the end and gives null.
    EXPECT_EQ(film->Last(), 4u);
    EXPECT_EQ(film->Picture(3)->ColorAt(0, 0).red, 12);
    EXPECT_FALSE(film->Picture(5));
}

TEST_F(ImportTest, TellsWhatIsWrong) {
    // A PNG has 8 bytes of signature and 25 of header chunk, so 40 bytes keep the header but no
    // usable pixels.
    const std::string cut = WritePng(platform::Gradient(50, 30)).substr(0, 40);
    struct Case {
        std::string path, bytes, reason;
    };
    const Case cases[] = {
        {"C:\\a.png", cut, "The file is either an invalid format or the data in the file has been corrupted."},
        {"C:\\a.eps", "%!PS-Adobe-3.0", "An EPS file can only be read when it contains a preview picture."},
        {"C:\\a.CMP", "LE", "Files of the type CMP cannot be read."},
    };
    std::string problem;
    for (const Case& test : cases) {
        platform::WriteWhole(test.path, test.bytes);
        EXPECT_FALSE(ImportSource::Open(test.path, problem));
        EXPECT_EQ(problem,
                  "ERROR : Could not load " + test.path + "\n" + test.reason + "\nPlease select a different file.");
    }
    // This fails when the file is opened, before its content plays a part.
    EXPECT_FALSE(ImportSource::Open("C:\\none.bmp", problem));
}

TEST_F(ImportTest, ASinglePictureIsARunOfOne) {
    const SignSize sign{8, 16, LX_MONO1};
    Bitmap white(16, 8, 24);
    Fill(white, {0, 0, 16, 8}, 0xFFFFFF);
    CaptureSettings settings;
    // The bounds are the picture's width and height, then the sign's columns and rows; as they
    // match, nothing is scaled.
    settings.area = SignSized({}, {16, 8, 16, 8});
    ImportRun run(std::make_shared<ImportSource>(white), 1, 1, sign, settings);
    ASSERT_EQ(run.Count(), 1u);
    // 8 rows of 16 bulbs at one bit each are 128 bits, so 16 bytes with all bits set.
    EXPECT_EQ(run.Make(0).bulbs, std::vector<std::byte>(16, std::byte{0xFF}));
    // What a scanner gives that was switched off.
    ImportRun nothing(std::make_shared<ImportSource>(Bitmap()), 1, 1, sign, settings);
    EXPECT_EQ(nothing.Make(0).bulbs, std::vector<std::byte>(16));
}

TEST_F(ImportTest, AFilmLastsAsLongOnTheSignAsElsewhere) {
    struct Case {
        uint32_t rate, scale, mostPerSecond;
        uint32_t count;  // of the frames for ten seconds
    };
    // With 50 pictures a second on a sign for 30, every second one is taken, which gives 25 a
    // second and 250 in all. With 35 the sign's limit of 30 counts, hence 300.
    for (const Case& test : {Case{10, 1, 30, 100},
                             {24, 1, 30, 240},
                             {25, 1, 30, 250},
                             {30000, 1001, 30, 299},
                             {30, 1, 30, 300},
                             {35, 1, 30, 300},
                             {50, 1, 30, 250},
                             {60, 1, 30, 300},
                             {60000, 1001, 30, 299},
                             {60, 1, 60, 600},
                             {48, 1, 50, 400}}) {
        SCOPED_TRACE(test.rate);
        // Whole pictures only: 10 * 30000 / 1001 is 299.7 and becomes 299.
        const uint32_t pictures = 10 * test.rate / test.scale;
        const FilmFrames frames(pictures, test.rate, test.scale, test.mostPerSecond);
        EXPECT_EQ(frames.Count(), test.count);
        double time = 0;  // in ticks
        for (uint32_t i = 0; i < frames.Count(); ++i) {
            // The middle of the picture's time in the film, in ticks. The middle of the frame's
            // time on the sign may be at most 3 ticks away from it, so frames do not drift.
            const double seen = (frames.PictureOf(i) + 0.5) * test.scale / test.rate * kFrameTicksPerSecond;
            EXPECT_NEAR(time + frames.HoldTime(i) / 2.0, seen, 3) << i;
            // The shortest time a frame may stay, rounded up to whole ticks by adding one less
            // than the divisor.
            EXPECT_GE(frames.HoldTime(i), (kFrameTicksPerSecond + test.mostPerSecond - 1) / test.mostPerSecond) << i;
            time += frames.HoldTime(i);
        }
        // Hold times are whole ticks, yet their sum must match the film's length, so rounding
        // errors may not pile up.
        EXPECT_NEAR(time, double(pictures) * test.scale / test.rate * kFrameTicksPerSecond, 0.5);
    }
    // Frames of two ticks stay a little longer on a sign with 50 pictures a second: just as long as they should.
    const FilmFrames sameRate(500, 50, 1, 50);
    EXPECT_EQ(sameRate.Count(), 500u);
    for (const uint32_t i : {0u, 1u, 499u}) EXPECT_EQ(sameRate.HoldTime(i), 2u);
}

TEST_F(ImportTest, TakesAsManyPicturesAsTheSignCanShow) {
    Clip clip = Counting(60);
    clip.rate = 60;
    const auto film = Open(clip.File());
    ASSERT_TRUE(film);
    CaptureSettings settings;
    settings.area = SignSized({}, {32, 16, 32, 16});
    for (const auto& [first, last] : {std::pair(0u, 59u), {59u, 0u}}) {
        ImportRun run(film, first, last, {16, 32, LX_RGB16MB}, settings);
        ASSERT_EQ(run.Count(), 30u);
        const ImportRun::Frame frame = run.Make(10);
        // Frame 10 shows picture 20, as every second one is skipped. Backwards that is 59 - 20 =
        // 39.
        EXPECT_EQ(int(frame.bulbs[0]), (first ? 39 : 20) * 4);
        EXPECT_EQ(frame.holdTime, 4u);
    }
}

TEST_F(ImportTest, AFilmThatVanishesIsNotRepeated) {
    const auto film = Open(Counting(60).File());
    ASSERT_TRUE(film);
    CaptureSettings settings;
    settings.area = SignSized({}, {32, 16, 32, 16});
    ImportRun run(film, 0, 59, {16, 32, LX_RGB16MB}, settings);
    EXPECT_FALSE(run.Make(0).isLost);
    platform::File file;
    file.Open("C:\\a.bmp", platform::Access::ReadWrite, platform::Share::ReadWrite);
    // Cuts the film short while the run still has it open. Make(0) decoded only picture 0, so
    // frame 59 has to be read from what is left.
    file.SetSize(1000);
    EXPECT_TRUE(run.Make(59).isLost);
}

TEST_F(ImportTest, ManyThreadsShareAFilm) {
    const auto film = Open(Counting(60).File());
    ASSERT_TRUE(film);
    const SignSize sign{16, 32, LX_RGB16MB};
    CaptureSettings settings;
    settings.area = SignSized({}, {32, 16, 32, 16});
    struct Range {
        uint32_t first, last;
    };
    // Forwards, backwards, a single picture, and a range that runs past the last picture, 59.
    for (const Range& range : {Range{1, 58}, {58, 1}, {7, 7}, {55, 63}}) {
        ImportRun run(film, range.first, range.last, sign, settings);
        const int step = range.first > range.last ? -1 : 1;
        ASSERT_EQ(run.Count(), static_cast<uint32_t>(std::abs(int(range.last) - int(range.first)) + 1));
        std::atomic<uint32_t> next = 0;
        std::atomic<int> wrong = 0;
        std::vector<std::jthread> threads;
        for (int i = 0; i < 6; ++i) {
            threads.emplace_back([&] {
                // Each index is handed out once, but threads may finish out of order, so pictures
                // decoded on the way have to wait for their thread.
                for (uint32_t index; (index = next++) < run.Count();) {
                    const ImportRun::Frame frame = run.Make(index);
                    const int number = int(range.first) + step * int(index);
                    const int expected = number < 60 ? number * 4 : 0;  // dark behind the end
                    // The comparison adds 0 or 1; the counter is atomic because six threads add to
                    // it.
                    wrong += frame.bulbs.size() != sign.FrameBytes() || int(frame.bulbs[0]) != expected ||
                             frame.holdTime != 4;
                }
            });
        }
        // Destroying a std::jthread joins it, so `wrong` is final only after this line.
        threads.clear();
        EXPECT_EQ(wrong, 0) << range.first;
    }
}

TEST_F(ImportTest, SoundReplacesAFileOnlyWhenItIsWhole) {
    Clip clip = Counting(10);
    clip.sound.assign(20000, 'x');
    ASSERT_EQ(platform::WriteWhole("C:\\Film.avi", clip.File()), 0u);
    ASSERT_EQ(platform::WriteWhole("C:\\Film.wav", "old"), 0u);
    // The callback asks to stop as soon as half is done, when part of the sound may already have
    // been written.
    EXPECT_EQ(SaveFilmSound("C:\\Film.avi", "C:\\Film.wav", [](int percent) { return percent < 50; }),
              SoundResult::Cancelled);
    std::string bytes;
    platform::ReadWhole("C:\\Film.wav", bytes);
    EXPECT_EQ(bytes, "old");
    EXPECT_EQ(SaveFilmSound("C:\\Film.avi", "C:\\Film.wav", [](int) { return true; }), SoundResult::Saved);
    platform::ReadWhole("C:\\Film.wav", bytes);
    // 20000 bytes of sound and the 44 bytes of a plain WAV header.
    EXPECT_EQ(bytes.size(), 20044u);
    // Only the film and its sound: neither the cancelled attempt nor the finished one leaves
    // another file behind.
    EXPECT_EQ(platform::Find("C:\\*", platform::FindWhat::Files).size(), 2u);

    EXPECT_EQ(SaveFilmSound("C:\\Film.avi", "C:\\None\\Film.wav", [](int) { return true; }), SoundResult::CannotWrite);
    EXPECT_EQ(SoundProblem(SoundResult::NoSound, true),
              "Unable to save the audio from this AVI.\n\nReason: No audio data was found.\n\n"
              "Since the audio cannot be saved, a TXD frame will not be added.");
}

TEST_F(ImportTest, SettingsHaveNames) {
    constexpr CaptureBounds kBounds{640, 480, 80, 16};
    CaptureSettings settings;
    settings.area = {-7, 30, 60, 50, SizeMode::Percent, false, true, false};
    settings.drop = true;
    // Eight different numbers, so two levels stored under each other's names would show.
    // Saturation is the fourth.
    settings.levels = {1, 2, 3, 4, 5, 6, 7, 128};
    ASSERT_TRUE(SaveImportSet("default", settings));

    CaptureSettings current;
    current.effects[Effect::Invert].isOn = true;
    current.area.constrain = false;
    // Saved as "default" and loaded as "Default": registry keys ignore case.
    const CaptureSettings loaded = LoadImportSet("Default", current, kBounds);
    // `constrain` is not stored, so the loaded area has the one from `current`.
    settings.area.constrain = false;
    EXPECT_EQ(loaded.area, settings.area);
    EXPECT_TRUE(loaded.drop);
    EXPECT_EQ(loaded.levels.saturation, 4);
    EXPECT_EQ(loaded.levels.white, 128);
    EXPECT_TRUE(loaded.effects[Effect::Invert].isOn);

    // On a smaller picture, and with the sign's aspect.
    settings.area = {300, 20, 160, 16};
    ASSERT_TRUE(SaveImportSet("wide", settings));
    const CaptureArea onSmall = LoadImportSet("wide", current, {200, 100, 80, 16}).area;
    // 300 lies beyond a picture 200 wide, so x returns to 0. The height follows the sign's aspect:
    // 160 * 16 / 80 = 32.
    EXPECT_EQ(onSmall.x, 0);
    EXPECT_EQ(onSmall.height, 32);

    // No such set: area and levels come from the defaults, not from the settings passed in.
    const CaptureSettings missing = LoadImportSet("none", settings, kBounds);
    EXPECT_EQ(missing.area, SignSized({}, kBounds));
    EXPECT_EQ(missing.levels.white, kNeutralLevel);
}

}  // namespace
