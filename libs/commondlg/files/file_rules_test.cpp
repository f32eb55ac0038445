/*
 * Tests the rules behind the file dialog without showing it: how paths are split, what is
 * remembered, which answer a mode gives, how old a file counts, and which servers, folders and
 * names are accepted. Several tests loop over a table of cases and print the case that fails. The
 * FileBranches tests build their signs and files in the shared ServersTest fixture, and the test
 * of ages sets the clock for each case.
 */
#include <gmock/gmock.h>

#include "libs/commondlg/files/file_answer.h"
#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/file_rows.h"
#include "libs/commondlg/files/servers_testing.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;

TEST(FilePlace, IsReadFromAnyPath) {
    // Has dots of its own, so Parse must go by the known endings and not by the first dot.
    const std::string sign = "16x80.Mono1.I";
    // Shorter paths leave the missing parts empty. A backslash at the end makes no difference, and
    // "Data.2026" has no known extension and stays with the server.
    const struct {
        const char* path;
        FilePlace place;
    } kCases[] = {
        {"C:\\ORVID\\16x80.Mono1.I.Sign\\Demo.Lib\\Intro.SQX", {"C:\\ORVID", sign, "Demo", "Intro", "SQX"}},
        {"\\\\north\\data\\16x80.Mono1.I.Sign\\Demo.lib\\V 1.2.avi", {"\\\\north\\data", sign, "Demo", "V 1.2", "AVI"}},
        {"C:\\ORVID\\Welcome.SCX", {"C:\\ORVID", "", "", "Welcome", "SCX"}},
        {"C:\\ORVID\\16x80.Mono1.I.Sign\\Demo.Lib", {"C:\\ORVID", sign, "Demo"}},
        {"C:\\ORVID\\16x80.Mono1.I.Sign\\", {"C:\\ORVID", sign}},
        {"C:\\ORVID\\Data.2026", {"C:\\ORVID\\Data.2026"}},
        {"A:", {"A:"}},
        {"A:\\16x80.Mono1.I.Sign\\Demo.Lib\\Intro.SQX", {"A:", sign, "Demo", "Intro", "SQX"}},
        {"", {}},
    };
    for (const auto& [path, place] : kCases) {
        EXPECT_EQ(FilePlace::Parse(path), place) << path;
        // Only a path with a file name can be built again from its parts. Case is ignored, because
        // "Demo.lib" and "avi" come back as "Demo.Lib" and "AVI".
        if (!place.name.empty()) {
            EXPECT_TRUE(platform::EqualNoCase(place.Path(), path)) << path;
        }
    }
}

TEST(FilePlace, ScriptsLieInTheServersFolder) {
    // The values are server, sign type, library, name and extension. SQX needs the first three,
    // while SCX is content with a server.
    EXPECT_TRUE(FilePlace({"C:", "S", "L", "", "SQX"}).LeadsToFiles());
    EXPECT_FALSE(FilePlace({"C:", "S", "", "", "SQX"}).LeadsToFiles());
    EXPECT_TRUE(FilePlace({"C:", "", "", "", "SCX"}).LeadsToFiles());
    EXPECT_FALSE(FilePlace({"C:", "S", "L", "", ""}).LeadsToFiles());
    // Without a server no kind leads to files.
    EXPECT_FALSE(FilePlace({"", "", "", "", "DLX"}).LeadsToFiles());
}

TEST(FilePlace, TheLastOneIsRemembered) {
    platform::TestRoot root;
    // Nothing has been stored yet, so all parts are empty.
    EXPECT_EQ(LastPlace(), FilePlace());
    // The \xE9 shows that a letter beyond ASCII outlasts the way through the registry.
    const FilePlace place = {"C:\\ORVID", "16x80.Mono1.I", "Demo", "Caf\xE9", "SQX"};
    KeepLastPlace(place);
    // Goes into the same key as the place above, whose values must still be there afterwards.
    KeepTreeWidth(217);
    EXPECT_EQ(LastPlace(), place);
    EXPECT_EQ(LastPlace(true), place) << "no palette was chosen yet";
    // SPX sends this one to the key of the palettes, which the next three expectations rely on.
    const FilePlace palette = {"C:\\ORVID", "Palette.Mono1.I", "Demo", "Warm", "SPX"};
    KeepLastPlace(palette);
    EXPECT_EQ(LastPlace(true), palette);
    EXPECT_EQ(LastPlace(), place) << "whoever looks for sequences next sees them";
    EXPECT_EQ(LastTreeWidth(), 217);
}

