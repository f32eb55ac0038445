/*
 * Checks single frames in plain memory, without a sequence file. One group edits frames that were
 * first written out empty with all their room, and tries the limits of lists and texts. Another
 * builds chunks by hand and checks which of them a frame accepts, since readers rely on the counts
 * and sizes that were checked on attaching. The last tests expand stored pictures, including one
 * that needs the picture before it.
 */
#include <cstring>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/datafile.h"
#include "libs/datafile/sequence_testing.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/cinepak.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"

namespace {

using testing::ElementsAre;

// A view, not a copy: the string must neither be resized nor go away while a frame is attached to
// it.
std::span<std::byte> Memory(std::string& bytes) {
    return std::as_writable_bytes(std::span(bytes));
}

// A new frame in memory, with all the room that an editor has.
template <class Frame>
struct Edited {
    // The settings come first because the room for a picture depends on them. An empty frame then
    // writes itself into the buffer and is attached to what it wrote.
    Edited() {
        settings.SetSizeAndColor(7, 16, LX_MONO1);
        if constexpr (std::derived_from<Frame, CLxGphFrame>) frame.SetBulbCompInfoPtr(&settings);
        bytes.resize(frame.BytesRequired(1, 1));
        EXPECT_TRUE(frame.CopyEx(Memory(bytes), 1, 1));
        EXPECT_TRUE(frame.AttachToFile(Memory(bytes)));
    }
    // Declared before the frame, so settings and bytes outlive the frame that points to them.
    SLxBulbCompInfo settings;
    std::string bytes;
    Frame frame;
};

std::vector<std::string> Commands(const CLxCmdFrame& frame) {
    std::vector<std::string> commands;
    for (int i = 0; i < frame.GetCommandCount(); ++i) commands.emplace_back(frame.GetPtrToCommandString(i));
    return commands;
}
std::vector<std::string> Paths(const CLxIncFrame& frame) {
    std::vector<std::string> paths;
    for (int i = 0; i < frame.GetFieldCount(); ++i) {
        paths.push_back(std::string(frame.GetPtrToFieldPath(i)) + (frame.GetFieldStatus(i) ? " on" : " off"));
    }
    return paths;
}

TEST(Frames, CommandsMoveForOthers) {
    Edited<CLxCmdFrame> edited;
    CLxCmdFrame& frame = edited.frame;
    EXPECT_EQ(frame.AddCommand("A"), 0);
    EXPECT_EQ(frame.AddCommand("C"), 1);
    EXPECT_TRUE(frame.InsertCommand(1, "B"));
    // The index may equal the count, which appends. Index 5 with four commands would leave a gap
    // and is refused.
    EXPECT_TRUE(frame.InsertCommand(3, "D"));
    EXPECT_FALSE(frame.InsertCommand(5, "gap"));
    EXPECT_FALSE(frame.InsertCommand(-1, "x"));
    // The longest command has 255 characters; the loop further down adds commands of just that
    // length.
    EXPECT_FALSE(frame.InsertCommand(0, std::string(256, 'x')));
    EXPECT_EQ(frame.AddCommand(std::string(256, 'x')), -1);
    EXPECT_THAT(Commands(frame), ElementsAre("A", "B", "C", "D"));

    EXPECT_TRUE(frame.DeleteCommand(0));
    // Three commands are left after the first deletion, so 2 is the last valid index.
    EXPECT_FALSE(frame.DeleteCommand(3));
    EXPECT_THAT(Commands(frame), ElementsAre("B", "C", "D"));
    EXPECT_EQ(frame.GetPtrToCommandString(3), "");

    // Fills places 3 to 127 with the longest texts, so the room of an edited frame has to suffice
    // for 128 full commands.
    for (int i = 3; i < 128; ++i) EXPECT_EQ(frame.AddCommand(std::string(255, 'x')), i);
    EXPECT_EQ(frame.AddCommand("one too many"), -1);
    EXPECT_FALSE(frame.InsertCommand(0, "one too many"));
    EXPECT_EQ(frame.GetCommandCount(), 128);
    // A refused insertion must not have moved the others already.
    EXPECT_EQ(frame.GetPtrToCommandString(0), "B");
}

TEST(Frames, IncludedSequencesMoveForOthers) {
    Edited<CLxIncFrame> edited;
    CLxIncFrame& frame = edited.frame;
    for (const char* path : {"A", "B"}) EXPECT_TRUE(frame.SetFieldPath(frame.AddField(), path));
    EXPECT_TRUE(frame.EnableField(1, true));
    EXPECT_TRUE(frame.InsertField(0));
    EXPECT_FALSE(frame.InsertField(3));
    // The new field is empty and off, and the status of the others moves along with their paths.
    EXPECT_THAT(Paths(frame), ElementsAre(" off", "A off", "B on"));
    EXPECT_TRUE(frame.DeleteField(1));
    EXPECT_FALSE(frame.DeleteField(2));
    EXPECT_THAT(Paths(frame), ElementsAre(" off", "B on"));
    // Past the end each getter has its own answer: -1 for the status, nullopt for the field.
    EXPECT_EQ(frame.GetFieldStatus(2), -1);
    EXPECT_EQ(frame.GetFieldPtr(2), std::nullopt);
    EXPECT_FALSE(frame.SetFieldPath(2, "C"));

    EXPECT_FALSE(frame.SetFieldPath(0, std::string(261, 'x')));
    // 260 characters are the most that a path can have, and they come back whole.
    EXPECT_TRUE(frame.SetFieldPath(0, std::string(260, 'x')));
    EXPECT_EQ(frame.GetFieldPtr(0)->GetPtrToString().size(), 260u);
    while (frame.GetFieldCount() < 128) EXPECT_GT(frame.AddField(), 0);
    EXPECT_EQ(frame.AddField(), -1);
    EXPECT_FALSE(frame.InsertField(0));
    EXPECT_FALSE(frame.SetFieldCount(129));
}

TEST(Frames, TextsHaveTheirLimits) {
    Edited<CLxDataFrame> data;
    // Names have places 0 to 15 and up to 64 characters; for fields, 511 is the last place, with
    // 40 characters for a description and 100 for a sample.
    EXPECT_TRUE(data.frame.SetTemplateName(15, std::string(64, 'x')));
    EXPECT_FALSE(data.frame.SetTemplateName(15, std::string(65, 'x')));
    EXPECT_EQ(data.frame.GetPtrToTemplateName(15).size(), 64u);
    EXPECT_FALSE(data.frame.SetTemplateName(16, "x"));
    EXPECT_EQ(data.frame.GetPtrToTemplateName(-1), "");
    EXPECT_TRUE(data.frame.SetFieldDescription(511, std::string(40, 'x')));
    EXPECT_FALSE(data.frame.SetFieldDescription(0, std::string(41, 'x')));
    EXPECT_FALSE(data.frame.SetFieldDescription(512, "x"));
    EXPECT_TRUE(data.frame.SetFieldSampleText(0, std::string(100, 'x')));
    EXPECT_FALSE(data.frame.SetFieldSampleText(0, std::string(101, 'x')));

    Edited<CLxTextFrame> text;
    EXPECT_TRUE(text.frame.SetTextString(std::string(2048, 'x')));
    EXPECT_FALSE(text.frame.SetTextString(std::string(2049, 'x')));
    EXPECT_TRUE(text.frame.SetFieldColor(99, std::vector(768, std::byte{1})));
    // One byte more than the 768 of a field is answered with true, yet the last byte keeps the
    // earlier value.
    EXPECT_TRUE(text.frame.SetFieldColor(99, std::vector(769, std::byte{2})));
    EXPECT_EQ(text.frame.GetPtrToFieldColor(99)[767], std::byte{1});
    EXPECT_FALSE(text.frame.SetFieldColor(100, {}));
    EXPECT_FALSE(text.frame.SetColorEnableFlag(100, 1));
    EXPECT_EQ(text.frame.GetPtrToFieldColor(100), nullptr);
}

TEST(Frames, NewDataFramesFollowTheConfiguration) {
    platform::TestRoot root;
    const std::string key = "Software\\Tavrion\\Orvid\\V5.0\\";
    auto fonts = platform::SettingsKey::Create(platform::Hive::Machine, key + "Default Data Fonts");
    platform::FontRecord font;
    font.height = 12;
    // The font is stored as the bytes of the record itself, in the form in which the frame reads
    // it back.
    fonts->Set("Font00001", platform::SettingType::Binary, {reinterpret_cast<char*>(&font), sizeof font});
    // The settings count from 1 and the frame from 0: Input3 is template 2, just as Font00001
    // becomes font 0.
    platform::SettingsKey::Create(platform::Hive::Machine, key + "RTD\\Input3")->SetText("Default_Input_Tpl", "T.ITF");

    Edited<CLxDataFrame> data;
    data.frame.SetFrameDefaults();
    EXPECT_EQ(platform::FontRecord(data.frame.DataHdr()->fonts[0]), font);
    EXPECT_EQ(data.frame.GetPtrToTemplateName(2), "T.ITF");
    // An input without a setting gets an empty name.
    EXPECT_EQ(data.frame.GetPtrToTemplateName(0), "");
    EXPECT_EQ(data.frame.DataHdr()->fields[511].textColor, (platform::Color{255, 255, 255, 255}));
}

// Frames in memory that is theirs alone, as players hold them.
template <class Frame>
bool Attaches(std::string bytes) {
    SLxBulbCompInfo settings;
    settings.SetSizeAndColor(7, 16, LX_MONO1);
    Frame frame;
    if constexpr (std::derived_from<Frame, CLxGphFrame>) frame.SetBulbCompInfoPtr(&settings);
    return frame.AttachToFile(Memory(bytes)) != nullptr;
}

TEST(Frames, WhatReadersRelyOnIsThere) {
    // The 7 by 16 picture takes 16 bytes, as many as the 8 by 16 one in the last test, so 15 are
    // refused below.
    const std::string picture = Chunk("bulb", Zeros(16)), header = Chunk("grph", Zeros(80));
    // Puts the method at offset 48 of the header; 48 + 4 + 28 gives the usual 80 bytes.
    auto stored = [](int method) { return Chunk("grph", Zeros(48) + Number(method, 4) + Zeros(28)); };
    EXPECT_TRUE(Attaches<CLxGphFrame>(List("grp ", header + picture)));
    // The parts may come in another order, with unknown chunks between them.
    EXPECT_TRUE(Attaches<CLxGphFrame>(List("grp ", picture + Chunk("more", "?") + header)));
    // A packed picture may be shorter than a raw one, but it may not be empty.
    EXPECT_TRUE(Attaches<CLxGphFrame>(List("grp ", stored(LX_BULB_TOP1) + Chunk("bulb", Zeros(8)))));
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("grp ", header + Chunk("bulb", Zeros(15)))));
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("grp ", stored(LX_BULB_TOP1) + Chunk("bulb", ""))));
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("grp ", Chunk("grph", Zeros(78)) + picture)));
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("grp ", header)));
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("dat ", header + picture)));
    // The whole list has 12 + 88 + 24 = 124 bytes. Cut to 110, it claims more than there is.
    EXPECT_FALSE(Attaches<CLxGphFrame>(List("grp ", header + picture).substr(0, 110)));
    // The largest 32-bit length: adding the size of a chunk head to it in 32 bits would wrap
    // around to a small number and seem to fit.
    EXPECT_FALSE(Attaches<CLxGphFrame>("LIST" + Number(0xFFFFFFFF, 4) + "grp " + header + picture));

    // The number of fields is told three times: by the count at offset 960, by the 64-byte records
    // behind it and by the dinf lists. The first says how many a reader will visit, so the other
    // two must not fall short.
    auto data = [&](int count, int fields, int lists) {
        return List("dat ", header + Chunk("dath", Zeros(960) + Number(count, 2) + Zeros(14 + 64 * fields)) + picture +
                                Repeat(List("dinf", ""), lists));
    };
    EXPECT_TRUE(Attaches<CLxDataFrame>(data(2, 2, 2)));
    EXPECT_FALSE(Attaches<CLxDataFrame>(data(2, 1, 2)));
    EXPECT_FALSE(Attaches<CLxDataFrame>(data(2, 2, 1)));
    // All three agree here, but 512 is the limit.
    EXPECT_FALSE(Attaches<CLxDataFrame>(data(513, 513, 513)));

    auto text = [&](int count, int lists) {
        return List("txt ", header + Chunk("txth", Zeros(6000) + Number(count, 2) + Zeros(1021)) + picture +
                                Chunk("tblb", Zeros(16)) + Chunk("ttxt", "x") + Repeat(List("tinf", ""), lists));
    };
    EXPECT_TRUE(Attaches<CLxTextFrame>(text(2, 2)));
    EXPECT_FALSE(Attaches<CLxTextFrame>(text(2, 1)));
    // Enough lists, but one more than the 100 fields that a text can have.
    EXPECT_FALSE(Attaches<CLxTextFrame>(text(101, 101)));

    auto include = [](int count, int fields) {
        return List("inc ",
                    Chunk("inch", Zeros(16) + Number(count, 2) + Zeros(30)) + Repeat(Chunk("incf", Zeros(17)), fields));
    };
    EXPECT_TRUE(Attaches<CLxIncFrame>(include(1, 1)));
    EXPECT_FALSE(Attaches<CLxIncFrame>(include(2, 1)));
    // As with commands, 128 is the limit even if all the chunks are there.
    EXPECT_FALSE(Attaches<CLxIncFrame>(include(129, 129)));
    EXPECT_FALSE(Attaches<CLxCmdFrame>(List("cmd ", Chunk("cmdh", Zeros(16) + Number(129, 2) + Zeros(22)))));
    // Claims 4 bytes of data where the chunk has less behind the head; the next one has enough
    // bytes, but its count is above the limit.
    EXPECT_FALSE(Attaches<CLxTxdFrame>(Chunk("txd ", Zeros(43) + Number(4, 2) + Zeros(358))));
    EXPECT_FALSE(Attaches<CLxTxdFrame>(Chunk("txd ", Zeros(43) + Number(257, 2) + Zeros(800))));
    EXPECT_FALSE(Attaches<CLxSndFrame>(Chunk("txd ", Zeros(657))));
}

