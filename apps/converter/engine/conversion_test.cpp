/*
 * Runs the conversion engine without a window and checks the sequences it writes, the questions it
 * asks and what it leaves alone. The fixture holds an order that the tests fill with files and
 * settings; its Convert gives the order to a new engine and collects prompts and overwrite
 * questions in one list, in the order they were asked. Other tests call ConvertFolder, which works
 * through a folder without a person and reports by its result and by prompts. The last tests cover
 * the capture area carried from one picture to another, and the rules for file, folder and
 * sequence names.
 */
#include <array>
#include <fstream>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "apps/converter/engine/convert_engine.h"
#include "apps/converter/engine/shown_source.h"
#include "apps/converter/engine/source_files.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/olderfile/lw_sequence.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/clock.h"

namespace converter {

using namespace platform;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Both end in a backslash, so a file name can be appended directly. The folder name and kSign have
// to describe the same sign.
constexpr char kIn[] = "C:\\In\\", kOut[] = "C:\\16x80.RGB16M.L.Sign\\Default.Lib\\";
constexpr SignSize kSign{16, 80, LX_RGB16M};

Bitmap FilmPicture(int number) {
    Bitmap picture(32, 16, 24);
    // One grey for the whole picture, so a frame tells which picture it came from: number 30
    // becomes 0x1E1E1E. The greys repeat after 250 pictures, but neighbours always differ.
    Fill(picture, {0, 0, 32, 16}, static_cast<uint32_t>(number % 250) * 0x010101);
    return picture;
}
std::string Film(int pictures) {
    Clip clip;
    clip.rate = 30;
    for (int i = 0; i < pictures; ++i) clip.pictures.push_back(Clip::Raw(FilmPicture(i)));
    return clip.File();
}

// As it comes without any choice of a person's.
std::vector<std::byte> FrameOf(const Bitmap& picture) {
    FrameMaker maker(kSign);
    maker.SetPicture(std::make_shared<const Bitmap>(picture));
    CaptureSettings middle;
    // The bounds depend on the picture, so they can be asked for only after SetPicture. An empty
    // area made sign-sized lies in the middle of the picture.
    middle.area = SignSized({}, maker.Bounds());
    return maker.Make(middle);
}

// Nobody can be writing that file of the folder any more.
void Age(const std::string& name) {
    // Two days back is far beyond the two hours by which a file's time is set back in the test of
    // a copy still being written.
    EXPECT_EQ(SetWriteTime(kIn + name, FileTimeNow() - 48 * 3600 * kTicksPerSecond), 0u);
}

// The number in the name of the file that a question is about.
int NumberIn(const std::string& question) {
    // Reads the digits after the first quotation mark: 14 from "14.bmp". Without such a mark, npos
    // + 1 wraps to 0 and the text is read from its start.
    return LeadingInt(question.substr(question.find('"') + 1));
}

// Prompts reach m_questions through the prompt hook and are answered by m_answer; overwrite
// questions reach it through the engine's callback and are answered by m_overwrite. A test sets
// these two functions to play the person.
class Conversion : public testing::Test {
protected:
    Conversion() {
        for (const char* folder : {"C:\\In", "C:\\16x80.RGB16M.L.Sign", "C:\\16x80.RGB16M.L.Sign\\Default.Lib"})
            EXPECT_EQ(MakeFolder(folder), 0u);
        m_former = SetPromptHook([this](const Prompt& prompt) {
            m_questions.push_back(prompt.text);
            return m_answer(prompt.text) ? PromptAnswer::Yes : PromptAnswer::No;
        });
        m_order = {.sourceFolder = "C:\\In", .files = {}, .destination = GetFolder(), .sign = kSign, .settings = {}};
    }
    // The hook holds this object, so the former one has to be back before the members are
    // destroyed.
    ~Conversion() override { SetPromptHook(m_former); }

    // The size of kOut counts the closing null, so taking off 2 also drops the last backslash: 36
    // - 2 leaves 34 characters.
    static std::string GetFolder() { return std::string(kOut).substr(0, sizeof kOut - 2); }
    // Puts an aged file into the source folder and its name at the end of the order. Files are
    // converted in the order of these calls; ConvertFolder looks at the folder instead and ignores
    // the order.
    void Add(const std::string& name, const std::string& bytes) {
        ASSERT_EQ(WriteWhole(kIn + name, bytes), 0u);
        Age(name);
        m_order.files.push_back(name);
    }
    static std::string Contents(const std::string& name) {
        std::string bytes;
        ReadWhole(kOut + name, bytes);
        return bytes;
    }
    static std::vector<std::string> Made() {
        std::vector<std::string> names;
        for (const FileInfo& file : Find(std::string(kOut) + "*")) names.push_back(file.name);
        // Sorted by character code: capitals come first, then the underscore, then small letters.
        // The expected lists below follow this.
        std::ranges::sort(names);
        return names;
    }
    bool Convert() {
        // Only this helper empties the list. Calls of ConvertFolder add to it, so their tests
        // count the questions of several calls together.
        m_questions.clear();
        CConvertEngine engine(m_order, [this](const std::string& question) {
            m_questions.push_back(question);
            return m_overwrite(question);
        });
        engine.Convert();
        const CConvertEngine::Progress progress = engine.GetProgress();
        // Zero when the progress has reached its total, which has to hold for files that failed,
        // too.
        m_stepsLeft = progress.allTotal - progress.allDone;
        return engine.IsComplete();
    }

