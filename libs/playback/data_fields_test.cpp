/*
 * Checks that data fields put texts, times, dates, temperatures and pictures from files onto a
 * sign's bulbs, and are drawn again when what they show has changed. The fixture builds a frame in
 * memory; a test adds fields to it and fills the sources, Begin hands the frame over and draws
 * everything, and Draw then draws what is new. Results are read back bulb by bulb or counted with
 * FieldsDrawn. SetUpSign has to come first, as it makes both the frame and the DataFields, and a
 * field that is altered afterwards needs another Begin.
 */
#include "libs/playback/data_fields.h"

#include <array>
#include <cstring>
#include <fstream>
#include <utility>

#include <gtest/gtest.h>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/playback/field_picture.h"
#include "platform/files/file.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/store/settings.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"

namespace {

constexpr int64_t kSecond = platform::kTicksPerSecond;

// In 2005, a Monday.
int64_t March7(int hour, int minute, int second = 0) {
    // tm_year counts from 1900 and tm_mon from 0, so 105 and 2 are March 2005. One test passes
    // hour 24 to get the midnight that ends the day.
    std::tm local{};
    local.tm_year = 105;
    local.tm_mon = 2;
    local.tm_mday = 7;
    local.tm_hour = hour;
    local.tm_min = minute;
    local.tm_sec = second;
    return platform::FileTimeOf(local);
}

// Inputs index the arrays unchecked, so DataFields has to turn away an input of 16 before it asks
// here.
struct Sources final : LiveData {
    // Asking clears the mark, so one Set is reported once.
    bool TestAndClearChange(uint32_t input) override { return std::exchange(isChanged[input], false); }
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override {
        // The length is compared with what is left behind the offset, so no sum can wrap around.
        // With "ab", offset 0 and length 3 are refused, as 3 is more than 2.
        if (offset > texts[input].size() || length > texts[input].size() - offset) return false;
        data = texts[input].substr(offset, length);
        return true;
    }
    bool ShowsSamples() override { return showsSamples; }
    uint32_t GetTemperatureFreq(uint32_t sensor) override { return sensor == 3 ? temperature : 0; }
    int64_t Now() const override { return now; }

    void Set(uint32_t input, std::string_view text) {
        texts[input] = text;
        isChanged[input] = true;
    }

    std::array<std::string, 16> texts;
    std::array<bool, 16> isChanged{};
    bool showsSamples = false;
    uint32_t temperature = 0;
    int64_t now = March7(0, 5);
};

// A sign with a data frame on it.
class DataFieldsTest : public testing::Test {
protected:
    // Leaves count alone: a test that sets up several signs puts it back to 0 itself, or its
    // fields would go behind those of the sign before.
    void SetUpSign(uint32_t signRows, uint32_t signColumns, tag_LX_SIGN_COLOR signColor) {
        rows = signRows;
        columns = signColumns;
        color = signColor;
        settings.SetSizeAndColor(rows, columns, color);
        // The frame is attached to bytes, which is resized below and may move, so it has to let go
        // first.
        frame = {};  // lets go of the memory
        frame.SetBulbCompInfoPtr(&settings);
        bytes.resize(frame.BytesRequired(1, 1));
        ASSERT_TRUE(frame.CopyEx(std::as_writable_bytes(std::span(bytes)), 1, 1));
        ASSERT_TRUE(frame.AttachToFile(std::as_writable_bytes(std::span(bytes))));
        SetFont(0, "Lx Fixed  5 Wide", 8);
        picture.assign(BulbBytes(rows, columns, color), std::byte{0});
        background = picture;
        fields = std::make_unique<DataFields>(sources, "C:\\Data", SignSize{rows, columns, color});
    }

    void SetFont(int number, std::string_view face, int height) {
        platform::FontRecord font;
        font.height = -height;
        // copy adds no terminating null; the size of the array only keeps a long name from being
        // written past its end.
        face.copy(font.face, sizeof font.face);
        frame.DataHdr()->fonts[number] = font;
    }

    // One more field, its top left corner in the first row and column.
    tag_LX_DATA_FLD& Add(uint32_t kind) {
        tag_LX_DATA_FLD& field = frame.DataHdr()->fields[count++];
        // A test that sets count back to 0 without a new sign gets the same slot again, so options
        // of the case before must not remain.
        field = {};
        field.kind = kind;
        // Rows, columns and fonts of a field count from 1: font 1 is the one that SetFont(0, ...)
        // has set.
        field.row = field.column = field.font = 1;
        field.textColor = platform::Color{255, 255, 255, 255};
        return field;
    }
    // The item is the place in the input's data where the text begins, counted from 1. Item 3 and
    // length 6 of "xx  1.5 " give "  1.5 ".
    tag_LX_DATA_FLD& AddText(uint16_t item, uint16_t length) {
        tag_LX_DATA_FLD& field = Add(1);
        field.source = {item, length};
        return field;
    }

