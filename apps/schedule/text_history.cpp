/*
 * Keeps a short list of texts in the profile, one numbered entry for each, so the list outlasts
 * the object, which holds just the section and the prefix of the entries. Add reads the list, puts
 * the new text in front and writes the list back.
 */
#include "apps/schedule/text_history.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/program.h"

namespace schedule {

using namespace platform;

constexpr int kMostTexts = 10;

TextHistory::TextHistory(std::string_view column, std::string_view entry)
    : m_section("Schedule_Find\\" + std::string(column)), m_entry(entry) {}

std::string TextHistory::Numbered(int number) const {
    return Format("%s%03d", m_entry.c_str(), number);
}

std::vector<std::string> TextHistory::Texts() const {
    std::vector<std::string> texts;
    // Empty numbers are skipped, so a gap closes at the next Add.
    for (int number = 1; number <= kMostTexts; ++number)
        if (std::string text = Profile().GetText(m_section, Numbered(number)); !text.empty())
            texts.push_back(std::move(text));
    return texts;
}

void TextHistory::Add(std::string_view text) const {
    if (text.empty()) return;
    std::vector<std::string> texts = Texts();
    // With "ABC" stored, adding "abc" leaves one entry, in the new spelling.
    std::erase_if(texts, [&](const std::string& former) { return EqualNoCase(former, text); });
    texts.emplace(texts.begin(), text);
    texts.resize(std::min<size_t>(texts.size(), kMostTexts));
    for (int number = 1; const std::string& each : texts) Profile().SetText(m_section, Numbered(number++), each);
}

}  // namespace schedule
