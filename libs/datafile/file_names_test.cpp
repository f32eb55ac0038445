/*
 * Checks sign paths in both directions, the conversions, the shortened forms, relative paths and
 * the listing of folders. Most tests run a table of cases through one method and compare the text
 * it gives, and several use the result of one method as the input of its counterpart. The tests of
 * moved and listed files work with real entries under a TestRoot, because GetMovedPath and
 * FindFiles look at what exists; the others need no files. Where an object serves several calls in
 * a row, the order counts, as its fields carry over.
 */
#include "libs/datafile/file_names.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "platform/files/path.h"
#include "platform/testing/test_root.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(FileNames, APathFallsIntoItsParts) {
    // `sign` is what BuildSign makes of the parsed fields, not the text in the path: "16X80" comes
    // back as "16x80", and the unknown "Tri9" and "Q" come back as "Mono1" and "I".
    const struct {
        const char* path;
        const char* share;
        const char* sign;
        const char* library;
        const char* file;
        uint32_t kind;
        bool isPalette;
    } cases[] = {
        {"C:\\ORVID\\Srv\\16x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX", "C:\\ORVID\\Srv", "16x80.Mono1.I", "Default",
         "Intro", CLxFiles::kSequence, false},
        {"\\\\NORTH\\DATA\\16X80.RGB16MB.L.SIGN\\A B.LIB\\V1.2.SDX", "\\\\NORTH\\DATA", "16x80.RGB16MB.L", "A B",
         "V1.2", CLxFiles::kSchedule, false},
        {"C:\\Palette.RGB16M.L.Sign\\P.Lib\\Red.SCX", "C:", "Palette.RGB16M.L", "P", "Red", CLxFiles::kScript, true},
        {"C:\\7x16.Tri3.L.Sign\\A.Lib\\intro.sqx", "C:", "7x16.Tri3.L", "A", "intro", 0, false},
        {"C:\\9x16.Tri9.Q.Sign\\A.Lib", "C:", "9x16.Mono1.I", "A", "A", 0, false},
        {"C:\\City.Signs\\My.Library\\16x80.Mono1.I.Sign\\A.Lib\\x.SQX", "C:\\City.Signs\\My.Library", "16x80.Mono1.I",
         "A", "x", CLxFiles::kSequence, false},
        {"C:\\Old.Sign\\7x16.Tri3.L.Sign\\My.Library", "C:\\Old.Sign", "7x16.Tri3.L", "", "My", 0, false},
        {"C:\\Scripts\\Night.SCX", "", "0x0.Mono1.I", "", "Night", CLxFiles::kScript, false},
        {"", "", "0x0.Mono1.I", "", "", 0, false},
    };
    // One object for all cases: a part left over from the path before would show up in the next
    // case, such as the palette flag after "Palette.RGB16M.L".
    CLxFiles files;
    for (auto& c : cases) {
        SCOPED_TRACE(c.path);
        files.ParsePath(c.path);
        EXPECT_EQ(files.GetPath(), c.path);
        EXPECT_EQ(files.GetShareDir(), c.share);
        EXPECT_EQ(files.BuildSign(), c.sign);
        EXPECT_EQ(files.GetLibrary(), c.library);
        EXPECT_EQ(files.GetFile(), c.file);
        EXPECT_EQ(files.GetFccType(), c.kind);
        // An extension is kept only for a known kind, so ".sqx" and ".Library" leave it empty.
        EXPECT_EQ(files.GetExtension().empty(), c.kind == 0);
        EXPECT_EQ(files.IsPaletteType(), c.isPalette);
    }
}

