/*
 * Drives a whole designer window as a user would, with commands, mouse and keys, and checks the
 * picture, the undo list, the settings and the stored files. Do runs a command by its number and
 * tells whether it could run, not whether its work succeeded. A modal dialog holds up the command
 * that opens it, so InNextDialog has to be given its steps before that command runs. Answers
 * likewise has to exist before a question comes up, and it collects the texts that were asked.
 * Other dialogs stay open beside the window and are found with FindPart.
 */
#include "apps/designer/main_frame.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMdiSubWindow>
#include <QPushButton>
#include <QSlider>
#include <QSpinBox>
#include <QTest>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "apps/designer/command_numbers.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/view/frame_commands.h"
#include "apps/designer/view/frame_dialogs.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/registry.h"
#include "libs/playback/field_place.h"
#include "platform/files/path.h"
#include "platform/store/settings.h"
#include "platform/testing/quiet_share.h"
#include "platform/time/clock.h"
#include "platform/window/list_view.h"
#include "platform/window/property_sheet.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/find_part.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;

TEST_F(DesignerWindow, DrawsUndoesAndStores) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    EXPECT_FALSE(Do(kEditUndo));
    // The key on the keypad chooses a drawing tool without any command. The drag after it lights
    // columns 10 to 19, both ends included, hence 10 bulbs.
    QTest::keyClick(&view, Qt::Key_Plus, Qt::KeypadModifier);
    Drag({10, 5}, {19, 5});
    EXPECT_EQ(LitBulbs(), 10);
    ASSERT_TRUE(Do(kRectangleTool));
    Drag({30, 2}, {39, 6});
    // Only the outline is lit: 10 columns by 5 rows give 2 * 10 + 2 * 3 = 26 bulbs, with each
    // corner counted once.
    EXPECT_EQ(LitBulbs(), 10 + 26);
    // A shape with handles is not a finished edit yet. Undo throws it away and leaves nothing to
    // redo, while the finished line before it can be undone and done again.
    EXPECT_TRUE(Do(kEditUndo)) << "it still has its handles";
    EXPECT_FALSE(Do(kEditRedo));
    EXPECT_EQ(LitBulbs(), 10);
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(LitBulbs(), 0);
    EXPECT_TRUE(Do(kEditRedo));

    Drag({30, 2}, {39, 6});
    // This press finishes the rectangle. As the drag ends where it began, it adds no bulb of its
    // own to the count after reopening.
    Drag({60, 12}, {60, 12});  // beside the rectangle: that has no handles any more
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_FALSE(view.GetDocument().IsModified());
    // Saving empties the undo list, so what is in the file can't be taken back from here.
    EXPECT_FALSE(Do(kEditUndo));
    // The old window is destroyed before the new one is made, so the 36 bulbs counted below can
    // only come from the stored file.
    m_window.emplace();
    m_window->show();
    Open("16x80.RGB16M.L");
    EXPECT_EQ(LitBulbs(), 10 + 26);
}

TEST_F(DesignerWindow, FilePropertiesShowWhatWasDrawnAndLeaveItToUndo) {
    Open("16x80.RGB16M.L");
    Do(kPencilTool);
    Drag({10, 5}, {19, 5});
    InNextDialog([&](QDialog& dialog) {
        static_cast<PropertySheet&>(dialog).SetActive(1);
        // Lets the events of the page run before its picture is compared with that of the view.
        // The stroke has not been saved, so the page has to show the sequence in memory and not
        // the file.
        RunWindows(50);
        EXPECT_EQ(Control<BulbView>(dialog, 1264)->Picture(), View().Picture());
        dialog.reject();
    });
    ASSERT_TRUE(Do(kFileProperties));
    // Showing the stroke in the dialog must not use it up: it is still the last edit, and undoing
    // it leaves the frame dark.
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(LitBulbs(), 0);
}