    TestRoot m_root;
    PromptHook m_former;
    ConvertOrder m_order;
    std::vector<std::string> m_questions;
    std::function<bool(const std::string&)> m_answer = [](const std::string&) { return true; };
    // Unless a test says otherwise, a file is replaced, but the answer holds for that one file
    // only.
    std::function<CConvertEngine::OverwriteAnswer(const std::string&)> m_overwrite =
        [](const std::string&) -> CConvertEngine::OverwriteAnswer { return {.isYes = true, .forAll = false}; };
    int64_t m_stepsLeft = 0;
};

TEST_F(Conversion, MakesTheFramesOfAnImport) {
    const Bitmap photo = Gradient(300, 200), small = Gradient(40, 10);
    Add("photo.bmp", WriteBmp(photo));
    // PNG bytes under a JPEG name: the picture has to be read by its content.
    Add("small.jpg", WritePng(small));
    CaptureSettings& capture = m_order.settings.capture;
    capture.levels.brightness = 90;
    capture.levels.red = 30;
    capture.effects[Effect::Posterize] = {true, 5};
    capture.area = {20, 5, 50, 50, SizeMode::Percent, false};
    // The second round replaces the sequences of the first, which the default answers allow.
    for (const bool keepsArea : {false, true}) {
        m_order.settings.keepsArea = keepsArea;
        EXPECT_TRUE(Convert());
        for (const auto& [name, picture] : {std::pair("photo.SQX", &photo), {"small.SQX", &small}}) {
            FrameMaker maker(kSign);
            maker.SetPicture(std::make_shared<const Bitmap>(*picture));
            CaptureSettings settings = capture;
            // Without keepsArea the chosen percentages give way to an area of the sign's size,
            // worked out for each picture; with it they are used as they are.
            if (!keepsArea) settings.area = SignSized(settings.area, maker.Bounds());
            CLxSequenceFile sequence;
            ASSERT_TRUE(sequence.Open(kOut + std::string(name), LxOpenRead));
            EXPECT_EQ(sequence.FrameCount(), 1);
            EXPECT_EQ(sequence.SosData()->columns, 80);
            EXPECT_EQ(sequence.Picture(1), maker.Make(settings)) << name << keepsArea;
        }
    }
}

// Picture 0 is dropped, so 31 pictures give 30 frames and frame 30 shows picture 30. A film of a
// single picture keeps it, as it would be empty otherwise.
TEST_F(Conversion, FilmsBeginAtTheirSecondPicture) {
    Add("film.avi", Film(31));
    Add("one.avi", Film(1));
    EXPECT_TRUE(Convert());
    CLxSequenceFile film, one;
    ASSERT_TRUE(film.Open(std::string(kOut) + "film.SQX", LxOpenRead));
    ASSERT_EQ(film.FrameCount(), 30);
    EXPECT_EQ(dynamic_cast<CLxGphFrame&>(*film.Frame(30)).GphHdr()->holdTime, 4u);
    EXPECT_EQ(film.Picture(30), FrameOf(FilmPicture(30)));
    // Shows that the comparison above can tell one picture from its neighbour.
    EXPECT_NE(film.Picture(30), film.Picture(29));
    ASSERT_TRUE(one.Open(std::string(kOut) + "one.SQX", LxOpenRead));
    EXPECT_EQ(one.FrameCount(), 1);
    EXPECT_EQ(m_stepsLeft, 0);
}

TEST_F(Conversion, WhatIsCutOffIsTold) {
    const std::string photo = WritePicture(Gradient(300, 200), PictureFormat::Jpeg), film = Film(30);
    Add("film.avi", film.substr(0, film.size() / 2));
    Add("photo.jpg", photo.substr(0, photo.size() / 2));
    EXPECT_FALSE(Convert());
    EXPECT_THAT(m_questions, ElementsAre(HasSubstr("The film is cut off"), HasSubstr("The file is cut off")));
    // The half film still gives a sequence of what could be read, while the half photo gives none.
    // The run counts as incomplete although both questions were answered with "Yes".
    EXPECT_THAT(Made(), ElementsAre("film.SQX"));
}

// Damaged files are found at once, good ones take their time.
TEST_F(Conversion, QuestionsComeInTheOrderOfTheFiles) {
    const std::string large = WritePng(Gradient(1500, 1000)), small = WritePng(Gradient(30, 30));
    // Of the numbers 10 to 49, the six multiples of 7 are damaged, which leaves 34 good files.
    // Every third of the others is large, so damaged files are often found before an earlier good
    // one is ready.
    for (int i = 10; i < 50; ++i) Add(std::to_string(i) + ".bmp", i % 7 == 0 ? "damaged" : i % 3 ? small : large);
    EXPECT_FALSE(Convert());
    std::vector<int> asked;
    for (const std::string& question : m_questions) asked.push_back(NumberIn(question));
    EXPECT_THAT(asked, ElementsAre(14, 21, 28, 35, 42, 49));
    EXPECT_EQ(m_questions[0],
              "ERROR : Could not load C:\\In\\14.bmp\n"
              "The file is either an invalid format or the data in the file has been corrupted.\n\n"
              "An error was encountered converting file \"14.bmp\".\nDo you wish to continue with conversion?");
    EXPECT_EQ(Made().size(), 34u);
    EXPECT_EQ(m_stepsLeft, 0);

    // What is behind a "No" never was there.
    for (const std::string& name : Made()) Delete(kOut + name);
    // A "No" at 28 comes after 14 and 21, which makes three questions. Of the 18 files from 10 to
    // 27 two are damaged, so 16 sequences remain, and nothing made ahead from later files may
    // stay.
    m_answer = [](const std::string& question) { return NumberIn(question) != 28; };
    EXPECT_FALSE(Convert());
    EXPECT_EQ(m_questions.size(), 3u);
    EXPECT_EQ(Made().size(), 16u);
    EXPECT_EQ(Made().back(), "27.SQX");
}

TEST_F(Conversion, NothingIsReplacedWithoutAQuestion) {
    for (int i = 1; i < 9; ++i) Add(std::to_string(i) + ".bmp", WriteBmp(Gradient(30, 30)));
    for (int i : {2, 4, 6}) ASSERT_EQ(WriteWhole(kOut + std::to_string(i) + ".SQX", "old"), 0u);
    // The answer is "Yes" from number yesFrom on, and it holds for all from number forAllAt on.
    // With {4, 9}, file 2 is kept, 4 and 6 are replaced, and no answer covers the rest.
    struct Case {
        int yesFrom, forAllAt;
        std::vector<int> asked;
        std::vector<int> kept;
        bool isComplete;
    };
    for (const Case& test : {Case{9, 6, {2, 4, 6}, {2, 4, 6}, false},  // "No" to all ends it: there is no 7
                             Case{4, 9, {2, 4, 6}, {2}, true}, Case{1, 2, {2}, {}, true}}) {
        m_overwrite = [&](const std::string& question) -> CConvertEngine::OverwriteAnswer {
            return {NumberIn(question) >= test.yesFrom, NumberIn(question) >= test.forAllAt};
        };
        // Takes away what the case before has made, but not the old files it kept. The first two
        // cases therefore start with 2, 4 and 6 as old files, and the third with 2 alone.
        for (const std::string& name : Made())
            if (Contents(name) != "old") Delete(kOut + name);
        EXPECT_EQ(Convert(), test.isComplete);
        std::vector<int> asked, kept;
        for (const std::string& question : m_questions) asked.push_back(NumberIn(question));
        for (int i = 1; i < 9; ++i)
            if (Contents(std::to_string(i) + ".SQX") == "old") kept.push_back(i);
        EXPECT_EQ(asked, test.asked);
        EXPECT_EQ(kept, test.kept);
        // File 7 has no older sequence, so its absence shows that the run ended at the "No" to all
        // for 6, and was not just passing over existing files.
        EXPECT_EQ(Exists(std::string(kOut) + "7.SQX"), test.isComplete);
    }
    EXPECT_EQ(m_questions[0], "The file \"2.SQX\" already exists. Overwrite?");
}

// A frame of the older generation in "old.seq".
void WriteOlder(const SignSize& sign, const std::vector<std::byte>& bulbs) {
    CLwSeq older;
    tagLwGRPFRM record{};
    record.type = kLwGraphic;
    ASSERT_EQ(
        older.Create(std::string(kIn) + "old.seq", sign, [&] { return older.AppendFrame(CLwFrame(record, bulbs)); }),
        0u);
}

// Older sequences include each other by their names.
TEST_F(Conversion, NoFileTakesThePlaceOfAnother) {
    // Names that differ only in case or ending would all become old.SQX. Add cannot write the
    // sequence, so that is made, aged and ordered separately below.
    for (const char* name : {"Old.bmp", "old.avi", "old.png", "old.png.bmp", "single.bmp"})
        Add(name, GetFileKind(name) == FileKind::Film ? Film(3) : WriteBmp(Gradient(30, 30)));
    WriteOlder(kSign, std::vector<std::byte>(kSign.FrameBytes()));
    Age("old.seq");
    m_order.files.push_back("old.seq");
    EXPECT_TRUE(Convert());
    EXPECT_THAT(m_questions, IsEmpty());
    // The older sequence keeps the plain name old.SQX, and the pictures and the film add their own
    // ending to theirs. As old.png and old.png.bmp both come to old.png.SQX, one of them gets an
    // underscore in front.
    EXPECT_THAT(Made(),
                ElementsAre("Old.bmp.SQX", "_old.png.SQX", "old.SQX", "old.avi.SQX", "old.png.SQX", "single.SQX"));

    for (const std::string& name : Made()) Delete(kOut + name);
    ASSERT_EQ(WriteWhole(std::string(kOut) + "old.SQX", "kept"), 0u);
    // Without a person an existing sequence stays. There are six files again, but old.SQX is still
    // the one with "kept".
    EXPECT_TRUE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_EQ(Made().size(), 6u);
    EXPECT_EQ(Contents("old.SQX"), "kept");
}

TEST_F(Conversion, PicturesBecomeOneSequence) {
    m_order.settings.joinsStills = true;
    m_order.settings.stillName = "All.bmp";
    // The widths run from 31 to 38, so each frame can be traced to its picture.
    for (int i = 1; i < 9; ++i) Add(std::to_string(i) + ".bmp", WriteBmp(Gradient(30 + i, 30)));
    Add("film.avi", Film(3));
    Add("last.bmp", "damaged");
    ASSERT_EQ(WriteWhole(std::string(kOut) + "All.SQX", "old"), 0u);
    // An empty answer is a "No" for this file only: the joined pictures are given up, but the film
    // is still converted.
    m_overwrite = [](const std::string&) -> CConvertEngine::OverwriteAnswer { return {}; };
    Convert();
    EXPECT_EQ(Contents("All.SQX"), "old");
    EXPECT_THAT(Made(), ElementsAre("All.SQX", "film.SQX"));

    m_overwrite = [](const std::string&) -> CConvertEngine::OverwriteAnswer { return {true, true}; };
    EXPECT_FALSE(Convert());
    // The "Yes" to all covers film.SQX, which is there from the first run. The damaged picture is
    // asked about, and the other eight are joined all the same.
    EXPECT_THAT(m_questions, ElementsAre("The file \"All.SQX\" already exists. Overwrite?", HasSubstr("last.bmp")));
    CLxSequenceFile all;
    ASSERT_TRUE(all.Open(std::string(kOut) + "All.SQX", LxOpenRead));
    ASSERT_EQ(all.FrameCount(), 8);
    // Each still is shown for three seconds.
    for (int number = 1; number <= 8; ++number)
        EXPECT_EQ(dynamic_cast<CLxGphFrame&>(*all.Frame(number)).GphHdr()->holdTime, 3 * kFrameTicksPerSecond);
    EXPECT_EQ(all.SosData()->pixelTech, LX_LED);
    EXPECT_EQ(all.Picture(7), FrameOf(Gradient(37, 30)));
}

TEST_F(Conversion, ANoToAllHoldsForPicturesThatBecomeOneSequence) {
    m_order.settings.joinsStills = true;
    m_order.settings.stillName = "All";
    Add("1.bmp", WriteBmp(Gradient(30, 30)));
    Add("All.avi", Film(4));
    Add("2.avi", Film(4));
    ASSERT_EQ(WriteWhole(std::string(kOut) + "2.SQX", "old"), 0u);
    // The question comes up for 2.SQX, the only sequence there at the start. By the time the
    // joined pictures are to be stored, All.SQX is the film of this run, and the "No" to all
    // covers that as well.
    m_overwrite = [](const std::string&) -> CConvertEngine::OverwriteAnswer { return {false, true}; };
    EXPECT_FALSE(Convert());
    CLxSequenceFile film;
    ASSERT_TRUE(film.Open(std::string(kOut) + "All.SQX", LxOpenRead));
    // Three frames are the film's four pictures less the first; the joined picture would have
    // given one.
    EXPECT_EQ(film.FrameCount(), 3);
}

TEST_F(Conversion, AFilmIsNotReplacedByPicturesUnasked) {
    m_order.settings.joinsStills = true;
    m_order.settings.stillName = "All";
    Add("1.bmp", WriteBmp(Gradient(30, 30)));
    Add("All.avi", Film(4));
    ASSERT_EQ(WriteWhole(std::string(kOut) + "All.SQX", "old"), 0u);
    // The default "Yes" is for one file at a time. The pictures were allowed to replace the old
    // file, but by the time they are stored the film has taken its place, so they have to ask
    // again.
    EXPECT_TRUE(Convert());
    EXPECT_EQ(m_questions.size(), 3u) << "for the pictures, the film, and the pictures again";
}

TEST_F(Conversion, FilmsGiveTheirSound) {
    Clip clip{.pictures = std::vector<std::string>(3, Clip::Raw(Gradient(32, 16)))};
    Add("Silent.avi", clip.File());
    clip.sound.assign(8000, 'x');
    Add("Loud.avi", clip.File());
    m_order.settings.savesAudio = m_order.settings.addsTxd = true;
    EXPECT_TRUE(Convert());
    EXPECT_THAT(m_questions, ElementsAre(AllOf(HasSubstr("Silent.avi"), HasSubstr("No audio data was found"))));
    // The sound file gets its name in small letters, hence loud.wav beside Loud.SQX.
    EXPECT_THAT(Made(), ElementsAre("Loud.SQX", "Silent.SQX", "loud.wav"));
    CLxSequenceFile loud;
    ASSERT_TRUE(loud.Open(std::string(kOut) + "Loud.SQX", LxOpenRead));
    // Two picture frames, and behind them the TXD frame that names the sound file.
    ASSERT_EQ(loud.FrameCount(), 3);
    const tag_LX_TXD_FRM& record = *dynamic_cast<CLxTxdFrame&>(*loud.Frame(3)).TxdFrame();
    // The text is taken by its byte count, not up to a closing null.
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(record.data), record.byteCount),
              std::string(kOut) + "loud.wav");
    EXPECT_EQ(record.protocol, 1);
    // Closed before the next conversion replaces this file.
    loud.Close();

    // A sound that was there stays, if the person wants it.
    ASSERT_EQ(WriteWhole(std::string(kOut) + "loud.wav", "old"), 0u);
    m_order.files = {"Loud.avi"};
    m_overwrite = [](const std::string& question) -> CConvertEngine::OverwriteAnswer {
        // "Yes" to the sequence, "No" to the sound. With the sound refused, the TXD frame is left
        // out too, which is why only two frames remain.
        return {.isYes = question.find("loud.wav") == question.npos, .forAll = false};
    };
    EXPECT_TRUE(Convert());
    EXPECT_EQ(m_questions.size(), 2u);
    EXPECT_EQ(Contents("loud.wav"), "old");
    ASSERT_TRUE(loud.Open(std::string(kOut) + "Loud.SQX", LxOpenRead));
    EXPECT_EQ(loud.FrameCount(), 2);
}