TEST(Frames, TextsWithoutAnEndStayInTheirChunk) {
    // No text here ends with a zero. Reading on would run from "abcd" into the head of the next
    // chunk, so the chunk's size has to end it.
    std::string command = List("cmd ", Chunk("cmdh", Zeros(40)) + Chunk("cmds", "abcd") + Chunk("cmds", "ef"));
    CLxCmdFrame frame;
    ASSERT_TRUE(frame.AttachToFile(Memory(command)));
    EXPECT_EQ(frame.GetPtrToCommandString(0), "abcd");
    EXPECT_EQ(frame.GetPtrToCommandString(1), "ef");
    std::string path = Chunk("incf", Zeros(16) + "C:\\x");
    CLxIncludeFld field;
    ASSERT_TRUE(field.AttachToFile(Memory(path)));
    EXPECT_EQ(field.GetPtrToString(), "C:\\x");

    // Longer ones are cut when the frame is edited.
    std::string data = List("dat ", Chunk("grph", Zeros(80)) + Chunk("dath", Zeros(976)) +
                                        List("dftl", Chunk("dtpl", std::string(500, 'x'))) + Chunk("bulb", ""));
    CLxDataFrame stored;
    // The name of 500 characters is no reason to refuse the frame; it is cut to 64 only in the
    // copy for editing.
    ASSERT_TRUE(stored.AttachToFile(Memory(data)));
    std::string edited(stored.BytesRequired(1, 1), '\0');
    ASSERT_TRUE(stored.CopyEx(Memory(edited), 1, 1));
    ASSERT_TRUE(stored.AttachToFile(Memory(edited)));
    EXPECT_EQ(stored.GetPtrToTemplateName(0), std::string(64, 'x'));
    // Names missing from the stored list are there in the edited copy, but empty.
    EXPECT_EQ(stored.GetPtrToTemplateName(1), "");
}

