#include "platform/window/program.h"

#include "platform/window/loop.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

std::string g_name = "Orvid";
std::string g_title = "Orvid";

}  // namespace

Program::Program(int& argc, char** argv, std::string_view name, std::string_view title) : m_application(argc, argv) {
    g_name = name;
    g_title = title;
    QApplication::setApplicationDisplayName(ToQt(title));
    JoinLoopToClock();
    SetPromptHook(ShowMessageBox);
}

Program::~Program() {
    FinishWork();
    SetPromptHook({});
}

ProgramSettings Profile() {
    return ProgramSettings(g_name);
}

std::string ProgramTitle() {
    return g_title;
}

}  // namespace platform