TEST(FileNames, APathIsBuiltFromCompletePartsThatStayInTheirFolder) {
    // Columns and pixels are the same in each case. Colour 15 is LX_NO_COLOR, the last value that
    // is let through, and 16 is the first one refused. The last three cases try to leave the
    // folder by way of the library, the file and the extension.
    const struct {
        const char* share;
        uint32_t rows;
        int color;
        const char* library;
        const char* file;
        const char* extension;
        const char* path;
    } cases[] = {
        {"C:\\ORVID\\Srv", 16, 0, "Default", "Intro", "SQX",
         "C:\\ORVID\\Srv\\16x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX"},
        {"Z:", 8, 15, "A", "B", "SDX", "Z:\\8x80..I.Sign\\A.Lib\\B.SDX"},
        {"C:", 0, 0, "Default", "Intro", "SQX", ""},
        {"C:", 16, 16, "Default", "Intro", "SQX", ""},
        {"", 16, 0, "Default", "Intro", "SQX", ""},
        {"C:", 16, 0, "", "Intro", "SQX", ""},
        {"C:", 16, 0, "Default", "", "SQX", ""},
        {"C:", 16, 0, "Default", "Intro", "", ""},
        {"C:", 16, 0, "..\\..\\Windows", "Intro", "SQX", ""},
        {"C:", 16, 0, "Default", "..\\Intro", "SQX", ""},
        {"C:", 16, 0, "Default", "Intro", "\\..\\x", ""},
    };
    for (auto& c : cases) {
        // A new object each time, so that no case depends on the fields of another.
        EXPECT_EQ(CLxFiles().BuildPath(c.share, c.rows, 80, tag_LX_SIGN_COLOR(c.color), LX_INCANDESCENT, c.library,
                                       c.file, c.extension),
                  c.path);
    }
    CLxFiles files;
    // The size given here is dropped for a palette, which the 16 rows below confirm.
    EXPECT_EQ(files.BuildSign(96, 160, LX_QUAD16M, LX_INCANDESCENT, true), "Palette.Quad16M.I");
    EXPECT_EQ(files.GetRows(), 16);
    // The palette flag is still set from BuildSign, so the folder is "Palette" although 96 by 160
    // is passed.
    EXPECT_EQ(files.BuildPath("C:", 96, 160, LX_RGB64, LX_LED, "A", "B", CLxFiles::kOldSequence),
              "C:\\Palette.RGB64.L.Sign\\A.Lib\\B.SEQ");
    // 1 is none of the kinds, so the extension is empty and no path is built.
    EXPECT_EQ(files.BuildPath("C:", 96, 160, LX_RGB64, LX_LED, "A", "B", 1u), "");
}

TEST(FileNames, NamesBecomeValuesAndBack) {
    CLxFiles files;
    EXPECT_EQ(files.StringToColorTech("quad16m"), LX_QUAD16M);
    // Without an argument it names the colour that the line before has stored.
    EXPECT_EQ(files.ColorTechToString(), "Quad16M");
    // Names have to match as a whole: "Quad" is only the start of "Quad16M", so it falls back to
    // the first colour.
    for (const char* unknown : {"", "Quad", "RGB16MC"}) EXPECT_EQ(files.StringToColorTech(unknown), LX_MONO1);
    for (int noColor : {-1, 15, 16}) EXPECT_EQ(files.ColorTechToString(tag_LX_SIGN_COLOR(noColor)), "");
    EXPECT_EQ(files.StringToPixelTech("r"), LX_REFLECTIVE);
    EXPECT_EQ(files.PixelTechToString(), "R");
    EXPECT_EQ(files.StringToPixelTech(""), LX_INCANDESCENT);
    // Valid pixels run from 1 to 3; the values around them have no letter.
    for (int noPixels : {-1, 0, 4}) EXPECT_EQ(files.PixelTechToString(tag_LX_PIXEL_TECH(noPixels)), "");
    EXPECT_EQ(files.ExtensionToFourcc("SDX"), CLxFiles::kSchedule);
    // The failed search also clears the extension that "SDX" had stored, which the next line
    // checks.
    EXPECT_EQ(files.ExtensionToFourcc("sdx"), 0u);
    EXPECT_EQ(files.GetExtension(), "");
}

TEST(FileNames, LongPathsShowWhatMattersMost) {
    const CLxFiles files("C:\\ORVID\\Srv\\16x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX");
    // In the order in which GetAbbreviatedPath tries them, the bare file name last.
    const std::string forms[] = {
        files.GetPath(),
        "C:\\ORVID\\Srv\\16x80.Mono1.I\\Default\\Intro",
        "C:\\ORVID\\Srv\\...\\Default\\Intro",
        "C:\\...\\Default\\Intro",
        "...\\Default\\Intro",
        "...\\Intro",
        "Intro",
    };
    // More than the longest form needs, so the first round gives the whole path.
    int room = 100;
    for (const std::string& form : forms) {
        EXPECT_EQ(files.GetAbbreviatedPath(room), form);
        // A form that fits exactly is still taken.
        EXPECT_EQ(files.GetAbbreviatedPath(static_cast<int>(form.size())), form);
        // One character less than this form needs, so the next round must give the next form: the
        // path has 53 characters, and with room for 52 the form of 40 is shown.
        room = static_cast<int>(form.size()) - 1;
    }
    // Too little even for "Intro", so the name itself is cut.
    EXPECT_EQ(files.GetAbbreviatedPath(3), "Int");
    EXPECT_EQ(files.GetAbbreviatedPath(-1), "");
}

