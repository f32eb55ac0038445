// Plain text cut into pages, each for one frame. Its lines end with line feeds.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "platform/picture/font_record.h"

namespace designer {

struct PageSize {
    int lines = 1;
    int columns = 0;                        // of the sign, for texts that wrap
    size_t characters = std::string::npos;  // a slash counts twice, as text frames store it
};

// Lines stay as they are, however long.
std::vector<std::string> PagesByLines(std::string_view text, const PageSize& size);

// Lines that are too long go on in the next one. A word that is wider than the sign loses its end.
std::vector<std::string> PagesByWords(std::string_view text, const PageSize& size, const platform::FontRecord& font);

}  // namespace designer
