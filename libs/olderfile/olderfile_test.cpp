/*
 * Builds sequences of the older generation record by record, converts them to the current one and
 * back, and compares the frames. The fixture holds one current sequence open for a whole test, and
 * the file at kOlder links the steps: Write or Export leaves it there, and Fetch opens it and
 * appends what it converts. Frame numbers start at 1 and go on growing with a further Fetch. Other
 * tests cut the file short, let its share hang and break off an export.
 */
#include <memory>
#include <optional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/olderfile/lw_converter.h"
#include "platform/files/slow_folders.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kOlder[] = "C:\\Intro.seq";
constexpr SignSize kSign{16, 80, LX_QUAD256};

class OlderSequences : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(m_current.OpenCreate("C:\\Intro.SQX", 16, 80, kSign.color, LX_LED)); }

    // Byte i is i * 7 + seed modulo 256: seed 1 gives 1, 8, 15, and at i = 37 the 260 wraps to 4.
    // Two seeds of the tests differ in every byte, so a mixed-up picture can't pass.
    static std::vector<std::byte> Bulbs(int seed) {
        std::vector<std::byte> bulbs(kSign.FrameBytes());
        for (size_t i = 0; i < bulbs.size(); ++i) bulbs[i] = std::byte(i * 7 + static_cast<size_t>(seed));
        return bulbs;
    }
    // Gives a record of zeros with its type set. The type goes in as the third byte, so this fits
    // records that keep it at offset 2, whatever follows there.
    template <class Record>
    static Record Of(LwFrameType type) {
        Record record{};
        reinterpret_cast<uint8_t*>(&record)[2] = type;
        return record;
    }
    static void Write(const std::vector<CLwFrame>& frames) {
        CLwSeq older;
        EXPECT_EQ(older.Create(kOlder, kSign,
                               [&] {
                                   // Runs inside Create. The first frame that fails ends the loop
                                   // and hands its error back.
                                   for (const CLwFrame& frame : frames)
                                       if (Error error = older.AppendFrame(frame)) return error;
                                   return Error{};
                               }),
                  0u);
    }
    // What a batch of them, or the converter, has to say.
    std::string Fetch(int first = 1, int last = 0, const LwPlacement& where = {}) {
        CLwSeq older;
        EXPECT_EQ(older.Open(kOlder), 0u);
        CLwSeqConverter converter(older, m_current);
        FrameBatch batch(m_current);
        // A last of 0 stands for the last frame of the file. Insert(-1) puts the new frames behind
        // those already there, so earlier numbers stay valid.
        batch.Make(converter.ConvertLwFrames(first, last ? last : older.GetNFrames(), where));
        batch.Insert(-1);
        return batch.Reason() + converter.Warning();
    }
    std::string Export() {
        CLwSeq older;
        CLwSeqConverter converter(older, m_current);
        EXPECT_EQ(converter.ConvertLxFrames(kOlder, 1, m_current.FrameCount()), 0u);
        return converter.Warning();
    }
    template <class Frame>
    Frame& At(int number) {
        // The cast to a reference throws when the frame is of another kind, so a wrong conversion
        // fails the test here.
        return dynamic_cast<Frame&>(*m_current.FrameToDraw(number));
    }

    // Declared before m_current and so destroyed after it: the sequence is let go while its root
    // still stands.
    TestRoot m_root;
    CLxSequenceFile m_current;
};

