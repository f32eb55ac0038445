/*
 * Tests clips in a running designer window: by cut and paste between signs, by data made by hand,
 * and by drag events sent to the viewport. Most tests light a few bulbs, send them through a clip
 * and look at where they come out. The expected places follow from how far the bulbs lie from the
 * corner of the area.
 */
#include "apps/designer/areas/bulb_clip.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTest>

#include <gtest/gtest.h>

#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/view/frame_commands.h"
#include "platform/base/bytes.h"
#include "platform/window/formats.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

class BulbClipTest : public DesignerWindow {
protected:
    // Searches row by row from the top, so it finds the leftmost bulb of the highest lit row, or
    // (-1, -1) when all are dark.
    QPoint FirstLit() {
        const QImage picture = View().Picture();
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (picture.pixel(x, y) != qRgb(0, 0, 0)) return {x, y};
        return {-1, -1};
    }
    // The documents are marked as unmodified first, so that closing them has no changes to ask
    // about.
    void OpenAlone(const std::string& sign) {
        for (Document* document : m_window->Documents()) document->SetModified(false);
        while (m_window->ActiveDocument()) Do(kFileClose);
        Open(sign);
    }
};

TEST_F(BulbClipTest, GoesToSequencesOfOtherSizesAndFormats) {
    QGuiApplication::clipboard()->clear();
    Open("16x80.RGB16M.L");
    EXPECT_FALSE(Do(kEditPaste));
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 15), Qt::LeftButton);
    Do(kPencilTool);
    Drag({5, 4}, {7, 4});
    // The pencil is still chosen, and Copy needs the Move or the Block tool.
    EXPECT_FALSE(Do(kEditCopy));
    Do(kBlockTool);
    Drag({4, 3}, {14, 6});
    ASSERT_TRUE(Do(kEditCut));
    EXPECT_EQ(LitBulbs(), 0);
    const QImage picture = QGuiApplication::clipboard()->image();
    // The area is 10 wide and 3 high, and the width of the picture goes up to the next multiple of
    // 16. The first bulb at (5, 4) lies at (1, 1) from the corner (4, 3).
    EXPECT_EQ(picture.size(), QSize(16, 3));
    EXPECT_EQ(picture.pixel(1, 1), qRgb(255, 255, 255));

    for (const char* sign : {"16x80.Mono1.I", "7x24.Mono16.I", "64x128.Tri256.L", "32x32.RGB32KB.L"}) {
        OpenAlone(sign);
        View().SetCaret({10, 2});
        ASSERT_TRUE(Do(kEditPaste)) << sign;
        // The area of 10 by 3 now starts at the caret, and its first lit bulb is again one right
        // and one down of the corner: (11, 3).
        EXPECT_EQ(View().Area(), (BulbRect{10, 2, 20, 5})) << sign;
        EXPECT_EQ(LitBulbs(), 3) << sign;
        EXPECT_EQ(FirstLit(), QPoint(11, 3)) << sign;
        ASSERT_TRUE(Do(kDuplicateArea));
        Do(kMoveTool);
        EXPECT_EQ(View().Sequence().Edits(1)->Records().size(), 2u) << sign;
    }
}

// The clip takes the bulbs with the text drawn in, so a plain frame shows the same picture after
// the paste.
TEST_F(BulbClipTest, TheTextOfATextFrameIsCopiedWithIt) {
    Open("16x80.RGB16M.L");
    Do(kAddTextFrame);
    QTest::keyClicks(&View(), QStringLiteral("Hi"));
    const QImage picture = View().Picture();
    Do(kMoveTool);
    ASSERT_TRUE(Do(kEditCopy));
    Do(kAddFrame);
    View().SetCaret({0, 0});
    ASSERT_TRUE(Do(kEditPaste));
    EXPECT_EQ(View().Picture(), picture);
}

