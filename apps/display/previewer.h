// Shows sequences on this screen, one after another in the same window.
#pragma once

#include "libs/datafile/configuration.h"
#include "platform/service/other_program.h"

namespace display {

class Previewer {
public:
    void Show(const PreviewOptions& options);

private:
    platform::OtherProgram m_program;
};

}  // namespace display
