// What a person says about a command before it is sent. Each function is false when the person cancelled.
#pragma once

#include "apps/rtdtest/test_values.h"

class QWidget;

namespace rtdtest {

bool EditRtd(TestSettings& settings, bool hasSeparators, QWidget* parent);
bool EditFrame(CommandValues& values, bool hasSign, bool hasFrame, QWidget* parent);
bool EditDimming(CommandValues& values, bool hasSign, QWidget* parent);
// Names of libraries and files have up to that many characters.
bool EditStart(CommandValues& values, size_t longest, QWidget* parent);
bool EditCapture(CommandValues& values, size_t longest, QWidget* parent);
bool EditRanges(CommandValues& values, QWidget* parent);

}  // namespace rtdtest
