// The designer and the sign service together: what was drawn is what lamps show.
#include <QApplication>
#include <QMouseEvent>
#include <algorithm>
#include <ostream>

#include <gtest/gtest.h>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/tools/text_bars.h"
#include "apps/designer/view/frame_commands.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/loop.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_testing.h"

namespace designer {
namespace {

using namespace platform;

constexpr char kPath[] = "C:\\%s.Sign\\Intro.SQX";

// A hand at the window's mouse and keyboard.
class Drawing {
public:
    explicit Drawing(const std::string& path) {
        m_window.resize(1200, 800);
        m_window.show();
        m_window.OpenOrCreate(path);
    }

    CLxeditView& View() { return *Control<CLxeditView>(m_window, CLxeditView::kNumber); }
    void Do(int command) { EXPECT_TRUE(m_window.GetCommands().Run(command)) << command; }

    // Needs at least one bulb. The first also gets a move, so a single bulb makes a press, a move
    // and a release in one place. The move counts: after a box shape, LiveEdit::Press draws
    // nothing until the pointer moves.
    void Drag(std::vector<QPoint> bulbs, Qt::MouseButton button = Qt::LeftButton) {
        Send(QEvent::MouseButtonPress, bulbs.front(), button);
        for (QPoint bulb : bulbs) Send(QEvent::MouseMove, bulb, button);
        Send(QEvent::MouseButtonRelease, bulbs.back(), button);
    }
    void Type(const std::string& text) {
        for (char letter : text) {
            // The key code is 0 and just the text is set, so none of KeyDrawing's keys match. Each
            // char is sent by itself, which suits ASCII.
            QKeyEvent key(QEvent::KeyPress, 0, Qt::NoModifier, ToQt(std::string(1, letter)));
            QApplication::sendEvent(&View(), &key);
        }
    }

private:
    void Send(QEvent::Type type, QPoint bulb, Qt::MouseButton button) {
        // Aims at the middle of the bulb, in the viewport's coordinates, to stay clear of its
        // neighbours.
        const QPoint place = View().PlaceOf({bulb, QSize(1, 1)}).center();
        QMouseEvent event(type, place, View().viewport()->mapToGlobal(place), button,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : button, Qt::NoModifier);
        QApplication::sendEvent(View().viewport(), &event);
    }

