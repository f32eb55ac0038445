/*
 * Splits a line of text into letters, tabs and codes, and writes codes of the same form. ReadToken
 * keeps no state: the caller hands the end of one token in as the start of the next until LineEnd
 * comes back. CodeFor takes its letters from the table that ReadToken searches, so both agree on
 * what a code looks like.
 */
#include "apps/designer/drawing/text_codes.h"

#include <algorithm>
#include <iterator>

namespace designer {
namespace {

constexpr size_t kCodeLength = 5;

struct Code {
    TextPart part;
    char letters[3];
};
constexpr Code kCodes[] = {
    {TextPart::Font, "fn"},        {TextPart::CharSpacing, "ct"},     {TextPart::WordSpacing, "wt"},
    {TextPart::LineSpacing, "lt"}, {TextPart::InternalLeading, "it"}, {TextPart::Justification, "tj"},
    {TextPart::Color, "cr"}};

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

}  // namespace

// The names are indexed by the value of the part, so they have to stay in the order of TextPart.
const char* NameOf(TextPart part) {
    constexpr const char* names[] = {
        "Text",  "Font", "Char Spacing",    "Word Spacing", "Line Spacing", "Internal Leading", "Justification",
        "Color", "Tab",  "Carriage Return", "unknown 1",    "unknown 2",    "unknown 3"};
    return names[static_cast<size_t>(part)];
}

// What merely resembles a code is read as text: in "/xA" the slash becomes a letter and reading
// goes on one place further, which gives three letters.
TextToken ReadToken(std::string_view line, size_t at) {
    if (at >= line.size()) return {TextPart::LineEnd, line.size()};
    const std::string_view rest = line.substr(at);
    if (rest[0] == '\t') return {TextPart::Tab, at + 1, 0, '\t'};
    if (rest[0] != '/') return {TextPart::Text, at + 1, 0, rest[0]};
    // Has no character, unlike the other stray slashes, so a slash that ends the line does not
    // count as something to see.
    if (rest.size() == 1) return {TextPart::LastSlash, at + 1};
    if (rest[1] == '/') return {TextPart::Text, at + 2, 0, '/'};
    if (rest.size() < kCodeLength) return {TextPart::ShortCode, at + 1, 0, '/'};
    if (IsDigit(rest[3]) && IsDigit(rest[4])) {
        for (const Code& code : kCodes)
            if (rest.substr(1, 2) == code.letters)
                return {code.part, at + kCodeLength, (rest[3] - '0') * 10 + rest[4] - '0'};
    }
    return {TextPart::UnknownCode, at + 1, 0, '/'};
}

std::string CodeFor(TextPart part, int number) {
    const Code* code =
        std::find_if(std::begin(kCodes), std::end(kCodes), [&](const Code& c) { return c.part == part; });
    // A code has room for two digits, so 120 is written as 99 and -3 as 00.
    const int two = std::clamp(number, 0, 99);
    return {'/', code->letters[0], code->letters[1], static_cast<char>('0' + two / 10),
            static_cast<char>('0' + two % 10)};
}

}  // namespace designer
