#include "platform/window/program.h"

#include <QProxyStyle>
#include <cstdio>
#include <cstdlib>

#include "platform/link/calls.h"
#include "platform/window/loop.h"
#include "platform/window/program_icon.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

std::string g_name = "Orvid";
std::string g_title = "Orvid";

constexpr int kLastCalls = 30;          // milliseconds, for services to answer
constexpr int kLongestFarewell = 5000;  // for work on files

// The desktop's own, with rows of lists and trees less tight.
class Style : public QProxyStyle {
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize room = QProxyStyle::sizeFromContents(type, option, size, widget);
        return type == CT_ItemViewItem || type == CT_HeaderSection ? room + QSize(0, 4) : room;
    }
};

}  // namespace

Program::Program(int& argc, char** argv, std::string_view name, std::string_view title) : m_application(argc, argv) {
    g_name = name;
    g_title = title;
    QApplication::setStyle(new Style);
    QApplication::setWindowIcon(ProgramIcon());
    JoinLoopToClock();
    SetPromptHook(ShowMessageBox);
}

Program::~Program() {
    FinishWork(kLastCalls);
    const EndOfCalls end;
    if (!FinishWork(kLongestFarewell)) {  // a share that doesn't answer
        std::fflush(nullptr);
        std::_Exit(m_result);
    }
    SetPromptHook({});
}

ProgramSettings Profile() {
    return ProgramSettings(g_name);
}

std::string ProgramTitle() {
    return g_title;
}

}  // namespace platform