TEST_F(DesignerWindow, OpensAllFilesThatAreChosenAtOnce) {
    MakeFolder("C:\\Orvid");
    ASSERT_TRUE(CLxRegistry::SetRegistryServers("C:\\Orvid\n"));
    for (const char* name : {"One", "Two"}) {
        ASSERT_TRUE(m_window->OpenOrCreate(PathFor("Orvid\\16x80.Mono1.I", name)));
        ASSERT_TRUE(Do(kFileSave) && Do(kFileClose));
    }
    // The dialog starts from the place that was kept last, so this leads it to the folder where
    // both files are.
    KeepLastPlace(FilePlace::Parse(PathFor("Orvid\\16x80.Mono1.I", "One")));
    InNextDialog([](QDialog& dialog) {
        auto* files = Control<ListView>(dialog, 1062);
        // The list is filled after the dialog has come up. Selecting before both rows are there
        // would open too few files.
        EXPECT_TRUE(QTest::qWaitFor([&] { return files->model()->rowCount() == 2; }));
        files->selectAll();
        Click(dialog, 1);
    });
    ASSERT_TRUE(Do(kFileOpen));
    EXPECT_EQ(m_window->Documents().size(), 2u);
}

// Both windows show the same sequence, but the rectangle still has its handles in the one that
// closes. Closing has to finish it as one record of frame 1, or the shape would vanish with its
// view. The other window then shows its 26 bulbs and can undo it.
TEST_F(DesignerWindow, AClosedWindowLeavesItsShapeToTheOthers) {
    CLxeditDoc& document = Open("16x80.RGB16M.L").Sequence();
    ASSERT_TRUE(Do(kNewWindow));
    ASSERT_TRUE(Do(kRectangleTool));
    Drag({30, 2}, {39, 6});
    View().parentWidget()->close();
    ASSERT_EQ(document.Views().size(), 1u);
    EXPECT_EQ(document.Edits(1)->Records().size(), 1u);
    EXPECT_EQ(LitBulbs(), 26);
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(LitBulbs(), 0);
}

TEST_F(DesignerWindow, WindowsAreAsLargeAsTheirFrames) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    Open("64x256.RGB16M.L");
    // The windows get their sizes while events run, so measuring earlier could give a size that
    // doesn't last.
    RunWindows(0);
    auto* window = static_cast<QMdiSubWindow*>(view.parentWidget());
    const QSize small = window->size();
    ASSERT_TRUE(Do(kCascade));
    EXPECT_EQ(window->size(), small);
    EXPECT_EQ(window->pos(), QPoint(0, 0));

    window->showMaximized();
    ASSERT_TRUE(Do(kZoomIn));
    window->showNormal();
    // One step of zoom adds one pixel for each bulb: 80 columns and 16 rows make the window 80
    // wider and 16 higher. The zoom changed while the window was maximized, so the fitting size
    // has to be found again when it goes back to normal.
    EXPECT_EQ(window->size() - small, QSize(80, 16));

    ASSERT_TRUE(Do(kTileVertically));
    ASSERT_TRUE(Do(kSnapToImage));
    // Tiling has given the window a size of its own. Snapping returns it to the size for the
    // present zoom, not to the smaller one from before.
    EXPECT_EQ(window->size() - small, QSize(80, 16));
}

TEST_F(DesignerWindow, AllWindowsOfASequenceFollow) {
    CLxeditView& first = Open("16x80.RGB16M.L");
    Do(kAddFrame);
    ASSERT_TRUE(Do(kNewWindow));
    CLxeditView& second = *static_cast<CLxeditView*>(first.Sequence().Views().back());
    second.GoTo(2);
    Do(kRectangleTool);
    // Turns a bulb into the middle of its place on the second view, so the mouse hits the same
    // bulb at any zoom.
    const auto at = [&](QPoint bulb) { return second.PlaceOf({bulb, QSize(1, 1)}).center(); };
    QTest::mousePress(second.viewport(), Qt::LeftButton, {}, at({30, 2}));
    QTest::mouseMove(second.viewport(), at({39, 6}));
    // The button is still down, so this is the shape in the making: its dragged corner must differ
    // from a bulb that stays dark. Without this check, two dark pictures would pass as equal
    // below.
    EXPECT_NE(second.Picture().pixel(39, 6), second.Picture().pixel(0, 0));
    EXPECT_EQ(first.Picture(), second.Picture()) << "while the button is down";
    QTest::mouseRelease(second.viewport(), Qt::LeftButton, {}, at({39, 6}));
    first.GoTo(1);
    // Leaving the frame and coming back makes the first view fetch the picture anew. The
    // unfinished shape of the other view has to be in it.
    first.GoTo(2);
    EXPECT_EQ(first.Picture(), second.Picture()) << "while the shape has its handles";

    // A frame is still the one on show when others come before it or go.
    const QImage picture = second.Picture();
    first.GoTo(1);
    Do(kGrid);
    EXPECT_EQ(second.Picture(), picture) << "it still has its handles there";
    // The new frame takes place 1 and moves the others up: the first view goes from 1 to 2 and the
    // second from 2 to 3, each still on its own frame.
    first.Sequence().InsertFrame(FourCC("grp "), 1);
    EXPECT_EQ(first.CurrentFrame(), 2);
    EXPECT_EQ(second.CurrentFrame(), 3);
    EXPECT_EQ(second.Picture(), picture);
    // Frames 1 and 2 go, so one of three is left. The second view follows its frame from 3 to 1,
    // while the first loses the frame it showed and lands on the one that remains.
    first.Sequence().RemoveFrames(1, 2);
    EXPECT_EQ(first.CurrentFrame(), 1);
    EXPECT_EQ(second.CurrentFrame(), 1);
    EXPECT_EQ(second.Picture(), picture);
}

