// A time in seconds, which people type or choose out of the usual ones.
#pragma once

#include <QComboBox>
#include <initializer_list>

namespace designer {

QComboBox* MakeTimeBox(int number, std::initializer_list<const char*> usual);

}  // namespace designer
