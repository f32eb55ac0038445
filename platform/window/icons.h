// Icons drawn as lines in the colour of the texts beside them, sharp at every size.
#pragma once

#include <QIcon>
#include <string_view>

namespace platform {

// SVG shapes on a grid of 16 by 16, outlined unless they say otherwise. Lines lie on halves of the grid:
// LineIcon("<path d='M8.5 13V3.5M4.5 7.5l4-4 4 4'/>") is an arrow upwards.
QIcon LineIcon(std::string_view shapes);

}  // namespace platform
