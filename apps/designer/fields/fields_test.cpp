/*
 * Tests how fields are drawn as samples, selected, arranged, changed value by value, and moved
 * about in their list. Most of them fill a frame in memory through the fixture's Put and Record,
 * run one operation and read the records back. The drawing tests compare whole pictures byte by
 * byte, either with one drawn from nothing or with what the playback code draws. The arranging
 * tests make up the areas of the fields by hand, so that their numbers do not hang on fonts.
 */
#include <algorithm>
#include <cstring>
#include <functional>
#include <optional>
#include <string>
#include <tuple>
#include <utility>

#include <gmock/gmock.h>

#include "apps/designer/fields/field_list.h"
#include "apps/designer/fields/field_selection.h"
#include "apps/designer/fields/field_tools.h"
#include "apps/designer/fields/field_values.h"
#include "apps/designer/fields/frame_testing.h"
#include "apps/designer/fields/sample_fields.h"
#include "libs/datafile/registry.h"
#include "libs/playback/data_fields.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace designer {
namespace {

using platform::Rect;
using testing::ElementsAre;

// Lookup from within the test library would not find this operator, as Rect belongs to another
// namespace. That is why rectangles are compared inside EXPECT_TRUE and not with EXPECT_EQ.
bool operator==(const Rect& a, const Rect& b) {
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
}

// --- Samples

class SampleFieldsTest : public DataFrameTest {
protected:
    // Hides the one of the base class, calls it first because the picture's size and the samples
    // depend on the sign, and replaces the samples so that nothing drawn for a former sign is
    // left.
    void SetUpSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
        DataFrameTest::SetUpSign(rows, columns, color);
        picture.assign(sign.FrameBytes(), std::byte{0});
        samples.emplace(sign, "C:\\Data");
    }
    Rect Everywhere() const { return {0, 0, static_cast<int>(sign.columns), static_cast<int>(sign.rows)}; }

    // As it looks when everything is drawn anew.
    std::vector<std::byte> DrawnAfresh() {
        // A new object remembers no earlier drawing, so its picture is the measure for one that
        // was updated in steps.
        SampleFields fresh(sign, "C:\\Data");
        fresh.Draw(frame, picture, Everywhere());
        // Copied out, since the object ends with this function.
        return {fresh.Picture().begin(), fresh.Picture().end()};
    }

    platform::TestRoot root;
    std::vector<std::byte> picture;
    std::optional<SampleFields> samples;
};

TEST_F(SampleFieldsTest, TextsFitTheirFields) {
    SetUpSign(16, 160, LX_MONO1);
    // The record's length decides, not the text: six letters are cut to three, and shorter texts
    // are filled up with blanks.
    Put(0, 1, 1, "ABCDEF").source.length = 3;
    Put(1, 1, 1, "A").source.length = 3;
    Put(2, 1, 1, "").source.length = 2;
    // The 12 is one past the last time format but is the last date format. With it and the unknown
    // kind 7, the text falls back to question marks as long as the field, which is one character
    // here.
    const std::pair<uint32_t, uint32_t> clocks[] = {{kTime, 8}, {kTime, 12}, {kDate, 12}, {kTemperature, 5}, {7, 0}};
    for (int i = 0; i < 5; ++i) {
        Put(3 + i, 1, 1, "?").kind = clocks[i].first;
        // Written straight into the record, as SetValue would turn the 12 of a time into 8.
        Record(3 + i).format = clocks[i].second;
    }
    std::vector<std::string> texts;
    for (int i = 0; i < 8; ++i) texts.push_back(GetFieldSampleText(frame, i));
    EXPECT_THAT(texts, ElementsAre("ABC", "A  ", "  ", "HH:MM XM", "???", "Wednesday, September 27, 2000",
                                   "+CC\xB0"
                                   "C",
                                   "???"));
}

