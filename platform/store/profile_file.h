// Text files of sections and keys ("[Page]" / "Title=Main"). Every call goes to the file; other sections, comments and
// their order stay. A write is on the disk when it returns, and processes that write at once lose nothing: where many
// keys change, write a section or use ChangeProfile.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

// Section and key names count without regard to case, blanks around key and value are dropped, and one pair of quotes
// around the value, which is written where it needs them. At most 1,023 characters, like every text of these files.
// Texts with a line end are refused (87).
std::string GetProfileText(std::string_view file, std::string_view section, std::string_view key,
                           std::string_view preset = {});
int32_t GetProfileNumber(std::string_view file, std::string_view section, std::string_view key, int32_t preset);
Error SetProfileText(std::string_view file, std::string_view section, std::string_view key, std::string_view value);
Error SetProfileNumber(std::string_view file, std::string_view section, std::string_view key, int32_t value);
Error DeleteProfileKey(std::string_view file, std::string_view section, std::string_view key);
Error DeleteProfileSection(std::string_view file, std::string_view section);

// All "key=value" lines of a section in file order, quotes kept, comments left out; and all of them anew, which makes a
// missing section even without lines.
std::vector<std::string> GetProfileSection(std::string_view file, std::string_view section);
Error SetProfileSection(std::string_view file, std::string_view section, const std::vector<std::string>& lines);
std::vector<std::string> GetProfileSectionNames(std::string_view file);

// The text of such a file in memory, with the same rules.
class ProfileText {
public:
    explicit ProfileText(std::string_view text = {});
    std::string Text() const;

    std::optional<std::string> Get(std::string_view section, std::string_view key) const;
    std::vector<std::string> GetSection(std::string_view section) const;
    std::vector<std::string> SectionNames() const;

    // False, and nothing changed, for texts with a line end.
    bool Set(std::string_view section, std::string_view key, std::string_view value);
    bool SetSection(std::string_view section, const std::vector<std::string>& lines);
    void DeleteKey(std::string_view section, std::string_view key);
    void DeleteSection(std::string_view section);

private:
    struct Range {
        size_t begin, end;  // in m_lines, without the section's own line
    };
    std::optional<Range> Find(std::string_view section) const;
    std::optional<size_t> FindKey(std::string_view section, std::string_view key) const;
    Range FindOrAdd(std::string_view section);
    void Insert(Range section, std::string line);

    std::vector<std::string> m_lines;  // with their line ends
};

// Several changes in one step; none of them when `change` returns false (87).
Error ChangeProfile(std::string_view file, const std::function<bool(ProfileText&)>& change);

}  // namespace platform
