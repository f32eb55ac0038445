/*
 * Checks how an input keeps its texts within bounds, tells signs of changes and separates what is
 * previewed from what signs show. The tests use input 3, set to 32 characters at first, and start
 * it themselves; StartWithPreview adds a sign with its preview sign. They write as equipment, a
 * program or the previewer, switch the preview and compare the texts by Shown and Captured, which
 * give "-" for a refused range. The last two go by the clock, as a preview waits for answers to
 * earlier requests and takes its own for a limited time.
 */
#include "services/sign/data/rtd_input.h"

#include "services/sign/data/rtd_preview.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

class RtdInput : public testing::Test {
protected:
    RtdInput() { CLxRegistry::SetInputParams(3, {.size = 32}); }

    struct Pair {
        CSign &sign, &preview;
    };
    // Links both signs to each other, since a sequence tried on the preview sign is to pass to its
    // partner when the preview is shown on all signs.
    Pair StartWithPreview(const std::string& name) {
        m_computer.SetSign(name);
        SaveSequence("C:\\Intro.SQX", m_computer.ConfigOf(name), 1);
        const Pair pair{m_computer.StartSign(name), m_computer.StartSign("_PREVIEW_" + name)};
        pair.sign.SetPartner(&pair.preview);
        pair.preview.SetPartner(&pair.sign);
        return pair;
    }

    SignComputer m_computer;
    ServiceContext& m_service = m_computer.Service();
    CRtdInput& m_input = m_service.inputs[2];
};