TEST_F(SampleFieldsTest, TellsTheRoomOfEachField) {
    SetUpSign(16, 40, LX_MONO1);
    Put(0, 3, 2, "AB");
    Put(1, 3, 9, "AB").overlay = 2;
    Put(2, 35, 12, "AB");
    Put(3, 21, 2, "none").kind = kInputPicture;
    samples->Draw(frame, picture, Everywhere());
    const auto& areas = samples->Areas();
    const int height = areas[0].height;
    // Column 3 and row 2 count from 1 and the area from 0, hence 2 and 1. Two characters take 12
    // columns.
    EXPECT_TRUE((areas[0] == Rect{2, 1, 12, height}));
    // The outline adds one bulb on each side: the corner goes from 2, 8 to 1, 7 and the width from
    // 12 to 14. The height grows by 2 as far as the sign's 16 rows allow.
    EXPECT_TRUE((areas[1] == Rect{1, 7, 14, std::min(height + 2, 16 - 7)}));
    // Starts at 34 and would reach 46, so the sign's 40 columns leave 6.
    EXPECT_TRUE((areas[2] == Rect{34, 11, 6, 16 - 11})) << "within the sign";
    // It takes 16 by 16, of which 15 rows fit below row 1.
    EXPECT_TRUE((areas[3] == Rect{20, 1, 16, 15})) << "a picture that is missing";
    // A field that is not in use has an entry too, but an empty one.
    EXPECT_EQ(areas[4].width, 0);
}

// An input with the sample texts as its data.
struct SampleInput final : LiveData {
    bool TestAndClearChange(uint32_t) override { return false; }
    bool GetData(uint32_t, uint32_t offset, uint32_t length, std::string& text) override {
        // Refuses a piece that reaches past the end, as substr would quietly give a shorter one.
        if (offset + length > data.size()) return false;
        text = data.substr(offset, length);
        return true;
    }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }

    std::string data;
};

TEST_F(SampleFieldsTest, LookAsOnTheSign) {
    for (const tag_LX_SIGN_COLOR color : {LX_MONO1, LX_QUAD256, LX_TRI256, LX_RGB16M, LX_RGB32KB, LX_RGB16MB}) {
        SetUpSign(32, 160, color);
        // A background that is not 0 shows whether both ways of drawing leave the same bulbs
        // untouched around the letters.
        std::ranges::fill(picture, std::byte{0x55});
        SampleInput input;
        int field = 0;
        for (const uint32_t justification : {0, 1, 2, 3}) {
            for (const uint32_t overlay : {0, 2}) {
                // Spreads eight fields over the sign with wrapping columns: field 5 gets column 3
                // + 175 % 150 = 28 and row 2 + 25 / 2 = 14. The samples have blanks at both ends,
                // so that justification has something to shift.
                tag_LX_DATA_FLD& record =
                    Put(field, 3 + 35 * field % 150, 2 + 5 * field / 2, " 1" + std::to_string(field) + "  ");
                record.justification = justification;
                record.overlay = overlay;
                // Items count from 1, so the next text begins one past what has been gathered. The
                // text must be added only afterwards.
                record.source.item = static_cast<uint16_t>(input.data.size() + 1);
                record.flags = field % 3 == 0;
                input.data += GetFieldSampleText(frame, field++);
            }
        }
        // Both ways start from the same background. The live fields are drawn onto this copy, the
        // samples onto their own picture.
        std::vector<std::byte> played = picture;
        DataFields live(input, "C:\\Data", sign);
        live.Begin(frame);
        ASSERT_TRUE(live.DrawFields(played, picture, true));
        samples->Draw(frame, picture, Everywhere());
        EXPECT_TRUE(std::ranges::equal(samples->Picture(), played)) << color;
    }
}

TEST_F(SampleFieldsTest, AStoredFrameEndsWithItsLastField) {
    SetUpSign(16, 160, LX_MONO1);
    Put(0, 3, 2, "AB");
    // Holds the frame only up to its last field, not room for all the records that a frame can
    // have.
    std::vector<std::byte> stored(frame.BytesRequired(-1, 0));
    ASSERT_TRUE(frame.CopyEx(stored, -1, 0));
    while (stored.size() < bytes.size()) stored.insert(stored.end(), {std::byte{1}, std::byte{0}});  // the next frame
    CLxDataFrame played;
    played.SetBulbCompInfoPtr(&settings);
    ASSERT_TRUE(played.AttachToFile(stored));
    // What lies behind the stored frame is not zero, so records read from there would not pass for
    // unused ones. The picture must match that of the full frame.
    samples->Draw(played, picture, Everywhere());
    EXPECT_TRUE(std::ranges::equal(samples->Picture(), DrawnAfresh()));
}