TEST_F(Conversion, OlderSequencesAreScaled) {
    const SignSize sign{8, 40, LX_MONO1};
    // Every lamp is lit on a sign half as high and half as wide, so each byte of the scaled frame
    // has to be lit as well.
    WriteOlder(sign, std::vector(sign.FrameBytes(), std::byte{0xFF}));
    m_order.files.push_back("old.seq");
    Add("cut.seq", "damaged");
    EXPECT_FALSE(Convert());
    EXPECT_THAT(Made(), ElementsAre("old.SQX"));
    CLxSequenceFile sequence;
    ASSERT_TRUE(sequence.Open(std::string(kOut) + "old.SQX", LxOpenRead));
    EXPECT_THAT(sequence.Picture(1), testing::Each(std::byte{0xFF}));
}

// On signs with single-coloured lamps, too: each square of four shows one of the squares that there were.
TEST_F(Conversion, OlderSequencesKeepTheirColours) {
    std::mt19937 random(3);
    m_order.files = {"old.seq"};
    for (int run = 0; run < 20; ++run) {
        const auto size = [&](tag_LX_SIGN_COLOR color) {
            // Even sizes from 2 up to twice the limit, so that the sign is made of whole squares
            // of two by two lamps: 2 to 40 rows and 2 to 120 columns.
            const auto even = [&](uint32_t most) { return 2 + 2 * (static_cast<uint32_t>(random()) % most); };
            return SignSize{even(20), even(60), color};
        };
        const SignSize from = size(LX_QUAD16), to = m_order.sign = size(run % 2 ? LX_QUAD16 : LX_QUAD256);
        BulbPicture picture(from.rows, from.columns, from.color);
        for (uint32_t row = 0; row < from.rows; ++row)
            for (uint32_t column = 0; column < from.columns; ++column)
                if (random() % 3 == 0) picture.layout.SetBulbPixel(row, column, picture.bulbs.data(), {1, 1, 1, 1});
        const auto bytes = std::as_bytes(std::span(picture.bulbs));
        WriteOlder(from, {bytes.begin(), bytes.end()});
        EXPECT_TRUE(Convert());
        CLxSequenceFile sequence;
        ASSERT_TRUE(sequence.Open(std::string(kOut) + "old.SQX", LxOpenRead));
        const std::vector<std::byte> made = sequence.Picture(1);
        const std::string sizes = Format("%ux%u to %ux%u", from.rows, from.columns, to.rows, to.columns);
        const ConstBulbView shown(SLxBulbLayout(to), made.data());
        const auto lampsAt = [](const ConstBulbView& bulbs, uint32_t row, uint32_t column) {
            const SLxBulbValue square = ColorAt(bulbs, row, column);
            // Only lit or dark is compared for each colour, not the brightness, since the two
            // signs may differ in their colour depth.
            return std::array{square.red > 0, square.green > 0, square.blue > 0, square.white > 0};
        };
        int wrong = 0;
        for (uint32_t row = 0; row < to.rows; row += 2) {
            for (uint32_t column = 0; column < to.columns; column += 2) {
                // The division comes before the last doubling, so the result is the first row of a
                // square. From 6 rows to 16, row 10 is square 5: 5 * 6 / 16 gives 1, which begins
                // at row 2.
                const uint32_t above = row / 2 * from.rows / to.rows * 2;
                const uint32_t left = column / 2 * from.columns / to.columns * 2;
                wrong += lampsAt(shown, row, column) != lampsAt(picture, above, left);
            }
        }
        EXPECT_EQ(wrong, 0) << sizes;
        std::string problem;
        // What is shown of the source for this sign has to be the same, byte for byte, as what the
        // conversion stores.
        EXPECT_TRUE(ShownSource::Open(kIn + m_order.files[0], problem)->LoadFrame(1, to).bulbs == made) << sizes;
    }
}

