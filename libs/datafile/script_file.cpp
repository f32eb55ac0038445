#include "libs/datafile/script_file.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {

constexpr std::string_view kSeparators = " \t\r\n";

bool IsIn(const std::vector<std::string>& texts, int index) {
    return index >= 0 && static_cast<size_t>(index) < texts.size();
}

bool Get(const std::vector<std::string>& texts, int index, std::string& text) {
    if (IsIn(texts, index)) text = texts[index];
    return IsIn(texts, index);
}

bool Set(std::vector<std::string>& texts, int index, std::string_view text) {
    if (IsIn(texts, index)) texts[index] = text;
    return IsIn(texts, index);
}

}  // namespace

bool CLxFileScript::Open(std::string_view path, bool create) {
    using namespace platform;
    return m_file.Open(path, Access::ReadWrite, Share::None,
                       create ? Disposition::OpenAlways : Disposition::OpenExisting) == 0;
}

int CLxFileScript::ReadScriptFile() {
    std::string text;
    m_lines.clear();
    if (platform::ReadWhole(m_file, text)) return -1;
    const auto lines = platform::SplitLines(text);
    m_lines.assign(lines.begin(), lines.end());
    return GetLineCount();
}

bool CLxFileScript::WriteScriptFile() {
    std::string text;
    for (const std::string& line : m_lines) text.append(line).append("\r\n");
    return platform::WriteWhole(m_file, text) == 0;
}

int CLxFileScript::AddLine(std::string_view text, int position) {
    if (position < 0) position = GetLineCount();
    if (position > GetLineCount()) m_lines.resize(position);
    m_lines.emplace(m_lines.begin() + position, text);
    return position;
}

bool CLxFileScript::DeleteLine(int index) {
    if (!IsIn(m_lines, index)) return false;
    m_lines.erase(m_lines.begin() + index);
    return true;
}

bool CLxFileScript::SetLine(int index, std::string_view text) {
    return Set(m_lines, index, text);
}

bool CLxFileScript::GetLine(int index, std::string& text) const {
    return Get(m_lines, index, text);
}

bool CLxFileScript::ParseLine(int index) {
    if (!IsIn(m_lines, index)) return false;
    ParseLine(std::string_view(m_lines[index]));
    return true;
}

void CLxFileScript::ParseLine(std::string_view text) {
    std::vector<std::string> tokens;
    for (size_t start; (start = text.find_first_not_of(kSeparators)) != text.npos;) {
        const bool isQuoted = text[start] == '"';
        text.remove_prefix(start + isQuoted);
        const size_t end = std::min(isQuoted ? text.find('"') : text.find_first_of(kSeparators), text.size());
        tokens.emplace_back(text.substr(0, end));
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