TEST(FileAnswer, DependsOnWhatTheDialogIsFor) {
    using enum FileAnswer;
    // Each row holds one mode and its answers in the order of the members below it. Opening and
    // looking for a folder ask before a file is created, the two saving modes before one is
    // replaced; the manager edits what exists.
    const struct {
        tag_LX_FILE_MODE mode;
        FileAnswer nothing, folder, newFile, existingFile;
    } kCases[] = {
        {LX_FILE_OPEN, Refuse, Choose, AskToCreate, Choose},   {LX_FILE_SAVE_AS, Refuse, Choose, Choose, AskToReplace},
        {LX_FILE_SAVE, Refuse, Choose, Choose, AskToReplace},  {LX_FILE_MANAGER, Choose, Choose, Choose, Edit},
        {LX_FILE_FOLDER, Refuse, Choose, AskToCreate, Choose},
    };
    for (const auto& expected : kCases) {
        EXPECT_EQ(AnswerTo(expected.mode, FileChosen::Nothing), expected.nothing) << expected.mode;
        EXPECT_EQ(AnswerTo(expected.mode, FileChosen::Folder), expected.folder) << expected.mode;
        EXPECT_EQ(AnswerTo(expected.mode, FileChosen::NewFile), expected.newFile) << expected.mode;
        EXPECT_EQ(AnswerTo(expected.mode, FileChosen::ExistingFile), expected.existingFile) << expected.mode;
    }
}

int64_t TimeOf(int year, int month, int day, int hour, int minute = 0) {
    // std::tm counts years from 1900 and months from 0, so both are shifted.
    std::tm local = {};
    local.tm_year = year - 1900;
    local.tm_mon = month - 1;
    local.tm_mday = day;
    local.tm_hour = hour;
    local.tm_min = minute;
    // Negative means that nobody says whether summer time holds; the conversion has to find out.
    local.tm_isdst = -1;
    return platform::FileTimeOf(local);
}

TEST(FileRows, AreFilteredByAge) {
    // The cases lie at the borders. February 28 is last month, yet within seven days of March 1.
    // January 14 at 8:00 is six days and an hour before January 20 at 9:00 and too old for the
    // seven days; at 10:00 it is an hour short of six days and passes. The same date a year
    // earlier fits nothing.
    const struct {
        int64_t now, written;
        std::vector<FileAge> ages;
    } kCases[] = {
        {TimeOf(2026, 3, 1, 9), TimeOf(2026, 3, 1, 0), {FileAge::Today, FileAge::Last7Days, FileAge::ThisMonth}},
        {TimeOf(2026, 3, 1, 9), TimeOf(2026, 2, 28, 23), {FileAge::Last7Days, FileAge::LastMonth}},
        {TimeOf(2026, 1, 20, 9), TimeOf(2025, 12, 1, 0), {FileAge::LastMonth}},
        {TimeOf(2026, 1, 20, 9), TimeOf(2026, 1, 14, 8), {FileAge::ThisMonth}},
        {TimeOf(2026, 1, 20, 9), TimeOf(2026, 1, 14, 10), {FileAge::Last7Days, FileAge::ThisMonth}},
        {TimeOf(2026, 1, 20, 9), TimeOf(2025, 1, 20, 9), {}},
    };
    for (const auto& [now, written, expected] : kCases) {
        // IsOfAge asks for the present time itself, so the clock is set rather than a time passed
        // in.
        platform::DrivenClock clock(now);
        std::vector<FileAge> ages;
        // Any is left out here, as it holds for each case and is checked on its own below.
        for (FileAge age : {FileAge::Today, FileAge::Last7Days, FileAge::LastMonth, FileAge::ThisMonth}) {
            if (IsOfAge(written, age)) ages.push_back(age);
        }
        EXPECT_EQ(ages, expected) << FileRow{"", 0, written}.ModifiedText();
        EXPECT_TRUE(IsOfAge(written, FileAge::Any));
    }
}