TEST_F(DesignerWindow, EveryToolDrawsInEveryFormat) {
    for (const char* sign :
         {"16x80.Mono1.I", "16x80.Quad256.I", "16x80.Tri256.L", "16x80.RGB16M.L", "16x80.RGB32KB.L"}) {
        CLxeditView& view = Open(sign);
        const QImage dark = view.Picture();
        // Drawn in the last standard colour, which is bright in all of them.
        QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 15), Qt::LeftButton);
        for (const int tool :
             {kPencilTool, kLineTool, kBezierTool, kRectangleTool, kEllipseTool, kBrushTool, kFillTool}) {
            ASSERT_TRUE(Do(tool));
            Drag({40, 4}, {60, 12});
            // One drag only begins a curve; the second one gives it its bend and completes it.
            if (tool == kBezierTool) Drag({60, 12}, {70, 12});
            EXPECT_NE(view.Picture(), dark) << sign << " " << tool;
            // Changing the tool finishes a shape that still has handles, so every tool leaves
            // exactly one record here. The undo after it empties the list again for the next tool.
            ASSERT_TRUE(Do(kMoveTool));
            EXPECT_EQ(view.Sequence().Edits(1)->Records().size(), 1u) << sign << " " << tool;
            EXPECT_TRUE(Do(kEditUndo));
            EXPECT_EQ(view.Picture(), dark) << sign << " " << tool;
        }
        // The document counts as changed even after everything was undone. Clearing the mark lets
        // it close without a question about saving.
        view.GetDocument().SetModified(false);
        Do(kFileClose);
    }
}

TEST_F(DesignerWindow, ACurveThatWasOnlyBegunIsGoneWithItsTool) {
    CLxeditView& view = Open("16x80.Mono1.I");
    const QImage dark = view.Picture();
    Do(kBezierTool);
    // A drag that ends where it began sets only the start of the curve.
    Drag({40, 4}, {40, 4});
    const QPoint place = view.PlaceOf({60, 12, 1, 1}).center();
    // The event is built by hand to carry no pressed button: the curve has to follow the bare
    // mouse. It is sent and handled before the next line, so the picture can be compared at once.
    QMouseEvent move(QEvent::MouseMove, place, view.viewport()->mapToGlobal(place), Qt::NoButton, Qt::NoButton, {});
    QApplication::sendEvent(view.viewport(), &move);
    EXPECT_NE(view.Picture(), dark);
    Do(kMoveTool);
    EXPECT_EQ(view.Picture(), dark);
    // The preview was never an edit, so dropping it leaves no record that undo could find.
    EXPECT_TRUE(view.Sequence().Edits(1)->IsEmpty());
}

TEST_F(DesignerWindow, ColoursArePickedAndErased) {
    Open("16x80.RGB16MB.L");
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 4), Qt::LeftButton);  // green
    Do(kPencilTool);
    Drag({10, 5}, {19, 5});
    // Another colour is chosen in between, so the green read below has to come from the frame and
    // not from the earlier click.
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 2), Qt::LeftButton);
    Do(kGetColorTool);
    // The drag begins on a dark bulb and ends on the green line. The colour counts where the
    // button comes up.
    Drag({30, 9}, {12, 5});
    EXPECT_EQ(Control<CPaletteButton>(*m_window, 1068)->toolTip(), QStringLiteral("R: 0\nG: 255\nB: 0"));
    Do(kEraseTool);
    Drag({10, 5}, {13, 5});
    // The eraser takes columns 10 to 13, which are 4 of the 10 bulbs, and leaves 6.
    EXPECT_EQ(LitBulbs(), 6);
}

