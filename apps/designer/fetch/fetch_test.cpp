/*
 * Tests fetching frames from one sequence into another, from the arithmetic of where a picture
 * lands up to the dialogs of the designer. The placement tests need no window; the others open a
 * sequence, drive the dialogs by clicks and typing, and answer prompts from a list prepared
 * beforehand. Test pictures are told apart by their hold times, which Add sets and Marks reads
 * back in frame order, so a list of numbers shows what was fetched and in which order. Hooks and
 * answers have to be in place before the click or command that asks.
 */
#include <QCheckBox>
#include <QLabel>

#include <gmock/gmock.h>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/export/export_part.h"
#include "apps/designer/fetch/export_dialog.h"
#include "apps/designer/fetch/fetch_dialog.h"
#include "apps/designer/main_frame_testing.h"
#include "libs/datafile/frames_testing.h"
#include "libs/olderfile/lw_converter.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using enum CDlgFetchControl::Number;

// Each key starts from the area {10, 4, 20, 8}. A plain arrow moves it by one bulb in either mode.
// With Ctrl an arrow moves it by four, or when stretching pushes the edge on that side out by one;
// with Shift as well it pulls that edge in by one, and moves nothing otherwise. F fills the sign.
// J centers across with Ctrl, (40 - 10) / 2 = 15, and down with both, (16 - 4) / 2 = 6.
TEST(FetchPlacementTest, FollowsKeys) {
    constexpr Qt::KeyboardModifiers kNone, kCtrl = Qt::ControlModifier, kBoth = Qt::ControlModifier | Qt::ShiftModifier;
    const struct {
        int key;
        Qt::KeyboardModifiers held;
        BulbRect moved, stretched;
    } keys[] = {
        {Qt::Key_Left, kNone, {9, 4, 19, 8}, {9, 4, 19, 8}},    {Qt::Key_Down, kCtrl, {10, 8, 20, 12}, {10, 4, 20, 9}},
        {Qt::Key_Left, kCtrl, {6, 4, 16, 8}, {9, 4, 20, 8}},    {Qt::Key_Up, kBoth, {10, 4, 20, 8}, {10, 5, 20, 8}},
        {Qt::Key_Right, kBoth, {10, 4, 20, 8}, {10, 4, 19, 8}}, {Qt::Key_F, kNone, {0, 0, 40, 16}, {0, 0, 40, 16}},
        {Qt::Key_J, kCtrl, {15, 4, 25, 8}, {15, 4, 25, 8}},     {Qt::Key_J, kBoth, {10, 6, 20, 10}, {10, 6, 20, 10}},
    };
    for (const auto& [key, held, moved, stretched] : keys) {
        for (const bool stretches : {false, true}) {
            // Made anew for every key and mode, so that no result depends on the key before it.
            FetchPlacement placement({10, 4}, {40, 16});
            placement.MoveTo(10, 4);
            placement.stretches = stretches;
            placement.Key(key, held);
            EXPECT_EQ(placement.Area(), stretches ? stretched : moved) << key << stretches;
        }
    }
}

// The picture starts in the middle of the sign: (80 - 30) / 2 = 25 and (16 - 10) / 2 = 3. Keeping
// squares brings these odd corners down to 24 and 2, as squares are two bulbs wide and high. With
// the aspect kept, a width of 60 doubles the height to 20, even though the area then reaches
// beyond the sign. The pull asks for three times the width but only the plain height, and the area
// is expected to stay at twice both.
TEST(FetchPlacementTest, KeepsShapeAndSquares) {
    FetchPlacement placement({30, 10}, {80, 16});
    EXPECT_EQ(placement.Area(), (BulbRect{25, 3, 55, 13}));
    placement.KeepSquares(true);
    EXPECT_EQ(placement.Area(), (BulbRect{24, 2, 54, 12}));
    placement.keepsAspect = true;
    placement.SetWidth(60);
    EXPECT_EQ(placement.Area(), (BulbRect{24, 2, 84, 22}));
    placement.Pull({24, 2, 24 + 90, 2 + 10});
    EXPECT_EQ(placement.Area(), (BulbRect{24, 2, 84, 22}));
}