TEST_F(RtdInput, HasTheSizeOfItsSettings) {
    // 10 is raised to 32 and 100000 lowered to 65536, while 500 is taken as it is.
    const struct { uint32_t set, size; } cases[] = {{10, 32}, {100'000, 65536}, {500, 500}};
    for (const auto& one : cases) {
        SuiteKey("RTD\\Input3").SetNumber("Size", one.set);
        ASSERT_TRUE(StartInput(m_service, 3));
        EXPECT_EQ(Shown(m_input, 0, one.size), std::string(one.size - 1, ' ') + '\0');
        EXPECT_EQ(Captured(m_input, 0, one.size + 1), "-");
    }
    // Without this setting the start fails, after it has stopped the running input. The texts are
    // then empty, so even a length of 0 is refused.
    SuiteKey("RTD\\Input3").DeleteValue("Default_Input_Tpl");
    EXPECT_FALSE(StartInput(m_service, 3));
    EXPECT_FALSE(m_input.SetDisplayData(0, "A"));
    EXPECT_EQ(Shown(m_input, 0, 0), "-");
    EXPECT_FALSE(m_input.SendToPort("A"));
}

TEST_F(RtdInput, RefusesOrCutsWhatGoesBeyondItsEnd) {
    ASSERT_TRUE(StartInput(m_service, 3));
    EXPECT_FALSE(m_input.SetCaptureData(30, "ABCDEF"));
    EXPECT_TRUE(m_input.SetDisplayData(30, "ABCDEF"));
    EXPECT_EQ(Shown(m_input, 29, 3), " AB");
    EXPECT_FALSE(m_input.SetDisplayData(32, "A"));
    // All three pass the end. In 32 bits, 30 and the last one add up to 0 and would seem to fit if
    // the sum were tested.
    for (uint32_t length : {3u, UINT32_MAX, UINT32_MAX - 29}) {
        EXPECT_EQ(Shown(m_input, 30, length), "-");
        EXPECT_EQ(Captured(m_input, 30, length), "-");
        EXPECT_FALSE(m_input.BlankDisplayData(30, length));
        EXPECT_FALSE(m_input.BlankCaptureData(30, length));
    }
    EXPECT_TRUE(m_input.BlankDisplayData(31, 1));
    EXPECT_EQ(Shown(m_input, 30, 2), "A ");
}

TEST_F(RtdInput, TellsEachSignOfChangesOnce) {
    m_computer.SetSign("Main");
    m_computer.SetSign("Side");
    CSign& main = m_computer.StartSign("Main");
    CSign& side = m_computer.StartSign("Side");
    ASSERT_TRUE(StartInput(m_service, 3));
    EXPECT_FALSE(m_input.TestAndClearChange(main.Number()));

    EXPECT_TRUE(m_input.SetDisplayData(0, "12:30"));
    // The same text again succeeds but changes nothing, and the capture text is written without a
    // signal, so the count stays at 1.
    EXPECT_TRUE(m_input.SetDisplayData(0, "12:30"));
    EXPECT_TRUE(m_input.SetCaptureData(0, "12:31", false));
    EXPECT_EQ(m_input.GetChangeCount(), 1u);
    EXPECT_TRUE(m_input.TestAndClearChange(main.Number()));
    EXPECT_FALSE(m_input.TestAndClearChange(main.Number()));
    EXPECT_TRUE(m_input.TestAndClearChange(side.Number()));
}

TEST_F(RtdInput, WritesFieldsOfOneWidth) {
    // In the first case A stands at 0, BB is aligned right in places 4 to 7, and C is dropped for
    // want of a separator. In the second last, a width of 4294967295 added to 1 would wrap to 0 in
    // 32 bits and the field of BB would blank out A; instead it finds no room.
    const struct {
        const char* fields;
        int32_t target;
        uint32_t offset, width;
        int32_t result;
        std::string shown, captured;  // from the offset on
    } cases[] = {
        {"A\tBB\vC", 0, 0, 4, 0, "A     BB", "        "},
        {"A\tBB\vC", 2, 0, 4, 0, "A     BB", "A     BB"},
        {"A\tBB\vC", 3, 0, 4, 12, "        ", "        "},
        {"\tlonger\t", 1, 0, 4, 0, "        ", "    long"},
        {"no end", 0, 0, 4, -1, "        ", "        "},
        {"A\tBB\v", 2, 26, 4, 13, "A     ", "A     "},  // the second reaches beyond the end
        {"A\tBB\v", 0, 1, UINT32_MAX, 13, "A       ", "        "},
        {"BB\v", 0, 1, UINT32_MAX, 0, "        ", "        "},
    };
    for (const auto& one : cases) {
        ASSERT_TRUE(StartInput(m_service, 3));
        m_input.BlankDisplayData(0, 32);
        m_input.BlankCaptureData(0, 32);
        EXPECT_EQ(m_input.SetFieldData(one.offset, one.fields, one.target, true, '\t', '\v', one.width), one.result);
        EXPECT_EQ(Shown(m_input, one.offset, one.shown.size()), one.shown) << one.fields;
        EXPECT_EQ(Captured(m_input, one.offset, one.captured.size()), one.captured) << one.fields;
    }
}

TEST_F(RtdInput, PreparesItsNextTextOnPreviewSigns) {
    ASSERT_TRUE(StartInput(m_service, 3));
    EXPECT_FALSE(SetPreviewMode(m_service, m_input, true));  // without signs
    const auto& [main, preview] = StartWithPreview("Main");

    m_input.SetDisplayData(0, "old");
    EXPECT_FALSE(CopyCaptureToDisplay(m_service, m_input, true));
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    m_input.SetDisplayData(0, "new");
    ASSERT_TRUE(preview.PlaySequence("C:\\Intro.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    // A preview sign reads with followPreview and gets the capture text, while the display text
    // and the main sign stay as they were.
    std::string followed;
    EXPECT_TRUE(m_input.GetDisplayData(0, 3, followed, true));
    EXPECT_EQ(followed, "new");
    EXPECT_EQ(Shown(m_input, 0, 3), "old");
    EXPECT_EQ(main.State()->request.code, kNoRequest);

    // The last argument ends the preview as well: the main sign takes over the sequence and the
    // preview sign goes blank.
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, true));
    EXPECT_EQ(Shown(m_input, 0, 3), "new");
    EXPECT_FALSE(m_input.GetPreviewMode());
    EXPECT_EQ(main.State()->request.file, "C:\\Intro.SQX");
    EXPECT_EQ(preview.State()->request.code, uint32_t{LX_PLAY_BLANK});

    SaveSchedule("C:\\Week.SDX", Rows({"SQX A.SQX 8:00 17:00"}));
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    ASSERT_TRUE(preview.RunSchedule("C:\\Week.SDX"));
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(preview.State()->schedule.running.path, "") << "the next preview would show what it brings";
}

// Each operator has an input and a sign.
TEST_F(RtdInput, IsPreviewedBesideAnotherOne) {
    CLxRegistry::SetInputParams(4, {.size = 32});
    struct Desk {
        const char* program;
        int input;
        Pair signs;
    } desks[] = {{"Anna", 3, StartWithPreview("Anna")}, {"Bert", 4, StartWithPreview("Bert")}};
    for (const Desk& desk : desks) {
        CRtdInput& input = m_service.inputs[desk.input - 1];
        ASSERT_TRUE(StartInput(m_service, desk.input));
        input.SetPreviewer(desk.program, [] { return false; });
        ASSERT_TRUE(SetPreviewMode(m_service, input, true));
        ASSERT_TRUE(desk.signs.preview.PlaySequence("C:\\Intro.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
        // Marks the sequence as tried by this program, as AskSigns does for messages.
        desk.signs.preview.orders->playing.program = desk.program;
    }
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, false));
    EXPECT_EQ(desks[0].signs.sign.State()->request.file, "C:\\Intro.SQX");
    EXPECT_EQ(desks[1].signs.sign.State()->request.code, kNoRequest);
    EXPECT_EQ(desks[1].signs.preview.State()->request.file, "C:\\Intro.SQX");
    // The second preview is given up, and showing the first one afterwards must not bring its
    // sequence to a sign.
    ASSERT_TRUE(SetPreviewMode(m_service, m_service.inputs[3], false));
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, true));
    EXPECT_EQ(desks[1].signs.sign.State()->request.code, kNoRequest) << "what was only tried";
}

