// The kinds of files from which frames can be made, for file dialogs.
#pragma once

#include <vector>

#include "platform/window/prompts.h"

// All together come first, then `others` that the program takes as well, then each kind of picture.
std::vector<platform::FileQuestion::Filter> PictureFilters(std::vector<platform::FileQuestion::Filter> others = {});
