// Read or write keys of one section, each by its name and by where its value goes or comes from. Both look alike, so
// that one list of keys can serve both.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/text.h"
#include "platform/store/profile_file.h"

// What is missing leaves its target as it was.
class SectionReader {
public:
    SectionReader(const platform::ProfileText& text, std::string section)
        : m_text(text), m_section(std::move(section)) {}

    void Text(std::string_view key, std::string& target) const {
        if (auto stored = m_text.Get(m_section, key)) target = std::move(*stored);
    }
    template <class T>
    void Number(std::string_view key, T& target) const {
        if (auto stored = m_text.Get(m_section, key)) target = static_cast<T>(platform::LeadingInt(*stored));
    }

private:
    const platform::ProfileText& m_text;
    std::string m_section;
};

class SectionWriter {
public:
    SectionWriter(platform::ProfileText& text, std::string section) : m_text(text), m_section(std::move(section)) {}

    bool Ok() const { return m_ok; }  // every value could be written

    void Text(std::string_view key, std::string_view value) { m_ok &= m_text.Set(m_section, key, value); }
    template <class T>
    void Number(std::string_view key, T value) {
        Text(key, std::to_string(static_cast<int32_t>(value)));
    }

private:
    platform::ProfileText& m_text;
    std::string m_section;
    bool m_ok = true;
};