TEST(FileRows, ShowTheirSizeAndTime) {
    // Noon and midnight are the hours at which a twelve-hour clock is easily wrong. 3000 bytes are
    // cut to 2 KB.
    const FileRow noon = {"a", 3000, TimeOf(2001, 5, 1, 12, 10)}, midnight = {"b", 0, TimeOf(2001, 5, 1, 0, 5)};
    EXPECT_EQ(noon.ModifiedText(), "05/01/01 12:10 PM");
    EXPECT_EQ(midnight.ModifiedText(), "05/01/01 12:05 AM");
    EXPECT_EQ(noon.SizeText(), "    2 KB");
}

using FileBranches = ServersTest;

TEST_F(FileBranches, ServersAreListedOnce) {
    platform::MapDrive("A:", m_root.Folder());
    // C:\South is registered twice, once with a backslash at its end, and c:\orvid in another case
    // than the list shows; each must come out once.
    CLxRegistry::SetRegistryServers("C:\\South\\\nc:\\orvid\n", "Arena");
    CLxRegistry::SetRegistryServers("C:\\South\n", "North", "Arena");
    EXPECT_THAT(LocalServers(), ElementsAre("A:", "C:\\Orvid", "C:\\North", "C:\\South"));
    EXPECT_THAT(DialledServers({"Arena", "Sold"}), ElementsAre("C:\\South"));
}

TEST_F(FileBranches, SignFoldersAreThoseOfTheFilter) {
    AddSign("North", 16, 80);
    AddSign("South", 16, 80);
    AddSign("Gate", 32, 160);
    // Has the ending of a sign folder, but neither size nor color in its name, so no title below
    // may show it.
    platform::MakeFolder("C:\\Orvid\\Old.Sign");
    auto titles = [](const SignFilter& filter) {
        std::vector<std::string> titles;
        for (const Branch& branch : SignFolders("C:\\Orvid", filter)) titles.push_back(branch.title);
        return titles;
    };
    // Two signs of the same size share one folder, whose title names both.
    EXPECT_THAT(titles({}), ElementsAre("16x80.Mono1.I , (North) , (South)", "32x160.RGB16M.L"));
    EXPECT_THAT(titles({.palettes = true}), ElementsAre("Palette.Mono1.I"));
    EXPECT_THAT(titles({.signType = "32x160.RGB16M.L"}), ElementsAre("32x160.RGB16M.L"));
    // The sign type is not one of palettes, so the two conditions leave nothing.
    EXPECT_THAT(titles({.palettes = true, .signType = "16x80.Mono1.I"}), IsEmpty());
    // The sign type is written in another case than the folder.
    EXPECT_THAT(Libraries("C:\\Orvid", "16x80.mono1.I"),
                ElementsAre(Field(&Branch::name, "Default"), Field(&Branch::name, "Games")));
    // A server that is not there gives an empty list and no failure.
    EXPECT_THAT(SignFolders("C:\\Gone", {}), IsEmpty());
}

TEST_F(FileBranches, FilesAreFoundWhateverTheCaseOfTheirExtension) {
    // Written in small letters and asked for in capitals. The expected order also shows that
    // sorting ignores case: by plain character codes "Welcome" would come before "late".
    Write("16x80.Mono1.I.Sign\\Default.Lib\\late.sqx", 10);
    std::vector<std::string> names;
    for (const FileRow& row : ReadFiles("C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib", "SQX")) names.push_back(row.name);
    EXPECT_THAT(names, ElementsAre("Exit 52 closed", "Intro", "late", "Welcome"));
}

TEST(CheckFileName, RefusesWhatWouldLeadElsewhere) {
    // Has to exist before the first refusal, since the text of that prompt is read back at the
    // end.
    platform::Answers answers;
    EXPECT_TRUE(CheckFileName("Caf\xE9 1.2 (new)"));
    // The tab is refused as a control character, though the message does not list it.
    for (const char* name : {"..\\Intro", "C:Intro", "50%", "a;b", "a\tb"}) EXPECT_FALSE(CheckFileName(name)) << name;
    EXPECT_EQ(answers.Texts().at(0),
              "A filename cannot contain any of the following characters:\n\t\\ / : ; * ? \" < > | # %");
}

}  // namespace
