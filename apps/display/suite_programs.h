// The programs that the console starts.
#pragma once

#include <string>

#include "libs/datafile/configuration.h"
#include "platform/service/other_program.h"

namespace display {

bool HasSuiteProgram(const std::string& name);  // "LxMntr.exe"
// The person reads when it cannot be started.
void StartSuiteProgram(platform::OtherProgram& program, const std::string& name);

// Shows sequences on this screen, one after another in the same window.
class Previewer {
public:
    void Show(const PreviewOptions& options);

private:
    platform::OtherProgram m_program;
};

}  // namespace display