    bool Draw(bool all = false) { return fields->DrawFields(picture, background, all); }
    // Expects at least one field to be drawn. Tests in which none may appear call fields->Begin
    // themselves. The picture is not cleared here, so what lies outside the fields stays.
    void Begin() {
        fields->Begin(frame);
        EXPECT_TRUE(Draw(true));
    }

    // One character for each bulb: a dot when it is dark, else its level.
    std::string Shown(uint32_t firstColumn = 0, uint32_t width = 0) const {
        // The line break in front matches raw strings that begin on the line after their opening
        // bracket. It also moves the first bulb to index 1.
        std::string text = "\n";
        for (uint32_t row = 0; row < rows; ++row) {
            for (uint32_t column = firstColumn; column < (width ? firstColumn + width : columns); ++column) {
                const uint32_t level = LevelAt(row, column);
                text += level == 0 ? '.' : level < 10 ? static_cast<char>('0' + level) : '+';
            }
            text += '\n';
        }
        return text;
    }

    // The bits of all planes, or the pixel.
    uint32_t LevelAt(uint32_t row, uint32_t column) const {
        const auto* at = reinterpret_cast<const uint8_t*>(picture.data());
        if (IsPacked(color)) {
            // Packed signs keep all bits of a bulb together, so the number of planes serves as
            // bits per pixel.
            const uint32_t bits = PlanesOf(color);
            return platform::GetPixel({at, static_cast<ptrdiff_t>(PackedRowBytes(columns, bits)),
                                       static_cast<int>(columns), static_cast<int>(rows), static_cast<int>(bits)},
                                      static_cast<int>(column), static_cast<int>(row));
        }
        uint32_t level = 0;
        for (uint32_t plane = 0; plane < PlanesOf(color); ++plane) {
            // Planes follow one another, and the highest bit of a byte is its leftmost bulb.
            // Column 10 is in byte 1, shifted down by 7 - 2 = 5.
            const uint8_t byte = at[plane * PlaneBytes(rows, columns) + row * PlaneRowBytes(columns) + column / 8];
            level |= static_cast<uint32_t>(byte >> (7 - column % 8) & 1) << plane;
        }
        return level;
    }