TEST_F(SampleFieldsTest, DrawWhatHasChanged) {
    SetUpSign(32, 160, LX_RGB16M);
    // Fields stand 11 columns and 2 rows apart but are at least 18 wide, so neighbours overlap and
    // a change to one touches what others have drawn.
    for (int i = 0; i < 12; ++i) Put(i, 3 + 11 * i, 1 + 2 * i, "AB" + std::to_string(i)).overlay = i % 3;
    samples->Draw(frame, picture, Everywhere());
    // With no change and no area given there is nothing to draw.
    EXPECT_EQ(samples->Draw(frame, picture, {}).width, 0);

    // Changes to the frame return an empty area, as Draw has to notice them by itself. Only a
    // change to the picture below is announced by its area. They pile up, each being applied to
    // the outcome of those before.
    const std::function<Rect()> changes[] = {
        [&] { return Record(3).column = 90, Rect(); },
        [&] { return Record(5).kind = kNoField, Rect(); },
        [&] { return frame.SetFieldSampleText(7, "XYZ"), Rect(); },
        [&] { return frame.DataHdr()->fonts[0] = platform::FontRecord(), Rect(); },
        [&] { return std::ranges::fill(picture, std::byte{0xAA}), Everywhere(); },
    };
    for (const auto& change : changes) {
        const Rect drawn = change();
        EXPECT_GT(samples->Draw(frame, picture, drawn).width, 0);
        EXPECT_TRUE(std::ranges::equal(samples->Picture(), DrawnAfresh()));
    }
}

// --- Selection

TEST(FieldSelection, TakesFieldsBetweenTheCurrentAndAnother) {
    FieldSelection selection;
    // Field 4 stands for one that is not in use, which a range has to leave out.
    const auto isUsed = [](int field) { return field != 4; };
    selection.SelectOnly(2);
    selection.ExtendTo(6, isUsed);
    EXPECT_THAT(selection.GetSelectedFields(), ElementsAre(2, 3, 5, 6));
    // The new range runs from field 2 again and replaces the former one, so 3, 5 and 6 are
    // dropped.
    selection.ExtendTo(0, isUsed);
    EXPECT_THAT(selection.GetSelectedFields(), ElementsAre(0, 1, 2));
    selection.ExtendTo(1, isUsed);
    EXPECT_THAT(selection.GetSelectedFields(), ElementsAre(2)) << "it was selected";
    // Field 9 is switched on and off again, 511 is the last one there is, and 512 is ignored.
    selection.Toggle(9);
    selection.Toggle(511);
    selection.Toggle(512);
    selection.Toggle(9);
    EXPECT_THAT(selection.GetSelectedFields(), ElementsAre(2, 511));
    // Field 2 stays selected and 511 is dropped, so the selection does not become empty.
    selection.Toggle(2);
    EXPECT_THAT(selection.GetSelectedFields(), ElementsAre(2));
}

// --- Places

class FieldToolsTest : public DataFrameTest {
protected:
    // Fields one below the other, from these columns (from 1) on, all of them selected and the first one current.
    void SetFields(std::vector<std::pair<int, int>> columnsAndWidths) {
        SetUpSign(48, 60, LX_MONO1);
        // One area for each possible field, so that any field number can be looked up.
        areas.assign(kMaxDataFields, {});
        selection = {};
        for (const auto& [column, width] : columnsAndWidths) {
            const int row = 1 + 10 * count;
            Put(count, column, row, "x");
            areas[static_cast<size_t>(count)] = {column - 1, row - 1, width, 8};
            // Field 0 is selected from the start, and the others are added to it.
            if (count > 0) selection.Toggle(count);
            ++count;
        }
    }
    // The size must be that of the sign in SetFields, 48 rows by 60 columns.
    FieldTools Tools() { return {frame, areas, selection, 48, 60}; }
    // Read from the records, since that is where the tools put the new places.
    std::vector<int> Columns() {
        std::vector<int> columns;
        for (int i = 0; i < count; ++i) columns.push_back(Record(i).column);
        return columns;
    }
    std::vector<int> Rows() {
        std::vector<int> rows;
        for (int i = 0; i < count; ++i) rows.push_back(Record(i).row);
        return rows;
    }

