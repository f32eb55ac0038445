/*
 * Parses a profile into lines that keep their own line ends, and changes it by replacing,
 * inserting or erasing single lines, so that joining them gives back everything untouched. An
 * index maps each section name to its header line; it must be corrected whenever lines move, which
 * Insert does by counting up and Erase by building it anew. ReadProfile and ChangeProfile connect
 * this text to files: the first waits for a file in use, the second edits the bytes within
 * ChangeWhole.
 */
#include "platform/store/profile_file.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr size_t kLongestValue = 1023;
constexpr int kPatience = 1'000, kLookAgain = 20;  // milliseconds
constexpr std::string_view kLineEnd = "\r\n";

bool IsOneLine(std::string_view text) {
    // The length is given because a view made from the literal alone would end before the zero
    // byte and not look for it.
    return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos;
}

bool IsComment(std::string_view line) {
    return Trim(line).starts_with(';');
}

std::optional<std::string_view> SectionName(std::string_view line) {
    line = Trim(line);
    if (!line.starts_with('[')) return std::nullopt;
    // The last bracket closes the name, so "[a]b]" gives "a]b". Without one, the name runs to the
    // end of the line: "[Half" gives "Half".
    return Trim(line.substr(1, std::min(line.rfind(']'), line.size()) - 1));
}

std::string_view KeyOf(std::string_view line) {
    return Trim(line.substr(0, line.find('=')));
}

std::string_view ValueOf(std::string_view line) {
    // Without a '=' this is the whole line, as npos + 1 is 0; callers look for the '=' first.
    return Trim(line.substr(line.find('=') + 1));
}

bool HasKey(std::string_view line, std::string_view key) {
    return line.find('=') != line.npos && !IsComment(line) && EqualNoCase(KeyOf(line), Trim(key));
}

std::string_view WithoutQuotes(std::string_view value) {
    bool quoted = value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0];
    return quoted ? value.substr(1, value.size() - 2) : value;
}

// In quotes where it would not be read back as it is.
std::string ToValue(std::string_view text) {
    // Tries what a reader would get. " a " would lose its blanks and "'b'" its quotes, so both get
    // a pair around them; a "b" stays bare, as its first and last characters differ.
    bool survives = WithoutQuotes(Trim(text)) == text;
    return survives ? std::string(text) : std::string("\"").append(text).append("\"");
}

}  // namespace

ProfileText::ProfileText(std::string_view text) {
    while (!text.empty()) {
        // Without a further '\n', size - 1 is the smaller, and the rest becomes the last line.
        // "A=1\nB" gives pieces of 4 and 1 characters.
        size_t size = std::min(text.find('\n'), text.size() - 1) + 1;
        m_lines.emplace_back(text.substr(0, size));
        text.remove_prefix(size);
    }
    FindSections();
}

// Of those with the same name the first one counts.
void ProfileText::FindSections() {
    m_sections.clear();
    for (size_t i = 0; i < m_lines.size(); ++i)
        if (const auto name = SectionName(m_lines[i])) m_sections.emplace(*name, i);
}

std::string ProfileText::Text() const {
    std::string text;
    for (const std::string& line : m_lines) text += line;
    return text;
}

std::optional<ProfileText::Range> ProfileText::Find(std::string_view section) const {
    const auto found = m_sections.find(Trim(section));
    if (found == m_sections.end()) return std::nullopt;
    const size_t begin = found->second + 1;
    size_t end = begin;
    while (end < m_lines.size() && !SectionName(m_lines[end])) ++end;
    return Range{begin, end};
}

std::optional<size_t> ProfileText::FindKey(std::string_view section, std::string_view key) const {
    // A missing section gives an empty range, so the search finds nothing. Lines before the first
    // header belong to no section and are never found.
    Range range = Find(section).value_or(Range{0, 0});
    for (size_t i = range.begin; i < range.end; ++i)
        if (HasKey(m_lines[i], key)) return i;
    return std::nullopt;
}

ProfileText::Range ProfileText::FindOrAdd(std::string_view section) {
    if (auto range = Find(section)) return *range;
    // Otherwise the header would be glued to the last line of the file.
    if (!m_lines.empty() && !m_lines.back().ends_with('\n')) m_lines.back() += kLineEnd;
    m_lines.push_back(std::string("[").append(section).append("]").append(kLineEnd));
    m_sections.emplace(Trim(section), m_lines.size() - 1);
    return {m_lines.size(), m_lines.size()};
}