// A script may write to the input of its page and to others.
TEST_F(RtdInput, IsPreviewedTogetherWithAnotherOne) {
    CLxRegistry::SetInputParams(4, {.size = 32});
    const auto& [main, preview] = StartWithPreview("Main");
    CRtdInput& other = m_service.inputs[3];
    for (int index : {3, 4}) {
        ASSERT_TRUE(StartInput(m_service, index));
        m_service.inputs[index - 1].SetPreviewer("Anna", [] { return false; });
    }
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    ASSERT_TRUE(preview.PlaySequence("C:\\Intro.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    preview.orders->playing.program = "Anna";
    // Switching the second input on and off must not disturb the preview sign while the first one
    // still previews on it.
    for (bool on : {true, false}) {
        ASSERT_TRUE(SetPreviewMode(m_service, other, on));
        EXPECT_EQ(preview.State()->request.file, "C:\\Intro.SQX");
    }
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, false));
    EXPECT_EQ(main.State()->request.file, "C:\\Intro.SQX");
    main.BlankSign(Store::No);
    // The first input still previews but has shown its text already, so this preview starts from
    // the main sign, which is blank now.
    ASSERT_TRUE(SetPreviewMode(m_service, other, true));
    EXPECT_EQ(preview.State()->request.code, uint32_t{LX_PLAY_BLANK}) << "it begins as the sign is";
}