TEST_F(DesignerWindow, TheColoursInUseAreEditedWithADoubleClick) {
    CLxeditView& view = Open("16x80.RGB64.L");
    // The same steps run for both cells, and each result is read from its own side of the palette,
    // so a dialog that changed the wrong side would fail.
    for (const auto& [cell, side] : {std::pair{1068, kForeground}, {1067, kBackground}}) {
        InNextDialog([](QDialog& dialog) {
            Control<QSlider>(dialog, 2543)->setValue(2);
            Click(dialog, 1);
        });
        QTest::mouseDClick(Control<CPaletteButton>(*m_window, cell), Qt::LeftButton);
        EXPECT_EQ(ColorAt(view.Bench().palette.Color(side), 7, 7).blue, 2);
    }
}

TEST_F(DesignerWindow, GoesThroughTheFramesAndTellsWhichIsShown) {
    CLxeditView& view = Open("16x80.Quad16.I");
    const auto status = [&](int label) { return FromQt(Control<QLabel>(*m_window, label)->text()); };
    auto* number = Control<QLineEdit>(*m_window, 2468);
    for (int i = 0; i < 4; ++i) ASSERT_TRUE(Do(kAddFrame));
    EXPECT_EQ(status(2469), "5");
    // An added frame is shown at once, so after four of them the view is on frame 5 and has no
    // next one.
    EXPECT_FALSE(Do(kNextFrame));
    EXPECT_TRUE(Do(kFirstFrame));
    EXPECT_FALSE(Do(kPreviousFrame));
    // The pairs run in order on one view. After "3" the entries "9", "0" and "x" name no frame of
    // the five, so the view stays on 3 and the field gets its old number back; "5" is the last
    // that exists.
    for (const auto& [typed, shown] : {std::pair{"3", 3}, {"9", 3}, {"0", 3}, {"x", 3}, {"5", 5}}) {
        number->setFocus();
        number->selectAll();
        QTest::keyClicks(number, QString::fromLatin1(typed));
        QTest::keyClick(number, Qt::Key_Return);
        EXPECT_EQ(view.CurrentFrame(), shown) << typed;
        EXPECT_EQ(number->text(), QString::number(shown));
    }
    InNextDialog([](QDialog& dialog) {
        // No answers are given, as the message only has to be counted. Frame 6 of 5 is refused and
        // the dialog stays open for the second try.
        const Answers answers;
        Type(dialog, 2409, "6");
        Click(dialog, 1);
        EXPECT_EQ(answers.Texts().size(), 1u);
        Type(dialog, 2409, "2");
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kGoToFrame));
    EXPECT_EQ(view.CurrentFrame(), 2);

    ASSERT_TRUE(Do(kDeleteFrame));
    auto* dialog = FindPart<CDlgDeleteFrame>(view);
    // Skipping deletes nothing and moves from frame 2 to 3, which becomes the start of the range
    // below.
    Click(*dialog, 2683);
    EXPECT_EQ(view.CurrentFrame(), 3) << "skipped";
    const Answers yes({PromptAnswer::Yes});
    Type(*dialog, 2457, "4");
    QTest::keyClick(Control<QSpinBox>(*dialog, 2457), Qt::Key_Return);
    EXPECT_THAT(yes.Texts(), testing::ElementsAre("Delete range of frames from 3 to 4?"));
    EXPECT_EQ(view.Sequence().FrameCount(), 3);
    // Frames 3 and 4 are gone, so what is shown as 3 now was the fifth frame before.
    EXPECT_EQ(view.CurrentFrame(), 3);
}

TEST_F(DesignerWindow, TipsOnBarsNameTheKeysThatWork) {
    int count = 0;
    for (const QToolBar* bar : m_window->findChildren<QToolBar*>()) {
        for (const QAction* action : bar->actions()) {
            const std::string tip = FromQt(action->toolTip());
            const size_t key = tip.find('(');
            // A tip without a bracket names no key and is passed over.
            if (key == std::string::npos) continue;
            QString named = ToQt(tip.substr(key + 1, tip.rfind(')') - key - 1));
            named.replace(QLatin1Char(' '), QLatin1Char('+'));  // "Ctrl -"
            EXPECT_TRUE(action->shortcuts().contains(QKeySequence(named))) << tip;
            ++count;
        }
    }
    // Without a lower bound the test would pass even if no tip named a key at all.
    EXPECT_GT(count, 20);
}