class FetchTest : public DesignerWindow {
protected:
    // Pictures with these hold times.
    static void Add(CLxSequenceFile& file, std::initializer_list<uint32_t> marks) {
        for (const uint32_t mark : marks) AddFrame<CLxGphFrame>(file, "grp ").GphHdr()->holdTime = mark;
    }
    // The sound goes in after the pictures, so a file with n marks has n + 1 frames and the last
    // one cannot be fetched as a picture.
    static std::string Stored(const std::string& sign, std::initializer_list<uint32_t> marks) {
        const std::string path = PathFor(sign, "Other");
        CLxSequenceFile file;
        EXPECT_TRUE(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
        Add(file, marks);
        AddFrame<CLxSndFrame>(file, "snd ");
        EXPECT_TRUE(file.Update());
        return path;
    }
    static std::vector<uint32_t> Marks(CLxSequenceFile& file) {
        std::vector<uint32_t> marks;
        for (int number = 1; number <= file.FrameCount(); ++number) marks.push_back(MarkOf(file.Frame(number)));
        return marks;
    }
};

// The last two prepared answers, Cancel and Yes, are meant for the two attempts to close the
// dialog at the end.
TEST_F(FetchTest, GoesThroughAnotherSequenceBothWays) {
    CLxeditDoc& document = Open("32x100.RGB4K.L").Sequence();
    const auto made = CreateTempSequence(document);
    const std::string path = Stored("16x80.Mono1.L", {11, 12, 13});
    CDlgFetchControl dialog(nullptr, *made, OpenFetchSource(path, nullptr));
    dialog.show();
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Cancel, PromptAnswer::Yes});

    // Somebody else goes on with it meanwhile.
    CLxSequenceFile other;
    // Takes the picture with mark 12 out of the stored file after the source was opened. That 12
    // is still fetched below shows that the dialog reads the state from the time of opening.
    ASSERT_TRUE(other.Open(path, LxOpenEdit) && other.RemoveFrame(2) && other.Update());

    Control<QCheckBox>(dialog, kWarnLast)->setChecked(true);
    for (int i = 0; i < 3; ++i) Click(dialog, kFetch);
    EXPECT_THAT(Marks(*made), ElementsAre(11, 12, 13));
    Click(dialog, kFetch);  // a sound
    EXPECT_THAT(answers.Texts(), ElementsAre("Invalid frame type."));
    Control<QCheckBox>(dialog, kFetchRange)->setChecked(true);
    // The range ends before the sound in frame 4. Fetched backwards it begins at its end, which
    // gives 13, 12, 11.
    Type(dialog, kTo, "3");
    Click(dialog, kReverseFetch);
    EXPECT_THAT(Marks(*made), ElementsAre(11, 12, 13, 13, 12, 11));
    Control<QCheckBox>(dialog, kFetchRange)->setChecked(false);
    for (int i = 0; i < 3; ++i) Click(dialog, kReverseFetch);  // the first one only once
    // Three fetched forwards, three as a range and one by the last three clicks.
    EXPECT_EQ(Control<QLabel>(dialog, kFetched)->text(), QStringLiteral("7"));
    EXPECT_EQ(answers.Texts().back(), "First Frame Fetched");
    SavePicture(dialog, "fetch");

    // Cancel keeps the dialog open. After Yes it closes as accepted although it was rejected, with
    // the seven frames fetched.
    dialog.reject();
    EXPECT_TRUE(dialog.isVisible());
    dialog.reject();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
}