    std::vector<Rect> areas;
    FieldSelection selection;
    int count = 0;
};

TEST_F(FieldToolsTest, CentreAGroup) {
    SetFields({{1, 10}, {21, 10}});
    Tools().Center(Axis::Horizontal);
    // The group spans columns 1 to 30. Half of the 30 that are left is 15, so it begins at 16.
    // Downwards it is 18 of 48 high, which leaves 15 above as well.
    EXPECT_THAT(Columns(), ElementsAre(16, 36));
    Tools().Center(Axis::Vertical);
    EXPECT_THAT(Rows(), ElementsAre(16, 26));
}

TEST_F(FieldToolsTest, SpaceFieldsEvenly) {
    SetFields({{8, 5}, {1, 5}, {31, 5}});
    Tools().SpaceOut(Axis::Horizontal);
    // The order goes by place, not by number: field 0 is the middle one. From 1 to 35 there are 20
    // free columns between the three, so each gap is 10 and the middle one begins at 16.
    EXPECT_THAT(Columns(), ElementsAre(16, 1, 31));
}

TEST_F(FieldToolsTest, FieldsWithOutlinesKeepTheirDistance) {
    SetFields({{2, 5}, {10, 5}, {32, 5}});
    for (auto& area : areas) --area.x;  // and so much more on each side
    for (int i = 0; i < 3; ++i) areas[static_cast<size_t>(i)].width += 2;
    Tools().SpaceOut(Axis::Horizontal);
    // With outlines the areas are 7 wide, at 0, 8 and 30. The 16 free columns make gaps of 8, so
    // the middle area begins at 15 and its text, one further in, at column 17.
    EXPECT_THAT(Columns(), ElementsAre(2, 17, 32)) << "the outer ones stay";
}

TEST_F(FieldToolsTest, AlignWithTheCurrentField) {
    // Field 0 ends at column 29, so the one 5 wide goes to 25. The one 40 wide would begin at -10
    // and is held at 1. All are equally high, so top and bottom give the same rows.
    const std::pair<Edge, std::vector<int>> cases[] = {
        {Edge::Left, {20, 20, 20}}, {Edge::Right, {20, 25, 1}}, {Edge::Top, {1, 1, 1}}, {Edge::Bottom, {1, 1, 1}}};
    for (const auto& [edge, places] : cases) {
        // SetFields goes on from the count it finds, so each round has to start at 0 again.
        count = 0;
        SetFields({{20, 10}, {40, 5}, {5, 40}});
        Tools().Align(edge);
        EXPECT_EQ(edge == Edge::Left || edge == Edge::Right ? Columns() : Rows(), places);
    }
}

TEST_F(FieldToolsTest, KeepTheShapeOfAGroupAtTheEdge) {
    SetFields({{20, 10}, {40, 5}, {5, 40}});
    const platform::Point way = Tools().MoveBy({-10, 3});
    // The leftmost field is at column 5 and can go only 4 to the left. The whole group is held to
    // that, or its shape would change, and the way really gone is returned.
    EXPECT_EQ(way.x, -4);
    EXPECT_EQ(way.y, 3);
    EXPECT_THAT(Columns(), ElementsAre(16, 36, 1));
    EXPECT_THAT(Rows(), ElementsAre(4, 14, 24));
    // Row first, then column, both for the current field. The others go the same way as it does.
    Tools().MoveTo(2, 17);
    EXPECT_THAT(Columns(), ElementsAre(17, 37, 2));
    EXPECT_THAT(Rows(), ElementsAre(2, 12, 22));
}

// --- Values

