// Texts are Windows-1252 bytes everywhere in the suite; lengths count bytes. Only borders convert: names of files on
// disk, databases and windows. One case folding of that code page serves paths, keys, names and SQL.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The five bytes without a character in the code page travel as U+0081, U+008D, U+008F, U+0090 and U+009D, so that
// every text survives the way there and back. Characters that the code page lacks become '?', but for the minus and the
// blanks with which many programs write numbers.
std::string ToUtf8(std::string_view text);
std::string FromUtf8(std::string_view utf8);
std::string FromUtf16(std::string_view bytes);  // little-endian; each pair of bytes becomes one

// What another program wrote: today's write UTF-8, or begin with a mark of UTF-16, and earlier ones wrote the code
// page.
std::string FromAnyEncoding(std::string_view bytes);

char UpperChar(char c);
char LowerChar(char c);
std::string Upper(std::string_view text);
std::string Lower(std::string_view text);

int CompareNoCase(std::string_view a, std::string_view b);  // <0, 0, >0; by folded byte values
bool EqualNoCase(std::string_view a, std::string_view b);
bool StartsWithNoCase(std::string_view text, std::string_view start);
size_t FindNoCase(std::string_view text, std::string_view part, size_t from = 0);  // npos when absent

struct LessNoCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return CompareNoCase(a, b) < 0; }
};

// The number that a text begins with: blanks, a sign, digits; 0 without digits, clamped to 32 bits.
int32_t LeadingInt(std::string_view text);

std::string_view Trim(std::string_view text);  // without blanks, tabs and line ends on both sides

// What stands between any of the separators; empty pieces are left out.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators);

// What each separator ends, empty pieces, too, and what follows the last one unless that is empty.
std::vector<std::string_view> SplitFields(std::string_view text, char separator);

// The lines of a text, empty ones, too, without their ends: a line feed and a carriage return before it.
std::vector<std::string_view> SplitLines(std::string_view text);

[[gnu::format(printf, 1, 2)]] std::string Format(const char* format, ...);
std::string FormatV(const char* format, va_list arguments);

}  // namespace platform
