/*
 * Runs frames into an open document by three ways and checks where they land, what is on show
 * afterwards and which temporary files remain. Frames are told apart by their hold time, which
 * Made or the test itself sets beforehand and MarkOf reads back. The numbers of frames start at 1,
 * and the document opened here has one frame, so arrivals are looked for from number 2.
 */
#include "apps/designer/arrivals/arriving_frames.h"

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/view/frame_view.h"

namespace designer {
namespace {

using namespace platform;

class ArrivingFrames : public DesignerWindow {
protected:
    // Two pictures that stay for 11 and 12 ticks, and a sound between them.
    static std::unique_ptr<CLxTempSequence> Made(const CLxeditDoc& document) {
        auto made = CreateTempSequence(document);
        // With -1 each frame goes to the end, so the pictures get the numbers 1 and 3 that the
        // next lines rely on.
        for (const uint32_t kind : {FourCC("grp "), FourCC("snd "), FourCC("grp ")}) made->AddFrame(kind, -1);
        static_cast<CLxGphFrame*>(made->Frame(1))->GphHdr()->holdTime = 11;
        static_cast<CLxGphFrame*>(made->Frame(3))->GphHdr()->holdTime = 12;
        return made;
    }
};

TEST_F(ArrivingFrames, ComeBehindTheFrameOnShow) {
    CLxeditView& view = Open("16x80.Mono1.I");
    CLxeditDoc& document = view.Sequence();
    // A hold time that Made doesn't use, so that headers taken from the defaults can be told from
    // the frames' own.
    view.Bench().settings.defaultHeader.holdTime = 99;
    const std::vector<std::string> before = CLxRiffFile::FindTmpLxFiles();
    for (const auto headers : {ArrivingHeaders::Default, ArrivingHeaders::Own})
        EXPECT_EQ(AddFramesFromSequence(view, *Made(document), headers), 3);

    std::vector<uint32_t> marks;
    for (int number = 2; number <= document.FrameCount(); ++number) marks.push_back(MarkOf(document.Frame(number)));
    // Frame 1 stays on show, so the second batch lands in front of the first: its own times 11, 0,
    // 12 come before 99, 0, 99 of the batch with default headers. The sound gives 0 either way.
    EXPECT_EQ(marks, (std::vector<uint32_t>{11, 0, 12, 99, 0, 99}));
    EXPECT_EQ(view.CurrentFrame(), 1);
    EXPECT_EQ(CLxRiffFile::FindTmpLxFiles(), before);
}

TEST_F(ArrivingFrames, ComeBehindThoseThatCameBefore) {
    CLxeditView& view = Open("16x80.Mono1.I");
    for (const uint32_t holdTime : {1, 2, 3}) {
        EXPECT_TRUE(BringFrames(view, [&](CLxTempSequence& made) -> TakenFrames {
            for (const int number : {1, 2}) {
                made.AddFrame(FourCC("grp "), -1);
                static_cast<CLxGphFrame*>(made.Frame(number))->GphHdr()->holdTime = holdTime;
            }
            return ArrivingHeaders::Own;
        }));
    }
    std::vector<uint32_t> marks;
    for (int number = 2; number <= view.Sequence().FrameCount(); ++number)
        marks.push_back(MarkOf(view.Sequence().Frame(number)));
    EXPECT_EQ(marks, (std::vector<uint32_t>{1, 1, 2, 2, 3, 3}));
    // Each call leaves its last arrival on show, so the batches follow in the order of the calls.
    // One frame and three times two make 7.
    EXPECT_EQ(view.CurrentFrame(), 7);
}

TEST_F(ArrivingFrames, ComeFromTheSequenceItselfAsItIsNow) {
    CLxeditView& view = Open("16x80.Mono1.I");
    CLxeditDoc& document = view.Sequence();
    AddFramesFromSequence(view, *Made(document), ArrivingHeaders::Own);
    // Inverting after the save makes the document differ from its file, so a snapshot that merely
    // copied the file would fail the comparison below.
    ASSERT_TRUE(document.Save(document.Path()) && Do(kInvert));
    const std::vector<std::byte> drawn = document.Bulbs(1);
    const std::vector<std::string> before = CLxRiffFile::FindTmpLxFiles();
    {
        const auto snapshot = CreateSnapshot(document);
        ASSERT_TRUE(snapshot);
        EXPECT_EQ(snapshot->FrameCount(), 4);
        EXPECT_EQ(snapshot->Picture(1), drawn);
        CLxSequenceFile other;
        // Making the snapshot mustn't let go of the document's own file: nobody else can open it
        // for editing meanwhile.
        EXPECT_FALSE(other.Open(document.Path(), LxOpenEdit));
    }
    // The snapshot went at the end of the block above, and its file has to be gone with it.
    EXPECT_EQ(CLxRiffFile::FindTmpLxFiles(), before);
}

}  // namespace
}  // namespace designer
