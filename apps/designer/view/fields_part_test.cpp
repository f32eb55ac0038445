/*
 * Drives the page of data fields in a designer window and checks what reaches the records of the
 * frame. Begin() opens a sign, adds a data frame as frame 2 and turns the sheet to page 1; Put()
 * then writes fields straight into the records, and the tests go on with mouse, keys and numbered
 * controls of the sheet. Records count from 0, the sheet and its prompts from 1. Bulbs count from
 * 0, columns and rows from 1, so bulb 200, 50 is column 201, row 51.
 */
#include "apps/designer/view/fields_part.h"

#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QSlider>

#include <gmock/gmock.h>

#include "apps/designer/fields/field_values.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/properties_sheet.h"
#include "libs/datafile/input_template.h"
#include "libs/datafile/registry.h"
#include "platform/window/spin_box.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;

// A new data frame in its window, with the page of its fields beside it.
class FieldsWindow : public DesignerWindow {
protected:
    // The sheet is up once the frame is added, so SetActive() has one to work on. ASSERT_TRUE
    // needs a function without a return value, and a failure leaves this function, not the test
    // that called it.
    void Begin(const std::string& sign = "64x256.RGB16M.L") {
        Open(sign);
        ASSERT_TRUE(Do(kAddDataFrame));
        ASSERT_TRUE(Sheet().SetActive(1));
    }

    // A text of the first input in the place of each field, from column 1 and row 1 on.
    void Put(std::initializer_list<QPoint> places) {
        int number = 0;
        for (const QPoint place : places) {
            tag_LX_DATA_FLD& record = Record(number);
            SetKind(record, kInputText);
            record.column = static_cast<uint16_t>(place.x());
            record.row = static_cast<uint16_t>(place.y());
            SetValue(record, FieldValue::Length, 4);
            Frame().SetFieldSampleText(number++, "Team");
        }
        // The records were written without the document's knowledge, so the view and the sheet
        // learn of them through this call for frame 2.
        View().Sequence().Changed(2);
    }

    // Properties() is null unless the sheet belongs to this view, so the sheet must be open before
    // this is called.
    CLxPSFrameParams& Sheet() { return *View().Properties(); }
    // Frame 2 must exist and be a data frame: the cast to a reference throws std::bad_cast for
    // another type.
    CLxDataFrame& Frame() { return dynamic_cast<CLxDataFrame&>(*View().Sequence().Frame(2)); }
    tag_LX_DATA_FLD& Record(int field) { return Frame().DataHdr()->fields[field]; }
    std::vector<int> Selected() { return View().Part<FieldsPart>()->Selection().GetSelectedFields(); }
    std::vector<std::pair<int, int>> Places(int fields) {
        std::vector<std::pair<int, int>> places;
        for (int i = 0; i < fields; ++i) places.emplace_back(int{Record(i).column}, int{Record(i).row});
        return places;
    }

    void ClickBulb(QPoint bulb, Qt::KeyboardModifiers keys = {}) { Drag(bulb, bulb, keys); }
    // Focus needs an active window, hence the wait. The text is selected as well, so that typing
    // replaces it instead of adding to it.
    void GoTo(QWidget& control) {
        control.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(control.window()));
        FocusAndSelect(control);
    }
    int Number(int control) { return Control<SpinBox>(Sheet(), control)->value(); }
    void Choose(int control, const char* text) {
        auto* list = Control<QComboBox>(Sheet(), control);
        const int row = list->findText(QString::fromLatin1(text), Qt::MatchContains);
        ASSERT_GE(row, 0) << text;
        list->setCurrentIndex(row);
        // setCurrentIndex() from code doesn't emit activated(), which Qt keeps for a choice by the
        // person, so it is sent here by hand.
        Q_EMIT list->activated(row);
    }
};

TEST_F(FieldsWindow, FieldsAreSelectedAndDraggedTogether) {
    Begin();
    Put({{1, 1}, {101, 1}, {1, 31}, {101, 31}});
    ClickBulb({103, 3});
    EXPECT_THAT(Selected(), ElementsAre(1));
    EXPECT_EQ(Number(2477), 2) << "the sheet follows";
    ClickBulb({103, 33}, Qt::ShiftModifier);
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 3));
    // The drag goes 30 columns and 5 rows, and the three selected fields go with it: 101, 1
    // becomes 131, 6, and 1, 31 becomes 31, 36.
    Drag({103, 3}, {133, 8});
    EXPECT_THAT(Places(4), ElementsAre(std::pair(1, 1), std::pair(131, 6), std::pair(31, 36), std::pair(131, 36)));
    EXPECT_EQ(Number(2472), 131);

    QTest::keyClick(&View(), Qt::Key_Left);
    QTest::keyClick(&View(), Qt::Key_Up, Qt::ControlModifier);
    EXPECT_EQ(Places(2)[1], std::pair(130, 2));
    QTest::keyClick(&View(), Qt::Key_Escape);
    EXPECT_THAT(Selected(), ElementsAre(1));
    ClickBulb({200, 50});
    EXPECT_EQ(Places(2)[1], std::pair(201, 51)) << "it comes to the pointer";
}

