#include "apps/designer/import_text/text_pages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/picture/font.h"

namespace designer {
namespace {

using testing::ElementsAre;
using Pages = std::vector<std::string>;

const platform::FontRecord kFixed{.height = -5, .face = "Lx Fixed  5 Wide"};
const int kLetter = platform::Font(kFixed).Width("x");

TEST(TextPages, HoldAsManyLinesAsFit) {
    EXPECT_THAT(PagesByLines("1\n2\n3\n4\n5\n6\n7", {.lines = 3}), ElementsAre("1\n2\n3\n", "4\n5\n6\n", "7"));
    EXPECT_THAT(PagesByLines("1\n\n\n", {.lines = 2}), ElementsAre("1\n\n", "\n"));
    EXPECT_THAT(PagesByLines("1\n2\n", {.lines = 2}), ElementsAre("1\n2\n"));  // nothing dark behind it
    EXPECT_THAT(PagesByLines("", {}), ElementsAre(""));
}

TEST(TextPages, WrapBetweenWords) {
    struct {
        const char* text;
        int lines;
        Pages pages;
    } const cases[] = {
        {"", 2, {""}},
        {"one two", 2, {"one two"}},
        {"one two three", 2, {"one two\nthree"}},
        {"one  two three four five", 2, {"one  two\nthree", "four\nfive"}},
        {"one two    three", 2, {"one two\nthree"}},        // blanks at the end are nothing to see
        {"one  \ntwo\nthree", 2, {"one\ntwo\n", "three"}},  // a line of its own stays one
        {"one two three\nfour", 2, {"one two\nthree\n", "four"}},
        {"one\n", 1, {"one\n"}},
        {"incredibly so", 2, {"incredib\nso"}},  // a word that is too wide loses its end
        {"an incredibly", 1, {"an", "incredib"}},
        {"\tone", 1, {"\tone"}},
    };
    for (const auto& [text, lines, pages] : cases)
        EXPECT_EQ(PagesByWords(text, {.lines = lines, .columns = 8 * kLetter}, kFixed), pages) << text;
}

// As frames store it, with two slashes for each.
TEST(TextPages, TakeFilesThatAreNoTexts) {
    const std::string file(3'000'000, 'x');  // hours, were each letter measured again and again
    EXPECT_THAT(PagesByWords(file, {.lines = 1, .columns = 2 * kLetter}, kFixed), ElementsAre("xx"));
}

TEST(TextPages, EndWhereTheTextOfAFrameIsFull) {
    const PageSize size{.lines = 100, .columns = 100 * kLetter, .characters = 8};
    EXPECT_THAT(PagesByWords("abc def ghi", size, kFixed), ElementsAre("abc def", "ghi"));
    EXPECT_THAT(PagesByWords("a/b c/d", size, kFixed), ElementsAre("a/b", "c/d"));
    EXPECT_THAT(PagesByLines("abc\ndef\nghi", size), ElementsAre("abc\ndef\n", "ghi"));
}

}  // namespace
}  // namespace designer
