/*
 * Tests the event log by writing entries into a test's root and reading the files back as lines.
 * They cover how texts and strings become one line, how the log goes on after a broken end, and
 * whether two processes that write at once lose entries when the log starts anew. The time at the
 * head of a line is cut off before comparing, so the results do not depend on the clock.
 */
#include "platform/service/event_log.h"

#include <fstream>
#include <set>

#include <gtest/gtest.h>

#include "platform/base/root.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

std::vector<std::string> Lines(const std::filesystem::path& file) {
    std::vector<std::string> lines;
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
}

TEST(EventLog, TellsEachEntryInOneLine) {
    // The text of number 0 must not be used. The last one has a percent sign without a number, and
    // numbers beyond the strings given, which must stay as they are.
    constexpr EventText kTexts[] = {
        {0, "The operation completed successfully.\n"},
        {1, "The port \"%1\" for RTD Input%2 failed to open.\n"},
        {2, "Error = %3. Device \"%4\".\n"},
        {3, "At 100%: %12, %9\nCheck the log.\n"},
    };
    // In the third case a string holds "%2" and a line break: it is not filled again, and each
    // control character becomes a blank. In the fourth, %3 and %4 take "c" and "d", so "a" and "b"
    // follow. The single byte DC must come out as the two bytes of UTF-8.
    const struct {
        uint32_t id;
        std::vector<std::string> strings;
        const char* told;
    } cases[] = {
        {0, {"LxSign error: 5", "SetServiceStatus"}, "LxSign error: 5 SetServiceStatus"},
        {1, {"COM2", "3"}, "The port \"COM2\" for RTD Input3 failed to open."},
        {1, {"%2\r\nforged", "3"}, "The port \"%2  forged\" for RTD Input3 failed to open."},
        {2, {"a", "b", "c", "d"}, "Error = c. Device \"d\". a b"},
        {3, {"x"}, "At 100%: %12, %9 Check the log. x"},
        {4,
         {"\xDC"
          "ber"},
         "\xC3\x9C"
         "ber"},
        {4, {}, ""},
    };
    TestRoot root;
    DrivenClock clock;
    SetEventTexts("LxSign", kTexts);
    // The source differs in case from the one the texts were set for, and must find them.
    for (const auto& one : cases) ReportEvent("lxsign", EventType::Warning, one.id, one.strings);
    const auto lines = Lines(EventLogFile());
    ASSERT_EQ(lines.size(), std::size(cases));
    for (size_t i = 0; i < lines.size(); ++i) {
        const std::string head = "\twarning\tlxsign\t0000000" + std::to_string(cases[i].id) + "\t";
        ASSERT_GT(lines[i].size(), 19u);
        // The first 19 characters are date and time, as in "2026-12-31 12:04:40".
        EXPECT_EQ(lines[i].substr(19), head + cases[i].told);
    }
}

TEST(EventLog, GoesOnWhereItBrokeOff) {
    TestRoot root;
    const std::string lost(5000, '\0');  // by a power failure
    // Each number counts the lines after the new entry. The zero bytes go and "tw" gets its line
    // end, which makes "one", "tw" and the new one: 3. A file of nothing but zero bytes leaves the
    // new one: 1.
    const std::pair<std::string, size_t> cases[] = {
        {"one\ntw" + lost, 3}, {"one\n" + lost, 2}, {lost, 1}, {"one\ntw", 3}, {"one\n", 2}};
    for (const auto& [before, count] : cases) {
        std::ofstream(EventLogFile()) << before;
        ReportEvent("LxSign", EventType::Error, 0, {"new"});
        const auto lines = Lines(EventLogFile());
        ASSERT_EQ(lines.size(), count) << before;
        // The year's first digit at the start shows that the entry did not continue the broken
        // line.
        EXPECT_TRUE(lines.back().starts_with("2") && lines.back().ends_with("\tnew")) << lines.back();
    }
}

TEST(EventLog, LosesNothingOfManyWritersWhenItStartsAnew) {
    constexpr size_t kLongest = 16 << 20;
    constexpr int kEach = 700;
    const std::string longText(1000, 'x');
    TestRoot root;
    // Leaves room for 700,000 characters below the limit. Two writers with 700 entries of over
    // 1000 characters each need twice that, so the log must start anew while both are writing.
    std::ofstream(EventLogFile()) << std::string(kLongest - kEach * longText.size(), 'x') << '\n';
    auto write = [&](const std::string& who) {
        for (int i = 0; i < kEach; ++i)
            ReportEvent(who, EventType::Information, 1, {std::to_string(i) + " " + longText});
    };
    OtherProcess other([&] {
        OtherProcess::LetGoOn();
        write("other");
        return 0;
    });
    write("this");
    EXPECT_EQ(other.Result(), 0);

    std::set<std::string> entries;
    for (const auto& file : {RootFolder() / "events.old.log", EventLogFile()}) {
        EXPECT_LE(std::filesystem::file_size(file), kLongest);
        // Without the time and its tab, entries still differ by source and number, so the set
        // holds the long first line and 700 entries from each writer: 1401.
        for (const std::string& line : Lines(file)) entries.insert(line.substr(20));
    }
    EXPECT_EQ(entries.size(), 1u + 2u * kEach);
}

}  // namespace
}  // namespace platform