// A button that is pressed by a key acts a moment later.
TEST_F(DesignerWindow, AFrameDeletedJustBeforeSavingIsGone) {
    CLxeditView& view = Open("128x512.RGB16M.L");
    for (int i = 0; i < 5; ++i) ASSERT_TRUE(Do(kAddFrame));
    Drag({10, 5}, {19, 5});
    ASSERT_TRUE(Do(kDeleteFrame));
    auto* dialog = FindPart<CDlgDeleteFrame>(view);
    ASSERT_TRUE(dialog);
    // The button goes down now but clicks only later, from a timer. Saving has to let that click
    // happen first: of 6 frames 5 are left, in memory and in the file, and nothing remains to be
    // saved.
    Control<QPushButton>(*dialog, 150)->animateClick();
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_EQ(view.Sequence().FrameCount(), 5);
    EXPECT_FALSE(view.Sequence().IsModified());
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(view.Sequence().Path(), LxOpenRead));
    EXPECT_EQ(stored.FrameCount(), 5);
}

// The undone stroke isn't tied to the frame it was drawn on. Going to frame 1 by the dialog keeps
// it, and redo draws its 10 bulbs there. Going on with the command for the next frame drops it, so
// the last redo finds nothing.
TEST_F(DesignerWindow, WhatWasUndoneCanGoToAnotherFrame) {
    CLxeditView& view = Open("16x80.Mono1.I");
    Do(kAddFrame);
    Do(kPencilTool);
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 15), Qt::LeftButton);
    Drag({10, 5}, {19, 5});
    Do(kEditUndo);
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 2409, "1");
        Click(dialog, 1);
    });
    Do(kGoToFrame);
    EXPECT_EQ(view.CurrentFrame(), 1);
    EXPECT_TRUE(Do(kEditRedo));
    EXPECT_EQ(LitBulbs(), 10);
    Do(kEditUndo);
    Do(kNextFrame);
    EXPECT_FALSE(Do(kEditRedo));
}

TEST_F(DesignerWindow, ListsWhatCanBeUndoneAndDoneAgain) {
    Open("16x80.Mono1.I");
    Do(kLineTool);
    for (int row : {2, 4, 6}) Drag({10, row}, {19, row});
    Do(kEditUndo);
    InNextDialog([](QDialog& dialog) {
        const auto lines = [&](int list) {
            std::vector<std::string> texts;
            // Each text contains the empty one, so this finds all the lines of the list in their
            // order.
            for (const auto* item : Control<QListWidget>(dialog, list)->findItems({}, Qt::MatchContains))
                texts.push_back(FromQt(item->text()));
            return texts;
        };
        EXPECT_THAT(lines(2518), testing::ElementsAre("CLxLineEdit  10,2  19,2", "CLxLineEdit  10,4  19,4"));
        dynamic_cast<PropertySheet&>(dialog).SetActive(1);
        // A line is finished when the button comes up, unlike a rectangle with handles. So the
        // third one moves to the page of what can be done again instead of being lost.
        EXPECT_THAT(lines(2517), testing::ElementsAre("CLxLineEdit  10,6  19,6"));
        SavePicture(dialog, "edit_list");
    });
    EXPECT_TRUE(Do(kEditList));
}

TEST_F(DesignerWindow, PropertiesOfTheFileAreStoredWithIt) {
    CLxeditView& view = Open("16x80.Mono1.I");
    // Saved first, so that the mark of change checked below can only come from the properties.
    ASSERT_TRUE(Do(kFileSave));
    InNextDialog([](QDialog& dialog) {
        dynamic_cast<PropertySheet&>(dialog).SetActive(2);
        Type(dialog, 1259, "goal");
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kFileProperties));
    EXPECT_TRUE(view.Sequence().IsModified());
    ASSERT_TRUE(Do(kFileSave));
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(view.Sequence().Path(), LxOpenRead));
    // The file keeps each keyword with its separator behind it, even when there is only one.
    EXPECT_EQ(stored.GetPtrToKeywords(), "goal; ");
}

