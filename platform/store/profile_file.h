// Text files of sections and keys ("[Page]" / "Title=Main"), read and changed as a whole. Other sections, comments and
// their order stay.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/base/text.h"

namespace platform {

// The text of such a file. Section and key names count without regard to case, and blanks around key and value are
// dropped.
class ProfileText {
public:
    explicit ProfileText(std::string_view text = {});
    std::string Text() const;

    // Without the one pair of quotes around it, which Set writes where the value needs them. At most 1,023 characters,
    // like every text of these files.
    std::optional<std::string> Get(std::string_view section, std::string_view key) const;
    std::vector<std::string> GetSection(std::string_view section) const;  // "key=value" in file order, quotes kept
    std::vector<std::string> SectionNames() const;

    // False, and nothing changed, for texts with a line end.
    bool Set(std::string_view section, std::string_view key, std::string_view value);
    bool SetSection(std::string_view section, const std::vector<std::string>& lines);  // all anew; made when missing
    void DeleteSection(std::string_view section);

private:
    struct Range {
        size_t begin, end;  // in m_lines, without the section's own line
    };
    std::optional<Range> Find(std::string_view section) const;
    std::optional<size_t> FindKey(std::string_view section, std::string_view key) const;
    Range FindOrAdd(std::string_view section);
    void Insert(Range section, std::string line);
    void Erase(size_t begin, size_t end);
    void FindSections();

    std::vector<std::string> m_lines;                           // with their line ends
    std::map<std::string, size_t, LessNoCase> m_sections = {};  // where their own lines are
};

// A file that is missing is empty. After an error nobody knows what it holds, so nothing must be written in its place.
// Others hold such a file for moments, and are waited for.
Error ReadProfile(std::string_view file, ProfileText& text);

// Changes the file in one step; not at all when `change` returns false (87). The change is on the disk when this
// returns, and processes that change the file at once lose nothing.
Error ChangeProfile(std::string_view file, const std::function<bool(ProfileText&)>& change);

}  // namespace platform
