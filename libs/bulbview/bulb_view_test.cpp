/*
 * Shows byte buffers in a BulbView and reads the result back as pixels, window sizes and scroll
 * bar ranges. SetSign comes before Show, because rows, columns and colour format decide how many
 * bytes a picture takes. The first two tests look at the picture itself, with one pixel for a
 * bulb; the third grabs the painted widget, where zoom, grid and surroundings count too. The last
 * one puts the view into a real main window.
 */
#include "libs/bulbview/bulb_view.h"

#include <QCoreApplication>
#include <QMainWindow>
#include <QScreen>
#include <QScrollBar>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "platform/window/testing/window_testing.h"

namespace {

constexpr uint32_t kRows = 7, kColumns = 24;

std::vector<std::byte> Bulbs(tag_LX_SIGN_COLOR color, std::byte fill = std::byte{0xFF}) {
    return std::vector<std::byte>(BulbBytes(kRows, kColumns, color), fill);
}

TEST(BulbView, ShowsPicturesOfEveryFormat) {
    BulbView view;
    for (int format = LX_MONO1; format < LX_NO_COLOR; ++format) {
        const auto color = static_cast<tag_LX_SIGN_COLOR>(format);
        view.SetSign(kRows, kColumns, color);
        // (23, 6) is the last bulb of 7 rows by 24 columns, so a picture filled only in part fails
        // below. The formats share one view, so SetSign must also blank what the format before it
        // left.
        EXPECT_EQ(view.Picture().pixel(23, 6), qRgb(0, 0, 0)) << format;
        ASSERT_TRUE(view.Show(Bulbs(color))) << format;
        EXPECT_NE(view.Picture().pixel(23, 6), qRgb(0, 0, 0)) << format;
        EXPECT_FALSE(view.Show(std::vector<std::byte>(10))) << format;
    }
}

TEST(BulbView, ShowsAgainOnlyWhatHasChanged) {
    // At eight bulbs to a byte, 70 columns are eight bytes and six bulbs more: the right edge
    // falls inside a byte.
    constexpr uint32_t kWide = 70;
    for (int format = LX_MONO1; format < LX_NO_COLOR; ++format) {
        const auto color = static_cast<tag_LX_SIGN_COLOR>(format);
        std::vector<std::byte> bulbs(BulbBytes(kRows, kWide, color));
        BulbView part, whole;
        for (BulbView* view : {&part, &whole}) view->SetSign(kRows, kWide, color);
        // The whole sign, its last bulb, a patch inside it, and an area that reaches past the left
        // and bottom edges and has to be clipped.
        for (const QRect changed : {QRect(0, 0, 70, 7), QRect(69, 6, 1, 1), QRect(33, 3, 4, 2), QRect(-5, 1, 8, 99)}) {
            const QImage before = part.Picture();
            // Changes every byte, so that a part which is not drawn again differs from the whole
            // picture.
            for (std::byte& eight : bulbs) eight ^= std::byte{0x5A};
            ASSERT_TRUE(part.Show(bulbs, changed));
            ASSERT_TRUE(whole.Show(bulbs));
            EXPECT_EQ(part.Picture().copy(changed), whole.Picture().copy(changed)) << format;
            // Holds for the areas that start at rows 6 and 3. Rows 0 and 1 lie outside them and
            // must still show the old bulbs.
            if (changed.top() > 1) {
                EXPECT_EQ(part.Picture().copy(0, 0, 70, 2), before.copy(0, 0, 70, 2)) << format;
            }
        }
    }
}

TEST(BulbView, DrawsABulbAsASquareWithTheGridAroundIt) {
    BulbView view;
    view.SetSign(kRows, kColumns, LX_MONO1);
    view.SetMonoColor(kMonoRed);
    view.SetZoom(4);
    view.resize(view.PictureSize());
    auto bulbs = Bulbs(LX_MONO1, std::byte{0});
    bulbs[0] = std::byte{0x40};  // the second of the top row
    ASSERT_TRUE(view.Show(bulbs));
    const auto lit = [&] {
        const QImage picture = view.grab().toImage();
        std::vector<int> columns;
        for (int x = 0; x < 12; ++x)
            if (qRed(picture.pixel(x, 1)) > 0) columns.push_back(x);
        return columns;
    };
    EXPECT_THAT(lit(), testing::ElementsAre(4, 5, 6, 7));
    view.SetGrid(true);
    // The grid takes the last pixel of the four, here column 7.
    EXPECT_THAT(lit(), testing::ElementsAre(4, 5, 6));

    view.SetSurroundings(Qt::white);
    view.resize(view.PictureSize() + QSize(0, 20));
    const QImage picture = view.grab().toImage();
    // The 20 extra pixels are split, 10 above and 10 below. The picture covers 10 to 37, so 39 is
    // in the lower margin.
    for (int x = 0; x < picture.width(); ++x) ASSERT_EQ(picture.pixel(x, 10 + 7 * 4 + 1), qRgb(255, 255, 255)) << x;
}

TEST(BulbView, FitsItsWindowToThePictureAndScrollsWhatIsLarger) {
    QMainWindow window;
    auto* view = new BulbView;
    window.setCentralWidget(view);
    view->SetSign(64, 128, LX_MONO1);
    window.resize(700, 500);
    window.show();

    view->SetZoom(3);
    view->FitWindow(BulbView::Fit::GrowOrShrink);
    QCoreApplication::processEvents();
    EXPECT_EQ(view->viewport()->size(), QSize(384, 192));
    EXPECT_EQ(view->horizontalScrollBar()->maximum(), 0);

    const QRect screen = window.screen()->availableGeometry();
    // Leaves only a corner of the window on the screen; FitWindow has to bring all of it back,
    // frame included.
    window.move(screen.bottomRight() - QPoint(50, 50));
    view->FitWindow(BulbView::Fit::GrowOrShrink);
    EXPECT_TRUE(screen.contains(window.frameGeometry()));

    // The picture grows to 512 x 256, but ShrinkOnly keeps the width of 384, and the scroll bars
    // cover the difference.
    view->SetZoom(4);
    view->FitWindow(BulbView::Fit::ShrinkOnly);
    QCoreApplication::processEvents();
    EXPECT_EQ(view->width(), 384);
    EXPECT_EQ(view->horizontalScrollBar()->maximum(), 512 - view->viewport()->width());
    EXPECT_EQ(view->verticalScrollBar()->maximum(), 256 - view->viewport()->height());
}

}  // namespace
