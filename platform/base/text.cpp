/*
 * Turns Windows-1252 bytes into UTF-8 and back, reads UTF-16, and compares, searches, splits and
 * formats such texts. Decoding takes one character at a time off the front of a view and then
 * looks for its byte, with '?' for what has none. Everything that ignores case goes through two
 * tables computed at compile time, so that comparing, searching and changing case agree on which
 * letters belong together. The splitting and trimming functions copy nothing: their results point
 * into the text they were given, which has to outlive them.
 */
#include "platform/base/text.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdio>
#include <optional>

#include "platform/base/bytes.h"

namespace platform {
namespace {

// The characters of the bytes 80 to 9F; the others stand for themselves.
constexpr std::array<uint16_t, 32> kHighHalf = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                                0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                                0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                                0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// Starts with each byte as its own capital and then changes only the small letters. In E0 to FE
// the capitals stand 32 lower, so E9 becomes C9; the pairs from 9A on are irregular. DF is not
// touched and stays as it is.
constexpr std::array<uint8_t, 256> MakeUpperTable() {
    std::array<uint8_t, 256> table{};
    for (int i = 0; i < 256; ++i) table[i] = static_cast<uint8_t>(i);
    for (int i = 'a'; i <= 'z'; ++i) table[i] = static_cast<uint8_t>(i - 32);
    for (int i = 0xE0; i <= 0xFE; ++i)
        if (i != 0xF7) table[i] = static_cast<uint8_t>(i - 32);  // F7 is the division sign
    table[0x9A] = 0x8A;
    table[0x9C] = 0x8C;
    table[0x9E] = 0x8E;
    table[0xFF] = 0x9F;
    return table;
}

// Turns the upper table round: where E9 leads to C9 there, C9 leads to E9 here. This works because
// no two small letters share a capital; with two of them, the later one would win.
constexpr std::array<uint8_t, 256> MakeLowerTable(const std::array<uint8_t, 256>& upper) {
    std::array<uint8_t, 256> table{};
    for (int i = 0; i < 256; ++i) table[i] = static_cast<uint8_t>(i);
    for (int i = 0; i < 256; ++i)
        if (upper[i] != i) table[upper[i]] = static_cast<uint8_t>(i);
    return table;
}

constexpr auto kUpper = MakeUpperTable();
constexpr auto kLower = MakeLowerTable(kUpper);

bool IsBlank(char c) {
    // The range from tab to carriage return also holds line feed, vertical tab and form feed.
    return c == ' ' || (c >= '\t' && c <= '\r');
}

char FromCodePoint(uint32_t code) {
    // 80 to 9F are left out here, since those bytes mean other characters. They are found by their
    // place in the table: U+20AC is at 0 and gives 80, U+0178 is at 31 and gives 9F.
    if (code < 0x80 || (code >= 0xA0 && code <= 0xFF)) return static_cast<char>(code);
    if (code == 0x2212) return '-';                    // minus
    if (code == 0x2009 || code == 0x202F) return ' ';  // thin and narrow blanks
    auto at = std::find(kHighHalf.begin(), kHighHalf.end(), code);
    return at == kHighHalf.end() ? '?' : static_cast<char>(0x80 + (at - kHighHalf.begin()));
}

constexpr uint32_t kUnknown = 0xFFFD;

// Takes what is none, too: a stray byte, or the beginning of a character.
std::optional<uint32_t> TakeCharacter(std::string_view& utf8) {
    const auto first = static_cast<uint8_t>(utf8.front());
    utf8.remove_prefix(1);
    if (first < 0x80) return first;
    int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    if (more == 0) return {};
    // Keeps the bits of the first byte that belong to the character: five, four or three of them
    // when one, two or three bytes follow.
    uint32_t code = first & (0x3F >> more);
    for (; more > 0; --more) {
        // The byte that does not fit is left in the view, so that it is read as the beginning of
        // the next character. E2 82 followed by z is one failure, and then z.
        if (utf8.empty() || (utf8.front() & 0xC0) != 0x80) return {};
        code = code << 6 | (utf8.front() & 0x3F);
        utf8.remove_prefix(1);
    }
    return code;
}

bool IsUtf8(std::string_view bytes) {
    while (!bytes.empty())
        if (!TakeCharacter(bytes)) return false;
    return true;
}

}  // namespace

std::string ToUtf8(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (char c : text) {
        auto byte = static_cast<uint8_t>(c);
        // Nothing in the table is above FFFF, so three bytes are enough below. Byte 80 is U+20AC
        // and becomes E2 82 AC; B0 stands for itself and becomes C2 B0.
        uint32_t code = byte >= 0x80 && byte < 0xA0 ? kHighHalf[byte - 0x80] : byte;
        if (code < 0x80) {
            out += c;
        } else if (code < 0x800) {
            out += static_cast<char>(0xC0 | code >> 6);
            out += static_cast<char>(0x80 | (code & 0x3F));
        } else {
            out += static_cast<char>(0xE0 | code >> 12);
            out += static_cast<char>(0x80 | (code >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (code & 0x3F));
        }
    }
    return out;
}

std::string FromUtf8(std::string_view utf8) {
    std::string out;
    out.reserve(utf8.size());
    while (!utf8.empty()) out += FromCodePoint(TakeCharacter(utf8).value_or(kUnknown));
    return out;
}

std::string FromUtf16(std::string_view bytes) {
    // An odd byte at the end is dropped. The halves of a surrogate pair are looked up one by one,
    // so such a character gives two question marks.
    std::string out(bytes.size() / 2, 0);
    for (size_t i = 0; i < out.size(); ++i) out[i] = FromCodePoint(Load16(&bytes[2 * i]));
    return out;
}

std::string FromAnyEncoding(std::string_view bytes) {
    constexpr std::string_view kUtf16 = "\xFF\xFE", kUtf8 = "\xEF\xBB\xBF";
    if (bytes.starts_with(kUtf16)) return FromUtf16(bytes.substr(kUtf16.size()));
    if (bytes.starts_with(kUtf8)) bytes.remove_prefix(kUtf8.size());
    // A single sequence that is not UTF-8 makes the whole text count as code page, and its bytes
    // are kept unchanged. Plain ASCII comes out the same either way.
    return IsUtf8(bytes) ? FromUtf8(bytes) : std::string(bytes);
}

char UpperChar(char c) {
    return static_cast<char>(kUpper[static_cast<uint8_t>(c)]);
}
char LowerChar(char c) {
    return static_cast<char>(kLower[static_cast<uint8_t>(c)]);
}

std::string Upper(std::string_view text) {
    std::string out(text);
    std::transform(out.begin(), out.end(), out.begin(), UpperChar);
    return out;
}

std::string Lower(std::string_view text) {
    std::string out(text);
    std::transform(out.begin(), out.end(), out.begin(), LowerChar);
    return out;
}

int CompareNoCase(std::string_view a, std::string_view b) {
    size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        int difference = kUpper[static_cast<uint8_t>(a[i])] - kUpper[static_cast<uint8_t>(b[i])];
        if (difference) return difference;
    }
    // When one text begins with the other, the shorter one comes first.
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

bool EqualNoCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CompareNoCase(a, b) == 0;
}

bool StartsWithNoCase(std::string_view text, std::string_view start) {
    // A text shorter than the start is cut to its own length, and the sizes then differ.
    return EqualNoCase(text.substr(0, start.size()), start);
}

size_t FindNoCase(std::string_view text, std::string_view part, size_t from) {
    if (from > text.size()) return std::string_view::npos;
    auto same = [](char a, char b) { return UpperChar(a) == UpperChar(b); };
    auto at = std::search(text.begin() + from, text.end(), part.begin(), part.end(), same);
    // An empty part is found at `from`, even at the very end of the text, where the search returns
    // the same position as for a failure.
    return at == text.end() && !part.empty() ? std::string_view::npos : static_cast<size_t>(at - text.begin());
}

int32_t LeadingInt(std::string_view text) {
    size_t i = 0;
    while (i < text.size() && IsBlank(text[i])) ++i;
    bool negative = i < text.size() && text[i] == '-';
    if (i < text.size() && (text[i] == '-' || text[i] == '+')) ++i;
    int64_t value = 0;
    // Stops at the first value beyond 32 bits, which still fits in 64, so that any number of
    // digits can follow without an overflow. The clamp then brings it to the limit.
    for (; i < text.size() && text[i] >= '0' && text[i] <= '9' && value <= INT32_MAX; ++i)
        value = value * 10 + (text[i] - '0');
    return static_cast<int32_t>(std::clamp<int64_t>(negative ? -value : value, INT32_MIN, INT32_MAX));
}

std::string_view Trim(std::string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> pieces;
    for (size_t start = 0; (start = text.find_first_not_of(separators, start)) != text.npos;) {
        // Without a further separator the search gives npos, which becomes the end of the text.
        const size_t end = std::min(text.find_first_of(separators, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end;
    }
    return pieces;
}

std::vector<std::string_view> SplitFields(std::string_view text, char separator) {
    std::vector<std::string_view> fields;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        fields.push_back(text.substr(0, end));
        // The last field may have no separator to skip, and `end + 1` would then lie behind the
        // text.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return fields;
}

std::vector<std::string_view> SplitLines(std::string_view text) {
    std::vector<std::string_view> lines = SplitFields(text, '\n');
    // Only a carriage return before a line feed is part of the line end. One that closes the text
    // without a line feed stays: "a\r\nb\r" gives "a" and "b\r".
    for (std::string_view& line : lines)
        if (line.ends_with('\r') && line.end() != text.end()) line.remove_suffix(1);
    return lines;
}

std::string FormatV(const char* format, va_list arguments) {
    va_list again;
    // The first call only measures and uses up the arguments, so the second one needs a copy made
    // before it.
    va_copy(again, arguments);
    int length = std::vsnprintf(nullptr, 0, format, arguments);
    std::string out(length > 0 ? length : 0, '\0');
    // The extra one is for the final zero, which lands on the terminator that the string has
    // anyway. A negative length, for a failed format, leaves the text empty.
    if (length > 0) std::vsnprintf(out.data(), out.size() + 1, format, again);
    va_end(again);
    return out;
}

std::string Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string out = FormatV(format, arguments);
    va_end(arguments);
    return out;
}

}  // namespace platform