TEST_F(RtdInput, KeepsWhatEquipmentSendsDuringAPreview) {
    m_computer.SetSign("Main");
    m_computer.StartSign("Main");
    ASSERT_TRUE(StartInput(m_service, 3));
    m_input.SetDisplayData(0, "Home 0");
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    // Goes to the capture text and to the one kept for later, which is Home 1 from here on.
    m_input.SetDisplayData(5, "1");
    m_input.SetDisplayData(0, "Try", true, RtdWriter::Previewer);
    m_input.SendToPort("statistics", RtdWriter::Previewer);
    // Put into the capture text alone, which goes from Home 1 to Trye 1 and then to Trye 7.
    m_input.SetDisplayData(5, "7");  // the answer
    EXPECT_EQ(Captured(m_input, 0, 6), "Trye 7");
    EXPECT_EQ(Shown(m_input, 0, 6), "Home 0");
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(Shown(m_input, 0, 6), "Home 1");

    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    m_input.SendToPort("statistics", RtdWriter::Previewer);
    m_input.SetDisplayData(0, "Away");
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, false));
    // A zero at 4 and the digit 2 at 5. The copy has ended the wait, so this is kept for after the
    // preview while Away 1 still stands.
    m_input.SetDisplayData(4, {"\0002", 2});  // nobody waits for an answer any more
    EXPECT_EQ(Shown(m_input, 0, 6), "Away 1");
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(Shown(m_input, 5, 1), "2");
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    ASSERT_TRUE(CopyCaptureToDisplay(m_service, m_input, true));
    EXPECT_EQ(Shown(m_input, 5, 1), "2") << "behind a zero";

    const auto request = [](int offset) {
        return Framed("801" + std::string(77, ' ') + platform::Format("%05d", offset));
    };
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    // Opens no wait, so the 3 at 10 that follows is kept for signs.
    m_input.SendToPort(Framed("802" + std::string(40, ' ')), RtdWriter::Previewer);  // lists come another way
    m_input.SetDisplayData(10, "3");
    // The lower place, 10, counts: the 3 at 5 ends before it and is kept for signs, while the text
    // at 8 reaches 11 and is taken as the answer. Signs then find a 3 at 5 and at 10.
    for (int offset : {10, 20}) m_input.SendToPort(request(offset), RtdWriter::Previewer);
    m_input.SetDisplayData(5, "3");
    m_input.SetDisplayData(8, "  7");  // the first answer, behind its colour
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(Shown(m_input, 5, 6), "3    3");

    ASSERT_TRUE(SetPreviewMode(m_service, m_input, true));
    CLxRegistry::SetInputParams(3, {.size = 100});
    ASSERT_TRUE(StartInput(m_service, 3));  // it goes on previewing
    // Place 90 exists only since the restart, so both the capture text and the one kept for later
    // must have grown with it.
    m_input.SetDisplayData(90, "Away");
    ASSERT_TRUE(SetPreviewMode(m_service, m_input, false));
    EXPECT_EQ(Shown(m_input, 90, 4), "Away");
}

TEST(RtdPreview, BeginsOnceSignsHaveTheirAnswer) {
    SignComputer computer({.isDriven = true});
    CLxRegistry::SetInputParams(3, {.size = 32});
    computer.SetSign("Main");
    computer.StartSign("Main");
    ServiceContext& service = computer.Service();
    CRtdInput& input = service.inputs[2];
    ASSERT_TRUE(StartInput(service, 3));
    input.SendToPort("statistics", RtdWriter::Program);
    // The first part comes after 1500 milliseconds and moves the end of the wait to 1800, so the
    // second, at 1600, still reaches signs before the preview begins.
    platform::Thread source("source", [&] {
        for (int offset : {0, 6}) {
            platform::Sleep(offset ? 100 : 1500);
            input.SetDisplayData(static_cast<uint32_t>(offset), offset ? "7" : "Smith");
        }
    });
    ASSERT_TRUE(SetPreviewMode(service, input, true));
    source.Join();
    EXPECT_EQ(Shown(input, 0, 7), "Smith 7");

    ASSERT_TRUE(SetPreviewMode(service, input, false));
    input.SendToPort("statistics", RtdWriter::Program);
    const int64_t start = platform::Ticks();
    // No answer comes this time, so the wait runs its full 2 seconds and the preview begins
    // nevertheless.
    ASSERT_TRUE(SetPreviewMode(service, input, true));
    EXPECT_LT(platform::Ticks() - start, 3 * platform::kTicksPerSecond) << "the source may be off";
}

TEST(RtdPreview, TakesScoresForAnAnswerForSecondsOnly) {
    SignComputer computer({.isDriven = true});
    CLxRegistry::SetInputParams(3, {.size = 32});
    computer.SetSign("Main");
    computer.StartSign("Main");
    ServiceContext& service = computer.Service();
    CRtdInput& input = service.inputs[2];
    ASSERT_TRUE(StartInput(service, 3));
    ASSERT_TRUE(SetPreviewMode(service, input, true));
    input.SendToPort("statistics", RtdWriter::Previewer);
    // The answer begins after 10 of its 30 seconds, which moves the end to 15. What comes at 16 is
    // news for signs again and outlasts the preview, while Smith 7 goes with the capture text.
    platform::Sleep(10'000);
    input.SetDisplayData(0, "Smith 7");
    platform::Sleep(6'000);
    input.SetDisplayData(20, "Home 2");
    ASSERT_TRUE(SetPreviewMode(service, input, false));
    EXPECT_EQ(Shown(input, 0, 26), std::string(20, ' ') + "Home 2");
}

}  // namespace

}  // namespace signservice
