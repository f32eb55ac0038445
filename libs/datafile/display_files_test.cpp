/*
 * Checks what the classes for the .dc, .dcg and .dcp files store and read back. Many tests write a
 * file as text or through an object and compare its exact contents, so the order of the keys and
 * the empty section headers matter as much as the values. Others bring in a second object, a file
 * changed in between or a share that hangs, to see what an object keeps in memory and what it
 * refuses to overwrite.
 */
#include <map>
#include <random>

#include "libs/datafile/data_folder_testing.h"
#include "libs/datafile/display_config.h"
#include "libs/datafile/display_group.h"
#include "libs/datafile/display_page.h"
#include "libs/datafile/registry.h"
#include "platform/testing/quiet_share.h"
#include "platform/time/clock.h"

namespace {

class DisplayFiles : public DataFolderTest {};

TEST_F(DisplayFiles, CategoriesCloseUp) {
    Write("Config.dc",
          "[GROUP]\r\nFILENAME=Match\r\n"
          "[CATEGORY1]\r\nNAME=Home\r\nSTYLE=BOLD\r\nBACKGROUNDCOLOR=255\r\n"
          "[CATEGORY2]\r\nSTYLE=BOLD\r\n"
          "[CATEGORY3]\r\nNAME=Guest\r\nTEXTCOLOR=16777215\r\n"
          "[CATEGORY50]\r\nNAME=home\r\n");
    CLxFileDCConfig config;
    EXPECT_EQ(config.GetGroupName(), "Match");
    ASSERT_EQ(config.GetNumCategories(), 3);
    EXPECT_EQ(config.GetCategoryStyle(0), "BOLD");
    EXPECT_EQ(config.GetCategoryBkColor(0), 255u);
    EXPECT_EQ(config.GetCategoryTextColor(0), CLxFileDCConfig::kNoColor);
    EXPECT_EQ(config.GetCategoryStyle(1), "NORMAL");
    // Names are compared with their case: "Home" is index 0, "home" from section 50 is index 2,
    // and "HOME" is nobody.
    EXPECT_EQ(config.GetCategoryIndex("home"), 2);
    EXPECT_EQ(config.GetCategoryIndex("HOME"), -1);

    EXPECT_TRUE(config.DeleteCategory(0));
    EXPECT_TRUE(config.WriteConfigData());
    // Guest and home move up into sections 1 and 2, and the two sections left over keep their bare
    // headers. Keys that a section already had stay in their place, so STYLE comes before NAME in
    // CATEGORY2. A missing colour is written as -1.
    EXPECT_EQ(Contents("Config.dc"),
              "[GROUP]\r\nFILENAME=Match\r\n"
              "[CATEGORY1]\r\nNAME=Guest\r\nSTYLE=NORMAL\r\nBACKGROUNDCOLOR=-1\r\nTEXTCOLOR=16777215\r\n"
              "[CATEGORY2]\r\nSTYLE=NORMAL\r\nNAME=home\r\nBACKGROUNDCOLOR=-1\r\nTEXTCOLOR=-1\r\n"
              "[CATEGORY3]\r\n"
              "[CATEGORY50]\r\n");
}

TEST_F(DisplayFiles, ThereAreFiftyCategories) {
    CLxFileDCConfig config;
    EXPECT_EQ(config.GetGroupName(), "Default");
    for (int i = 0; i < 50; ++i) ASSERT_EQ(config.AddCategory("x" + std::to_string(i)), 1);
    EXPECT_EQ(config.AddCategory("x"), -1);
    // The nearest numbers on either side of the valid 0 to 49.
    for (int outside : {-1, 50}) {
        EXPECT_FALSE(config.SetCategoryName(outside, "y"));
        EXPECT_FALSE(config.DeleteCategory(outside));
        EXPECT_EQ(config.GetCategoryStyle(outside), "");
        EXPECT_EQ(config.GetCategoryBkColor(outside), CLxFileDCConfig::kNoColor);
    }
    EXPECT_TRUE(config.WriteConfigData());
    // A new object sees only the file, so this proves that section 50 is written and read, too.
    EXPECT_EQ(CLxFileDCConfig().GetNumCategories(), 50);
}

TEST_F(DisplayFiles, HoldNobodyUpWhereTheirFolderHangs) {
    platform::QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_EQ(platform::WriteWhole("B:\\Config.dc", "[GROUP]\r\nFILENAME=Match\r\n"), 0u);
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\"));
    // The name can only come from the file on the share, which shows that the object reads there
    // before the share hangs.
    EXPECT_EQ(CLxFileDCConfig().GetGroupName(), "Match");
    share.Hang();
    CLxFileDCConfig config;
    EXPECT_EQ(config.GetGroupName(), "Default");
    share.Answer();
    // The share answers again, but this object still holds the presets from its failed reading.
    // Storing is refused until ReadConfigData has succeeded.
    EXPECT_FALSE(config.WriteConfigData()) << "it would take away what it hasn't read";
    platform::Sleep(200);
    config.ReadConfigData();
    // Still "Match", so the refused writing has left the file alone.
    EXPECT_EQ(config.GetGroupName(), "Match");
}

// Each of two people has categories of his own, and finds them as he has left them.
TEST_F(DisplayFiles, CategoriesKeepWhatOthersStoreMeanwhile) {
    // The fixed seed gives the same steps in each run, so the step number of a failure can be
    // reached again.
    std::mt19937 random(7);
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    struct Person {
        CLxFileDCConfig config;
        // The model: "shown" is what this person's object should hold, "stored" what he has put
        // into the file.
        std::map<std::string, uint32_t> shown, stored;
    };
    Person people[2];
    for (int step = 0; step < 500; ++step) {
        const int who = pick(2);
        auto& [config, shown, stored] = people[who];
        // The two sets of names never meet, so the file must hold the union of both. With six
        // names each there are at most 12 categories, far from the limit of 50.
        const std::string name = (who ? "Guest " : "Home ") + std::to_string(pick(6));
        const auto color = static_cast<uint32_t>(pick(4));
        switch (pick(6)) {
            case 0:
                config.ReadConfigData();
                // Reading again drops edits that weren't stored.
                shown = stored;
                break;
            case 1:
                EXPECT_TRUE(config.WriteConfigData());
                stored = shown;
                break;
            case 2:
                if (shown.erase(name)) config.DeleteCategory(config.GetCategoryIndex(name));
                break;
            // The numbers 3 to 5 end up here, so about half of the steps add or recolour a
            // category.
            default:
                if (!shown.contains(name)) config.AddCategory(name);
                config.SetCategoryBkColor(config.GetCategoryIndex(name), shown[name] = color);
        }
        // A third object reads the file after each step. Edits not yet stored must not show up,
        // and storing by one person must not lose or bring back anything of the other.
        const CLxFileDCConfig file;
        std::map<std::string, uint32_t> found, expected = people[0].stored;
        expected.insert(people[1].stored.begin(), people[1].stored.end());
        for (int i = 0; i < file.GetNumCategories(); ++i) found[file.GetCategoryName(i)] = file.GetCategoryBkColor(i);
        ASSERT_EQ(found, expected) << "step " << step;
    }
}

TEST_F(DisplayFiles, AGroupNamesTenPages) {
    CLxFileDCGroup group("Match");
    // No name is set yet, so only the header is written.
    EXPECT_TRUE(group.WritePage(0));
    EXPECT_EQ(Contents("Match.dcg"), "[PAGE1]\r\n");  // a new group

    group.SetPageName("Scores");
    EXPECT_TRUE(group.WritePage(9));
    EXPECT_FALSE(group.WritePage(10));
    EXPECT_EQ(Contents("Match.dcg"), "[PAGE1]\r\n[PAGE10]\r\nNAME=Scores\r\n");

    // The reading succeeds because the number is in range. Whether there is a page is told by its
    // name, which is empty here.
    EXPECT_TRUE(group.ReadPage(0));
    EXPECT_FALSE(group.IsPageValid());
    EXPECT_TRUE(group.ReadPage(9));
    EXPECT_EQ(group.GetPageName(), "Scores");
    // A number out of range leaves the name in hand untouched.
    EXPECT_FALSE(group.ReadPage(-1));
    EXPECT_EQ(group.GetPageName(), "Scores");
}

TEST_F(DisplayFiles, NamesDoNotLeadOutOfTheDataFolder) {
    // Bait outside the data folder: if a group name led there, the page would be valid and called
    // "stolen".
    ASSERT_EQ(platform::WriteWhole("C:\\x.dcg", "[PAGE1]\r\nNAME=stolen\r\n"), 0u);
    for (const char* name : {"..\\x", "C:\\x", "\\x", "a/b", "a\nb"}) {
        CLxFileDCGroup group(name);
        // Such a name reads like a missing file: the call succeeds and the page is empty. Only
        // writing reports a failure.
        EXPECT_TRUE(group.ReadPage(0));
        EXPECT_FALSE(group.IsPageValid()) << name;
        EXPECT_FALSE(group.WritePage(0)) << name;
        EXPECT_FALSE(CLxFileDCPage(name).WriteCell(0)) << name;
    }
}

TEST_F(DisplayFiles, OnlyQuickDisplayPagesKnowTheSignOfTheirCells) {
    const std::string settings =
        "[CONFIGURATION]\r\nSERVICE=Local\r\nSIGN=North\r\nGRIDROWS=15\r\nGRIDCOLS=4\r\nPAGETYPE=%s\r\n"
        "INTERFACENAME=\r\nREQUESTPORT=-1\r\nUSEQUEUEDSTATUS=1\r\n";
    struct {
        const char* type;
        // The spelling differs in case from the names in the code, as page types are compared
        // without regard to it.
        bool isScripting, isInterface, hasSign;
    } cases[] = {
        {"quick display", false, false, true}, {"scripting", true, false, false}, {"Interface", true, true, false}};
    for (auto& c : cases) {
        CLxFileDCPage page(c.type);
        page.ReadPageData();
        // There is no file yet, so these are the presets, whatever the page is called.
        EXPECT_EQ(page.GetGridRows(), 18);
        EXPECT_EQ(page.GetPageType(), "Quick Display");
        page.SetServiceName("Local");
        page.SetSignName("North");
        page.SetGridRows(15);
        page.SetGridCols(4);
        page.SetPageType(c.type);
        page.SetUseQueuedStatus(true);
        page.SetSignRows(16);
        page.SetSignColor(LX_RGB64);
        page.SetSignPixel(LX_LED);
        EXPECT_TRUE(page.WritePageData());
        EXPECT_EQ(page.IsScripting(), c.isScripting) << c.type;
        EXPECT_EQ(page.IsInterface(), c.isInterface) << c.type;
        std::string expected = settings;
        expected.replace(expected.find("%s"), 2, c.type);
        // SIGNCOLS was never set and is stored with its preset. Empty and preset settings are
        // written as well, unlike those of cells.
        if (c.hasSign) expected += "SIGNROWS=16\r\nSIGNCOLS=16384\r\nSIGNPIXEL=3\r\nSIGNCOLOR=9\r\n";
        EXPECT_EQ(Contents(std::string(c.type) + ".dcp"), expected);

        page.SetSignRows(8);
        page.ReadPageData();
        // Reading replaces the 8 by the stored 16 only on the quick display page. The others have
        // no sign in the file and keep what was set.
        EXPECT_EQ(page.GetSignRows(), c.hasSign ? 16u : 8u);
        EXPECT_TRUE(page.GetUseQueuedStatus());
    }
}

TEST_F(DisplayFiles, CellsStoreWhatDiffersFromTheirPresets) {
    CLxFileDCPage page("Main");
    page.SetCellName("\"Go\"");
    page.SetCellPath("C:\\a=b.SQX");
    // Window 0 is stored because the preset is -1, while for the other numbers 0 is the preset and
    // is left out.
    page.SetCellWinNum(0);
    page.SetCellCol(-2);
    EXPECT_TRUE(page.WriteCell(99));
    EXPECT_EQ(Contents("Main.dcp"), "[CELL100]\r\nNAME=\"Go\"\r\nPATH=C:\\a=b.SQX\r\nWINDOWNUMBER=0\r\nCOL=-2\r\n");
    page.ClearCell();
    EXPECT_FALSE(page.IsCellConfigured());
    // The value is split off at the first "=", so the path keeps its own, and the quotes come back
    // unchanged.
    EXPECT_TRUE(page.ReadCell(99));
    EXPECT_EQ(page.GetCellName(), "\"Go\"");
    EXPECT_EQ(page.GetCellPath(), "C:\\a=b.SQX");
    EXPECT_EQ(page.GetCellWinNum(), 0);
    EXPECT_EQ(page.GetCellCol(), -2);

    page.SetCellName("x\r\nTYPE=y");  // would make another key
    EXPECT_FALSE(page.WriteCell(99));
    EXPECT_FALSE(page.WriteCell(100));
    EXPECT_FALSE(page.ReadCell(100));

    // Keys must match in case, so "name" is ignored. "3x" counts as 3, and "end" has no "=", so
    // the NAME after it isn't read.
    Write("Main.dcp", "[CELL1]\r\nTYPE=Play Sequence\r\nname=lost\r\nNUMTIMES=3x\r\nend\r\nNAME=late\r\n");
    EXPECT_TRUE(page.ReadCell(0));
    EXPECT_EQ(page.GetCellType(), "Play Sequence");
    EXPECT_EQ(page.GetCellName(), "");
    EXPECT_EQ(page.GetCellNumTimes(), 3);
    EXPECT_EQ(page.GetCellWinNum(), -1);
}

TEST_F(DisplayFiles, CellsMoveFromPageToPage) {
    Write("From.dcp", "[CELL1]\r\nNAME=Intro\r\nPATH=C:\\Intro.SQX\r\nNUMTIMES=2\r\n");
    CLxFileDCPage from("From"), to("To");
    // Must come before anything is cut or copied in this process: the cell to paste is static and
    // outlives the pages.
    EXPECT_FALSE(to.PasteCell(0));
    EXPECT_EQ(Contents("To.dcp"), "");
    EXPECT_TRUE(from.CutCell(0));
    EXPECT_EQ(Contents("From.dcp"), "[CELL1]\r\n");
    EXPECT_EQ(CLxFileDCPage::GetPasteCellPath(), "C:\\Intro.SQX");
    EXPECT_TRUE(to.PasteCell(1));
    EXPECT_EQ(to.GetCellName(), "Intro");
    EXPECT_EQ(Contents("To.dcp"), "[CELL2]\r\nNAME=Intro\r\nPATH=C:\\Intro.SQX\r\nNUMTIMES=2\r\n");
}

TEST_F(DisplayFiles, FastReadingKeepsCellsAndTheirCounts) {
    Write("Main.dcp", "[CELL1]\r\nNAME=Intro\r\n");
    CLxFileDCPage page("Main");
    EXPECT_TRUE(page.ReadCell(0));
    // Without fast reading no cells are kept in memory, so there is nowhere to put a count.
    EXPECT_FALSE(page.SetCellNumTimesPlayed(5, 0));
    EXPECT_EQ(page.GetCellNumTimesPlayed(0), 0);

    page.SetFastReadMode(true);
    EXPECT_TRUE(page.ReadCell(0));
    EXPECT_TRUE(page.SetCellNumTimesPlayed(5, 0));
    Write("Main.dcp", "[CELL1]\r\nNAME=Changed\r\n");
    // Another cell comes from memory as well, so the changed file goes unnoticed until the mode is
    // set again.
    EXPECT_TRUE(page.ReadCell(1));
    EXPECT_TRUE(page.ReadCell(0));
    EXPECT_EQ(page.GetCellName(), "Intro");
    EXPECT_EQ(page.GetCellNumTimesPlayed(0), 5);
    page.SetFastReadMode(true);
    EXPECT_TRUE(page.ReadCell(0));
    EXPECT_EQ(page.GetCellName(), "Changed");
    EXPECT_EQ(page.GetCellNumTimesPlayed(0), 0);
    // Blanks around a name are not stored: memory has " Home ", the file "Home". The comparison
    // must not take that for a change by someone else. The name of blanks leaves no line at all.
    for (const char* name : {" Home ", "  ", "Guest"}) {
        page.SetCellName(name);
        EXPECT_TRUE(page.WriteCell(0)) << "nobody else has changed it";
    }
}

}  // namespace
