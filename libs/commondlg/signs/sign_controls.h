// Controls in which a person describes a kind of sign.
#pragma once

#include <QComboBox>

#include "platform/window/data_exchange.h"
#include "platform/window/spin_box.h"

// Their arrows go from one size that signs have to the next.
platform::SpinBox* MakeRowsBox(int number);
platform::SpinBox* MakeColumnsBox(int number);

// What is typed becomes such a size when the person leaves the box.
void RoundWhenLeft(platform::DataExchange& dialog, int rows, int columns);

QComboBox* MakeColorBox(int number);  // by tag_LX_SIGN_COLOR
QComboBox* MakePixelBox(int number);  // by tag_LX_PIXEL_TECH, from LX_INCANDESCENT on