TEST(FieldValues, FieldsTakeWhatTheirKindHas) {
    const struct {
        uint32_t kind;
        FieldValue value;
        int to, now;
    } cases[] = {
        {kTime, FieldValue::Format, 7, 7},
        {kDate, FieldValue::Format, 7, 7},
        {kTemperature, FieldValue::Format, 7, 0},
        {kTime, FieldValue::Format, 12, 8},
        {kDate, FieldValue::Format, -1, 9},
        {kDate, FieldValue::TimeZone, -330, -330},
        {kInputText, FieldValue::Length, 70000, 65535},
        {kInputText, FieldValue::Item, 0, 1},
        {kInputText, FieldValue::FontFromData, 1, 1},
        {kInputText, FieldValue::Justification, 4, 0},
        {kInputPicture, FieldValue::IsStretched, 1, 1},
        {kInputPicture, FieldValue::Width, 70, 70},
        {kTemperature, FieldValue::Sensor, 3, 3},
        {kInputText, FieldValue::Font, 15, 15},
    };
    for (const auto& c : cases) {
        tag_LX_DATA_FLD field{};
        SetKind(field, c.kind);
        SetValue(field, c.value, c.to);
        EXPECT_EQ(GetValue(field, c.value), c.now) << c.kind << " " << c.to;
        // Kinds that lack the value must come out of SetValue without a single byte changed, a
        // field not in use included.
        for (uint32_t other = kNoField; other <= kInputPicture; ++other) {
            if (HasValue(other, c.value)) continue;
            tag_LX_DATA_FLD without{};
            SetKind(without, other);
            const tag_LX_DATA_FLD former = without;
            SetValue(without, c.value, c.to);
            EXPECT_EQ(std::memcmp(&without, &former, sizeof former), 0) << other;
        }
    }
}

TEST(FieldValues, AnotherKindBeginsWithItsUsualValues) {
    tag_LX_DATA_FLD field{};
    SetKind(field, kInputText);
    EXPECT_EQ(field.textColor, (platform::Color{255, 255, 255, 255})) << "black would never be seen";
    // The product is 1 only when each of the three is 1.
    EXPECT_EQ(field.row * field.column * field.font, 1) << "as its page shows them";
    field.textColor = platform::Color{0, 0, 9};
    field.source = {11, 5};
    field.input = 3;
    // Sets all three bits of a text, none of which may turn up in the flags of the picture that it
    // becomes.
    field.options = 7;
    SetKind(field, kInputPicture);
    EXPECT_EQ(field.source.item, 11);
    EXPECT_EQ(field.input, 3);
    EXPECT_EQ(field.picture.flags, 0);
    SetKind(field, kDate);
    EXPECT_EQ(field.format, 9u);
    EXPECT_EQ(field.language, 2048);
    EXPECT_EQ(field.minutesOffset, 0);
    // Time and date both have an offset, so it must outlast the change, whereas the format starts
    // anew.
    SetValue(field, FieldValue::TimeZone, 60);
    SetKind(field, kTime);
    EXPECT_EQ(field.format, 8u);
    EXPECT_EQ(field.minutesOffset, 60);
    EXPECT_EQ(field.textColor, (platform::Color{0, 0, 9}));
    SetKind(field, 9);
    EXPECT_EQ(field.kind, kNoField);
}