TEST_F(FieldsWindow, ACopyIsDraggedOffItsOriginal) {
    Begin();
    Put({{1, 1}});
    ClickBulb({3, 3});
    Click(Sheet(), 2487);
    Drag({3, 3}, {53, 23});
    EXPECT_THAT(Places(2), ElementsAre(std::pair(1, 1), std::pair(51, 21)));
}

TEST_F(FieldsWindow, ASizedPictureIsPulledByItsEdges) {
    Begin();
    Put({{11, 11}});
    SetKind(Record(0), kInputPicture);
    SetValue(Record(0), FieldValue::IsFixedSize, 1);
    View().Sequence().Changed(2);
    // Column and row 11 are bulb 10, so pulling the corner to bulb 40, 30 leaves a picture of 40 -
    // 10 = 30 by 30 - 10 = 20. The place itself stays.
    Drag({26, 26}, {40, 30});
    EXPECT_EQ(Record(0).picture.width, 30);
    EXPECT_EQ(Record(0).picture.height, 20);
    EXPECT_EQ(Places(1)[0], std::pair(11, 11));
}

TEST_F(FieldsWindow, ATypedPlaceKeepsTheOthersBeside) {
    Begin();
    Put({{1, 20}, {101, 2}});
    ClickBulb({3, 22});
    ClickBulb({103, 4}, Qt::ControlModifier);
    auto* row = Control<SpinBox>(Sheet(), 2471);
    GoTo(*row);
    QTest::keyClicks(row, QStringLiteral("30"));
    QTest::keyClick(row, Qt::Key_Tab);
    // The box belongs to field 0, clicked first. Its row goes from 20 to 30, and field 1 moves by
    // the same 10 rows, from 2 to 12, rather than to row 30.
    EXPECT_THAT(Places(2), ElementsAre(std::pair(1, 30), std::pair(101, 12)));
}

TEST_F(FieldsWindow, WhatIsTypedCountsBeforeAToolIsUsed) {
    Begin();
    Put({{1, 20}, {101, 20}});
    ClickBulb({3, 22});
    auto* sample = Control<QLineEdit>(Sheet(), 2640);
    GoTo(*sample);
    QTest::keyClicks(sample, QStringLiteral("Away"));
    Click(Sheet(), 2805);
    EXPECT_EQ(Frame().GetPtrToFieldSampleText(0), "Away");
    QTest::keyClicks(sample, QStringLiteral("s"));
    QTest::keyClick(sample, Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(Frame().GetPtrToFieldSampleText(0), "Aways");
    Sheet().SetActive(1);
    GoTo(*sample);
    QTest::keyClicks(sample, QStringLiteral("Home"));
    // The click makes field 1 the current one; the text typed before belongs to field 0 and must
    // not land in field 1.
    ClickBulb({103, 22});
    EXPECT_EQ(Frame().GetPtrToFieldSampleText(0), "Home");
    EXPECT_EQ(Frame().GetPtrToFieldSampleText(1), "Team");
}

TEST_F(FieldsWindow, WhatIsChosenGoesToAllSelectedFields) {
    Begin();
    Put({{1, 1}, {101, 1}, {1, 31}});
    SetKind(Record(1), kDate);
    SetKind(Record(2), kTemperature);
    const tag_LX_DATA_FLD former = Record(2);
    ClickBulb({103, 3});
    ClickBulb({3, 33}, Qt::ControlModifier);
    // findText() takes the first text that contains this; the blank in front keeps an entry such
    // as "15:" from matching.
    Choose(2473, " 5:");
    Choose(2494, "Month Name");
    EXPECT_EQ(Record(1).font, 5);
    EXPECT_EQ(Record(2).font, 5);
    EXPECT_EQ(Record(0).font, 1);
    EXPECT_EQ(Record(1).format, 6u) << "the first of that name";
    EXPECT_EQ(Record(2).format, 0u) << "temperatures have no such format";
    EXPECT_EQ(Record(2).column, former.column);

    Control<SpinBox>(Sheet(), 2471)->setValue(3);
    EXPECT_EQ(Record(1).row, 3);
    EXPECT_EQ(Record(2).row, 33) << "as far as the current one";
}

TEST_F(FieldsWindow, AColourGoesToAllSelectedFields) {
    Begin();
    Put({{1, 1}, {101, 1}, {1, 31}});
    // Field 0 is already selected when the page opens, so Ctrl adds field 1 to it and field 2
    // stays white.
    ClickBulb({103, 3}, Qt::ControlModifier);
    InNextDialog([](QDialog& dialog) {
        for (auto* level : dialog.findChildren<QSlider*>()) level->setValue(7);
        Click(dialog, 1);
    });
    Click(Sheet(), 2480);
    const Color seven{7, 7, 7}, white{255, 255, 255, 255};
    EXPECT_EQ(Record(0).textColor, seven);
    EXPECT_EQ(Record(1).textColor, seven);
    EXPECT_EQ(Record(2).textColor, white);
}

TEST_F(FieldsWindow, AsksBeforeFieldsFallOffTheEnd) {
    Begin();
    Put({{1, 1}});
    // Index 511 is the last record, which the prompts call #512. Anything that pushes the fields
    // along would drop it.
    SetKind(Record(511), kTime);
    const Answers answers({PromptAnswer::No, PromptAnswer::No, PromptAnswer::Yes});
    Click(Sheet(), 2820);
    Click(Sheet(), 2487);
    EXPECT_EQ(Record(511).kind, uint32_t{kTime});
    EXPECT_EQ(Record(0).kind, uint32_t{kInputText});
    Click(Sheet(), 2820);
    EXPECT_EQ(Record(511).kind, uint32_t{kNoField});
    EXPECT_EQ(Record(1).kind, uint32_t{kInputText});
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Any configured data in field #512 will be lost!\nDo you wish to continue anyway?",
                            "Any configured data in or after field #512 will be lost!\nDo you wish to continue anyway?",
                            testing::_));
}

