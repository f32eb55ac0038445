/*
 * Checks the conversions, the case folding, the reading of numbers and the splitting with short
 * texts, most of them at the borders: bytes without a character, sequences cut in the middle,
 * numbers beyond 32 bits and empty pieces.
 */
#include "platform/base/text.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Text, EveryByteSurvivesTheWayThroughUtf8) {
    std::string all;
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    EXPECT_EQ(FromUtf8(ToUtf8(all)), all);
    EXPECT_EQ(ToUtf8("21\xB0 \x80"), "21\u00B0 \u20AC");
}

TEST(Text, WhatTheCodePageLacksBecomesAQuestionMark) {
    EXPECT_EQ(FromUtf8("a\u0416b\U0001F600c"), "a?b?c");
    EXPECT_EQ(FromUtf8("\u22121\u202F234\u2009m"), "-1 234 m");
    // Eleven bytes make five units, and the z is left over. The last two question marks are the
    // halves of one surrogate pair.
    EXPECT_EQ(FromUtf16(std::string_view("A\0\xAC\x20\x16\x04\x3D\xD8\0\xDEz", 11)), "A\x80???");
    EXPECT_EQ(FromUtf8("\xC3"), "?");  // cut in the middle
    // The stray 80 gives one question mark, the unfinished E2 82 another, and z is kept.
    EXPECT_EQ(FromUtf8("\x80\xE2\x82z"), "??z");
}

TEST(Text, ComesFromAnyProgram) {
    using namespace std::string_view_literals;
    for (const std::string_view bytes : {"21 \xB0 \x80"sv, "21 \u00B0 \u20AC"sv, "\uFEFF21 \u00B0 \u20AC"sv,
                                         "\xFF\xFE\x32\0\x31\0 \0\xB0\0 \0\xAC\x20"sv})
        EXPECT_EQ(FromAnyEncoding(bytes), "21 \xB0 \x80");
    // In each of these but the empty one, E9 promises two more bytes that do not come, so even a
    // text with a proper UTF-8 character in it stays as it is.
    for (const std::string_view bytes : {""sv, "caf\xE9"sv, "caf\xE9 \u00B0"sv, "\xE9t\xE9"sv})
        EXPECT_EQ(FromAnyEncoding(bytes), bytes);
}

TEST(Text, FoldingCoversTheWholeCodePage) {
    // The literals are cut after DF because the e would otherwise be read as another hexadecimal
    // digit.
    EXPECT_TRUE(
        EqualNoCase("stra\xDF"
                    "e \xE9\x9C\xFF",
                    "STRA\xDF"
                    "E \xC9\x8C\x9F"));
    // They lie 32 apart, just like a small letter and its capital.
    EXPECT_FALSE(EqualNoCase("\xF7", "\xD7"));  // division and multiplication signs
    EXPECT_EQ(Lower(Upper("\xE5\x9Ez")), "\xE5\x9Ez");
    EXPECT_LT(CompareNoCase("intro", "INTRO2"), 0);
    EXPECT_EQ(FindNoCase("C:\\Data\\x.sign", ".SIGN"), 9u);
    EXPECT_EQ(FindNoCase("abc", "d"), std::string_view::npos);
}

TEST(Text, LeadingIntReadsAsFarAsItCan) {
    struct {
        const char* text;
        int32_t value;
    } cases[] = {
        {" \t-12x", -12},           {"+7", 7}, {"", 0}, {"x1", 0}, {"- 1", 0}, {"99999999999999999999", INT32_MAX},
        {"-99999999999", INT32_MIN}};
    for (auto& c : cases) EXPECT_EQ(LeadingInt(c.text), c.value) << c.text;
}

TEST(Text, SplitLeavesOutEmptyPieces) {
    EXPECT_EQ(Split(", a b,,c", ", "), (std::vector<std::string_view>{"a", "b", "c"}));
    EXPECT_TRUE(Split(" ,", ", ").empty());
}

TEST(Text, SplitFieldsKeepsEmptyOnes) {
    EXPECT_EQ(SplitFields("\ta\t\tb c\t", '\t'), (std::vector<std::string_view>{"", "a", "", "b c"}));
    EXPECT_TRUE(SplitFields("", '\t').empty());
}

}  // namespace
}  // namespace platform