// As on a share without locks, or on a stick that has been in another computer.
TEST_F(DesignerWindow, AsksBeforeItReplacesWhatOthersHaveSavedMeanwhile) {
    CLxeditDoc& document = Open("16x80.Mono1.I").Sequence();
    ASSERT_TRUE(Do(kFileSave));
    const std::filesystem::path file = *NativePath(document.Path());
    // The foreign text is written beside the file and then renamed over it, so the path leads to
    // another file at once. The stream is a temporary and is closed by the end of its line, before
    // the rename.
    const std::filesystem::path theirs = file.string() + "~";
    std::ofstream(theirs) << "another sequence";
    std::filesystem::rename(theirs, file);
    document.SetModified();
    const Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    ASSERT_TRUE(Do(kFileSave));
    // The command ran, but with No as the answer nothing was written: the document stays changed
    // and the file keeps its 16 bytes of foreign text.
    EXPECT_TRUE(document.IsModified());
    EXPECT_EQ(std::filesystem::file_size(file), 16u);
    // The first round asks again, gets Yes and replaces the file. The second one finds its own
    // file there and must not ask, which is why two questions are counted in all.
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Do(kFileSave));
    EXPECT_GT(std::filesystem::file_size(file), 16u);
    EXPECT_EQ(answers.Texts().size(), 2u);
}

TEST_F(DesignerWindow, ASavedPaletteCanBecomeOnesOwnColours) {
    Open("Palette.Mono4.L");
    auto* colors = Control<QToolBar>(*m_window, 5061);
    // No comes first because Yes brings up the bar of own colours, which would still be visible in
    // a later round. The added frame gives each save something new to store.
    for (const PromptAnswer answer : {PromptAnswer::No, PromptAnswer::Yes}) {
        const Answers answers({answer});
        ASSERT_TRUE(Do(kAddFrame));
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), testing::ElementsAre("Load into Custom Palette Buttons?"));
        EXPECT_EQ(colors->isHidden(), answer == PromptAnswer::No);
    }
}

TEST_F(DesignerWindow, PreferencesAreCheckedAndKept) {
    InNextDialog([](QDialog& dialog) {
        const Answers answers;
        Type(dialog, 2477, "6");
        Click(dialog, 1);
        // The refused width leaves the dialog open, so the steps after it correct the same dialog
        // and accept it again.
        EXPECT_THAT(answers.Texts(), testing::ElementsAre("The Marquee Box Width must be 5 or less."));
        Type(dialog, 2477, "3");
        Click(dialog, 2721);
        Type(dialog, 2681, "7");
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kPreferences));
    // Read anew from the store, so this checks what was kept and not what the window remembers.
    const EditorSettings stored;
    EXPECT_EQ(stored.marqueeWidth, 3);
    EXPECT_TRUE(stored.savesByItself);
    EXPECT_EQ(stored.saveMinutes, 7u);
}

TEST_F(DesignerWindow, SettingsThatAnotherDesignerHasChangedStay) {
    // Both windows exist before either changes a setting. The second one to accept may write only
    // what was changed in its own dialog; writing everything it holds would put the old width back
    // over the 5.
    CMainFrame other;
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 2477, "5");
        Click(dialog, 1);
    });
    other.GetCommands().Run(kPreferences);
    InNextDialog([](QDialog& dialog) {
        Click(dialog, 2721);
        Type(dialog, 2681, "9");
        Click(dialog, 1);
    });
    Do(kPreferences);
    m_window->close();
    EXPECT_EQ(EditorSettings().marqueeWidth, 5);
    EXPECT_EQ(EditorSettings().saveMinutes, 9u);
}

TEST_F(DesignerWindow, BarsComeBackToNamedPlaces) {
    auto* info = m_window->findChild<QDockWidget*>(QStringLiteral("5131"));  // a window of its own
    auto* draw = Control<QToolBar>(*m_window, 5065);
    InNextDialog([](QDialog& dialog) {
        const Answers answers;
        // This name is refused with a message, and the dialog stays open for another one.
        Type(dialog, 2532, "Default");
        Click(dialog, 1);
        EXPECT_EQ(answers.Texts().size(), 1u);
        Type(dialog, 2532, "Wide");
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kSaveBars));
    // Tests run in a program of another name, by which windows keep their bars.
    const std::string settings(kProductKey);
    ASSERT_EQ(CopySettings(Hive::User, settings + "\\Tests\\Toolbars", settings + "\\Lxedit\\Toolbars"), 0u);
    // Both bars are switched away from the saved state, one off and one on, so loading has to hide
    // as well as show.
    Do(kDrawBar);
    Do(kColorInfoBar);
    EXPECT_TRUE(draw->isHidden());
    EXPECT_TRUE(info->isFloating() && info->isVisible());
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    EXPECT_TRUE(Do(kLoadBars));
    EXPECT_FALSE(draw->isHidden());
    EXPECT_TRUE(info->isHidden());
}

