#include "platform/window/program.h"

#include <QSocketNotifier>
#include <clocale>
#include <cstdio>
#include <cstdlib>

#include "platform/base/root.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/link/calls.h"
#include "platform/store/settings.h"
#include "platform/time/blocking.h"
#include "platform/time/work.h"
#include "platform/window/help.h"
#include "platform/window/input_rules.h"
#include "platform/window/loop.h"
#include "platform/window/program_icon.h"
#include "platform/window/program_style.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

std::string g_name = "Orvid";
std::string g_title = "Orvid";

constexpr int kLastCalls = 30;          // milliseconds after the last window has closed, for services to answer
constexpr int kLongestFarewell = 5000;  // for work on files

bool g_hasWindows = false;
bool g_isSessionOver = false;

// When a session is over, Qt closes all windows.
class SessionWatch : public QObject {
public:
    SessionWatch() : QObject(qApp) {
        connect(qApp, &QGuiApplication::commitDataRequest, this, [this] { m_wasAsked = true; });
        qApp->installEventFilter(this);
    }

private:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (object == qApp && event->type() == QEvent::Quit) g_isSessionOver = m_wasAsked;
        return false;
    }

    bool m_wasAsked = false;  // whether it may end
};

// When its display is gone, as with the session of somebody far away, Qt ends the process from within, and no window
// closes. Signs are let go all the same.
void EndWithoutWindows() {
    if (!g_hasWindows) return;
    EndWork();
    const EndOfCalls end;
    JoinWork(After(kLongestFarewell));
    std::fflush(nullptr);
    std::_Exit(EXIT_FAILURE);
}

}  // namespace

Program::Program(int& argc, char** argv, std::string_view name, std::string_view title) : m_application(argc, argv) {
    g_name = name;
    g_title = title;
    std::setlocale(LC_NUMERIC, "C");  // numbers in files and texts have a point, whatever the desktop's language
    QApplication::setStyle(new ProgramStyle);
    QApplication::setWindowIcon(ProgramIcon());
    TakeHelpKeys();
    TakeInputRules();
    new SessionWatch;
    JoinLoopToClock();
    WaitForNoFolder();
    SetPromptHook(ShowMessageBox);
    EndAtSignals();
    { const EndOfCalls none; }  // what calls stand on is there until the next function has run
    std::atexit(EndWithoutWindows);
    g_hasWindows = true;
    if (const std::string refusal = RootRefusal(); !refusal.empty()) {
        Ask({refusal, {}, PromptIcon::Error});
        std::_Exit(EXIT_FAILURE);
    }
    for (const Hive hive : {Hive::Machine, Hive::User})  // or the computer would look like an empty one
        if (const std::string refusal = SettingsRefusal(hive); !refusal.empty()) Ask({refusal, {}, PromptIcon::Error});
}

// Windows let go of signs and keep their settings also when the person's session ends. Questions may be open already,
// before the program runs.
void Program::EndAtSignals() {
    auto* end = new QSocketNotifier(m_signals.Descriptor(), QSocketNotifier::Read, &m_application);
    QObject::connect(end, &QSocketNotifier::activated, [this, end] {
        end->setEnabled(false);
        m_isToEnd = true;
        QCoreApplication::exit();
    });
}

bool Program::IsSessionOver() {
    return g_isSessionOver;
}

int Program::Run() {
    if (!m_isToEnd) m_result = m_application.exec();
    if (m_isToEnd) SetPromptHook({});  // who has ended it answers nothing that windows ask while they go
    m_endOfCalls = After(kLastCalls);
    return m_result;
}

Program::~Program() {
    g_hasWindows = false;
    FinishWork(m_endOfCalls);
    const EndOfCalls end;
    if (!FinishWork(After(kLongestFarewell))) {  // a share that doesn't answer
        std::fflush(nullptr);
        std::_Exit(m_result);
    }
    SetPromptHook({});
}

std::vector<std::string> Program::Files() {
    std::vector<std::string> files;
    for (const QString& argument : QCoreApplication::arguments().mid(1)) {
        if (argument.startsWith(u'-')) continue;
        // Other programs of the suite give its own form, shells and file managers that of the machine.
        const bool isStored = argument.contains(u'\\');
        const auto path = isStored ? std::nullopt : StoredPath(argument.toStdString());
        files.push_back(path.value_or(FromQt(argument)));
    }
    return files;
}

bool Program::IsToPrint() {
    return QCoreApplication::arguments().mid(1).contains(QStringLiteral("-print"));
}

ProgramSettings Profile() {
    return ProgramSettings(g_name);
}

std::string ProgramTitle() {
    return g_title;
}

}  // namespace platform