TEST_F(DataFrameTest, ItemNumbersComeFromTheTemplate) {
    const platform::TestRoot root;
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    // The folder has to be there before the template can be written into it.
    platform::MakeFolder(folder);
    CLxFileInputTemplate layout("Scores.itf");
    layout.AddField("Team", -1);
    layout.SetFieldLength(0, 10);
    layout.AddField("Temp", -1);
    layout.SetFieldLength(1, 5);
    // Temp takes places 11 to 15, behind the 10 of Team. Justified to the right, its last
    // characters count, so a length of 3 begins at 13.
    layout.SetFieldJust(1, "R");
    layout.SetFieldSampleText(1, "  100");
    ASSERT_EQ(layout.WriteTemplateData(), 0u);

    SetUpSign(16, 80, LX_MONO1);
    ASSERT_TRUE(frame.SetTemplateName(2, "Scores.itf"));
    for (const auto& [field, length, input] : {std::tuple{0, 3, 2}, {4, 7, 2}, {5, 3, 1}}) {
        Put(field, 1, 1, "").source = {1, static_cast<uint16_t>(length)};
        Record(field).input = static_cast<uint16_t>(input);
        frame.SetFieldDescription(field, "Temp");
    }
    // Of the two fields with input 2 only the one with length 7 is too long. Field 4 is shown as
    // 5, and its item number is set to 11 nevertheless.
    EXPECT_EQ(UpdateItemNumbers(frame, 2),
              "\nThe following fields have invalid lengths entered:\n"
              "\nField   5,  Entered length =   7,  Template length =   5");
    EXPECT_EQ(Record(0).source.item, 13);
    EXPECT_EQ(Record(4).source.item, 11);
    EXPECT_EQ(Record(5).source.item, 1) << "of another input";
    // Here the length comes from the template too, going from 3 to 5 along with the sample text.
    EXPECT_TRUE(TakeTemplateField(frame, 0, layout));
    EXPECT_EQ(Record(0).source.length, 5);
    EXPECT_EQ(frame.GetPtrToFieldSampleText(0), "  100");
}

// --- The list

class FieldListTest : public DataFrameTest {
protected:
    FieldListTest() { SetUpSign(8, 16, LX_MONO1); }

    // Name and sample carry the same number, so that Name can tell whether both have moved
    // together with the record.
    void Fill(int first, int last) {
        for (int i = first; i <= last; ++i) {
            Put(i, 1, 1, "sample " + std::to_string(i));
            frame.SetFieldDescription(i, std::to_string(i));
        }
    }
    std::string Name(int field) {
        const DataField all = GetField(frame, field);
        if (all.record.kind == kNoField) return "-";
        EXPECT_EQ(all.sample, "sample " + all.name);
        return all.name;
    }
};

TEST_F(FieldListTest, DeletedFieldsCloseTheGap) {
    Fill(0, 511);
    DeleteFields(frame, {2, 6});
    // Behind the first gap fields move up by one, behind the second by two: slot 2 holds "3", slot
    // 5 holds "7", and the last two slots are free.
    EXPECT_THAT((std::vector{Name(1), Name(2), Name(4), Name(5), Name(509), Name(510), Name(511)}),
                ElementsAre("1", "3", "5", "7", "511", "-", "-"));
}

TEST_F(FieldListTest, InsertedFieldsMoveTheOthers) {
    Fill(0, 3);
    Record(1).textColor = platform::Color{1, 2, 3, 4};
    InsertField(frame, 1);
    EXPECT_THAT((std::vector{Name(0), Name(1), Name(2), Name(3), Name(4)}), ElementsAre("0", "-", "1", "2", "3"));
    Fill(511, 511);
    // The last slot is taken, so one more field would push it out. Inserting at 511 does just
    // that, and the slot is free afterwards.
    EXPECT_TRUE(WouldLoseFields(frame, 1));
    InsertField(frame, 511);
    EXPECT_FALSE(WouldLoseFields(frame, 1));
}

TEST_F(FieldListTest, CopiesComeBehindTheLastOrToTheFront) {
    Fill(0, 5);
    // Copies go behind the last of the chosen fields: 1 and 4 land in slots 5 and 6, and the
    // former 5 moves to 7. The first copy's slot is returned.
    EXPECT_EQ(DuplicateFields(frame, {1, 4}), 5);
    EXPECT_THAT((std::vector{Name(4), Name(5), Name(6), Name(7), Name(8)}), ElementsAre("4", "1", "4", "5", "-"));

    Fill(0, 511);
    EXPECT_TRUE(WouldLoseFields(frame, 2));
    // Behind 510 there is room for only one of two copies, so they go to the front and the others
    // move by two, leaving "509" in the last slot.
    EXPECT_EQ(DuplicateFields(frame, {509, 510}), 0);
    EXPECT_THAT((std::vector{Name(0), Name(1), Name(2), Name(511)}), ElementsAre("509", "510", "0", "509"));
    // Two copies behind 509 just fit into slots 510 and 511.
    EXPECT_EQ(DuplicateFields(frame, {508, 509}), 510);
}

}  // namespace
}  // namespace designer