    CMainFrame m_window;
};

// Ten frames, each with another tool on top of what was there. Gives how they looked.
std::vector<QImage> DrawTenFrames(const std::string& path) {
    Drawing hand(path);
    const std::function<void()> steps[] = {
        [&] {
            hand.Do(kPencilTool), hand.Drag({{1, 1}, {20, 9}, {30, 3}});
        },
        [&] {
            hand.Do(kLineTool), hand.Drag({{0, 15}, {60, 0}});
        },
        [&] {
            // The first drag gives a line and the next two each bend it. All use the left button,
            // as a collecting curve ignores a press of the other one.
            hand.Do(kBezierTool), hand.Drag({{5, 12}, {50, 12}}), hand.Drag({{20, 0}}), hand.Drag({{30, 15}});
        },
        [&] {
            hand.Do(kRectangleTool), hand.Drag({{4, 2}, {25, 12}});
        },
        [&] {
            hand.Do(kEllipseTool), hand.Drag({{40, 1}, {70, 14}});
        },
        [&] {
            // Column 55, row 7 lies inside the ellipse of the step before, and the eraser then
            // crosses the same area.
            hand.Do(kFillTool), hand.Drag({{55, 7}});
        },
        [&] {
            hand.Do(kEraseTool), hand.Drag({{45, 8}, {65, 8}});
        },
        [&] {
            hand.Do(kInvert), hand.Do(kBrushTool), hand.Drag({{10, 5}, {45, 8}}, Qt::RightButton);
        },
        [&] {
            // The second drag starts inside the selection, so it pulls the block instead of
            // marking another.
            hand.Do(kBlockTool), hand.Drag({{2, 2}, {20, 10}}), hand.Drag({{10, 6}, {25, 9}});
        },
        [&] {
            hand.Do(kTextTool), hand.Drag({{3, 4}}), hand.Type("Ok/1");
        },
    };
    std::vector<QImage> looks;
    for (const auto& step : steps) {
        // The first step uses the frame that is open already. Later ones work on a copy, so a look
        // differs from the one before by a single step.
        if (!looks.empty()) hand.Do(kCopyFrame);
        step();
        // Shapes and texts stay live after the button is up, so they are committed before the
        // picture is taken.
        hand.View().FinishEdit();
        looks.push_back(hand.View().Picture());
    }
    hand.Do(kAddTextFrame);
    hand.Type("Go/");
    hand.Do(kBold);
    hand.View().Bench().palette.Select(kForeground, 3);
    hand.Type("1");
    hand.Do(kAlignRight);
    looks.push_back(hand.View().Picture());

    WriteWhole("C:\\News.txt", "http://a/b\nGate C/D");
    // The answers to the file question and to the dialog are arranged beforehand, because both are
    // asked while the command runs. The former hook is put back after it.
    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\News.txt"; });
    InNextDialog([](QDialog& import) { Click(import, 1); });
    hand.Do(kImportText);
    SetFileHook(former);
    // The two lines of the text give two frames and the view is on the second. Stepping back first
    // keeps the looks in the order of playing, 13 in all.
    hand.View().GoTo(hand.View().CurrentFrame() - 1);
    looks.push_back(hand.View().Picture());
    hand.Do(kLastFrame);
    looks.push_back(hand.View().Picture());
    hand.Do(kFileSave);
    return looks;
}

struct Sign {
    const char* folder;
    signservice::TestSign size;
};
void PrintTo(const Sign& sign, std::ostream* out) {  // as the test's name
    *out << sign.folder;
}

class Played : public testing::TestWithParam<Sign> {};

TEST_P(Played, LampsShowWhatWasDrawn) {
    const auto& [folder, size] = GetParam();
    const std::string path = Format(kPath, folder);
    std::vector<QImage> drawn;
    // Carries the saved bytes out of the first computer, which is gone before the sign's computer
    // begins.
    std::string file;
    {
        const TestRoot computer;
        MakeFolder(std::string(FolderOf(path)));
        drawn = DrawTenFrames(path);
        ASSERT_EQ(ReadWhole(path, file), 0u);
        FinishWork();  // a driven clock begins before other threads
    }
    EXPECT_EQ(std::ranges::adjacent_find(drawn), drawn.end()) << "a tool has drawn nothing";

    // Declared before the computer, and so destroyed after it, because the card's callback locks
    // it.
    std::mutex lock;
    std::vector<SignPicture> shown;  // before the computer, whose card plays on to the end
    signservice::SignComputer computer({.isDriven = true});
    MakeFolder(std::string(FolderOf(path)));
    ASSERT_EQ(WriteWhole(path, file), 0u);
    // A copy, since the parameter is const and the card has to be added.
    signservice::TestSign settings = size;
    settings.hasCard = true;
    computer.SetSign("Main", settings);
    signservice::CSign& sign = computer.StartSign("Main");
    // Watched before Resume and before playing, so that the first pictures are not missed.
    computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
        const std::lock_guard guard(lock);
        shown.push_back(picture);
    });
    computer.Resume();
    ASSERT_TRUE(sign.PlaySequence(path, LX_PLAY_CONTINUOUS, 1, signservice::Store::No));
    platform::Sleep(20000);

    // Given the sign's size and colours, it turns bulbs into images that can be compared with
    // those of the designer's view.
    BulbView lamps;
    lamps.SetSign(size.rows, size.columns, size.color);
    size_t next = 0;
    // Keeps the callback from adding pictures during the loop. Declared after the computer, it is
    // released before that is destroyed, so a callback is not left waiting.
    const std::lock_guard guard(lock);
    // Looks for the drawn frames in their order and passes over other pictures in between. A frame
    // that is missing or wrong stops `next` there: if the fourth does not appear, it ends at 3
    // however many pictures follow.
    for (const SignPicture& picture : shown)
        if (next < drawn.size() && lamps.Show(picture.bulbs) && lamps.Picture() == drawn[next]) ++next;
    EXPECT_EQ(next, drawn.size()) << "of " << shown.size() << " pictures";
}

// The rows, columns and colours repeat what the folder's name says, and the two must agree: the
// designer is given the path alone, the sign service the numbers too.
INSTANTIATE_TEST_SUITE_P(Signs, Played,
                         testing::Values(Sign{"16x80.Mono1.L", {16, 80, LX_MONO1}},
                                         Sign{"16x80.Quad16M.L", {16, 80, LX_QUAD16M}},
                                         Sign{"16x80.RGB16MB.L", {16, 80, LX_RGB16MB}}));

}  // namespace
}  // namespace designer