TEST(FileNames, PathsAreKeptRelativeToAnotherFile) {
    const struct {
        const char* path;
        const char* base;
        const char* relative;
    } cases[] = {
        {"C:\\A\\B\\x.SQX", "C:\\A\\C\\D\\y.SQX", "..\\..\\B\\x.SQX"},
        {"C:\\A\\B\\x.SQX", "c:\\a\\b\\y.SQX", "x.SQX"},
        {"C:\\A\\B\\C\\x.SQX", "C:\\A\\y.SQX", "B\\C\\x.SQX"},
        {"C:\\x.SQX", "C:\\A\\B\\y.SQX", "..\\..\\x.SQX"},
        {"C:\\A\\x.SQX", "D:\\A\\y.SQX", "C:\\A\\x.SQX"},
        {"\\\\north\\data\\x.SQX", "\\\\south\\data\\y.SQX", "\\\\north\\data\\x.SQX"},
        {"\\\\north\\data\\A\\x.SQX", "\\\\NORTH\\data\\B\\y.SQX", "..\\A\\x.SQX"},
        {"\\\\north\\data\\x.SQX", "C:\\A\\y.SQX", "\\\\north\\data\\x.SQX"},
    };
    for (auto& c : cases) {
        EXPECT_EQ(CLxFiles::GetRelPath(c.path, c.base), c.relative);
        // The way back must lead to the same file, also for the paths that stayed full because
        // drive or share differ.
        std::string back = CLxFiles::GetFullPath(c.relative, c.base);
        // The folders in common are taken from the base, so "C:\A\B\x.SQX" returns as
        // "c:\a\b\x.SQX".
        EXPECT_TRUE(platform::MatchesPattern(back, c.path)) << back;  // without regard to case
    }
    // Fewer than four characters are left alone in both directions, even "a.b", which looks like a
    // relative name.
    EXPECT_EQ(CLxFiles::GetRelPath("C:\\", "C:\\A\\y.SQX"), "C:\\");
    EXPECT_EQ(CLxFiles::GetFullPath("a.b", "C:\\A\\y.SQX"), "a.b");
    // Only the exact name ".." goes up; "..x" is an ordinary folder.
    EXPECT_EQ(CLxFiles::GetFullPath("..x\\a.SQX", "C:\\A\\y.SQX"), "C:\\A\\..x\\a.SQX");
    // A base without a folder adds nothing, not even a separator.
    EXPECT_EQ(CLxFiles::GetFullPath("x.SQX", "y.SQX"), "x.SQX");
    // The last one goes from "C:\A" to "C:", "C:\B", "C:" and "C:\A" again, and must end in the
    // same text as the others.
    for (const char* same : {".\\y.SDX", "..\\A\\y.SDX", "..\\B\\..\\A\\.\\y.SDX"})
        EXPECT_EQ(CLxFiles::GetFullPath(same, "C:\\A\\y.SDX"), "C:\\A\\y.SDX")
            << "or schedules ran in circles for ever";
}

TEST(FileNames, FilesStayNamedWhenTheOneThatNamesThemIsMoved) {
    const platform::TestRoot root;
    // The share is backed by a folder of the test, which has to exist before the file is written
    // to it.
    ASSERT_TRUE(platform::MapDrive("\\\\north\\data", root.Folder() / "north"));
    std::filesystem::create_directories(root.Folder() / "north/News.Lib");
    // Empty is enough, since only its existence is asked for. It is the one file on the share, so
    // "There.SQX" can stay relative while "Here.SQX" has to become a full path.
    ASSERT_EQ(platform::WriteWhole("\\\\north\\data\\News.Lib\\There.SQX", ""), 0u);
    const char* here = "C:\\Main.Lib\\Week.SDX";
    const char* share = "\\\\north\\data\\News.Lib\\Week.SDX";
    const struct {
        const char* path;
        const char* from;
        const char* to;
        const char* moved;
    } cases[] = {
        {"1.SQX", here, "C:\\News.Lib\\Week.SDX", "..\\Main.Lib\\1.SQX"},
        {"..\\News.Lib\\1.SQX", here, "C:\\News.Lib\\Week.SDX", "1.SQX"},
        {"There.SQX", here, share, "There.SQX"},
        {"..\\News.Lib\\There.SQX", here, share, "..\\News.Lib\\There.SQX"},
        {"Here.SQX", here, share, "C:\\Main.Lib\\Here.SQX"},
        {"D:\\1.SQX", here, share, "D:\\1.SQX"},
        {"C:\\Main.Lib\\Here.SQX", share, here, "Here.SQX"},
        {"", here, share, ""},
    };
    // An empty path counts as full because it is short, so it stays empty rather than turning into
    // a folder.
    for (const auto& c : cases) EXPECT_EQ(CLxFiles::GetMovedPath(c.path, c.from, c.to), c.moved);
}

