#include "apps/designer/document/sequence_doc.h"

#include <algorithm>
#include <cstring>
#include <random>

#include <gmock/gmock.h>

#include "apps/designer/designer_testing.h"
#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/drawing/strokes.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "platform/window/testing/window_testing.h"
#include "platform/window/window_timer.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

class SequenceDocument : public DesignerTest {
protected:
    // A new sequence whose frames are marked 1, 2, 3 …
    CLxeditDoc& Make(int frames, const std::string& sign = "16x80.Mono1.I") {
        EXPECT_TRUE(m_document.Create(PathFor(sign)));
        m_document.SetPath(PathFor(sign));
        while (m_document.FrameCount() < frames) m_document.InsertFrame(FourCC("grp "), m_document.FrameCount() + 1);
        for (int i = 1; i <= frames; ++i)
            dynamic_cast<CLxGphFrame&>(*m_document.Frame(i)).GphHdr()->holdTime = static_cast<uint32_t>(i);
        return m_document;
    }
    std::vector<uint32_t> Marks() const {
        std::vector<uint32_t> marks;
        for (int i = 1; i <= m_document.FrameCount(); ++i) marks.push_back(MarkOf(m_document.Frame(i)));
        return marks;
    }
    void DrawOn(int frame, Point bulb) {
        auto stroke = std::make_unique<CLxPointEdit>();
        stroke->SetForegroundPattern(BulbPattern(m_document.Layout().color, SLxBulbValue{0, 0, 1, 0}));
        stroke->StartAt(bulb);
        stroke->ExtendTo(bulb);
        stroke->Render(m_document.Edits(frame)->Picture());
        EXPECT_TRUE(m_document.Edits(frame)->Commit(std::move(stroke)));
    }
    static bool IsLit(CLxFrame* frame, const SLxBulbLayout& layout, Point bulb) {
        SLxBulbValue value;
        layout.GetBulbPixel(static_cast<uint32_t>(bulb.y), static_cast<uint32_t>(bulb.x),
                            dynamic_cast<CLxGphFrame&>(*frame).GetBulbObj()->Picture().data(), value);
        return value.red != 0;
    }

    EditorSettings m_settings;
    CLxeditDoc m_document{m_settings};
};

TEST_F(SequenceDocument, IsMadeOnlyWhereSomebodyWantsIt) {
    m_settings.defaultHeader.holdTime = 77;
    const std::string path = PathFor("16x80.RGB16M.L");
    {
        const Answers answers;
        EXPECT_FALSE(m_document.Open(path)) << "its disk may be away";
        EXPECT_EQ(answers.Texts().size(), 1u);
    }
    ASSERT_TRUE(m_document.Create(path));
    EXPECT_FALSE(m_document.IsModified());
    EXPECT_FALSE(Exists(path));
    EXPECT_EQ(m_document.SignName(), "16x80.RGB16M.L");
    EXPECT_THAT(Marks(), ElementsAre(77u));

    ASSERT_TRUE(m_document.Save(path));
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(path, LxOpenRead));
    EXPECT_EQ(stored.FrameCount(), 1);
    EXPECT_EQ(stored.RiffHdr()->compression, m_settings.compression);
}

TEST_F(SequenceDocument, RefusesWhatItCannotShow) {
    Answers answers;
    MakeFolder("C:\\Other.Lib");
    EXPECT_FALSE(m_document.Create("C:\\Other.Lib\\Intro.SQX"));  // for no sign
    EXPECT_EQ(WriteWhole(PathFor("16x80.Mono1.I"), "no sequence"), 0u);
    EXPECT_FALSE(m_document.Open(PathFor("16x80.Mono1.I")));
    {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(PathFor("16x80.Mono1.I", "Preview"), 16, 80, LX_MONO1, LX_INCANDESCENT));
        file.AddFrame(FourCC("grp "), 1);
        file.SetPreviewOnly(true);
        ASSERT_TRUE(file.Update());
    }
    EXPECT_FALSE(m_document.Open(PathFor("16x80.Mono1.I", "Preview")));
    EXPECT_THAT(answers.Texts(),
                ElementsAre(HasSubstr("Error creating sequence:\nC:\\Other.Lib\\Intro.SQX\n"),
                            HasSubstr("Error opening sequence:\n"), "Cannot open a preview only file."));
}

