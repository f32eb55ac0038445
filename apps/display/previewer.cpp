#include "apps/display/previewer.h"

#include "libs/commondlg/suite_programs.h"
#include "libs/datafile/registry.h"

namespace display {

// One that runs already finds the new options by itself.
void Previewer::Show(const PreviewOptions& options) {
    CLxRegistry::SetPreviewOptions(options);
    if (!m_program.Runs()) StartSuiteProgram(m_program, "LxPrevu.exe");
}

}  // namespace display