TEST_F(DesignerTest, RemindsOfSavingWhenTheTimeIsOverAndThereIsSomethingToSave) {
    constexpr int kMinute = 60 * 1000;
    DrivenClock clock;
    // The settings are stored before the window is made, so it starts with a reminder after five
    // minutes.
    EditorSettings().Change([](EditorSettings& settings) {
        settings.savesByItself = true;
        settings.saveMinutes = 5;
    });
    {
        // The window lives in a block of its own, so its timer is gone before the driven clock is.
        CMainFrame window;
        Document& document = *window.OpenOrCreate(PathFor("16x80.Mono1.L"));
        std::vector<std::string> seen;
        const auto next = [&seen](std::function<void(QDialog&)> act) {
            InNextDialog([&seen, act = std::move(act)](QDialog& dialog) {
                seen.push_back(FromQt(dialog.windowTitle()));
                act(dialog);
            });
        };
        // These steps wait for whichever dialog comes first and note its title, so a reminder that
        // came too early would stand in the list before "Other". Nine minutes pass while that
        // dialog is open.
        next([](QDialog&) { RunWindows(9 * kMinute); });
        RunWindows(12 * kMinute);  // without anything to save
        document.SetModified();
        // Sixteen minutes have passed, but only four with something to save, so no reminder is due
        // yet.
        RunWindows(4 * kMinute);
        QDialog other(&window);
        other.setWindowTitle(QStringLiteral("Other"));
        other.exec();
        // The five minutes ran out while the other dialog was open. The reminder doesn't come up
        // over it but waits until it has closed, and shows within the next minute.
        EXPECT_THAT(seen, testing::ElementsAre("Other"));

        next([](QDialog& dialog) {
            Click(dialog, 2795);
            Type(dialog, 2681, "8");
            Click(dialog, 1);
        });
        RunWindows(kMinute);
        EXPECT_THAT(seen, testing::ElementsAre("Other", "Save Now?"));
        next([](QDialog& dialog) { Click(dialog, 1); });
        // Seven minutes are too few for a reminder put off by eight; the two after them go past
        // it. The third dialog then saves, which clears the mark of change.
        RunWindows(7 * kMinute);
        EXPECT_EQ(seen.size(), 2u) << "postponed by eight minutes";
        RunWindows(2 * kMinute);
        EXPECT_EQ(seen.size(), 3u);
        EXPECT_FALSE(document.IsModified());
    }
    FinishWork();  // before the clock goes
}

TEST_F(DesignerWindow, HearsOfNoNumberWhenItIsGone) {
    auto* spacing = Control<QSpinBox>(*m_window, 2681);
    m_window->resize(2000, 900);  // so that the bars have room for it
    RunWindows(100);
    m_window->hide();
    // The field now holds text that has not been taken over yet. Destroying the window may make
    // the field report it, and that report must not reach parts already gone. Nothing is compared:
    // the test passes when the destruction comes to its end.
    spacing->selectAll();
    QTest::keyClicks(spacing, QStringLiteral("3"));  // typed just when the window closed
    m_window.reset();
}

TEST_F(DesignerWindow, NoWindowWaitsForAShareThatHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\"));
    // The second frame names a file on the share, so whatever looks at it needs an answer that
    // will not come.
    SaveLitFrames(PathFor("16x80.Mono1.L"), {{1}, {0, "S:\\Part.SQX"}});
    Open("16x80.Mono1.L");
    share.Hang();
    const int64_t begin = Ticks();
    // The label stays empty while the share is silent, and the dialog opens all the same.
    InNextDialog([](QDialog& info) { EXPECT_EQ(Control<QLabel>(info, 2667)->text(), QString()); });
    EXPECT_TRUE(Do(kFileInfo));
    EXPECT_TRUE(Do(kAddDataFrame));
    // The data frame was added behind the first one and is therefore frame 2. If another kind of
    // frame stood there, the cast would throw and the test would fail.
    dynamic_cast<CLxDataFrame&>(*View().Sequence().Frame(2)).DataHdr()->fields[0].kind = kInputPicture;
    View().Sequence().Changed(2);
    // One limit covers the dialog, the added frame and its change together, so a single step that
    // waited for the share would break it.
    EXPECT_LT(Ticks() - begin, 10 * kTicksPerSecond);
}

}  // namespace
}  // namespace designer