// Eight older frames become five. Start, repeat and end leave no frame, though the repeat is
// reported, and the plain data frame becomes one without fields.
TEST_F(OlderSequences, BecomeFramesOfThisGeneration) {
    auto include = Of<tagLwINCFRM>(kLwInclude);
    std::memcpy(include.sequence, "MESSAGE1", 8);  // without a zero
    std::memcpy(include.library, "Main", 4);
    auto graphic = Of<tagLwGRPFRM>(kLwGraphic);
    // Without holdsTicks the 10 comes out as 120, 12 ticks for each unit. The data frame below
    // sets holdsTicks and keeps its 10.
    graphic.holdTime = 10;
    graphic.entryEffect = 7;
    graphic.exitMultiplier = 3;
    auto fields = Of<tagLwDATFRM>(kLwDataFields);
    fields.graphic.holdTime = 10;
    fields.graphic.holdsTicks = 1;
    // 15003 is item 3 of input 2: each input has 5000 numbers, the first input from 5000 on, so
    // 4999 belongs to none. Row 4 and column 20 count from 0 and come out as 5 and 21. The high
    // bits are flags; they end up as options 1 and a colour with the first component alone at 255,
    // while a field without them gets 255 in all four.
    fields.fields[0] = {15003, 8, 4 | 1 << 11 | 1 << 12, 20 | 1 << 12, 2};
    fields.fields[1] = {5001, 1, 0, 0, 1};
    fields.fields[2] = {4999, 8, 0, 0, 1};  // of no input
    auto transmit = Of<tagLwTXDFRM>(kLwTransmit);
    std::memcpy(transmit.chunks[0].description, "To the board", 12);
    transmit.chunks[0].length = 255;  // more than there is
    transmit.chunks[0].data[0] = 'A';
    transmit.chunks[0].data[15] = 'B';
    transmit.chunks[1].length = 2;
    // Length 2 admits the zero and the C, but not the D. Zeros are dropped when the chunks are
    // joined, so A, fourteen zeros, B, another zero and C come out as ABC.
    std::memcpy(transmit.chunks[1].data, "\0CD", 3);
    Write({CLwFrame(Of<tagLwFRM>(kLwStart)), CLwFrame(include), CLwFrame(Of<tagLwFRM>(kLwRepeat)),
           CLwFrame(graphic, Bulbs(1)), CLwFrame(Of<tagLwFRM>(kLwData)), CLwFrame(fields, Bulbs(2)), CLwFrame(transmit),
           CLwFrame(Of<tagLwFRM>(kLwEnd))});

    EXPECT_THAT(Fetch(), HasSubstr("Repeat Frame Encountered"));
    ASSERT_EQ(m_current.FrameCount(), 5);
    EXPECT_EQ(At<CLxIncFrame>(1).GetPtrToFieldPath(0), "..\\Main.Lib\\MESSAGE1.SQX");
    EXPECT_EQ(At<CLxIncFrame>(1).GetFieldStatus(0), 1);

    const tag_LX_GRP_HDR header = *At<CLxGphFrame>(2).GphHdr();
    EXPECT_THAT(
        (std::vector<uint32_t>{header.holdTime, static_cast<uint32_t>(header.entryEffect), header.exitMultiplier}),
        ElementsAre(120, 7, 3));
    EXPECT_EQ(m_current.Picture(2), Bulbs(1));

    EXPECT_EQ(At<CLxDataFrame>(3).GetNumFieldsUsed(), 0);
    EXPECT_EQ(At<CLxDataFrame>(4).GphHdr()->holdTime, 10u);
    EXPECT_EQ(m_current.Picture(4), Bulbs(2));
    const tag_LX_DATA_FLD field = At<CLxDataFrame>(4).DataHdr()->fields[0];
    EXPECT_THAT((std::vector<uint32_t>{field.kind, field.row, field.column, field.font, field.input, field.source.item,
                                       field.source.length, field.options}),
                ElementsAre(1, 5, 21, 2, 2, 3, 8, 1));
    EXPECT_EQ(Color(field.textColor), (Color{255, 0, 0, 0}));
    EXPECT_EQ(Color(At<CLxDataFrame>(4).DataHdr()->fields[1].textColor), (Color{255, 255, 255, 255}));
    EXPECT_EQ(At<CLxDataFrame>(4).GetNumFieldsUsed(), 2);

    const tag_LX_TXD_FRM data = *At<CLxTxdFrame>(5).TxdFrame();
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(data.data), data.byteCount), "ABC");
    EXPECT_EQ(FieldText(data.description), "To the board");
}

TEST_F(OlderSequences, AreFetchedInAnyOrderAndPlace) {
    std::vector<CLwFrame> frames;
    for (const uint16_t time : {1, 2, 3, 4}) {
        auto graphic = Of<tagLwGRPFRM>(kLwGraphic);
        graphic.holdsTicks = 1;
        // Hold time and bulb seed are the same number, so either tells which older frame a new one
        // came from.
        graphic.holdTime = time;
        frames.emplace_back(graphic, Bulbs(time));
    }
    Write(frames);
    // A first behind the last fetches backwards, here frame 3 and then frame 2. The target is as
    // large as the source but lies 10 columns to the right and 4 rows down, so it reaches past the
    // sign.
    EXPECT_EQ(Fetch(3, 2, {{0, 0, 80, 16}, {10, 4, 90, 20}, {}}), "");
    ASSERT_EQ(m_current.FrameCount(), 2);
    EXPECT_EQ(At<CLxGphFrame>(1).GphHdr()->holdTime, 3u);
    const SLxBulbLayout layout(16, 80, kSign.color);
    BulbPicture moved(16, 80, kSign.color);
    // What stays on the sign is 80 - 10 = 70 columns and 16 - 4 = 12 rows, moved without any
    // change of size. Bulbs(3) is a temporary that lives until the end of this statement, long
    // enough for the call.
    StretchBulbRect({layout, Bulbs(3).data()}, {0, 0, 70, 12}, moved, {10, 4, 80, 16});
    EXPECT_EQ(std::memcmp(m_current.Picture(1).data(), moved.bulbs.data(), moved.bulbs.size()), 0);
}