TEST_F(Conversion, AFullDiskLeavesTheOldSequence) {
    Add("film.avi", Film(200));
    // Space can run out in either place, the temporary folder or the destination, and the old
    // sequence has to survive both.
    for (const std::string& folder : {TempFolder(), GetFolder() + "\\"}) {
        SCOPED_TRACE(folder);
        const std::filesystem::path disk = *NativePath(folder.substr(0, folder.size() - 1));
        TestOnSmallDisk(disk, 1, [&] {
            // Written before the disk is filled, or there would be no room for it.
            EXPECT_EQ(WriteWhole(std::string(kOut) + "film.SQX", "old"), 0u);
            FillDisk(disk);
            EXPECT_FALSE(Convert());
            EXPECT_EQ(m_questions.size(), 2u);  // whether to replace it, and then to continue
            EXPECT_THAT(m_questions.back(), HasSubstr("space"));
            EXPECT_EQ(Contents("film.SQX"), "old");
            // The result hands a failed check on to the caller of this function.
            return HasFailure() ? 1 : 0;
        });
    }
}

TEST_F(Conversion, FilmsEndWhereASequenceIsFull) {
    // Without its first picture this film has two frames too many. The ones that fit are kept, and
    // the run is reported as incomplete.
    Add("long.avi", Film(CLxSequenceFile::kMaxFrames + 3));
    EXPECT_FALSE(Convert());
    EXPECT_THAT(m_questions, ElementsAre(HasSubstr("Could not add frame!")));
    CLxSequenceFile sequence;
    ASSERT_TRUE(sequence.Open(std::string(kOut) + "long.SQX", LxOpenRead));
    EXPECT_EQ(sequence.FrameCount(), CLxSequenceFile::kMaxFrames);
}

