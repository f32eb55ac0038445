// Programs of the suite that others start.
#pragma once

#include <string>
#include <string_view>

#include "platform/service/other_program.h"

inline constexpr char kMonitorProgram[] = "LxMntr.exe";

std::string SuiteProgramPath(std::string_view name);
bool HasSuiteProgram(const std::string& name);

// The person reads when it cannot be started.
void StartSuiteProgram(platform::OtherProgram& program, const std::string& name);

// Has the monitor show the sign that was selected last. One that runs already does so by itself.
void ShowMonitor(platform::OtherProgram& monitor);