TEST(Frames, ACopyThatDoesNotFitIsRefused) {
    Edited<CLxCmdFrame> edited;
    std::string buffer(edited.bytes.size() - 1, '\0');
    EXPECT_FALSE(edited.frame.CopyEx(Memory(buffer), 0, 0));
    EXPECT_FALSE(edited.frame.CopyEx({}, 0, 0));
}

TEST(Frames, OlderCinepakPicturesAreRead) {
    platform::Bitmap red(8, 4, 24);
    // Every third byte from the third on is the red one, as 24-bit bitmaps store blue, green and
    // red.
    for (size_t i = 2; i < red.Size(); i += 3) red.Data()[i] = 200;
    const std::string code = platform::EncodeCinepak(red);
    // The older form has the raw size, 8 * 4 * 3 = 96, then "cvid" and 8 more bytes before the
    // Cinepak data.
    std::string stored = Chunk("bulb", Number(red.Size(), 4) + "cvid" + Zeros(8) + code);

    SLxBulbCompInfo settings;
    settings.SetSizeAndColor(4, 8, LX_RGB16MB);
    CLxBulbData picture;
    picture.SetBulbCompInfoPtr(&settings);
    picture.SetCompressMethod(LX_BULB_CINEPAK);
    ASSERT_TRUE(picture.AttachToFile(Memory(stored)));
    std::vector<std::byte> expanded(red.Size() + 10);
    ASSERT_TRUE(picture.CopyEx(expanded, 0, 1));
    // The picture starts behind an 8-byte chunk head. Cinepak is lossy, hence a tolerance instead
    // of equal bytes.
    for (size_t i = 0; i < red.Size(); ++i) EXPECT_NEAR(static_cast<int>(expanded[i + 8]), red.Data()[i], 8);
}