TEST_F(Conversion, CancelKeepsWhatIsThere) {
    Add("film.avi", Film(3000));
    Add("film2.avi", Film(3000));
    ASSERT_EQ(WriteWhole(std::string(kOut) + "film.SQX", "old"), 0u);
    // The callback is made before the engine exists, so it reaches the engine through a pointer
    // that is set before Convert.
    CConvertEngine* running = nullptr;
    CConvertEngine engine(m_order, [&](const std::string&) -> CConvertEngine::OverwriteAnswer {
        running->Cancel();
        // The "Yes" comes after the cancellation and must not count any more. This callback
        // records nothing, so m_questions would hold only prompts.
        return {true, false};
    });
    running = &engine;
    engine.Convert();
    EXPECT_FALSE(engine.IsComplete());
    EXPECT_EQ(Contents("film.SQX"), "old");
    EXPECT_THAT(Made(), ElementsAre("film.SQX"));
    EXPECT_THAT(m_questions, IsEmpty());
}

TEST_F(Conversion, CancelWaitsForNoShare) {
    for (const char* name : {"film.avi", "picture.bmp", "older.seq"}) {
        QuietShare share;
        if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
        // B: leads to the files behind the share, which the engine sees as S:. The content does
        // not matter, since the share hangs before it can be read.
        ASSERT_EQ(WriteWhole("B:\\" + std::string(name), Film(3)), 0u);
        m_order.sourceFolder = "S:";
        m_order.files = {name};
        share.Hang();
        CConvertEngine engine(m_order, {});
        Thread conversion("conversion", [&] { engine.Convert(); });
        // Still running after this wait, so the conversion really is held up by the share when it
        // is cancelled.
        EXPECT_FALSE(conversion.Join(100));
        engine.Cancel();
        EXPECT_TRUE(conversion.Join(5000)) << name;
        // The share answers again only after the cancelled conversion was expected to return. The
        // last Join then makes sure that the thread is done with the engine before that is
        // destroyed.
        share.Answer();
        conversion.Join();
    }
    EXPECT_THAT(m_questions, IsEmpty());
}

