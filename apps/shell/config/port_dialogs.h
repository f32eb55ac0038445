// Edit an input for real-time data, or an output for transmitted data.
#pragma once

#include "libs/datafile/configuration.h"

class QWidget;

namespace shell {

// Numbers of their controls.
enum PortControl {
    kPortName = 1001,
    kPortKind,
    kPortSource,
    kPortBrowse,
    kPortProtocol,
    kPortBaudRate,
    kPortParity,
    kPortDataBits,
    kInputSize,
    kInputTemplate,
    kInputIsText,
    kInputLineSize,
    kInputTabSize,
};

// False, and the settings as they were, when the person cancels.
bool EditInput(int number, InputSettings& input, QWidget* parent);
bool EditOutput(int number, OutputSettings& output, QWidget* parent);

}  // namespace shell
