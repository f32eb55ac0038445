/*
 * Runs scanning from end to end against the library's simulated device. Each test first makes a
 * TestScanner, whose constructor writes the configuration that the library reads, and only then
 * looks for devices and opens one. That object has to outlive the scan, since its destructor
 * deletes the configuration. The tests check size and colours of the picture, the choices on
 * offer, both ways to end a scan early, and the messages of failures.
 */
#include "platform/camera/scanner.h"

#include <set>
#include <tuple>

#include <gtest/gtest.h>

#include "platform/camera/scanner_testing.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

// The set drops repeated colours, so its size tells a pattern from a blank picture.
std::set<std::tuple<int, int, int>> ColorsOf(const Bitmap& picture) {
    std::set<std::tuple<int, int, int>> colors;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            const Color color = picture.ColorAt(x, y);
            colors.emplace(color.red, color.green, color.blue);
        }
    return colors;
}

class ScannerTest : public testing::Test {
protected:
    // Unless exactly one device is found, there is no picture and `problem` stays as it was.
    static std::optional<Bitmap> Scan(const ScanSettings& settings, std::string& problem) {
        const std::vector<ScannerInfo> found = FindScanners();
        if (found.size() != 1) return {};
        const auto scanner = Scanner::Open(found[0].device, problem);
        return scanner ? scanner->Scan(
                             settings, [](int) { return true; }, problem)
                       : std::nullopt;
    }

    TestRoot m_root;
};

TEST_F(ScannerTest, GivesWhatLiesOnTheGlass) {
    struct Case {
        const char* options;
        const char* mode;
        size_t leastColors;
    };
    std::string problem;
    // Gray needs fewer colours, since red, green and blue are equal there; with depth 1 only black
    // and white are left, hence 2.
    for (const Case& test : {Case{"", "Color", 8},
                             {"three-pass true\n", "Color", 8},
                             {"depth 16\n", "Color", 8},
                             {"", "Gray", 4},
                             {"depth 1\n", "Gray", 2}}) {
        SCOPED_TRACE(std::string(test.options) + test.mode);
        const TestScanner device(test.options);
        // 50.8 mm are 2 inches and 25.4 mm are 1, so 100 dots per inch give 200 by 100 pixels; the
        // checks below leave a little for rounding.
        const auto picture = Scan({test.mode, 100, {0, 0, 50.8, 25.4}}, problem);
        ASSERT_TRUE(picture) << problem;
        EXPECT_NEAR(picture->Width(), 200, 1);
        EXPECT_NEAR(picture->Height(), 100, 2);
        EXPECT_GE(ColorsOf(*picture).size(), test.leastColors);
    }
}

TEST_F(ScannerTest, OffersItsOwnChoices) {
    const TestScanner device;
    std::string problem;
    const auto scanner = Scanner::Open(FindScanners().at(0).device, problem);
    ASSERT_TRUE(scanner) << problem;
    EXPECT_EQ(scanner->Modes(), (std::vector<std::string>{"Gray", "Color"}));
    EXPECT_EQ(scanner->Glass().width, 200);
    const ScanSettings usual = scanner->Usual();
    EXPECT_EQ(usual.mode, "Color");
    EXPECT_EQ(usual.resolution, 150);
}

TEST_F(ScannerTest, AScanCanEndEarly) {
    const TestScanner device;
    std::string problem;
    const auto scanner = Scanner::Open(FindScanners().at(0).device, problem);
    ASSERT_TRUE(scanner) << problem;
    ScanSettings settings = scanner->Usual();
    EXPECT_FALSE(scanner->Scan(
        settings, [](int) { return false; }, problem));  // the person has cancelled it
    EXPECT_EQ(problem, "");
    // The glass is 200 mm wide, so one row would have about 200 / 25.4 * 1200 = 9449 pixels.
    settings.resolution = 1200;
    EXPECT_FALSE(scanner->Scan(
        settings, [](int) { return true; }, problem));
    EXPECT_TRUE(problem.starts_with("The picture would be too large.")) << problem;
}

TEST_F(ScannerTest, WhatWasStoppedIsNoPicture) {
    const TestScanner device("read-delay true\nread-delay-duration 1000\nread-limit true\nread-limit-size 4096\n");
    std::string problem;
    const auto scanner = Scanner::Open(FindScanners().at(0).device, problem);
    ASSERT_TRUE(scanner) << problem;
    // Returns true throughout, so that only Stop can end the scan; above 10 percent it is surely
    // at work.
    const auto stop = [&](int percent) {
        if (percent > 10) scanner->Stop();
        return true;
    };
    EXPECT_FALSE(scanner->Scan(scanner->Usual(), stop, problem));
    EXPECT_EQ(problem, "");
}

TEST_F(ScannerTest, TellsWhatIsWrong) {
    std::string problem;
    {
        const TestScanner device("read-status-code \"SANE_STATUS_JAMMED\"\n");
        EXPECT_FALSE(Scan({"Color", 100, {0, 0, 50, 50}}, problem));
        EXPECT_EQ(problem, "Document feeder jammed");
    }
    // The device ended with the block above and took its configuration along, so the search finds
    // nothing.
    EXPECT_TRUE(FindScanners().empty());
    EXPECT_FALSE(Scanner::Open("nobody:0", problem));
    EXPECT_NE(problem, "");
}

}  // namespace
}  // namespace platform