TEST_F(FetchTest, BringsFramesOfTheSequenceItself) {
    CLxeditView& view = Open("16x80.Mono1.L");
    ASSERT_TRUE(Do(kInvert));
    // Listed before the dialog opens, so that the comparison at the end shows that fetching leaves
    // no temporary file behind.
    const std::vector<std::string> before = CLxRiffFile::FindTmpLxFiles();
    Answers answers({PromptAnswer::Yes});
    // Set up before the command, because the dialog runs while the command does and the frames are
    // counted right after it.
    InNextDialog([](QDialog& dialog) {
        Type(dialog, kLeft, "40");
        Click(dialog, kFetch);
        Click(dialog, 2);
    });
    ASSERT_TRUE(Do(kFetchFromThis));
    ASSERT_EQ(view.Sequence().FrameCount(), 2);
    EXPECT_EQ(view.CurrentFrame(), 2);
    EXPECT_EQ(LitBulbs(), 0);
    EXPECT_EQ(CLxRiffFile::FindTmpLxFiles(), before);
}

TEST_F(FetchTest, KeepsItsSequenceWhenAnotherCannotBeRead) {
    const auto made = CreateTempSequence(Open("16x80.Mono1.L").Sequence());
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(Stored("16x80.Mono1.L", {11}), LxOpenRead));
    CLwSeq older;
    // Converts only frame 1, the picture, so the older file holds nothing but the mark 11.
    ASSERT_EQ(CLwSeqConverter(older, stored).ConvertLxFrames("C:\\Old.seq", 1, 1), 0u);
    // Four characters and no more, so there is no sequence to read in it.
    WriteWhole("C:\\Broken.msg", "LWSQ");

    CDlgFetchControl dialog(nullptr, *made, OpenFetchSource("C:\\Old.seq", nullptr));
    dialog.show();
    Answers answers;
    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\Broken.msg"; });
    Click(dialog, kBrowse);
    SetFileHook(former);
    EXPECT_THAT(answers.Texts(), ElementsAre("Orvan Sequence could not be opened!"));
    // The failed choice must not replace the source in use: the next fetch still takes 11 from the
    // older file opened first.
    Click(dialog, kFetch);
    EXPECT_THAT(Marks(*made), ElementsAre(11));

    const std::string narrow = PathFor("16x80.Mono1.L", "Narrow");
    CLxSequenceFile file;
    // A sign without columns can be created and saved, as the checks here show, so it is up to
    // OpenFetchSource to give no file for it.
    ASSERT_TRUE(file.OpenCreate(narrow, 16, 0, LX_MONO1, LX_LED));
    Add(file, {11});
    ASSERT_TRUE(file.Update());
    EXPECT_FALSE(OpenFetchSource(narrow, nullptr).file) << "nothing can be scaled from there";
}

TEST_F(FetchTest, ExchangesFramesWithOlderSigns) {
    CLxeditView& view = Open("16x80.Mono1.L");
    CLxeditDoc& document = view.Sequence();
    ASSERT_TRUE(Do(kInvert));
    static_cast<CLxGphFrame*>(document.Frame(1))->GphHdr()->holdTime = 600 * kFrameTicksPerSecond;
    // Goes in behind the only picture. The older kind of sequence does not take it, hence the one
    // frame reported as left out.
    document.InsertFrame(FourCC("cmd "), 2);
    // The same path answers both questions, where to export to and what to import, so the import
    // reads what the export has just written.
    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\Old.seq"; });
    Answers answers({PromptAnswer::Ok, PromptAnswer::Yes});
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    EXPECT_TRUE(Do(kExportOlder));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("left out: 1.")));

    InNextDialog([](QDialog& dialog) {
        Click(dialog, kFetch);
        Click(dialog, 2);
    });
    EXPECT_TRUE(Do(kImportOlderSequence));
    SetFileHook(former);
    // The original, the fetched picture right after it and the command frame, which has moved from
    // 2 to 3.
    ASSERT_EQ(document.FrameCount(), 3);
    EXPECT_EQ(MarkOf(document.Frame(2)), 600 * kFrameTicksPerSecond);
    EXPECT_EQ(document.Bulbs(2), document.Bulbs(1));
}

}  // namespace
}  // namespace designer
