/*
 * Checks how an edited document of lamp corrections treats files on the disk and areas on the
 * sign. Each test starts with its own fixture, makes a first file with New, edits and saves
 * through the document, and then compares the reds in memory or on the disk. Results depend on
 * earlier steps: revisions count up from one Save to the next, and area values build on those set
 * before.
 */
#include "libs/signpicture/cal_document.h"

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

constexpr uint32_t kRows = 8, kColumns = 16;
// Left, top, right, bottom, the last two exclusive: the halves meet at column 8 without sharing a
// lamp.
constexpr BulbRect kLeft{0, 0, 8, 8}, kRight{8, 0, 16, 8}, kAll{0, 0, 16, 8};

class CalDocument : public testing::Test {
protected:
    // Takes today's date at each call. Face 1 is 'A' and face 2 is 'B', so Name("R01", 'B') ends
    // in ".FB.R01.CAX".
    static std::string Name(const std::string& revision, char face = 'A') {
        return "C:\\Main." + CLxFileCalibration::DateText(platform::LocalTimeNow()) + ".F" + face + "." + revision +
               ".CAX";
    }
    // An average, so it proves a value for every lamp only where the area is known to be even. 999
    // marks a failed call, and no test expects it.
    static int RedOf(const CLxCalDocument& document, const BulbRect& area) {
        PixelCorrection value;
        return document.GetAreaAverage(area, value) ? value.red : 999;
    }
    // Reads through a second document, so that the edits and path of m_document stay untouched.
    int RedIn(const std::string& path) const {
        CLxCalDocument document;
        return document.Open(path, kRows, kColumns) ? RedOf(document, kAll) : 999;
    }

    // Declared before m_document, hence destroyed after it.
    platform::TestRoot m_root;
    const FaceOfSign m_face{"Main", 1, "C:\\"};
    CLxCalDocument m_document;
};

TEST_F(CalDocument, WhatWasThereStays) {
    ASSERT_TRUE(m_document.New(m_face, kRows, kColumns));
    EXPECT_EQ(m_document.GetPath(), Name("R01"));
    EXPECT_TRUE(m_document.SetAreaValue(kAll, {.red = 1}));
    EXPECT_TRUE(m_document.Save(m_face, true));
    EXPECT_EQ(m_document.GetPath(), Name("R01"));

    ASSERT_TRUE(m_document.Open(Name("R01"), kRows, kColumns));
    EXPECT_FALSE(m_document.IsModified());
    m_document.SetAreaValue(kAll, {.red = 2});
    EXPECT_TRUE(m_document.IsModified());
    EXPECT_TRUE(m_document.Save(m_face));
    // This Save finds the file as the previous one left it, so R02 is written again instead of an
    // R03 being made.
    m_document.SetAreaValue(kAll, {.red = 3});
    EXPECT_TRUE(m_document.Save(m_face));
    EXPECT_EQ(RedIn(Name("R01")), 1);
    EXPECT_EQ(RedIn(Name("R02")), 3) << "one revision for one sitting";

    // Another program saves the same file.
    CLxFileCalibrationEx other(kRows, kColumns);
    ASSERT_TRUE(other.Open(Name("R02"), LxOpenEdit) && other.ReadFile());
    other.SetAreaCalData(kAll, {.red = 50});
    // Gives the other program's writing a later time than the document's own.
    platform::Sleep(2);
    ASSERT_TRUE(other.WriteFile());
    other.Close();
    m_document.SetAreaValue(kAll, {.red = 4});
    EXPECT_TRUE(m_document.Save(m_face));
    EXPECT_EQ(RedIn(Name("R02")), 50);
    EXPECT_EQ(RedIn(Name("R03")), 4);

    // The next face begins with what this one has.
    m_document.SetAreaValue(kAll, {.red = 5});
    EXPECT_TRUE(m_document.Save({"Main", 2, "C:\\"}));
    EXPECT_EQ(RedIn(Name("R03")), 4);
    EXPECT_EQ(RedIn(Name("R01", 'B')), 5);
    m_document.SetAreaValue(kAll, {.red = 6});
    EXPECT_TRUE(m_document.Save({"Main", 2, "C:\\"}));
    EXPECT_EQ(RedIn(Name("R01", 'B')), 6);
}

