/*
 * Starts programs from the folder that CLxRegistry names, and hands preview options over through
 * CLxRegistry instead of the command line.
 */
#include "apps/display/suite_programs.h"

#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"

namespace display {

void StartSuiteProgram(platform::OtherProgram& program, const std::string& name) {
    std::string folder;
    CLxRegistry::GetExePath(folder);
    const std::string path = platform::Join(folder, name);
    // Start answers true when it has failed.
    if (program.Start(path)) platform::Ask({"ERROR: Could not start " + path});
}

// One that runs already finds the new options by itself.
void Previewer::Show(const PreviewOptions& options) {
    // Stored before the start, so that a new previewer finds them too.
    CLxRegistry::SetPreviewOptions(options);
    if (!m_program.Runs()) StartSuiteProgram(m_program, "LxPrevu.exe");
}

}  // namespace display
