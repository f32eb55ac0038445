/*
 * Plays a person who goes through the wizard and compares the line, or the message that stops it,
 * with what is expected. Walk drives a CommandDraft in the order that the draft needs, from setup
 * over Enter and Check to Leave, and feeds it entries one by one. NewDraft and Edited start such
 * walks from nothing or from a line. The Wizard fixture supplies the sign, registry entries and
 * files that the commands name. The last test does without all this and tries the arrows of number
 * fields directly.
 */
#include "libs/cmdpages/command_draft.h"

#include <cstring>
#include <set>

#include <gmock/gmock.h>

#include "libs/cmdpages/choice_pages.h"
#include "libs/cmdpages/data_pages.h"
#include "libs/cmdpages/sign_pages.h"
#include "libs/cmdpages/video_pages.h"
#include "libs/datafile/registry.h"
#include "services/sign/sign_testing.h"

namespace {

using commands::Dialect;
using testing::ElementsAre;
using Entries = std::vector<std::string>;

// The folder name carries the size and colour that Walk reports for the sign, 16 by 80 and Mono1;
// the path pages are tried with files from here. It is a macro so that it joins with the file name
// into one literal.
#define LIBRARY "C:\\Orvid\\16x80.Mono1.L.Sign\\Default.Lib\\"

// What a person enters, and reads on the options.
void Enter(Field& field, const std::string& entry) {
    if (field.HasOptions()) {
        // Takes the option by value, so the mark of the shortcut key is removed from a copy:
        // "&Manual" is found as "Manual", and the page keeps its text.
        const auto found = std::ranges::find_if(field.options, [&](Field::Option option) {
            std::erase(option.shown, '&');
            return option.shown == entry;
        });
        ASSERT_NE(found, field.options.end()) << entry;
        field.number = static_cast<int>(found - field.options.begin());
    } else if (field.kind == Field::Check) {
        field.isOn = entry == "on";
    } else if (field.IsText()) {
        field.text = entry;
    } else {
        // Throws when the entry is not a number, which ends the test; entries have to match the
        // kinds of the fields that are open.
        field.number = std::stoi(entry);
    }
}

// A person goes through all pages, fills in the fields in their order while there is something to enter, and reads the
// line on the last one; or else why it does not go on.
std::string Walk(CommandDraft& draft, const Entries& entries = {}) {
    size_t entered = 0;
    for (int number = 0;; ++number) {
        CLxCmnPPCmdWizard& page = draft.PageAt(number);
        // Stands in for the caller, who has to find out about the sign before the page is entered.
        // All signs are 16 by 80 here.
        if (draft.NeedsSetup(number))
            draft.SetSetup(SignSetup{.rows = 16, .columns = 80, .color = LX_MONO1, .pixelTech = LX_LED});
        draft.Enter(number);
        // The draft begins with page 0 alone. Without the first condition the walk would end
        // there, before a command is chosen.
        if (number && number == draft.PageCount() - 1) {
            // Entries left over mean that a page did not ask for something. The message is put
            // together only on failure, when entered is still a valid index.
            EXPECT_EQ(entered, entries.size()) << "nothing asked for " << entries[entered];
            return page.Fields()[0].text;
        }
        for (size_t i = 0; i < page.Fields().size() && entered < entries.size(); ++i) {
            Field& field = page.Fields()[i];
            // Entries stand only for fields that a person could fill in. After "Remote Photocell",
            // for example, neither level is enabled and neither uses up an entry.
            if (!field.isShown || !field.isEnabled || field.kind == Field::Opener) continue;
            Enter(field, entries[entered++]);
            // Called after each entry because it may open a field further on: "Manual" has to
            // enable the level before "50" can go into it.
            page.Changed();
        }
        // Ends the walk with the message, also when entries are left. A fault on the page before
        // the last can concern the whole command.
        if (const auto fault = draft.Check(number); !fault.text.empty()) return fault.text;
        draft.Leave(number);
    }
}

CommandDraft NewDraft(Dialect dialect = Dialect::Script) {
    CommandDraft draft(dialect, "Select Scripting Command", "Must select scripting command.");
    // Has to be set before page 0 is left, since MakePages passes it on to the new pages. The
    // fixture has a folder of this name.
    draft.m_strInterface = "Hockey";
    return draft;
}

std::string Edited(Dialect dialect, const std::string& line, const Entries& entries = {}) {
    CommandDraft draft = NewDraft(dialect);
    // With no entries the walk just steps through the pages, so the result shows what they made of
    // the line by themselves.
    draft.Edit(Parse(dialect, line));
    return Walk(draft, entries);
}

// A computer with the sign of which the commands speak, and with what they name.
class Wizard : public testing::Test {
protected:
    Wizard() {
        // The space in the name forces quotes in the line, and the byte above 127 shows whether
        // such letters come through unchanged.
        m_computer.SetSign("Tor M\xFCnster");
        CLxRegistry::SetRegistryServers("C:\\Orvid\n");
        // "Breit" and "Warm" are the names that the cases for RxSetNamedPosition and
        // RxSetNamedColor choose.
        CLxRegistry::SetRxViewableArea("Breit", {1, 2, 3, 4});
        CLxRegistry::SetRxWindow("Breit", {.top = 5, .bottom = 7, .left = 6, .right = 8});
        CLxRegistry::SetRxColorSettings("Warm", {1, 2, 3, 4});
        platform::WriteWhole("C:\\Unit 1.RXC", "VB 1\r\n");
        signservice::SuiteKey("File Locations").SetText("DataPath", "C:\\Data");
        // From the outside in, so that each folder finds its parent.
        for (const char* folder : {"C:\\Data", "C:\\Data\\Stats Interface", "C:\\Data\\Stats Interface\\Hockey"})
            platform::MakeFolder(folder);
        // Gives SelectStats something to choose from. In its case "Bears" answers the field in
        // brackets of Format1 and "12" its Goals, followed by a text for each of a to e. Bears.lci
        // has a row with that 12.
        platform::WriteWhole("C:\\Data\\Stats Interface\\Hockey\\Interface.ini",
                             "[Configuration]\nComboBoxField=Team\n"
                             "[Formats]\nCount=2\nFormat1=Score (Team) Goals a b c d e\nFormat2=Clock\n"
                             "[FieldParams]\nCount=1\nField1=Team,9,Home team:\n");
        platform::WriteWhole("C:\\Data\\Stats Interface\\Hockey\\Bears.lci", "Goals \tName\n 3\tBo\n12\tCy\n");
    }

