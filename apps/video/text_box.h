// Shows a text of many lines, such as the answers of a unit, until the person closes it.
#pragma once

#include <string_view>

class QWidget;

namespace video {

void ShowText(std::string_view caption, std::string_view text, QWidget* parent);

}  // namespace video
