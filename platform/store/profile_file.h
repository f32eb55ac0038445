// Text files of sections and keys ("[Page]" / "Title=Main"). Every call goes to the file; other sections, comments and
// their order stay.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

// Section and key names count without regard to case, blanks around key and value are dropped, and one pair of quotes
// around the value. At most 1,023 characters, like every text of these files.
std::string GetProfileText(std::string_view file, std::string_view section, std::string_view key,
                           std::string_view preset = {});
int32_t GetProfileNumber(std::string_view file, std::string_view section, std::string_view key, int32_t preset);
Error SetProfileText(std::string_view file, std::string_view section, std::string_view key, std::string_view value);
Error SetProfileNumber(std::string_view file, std::string_view section, std::string_view key, int32_t value);
Error DeleteProfileKey(std::string_view file, std::string_view section, std::string_view key);
Error DeleteProfileSection(std::string_view file, std::string_view section);

// All "key=value" lines of a section in file order, quotes kept, comments left out; and all of them anew.
std::vector<std::string> GetProfileSection(std::string_view file, std::string_view section);
Error SetProfileSection(std::string_view file, std::string_view section, const std::vector<std::string>& lines);
std::vector<std::string> GetProfileSectionNames(std::string_view file);

}  // namespace platform