    signservice::SignComputer m_computer;
};

// The sign service does what the lines say that it knows.
TEST_F(Wizard, WritesEveryCommandAndReadsItBack) {
    // Has to run before the cases, because their lines are carried out by this sign as well as
    // compared.
    signservice::CSign& sign = m_computer.StartSign("Tor M\xFCnster");
    const std::string address = "Local \"Tor M\xFCnster\"", file = "\"" LIBRARY "F\xFCr M\xFCnster.SQX\"";
    struct Case {
        const char* name;
        // Without the command and the sign, which the loop puts in front.
        Entries entries;
        std::string line;  // after the name, and the sign where the pages ask for it
        // A letter for each dialect that offers the command: F for Frame, S for Script, C for
        // Capture.
        const char* dialects = "S";
    };
    const std::string path = LIBRARY "F\xFCr M\xFCnster.SQX";
    // The window column 17 is one of 1, 9, 17 and so on, where a window may begin. The text 5"
    // passes without quotes since it has no space. Some literals are split after a hex escape,
    // because a following letter such as e would be read as another hex digit.
    const Case cases[] = {
        {"PlaySequence", {path, "Number of Times", "3"}, file + " N 3", "FSC"},
        {"SetDefaultSequence", {path, "Continuous"}, file + " C 0", "SC"},
        {"QueueSequence", {path, "Selected Frame", "7"}, file + " F 7", "SC"},
        {"StopSequence", {}, "", "FSC"},
        {"BlankSign", {}, "", "FSC"},
        {"PlaySchedule", {LIBRARY "Week.SDX"}, LIBRARY "Week.SDX", "FSC"},
        {"EndSchedule", {}, "", "FSC"},
        {"OpenWindow", {"Window 16", "Open", "on", "-3", "17"}, "16 TRUE -3 17", "FSC"},
        {"QueueOpenWindow", {"Window 2", "Close", "off"}, "2 FALSE", "SC"},
        {"SelectFrame", {"Select Frame Number", "12"}, "12", "FSC"},
        {"SelectFrame", {"Previous Frame"}, "P", "FSC"},
        {"SingleStep", {"Previous Frame"}, "P", "FSC"},
        {"NextQueueItem", {}, "", "SC"},
        {"ClearQueue", {}, "", "SC"},
        {"SetDimming", {"Manual", "50"}, "M 50", "FSC"},
        {"SetDimming", {"Photocell", "-20"}, "P -20", "FSC"},
        {"SetDimming", {"Remote Photocell"}, "R 0", "FSC"},
        {"SendCalibrationFile", {"Face H"}, "8"},
        {"SendSignConfig", {"Both"}, "3"},
        {"RxSetBrightness", {"255"}, "255", "FSC"},
        {"RxSetContrast", {"127"}, "127", "FSC"},
        {"RxSetHue", {"9"}, "9", "FSC"},
        {"RxSetSaturation", {"9"}, "9", "FSC"},
        {"RxSetFormat", {"SECAM"}, "SECAM", "FSC"},
        {"RxSetInput", {"COMP4"}, "COMP4", "FSC"},
        {"RxSetSource", {"OVERLAYED"}, "OVERLAYED", "FSC"},
        {"RxSetViewableArea", {"2"}, "2 1 576 768", "FSC"},
        {"RxSetWindow", {"1", "2", "3", "4"}, "1 2 3 4", "FSC"},
        {"RxSetWindowArea", {"1", "2", "3", "4"}, "1 2 3 4", "FS"},
        {"RxSetKeyLevels", {"255"}, "255 0 0 0", "FSC"},
        {"RxSetGammaCorrection", {"on"}, "1", "FSC"},
        {"RxSetNamedPosition", {"Breit"}, "\"Breit\"", "FSC"},
        {"RxSetNamedColor", {"Warm"}, "\"Warm\"", "FSC"},
        {"RxSendConfigFile", {"C:\\Unit 1.RXC"}, "\"C:\\Unit 1.RXC\"", "FS"},
        {"RxSetGammaValue", {"2.3"}, "2.3", "FS"},
        {"RxSetBlackLevel", {"9"}, "9", "FS"},
        {"RxSetFrameMode", {"60 FPS COMPAT"}, "6", "FS"},
        {"RxSetDeintMode", {"3 Field Tempora"}, "3", "FS"},
        {"RxSetBlueOnlyMode", {"off"}, "0", "FS"},
        {"RxSetFrameDelay", {"9999"}, "9999", "FS"},
        {"RxSetLineWidth", {"2047"}, "2047", "FS"},
        {"RxSetColorCorrection", {"12", "34"}, "12 34"},

        {"SetRealTimeData",
         {"Local", "Input 16",
          "Gr\xFC\xDF"
          "e aus M\xFCnster",
          "28"},
         "Local 16 \"Gr\xFC\xDF"
         "e aus M\xFCnster\" 28",
         "SC"},
        {"SetRealTimeData", {"Local", "Input 1", "", ""}, "Local 1 \"\" \"\"", "SC"},
        {"SendRTDPortData", {"Local", "Input 2", "5\""}, "Local 2 5\"", "SC"},
        {"Wait", {"2000"}, "2000", "SC"},
        {"Pause", {}, ""},
        {"IncludeScript", {"C:\\Half Time.SCX"}, "\"C:\\Half Time.SCX\""},
        {"SelectStats",
         {"Score", "off", "5", "on", "1", "2 - Selected Frame", "2", "C", "My Lib", "Goal", "0", "Bears", "12", "",
          "New York", "c", "%Select", "e"},
         "Score FALSE 5 TRUE 1 2 2 C \"My Lib\" Goal 0 Bears 12 \"\" \"New York\" c %Select e"},
        {"WaitForRTD", {}, ""},

        {"SendRealTimeData", {"2", "10", "Local", "Input 3", "5"}, "2 10 Local 3 5", "C"},
        {"OutputStandardRtd", {"2", "10", "Output 16", "999"}, "2 10 16 999", "C"},
        {"OutputEnhancedRtd",
         {"002 - Start Sequence", "Output 3", "2", "1 - Single Step", "1", "C", "My Lib", "Goal"},
         "2 3 2 1 1 C \"My Lib\" Goal",
         "C"},
        {"OutputEnhancedRtd",
         {"004 - Send RTD Data", "Output 3", "2", "10", "2 - Both Buffers", "1 - Update", "7"},
         "4 3 2 10 2 1 7",
         "C"},
        {"OutputEnhancedRtd",
         {"008 - Blank RTD",
          "Output 3",
          "0 - Display Buffer",
          "1 - Update",
          "1",
          "2",
          "3",
          "4",
          "5",
          "6",
          "7",
          "8",
          "9",
          "10",
          "11",
          "12",
          "13",
          "14",
          "15",
          "16"},
         "8 3 0 1 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16",
         "C"},
        {"OutputEnhancedRtd",
         {"011 - Capture Long Seq RTD", "Output 1", "1", "C", "Old Lib", "Old", "1", "1 - Delete", "D", "New Lib",
          "New", "2"},
         "11 1 1 C \"Old Lib\" Old 1 1 D \"New Lib\" New 2",
         "C"},
    };

    // Sets, so that a command with several cases, such as SelectFrame, counts once for each
    // dialect here, and once in all in the next one.
    std::set<std::pair<Dialect, commands::Id>> built;
    std::set<commands::Id> done;
    for (const Case& one : cases) {
        for (Dialect dialect : {Dialect::Frame, Dialect::Script, Dialect::Capture}) {
            // Picks the letter by the value of the enumerator, so "FSC" has to follow the order of
            // Dialect.
            if (!std::strchr(one.dialects, "FSC"[static_cast<int>(dialect)])) continue;
            SCOPED_TRACE(one.name);
            const commands::Id id = Find(dialect, one.name);
            Entries entries = {one.name};
            std::string line = one.name;
            // Here the sign is entered on a page and appears in the line with quotes. Otherwise
            // the person is not asked, and a command that needs a sign gets "Local THIS".
            if (AsksForSign(dialect, id)) {
                entries.insert(entries.end(), {"Local", "Tor M\xFCnster"});
                line += ' ' + address;
            } else if (commands::RowOf(id).address > commands::Address::Server) {
                line += " Local THIS";
            }
            entries.insert(entries.end(), one.entries.begin(), one.entries.end());
            if (!one.line.empty()) line += ' ' + one.line;

            CommandDraft draft = NewDraft(dialect);
            EXPECT_EQ(Walk(draft, entries), line);
            // The way back: the line is split up over the pages and has to come out the same with
            // nothing entered.
            EXPECT_EQ(Edited(dialect, line), line);
            built.insert({dialect, id});
            // Find decides what the sign is asked to run: names that the Frame dialect does not
            // know are left out, such as those that only steer a script.
            if (Find(Dialect::Frame, one.name) == commands::Id::Unknown) continue;
            EXPECT_TRUE(sign.RunCommand(line)) << line;
            done.insert(id);
        }
    }
    size_t offered = 0;
    for (Dialect dialect : {Dialect::Frame, Dialect::Script, Dialect::Capture})
        offered += commands::Offered(dialect).size();
    // Fails when a dialect offers a command for which there is no case, so a new command needs a
    // row in the table above.
    EXPECT_EQ(built.size(), offered);
    EXPECT_EQ(done.size(), 35u);
}

TEST_F(Wizard, SaysWhyItDoesNotGoOn) {
    const Entries sign = {"Local", "Tor M\xFCnster"};
    // Each case enters just enough to reach its fault. Several lie right beyond a limit: 33
    // characters where 32 are allowed, nine in "Libraries" where eight are, 1000 after 999. Column
    // 12 lies between 9 and 17. The text 5" high needs quotes for its space and so cannot keep its
    // own, while 5" alone could.
    const struct {
        const char* name;
        Entries entries;
        const char* fault;
        Dialect dialect = Dialect::Script;
    } cases[] = {
        {"BlankSign", {"", ""}, "Must select sign and service."},
        {"BlankSign",
         {"Local",
          "Tor \"S\xFC"
          "d\""},
         "A command cannot hold this text, because of the double quote in it."},
        {"IncludeScript", {""}, "Must select path."},
        {"Wait", {"0"}, "Must enter wait time."},
        {"SendRTDPortData",
         {"Local", "Input 2", "5\" high"},
         "A command cannot hold this text, because of the double quote in it."},
        {"RxSetFrameMode", {}, "Must select an option.", Dialect::Frame},
        {"OpenWindow",
         {"Window 1", "Open", "on", "5", "12"},
         "Window column must be on boundary of 8. (1 based)",
         Dialect::Frame},
        {"OpenWindow",
         {"Window 1", "Open", "on", "0", "9"},
         "Row 0 would leave the window where it is. Enter another row.",
         Dialect::Frame},
        {"SelectStats", {"Clock", "off", "-1"}, "Rtd offset must be 0 or greater."},
        {"SelectStats",
         {"Clock", "off", "0", "on", "1", "1- Single Step", "-1"},
         "Number of times must be 0 or greater."},
        {"SelectStats",
         {"Clock", "off", "0", "on", "1", "1- Single Step", "1", "C", std::string(33, 'x')},
         "Library name must be 1 to 32 characters."},
        {"SendRealTimeData", {"2", "10", "Local"}, "The input must be from 1 to 16.", Dialect::Capture},
        {"OutputStandardRtd", {"2", "10", "Output 1", "1000"}, "Frame number must be from 0 to 999.", Dialect::Capture},
        {"OutputEnhancedRtd",
         {"002 - Start Sequence", "Output 3", "2", "0 - Continuous", "1", "C", "Libraries"},
         "Library name length must be 8 characters or less",
         Dialect::Capture},
        {"OutputEnhancedRtd",
         {"005 - Capture RTD", "Output 3"},
         "Select \"Delete existing\" option.",
         Dialect::Capture},
    };
    for (const auto& one : cases) {
        CommandDraft draft = NewDraft(one.dialect);
        // In a frame the pages do not ask for the sign, so the entries go on with the fields of
        // the command.
        Entries entries = {one.name};
        entries.insert(entries.end(), one.entries.begin(), one.entries.end());
        EXPECT_EQ(Walk(draft, entries), one.fault) << one.name;
    }
}

TEST_F(Wizard, StartsFromTheEditedCommand) {
    // Words of a valid line stay as they were written as long as nobody changes them: "03", "true"
    // and "%1" come back unchanged. Once the input is chosen anew, "03" becomes "3". Of a line
    // that is not valid only what the fields could take survives, as with the single 12 of
    // RxSetColorCorrection, which ends as "0 0".
    const struct {
        const char* line;
        Entries entries;  // at first the command, where the person chooses another one
        // The line on the last page, or the message where the walk stops before it.
        std::string newLine;
        Dialect dialect = Dialect::Script;
    } cases[] = {
        {"setdimming Local THIS m 80", {}, "SetDimming Local THIS m 80", Dialect::Frame},
        {"SetDimming Local Main D 500", {}, "SetDimming Local Main D 500"},
        {"SetDimming Local Main B 7", {"SetDimming", "Local", "Main", "Manual", "7"}, "SetDimming Local Main M 7"},
        {"SetDimming Local Main S", {}, "SetDimming Local Main S"},
        {"RxSetBrightness Remote SignB 100", {}, "RxSetBrightness Local THIS 100", Dialect::Frame},
        {"PlaySequence Local THIS C:\\Intro.SQX C 0", {}, "PlaySequence Local THIS C:\\Intro.SQX C 0", Dialect::Frame},
        {"Hello Local Main", {}, "Must select scripting command."},
        {"RxSetFrameMode Local Main 7", {}, "Must select an option."},
        {"RxSetGammaValue Local Main 2", {}, "RxSetGammaValue Local Main 2.0"},
        {"RxSetGammaCorrection Local Main true", {}, "RxSetGammaCorrection Local Main true"},
        {"RxSetColorCorrection Local Main 12", {}, "RxSetColorCorrection Local Main 0 0"},
        {"RxSetKeyLevels Local Main 1 2 3 4", {}, "RxSetKeyLevels Local Main 1 0 0 0"},
        {"OpenWindow Local Main 3 FALSE 0 0", {}, "OpenWindow Local Main 3 FALSE 0 0"},
        {"OpenWindow Local Main 3 close", {"OpenWindow", "Local", "Main", "Window 4"}, "OpenWindow Local Main 4 FALSE"},
        {"Wait 500", {"Pause"}, "Pause"},
        {"SetRealTimeData Away 03 text", {}, "SetRealTimeData Away 03 text"},
        {"SetRealTimeData Away 03 text",
         {"SetRealTimeData", "Away", "Input 3", "new"},
         "SetRealTimeData Away 3 new \"\""},
        {"SelectFrame Local Main %1", {}, "SelectFrame Local Main %1"},
        {"PlaySequence Local Main %1 N 3", {}, "PlaySequence Local Main %1 N 3"},
        {"BlankSign Local Main at night", {}, "BlankSign Local Main at night"},
        {"SelectStats sc TRUE 5 TRUE 1 0 2 C Lib Goal 0 Bears",
         {},
         "SelectStats Score TRUE 5 FALSE 0 0 0 C None None 0 Bears %Select %Select %Select %Select \"\" \"\""},
        {"SendRealTimeData 2 10 Away 1 0 1 3 0 2 10 15",
         {},
         "SendRealTimeData 2 10 Away 1 0 1 3 0 2 10 15",
         Dialect::Capture},
        {"OutputStandardRtd 2 10 1 28 1 3 1 60 10", {}, "OutputStandardRtd 2 10 1 28 1 3 1 60 10", Dialect::Capture},
        {"OutputEnhancedRtd 2 1 3 0", {"OutputEnhancedRtd"}, "Select display mode.", Dialect::Capture},
    };
    for (const auto& one : cases) EXPECT_EQ(Edited(one.dialect, one.line, one.entries), one.newLine) << one.line;
}

// A sign carries out only what is for its own service, and only frames can speak of the sign that plays them.
TEST_F(Wizard, StartsWithTheLastSignThatWillDo) {
    // Starts each time with a new draft and an empty line, so a sign that turns up in the result
    // was remembered outside the draft.
    const auto next = [](Dialect dialect) { return Edited(dialect, "", {"BlankSign"}); };
    EXPECT_EQ(next(Dialect::Frame), "BlankSign Local THIS");
    // Comes after the walk for a frame on purpose: THIS must not be remembered as the last sign,
    // since a script cannot use it.
    EXPECT_EQ(next(Dialect::Script), "Must select sign and service.");
    // "Away North" belongs to another service, so a frame falls back on its own sign; "Local Main"
    // will do for both.
    for (const auto& [last, inFrame] : {std::pair("Away North", "Local THIS"), {"Local Main", "Local Main"}}) {
        EXPECT_EQ(Edited(Dialect::Script, std::string("StopSequence ") + last), std::string("StopSequence ") + last);
        EXPECT_EQ(next(Dialect::Frame), std::string("BlankSign ") + inFrame);
        // The frame in between may have used THIS; the script still has to find the sign from
        // before.
        EXPECT_EQ(next(Dialect::Script), std::string("BlankSign ") + last);
    }
}

// Back and forth, a person finds what was chosen before; but not the file of a sign of another size.
TEST_F(Wizard, KeepsAFileForItsSign) {
    CommandDraft draft = NewDraft();
    const std::string line = "PlaySequence Local Main " LIBRARY "Intro.SQX C 0";
    draft.Edit(Parse(Dialect::Script, line));
    // Going through once makes the pages and fills the path from the line. Page 0 is the command,
    // page 1 the sign and page 2 the path.
    EXPECT_EQ(Walk(draft), line);
    auto& path = dynamic_cast<CLxCmnPPCmdPath&>(draft.PageAt(2));
    // Does what leaving the sign page and entering the path page would do. The rows count only
    // when the draft asks for a setup, which it does not for a sign that it already knows.
    const auto pathFor = [&](const char* sign, int rows) {
        draft.SetSign("Local", sign);
        if (draft.NeedsSetup(2))
            draft.SetSetup(SignSetup{.rows = rows, .columns = 80, .color = LX_MONO1, .pixelTech = LX_LED});
        draft.Enter(2);
        return path.Path();
    };
    path.Choose(LIBRARY "Goal.SQX");
    // The same command is still chosen, so the pages must stay. If they were made anew, path would
    // refer to a page that is gone.
    draft.Leave(0);
    EXPECT_EQ(pathFor("Main", 16), LIBRARY "Goal.SQX");
    // Another sign, but of the same size, so the chosen file still fits.
    EXPECT_EQ(pathFor("East", 16), LIBRARY "Goal.SQX");
    // With 24 rows, neither the chosen file nor the one from the edited line fits.
    EXPECT_EQ(pathFor("North", 24), "");
    // Back at 16 rows, the file of the edited line returns; Goal.SQX was dropped on the way over
    // the larger sign.
    EXPECT_EQ(pathFor("South", 16), LIBRARY "Intro.SQX");
}

TEST(WizardPages, ArrowsLeadToWholeSteps) {
    CLxCmnPPCmdVArea area;
    CLxCmnPPCmdWinCtrl window;
    CLxCmnPPDlgCmdAdv options;
    const Field& column = window.Fields()[4];
    const struct {
        const Field& field;
        // A change of 8 or 60 leads to the next whole step in its direction, even from between
        // two: 12 goes down to 9 or up to 17, and 100 to 60 or 120. Steps of 8 count from 1, so
        // below 1 comes -7. A change of 1 is taken as it is, from 2 to 3.
        int from, change, to;
    } cases[] = {
        {area.Fields()[0], 1, 8, 9},
        {area.Fields()[0], 9, -8, 1},
        {area.Fields()[0], 12, -8, 9},
        {area.Fields()[0], 2, 1, 3},
        {area.Fields()[0], 2, -1, 1},
        {column, 1, 8, 9},
        {column, 1, -8, -7},
        {column, 12, 8, 17},
        {options.Fields()[3], 100, 60, 120},
        {options.Fields()[3], 100, -60, 60},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.field.step(one.from, one.change), one.to) << one.field.label << " from " << one.from;
    // A typed column goes to the nearest allowed one, and upwards when two are equally near: 12 is
    // closer to 9, 13 lies four from both 9 and 17 and becomes 17, and -3 becomes 1 in the same
    // way.
    for (const auto& [typed, tidied] : {std::pair(12, 9), {13, 17}, {9, 9}, {-5, -7}, {-3, 1}})
        EXPECT_EQ(column.tidy(typed), tidied) << typed;
}

}  // namespace