TEST_F(BulbClipTest, RefusesWhatIsNotWhatItSays) {
    const SLxBulbLayout layout(16, 32, LX_RGB64);
    // Starts from a sound clip of 16 rows and 32 columns with the area (0, 0, 10, 10), then
    // overwrites 32-bit numbers at the given offsets.
    const auto read = [&](const std::vector<std::pair<size_t, uint32_t>>& changes, size_t bytes) {
        std::string info(48, '\0');
        std::memcpy(info.data(), &layout, sizeof layout);
        Store32(&info[40], 10);
        Store32(&info[44], 10);
        for (const auto& [at, value] : changes) Store32(&info[at], value);
        QMimeData data;
        AddFormat(data, "CF_LXINFO", info);
        AddFormat(data, "CF_LXDATA", std::string(bytes, '\x55'));
        return ReadClip(&data);
    };
    // Unchanged data must be readable, or the refusals below would prove nothing.
    ASSERT_TRUE(read({}, layout.size));
    // Areas that reach out are cut to the frame: the left side, -256 as a signed number, becomes
    // 0, and the bottom becomes 16. ReadClip() does not look at offset 24.
    EXPECT_EQ(read({{24, 1}, {32, 0xFFFFFF00}, {44, 0x7FFFFFFF}}, layout.size)->area, (BulbRect{0, 0, 10, 16}));
    EXPECT_FALSE(read({}, layout.size - 1));
    EXPECT_FALSE(read({{24, 1}, {12, 2048}, {16, 16384}}, layout.size));
    EXPECT_FALSE(read({{12, 0}}, layout.size));
    EXPECT_FALSE(read({{16, 0xFFFFFFFF}}, layout.size));
    EXPECT_FALSE(read({{28, 15}}, layout.size));
    EXPECT_FALSE(read({{28, 0x80000000}}, layout.size));
    // The left side now equals the right one.
    EXPECT_FALSE(read({{32, 10}}, layout.size)) << "an empty area";
    QMimeData data;
    AddFormat(data, "CF_LXINFO", "short");
    AddFormat(data, "CF_LXDATA", "");
    EXPECT_FALSE(ReadClip(&data));
}

TEST_F(BulbClipTest, BlocksAreDroppedFromOtherWindows) {
    Open("16x80.RGB16M.L");
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 15), Qt::LeftButton);
    Do(kPencilTool);
    Drag({5, 4}, {7, 4});
    const auto data = MakeClip(View().Bulbs(), {4, 3, 8, 6}, View().Picture());
    OpenAlone("32x80.RGB64.L");
    Do(kBlockTool);
    const QPoint place = View().PlaceOf({40, 10, 1, 1}).center();
    QDragEnterEvent enter(place, Qt::CopyAction, data.get(), Qt::LeftButton, {});
    QCoreApplication::sendEvent(View().viewport(), &enter);
    EXPECT_TRUE(enter.isAccepted());
    EXPECT_EQ(LitBulbs(), 3);
    QDragLeaveEvent leave;
    QCoreApplication::sendEvent(View().viewport(), &leave);
    EXPECT_EQ(LitBulbs(), 0);
    // Leaving has thrown the block away, so the drag has to enter again before the drop.
    QCoreApplication::sendEvent(View().viewport(), &enter);
    QDropEvent drop(place, Qt::CopyAction, data.get(), Qt::LeftButton, {});
    QCoreApplication::sendEvent(View().viewport(), &drop);
    // The block of 4 by 3 is held in its middle at (40, 10), so its corner is at (40 - 2, 10 - 1).
    EXPECT_EQ(View().Area(), (BulbRect{38, 9, 42, 12}));
    EXPECT_EQ(FirstLit(), QPoint(39, 10));
    // The dropped block is still live, and the arrow key moves it by one bulb.
    QTest::keyClick(&View(), Qt::Key_Left);
    EXPECT_EQ(View().Area(), (BulbRect{37, 9, 41, 12}));
}

}  // namespace
}  // namespace designer