TEST_F(SequenceDocument, WhatIsLeftOfADamagedOneGoesElsewhere) {
    Answers answers;
    const std::string path = PathFor("16x80.Mono1.I"), other = PathFor("16x80.Mono1.I", "Other");
    ASSERT_TRUE(Make(5).Save(path));
    std::string damaged;
    EXPECT_EQ(ReadWhole(path, damaged), 0u);
    damaged[damaged.rfind("grp ")] = '!';
    ASSERT_TRUE(m_document.Save(other));  // and lets go of the first one
    EXPECT_EQ(WriteWhole(path, damaged), 0u);
    CLxeditDoc opened{m_settings};
    ASSERT_TRUE(opened.Open(path));
    opened.SetPath(path);
    EXPECT_EQ(opened.FrameCount(), 4);
    EXPECT_FALSE(opened.Save(path));
    EXPECT_TRUE(opened.Save(PathFor("16x80.Mono1.I", "Rest")));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("frames are missing"), HasSubstr("another location")));
    std::string stored;
    EXPECT_EQ(ReadWhole(path, stored), 0u);
    EXPECT_EQ(stored, damaged);
}

TEST_F(SequenceDocument, CopiesFramesInTheOrderAskedFor) {
    const struct {
        Duplication wanted;
        std::vector<uint32_t> marks;
    } cases[] = {
        {{2, 3, 2, 5}, {1, 2, 3, 4, 2, 3, 2, 3}},
        {{3, 2, 1, 5}, {1, 2, 3, 4, 3, 2}},
        {{2, 3, 2, 1}, {2, 3, 2, 3, 1, 2, 3, 4}},
        {{4, 4, 3, 2}, {1, 4, 4, 4, 2, 3, 4}},
    };
    Make(4);
    for (const auto& [wanted, marks] : cases) {
        m_document.DuplicateFrames(wanted);
        EXPECT_EQ(Marks(), marks);
        ASSERT_TRUE(m_document.RemoveFrames(wanted.insertAt, wanted.insertAt + static_cast<int>(marks.size()) - 5));
        EXPECT_THAT(Marks(), ElementsAre(1u, 2u, 3u, 4u));
    }
}

TEST_F(SequenceDocument, KeepsOneFrameAndNoMoreThanAFileHolds) {
    Answers answers;
    Make(3);
    EXPECT_TRUE(m_document.RemoveFrames(1, 3));
    EXPECT_THAT(Marks(), ElementsAre(1u));
    for (int i = 0; i < 50; ++i) m_document.DuplicateFrames({1, 1, 100, 1});
    EXPECT_EQ(m_document.FrameCount(), 5000);
    EXPECT_EQ(m_document.InsertFrame(FourCC("grp "), 1), -2);
    const std::string full = "Cannot add a frame because the frame limit has been reached.";
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Warning: You cannot delete all the frames.  At least one frame must be left.",
                            full + "\n99 of 100 frames were added.", full));
}

TEST_F(SequenceDocument, DrawingsStayWithTheirFrame) {
    Make(3);
    DrawOn(2, {5, 3});
    m_document.InsertFrame(FourCC("grp "), 1);
    EXPECT_EQ(m_document.Edits(3)->Records().size(), 1u);
    EXPECT_TRUE(m_document.Edits(2)->IsEmpty());

    m_document.InsertFrameCopy(3, 5);
    EXPECT_TRUE(IsLit(m_document.Frame(5), m_document.Layout(), {5, 3}));
    ASSERT_TRUE(m_document.Save(m_document.Path()));
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(m_document.Path(), LxOpenEdit) || stored.Open(m_document.Path(), LxOpenRead));
    EXPECT_TRUE(IsLit(stored.Frame(3), m_document.Layout(), {5, 3}));
}