TEST(Frames, APictureMayBuildOnTheOneBefore) {
    SLxBulbCompInfo settings;
    settings.SetSizeAndColor(8, 16, LX_MONO1);
    // The second picture is one run: 0x8F stands for 16 times the byte that follows, 0x3C, and 16
    // is also the length in front.
    std::string first = Chunk("bulb", std::string(16, '\x0F')), second = Chunk("bulb", Number(16, 4) + "\x8F\x3C");
    // Every call has a CLxBulbData of its own, so the picture before can only be carried over by
    // the shared settings. The order of the calls below therefore matters.
    auto expand = [&](std::string& stored, int32_t method) {
        CLxBulbData picture;
        picture.SetBulbCompInfoPtr(&settings);
        picture.SetCompressMethod(method);
        EXPECT_TRUE(picture.AttachToFile(Memory(stored)));
        std::string buffer(26, '\0');
        EXPECT_TRUE(picture.CopyEx(Memory(buffer), 0, 1));
        return buffer.substr(8, 16);
    };
    EXPECT_EQ(expand(second, LX_BULB_XOR_RLE), std::string(16, '\x3C'));  // nothing before it
    settings.CleanUp();
    EXPECT_EQ(expand(first, LX_BULB_RAW), std::string(16, '\x0F'));
    // Now each byte is combined with the picture expanded just before: 0x0F xor 0x3C is 0x33.
    EXPECT_EQ(expand(second, LX_BULB_XOR_RLE), std::string(16, '\x33'));
}

}  // namespace