// A graphic and a transmit frame go out and come back as frames 3 and 4, with records equal to
// those of 1 and 2 in every byte. After that come a value too large for the older record and a
// kind of frame that it lacks.
TEST_F(OlderSequences, KeepWhatTheyCanHold) {
    auto& picture = AddFrame<CLxGphFrame>(m_current, "grp ");
    std::ranges::copy(Bulbs(5), picture.BulbData());
    tag_LX_GRP_HDR header = *picture.GphHdr();
    header.entryEffect = 8;
    header.entryDelay = 26;
    header.entryMultiplier = 2;
    header.holdTime = 600 * kFrameTicksPerSecond;
    header.exitEffect = 3;
    header.exitMultiplier = 4;
    header.exitDelay = 11;
    *picture.GphHdr() = header;
    tag_LX_TXD_FRM& transmit = *AddFrame<CLxTxdFrame>(m_current, "txd ").TxdFrame();
    transmit.holdTime = 240;
    SetFieldText(transmit.description, "Lights");
    // More than one chunk takes, as its data ends at index 15 above. The text is split on the way
    // out and has to be joined again without a gap.
    const std::string text(256, 'x');
    std::ranges::copy(text, transmit.data);
    transmit.byteCount = 256;

    EXPECT_EQ(Export(), "");
    EXPECT_EQ(Fetch(), "");
    ASSERT_EQ(m_current.FrameCount(), 4);
    EXPECT_EQ(std::memcmp(At<CLxGphFrame>(3).GphHdr(), At<CLxGphFrame>(1).GphHdr(), sizeof header), 0);
    EXPECT_EQ(m_current.Picture(3), Bulbs(5));
    EXPECT_EQ(std::memcmp(At<CLxTxdFrame>(4).TxdFrame(), At<CLxTxdFrame>(2).TxdFrame(), sizeof transmit), 0);

    // An effect slower than any there, a frame of another kind.
    At<CLxGphFrame>(1).GphHdr()->entryDelay = 300;
    // This is the fifth frame, and the one that the warning counts as left out.
    m_current.AddFrame(FourCC("cmd "), -1);
    EXPECT_THAT(Export(), testing::AllOf(HasSubstr("left out: 1."), HasSubstr("changed: 1.")));
    Fetch(1, 1);
    // The single fetched frame lands behind the five as number 6. Its delay of 300 was lowered to
    // 255, the one change in the warning.
    EXPECT_EQ(At<CLxGphFrame>(6).GphHdr()->entryDelay, 255);
}

TEST_F(OlderSequences, RefuseEveryPartOfAFile) {
    Write({CLwFrame(Of<tagLwGRPFRM>(kLwGraphic), Bulbs(1)), CLwFrame(Of<tagLwTXDFRM>(kLwTransmit))});
    std::string whole;
    ASSERT_EQ(ReadWhole(kOlder, whole), 0u);
    CLwSeq older;
    EXPECT_EQ(older.Open(kOlder), 0u);
    // Open itself has to refuse a shortened file, before any frame is loaded. Neighbours such as
    // 43 and 44 or 363 and 364 try both sides of a step in the file.
    for (const size_t size : {0, 3, 11, 12, 14, 43, 44, 363, 364, 366, 891}) {
        ASSERT_EQ(WriteWhole("C:\\Cut.seq", whole.substr(0, size)), 0u);
        EXPECT_EQ(older.Open("C:\\Cut.seq"), kErrorInvalidData) << size;
    }
}

TEST_F(OlderSequences, AreReadAndClosedWhileTheirShareHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    Write({CLwFrame(Of<tagLwGRPFRM>(kLwGraphic), Bulbs(1))});
    // The file goes in through B: and is opened through S:, two ways to the same place.
    ASSERT_EQ(Copy(kOlder, "B:\\Old.seq", false), 0u);
    // The work below holds its own share of the sequence, which therefore lives as long as the
    // work may still use it. The optional makes it possible to destroy the sequence at a chosen
    // moment.
    const auto older = std::make_shared<std::optional<CLwSeq>>(std::in_place);
    ASSERT_EQ((*older)->Open("S:\\Old.seq"), 0u);
    share.Hang();
    EXPECT_TRUE(ReadInTime("C:\\", [older] {
        CLwFrame frame;
        const bool isLoaded = (*older)->LoadFrame(1, frame) == 0;
        // Closes the sequence within the timed work, so that closing counts as well as reading.
        older->reset();
        return isLoaded;
    }));
}

TEST_F(OlderSequences, StayAsTheyWereWhenAnExportEnds) {
    Write({CLwFrame(Of<tagLwTXDFRM>(kLwTransmit))});
    // Three frames are to be exported over a file of one, so the count at the end tells which of
    // the two is there.
    for (int i = 0; i < 3; ++i) m_current.AddFrame(FourCC("grp "), -1);
    CLwSeq older;
    // The callback no longer agrees once made is 2, which breaks the export off before its third
    // frame.
    EXPECT_EQ(CLwSeqConverter(older, m_current).ConvertLxFrames(kOlder, 1, 3, [](int made) { return made < 2; }),
              kErrorOperationAborted);
    EXPECT_EQ(older.Open(kOlder), 0u);
    EXPECT_EQ(older.GetNFrames(), 1);
}

}  // namespace
