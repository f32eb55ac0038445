/*
 * Checks the template against small files: what is read, what is written back to the byte, which
 * errors come out, and where texts land in the line. The last two tests name a file that doesn't
 * exist, which gives an empty template to fill by calls.
 */
#include "libs/datafile/input_template.h"

#include "libs/datafile/data_folder_testing.h"

namespace {

class InputTemplate : public DataFolderTest {};

TEST_F(InputTemplate, FieldsWithoutANameCloseUp) {
    // FIELD2 has no name and FIELD4 lies beyond NUMFIELDS, so Team and Score remain.
    Write("Score.itf",
          "[TEMPLATE]\r\nNUMFIELDS=3\r\n[FIELD1]\r\nNAME=Team\r\nLENGTH=20\r\n[FIELD2]\r\nLENGTH=4\r\n"
          "[FIELD3]\r\nNAME=Score\r\nJUSTIFY=R\r\n[FIELD4]\r\nNAME=Beyond\r\n");
    CLxFileInputTemplate score("Score.itf");
    ASSERT_EQ(score.GetNumFields(), 2);
    EXPECT_EQ(score.GetFieldJust(0), "N");
    score.SetTemplateDesc("Board");
    score.SetFieldSampleText(1, " 7");
    EXPECT_EQ(score.WriteTemplateData(), 0u);
    // Score has moved up to FIELD2. The quotes keep the leading blank of the sample text, as
    // reading it again shows.
    EXPECT_EQ(Contents("Score.itf"),
              "[TEMPLATE]\r\nDESCRIPTION=Board\r\nNUMFIELDS=2\r\n"
              "[FIELD1]\r\nNAME=Team\r\nLENGTH=20\r\nJUSTIFY=N\r\nSAMPLE_TEXT=\r\n"
              "[FIELD2]\r\nNAME=Score\r\nLENGTH=0\r\nJUSTIFY=R\r\nSAMPLE_TEXT=\" 7\"\r\n");
    EXPECT_EQ(CLxFileInputTemplate("C:\\Data\\Score.itf").GetFieldSampleText(1), " 7");
}

TEST_F(InputTemplate, SectionsThatSomebodyRemovedTakeNoOthersAlong) {
    // Only two of six sections are left, in the wrong order and one in small letters. They are
    // taken by number, so Team comes first.
    Write("Score.itf", "[TEMPLATE]\r\nNUMFIELDS=6\r\n[field6]\r\nNAME=Score\r\n[FIELD2]\r\nNAME=Team\r\n");
    CLxFileInputTemplate score("Score.itf");
    ASSERT_EQ(score.GetNumFields(), 2);
    EXPECT_EQ(score.GetFieldName(0) + score.GetFieldName(1), "TeamScore");
}

// What it held would be lost.
TEST_F(InputTemplate, IsNotWrittenWhileNobodyKnowsWhatItHolds) {
    Write("Score.itf", "[TEMPLATE]\r\nDESCRIPTION=Old\r\n");
    platform::File held;
    // Keeps the constructor from reading. The error stays with the object after the file is free,
    // until ReadTemplateData succeeds.
    ASSERT_EQ(held.Open("C:\\Data\\Score.itf", platform::Access::Read, platform::Share::None), 0u);
    CLxFileInputTemplate score("Score.itf");
    held.Close();
    EXPECT_EQ(score.WriteTemplateData(), platform::kErrorSharingViolation);
    score.ReadTemplateData();
    EXPECT_EQ(score.GetTemplateDesc(), "Old");
    EXPECT_EQ(score.WriteTemplateData(), 0u);
}

TEST_F(InputTemplate, AFailedSaveIsToldAndLeavesTheFile) {
    Write("Score.itf", "[TEMPLATE]\r\nDESCRIPTION=Old\r\n");
    CLxFileInputTemplate score("Score.itf");
    // A line end can't stand within a value, so the text is refused before the file is opened for
    // writing.
    score.SetTemplateDesc("a\nb");
    EXPECT_EQ(score.WriteTemplateData(), platform::kErrorInvalidParameter);
    score.SetTemplateDesc("New");
    ASSERT_EQ(platform::SetReadOnly("C:\\Data\\Score.itf", true), 0u);
    EXPECT_EQ(score.WriteTemplateData(), platform::kErrorAccessDenied);
    EXPECT_EQ(Contents("Score.itf"), "[TEMPLATE]\r\nDESCRIPTION=Old\r\n");
    // The same contents can still be saved under another path.
    score.SetPathName("C:\\Data\\Copy.itf");
    EXPECT_EQ(score.WriteTemplateData(), 0u);
}

TEST_F(InputTemplate, TextsLieInTheirFields) {
    CLxFileInputTemplate line("Missing.itf");
    struct {
        const char* just;
        int length;
    } fields[] = {{"L", 5}, {"R", 10}, {"C", 3}};
    for (auto& field : fields) {
        const int n = line.AddField("x", -1);
        EXPECT_TRUE(line.SetFieldJust(n, field.just));
        EXPECT_TRUE(line.SetFieldLength(n, field.length));
    }
    // 5 + 10 + 3, so the fields begin at 1, 6 and 16. In the last, a text of 1 leaves room for 2
    // and goes to 17, while a text of 2 leaves 1, half of which rounds down to 0.
    EXPECT_EQ(line.GetTotalLength(), 18);
    struct {
        int field, textLength, position;
    } cases[] = {{0, 2, 1},  {1, 4, 12}, {1, 10, 6}, {1, 0, 6}, {1, -1, 6},
                 {2, 2, 16}, {2, 1, 17}, {3, 1, 0},  {-1, 1, 0}};
    for (auto& c : cases)
        EXPECT_EQ(line.GetFieldItemNumber(c.field, c.textLength), c.position) << c.field << ", " << c.textLength;
}

TEST_F(InputTemplate, FieldsAreAddedAndFound) {
    CLxFileInputTemplate line("Missing.itf");
    // Asking for index 2 in an empty list first adds two fields without a name.
    EXPECT_EQ(line.AddField("Team", 2), 2);
    EXPECT_EQ(line.GetNumFields(), 3);
    EXPECT_EQ(line.GetFieldJust(0), "L");
    // The list is now "team", two without a name, and "Team". Case counts: "Team" is found at 3
    // and is no duplicate of "team", while the two nameless ones are duplicates.
    EXPECT_EQ(line.AddField("team", 0), 0);
    EXPECT_EQ(line.GetFieldIndex("Team"), 3);
    EXPECT_EQ(line.FindDuplicateFieldName(1), 2);
    EXPECT_EQ(line.FindDuplicateFieldName(3), -1);
    EXPECT_TRUE(line.DeleteField(0));
    EXPECT_EQ(line.GetFieldIndex("Team"), 2);
    // Three fields remain, so these are the nearest indices outside on either side.
    for (int outside : {-1, 3}) {
        EXPECT_FALSE(line.DeleteField(outside));
        EXPECT_FALSE(line.SetFieldLength(outside, 1));
        EXPECT_EQ(line.GetFieldLength(outside), -1);
        EXPECT_EQ(line.GetFieldJust(outside), "");
        EXPECT_EQ(line.FindDuplicateFieldName(outside), -1);
    }
}

}  // namespace