// At the end of the section, before the blank lines that part it from the next.
void ProfileText::Insert(Range section, std::string line) {
    size_t at = section.end;
    while (at > section.begin && Trim(m_lines[at - 1]).empty()) --at;
    if (at > 0 && !m_lines[at - 1].ends_with('\n')) m_lines[at - 1] += kLineEnd;
    m_lines.insert(m_lines.begin() + static_cast<std::ptrdiff_t>(at), std::move(line.append(kLineEnd)));
    if (at + 1 == m_lines.size()) return;
    // Headers from the insertion point on have moved down by one. The section's own header lies
    // before it and stays.
    for (auto& [name, own] : m_sections)
        if (own >= at) ++own;
}

void ProfileText::Erase(size_t begin, size_t end) {
    m_lines.erase(m_lines.begin() + static_cast<std::ptrdiff_t>(begin),
                  m_lines.begin() + static_cast<std::ptrdiff_t>(end));
    // Building anew is needed for more than the shifted numbers: when the first of two sections
    // with one name goes, the second one counts from now on.
    FindSections();
}

std::optional<std::string> ProfileText::Get(std::string_view section, std::string_view key) const {
    auto line = FindKey(section, key);
    if (!line) return std::nullopt;
    // The quotes go before the cut, so they do not use up any of the permitted length.
    return std::string(WithoutQuotes(ValueOf(m_lines[*line])).substr(0, kLongestValue));
}

std::vector<std::string> ProfileText::GetSection(std::string_view section) const {
    std::vector<std::string> lines;
    Range range = Find(section).value_or(Range{0, 0});
    for (size_t i = range.begin; i < range.end; ++i) {
        std::string_view line = Trim(m_lines[i]);
        if (line.empty() || IsComment(line)) continue;
        bool hasValue = line.find('=') != line.npos;
        lines.push_back(hasValue ? std::string(KeyOf(line)).append("=").append(ValueOf(line)) : std::string(line));
    }
    return lines;
}

// Goes by the lines and not by the index, so names come in file order, as spelled there, and
// repeated ones appear repeatedly.
std::vector<std::string> ProfileText::SectionNames() const {
    std::vector<std::string> names;
    for (const std::string& line : m_lines)
        if (auto name = SectionName(line)) names.emplace_back(*name);
    return names;
}

bool ProfileText::Set(std::string_view section, std::string_view key, std::string_view value) {
    if (!IsOneLine(section) || !IsOneLine(key) || !IsOneLine(value)) return false;
    std::string text = std::string(key).append("=").append(ToValue(value));
    // An existing key keeps its place, but its whole line is written anew, with the caller's
    // spelling of the key and "\r\n" at the end.
    if (auto line = FindKey(section, key))
        m_lines[*line] = text.append(kLineEnd);
    else
        Insert(FindOrAdd(section), std::move(text));
    return true;
}

bool ProfileText::SetSection(std::string_view section, const std::vector<std::string>& lines) {
    if (!IsOneLine(section) || !std::all_of(lines.begin(), lines.end(), IsOneLine)) return false;
    Range range = FindOrAdd(section);
    auto begin = m_lines.begin() + static_cast<std::ptrdiff_t>(range.begin);
    auto end = m_lines.begin() + static_cast<std::ptrdiff_t>(range.end);
    auto isEntry = [](const std::string& line) { return !IsComment(line) && !Trim(line).empty(); };
    // Comments and blank lines stay in their order; the new lines come after them, apart from
    // blank lines at the end.
    m_lines.erase(std::remove_if(begin, end, isEntry), end);
    // The erased lines have shifted later headers, and FindOrAdd relies on the index.
    FindSections();
    // The range is looked up for each line, since every insertion moves its end.
    for (const std::string& line : lines) Insert(FindOrAdd(section), line);
    return true;
}

void ProfileText::DeleteSection(std::string_view section) {
    if (auto range = Find(section)) Erase(range->begin - 1, range->end);
}

Error ReadProfile(std::string_view file, ProfileText& text) {
    std::string bytes;
    Error error = ReadWhole(file, bytes);
    // At most 50 further tries, 20 milliseconds apart. Any other error ends the wait at once.
    for (int waited = 0; error == kErrorSharingViolation && waited < kPatience; waited += kLookAgain) {
        Sleep(kLookAgain);
        error = ReadWhole(file, bytes);
    }
    text = ProfileText(bytes);
    return IsMissing(error) ? Error() : error;
}

Error ChangeProfile(std::string_view file, const std::function<bool(ProfileText&)>& change) {
    bool accepted = false;
    Error error = ChangeWhole(file, [&](std::string& bytes) {
        ProfileText text(bytes);
        accepted = change(text);
        std::string changed = text.Text();
        if (!accepted || changed == bytes) return false;  // spares the disk
        bytes = std::move(changed);
        return true;
    });
    // A refused change and one that alters nothing both return false above; `accepted` tells them
    // apart, giving 87 for the first only. An error from ChangeWhole goes before either.
    return error || accepted ? error : kErrorInvalidParameter;
}

}  // namespace platform
