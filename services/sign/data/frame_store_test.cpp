/*
 * Runs StoreRtdFrame on real sequence files of a test computer and reads the target back. The
 * fixture starts a sign and writes a source with two pictures and a command frame. Save gives each
 * picture a byte value and hold time that follow from its frame number, and Frames turns the
 * target into a short string, so one comparison shows which frame went where and what was left
 * alone.
 */
#include "services/sign/data/frame_store.h"

#include "libs/datafile/data_frame.h"
#include "platform/files/file.h"
#include "platform/testing/quiet_share.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

constexpr char kSource[] = "C:\\Source.SQX";
constexpr char kTarget[] = "C:\\Target.SQX";

class FrameStore : public testing::Test {
protected:
    FrameStore() {
        m_computer.SetSign("Main");
        m_sign = &m_computer.StartSign("Main");
        Save(kSource, 0x10, 2);
        CLxSequenceFile file;
        // Frame 3 has no picture, for the cases that must be refused or replaced.
        EXPECT_TRUE(file.Open(kSource, LxOpenEdit) && file.AddFrame(FourCC("cmd "), -1) == 3 && file.Update());
    }

    // Frame n is held for n ticks; every byte of its picture is `picture` + n.
    void Save(const char* path, int picture, int frames) {
        // With `picture` 0x10, frame 2 is filled with 12 and held for 2 ticks, which Frames()
        // shows as "12:2 ".
        SaveSequence(path, m_sign->Config(), frames, [&](int number, CLxGphFrame& frame) {
            frame.GphHdr()->holdTime = number;
            std::ranges::fill(frame.GetBulbObj()->Content(), static_cast<std::byte>(picture + number));
        });
    }

    static std::vector<std::byte> PictureOf(CLxGphFrame& frame) {
        // The 18 extra bytes are the 8 before and the 10 after the picture, which are cut off
        // below.
        std::vector<std::byte> chunk(frame.GetBulbObj()->CalcSize() + 18);
        frame.GetBulbObj()->CopyEx(chunk, 0, 1);
        return {chunk.begin() + 8, chunk.end() - 10};
    }

    // The first bytes of the target's pictures and their hold times; "." without one.
    std::string Frames() {
        CLxSequenceFile file;
        if (!file.Open(kTarget, LxOpenRead)) return "none";
        std::string text;
        for (int number = 1; number <= file.FrameCount(); ++number) {
            auto* frame = dynamic_cast<CLxGphFrame*>(file.Frame(number));
            if (!frame) return text + "?";
            const auto first = static_cast<int>(PictureOf(*frame)[0]);
            const auto holdTime = uint32_t{frame->GphHdr()->holdTime};
            // A hold time of 0 marks the blank frames that fill a gap, so pictures under test need
            // another one.
            text += holdTime ? platform::Format("%02X:%u ", first, holdTime) : ". ";
        }
        return text;
    }

    SignComputer m_computer;
    CSign* m_sign;
};

TEST_F(FrameStore, PutsOneFrameAmongOthers) {
    // The cases build on each other: each starts with the target that the one before left. The
    // failing ones ask for `isAlone`, which would show at once if the target were replaced too
    // early. The last one succeeds with it, and only a blank frame and the new picture remain.
    const struct {
        uint32_t from, to;
        bool isAlone;
        StoreResult result;
        const char* frames;
    } cases[] = {
        {1, 3, false, kStored, ". . 11:1 "},  // the file is made
        {2, 1, false, kStored, "12:2 . 11:1 "},
        {1, 5, false, kStored, "12:2 . 11:1 . 11:1 "},
        {3, 1, true, kNoPicture, "12:2 . 11:1 . 11:1 "},
        {4, 1, true, kNoSourceFrame, "12:2 . 11:1 . 11:1 "},
        {0, 1, true, kNoSourceFrame, "12:2 . 11:1 . 11:1 "},
        {1, 0, true, kNoTargetFrame, "12:2 . 11:1 . 11:1 "},
        {1, 5001, true, kNoTargetFrame, "12:2 . 11:1 . 11:1 "},
        {2, 2, true, kStored, ". 12:2 "},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, one.from}, {kTarget, one.to}, one.isAlone), one.result);
        EXPECT_EQ(Frames(), one.frames) << one.from << " to " << one.to;
    }
}

TEST_F(FrameStore, ReplacesFramesOfAnyKindWithinOneFile) {
    ASSERT_EQ(platform::Copy(kSource, kTarget), 0u);
    // Frame 3 of the copy is the command frame, which has to give way to a picture.
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kTarget, 1}, {kTarget, 3}, false), kStored);
    EXPECT_EQ(Frames(), "11:1 12:2 11:1 ");
    // The target is created anew although it is also the source; that works because the frame is
    // read completely before.
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kTarget, 2}, {kTarget, 1}, true), kStored);
    EXPECT_EQ(Frames(), "12:2 ");
}

