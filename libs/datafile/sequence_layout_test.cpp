// What lies in a stored sequence, byte by byte.
#include <algorithm>
#include <cstring>

#include <gtest/gtest.h>

#include "libs/datafile/datafile.h"
#include "libs/datafile/sequence_testing.h"
#include "platform/testing/test_root.h"

namespace {

// The same sequence, with seven kinds of frames, is made twice: CreateEveryFrame builds it through
// the classes, and EveryFrame puts its bytes together by hand. One test saves the first and
// compares it with the second; the other stores the second, reads it back in four ways and saves
// it again. A value changed in one builder must therefore be changed in the other. The test
// parameter is the compression level, which decides how the pictures are expected to be packed.
constexpr char kPath[] = "C:\\Every.SQX";

// Pictures of a sign with 7 rows of 16 lamps, that is 16 bytes. In the first, single bytes lie apart.
const std::string kSparse("\x00\xAA\x00\x00\xBB\x00\x00\x00\x00\x00\x00\xCC\x00\x00\x00\x00", 16);
// One value throughout, so it packs into a single run.
const std::string kEven(16, '\x55');
const std::string kColor(32, '\xFF');  // of a text, 16 by 16

// The bytes go into a picture chunk and the method into a header elsewhere, so both must be taken
// from the same level.
struct StoredPicture {
    int method;
    std::string bytes;
};

// Top codes: a bit for each zero, nine bits for each other byte. They fill five bytes, and an empty one follows.
StoredPicture Sparse(int level) {
    if (level < 30) return {0, kSparse};  // run codes would be longer
    // The first zero gives 0 and AA gives 1 10101010, so the first eight bits are 01101010, which
    // is 6A. 13 zeros and 3 other bytes make 13 + 27 = 40 bits. The length is given because the
    // string ends in a zero byte.
    const std::string bits("\x6A\x8D\xD8\x1C\xC0\x00", 6);
    return {4, Number(16, 4) + Zeros(1) + bits + Zeros(1)};
}
StoredPicture Even(int level) {
    // The size of the unpacked picture comes first, then the run: 0x80 plus the length less one,
    // and the byte to repeat. 0x8F thus means 16 bytes, and 0x9F in Color means 32.
    return level == 0 ? StoredPicture{0, kEven} : StoredPicture{1, Number(16, 4) + "\x8F\x55"};
}
StoredPicture Color(int level, char value) {
    // Stored plain, a color takes 768 bytes although only 32 of them are in use; packed, just
    // those 32 count.
    if (level == 0) return {0, Padded(std::string(32, value), 768)};
    return {1, Number(32, 4) + "\x9F" + std::string(1, value)};
}

std::string GraphicHeader(int frame, const std::string& timing, int method) {
    return Chunk("grph", Number(frame, 2) + Zeros(14) + Padded(timing, 32) + Number(method, 4) + Zeros(28));
}

std::string EveryFrame(int level) {
    const StoredPicture sparse = Sparse(level), even = Even(level), dark = Color(level, 0),
                        color = Color(level, '\xFF');

    // The fields that CreateEveryFrame sets in the header, in stored order, with one it leaves at
    // 0 in second place. 4 + 4 + 2 + 4 + 4 + 4 + 4 + 2 + 4 = 32 bytes, so they fill the timing
    // exactly.
    std::string timing = Number(7, 4) + Number(0, 4) + Number(2, 2) + Number(31, 4) + Number(1, 4) + Number(240, 4) +
                         Number(2, 4) + Number(4, 2) + Number(3, 4);
    std::string graphic = List("grp ", GraphicHeader(1, timing, sparse.method) + Chunk("bulb", sparse.bytes));

    // CreateEveryFrame sets only kinds, so the four FF bytes are what a field holds without being
    // told.
    auto field = [](int kind) { return Padded(Number(kind, 4) + Zeros(6) + std::string(4, '\xFF'), 64); };
    // Three fields are stored because fields[2] is the last with a kind. fields[1] lies before it
    // and is kept, although its kind is 0.
    std::string dataHeader = Zeros(960) + Number(3, 2) + Zeros(14) + field(2) + field(0) + field(1);
    // All 16 names are stored, empty or not: 1 + 1 + 14. The place in the list is the index, so
    // the name set at 1 comes second.
    std::string templates = TextChunk("dtpl", "") + TextChunk("dtpl", "Scores.ITF") + Repeat(TextChunk("dtpl", ""), 14);
    // Here too the place tells the field: two empty dinf lists have to come before the one with
    // "Home" and "12".
    std::string data =
        List("dat ", GraphicHeader(2, "", even.method) + Chunk("dath", dataHeader) + List("dftl", templates) +
                         Chunk("bulb", even.bytes) + List("dinf", TextChunk("ddes", "") + TextChunk("dtxt", "")) +
                         List("dinf", TextChunk("ddes", "") + TextChunk("dtxt", "")) +
                         List("dinf", TextChunk("ddes", "Home") + TextChunk("dtxt", "12")));

    // Only color 1 is set, which makes the count 2 and stores color 0 as zeros. The two tables
    // that follow, methods and enable flags, have room for 100 colors of 4 bytes each, whatever
    // the count.
    std::string textHeader = Zeros(6000) + Number(2, 2) + Zeros(200) + Number(sparse.method, 4) +
                             Padded(Number(dark.method, 4) + Number(color.method, 4), 400) +
                             Padded(Number(0, 4) + Number(1, 4), 400) + Zeros(17);
    // This frame has two pictures, each with its own method: that of "bulb" stands in the graphic
    // header, that of "tblb" in the text header.
    std::string text =
        List("txt ", GraphicHeader(3, "", even.method) + Chunk("txth", textHeader) + Chunk("bulb", even.bytes) +
                         Chunk("tblb", sparse.bytes) + TextChunk("ttxt", "Hello") +
                         List("tinf", Chunk("tclr", dark.bytes)) + List("tinf", Chunk("tclr", color.bytes)));

    // Each path follows 16 bytes that begin with its status, and ends with a zero: 9 characters
    // make 10 bytes, 5 make 6.
    std::string include = List("inc ", Chunk("inch", Number(4, 2) + Zeros(14) + Number(2, 2) + Zeros(30)) +
                                           Chunk("incf", Number(1, 1) + Zeros(15) + Padded("..\\Ad.SQX", 10)) +
                                           Chunk("incf", Zeros(16) + Padded("B.SQX", 6)));
    // The header counts 2 commands, but all 128 places are stored, 2 + 126.
    std::string command = List("cmd ", Chunk("cmdh", Number(5, 2) + Zeros(14) + Number(2, 2) + Zeros(22)) +
                                           TextChunk("cmds", "BlankSign") + TextChunk("cmds", "SetDimming 3") +
                                           Repeat(TextChunk("cmds", ""), 126));
    std::string sound = Chunk("snd ", Number(6, 2) + Zeros(14) + Number(1, 2) + Number(250, 4) + Zeros(4) +
                                          Number(60, 4) + Zeros(4) + Padded("C:\\Ding.wav", 366));
    // byteCount is 3, yet four bytes of data are stored; the last one is zero, and the reading
    // test compares it as well.
    std::string transmit = Chunk("txd ", Number(7, 2) + Zeros(14) + Number(2, 2) + Number(5, 4) + Padded("Port", 17) +
                                             Number(1, 4) + Number(3, 2) + Zeros(355) + Padded("abc", 4));

    // Texts that are not set are stored empty rather than left out.
    std::string info =
        List("INFO", TextChunk("ICMT", "") + TextChunk("IKEY", "every") + TextChunk("ISFT", "Orvid Sequence Designer") +
                         TextChunk("ICOP", "") + TextChunk("ICRD", "2001-05-22"));
    // The level is part of the file, so a file that is opened and saved again is packed as before.
    std::string header = Chunk("lxhd", Number(5, 2) + Number(16, 2) + Number(5, 2) + Number(16, 2) + Zeros(508) +
                                           Number(level, 4) + Number(11, 4) + Zeros(500));
    // Ticks: 4 x 16 steps / 2, 7 x 8 steps, a hold of 240, and 4 each for the two other pictures; 336 are 2800 ms.
    std::string start = Chunk("sos ", Zeros(16) + Number(7, 2) + Number(16, 2) + Number(0, 4) + Number(3, 4) +
                                          Number(2800, 4) + Number(1, 2) + Number(7, 2) + Number(1, 2) + Zeros(10));
    // The end chunk comes after the seven frames; Frame(8) finds it, though FrameCount says 7.
    return Chunk("RIFF", "seqx" + info + header + start + graphic + data + text + include + command + sound + transmit +
                             Chunk("end ", Zeros(32)));
}

// The parameter type takes only literals of four characters, and -1 adds the frame at the end. A
// frame of another class than expected makes the cast throw.
template <class Frame>
Frame& Add(CLxSequenceFile& file, const char (&kind)[5]) {
    return dynamic_cast<Frame&>(*file.Frame(file.AddFrame(FourCC(kind), -1)));
}

void CreateEveryFrame(CLxSequenceFile& file, int level) {
    // Copies the picture unpacked and as long as it is, so the frame must have room for it.
    // Packing is left to saving.
    auto setPicture = [](std::byte* to, const std::string& picture) {
        std::memcpy(to, picture.data(), picture.size());
    };
    ASSERT_TRUE(file.OpenCreate(kPath, 7, 16, LX_MONO1, LX_LED));
    // This alone chooses the packing; the calls below are the same for all levels.
    file.RiffHdr()->compression = level;
    file.SosData()->thumbnailFrame = 1;
    EXPECT_TRUE(file.SetKeywordsString("every"));
    EXPECT_TRUE(file.SetCreationDateString("2001-05-22"));

    auto& graphic = Add<CLxGphFrame>(file, "grp ");
    tag_LX_GRP_HDR& header = *graphic.GphHdr();
    header.entryEffect = 7;
    header.entryMultiplier = 2;
    header.holdEffect = 31;
    header.holdDelay = 1;
    header.holdTime = 240;
    header.exitEffect = 2;
    header.exitMultiplier = 4;
    header.exitDelay = 3;
    setPicture(graphic.BulbData(), kSparse);

    auto& data = Add<CLxDataFrame>(file, "dat ");
    data.SetFrameDefaults();
    data.DataHdr()->fields[0].kind = 2;
    data.DataHdr()->fields[2].kind = 1;
    EXPECT_TRUE(data.SetTemplateName(1, "Scores.ITF"));
    EXPECT_TRUE(data.SetFieldDescription(2, "Home"));
    EXPECT_TRUE(data.SetFieldSampleText(2, "12"));
    // A description alone does not bring a field into the file: fields[3] has no kind, so
    // EveryFrame has neither a field nor a dinf list for it.
    EXPECT_TRUE(data.SetFieldDescription(3, "not in use"));
    setPicture(data.BulbData(), kEven);

    auto& text = Add<CLxTextFrame>(file, "txt ");
    EXPECT_TRUE(text.SetTextString("Hello"));
    EXPECT_TRUE(text.SetFieldColor(1, std::as_bytes(std::span(kColor))));
    EXPECT_TRUE(text.SetColorEnableFlag(1, 1));
    setPicture(text.BulbData(), kEven);
    setPicture(text.CombinedBulbData(), kSparse);

    auto& include = Add<CLxIncFrame>(file, "inc ");
    EXPECT_EQ(include.AddField(), 0);
    EXPECT_EQ(include.AddField(), 1);
    EXPECT_TRUE(include.SetFieldPath(0, "..\\Ad.SQX"));
    EXPECT_TRUE(include.SetFieldPath(1, "B.SQX"));
    EXPECT_TRUE(include.EnableField(0, true));

    auto& command = Add<CLxCmdFrame>(file, "cmd ");
    EXPECT_EQ(command.AddCommand("BlankSign"), 0);
    EXPECT_EQ(command.AddCommand("SetDimming 3"), 1);

    tag_LX_SND_FRM& sound = *Add<CLxSndFrame>(file, "snd ").SndFrame();
    sound.mode = 1;
    sound.delayTime = 250;
    sound.holdTime = 60;
    std::strcpy(sound.path, "C:\\Ding.wav");

    tag_LX_TXD_FRM& transmit = *Add<CLxTxdFrame>(file, "txd ").TxdFrame();
    transmit.output = 2;
    transmit.holdTime = 5;
    std::strcpy(transmit.description, "Port");
    transmit.protocol = 1;
    transmit.byteCount = 3;
    std::memcpy(transmit.data, "abc", 3);
}

void ExpectSame(const std::string& stored, const std::string& expected) {
    // If one is merely shorter, the mismatch is at its end: a file cut off after 100 bytes is
    // reported to differ from 100 on.
    auto [at, other] = std::ranges::mismatch(stored, expected);
    // Compared as a bool, so that a failure does not print both files in full.
    EXPECT_TRUE(stored == expected) << stored.size() << " bytes, not " << expected.size() << "; they differ from "
                                    << at - stored.begin() << " on";
}

// Each test at each level gets a fixture of its own, and with it a new root without files from
// other tests.
class SequenceLayout : public testing::TestWithParam<int> {
protected:
    static std::string Stored() {
        std::string bytes;
        EXPECT_EQ(platform::ReadWhole(kPath, bytes), 0u);
        return bytes;
    }