    // Members go in reverse order: fields before the sources it refers to, the frame before the
    // bytes it is attached to, and root last.
    platform::TestRoot root;
    Sources sources;
    uint32_t rows = 0, columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    SLxBulbCompInfo settings;
    std::string bytes;
    CLxDataFrame frame;
    int count = 0;
    std::vector<std::byte> picture, background;
    std::unique_ptr<DataFields> fields;
};

// The capture service sends numbers that run in codes of their own.
TEST_F(DataFieldsTest, ShowFiguresThatTurn) {
    SetUpSign(16, 40, LX_MONO1);
    AddText(1, 4);
    // Both calls below are arguments of one comparison and may run in either order, so each sets
    // its own face and text. The face has to be in the frame before Begin, which takes over the
    // fonts.
    const auto drawn = [this](const char* face, std::string_view text) {
        SetFont(0, face, 12);
        sources.Set(0, text);
        Begin();
        return Shown();
    };
    EXPECT_EQ(drawn("Lx Odometer", " \x44\x30\xE4"), drawn("Arial", " 109"));
}

TEST_F(DataFieldsTest, TextOfAnInputStandsInItsField) {
    SetUpSign(10, 40, LX_MONO1);
    sources.Set(2, "xx  1.5 ");
    tag_LX_DATA_FLD& field = AddText(3, 6);
    field.input = 2;
    // Row 2 and column 3 are row 1 and column 2 from 0. Characters are 6 bulbs wide, so after two
    // blanks the cell of the "1" begins at 2 + 12 = 14, and its foot covers columns 15 to 17.
    field.row = 2;
    field.column = 3;
    Begin();
    EXPECT_EQ(Shown(), R"(
........................................
................1.........11111.........
...............11.........1.............
................1.........1111..........
................1.............1.........
................1.............1.........
................1....11...1...1.........
...............111...11....111..........
........................................
........................................
)");
}

TEST_F(DataFieldsTest, OverlaysStandOverThePictureWithAnOutline) {
    SetUpSign(10, 20, LX_MONO1);
    std::ranges::fill(picture, std::byte{0xFF});
    background = picture;
    sources.Set(0, "1 ");
    tag_LX_DATA_FLD& field = AddText(1, 2);
    field.row = 3;
    field.column = 4;
    // The digit is lit and gets a dark edge one bulb wide, while the rest of its cell keeps the
    // picture. The field's top row is 2 from 0, yet the edge darkens row 1 too.
    field.overlay = 1;
    Begin();
    EXPECT_EQ(Shown(), R"(
11111111111111111111
1111...1111111111111
111..1.1111111111111
111.11.1111111111111
111..1.1111111111111
1111.1.1111111111111
1111.1.1111111111111
111..1..111111111111
111.111.111111111111
111.....111111111111
)");

    // Blanks have no edge of their own, so the old digit must vanish together with its edge,
    // including the row above the field, for the picture to equal the background again.
    sources.Set(0, "  ");
    EXPECT_TRUE(Draw());
    EXPECT_EQ(picture, background);
}

TEST_F(DataFieldsTest, TextsAreJustifiedWithinTheRoomOfTheirBlanks) {
    const struct {
        const char* text;
        // Four characters give 24 bulbs of room. Without its blanks the digit needs 6, so centred
        // it begins at (24 - 6) / 2 = 9 and at the right at 18; its foot starts one bulb further
        // in. As it comes, two blanks put it at 12 + 1 = 13.
        std::array<size_t, 4> firstColumns;  // as it comes, left, centred, right
    } cases[] = {{"  1 ", {13, 1, 10, 19}}, {"1   ", {1, 1, 10, 19}}};
    SetUpSign(8, 32, LX_MONO1);
    tag_LX_DATA_FLD& field = AddText(1, 4);
    for (const auto& each : cases) {
        sources.Set(0, each.text);
        for (uint32_t i = 0; i < 4; ++i) {
            field.justification = i;
            std::ranges::fill(picture, std::byte{0});
            Begin();
            // Each row takes 33 characters with its line break, and the first one is the break in
            // front, so this cuts out row 6.
            const std::string bottomRow = Shown().substr(1 + 6 * 33, 32);  // "111"
            EXPECT_EQ(bottomRow.find('1'), each.firstColumns[i]) << each.text << i;
        }
    }
}

// What a colour lights at the four places of a square: (0, 0), (1, 0), (0, 1), (1, 1) as row and column.
TEST_F(DataFieldsTest, ColorsLightTheBulbsThatHaveThem) {
    const platform::Color levels{1, 2, 3, 4};  // blue, green, red, white
    const struct {
        tag_LX_SIGN_COLOR color;
        // Where a bulb holds several colours, the levels are packed side by side: for LX_RGB64 red
        // 3, green 2 and blue 1 in two bits each, from the lowest, give 3 + 8 + 16 = 0x1B. For
        // LX_RGB32KB they take five bits each with blue lowest: 0xC00 + 0x40 + 1 = 0xC41. The
        // LX_QUAD formats differ by place, so one colour gives different values in neighbouring
        // bulbs.
        std::array<uint32_t, 4> levels;
    } cases[] = {
        {LX_MONO1, {1, 1, 1, 1}},
        {LX_MONO16, {7, 7, 7, 7}},
        {LX_TRI3, {1, 1, 1, 1}},
        {LX_TRI256, {0x23, 0x23, 0x23, 0x23}},
        {LX_QUAD16, {1, 0, 1, 0}},
        {LX_QUAD16M, {3, 2, 1, 4}},
        {LX_RGB64, {0x1B, 0x1B, 0x1B, 0x1B}},
        {LX_RGB4K, {0x123, 0x123, 0x123, 0x123}},
        {LX_RGB16M, {0x10203, 0x10203, 0x10203, 0x10203}},
        {LX_RGB32KB, {0xC41, 0xC41, 0xC41, 0xC41}},
        {LX_RGB16MB, {0x30201, 0x30201, 0x30201, 0x30201}},
    };
    sources.Set(0, "1");
    for (const auto& each : cases) {
        for (uint32_t overlay : {0, 1}) {
            SCOPED_TRACE(testing::Message() << kSignColorNames[each.color] << " " << overlay);
            count = 0;
            SetUpSign(8, 16, each.color);
            tag_LX_DATA_FLD& field = AddText(1, 1);
            field.textColor = levels;
            field.overlay = overlay;
            field.column = 2;
            // A lit picture shows that the field darkens what it has to, with overlay and without.
            std::ranges::fill(picture, std::byte{0xFF});
            Begin();
            // Column 3 is the stem of the digit, columns 2 to 4 its foot in row 6.
            EXPECT_EQ(LevelAt(6, 2), each.levels[0]);
            EXPECT_EQ(LevelAt(5, 3), each.levels[3]);
            EXPECT_EQ(LevelAt(6, 3), each.levels[2]);
            EXPECT_EQ(LevelAt(1, 2), each.levels[1]);
            // Beside the stem it is dark either way: without overlay as the field's own ground,
            // with it as the edge of the digit.
            EXPECT_EQ(LevelAt(5, 2), 0u);
        }
    }
}

TEST_F(DataFieldsTest, CodesBeforeATextChangeItsLook) {
    SetUpSign(16, 16, LX_RGB16MB);
    SetFont(1, "Lx Fixed  5 Wide", 16);
    // The one character shown is item 5, so four bytes before it can hold codes. In these cases
    // options 1 takes the colour from the third and fourth byte and the font from the second,
    // options 2 the font alone. With options 0, or when one of the colour bytes lacks its top bit,
    // the field's own white stays.
    const struct {
        const char* codes;
        uint16_t options;
        uint32_t pixel;
        bool isTall;
    } cases[] = {
        {"xx\x81\x80", 1, 0x000055, false}, {"xx\x81\x81", 1, 0x0000FF, false}, {"xx\x80\x86", 1, 0xAAAA00, false},
        {"xx\x81\x80", 0, 0xFFFFFF, false}, {"xx\x81\x01", 1, 0xFFFFFF, false}, {"x\x81\x82\x80", 1, 0x005500, true},
        {"x\x81xx", 2, 0xFFFFFF, true},     {"x\x81xx", 4, 0xFFFFFF, false},    {"x\x90xx", 2, 0xFFFFFF, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << &each - cases);
        std::ranges::fill(picture, std::byte{0});
        count = 0;
        AddText(5, 1).options = each.options;
        // The digit is appended to a string, not written into the literals: a hexadecimal escape
        // takes in every hexadecimal digit that follows, so the "1" would become part of the code.
        sources.Set(0, std::string(each.codes) + "1");
        Begin();
        uint32_t pixel = 0;
        bool isTall = false;
        for (uint32_t i = 0; i < rows * columns; ++i) {
            // The text has one colour, so all its pixels joined by OR give just that colour. The
            // font of height 8 ends at row 7, so light further down means the tall one.
            pixel |= LevelAt(i / columns, i % columns);
            isTall |= i / columns >= 8 && LevelAt(i / columns, i % columns) != 0;
        }
        EXPECT_EQ(pixel, each.pixel);
        EXPECT_EQ(isTall, each.isTall);
    }
}

TEST_F(DataFieldsTest, BlinkingFieldsAreDarkForHalfOfEachSecond) {
    platform::DrivenClock clock;
    // Starts on a whole second, so that the halves change at multiples of 500 milliseconds from
    // here. From 7.3 seconds it would sleep until 8.
    platform::SleepUntil((platform::Ticks() / kSecond + 1) * kSecond);
    SetUpSign(8, 8, LX_MONO1);
    AddText(5, 1).options = 4;
    sources.Set(0, "\x81xxx1");
    Begin();
    const std::vector<std::byte> lit = picture;
    const std::vector<std::byte> dark(picture.size());
    for (int half = 0; half < 4; ++half) {
        EXPECT_EQ(picture, half % 2 ? dark : lit);
        // At 400 milliseconds into a half nothing may be drawn yet; the further 100 reach the
        // change.
        platform::Sleep(400);
        EXPECT_FALSE(Draw());
        platform::Sleep(100);
        EXPECT_TRUE(Draw());
    }

    // Another first byte ends the blinking. The next 500 milliseconds lead into what would have
    // been a dark half, so a lit picture there is the proof.
    sources.Set(0, "\x80xxx1");
    platform::Sleep(500);
    Draw();
    EXPECT_EQ(picture, lit);
    platform::Sleep(500);
    EXPECT_FALSE(Draw());
}

TEST_F(DataFieldsTest, OnlyWhatChangedIsDrawn) {
    SetUpSign(64, 128, LX_MONO1);
    AddText(1, 3).input = 1;
    Add(2).format = 5;   // hours and minutes
    Add(2).format = 10;  // and seconds
    Add(3).format = 12;
    tag_LX_DATA_FLD& moved = Add(3);  // half an hour ahead
    moved.offsetEnabled = 1;
    moved.minutesOffset = 30;
    tag_LX_DATA_FLD& temperature = Add(4);
    temperature.sensor = 3;
    temperature.format = 1;
    // Ten rows apart, fields of height 8 do not touch. If they overlapped, one change could make
    // others be drawn too and spoil the counts.
    for (int i = 0; i < count; ++i) frame.DataHdr()->fields[i].row = static_cast<uint16_t>(1 + 10 * i);
    sources.Set(1, "abcdef");
    sources.now = March7(23, 29, 59);
    Begin();
    EXPECT_EQ(fields->FieldsDrawn(), 6u);

    const auto drawn = [&] {
        // FieldsDrawn adds up over all calls, so the difference belongs to this Draw, whose result
        // has to agree with it.
        const uint32_t before = fields->FieldsDrawn();
        const bool isAny = Draw();
        EXPECT_EQ(isAny, fields->FieldsDrawn() != before);
        return fields->FieldsDrawn() - before;
    };
    EXPECT_EQ(drawn(), 0u);
    // The input is marked as changed, but the three characters of the field are still "abc".
    sources.Set(1, "abcxyz");
    EXPECT_EQ(drawn(), 0u);
    sources.Set(1, "ab");
    EXPECT_EQ(drawn(), 0u) << "the range is not wholly there";
    sources.Set(1, "ABCDEF");
    EXPECT_EQ(drawn(), 1u);
    // At nine for a kelvin this is 300 kelvins; 2701 below is a ninth of a kelvin more.
    sources.temperature = 2700;
    EXPECT_EQ(drawn(), 1u);
    sources.temperature = 2701;
    EXPECT_EQ(drawn(), 0u) << "it reads the same";
    // Half an hour ahead it is now midnight, so the moved date turns to March 8, while the plain
    // one waits until 24:00.
    sources.now = March7(23, 30);
    EXPECT_EQ(drawn(), 3u) << "both times, and the date half an hour ahead";
    sources.now += kSecond / 2;
    EXPECT_EQ(drawn(), 0u);
    sources.now = March7(23, 30, 1);
    EXPECT_EQ(drawn(), 1u);
    sources.now = March7(24, 0);
    EXPECT_EQ(drawn(), 3u) << "both times, and the date";
}

TEST_F(DataFieldsTest, FieldsThatOverlapStayInTheirOrder) {
    SetUpSign(8, 24, LX_MONO1);
    AddText(1, 3);
    tag_LX_DATA_FLD& above = AddText(1, 1);
    above.input = 1;
    // Column 12 from 0 is where the third character of the field below begins, so the "5" covers
    // its last digit.
    above.column = 13;
    sources.Set(0, "111");
    sources.Set(1, "5");
    Begin();
    const std::vector<std::byte> before = picture;
    // Drawing the lower field alone would put its third digit over the "5"; the one above has to
    // follow whenever the lower one changes.
    sources.Set(0, "555");
    EXPECT_TRUE(Draw());
    EXPECT_NE(picture, before);
    sources.Set(0, "111");
    EXPECT_TRUE(Draw());
    EXPECT_EQ(picture, before);
}

TEST_F(DataFieldsTest, OffsetsOfADayAndMoreDoNotCount) {
    SetUpSign(8, 48, LX_MONO1);
    tag_LX_DATA_FLD& field = Add(2);
    field.format = 5;
    field.offsetEnabled = 1;
    const auto shownWith = [&](int16_t minutes) {
        field.minutesOffset = minutes;
        std::ranges::fill(picture, std::byte{0});
        Begin();
        return picture;
    };
    sources.now = March7(1, 0);
    const auto plain = shownWith(0);
    // 1500 minutes are 25 hours, more than the 1440 of a day, so the time is shown as if there
    // were no offset.
    EXPECT_EQ(shownWith(1500), plain);
    EXPECT_EQ(shownWith(-1500), plain);
    // An hour and a half before 1:00 is 23:30 of the day before, so the offset must carry across
    // midnight.
    const auto moved = shownWith(-90);
    sources.now = March7(23, 30);
    EXPECT_EQ(shownWith(0), moved);
}

TEST_F(DataFieldsTest, DatesSpeakTheLanguageOfTheirField) {
    auto key = platform::SettingsKey::Create(platform::Hive::Machine,
                                             std::string(platform::kProductKey) + "\\Date Names\\Deutsch");
    key->SetNumber("Lang_ID", 0x407);
    // March 7 is a Monday, and this makes its name in the German field "Sunday". The English field
    // shows something else on that day, but the same word a day earlier, which proves where each
    // name comes from.
    key->SetText("DOW2", "Sunday");
    SetUpSign(8, 64, LX_MONO1);
    tag_LX_DATA_FLD& field = Add(3);
    field.format = 1;
    field.language = 0x407;
    Begin();
    const auto german = picture;
    field.language = 0x409;
    Begin();
    EXPECT_NE(picture, german);
    sources.now -= 24 * 3600 * kSecond;
    EXPECT_TRUE(Draw());
    EXPECT_EQ(picture, german) << "Sunday in both";
}

TEST_F(DataFieldsTest, SamplesStandInForMissingData) {
    SetUpSign(8, 32, LX_MONO1);
    AddText(1, 3);
    AddText(1, 3).column = 20;
    ASSERT_TRUE(frame.SetFieldSampleText(0, "12345"));
    // Not the fixture's Begin, which would expect something to be drawn.
    fields->Begin(frame);
    EXPECT_FALSE(Draw(true));
    sources.showsSamples = true;
    Begin();
    const auto sampled = picture;
    // The second field has no sample text and stays empty even now.
    EXPECT_EQ(fields->FieldsDrawn(), 1u);
    sources.Set(0, "123");
    // Both fields read the same input, so with data there the second would appear as well and the
    // pictures could not match. They do match without it, as the sample "12345" is cut to the
    // field's three characters.
    frame.DataHdr()->fields[1].kind = 0;
    Begin();
    EXPECT_EQ(picture, sampled);
}

TEST_F(DataFieldsTest, ImpossibleFieldsAreLeftOut) {
    SetUpSign(8, 16, LX_MONO1);
    // Long enough that the fields below are not refused merely for want of data in input 0. They
    // fail for item 0, length 0, an input beyond the last, an input without data, and kinds that
    // do not exist.
    sources.Set(0, std::string(70000, '1'));
    AddText(0, 1);
    AddText(1, 0);
    AddText(1, 1).input = 16;
    AddText(65535, 65535).input = 1;
    Add(6);
    Add(0x80000002);
    fields->Begin(frame);
    EXPECT_FALSE(Draw(true));

    // From offset 65534 the whole length would end far beyond the 70000 characters there are; 256
    // end at 65790 and fit.
    tag_LX_DATA_FLD& field = AddText(65535, 65535);  // 256 characters of it
    field.font = 999;
    field.overlay = 999;
    field.row = field.column = 65535;
    EXPECT_EQ(picture, background);
    // Places below the first one still have to show the field, and so do a font and an overlay
    // that do not exist.
    field.row = field.column = 0;
    Begin();
    EXPECT_NE(picture, background);
}

TEST(FieldPicture, NamesLeadToFilesBelowTheFolder) {
    // Blanks around a name are dropped, and .bmp is added where there is no ending. Names with a
    // drive or server stay as they are, even with "..", while a relative one that climbs above the
    // folder gives an empty path: "a\..\..\secret" goes one down and two up.
    const struct {
        const char* name;
        const char* path;
    } cases[] = {{"LOGO", "D:\\x\\Bitmaps\\LOGO.bmp"},
                 {"  logo.gif   ", "D:\\x\\Bitmaps\\logo.gif"},
                 {"Lions.jpeg", "D:\\x\\Bitmaps\\Lions.jpeg"},
                 {"teams\\a", "D:\\x\\Bitmaps\\teams\\a.bmp"},
                 {"C:\\pics\\..\\a.png", "C:\\pics\\..\\a.png"},
                 {"\\\\server\\pics\\a", "\\\\server\\pics\\a.bmp"},
                 {"..\\..\\secret.bmp", ""},
                 {"a\\..\\..\\secret", ""}};
    for (const auto& each : cases) EXPECT_EQ(FieldPicturePath("D:\\x", each.name), each.path);
}

class PictureFields : public DataFieldsTest {
protected:
    // Half red, half blue, with one green pixel in the top left corner.
    static platform::Bitmap Flag(int width, int height) {
        platform::Bitmap flag(width, height, 24);
        // Pixels are 0xRRGGBB. Each step covers part of the one before, so the order makes the
        // picture.
        Fill(flag, {0, 0, width, height}, 0x0000FF);
        Fill(flag, {0, 0, width / 2, height}, 0xFF0000);
        platform::SetPixel(flag, 0, 0, 0x00FF00);
        return flag;
    }
    static void Save(const platform::Bitmap& bitmap, int64_t time) {
        // The folders may exist from an earlier Save, so the result is not looked at.
        for (const char* folder : {"C:\\Data", "C:\\Data\\Bitmaps"}) platform::MakeFolder(folder);
        EXPECT_FALSE(platform::WriteWhole("C:\\Data\\Bitmaps\\flag.bmp", WriteBmp(bitmap)));
        // The time is set by hand, so a test decides whether a new file also looks newer.
        EXPECT_FALSE(platform::SetWriteTime("C:\\Data\\Bitmaps\\flag.bmp", time));
    }
    // A thread beside looks at the file.
    bool DrawsWithin(int milliseconds) {
        // Returns at the first Draw that changes something; with several fields others may still
        // be waiting. A false result takes the whole time.
        for (const int64_t end = platform::After(milliseconds); platform::Ticks() < end; platform::Sleep(10))
            if (Draw()) return true;
        return false;
    }
    tag_LX_DATA_FLD& AddPicture() {
        tag_LX_DATA_FLD& field = Add(5);
        field.source = {1, 8};
        field.row = 2;
        field.column = 4;
        sources.Set(0, "flag    ");
        return field;
    }
};

TEST_F(PictureFields, ShowTheFileThatIsNamed) {
    Save(Flag(4, 2), March7(1, 0));
    for (tag_LX_SIGN_COLOR format : {LX_RGB16M, LX_RGB16MB, LX_TRI3}) {
        SCOPED_TRACE(kSignColorNames[format]);
        count = 0;
        SetUpSign(6, 16, format);
        AddPicture();
        Begin();
        // Bit planes have red in the lowest bits, packed pixels have it in the highest, and
        // LX_TRI3 shows no blue at all.
        const bool isPacked = format == LX_RGB16MB, isTri = format == LX_TRI3;
        const uint32_t red = isPacked ? 0xFF0000 : isTri ? 1 : 0xFF, green = isTri ? 2 : 0xFF00;
        const uint32_t blue = isPacked ? 0xFF : isTri ? 0 : 0xFF0000;
        EXPECT_EQ(LevelAt(1, 3), green);
        EXPECT_EQ(LevelAt(1, 4), red);
        EXPECT_EQ(LevelAt(2, 3), red);
        EXPECT_EQ(LevelAt(2, 6), blue);
        // The flag covers rows 1 to 2 and columns 3 to 6; these are its neighbours above, below,
        // left and right.
        for (auto [row, column] : {std::pair(0, 4), {3, 4}, {1, 2}, {1, 7}}) EXPECT_EQ(LevelAt(row, column), 0u);
    }
}

TEST_F(PictureFields, FollowTheFile) {
    SetUpSign(6, 16, LX_RGB16MB);
    // The second and third number are height and width: the field covers rows 1 to 3 and columns 3
    // to 7, whatever size the file has.
    AddPicture().picture = {1, 3, 5};
    std::ranges::fill(picture, std::byte{0xFF});
    Begin();
    EXPECT_EQ(LevelAt(3, 7), 0u) << "black without a file";
    EXPECT_EQ(LevelAt(3, 8), 0xFFFFFFu);
    EXPECT_FALSE(Draw());

    Save(Flag(4, 2), March7(1, 0));
    EXPECT_TRUE(DrawsWithin(1000));
    EXPECT_EQ(LevelAt(2, 6), 0xFFu);
    EXPECT_EQ(LevelAt(3, 6), 0u);
    EXPECT_FALSE(Draw());

    Save(Flag(10, 10), March7(2, 0));
    EXPECT_TRUE(DrawsWithin(1000));
    EXPECT_EQ(LevelAt(3, 7), 0xFF0000u) << "its top left part";

    // With 3 in front the picture fills the field: of its six columns, 3 to 5 are red and 6 to 8
    // blue.
    frame.DataHdr()->fields[0].picture = {3, 3, 6};
    Begin();
    EXPECT_EQ(LevelAt(3, 3), 0xFF0000u) << "stretched";
    EXPECT_EQ(LevelAt(3, 8), 0xFFu);

    frame.DataHdr()->fields[0].picture = {3, 3, 60'000};
    Begin();
    EXPECT_EQ(LevelAt(3, 15), 0xFF0000u) << "beyond the sign, of which the left end is seen";
}

TEST_F(PictureFields, FollowAFileThatKeepsItsSizeAndTime) {
    platform::DrivenClock clock;
    SetUpSign(6, 16, LX_RGB16MB);
    AddPicture();
    const int64_t time = platform::FileTimeNow();
    Save(Flag(4, 2), time);
    Begin();
    platform::Sleep(1000);
    Draw();
    platform::Bitmap green(4, 2, 24);
    Fill(green, {0, 0, 4, 2}, 0x00FF00);
    // Name, size and write time are as before, so only the bytes of the file tell that it is
    // another picture.
    Save(green, time);
    EXPECT_TRUE(DrawsWithin(10'000));
    EXPECT_EQ(LevelAt(2, 6), 0x00FF00u);
    platform::Sleep(5000);
    Draw();
    EXPECT_FALSE(DrawsWithin(60'000)) << "it is old by now";
    // The clock is local and would be gone before the fixture's fields, so they are let go while
    // it still runs.
    fields.reset();
}

// As on a board with a flag beside each name.
TEST_F(PictureFields, FollowTheirFileWhereThereAreMany) {
    constexpr uint16_t kFlags = 100;
    SetUpSign(8, 4 * kFlags, LX_RGB16MB);
    // Each flag is 4 bulbs wide and begins at column 4 * i from 0, so they stand side by side
    // without a gap.
    for (uint16_t i = 0; i < kFlags; ++i) AddPicture().column = 4 * i + 1;
    Save(Flag(4, 2), March7(1, 0));
    Begin();
    platform::Bitmap green(4, 2, 24);
    Fill(green, {0, 0, 4, 2}, 0x00FF00);
    Save(green, March7(2, 0));
    const auto areGreen = [&] {
        for (uint16_t i = 0; i < kFlags; ++i)
            if (LevelAt(2, 4 * i + 3) != 0x00FF00u) return false;
        return true;
    };
    // One Draw may bring only some of the flags, so this goes on until all are green or a second
    // passes without any change.
    while (!areGreen() && DrawsWithin(1000)) {
    }
    EXPECT_TRUE(areGreen());
}

TEST_F(PictureFields, StayAsTheyWereWhileTheirFileIsWritten) {
    SetUpSign(6, 16, LX_RGB16MB);
    AddPicture().picture = {1, 2, 4};
    Save(Flag(4, 2), March7(1, 0));
    Begin();
    const auto shown = picture;
    platform::Bitmap green(4, 2, 24);
    Fill(green, {0, 0, 4, 2}, 0x00FF00);
    const std::string next = WriteBmp(green);

    // Opening for writing empties the file at once. The field has to keep the old picture until
    // the new one is complete.
    std::ofstream file(root.Folder() / "drive_c" / "Data" / "Bitmaps" / "flag.bmp", std::ios::binary);
    EXPECT_FALSE(DrawsWithin(500));
    file << next.substr(0, next.size() / 2) << std::flush;
    EXPECT_FALSE(DrawsWithin(500)) << "half of it";
    EXPECT_EQ(picture, shown);
    file << next.substr(next.size() / 2) << std::flush;
    EXPECT_TRUE(DrawsWithin(1000));
    EXPECT_EQ(LevelAt(2, 6), 0x00FF00u);

    platform::File held;
    ASSERT_EQ(held.Open("C:\\Data\\Bitmaps\\flag.bmp", platform::Access::ReadWrite, platform::Share::None), 0u);
    // Both pictures have the same size, so writing from the start replaces the file exactly,
    // without emptying it first.
    file.seekp(0);
    file << WriteBmp(Flag(4, 2)) << std::flush;
    EXPECT_FALSE(DrawsWithin(400)) << "somebody keeps it from being read";
    held.Close();
    EXPECT_TRUE(DrawsWithin(2000));
    EXPECT_EQ(picture, shown);

    platform::Delete("C:\\Data\\Bitmaps\\flag.bmp");
    EXPECT_TRUE(DrawsWithin(1000));
    EXPECT_EQ(LevelAt(2, 6), 0u);
}

TEST_F(PictureFields, HoldNobodyUpWhoseShareDoesNotAnswer) {
    auto share = std::make_unique<platform::QuietShare>();
    if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    EXPECT_FALSE(platform::WriteWhole("B:\\flag.bmp", WriteBmp(Flag(4, 2))));
    SetUpSign(6, 16, LX_RGB16MB);
    // The name with its blank has 12 characters, more than the 8 that AddPicture reads.
    AddPicture().source.length = 12;
    sources.Set(0, "S:\\flag.bmp ");
    Begin();
    const auto shown = picture;
    EXPECT_EQ(LevelAt(2, 6), 0xFFu);

    share->Hang();
    const int64_t start = platform::Ticks();
    for (int i = 0; i < 10; ++i) {
        // Wipes the field, so that Begin has to bring the picture back although the share no
        // longer answers.
        std::ranges::copy(background, picture.begin());
        Begin();
        platform::Sleep(10);
        Draw();
        EXPECT_EQ(picture, shown);
    }
    // Waiting out the default patience of 200 milliseconds in each of the ten rounds would take
    // two seconds, so it must not be spent anew every time.
    EXPECT_LT(platform::Ticks() - start, kSecond);
    share.reset();
    EXPECT_FALSE(DrawsWithin(500)) << "an empty folder is left";
}

TEST_F(PictureFields, LetThePictureBelowThrough) {
    for (tag_LX_SIGN_COLOR format : {LX_RGB16M, LX_RGB16MB}) {
        platform::Bitmap dot(5, 5, 24);
        platform::SetPixel(dot, 2, 2, 0x0000FF);
        Save(dot, March7(1, 0));
        count = 0;
        SetUpSign(8, 16, format);
        // In bit planes 0x11 lights columns 3, 7, 11 and 15, so the field's corner in column 3 and
        // the untouched bulb in column 15 start out equal. Black drawn over the corner would show
        // as a difference.
        std::ranges::fill(picture, std::byte{0x11});
        background = picture;
        AddPicture().overlay = 1;
        Begin();
        EXPECT_EQ(LevelAt(1, 3), LevelAt(7, 15));
        EXPECT_NE(LevelAt(3, 5), LevelAt(7, 15));
    }
}

}  // namespace