TEST_F(FrameStore, KnowsPicturesThatBuildOnTheOneBefore) {
    std::string bytes;
    ASSERT_EQ(platform::ReadWhole(kSource, bytes), 0u);
    const std::string second(160, 0x12);  // as it is stored: raw
    const size_t at = bytes.find(second);
    // Raw storage is what makes the second picture findable as 160 equal bytes.
    ASSERT_NE(at, bytes.npos);
    // 160 bytes, of which 128 and 32 are 03: the first picture, all 11, becomes 12.
    bytes.replace(at, 8, "\xA0\0\0\0\xFF\x03\x9F\x03", 8);
    // Eight bytes are replaced by eight, so no chunk changes its size. The header of the same
    // frame lies before the picture and must name the packed method too.
    const size_t header = bytes.rfind("grph", at) + 8;
    bytes[header + offsetof(tag_LX_GRP_HDR, bulbMethod)] = LX_BULB_XOR_RLE;
    ASSERT_EQ(platform::WriteWhole(kSource, bytes), 0u);
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 2}, {kTarget, 1}, false), kStored);
    // 11 xor 03 is 12. The target has no frame before it to build on, so the picture must have
    // been stored whole.
    EXPECT_EQ(Frames(), "12:2 ");
}

TEST_F(FrameStore, DrawsLiveDataIntoThePicture) {
    CLxRegistry::SetInputParams(3, {.size = 32});
    CRtdInput& input = m_computer.Service().inputs[2];
    ASSERT_TRUE(StartInput(m_computer.Service(), 3));
    // Offset 4 here is position 5 in the field's source below, and input 3 is number 2 there: the
    // text counts from 0, the field's position from 1.
    input.SetCaptureData(4, "8");
    {
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kSource, LxOpenEdit));
        ASSERT_EQ(file.AddFrame(FourCC("dat "), 1), 1);
        auto& frame = dynamic_cast<CLxDataFrame&>(*file.Frame(1));
        frame.SetFrameDefaults();
        frame.GphHdr()->holdTime = 9;
        tag_LX_DATA_FLD& field = frame.DataHdr()->fields[0];
        field.kind = 1;
        field.row = field.column = field.font = 1;
        field.textColor = platform::kWhite;
        field.source = {5, 1};
        field.input = 2;
        ASSERT_TRUE(file.Update());
    }
    // The block above has closed the source by now.
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 1}, {kTarget, 1}, false), kStored);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kTarget, LxOpenRead));
    ASSERT_EQ(file.Frame(1)->Type(), FourCC("grp "));
    const auto picture = PictureOf(dynamic_cast<CLxGphFrame&>(*file.Frame(1)));
    // The digit must have lit something; its exact shape depends on the font.
    EXPECT_GT(std::ranges::count_if(picture, [](std::byte bulbs) { return bulbs != std::byte{}; }), 4);
    // Drawing must not use up the change that the input holds for the sign.
    EXPECT_TRUE(input.TestAndClearChange(m_sign->Number()));
}

TEST_F(FrameStore, LeavesTheTargetAloneWhenSomethingFails) {
    Save(kTarget, 0x20, 1);
    EXPECT_EQ(StoreRtdFrame(*m_sign, {"C:\\Missing.SQX", 1}, {kTarget, 1}, true), kSourceNotOpened);
    {
        CLxSequenceFile editor;
        ASSERT_TRUE(editor.Open(kTarget, LxOpenEdit));
        // Without `isAlone` the open editor already prevents the opening; with it a new sequence
        // is begun and only saving fails.
        EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 1}, {kTarget, 1}, false), kTargetNotOpened);
        EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 1}, {kTarget, 1}, true), kNotSaved);
    }
    SignConfig other = m_sign->Config();
    other.columns = 96;
    SaveSequence("C:\\Wide.SQX", other, 1);
    // The new target gets the sign's own columns, which the wide source does not match.
    EXPECT_EQ(StoreRtdFrame(*m_sign, {"C:\\Wide.SQX", 1}, {kTarget, 1}, true), kNoTargetFrame);
    EXPECT_EQ(Frames(), "21:1 ");
    ASSERT_EQ(platform::WriteWhole(kTarget, "no sequence"), 0u);
    // A file that is there but holds no sequence is refused, not overwritten.
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 1}, {kTarget, 1}, false), kTargetNotOpened);

    platform::QuietShare share;
    // Skipping ends the test, so the part that needs a share comes last.
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    share.Fail();
    EXPECT_EQ(StoreRtdFrame(*m_sign, {kSource, 1}, {"S:\\Far.SQX", 1}, false), kTargetNotOpened) << "it may exist";
}

}  // namespace

}  // namespace signservice
