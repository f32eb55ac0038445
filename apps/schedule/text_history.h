// The last texts that a person has looked for in a column, or put in their place: the newest first, each once.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace schedule {

class TextHistory {
public:
    TextHistory(std::string_view column, std::string_view entry);  // "Find" or "Replace"

    void Add(std::string_view text) const;
    std::vector<std::string> Texts() const;

private:
    std::string Numbered(int number) const;  // "Find001" is the newest

    std::string m_section, m_entry;
};

}  // namespace schedule