TEST_F(SequenceDocument, ShowsEveryFrameAsItIsAfterAnotherCompression) {
    Make(6, "16x80.RGB16M.L");
    std::minstd_rand random;
    for (int frame = 1; frame <= 6; ++frame) {
        std::byte* bulbs = dynamic_cast<CLxGphFrame&>(*m_document.File().FrameToDraw(frame)).BulbData();
        std::generate_n(bulbs, m_document.Layout().size / 2, [&] { return static_cast<std::byte>(random()); });
    }
    const std::string path = m_document.Path();
    ASSERT_TRUE(m_document.Save(path));
    ASSERT_TRUE(m_document.Save(PathFor("16x80.RGB16M.L", "Other")));  // and lets go of the first one

    CLxeditDoc opened{m_settings};
    ASSERT_TRUE(opened.Open(path));
    for (const auto compression : {LX_COMPRESS_LOSSY, LX_COMPRESS_LOSSLESS}) {
        for (int frame = 1; frame <= 6; ++frame) EXPECT_TRUE(opened.Drawing(frame));
        opened.File().RiffHdr()->compression = compression;
        ASSERT_TRUE(opened.Save(path));
        for (int frame = 1; frame <= 6; ++frame) {
            const std::vector<std::byte> stored = opened.File().Picture(frame);
            EXPECT_EQ(std::memcmp(opened.Drawing(frame), stored.data(), stored.size()), 0) << frame;
        }
    }
}

TEST_F(SequenceDocument, TextFramesKeepTheirBackground) {
    const platform::FontRecord font{.height = -7, .face = "Lx Fixed  5 Wide"};
    Make(1, "16x80.RGB16M.L");
    ASSERT_EQ(m_document.InsertFrame(FourCC("txt "), 2), 2);
    const auto text = [&](int number) -> CLxTextFrame& {
        return dynamic_cast<CLxTextFrame&>(*m_document.Frame(number));
    };
    auto typed = std::make_unique<CLxTextEdit>(LX_RGB16M);
    typed->SetFont(font);
    typed->SetJustification(1);
    typed->SetForegroundColor(BulbPattern(LX_RGB16M, {.red = 200}));
    for (char letter : std::string("HI")) typed->InsertChar(letter);
    typed->SetDrawMode(kDrawAdd);
    m_document.Texts().Replace(text(2), std::move(typed));
    DrawOn(2, {70, 12});
    ASSERT_TRUE(m_document.Save(m_document.Path()));
    EXPECT_EQ(m_document.InsertFrameCopy(2, 3), 3);

    CLxeditDoc opened{m_settings};
    m_document.RemoveFrames(1, 1);
    ASSERT_TRUE(m_document.Save(PathFor("16x80.RGB16M.L", "Other")));
    ASSERT_TRUE(opened.Open(PathFor("16x80.RGB16M.L")));
    const auto& frame = dynamic_cast<CLxTextFrame&>(*opened.Frame(2));
    const CLxTextEdit& stored = opened.Texts().Of(frame);
    EXPECT_EQ(stored.GetText(), "/fn00/tj01/cr00HI");
    EXPECT_EQ(stored.GetFont(0), font);
    EXPECT_EQ(stored.GetDrawMode(), kDrawAdd);
    EXPECT_FALSE(opened.Texts().IsChanged(frame));

    // The sign plays the picture with both; the letters stand in the frame's left top corner.
    const SLxBulbLayout& sign = opened.Layout();
    const auto isLit = [&](const std::vector<std::byte>& bulbs, const BulbRect& area) {
        for (int row = area.top; row < area.bottom; ++row)
            for (int column = area.left; column < area.right; ++column) {
                SLxBulbValue value;
                sign.GetBulbPixel(static_cast<uint32_t>(row), static_cast<uint32_t>(column), bulbs.data(), value);
                if (value.red) return true;
            }
        return false;
    };
    EXPECT_TRUE(isLit(frame.GetBulbObj()->Picture(), {0, 0, 12, 8}));
    EXPECT_TRUE(isLit(frame.GetBulbObj()->Picture(), {70, 12, 71, 13}));
    EXPECT_FALSE(isLit(frame.Combined().Picture(), {0, 0, 12, 8}));
    EXPECT_TRUE(isLit(frame.Combined().Picture(), {70, 12, 71, 13}));
}