TEST(FileNames, OnlySomePixelsShowAColorFormat) {
    // Each string holds the letters of the pixels that the listed colours allow. Together the
    // lists cover 0 to 14, and the last one holds values that are no colour.
    const struct {
        const char* technologies;
        std::vector<int> colors;
    } cases[] = {
        {"IRL", {0}}, {"IL", {4, 6, 12}}, {"I", {1, 3, 5, 8}}, {"L", {2, 7, 9, 10, 11, 13, 14}}, {"", {-1, 15, 16}}};
    for (auto& c : cases) {
        for (int color : c.colors) {
            std::string valid;
            // Goes through the pixels in the order I, R, L, which is why the expected letters have
            // that order too.
            for (int pixels = 1; pixels <= 3; ++pixels) {
                if (CLxFiles::IsColorAndPixelTechValid(tag_LX_SIGN_COLOR(color), tag_LX_PIXEL_TECH(pixels))) {
                    valid += kPixelTechLetters[pixels];
                }
            }
            EXPECT_EQ(valid, c.technologies) << color;
        }
    }
    // LX_NO_COLOR is left out, as no pixels are valid for it.
    for (const tag_LX_PIXEL_TECH made : {LX_INCANDESCENT, LX_REFLECTIVE, LX_LED})
        for (int color = LX_MONO1; color < LX_NO_COLOR; ++color) {
            const auto format = static_cast<tag_LX_SIGN_COLOR>(color);
            const tag_LX_PIXEL_TECH shown = CLxFiles::PixelTechFor(format, made);
            EXPECT_TRUE(CLxFiles::IsColorAndPixelTechValid(format, shown)) << color;
            // Pixels that suit the colour must come back unchanged, and others must be replaced.
            EXPECT_EQ(shown == made, CLxFiles::IsColorAndPixelTechValid(format, made)) << color;
        }
}

TEST(FileNames, LibrariesAndFilesAreListedWithoutRegardToCase) {
    platform::TestRoot root;
    for (const char* folder : {"C:\\Data", "C:\\Data\\b.LIB", "C:\\Data\\A.Lib", "C:\\Data\\.hidden.Lib"}) {
        ASSERT_EQ(platform::MakeFolder(folder), 0u);
    }
    // "c.Lib" is a file with the name of a library, to show that the kind of entry decides and not
    // its ending.
    for (const char* file : {"C:\\Data\\c.Lib", "C:\\Data\\A.Lib\\one.sqx", "C:\\Data\\A.Lib\\Two.SQX"}) {
        ASSERT_EQ(platform::WriteWhole(file, ""), 0u);
    }
    // Something to lose: the two failing searches below must leave it in place.
    std::vector<std::string> names = {"kept"};
    EXPECT_FALSE(CLxFiles::FindFiles(names, "C:\\Data\\*.Sign", true));
    EXPECT_FALSE(CLxFiles::FindFiles(names, "C:\\Missing\\*.Lib", true));
    EXPECT_THAT(names, ElementsAre("kept"));
    EXPECT_TRUE(CLxFiles::FindFiles(names, "c:\\DATA\\*.lib", true));
    // "c.Lib" is missing as a file and ".hidden.Lib" for its dot. "b.LIB" was made first, so the
    // order comes from sorting.
    EXPECT_THAT(names, ElementsAre("A.Lib", "b.LIB"));
    EXPECT_TRUE(CLxFiles::FindFiles(names, "C:\\Data\\*.Lib", false));
    EXPECT_THAT(names, ElementsAre("c.Lib"));
    EXPECT_TRUE(CLxFiles::FindFiles(names, "C:\\Data\\a.LIB\\*.SQX", false));
    EXPECT_THAT(names, ElementsAre("one.sqx", "Two.SQX"));
    // The pattern matches two files but no folder: the result is true and the list is emptied,
    // unlike after a search without matches.
    EXPECT_TRUE(CLxFiles::FindFiles(names, "C:\\Data\\a.LIB\\*.SQX", true));
    EXPECT_THAT(names, IsEmpty());
}

}  // namespace
