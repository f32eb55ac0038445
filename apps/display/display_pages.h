// The pages of cells that an operator has put together.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "libs/datafile/display_page.h"

namespace display {

struct DisplayPage {
    explicit DisplayPage(std::string pageName);

    std::string name;
    CLxFileDCPage file;
};
using Pages = std::vector<std::shared_ptr<DisplayPage>>;

// Those of the group in use, in their order. Its empty places leave no gap. Nothing as long as they can't be read.
std::optional<Pages> ReadPages();

// The names of the files with that extension in the data folder: "dcg" for groups, "dcp" for pages.
std::vector<std::string> NamesInDataFolder(const std::string& extension);

}  // namespace display
