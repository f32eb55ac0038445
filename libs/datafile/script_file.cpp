/*
 * Keeps a script as lines in memory and splits one line at a time into tokens. Reading replaces
 * the lines by those of the open file and writing stores them all; edits in between touch memory
 * only. Parsing replaces the tokens, and a changed token does not find its way back into a line by
 * itself: the tokens have to be joined and the line set. Joining refuses what splitting could not
 * give back.
 */
#include "libs/datafile/script_file.h"

#include <algorithm>

#include "libs/datafile/item_list.h"
#include "platform/base/text.h"

namespace {

constexpr std::string_view kSeparators = " \t\r\n";

// Leaves `text` alone when there is no such item.
bool Get(const std::vector<std::string>& texts, int index, std::string& text) {
    const std::string* found = ItemAt(texts, index);
    if (found) text = *found;
    return found != nullptr;
}

bool Set(std::vector<std::string>& texts, int index, std::string_view text) {
    std::string* found = ItemAt(texts, index);
    if (found) *found = text;
    return found != nullptr;
}

}  // namespace

bool CLxFileScript::Open(std::string_view path, bool create) {
    using namespace platform;
    return m_file.Open(path, Access::ReadWrite, Share::None,
                       create ? Disposition::OpenAlways : Disposition::OpenExisting) == 0;
}

int CLxFileScript::ReadScriptFile() {
    std::string text;
    // Cleared before the read, so that after a failure no lines of an earlier read remain.
    m_lines.clear();
    if (platform::ReadWhole(m_file, text)) return -1;
    text = platform::FromAnyEncoding(text);  // people write scripts with any editor
    const auto lines = platform::SplitLines(text);
    m_lines.assign(lines.begin(), lines.end());
    return GetLineCount();
}

bool CLxFileScript::WriteScriptFile() {
    std::string text;
    // The last line gets an end as well, even if the file that was read had none there.
    for (const std::string& line : m_lines) text.append(line).append("\r\n");
    return platform::WriteWhole(m_file, text) == 0;
}

int CLxFileScript::AddLine(std::string_view text, int position) {
    return AddItem(m_lines, position, std::string(text));
}

bool CLxFileScript::DeleteLine(int index) {
    return RemoveItem(m_lines, index);
}

bool CLxFileScript::SetLine(int index, std::string_view text) {
    return Set(m_lines, index, text);
}

bool CLxFileScript::GetLine(int index, std::string& text) const {
    return Get(m_lines, index, text);
}

bool CLxFileScript::ParseLine(int index) {
    const std::string* line = ItemAt(m_lines, index);
    if (line) ParseLine(std::string_view(*line));
    return line != nullptr;
}

void CLxFileScript::ParseLine(std::string_view text) {
    std::vector<std::string> tokens;
    for (size_t start; (start = text.find_first_not_of(kSeparators)) != text.npos;) {
        const bool isQuoted = text[start] == '"';
        text.remove_prefix(start + isQuoted);
        // Without a closing quote or a further separator the search gives npos, and the token
        // takes the rest of the text.
        const size_t end = std::min(isQuoted ? text.find('"') : text.find_first_of(kSeparators), text.size());
        tokens.emplace_back(text.substr(0, end));
        // The closing quote goes too, or it would open the next token: "a"b leaves b. After a
        // quote that was never closed, end + 1 lies beyond the text, hence the limit.
        text.remove_prefix(std::min(end + isQuoted, text.size()));
    }
    m_tokens = std::move(tokens);  // `text` may have been one of the old ones
}

bool CLxFileScript::GetToken(int index, std::string& text) const {
    return Get(m_tokens, index, text);
}

bool CLxFileScript::SetToken(int index, std::string_view text) {
    return Set(m_tokens, index, text);
}

int CLxFileScript::AddToken(std::string_view text) {
    m_tokens.emplace_back(text);
    return GetTokenCount() - 1;
}

std::optional<std::string> QuoteToken(std::string_view token, bool asksForQuotes) {
    using namespace std::string_view_literals;
    // The `sv` literal has a length, so its zero is one of the characters looked for; a plain
    // string would end before it.
    if (token.find_first_of("\r\n\0"sv) != token.npos) return std::nullopt;
    // Only a quote at the front means anything to the parser, so a"b can stand bare.
    const bool needsQuotes = token.empty() || token.front() == '"' || token.find_first_of(" \t") != token.npos;
    const bool hasQuote = token.find('"') != token.npos;
    if (hasQuote && needsQuotes) return std::nullopt;
    std::string text(token);
    return needsQuotes || (asksForQuotes && !hasQuote) ? '"' + text + '"' : text;
}

std::optional<std::string> JoinTokens(std::span<const std::string> tokens) {
    std::string line;
    for (const std::string& token : tokens) {
        const auto text = QuoteToken(token);
        if (!text) return std::nullopt;
        // An empty line means that no token came before: even an empty token has put its two
        // quotes there.
        if (!line.empty()) line += ' ';
        line += *text;
    }
    return line;
}