    platform::TestRoot m_root;
};
// At 0 all is stored plain; 10 packs runs but leaves the sparse picture plain; 30 packs that one
// too.
INSTANTIATE_TEST_SUITE_P(Levels, SequenceLayout, testing::Values(0, 10, 30));

TEST_P(SequenceLayout, ASavedFileHasEveryByteInItsPlace) {
    CLxSequenceFile file;
    CreateEveryFrame(file, GetParam());
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
    ExpectSame(Stored(), EveryFrame(GetParam()));

    // Saving again, and editing and saving, changes nothing.
    ASSERT_TRUE(file.Update());
    ExpectSame(Stored(), EveryFrame(GetParam()));
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit)) << file.GetPtrToErrorString();
    ASSERT_TRUE(file.Update());
    ExpectSame(Stored(), EveryFrame(GetParam()));
}

TEST_P(SequenceLayout, AStoredFileReadsAsItWasMade) {
    ASSERT_EQ(platform::WriteWhole(kPath, EveryFrame(GetParam())), 0u);
    CLxSequenceFile file;
    // The order matters, as the checks below compare with WithRoom. From there on the frames have
    // been made editable or drawable.
    enum Look { Read, Edited, WithRoom, Unpacked };
    for (Look look : {Read, Edited, WithRoom, Unpacked}) {
        SCOPED_TRACE(look);
        ASSERT_TRUE(file.Open(kPath, look == Read ? LxOpenRead : LxOpenEdit)) << file.GetPtrToErrorString();
        // Read and Edited skip this loop. For the others, Frame must afterwards give the very
        // frame that was handed out for the change.
        for (int number = 1; look >= WithRoom && number <= 7; ++number)
            ASSERT_EQ(look == WithRoom ? file.FrameToEdit(number) : file.FrameToDraw(number), file.Frame(number));
        EXPECT_EQ(file.FrameCount(), 7);
        EXPECT_EQ(file.GetPtrToKeywords(), "every");
        // The stored time and the one worked out from the frames must agree.
        EXPECT_EQ(file.SosData()->runTime, 2800u);
        EXPECT_EQ(file.CalcRunTime(), 2800u);
        ASSERT_TRUE(file.EosData());
        EXPECT_EQ(file.Frame(8)->Type(), FourCC("end "));
        EXPECT_EQ(file.Frame(9), nullptr);

        auto picture = [](CLxGphFrame& frame) {
            std::vector<std::byte> buffer(frame.GetBulbObj()->CalcSize() + 10);
            EXPECT_TRUE(frame.GetBulbObj()->CopyEx(buffer, 0, 1));
            // In this form of the copy the picture begins at byte 8.
            return std::string(reinterpret_cast<char*>(buffer.data()) + 8, 16);
        };
        auto& graphic = dynamic_cast<CLxGphFrame&>(*file.Frame(1));
        EXPECT_EQ(graphic.GetFrameNumber(), 1);
        EXPECT_EQ(graphic.GphHdr()->exitDelay, 3);
        EXPECT_EQ(picture(graphic), kSparse);

        auto& data = dynamic_cast<CLxDataFrame&>(*file.Frame(2));
        // With room, the count covers all 512 places instead of the 3 that were stored; the colors
        // below go from 2 to 100 in the same way.
        EXPECT_EQ(data.DataHdr()->fieldCount, look < WithRoom ? 3 : 512);
        EXPECT_EQ(data.DataHdr()->fields[2].kind, 1u);
        EXPECT_EQ(data.GetPtrToTemplateName(1), "Scores.ITF");
        EXPECT_EQ(data.GetPtrToFieldDescription(2), "Home");
        EXPECT_EQ(data.GetPtrToFieldSampleText(2), "12");
        EXPECT_EQ(picture(data), kEven);

        auto& text = dynamic_cast<CLxTextFrame&>(*file.Frame(3));
        EXPECT_EQ(text.TextHdr()->colorCount, look < WithRoom ? 2 : 100);
        EXPECT_EQ(text.GetPtrToTextString(), "Hello");
        EXPECT_EQ(picture(text), kEven);
        EXPECT_EQ(std::memcmp(text.Combined().Picture().data(), kSparse.data(), 16), 0);
        EXPECT_EQ(std::memcmp(text.GetFieldColor(1).data(), kColor.data(), 32), 0);
        // The direct pointers, here and below, are compared only once the frame was made ready for
        // them; Combined and GetFieldColor answer in all four looks.
        if (look == Unpacked) {
            EXPECT_EQ(std::memcmp(text.CombinedBulbData(), kSparse.data(), 16), 0);
        }
        if (look >= WithRoom) {
            EXPECT_EQ(std::memcmp(text.GetPtrToFieldColor(1), kColor.data(), 32), 0);
        }

        auto& include = dynamic_cast<CLxIncFrame&>(*file.Frame(4));
        EXPECT_EQ(include.GetFieldCount(), 2);
        EXPECT_EQ(include.GetPtrToFieldPath(0), "..\\Ad.SQX");
        EXPECT_EQ(include.GetPtrToFieldPath(1), "B.SQX");
        EXPECT_EQ(include.GetFieldStatus(0), 1);
        EXPECT_EQ(include.GetFieldStatus(1), 0);

        auto& command = dynamic_cast<CLxCmdFrame&>(*file.Frame(5));
        EXPECT_EQ(command.GetCommandCount(), 2);
        EXPECT_EQ(command.GetPtrToCommandString(1), "SetDimming 3");

        EXPECT_EQ(FieldText(dynamic_cast<CLxSndFrame&>(*file.Frame(6)).SndFrame()->path), "C:\\Ding.wav");
        const tag_LX_TXD_FRM& transmit = *dynamic_cast<CLxTxdFrame&>(*file.Frame(7)).TxdFrame();
        EXPECT_EQ(transmit.byteCount, 3);
        EXPECT_EQ(std::memcmp(transmit.data, "abc", 4), 0);

        // Whoever only looks, or changes nothing after all, changes no byte.
        if (look == Read) continue;
        // The larger counts in memory must shrink to 3 and 2 again. The next look then opens the
        // file that was saved here.
        ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
        ExpectSame(Stored(), EveryFrame(GetParam()));
    }
}

}  // namespace
