// The mirrors of a file in words, to be printed.
#pragma once

#include <string>
#include <vector>

#include "libs/mirror/mirror_file.h"

namespace mirror {

std::vector<std::string> Listing(const std::string& path, const Mirrors& mirrors);

}  // namespace mirror