TEST_F(Conversion, AFolderIsConvertedWithoutAnybody) {
    Add("new.bmp", WriteBmp(Gradient(30, 30)));
    Add("old.bmp", WriteBmp(Gradient(30, 30)));
    Add("message.msg", "");
    ASSERT_EQ(WriteWhole(std::string(kOut) + "old.SQX", "old"), 0u);
    // Neither the message file nor the sequence that is already there counts as a failure, and
    // neither leads to a question.
    EXPECT_TRUE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_THAT(Made(), ElementsAre("new.SQX", "old.SQX"));
    EXPECT_EQ(Contents("old.SQX"), "old");
    EXPECT_TRUE(ConvertFolder("C:\\In", GetFolder())) << "there is nothing to do";
    EXPECT_THAT(m_questions, IsEmpty());

    Add("bad.bmp", "damaged");
    EXPECT_FALSE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_FALSE(ConvertFolder("C:\\Missing", GetFolder()));
    EXPECT_FALSE(ConvertFolder("C:\\In", "C:\\In"));
    // One prompt for each of the three calls: a damaged file, a missing folder, and a destination
    // whose name tells no sign.
    EXPECT_EQ(m_questions.size(), 3u);

    Delete("C:\\In\\bad.bmp");
    const std::string film = Film(30);
    Add("film.avi", film.substr(0, film.size() / 2));  // it is still being copied
    EXPECT_FALSE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_THAT(m_questions.back(), HasSubstr("The film is cut off"));
    // Unlike a run with a person, this one leaves no sequence of the half film. If it did, the
    // whole film would later be passed over as already converted.
    EXPECT_THAT(Made(), ElementsAre("new.SQX", "old.SQX"));
    Add("film.avi", film);
    EXPECT_TRUE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_THAT(Made(), ElementsAre("film.SQX", "new.SQX", "old.SQX"));

    // It has its size already.
    const std::string picture = WriteBmp(Gradient(80, 16)), copy = std::string(kIn) + "copy.bmp";
    for (const int hoursBehind : {0, 2}) {  // as the clock of a share may be
        const auto write = [&](const std::string& bytes) {
            EXPECT_EQ(WriteWhole(copy, bytes), 0u);
            EXPECT_EQ(SetWriteTime(copy, FileTimeNow() - hoursBehind * 3600 * kTicksPerSecond), 0u);
        };
        const DrivenClock clock(FileTimeNow());
        // Only the first 200 bytes are right and the rest are zeros, so the length does not give
        // away that the copy is unfinished. The thread writes the true bytes while ConvertFolder
        // is running.
        write(picture.substr(0, 200) + std::string(picture.size() - 200, '\0'));
        Thread copying("copying", [&] {
            Sleep(1000);
            write(picture);
        });
        EXPECT_FALSE(ConvertFolder("C:\\In", GetFolder()));
        EXPECT_THAT(m_questions.back(), HasSubstr("copy.bmp"));
        EXPECT_THAT(Made(), ElementsAre("film.SQX", "new.SQX", "old.SQX"));
    }
    // Taken away so that the next call fails only because of the foreign name.
    Delete(copy);

    std::ofstream(*NativePath("C:\\In") / "\xD0\xB0.png");
    EXPECT_FALSE(ConvertFolder("C:\\In", GetFolder()));
    // The name cannot be written in the program's own characters, so its two bytes, one letter in
    // UTF-8, appear as a single question mark.
    EXPECT_EQ(m_questions.back(), std::string(kForeignNames) + "\n?.png");
}