TEST_F(FieldsWindow, FieldsTakeOverWhatTheTemplateKnows) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    MakeFolder(folder);
    CLxFileInputTemplate layout("Scores.itf");
    layout.AddField("Home", -1);
    layout.SetFieldLength(0, 10);
    layout.AddField("Guest", -1);
    layout.SetFieldLength(1, 6);
    layout.SetFieldJust(1, "R");
    layout.SetFieldSampleText(1, "Lions");
    ASSERT_EQ(layout.WriteTemplateData(), 0u);

    Begin();
    Put({{1, 1}, {101, 1}});
    ASSERT_TRUE(Sheet().SetActive(2));
    Control<QListWidget>(Sheet(), 2643)->setCurrentRow(0);
    InNextDialog([](QDialog& dialog) {
        auto* files = dialog.findChild<QListWidget*>();
        QTRY_VERIFY(files->count() > 0);
        files->setCurrentRow(0);
        Click(dialog, 1);
    });
    Click(Sheet(), 2646);
    EXPECT_EQ(Frame().GetPtrToTemplateName(0), "Scores.itf");

    ASSERT_TRUE(Sheet().SetActive(1));
    Choose(2641, "Guest");
    // "Home" takes characters 1 to 10 of the line, so "Guest" begins at 11.
    EXPECT_EQ(Record(0).source.item, 11);
    EXPECT_EQ(Record(0).source.length, 6);
    EXPECT_EQ(Frame().GetPtrToFieldSampleText(0), "Lions");
    // "Guest" is justified right in characters 11 to 16; a length of 2 leaves 15 and 16 of them,
    // so the item becomes 11 + 6 - 2 = 15.
    Control<SpinBox>(Sheet(), 2519)->setValue(2);
    EXPECT_EQ(Record(0).source.item, 15) << "at the right of its place in the line";
}

TEST_F(FieldsWindow, CancelTakesBackWhatWasDoneToTheFields) {
    Begin();
    Put({{1, 1}, {101, 1}});
    // Accepts the frame as it is and closes the sheet, so that the later Cancel goes back to this
    // state and not further.
    Click(Sheet(), 1);
    ASSERT_TRUE(Do(kFrameProperties));
    ASSERT_TRUE(Sheet().SetActive(1));
    Drag({3, 3}, {13, 13});
    Click(Sheet(), 2487);
    EXPECT_THAT(Selected(), ElementsAre(1)) << "the copy";
    EXPECT_EQ(Places(3)[1], Places(3)[0]);
    const Answers answers({PromptAnswer::No});
    Click(Sheet(), 2);
    EXPECT_THAT(Places(2), ElementsAre(std::pair(1, 1), std::pair(101, 1)));
    EXPECT_EQ(Record(2).kind, uint32_t{kNoField});
    Drag({3, 3}, {13, 13});
    EXPECT_EQ(Places(1)[0], std::pair(1, 1)) << "without the sheet they stay where they are";
}

TEST_F(FieldsWindow, FieldsOfADamagedPictureCanBeMoved) {
    CLxeditDoc& sequence = Open("64x256.RGB16MB.L").Sequence();
    ASSERT_EQ(sequence.InsertFrame(FourCC("dat "), 2), 2);
    // Sets a method that this frame's data can't be unpacked with, so the view has no picture
    // while the records can still be read and written.
    Frame().GetBulbObj()->SetCompressMethod(LX_BULB_CINEPAK);
    ASSERT_FALSE(Frame().CanUnpack());
    View().GoTo(2);
    ASSERT_TRUE(Do(kFrameProperties));
    ASSERT_TRUE(Sheet().SetActive(1));
    Control<SpinBox>(Sheet(), 2471)->setValue(3);
    EXPECT_EQ(Record(0).row, 3);
    QTest::keyClick(&View(), Qt::Key_Down);
    EXPECT_EQ(Record(0).row, 3) << "it isn't seen";
}

}  // namespace
}  // namespace designer