TEST_F(CalDocument, ASignOfAnotherSizeKeepsTheCorrectionsOfItsLamps) {
    ASSERT_TRUE(m_document.New(m_face, kRows, kColumns));
    m_document.SetAreaValue(kRight, {.red = 7});
    ASSERT_TRUE(m_document.Save(m_face, true));
    for (const auto& [rows, columns] : {std::pair(16u, 48u), {8u, 48u}, {8u, 12u}, {4u, 16u}}) {
        SCOPED_TRACE(testing::Message() << rows << " x " << columns);
        ASSERT_TRUE(m_document.Open(Name("R01"), rows, columns));
        EXPECT_TRUE(m_document.IsModified()) << "the sign can't use the file";
        // Lamp by lamp, since an average could hide shifted columns. With 12 columns only 8 to 11
        // still have the 7; rows and columns that the file lacked are 0.
        for (int row = 0; row < static_cast<int>(rows); ++row)
            for (int column = 0; column < static_cast<int>(columns); ++column)
                ASSERT_EQ(RedOf(m_document, {column, row, column + 1, row + 1}),
                          row < 8 && column >= 8 && column < 16 ? 7 : 0);
    }
    EXPECT_FALSE(m_document.Open("C:\\None.CAX", kRows, kColumns));
    EXPECT_FALSE(m_document.IsLoaded());
    EXPECT_FALSE(m_document.SetAreaValue(kAll, {}));
}

TEST_F(CalDocument, AFailedSavingLeavesEverythingAsItWas) {
    ASSERT_TRUE(m_document.New(m_face, kRows, kColumns));
    m_document.SetAreaValue(kAll, {.red = 1});
    ASSERT_TRUE(m_document.Save(m_face, true));
    ASSERT_TRUE(m_document.Open(Name("R01"), kRows, kColumns));
    m_document.SetAreaValue(kAll, {.red = 7});
    // No test step makes this folder, so writing there fails.
    EXPECT_FALSE(m_document.Save({"Main", 1, "C:\\Nowhere"}));
    EXPECT_TRUE(m_document.IsModified());
    EXPECT_EQ(m_document.GetPath(), Name("R01"));
    EXPECT_EQ(RedOf(m_document, kAll), 7);
    EXPECT_EQ(RedIn(Name("R01")), 1);
    EXPECT_TRUE(m_document.Save(m_face)) << "once there is a place for it";
}

TEST_F(CalDocument, AreasEndWithTheSign) {
    ASSERT_TRUE(m_document.New(m_face, kRows, kColumns));
    // Covers {12, 4, 20, 12}, of which {12, 4, 16, 8} is on the sign.
    m_document.SetAreaValue(kRight.Moved(4, 4), {.red = 10});
    EXPECT_EQ(RedOf(m_document, {12, 4, 16, 8}), 10);
    EXPECT_EQ(RedOf(m_document, {0, 0, 12, 8}), 0);
    EXPECT_FALSE(m_document.SetAreaValue(kRight.Moved(8, 0), {.red = 10}));

    bool isClipped = true;
    // The lamps hold 10 or 0, so -245 and -255 both stop at -128.
    EXPECT_TRUE(m_document.OffsetArea(kAll, {.red = -255}, isClipped));
    EXPECT_TRUE(isClipped);
    EXPECT_EQ(RedOf(m_document, kAll), -128);
    // -128 + 200 = 72 is within the limits, and the flag left true by the call before has to be
    // cleared.
    EXPECT_TRUE(m_document.OffsetArea(kAll, {.red = 200, .green = 1}, isClipped));
    EXPECT_FALSE(isClipped);
    EXPECT_EQ(RedOf(m_document, kAll), 72);

    m_document.SetAreaValue(kLeft, {.red = 1});
    EXPECT_TRUE(m_document.SwapAreas(kLeft, kRight));
    EXPECT_EQ(RedOf(m_document, kLeft), 72);
    EXPECT_EQ(RedOf(m_document, kRight), 1);
    // Both have 12 lamps, but 3 x 4 is not 4 x 3.
    EXPECT_FALSE(m_document.SwapAreas({0, 0, 3, 4}, {8, 0, 12, 3}));
    EXPECT_FALSE(m_document.SwapAreas(kLeft, kLeft.Moved(4, 0))) << "they overlap";
    const BulbRect small[] = {{0, 0, 2, 2}, {4, 4, 8, 8}}, tooLarge[] = {kAll};
    EXPECT_TRUE(m_document.CopyArea(kRight, small));
    EXPECT_EQ(RedOf(m_document, small[1]), 1);
    EXPECT_FALSE(m_document.CopyArea(kRight, tooLarge));
    // Nothing was saved since New, so the lamps return to no corrections.
    EXPECT_TRUE(m_document.ReloadArea(kAll));
    EXPECT_EQ(RedOf(m_document, kAll), 0);
}

}  // namespace