TEST_F(Conversion, ACommandLeavesNothingOutInSilence) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_EQ(WriteWhole("B:\\far.bmp", WriteBmp(Gradient(30, 30))), 0u);
    Add("near.bmp", WriteBmp(Gradient(30, 30)));
    // The folder itself can be read, but one of its entries leads to a share that fails. The
    // command converts the near file and still has to report failure, or the far one would be
    // missing unnoticed.
    std::filesystem::create_symlink(*NativePath("S:\\far.bmp"), *NativePath("C:\\In") / "far.bmp");
    share.Fail();
    EXPECT_FALSE(ConvertFolder("C:\\In", GetFolder()));
    EXPECT_THAT(Made(), ElementsAre("near.SQX"));
    EXPECT_THAT(m_questions, ElementsAre(HasSubstr("C:\\In\n")));
}

TEST_F(Conversion, ACommandWaitsForNobodyElsesAnswer) {
    const DrivenClock clock(FileTimeNow());
    Add("a.bmp", WriteBmp(Gradient(30, 30)));
    ASSERT_EQ(WriteWhole(std::string(kOut) + "a.SQX", "old"), 0u);
    Event isAsked, isBack;
    // Holds the person's conversion inside its overwrite question until the test lets it go on.
    m_overwrite = [&](const std::string&) -> CConvertEngine::OverwriteAnswer {
        isAsked.Set();
        isBack.Wait();
        return {.isYes = true, .forAll = false};
    };
    Thread person("person", [&] { EXPECT_TRUE(Convert()); });
    isAsked.Wait();
    ASSERT_EQ(MakeFolder("C:\\Night"), 0u);
    for (const char* name : {"b.bmp", "c.bmp"})
        ASSERT_EQ(WriteWhole("C:\\Night\\" + std::string(name), WriteBmp(Gradient(30, 30))), 0u);
    // Has to return while the other conversion, into the same folder, still waits for its answer.
    // If it waited too, isBack would never be set.
    EXPECT_TRUE(ConvertFolder("C:\\Night", GetFolder()));
    EXPECT_THAT(Made(), ElementsAre("a.SQX", "b.SQX", "c.SQX"));
    isBack.Set();
}

