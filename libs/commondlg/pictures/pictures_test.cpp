/*
 * Tests the capture window from its controls down to the bulbs of the frame. The fixture puts a
 * SourceView, a FramePreview and a CapturePanel around one CaptureChoice, so a change made through
 * a field, the mouse, a key or a command must show in the others. The tests read the result back
 * from the number fields, from the bulbs of the preview or from the settings. Their numbers follow
 * from a picture of 400 by 300 and a sign of 16 rows and 80 columns.
 */
#include "libs/commondlg/pictures/pictures.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QSlider>
#include <QSpinBox>
#include <QTest>

#include <gtest/gtest.h>

#include "platform/picture/raster.h"
#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

constexpr SignSize kSign{16, 80, LX_RGB16MB};

// Dark, with a bright rectangle from (100, 60) to (260, 92).
std::shared_ptr<Bitmap> Photo() {
    auto picture = std::make_shared<Bitmap>(400, 300, 24);
    // The rectangle has the shape of the sign, 160 to 32 as 80 to 16, so an area can cover it
    // exactly and fill the frame with light.
    Fill(*picture, {100, 60, 160, 32}, 0xFFFFFF);
    return picture;
}

class Pictures : public testing::Test {
protected:
    Pictures() {
        AddCaptureCommands(m_commands, m_choice, m_window);
        auto* column = Column({{m_source, 2}, {m_preview, 1}});
        m_window.SetContents(Row({{column, 1}, m_panel}));
        m_window.layout()->setMenuBar(MakeCaptureMenus(m_commands));
        m_choice.SetPicture(Photo());
        m_window.resize(1000, 600);
        m_window.show();
        // PlaceOf depends on the size of the viewport, so the window has its size and is shown
        // before a test asks for a place.
        RunWindows(100);
    }

    std::array<int, 4> Area() const {  // as the fields show it
        const auto value = [this](int number) { return m_window.Control<QSpinBox>(number)->value(); };
        return {value(CapturePanel::kLeft), value(CapturePanel::kTop), value(CapturePanel::kWidth),
                value(CapturePanel::kHeight)};
    }
    void Enter(int number, std::string_view text) {
        Type(m_window, number, text);
        m_window.Control<QSpinBox>(number)->interpretText();  // as when the field is left
    }
    void Drag(Point from, Point to) {
        // The events go to the viewport, from which QAbstractScrollArea hands them to the mouse
        // handlers of the view.
        QWidget* view = m_source->viewport();
        QTest::mousePress(view, Qt::LeftButton, {}, m_source->PlaceOf(from));
        QTest::mouseMove(view, m_source->PlaceOf(to));
        QTest::mouseRelease(view, Qt::LeftButton, {}, m_source->PlaceOf(to));
    }

    TestRoot m_root;
    // Declared before the window, so it is destroyed after it: the view keeps a reference to this
    // object.
    CaptureChoice m_choice{kSign};
    Dialog m_window{1, "Pictures"};
    Commands m_commands{m_window};
    SourceView* m_source = new SourceView(m_choice);
    FramePreview* m_preview = new FramePreview(m_choice);
    CapturePanel* m_panel = new CapturePanel(m_choice);
};

using Numbers = std::array<int, 4>;

TEST_F(Pictures, FieldsMouseAndKeysSetTheSameArea) {
    // A new picture starts with an area as large as the sign, in the middle: (400 - 80) / 2 = 160
    // and (300 - 16) / 2 = 142.
    EXPECT_EQ(Area(), (Numbers{160, 142, 80, 16}));
    Enter(CapturePanel::kWidth, "160");
    // The height follows the width: 160 * 16 / 80 = 32.
    EXPECT_EQ(Area(), (Numbers{160, 142, 160, 32}));

    const auto near = [](const Numbers& is, const Numbers& expected) {  // a pixel of the screen may be two of a picture
        for (size_t i = 0; i < is.size(); ++i) EXPECT_NEAR(is[i], expected[i], 2) << i;
    };
    // The pointer goes 60 to the left and 82 up, which takes the corner from (160, 142) to (100,
    // 60).
    Drag({240, 158}, {180, 76});  // from within: it moves
    near(Area(), {100, 60, 160, 32});
    Drag({300, 250}, {20, 120});  // from outside: a new one, as high as the sign wants it
    // The width is 300 - 20 = 280, and the height 280 * 16 / 80 = 56 instead of the 130 that the
    // mouse went.
    near(Area(), {20, 120, 280, 56});

    const Numbers before = Area();
    QTest::keyClick(m_source, Qt::Key_Left, Qt::ControlModifier);
    QTest::keyClick(m_source, Qt::Key_Down);
    EXPECT_EQ(Area(), (Numbers{before[0] - 4, before[1] + 1, before[2], before[3]}));
}

TEST_F(Pictures, FieldsShowWhatIsCaptured) {
    m_choice.SetPicture(std::make_shared<Bitmap>(30, 10, 24));  // not half as wide as the sign
    EXPECT_EQ(Area(), (Numbers{0, 0, 30, 10}));
    Click(m_window, CapturePanel::kConstrain);
    EXPECT_EQ(Area(), (Numbers{0, 0, 80, 16}));
}

TEST_F(Pictures, TheFrameFollows) {
    // Percentage of the bytes that are 0xFF. The division drops the remainder, so 100 means that
    // no byte differs.
    const auto light = [this] {
        RunWindows(50);
        const std::vector<std::byte> bulbs = m_preview->Bulbs();
        return std::ranges::count(bulbs, std::byte{0xFF}) * 100 / std::ssize(bulbs);
    };
    // The first area covers rows 142 to 157, below the bright rectangle, which ends at 92.
    EXPECT_EQ(light(), 0);
    m_choice.SetArea(
        WithPlace(WithWidth(m_choice.Settings().area, 160, m_choice.Bounds()), 100, 60, m_choice.Bounds()));
    EXPECT_EQ(light(), 100);
    m_window.Control<QSlider>(1000)->setValue(0);
    EXPECT_EQ(m_window.Control<QSpinBox>(1049)->value(), 0);
    EXPECT_EQ(m_preview->Bulbs()[0], std::byte{0});  // also when nobody has seen it yet
    EXPECT_TRUE(m_commands.Run(kInvertColors));
    EXPECT_EQ(light(), 100);
    EXPECT_TRUE(m_commands.State(kInvertColors).isChecked);
    m_commands.Run(kResetImageSettings);
    EXPECT_EQ(Area(), (Numbers{160, 142, 80, 16}));
    SavePicture(m_window, "pictures");
}

TEST_F(Pictures, SettingsComeBackByName) {
    Enter(1049, "90");
    Enter(CapturePanel::kWidth, "160");
    Enter(CapturePanel::kLeft, "7");
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 2532, "Logos");
        Click(dialog, 1);
    });
    m_commands.Run(kSaveImageSettings);
    // Without this, the values expected below would still be there from typing, and loading would
    // prove nothing.
    m_commands.Run(kResetImageSettings);
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    m_commands.Run(kLoadImageSettings);
    EXPECT_EQ(Area(), (Numbers{7, 142, 160, 32}));
    EXPECT_EQ(m_choice.Settings().levels.brightness, 90);
}

}  // namespace