TEST_F(SequenceDocument, EditsOfARangeAreDrawnWhereAndWhenTheyAreNeeded) {
    Make(4, "16x80.RGB16M.L");
    DrawOn(2, {5, 3});
    m_document.InsertFrame(FourCC("inc "), 4);
    m_document.AddEdits(2, 5, [&] {
        auto invert = std::make_unique<CLxInvertRect>();
        invert->StartAt({0, 0});
        invert->ExtendTo({10, 16});
        return invert;
    });
    EXPECT_EQ(m_document.Edits(1)->Records().size(), 0u);
    EXPECT_EQ(m_document.Edits(2)->Records().size(), 2u);
    const auto isLit = [&](int frame, Point bulb) { return IsLit(m_document.Frame(frame), m_document.Layout(), bulb); };
    EXPECT_FALSE(isLit(5, {4, 3}));
    ASSERT_TRUE(m_document.ApplyAllEdits("Save"));
    EXPECT_TRUE(m_document.Edits(2)->IsEmpty());
    EXPECT_TRUE(isLit(2, {4, 3}) && isLit(3, {5, 3}) && isLit(5, {4, 3}));
    EXPECT_FALSE(isLit(1, {4, 3}) || isLit(5, {10, 3}));
    SLxBulbValue inverted;
    m_document.Layout().GetBulbPixel(3, 5, m_document.Drawing(2), inverted);
    EXPECT_EQ(inverted, (SLxBulbValue{255, 255, 254, 0})) << "drawn on before";
}

// Timers and late answers come while another thread has the frames.
TEST_F(SequenceDocument, NobodyChangesItWhileItIsSaved) {
    Make(40, "128x512.RGB16M.L");
    for (int frame = 1; frame <= 40; ++frame) DrawOn(frame, {frame, 3});
    bool wasInUse = false;
    WindowTimer late([&] {
        if (!m_document.IsInUse()) return;
        wasInUse = true;
        EXPECT_FALSE(m_document.RemoveFrames(1, 1));
        EXPECT_LT(m_document.InsertFrame(FourCC("grp "), 1), 0);
        EXPECT_LT(m_document.InsertFrameCopy(1, 2), 0);
        EXPECT_FALSE(m_document.FrameToEdit(1));
        EXPECT_FALSE(m_document.Save(m_document.Path()));
        m_document.DuplicateFrames({1, 1, 1, 1});
        m_document.AddEdits(1, 1, [] { return std::make_unique<CLxInvertRect>(); });
    });
    late.Start(1);
    ASSERT_TRUE(m_document.Save(m_document.Path()));
    EXPECT_TRUE(wasInUse);
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(m_document.Path(), LxOpenRead));
    EXPECT_EQ(stored.FrameCount(), 40);
    for (int frame : {1, 40}) EXPECT_TRUE(IsLit(stored.Frame(frame), m_document.Layout(), {frame, 3}));
}

TEST_F(SequenceDocument, AFailedSaveLosesNothing) {
    Make(2);
    const std::string path = m_document.Path();
    ASSERT_TRUE(m_document.Save(path));
    m_document.InsertFrame(FourCC("grp "), 1);

    Answers answers;
    EXPECT_FALSE(m_document.Save("C:\\NoFolder\\Intro.SQX"));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Could not save.")));
    EXPECT_TRUE(m_document.IsModified());
    File other;
    EXPECT_EQ(other.Open(path, Access::ReadWrite, Share::Read), kErrorSharingViolation) << "others could edit it now";

    EXPECT_TRUE(m_document.Save(path));
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(path, LxOpenRead));
    EXPECT_EQ(stored.FrameCount(), 3);
}

}  // namespace
}  // namespace designer