// What was chosen in percent of one picture never squeezes another one.
TEST(ConvertSettings, AllPicturesKeepTheirShape) {
    std::mt19937 random(1);
    const auto size = [&] { return static_cast<int>(1000 + random() % 5000); };
    for (int run = 0; run < 500; ++run) {
        // Width and height of the picture, then columns and rows of the sign. The sign is at least
        // 50 by 50 and at most 299 by 299, so it is smaller than the picture.
        const CaptureBounds first{size(), size(), size() / 20, size() / 20};
        const CaptureBounds second{size(), size(), first.columns, first.rows};
        ConvertSettings settings;
        settings.keepsArea = true;
        CaptureArea& area = settings.capture.area;
        area = WithAutoCenter(WithMode(SignSized({}, first), SizeMode::Percent, first), true, first);
        // Gives the largest area in the sign's shape: the full width first, and if the height then
        // passes 100 percent, the full height instead.
        area = WithWidth(area, 100, first);
        if (area.height > 100) area = WithHeight(area, 100, first);
        // For the picture it was chosen on, the area comes back unchanged.
        EXPECT_EQ(AreaFor(settings, first), area);
        const Rect rect = RectOf(AreaFor(settings, second), second);
        const double percent = 0.01 * std::max(second.width * first.rows, second.height * first.columns);
        // Multiplying crosswise compares the shapes without a division: on a sign of 80 by 16, an
        // area of 400 by 80 gives 6400 on both sides. Two percent of the larger product are
        // allowed for rounding.
        EXPECT_NEAR(rect.width * first.rows, rect.height * first.columns, 2 * percent) << run;
    }
}

TEST(SourceFiles, PicturesAreKnownByTheirNames) {
    for (const char* name : {"a.bmp", "A.JPEG", "a.jpg", "a.gif", "a.tif", "a.tiff", "a.b.png"})
        EXPECT_EQ(GetFileKind(name), FileKind::Picture) << name;
    // Only what follows the last dot counts, and without a dot even "bmp" is no ending.
    for (const char* name : {"a", "bmp", "a.bmp.txt", "a.jp", "a.", ""})
        EXPECT_EQ(GetFileKind(name), FileKind::Unknown) << name;
}

TEST(SourceFiles, FoldersTellTheSign) {
    struct Case {
        const char* folder;
        uint32_t rows, columns;
        tag_LX_SIGN_COLOR color;
    };
    // The sign may be told by the folder itself or by the one above, in capitals or small letters.
    // Without the sign ending, with an unknown colour or with a number too large for 32 bits there
    // is none, which shows here as 0 by 0.
    for (const Case& test :
         {Case{"C:\\Data\\16x96.Mono1.Incand.SIGN\\Default.LIB", 16, 96, LX_MONO1},
          Case{"C:\\Data\\512x1024.rgb16mb.L.sign", 512, 1024, LX_RGB16MB},
          Case{"C:\\Data\\16x96.Mono1.Incand", 0, 0, LX_MONO1}, Case{"C:\\Data\\Palette.Mono1.I.Sign", 0, 0, LX_MONO1},
          Case{"C:\\Data\\16x96.Blue.I.Sign", 0, 0, LX_MONO1},
          Case{"C:\\Data\\16x99999999999.Mono1.I.Sign", 0, 0, LX_MONO1}, Case{"", 0, 0, LX_MONO1}}) {
        const SignSize sign = GetSignFromFolder(test.folder).value_or(SignSize{});
        EXPECT_EQ(sign.rows, test.rows) << test.folder;
        EXPECT_EQ(sign.columns, test.columns) << test.folder;
        EXPECT_EQ(sign.color, test.color) << test.folder;
    }
    EXPECT_EQ(GetSignDisplayName("C:\\Data\\16x96.Mono1.Incand.SIGN\\Default.LIB"), "16x96.Mono1.Incand");
    EXPECT_EQ(StillSequenceName(""), "STILL_IMAGES.SQX");
    EXPECT_EQ(StillSequenceName("My.jpg"), "My.SQX");
    // Only a known ending is taken off. The dot in "St. Patrick" is part of the name, and .SQX is
    // not added twice.
    for (const char* typed : {"St. Patrick", "St. Patrick.SQX"}) EXPECT_EQ(StillSequenceName(typed), "St. Patrick.SQX");
    EXPECT_EQ(SequenceName("a.b.avi"), "a.b.SQX");
    EXPECT_EQ(SequenceName("Screen at 12:30 #1.png"), "Screen at 12_30 _1.SQX") << "or no dialog would open it";
}

}  // namespace
}  // namespace converter
