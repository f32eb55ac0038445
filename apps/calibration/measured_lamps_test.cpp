/*
 * Writes small text files of readings for a sign of 2 rows and 3 columns, loads them, and checks
 * the mean, the corrections and the refusals. The fixture collects only the log texts that report
 * a failure, so an empty list means that each logged step went well.
 */
#include "apps/calibration/measured_lamps.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace calibration {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class MeasuredLamps : public testing::Test {
protected:
    size_t Load(std::string_view text) {
        EXPECT_EQ(platform::WriteWhole("C:\\Lamps.txt", text), 0u);
        return m_import.Load("C:\\Lamps.txt", 2, 3);
    }

    platform::TestRoot m_root;
    platform::Answers m_answers;
    std::vector<std::string> m_failures;
    CLxCalDataImport m_import{[this](LogType, bool isWell, const std::string& text) {
        if (!isWell) m_failures.push_back(text);
    }};
};

TEST_F(MeasuredLamps, DarkerOnesGetMoreLight) {
    // A byte order mark, a tab, a plus sign with an exponent, a decimal comma and a blank line
    // must all be coped with. The six readings add up to 600.
    EXPECT_EQ(Load("\xEF\xBB\xBF"
                   "98 102\t100 \r\n+1e2 99,5 100.5\r\n\r\n"),
              6u);
    EXPECT_DOUBLE_EQ(m_import.GetMean(), 100);
    std::vector<PixelCorrection> corrections(6, {.blue = 3, .green = 2, .red = -2});
    EXPECT_TRUE(m_import.Adjust(corrections, kImportRed, 0.4));
    const auto reds = [&] {
        std::vector<int> values;
        for (const PixelCorrection& value : corrections) values.push_back(value.red);
        return values;
    };
    // A step is 0.4 here: 98 gives 5 steps, and -2 becomes 3; 100.5 gives -1.25, cut to -1, and -2
    // becomes -3.
    EXPECT_THAT(reds(), ElementsAre(3, -7, -2, -2, -1, -3));
    EXPECT_EQ(corrections[0].green, 2);
    EXPECT_TRUE(m_import.Adjust(corrections, kImportWhite, 0.01));
    // Now a step is 0.01, on top of the first change: 98 gives 200 steps, and 3 + 200 stops at
    // 127.
    EXPECT_THAT(reds(), ElementsAre(127, -128, -2, -2, 49, -53));
    EXPECT_EQ(corrections[0].green, 127);
    EXPECT_EQ(corrections[5].blue, -47);
    EXPECT_TRUE(m_failures.empty());

    corrections.pop_back();
    EXPECT_FALSE(m_import.Adjust(corrections, kImportRed, 0.4));
}

TEST_F(MeasuredLamps, OfAnotherSignAreRefused) {
    for (const char* text : {"", "1 2 3\n", "1 2 3\n4 5 6\n7 8 9", "1 2\n3 4", "1 2 3\n4 5\n"})
        EXPECT_EQ(Load(text), 0u);
    EXPECT_EQ(m_import.Load("C:\\None.txt", 2, 3), 0u);
    EXPECT_THAT(m_answers.Texts(),
                ElementsAre(HasSubstr("0 x 3"), HasSubstr("1 x 3"), HasSubstr("3 x 3"), HasSubstr("2 x 2"),
                            HasSubstr("2 x 2"), HasSubstr("Error opening C:\\None.txt!")));
    // One for each load: five for the dimensions and one for the file that is not there.
    EXPECT_EQ(m_failures.size(), 6u);
}

}  // namespace
}  // namespace calibration
