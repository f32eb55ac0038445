/*
 * Finds and starts programs that lie in the suite's own folder, which the registry class gives.
 * HasSuiteProgram and StartSuiteProgram both build their path with SuiteProgramPath, so they look
 * in the same place.
 */
#include "libs/commondlg/suite_programs.h"

#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"

std::string SuiteProgramPath(std::string_view name) {
    std::string folder;
    CLxRegistry::GetExePath(folder);
    return platform::Join(folder, name);
}

bool HasSuiteProgram(const std::string& name) {
    return platform::FindOwnProgram(SuiteProgramPath(name)).has_value();
}

void StartSuiteProgram(platform::OtherProgram& program, const std::string& name) {
    const std::string path = SuiteProgramPath(name);
    // Start gives something other than zero when it failed, and the message then names the full
    // path.
    if (program.Start(path)) platform::Ask({"ERROR: Could not start " + path});
}

void ShowMonitor(platform::OtherProgram& monitor) {
    if (!monitor.Runs()) StartSuiteProgram(monitor, kMonitorProgram);
}
