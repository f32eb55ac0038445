/*
 * Checks that command lines survive being read and written again, and that faulty ones are refused
 * with the right message. The cases go through Parse and back through Line, and those of capture
 * files through Stored as well, so the row table and both directions are tested together. Further
 * tests pin the lists that operators are offered, the change of a command for a preview, and the
 * choice of a frame. The last test follows a wizard from an edited line to a new one.
 */
#include "libs/commands/commands.h"

#include <set>

#include <gmock/gmock.h>

#include "libs/datafile/capture_file.h"
#include "libs/datafile/script_file.h"

namespace {

using namespace commands;
using testing::ElementsAre;

// In the order of the enum, whose values also index "FSC" below. The letters of a case must
// therefore stand in the order F, S, C.
constexpr Dialect kDialects[] = {Dialect::Frame, Dialect::Script, Dialect::Capture};

// One line for each command, as it is written, with who knows it: F command frames, S scripts, C capture files. The
// numbers are those of the arguments after the sign.
TEST(Commands, EveryLineComesBack) {
    // Each line has the exact form that Line writes, with quotes around names, empty texts and
    // texts with blanks, because the result is compared as a whole. A quote inside a text without
    // blanks, as in a"b, stays as it is. The mode N gives 4, since C, S, F and N count up from 1,
    // and the gamma 2.3 gives 23 tenths. One literal is split after \xFC because the d that
    // follows is a hex digit and would become part of the escape.
    const struct {
        const char* line;
        Id id;
        const char* dialects;
        std::vector<int> numbers = {};
    } cases[] = {
        {"PlaySequence Local \"Main Sign\" C:\\Intro.SQX N 3", Id::PlaySequence, "FSC", {0, 4, 3}},
        {"SetDefaultSequence Local Main \"C:\\M\xFCnchen S\xFC"
         "d.SQX\" C 0",
         Id::SetDefaultSequence,
         "SC",
         {0, 1, 0}},
        {"StopSequence Local THIS", Id::StopSequence, "FSC"},
        {"BlankSign \"\" Main", Id::BlankSign, "FSC"},
        {"PlaySchedule Local Main C:\\Week.SDX", Id::PlaySchedule, "FSC", {0}},
        {"EndSchedule Local Main", Id::EndSchedule, "FSC"},
        {"OpenWindow Local Main 2 TRUE 5 9", Id::OpenWindow, "FSC", {2, 1, 5, 9}},
        {"SelectFrame Local Main 12", Id::SelectFrame, "FSC", {12}},
        {"SingleStep Local Main P", Id::SingleStep, "FSC", {1}},
        {"QueueSequence Local Main C:\\Intro.SQX F 7", Id::QueueSequence, "SC", {0, 3, 7}},
        {"NextQueueItem Local Main", Id::NextQueueItem, "FSC"},
        {"ClearQueue Local Main", Id::ClearQueue, "FSC"},
        {"QueueOpenWindow Local Main 16 FALSE", Id::QueueOpenWindow, "SC", {16, 0}},
        {"SetDimming Local Main P -64", Id::SetDimming, "FSC", {2, -64}},
        {"SendCalibrationFile Local Main 8", Id::SendCalibrationFile, "FS", {8}},
        {"SendSignConfig Local Main 3", Id::SendSignConfig, "S", {3}},
        {"SetRealTimeData Local 16 \"Home 3\" 28", Id::SetRealTimeData, "SC", {16, 0, 28}},
        {"SendRTDPortData Local 1 a\"b", Id::SendRTDPortData, "SC", {1, 0}},
        {"Wait 2000", Id::Wait, "SC", {2000}},
        {"Pause", Id::Pause, "S"},
        {"RxSetBrightness Local Main 255", Id::RxSetBrightness, "FSC", {255}},
        {"RxSetContrast Local Main 127", Id::RxSetContrast, "FSC", {127}},
        {"RxSetHue Local Main 255", Id::RxSetHue, "FSC", {255}},
        {"RxSetSaturation Local Main 127", Id::RxSetSaturation, "FSC", {127}},
        {"RxSetFormat Local Main SECAM", Id::RxSetFormat, "FSC", {3}},
        {"RxSetInput Local Main COMP4", Id::RxSetInput, "FSC", {5}},
        {"RxSetSource Local Main OVERLAYED", Id::RxSetSource, "FSC", {3}},
        {"RxSetViewableArea Local Main 1 2 576 768", Id::RxSetViewableArea, "FSC", {1, 2, 576, 768}},
        {"RxSetWindow Local Main 1 2 3 4", Id::RxSetWindow, "FSC", {1, 2, 3, 4}},
        {"RxSetWindowArea Local Main 1 2 3 4", Id::RxSetWindowArea, "FS", {1, 2, 3, 4}},
        {"RxSetKeyLevels Local Main 1 2 3 0", Id::RxSetKeyLevels, "FSC", {1, 2, 3, 0}},
        {"RxSetGammaCorrection Local Main 1", Id::RxSetGammaCorrection, "FSC", {1}},
        {"RxSetNamedPosition Local Main \"Wide\"", Id::RxSetNamedPosition, "FSC", {0}},
        {"RxSetNamedColor Local Main \"\"", Id::RxSetNamedColor, "FSC", {0}},
        {"RxSendConfigFile Local Main C:\\Unit.RXC", Id::RxSendConfigFile, "FS", {0}},
        {"RxSetGammaValue Local Main 2.3", Id::RxSetGammaValue, "FS", {23}},
        {"RxSetBlackLevel Local Main 9", Id::RxSetBlackLevel, "FS", {9}},
        {"RxSetFrameMode Local Main 6", Id::RxSetFrameMode, "FS", {6}},
        {"RxSetDeintMode Local Main 3", Id::RxSetDeintMode, "FS", {3}},
        {"RxSetBlueOnlyMode Local Main 1", Id::RxSetBlueOnlyMode, "FS", {1}},
        {"RxSetFrameDelay Local Main 9999", Id::RxSetFrameDelay, "FS", {9999}},
        {"RxSetLineWidth Local Main 2047", Id::RxSetLineWidth, "FS", {2047}},
        {"RxSetColorCorrection Local Main 1 400", Id::RxSetColorCorrection, "FS", {1, 400}},
        {"IncludeScript \"C:\\Half Time.SCX\"", Id::IncludeScript, "S", {0}},
        {"SelectStats Goals FALSE 5 TRUE 1 0 2 C Default.Lib Goal 0 Home %Select",
         Id::SelectStats,
         "S",
         {0, 0, 5, 1, 1, 0, 2, 0, 0, 0, 0, 0, 0}},
        {"WaitForRTD", Id::WaitForRTD, "S"},
        {"----->RequestStats Goals FALSE 5 TRUE 1 0 2 C Default.Lib Goal 0 %1",
         Id::RequestStats,
         "S",
         {0, 0, 5, 1, 1, 0, 2, 0, 0, 0, 0, 0}},
        {"***CopyPreviewedStats***", Id::CopyPreviewedStats, "S"},
        {"SendRealTimeData 2 10 Local 1 0 1 3 0 2 10 15",
         Id::SendRealTimeData,
         "C",
         {2, 10, 0, 1, 0, 1, 3, 0, 2, 10, 15}},
        {"OutputStandardRtd 2 10 1 28", Id::OutputStandardRtd, "C", {2, 10, 1, 28}},
        {"OutputEnhancedRtd 2 16 1 0 1 C \"Half Time\" Goal", Id::OutputEnhancedRtd, "C", {2, 16, 1, 0, 1, 0, 0, 0}},
    };
    std::set<Id> seen;
    for (const auto& one : cases) {
        seen.insert(one.id);
        std::string knownTo;
        for (const Dialect dialect : kDialects) {
            const Command command = Parse(dialect, one.line);
            // Not a failure yet: the missing letter in knownTo is compared with the case after the
            // loop.
            if (command.id == Id::Unknown) continue;
            knownTo += "FSC"[static_cast<int>(dialect)];
            EXPECT_EQ(command.id, one.id) << one.line;
            EXPECT_EQ(command.fault, "") << one.line;
            std::vector<int> numbers;
            for (const auto& argument : command.arguments) numbers.push_back(argument.number);
            EXPECT_EQ(numbers, one.numbers) << one.line;
            EXPECT_EQ(Line(command), one.line);
            if (dialect != Dialect::Capture) continue;
            const auto stored = Stored(command);
            // Ends the whole test when nothing came back, since the next line dereferences the
            // result.
            ASSERT_TRUE(stored) << one.line;
            EXPECT_EQ(Line(Parse(*stored)), one.line);
        }
        // Commands that are known but not offered count here too. NextQueueItem has the place -1
        // for command frames, and Find passes over -2 only, so its letters include F.
        EXPECT_EQ(knownTo, one.dialects) << one.line;
    }
    // Ids count from 0, so the last one, 50, stands for 51 commands. A command added before it
    // without a case fails here; one added behind it goes unnoticed until this line names the new
    // last id.
    EXPECT_EQ(seen.size(), static_cast<size_t>(Id::OutputEnhancedRtd) + 1);
}

TEST(Commands, ALineAtFaultSaysWhy) {
    using enum Dialect;
    // An empty fault marks a line that must be accepted. Ranges are tried at their edges: 0 and 17
    // for an input from 1 to 16, 255 and 256 for the dimming mode M, while D takes even 500. Names
    // and words match regardless of case. The SelectStats line has ten of its eleven arguments, so
    // the last one, the frame, is reported.
    const struct {
        Dialect dialect;
        const char* line;
        const char* fault;
    } cases[] = {
        {Script, " ", "The line is empty"},
        {Script, "Hello Local Main", "\"Hello\" is no command"},
        {Frame, "Wait 20", "\"Wait\" is no command"},
        {Script, "BlankSign", "The server is missing"},
        {Script, "BlankSign Local", "The sign is missing"},
        {Script, "PlaySequence Local Main C:\\A.SQX C", "The count is missing"},
        {Script, "playsequence Local Main C:\\A.SQX n 1", ""},
        {Script, "PlaySequence Local Main C:\\A.SQX X 1", "\"X\" is no mode"},
        {Script, "RxSetFormat Local Main \"\"", "\"\" is no format"},
        {Script, "RxSetInput Local Main sdi1", ""},
        {Script, "RxSetGammaValue Local Main nan", ""},
        {Script, "RxSetContrast Local Main 128", "The contrast must be from 0 to 127"},
        {Script, "RxSetContrast Local Main -1", "The contrast must be from 0 to 127"},
        {Script, "SetRealTimeData Local 0 text", "The input must be from 1 to 16"},
        {Script, "SetRealTimeData Local 17 text", "The input must be from 1 to 16"},
        {Script, "SendCalibrationFile Local Main 9", "The face must be from 1 to 8"},
        {Script, "SetDimming Local Main D 500", ""},
        {Script, "SetDimming Local Main P 65", "The value is out of the range of its dimming mode"},
        {Script, "SetDimming Local Main M 256", "The value is out of the range of its dimming mode"},
        {Script, "SetDimming Local Main M 255", ""},
        {Script, "SelectStats Goals FALSE 5 TRUE 1 0 2 C Default.Lib Goal", "The frame is missing"},
        // Frames need what scripts and capture files may leave out, but for the place of a window.
        {Script, "SetDimming Local Main S", ""},
        {Frame, "SetDimming Local Main S", "The value is missing"},
        {Capture, "RxSetKeyLevels Local Main 1", ""},
        {Frame, "RxSetKeyLevels Local Main 1", "The green level is missing"},
        {Script, "SingleStep Local Main", ""},
        {Frame, "SingleStep Local Main", "The direction is missing"},
        {Frame, "OpenWindow Local Main 16 FALSE", ""},
    };
    for (const auto& one : cases) {
        const Command command = Parse(one.dialect, one.line);
        EXPECT_EQ(command.fault, one.fault) << one.line;
        // Ties the two answers together: a command at fault gives no line, and a valid one must
        // give one.
        EXPECT_EQ(Line(command).has_value(), command.IsValid()) << one.line;
    }
}

TEST(Commands, WhatALineCannotHoldIsRefused) {
    Command command = Parse(Dialect::Capture, "PlaySchedule Local Main C:\\Week.SDX");
    for (const char* file : {"C:\\\"A B\".SDX", "C:\\A\nB.SDX", "\"A"}) {
        // The text is changed after parsing, so the fault stays empty and the refusal can come
        // only from the text itself. The first file has a blank and a quote, the second a line
        // end, and the third begins with a quote.
        command.arguments[0].text = file;
        EXPECT_FALSE(Line(command)) << file;
        EXPECT_FALSE(Stored(command)) << file;
    }
    // Valid in a script, but capture files do not know Pause and have no place to store for it.
    EXPECT_FALSE(Stored(Parse(Dialect::Script, "Pause")));
}

TEST(Commands, AreOfferedInTheirOrder) {
    const auto& frames = Offered(Dialect::Frame);
    const auto& scripts = Offered(Dialect::Script);
    const auto& captures = Offered(Dialect::Capture);
    // These must hold before the lists are indexed below, where scripts[45] is the last element of
    // 46.
    ASSERT_EQ(frames.size(), 31u);
    ASSERT_EQ(scripts.size(), 46u);
    ASSERT_EQ(captures.size(), 33u);
    // Spot checks where the order of a list departs from that of the enum, or where it ends.
    // Capture files store these places, so a moved entry would change what existing files mean.
    EXPECT_EQ(frames[7], Id::SetDimming);
    EXPECT_EQ(frames[30], Id::RxSendConfigFile);
    EXPECT_EQ(scripts[45], Id::WaitForRTD);
    EXPECT_EQ(captures[0], Id::SendRealTimeData);
    EXPECT_EQ(captures[22], Id::RxSetSaturation);
    EXPECT_EQ(captures[32], Id::RxSetNamedPosition);
    for (const auto* offer : {&frames, &scripts, &captures})
        EXPECT_EQ(std::set(offer->begin(), offer->end()).size(), offer->size());
}

TEST(Commands, APreviewHasItsOwnSign) {
    // Only the first command has actsOnPreview set in its row. The other two must come back
    // unchanged, and SetRealTimeData names no sign at all.
    const std::pair<const char*, const char*> cases[] = {
        {"BlankSign Local SignA", "BlankSign Local \"_PREVIEW_SignA\""},
        {"SendSignConfig Local SignA 1", "SendSignConfig Local SignA 1"},
        {"SetRealTimeData Local 1 text", "SetRealTimeData Local 1 text"},
    };
    for (const auto& [line, previewed] : cases)
        EXPECT_EQ(Line(ForPreview(Parse(Dialect::Script, line))), previewed) << line;
}

TEST(Commands, FramesAreSelectedFromTheOneOnShow) {
    const struct {
        const char* frame;
        int current, selected;
    } cases[] = {{"P", 5, 4}, {"p", 0, 0}, {"N", 5, 6}, {"9", 5, 9}};
    // P and N step from the current frame, in either case of the letter, and P stays at 0 instead
    // of going below it. A number is taken as it is, whatever is on show.
    for (const auto& one : cases)
        EXPECT_EQ(SelectedFrame(Parse(Dialect::Script, std::string("SelectFrame Local A ") + one.frame), one.current),
                  one.selected);
}

// --- How programs use it

// A wizard starts from the line that is edited, and ends with the texts of its pages.
TEST(Commands, AWizardEditsALine) {
    const Command edited = Parse(Dialect::Frame, "setdimming Local THIS m 80");
    const auto& offer = Offered(Dialect::Frame);
    const auto chosen = std::ranges::find(offer, edited.id);
    // RowOf must not be given Unknown, and the end of the list must not be dereferenced. A line
    // without a known name would stop here.
    ASSERT_NE(chosen, offer.end());
    const Row& row = RowOf(*chosen);
    EXPECT_EQ(row.name, "SetDimming");
    EXPECT_THAT(row.arguments[0].words, ElementsAre("D", "B", "P", "R", "S", "M"));
    EXPECT_EQ(edited.Number(1), 80);  // where the page begins

    // Texts from pages are already separate, so the sign with a blank carries no quotes. Line adds
    // them.
    const std::vector<std::string> pages = {row.name, edited.server, "Main Sign", "P", "-20"};
    const Command command = Parse(Dialect::Frame, pages);
    ASSERT_TRUE(command.IsValid()) << command.fault;
    EXPECT_EQ(Line(command), "SetDimming Local \"Main Sign\" P -20");
}

}  // namespace
