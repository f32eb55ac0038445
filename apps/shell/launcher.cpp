/*
 * Builds the main window and keeps it in step with programs, settings and services. The table
 * kPrograms drives both the making of the buttons and, in ReadSettings, which of them are visible.
 * A timer calls ShowServices, which writes the two states and runs or stops the animation; it
 * rests while the window is minimized. A started program may minimize the window through a second
 * timer, which also makes StartProgram deaf until it has run out.
 */
#include "apps/shell/launcher.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QToolButton>

#include "apps/shell/config/config_sheet.h"
#include "apps/shell/diagnostics/diagnostics_sheet.h"
#include "apps/shell/service_control.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/program_icons.h"
#include "libs/commondlg/signs/switch_service.h"
#include "libs/commondlg/sites/connect_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"
#include "platform/service/other_program.h"
#include "platform/window/command_button.h"
#include "platform/window/help.h"
#include "platform/window/icons.h"
#include "platform/window/posted_calls.h"
#include "platform/window/program.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kPeriod = 1000;  // at which the services are looked at, in milliseconds

// An empty `file` marks a button that opens a dialog of this program: it is always visible, and
// the constructor connects it instead of MakePrograms.
struct ProgramButton {
    int number;
    std::string_view text;
    std::string_view file;
    std::string_view tip;
    std::string_view icon;
};

constexpr ProgramButton kPrograms[] = {
    {Launcher::kDisplay, "&Display", "LxDsply.exe", "Play sequences on signs",
     "<rect x='1.5' y='2.5' width='13' height='8' rx='1'/><path d='M5 13.5h6M8 10.5v3M6.5 4.5v4l3.5-2z'/>"},
    {Launcher::kEdit, "&Edit", "LxEdit.exe", "Design sequences",
     "<path d='M2.5 13.5l.8-3.3 7.7-7.7 2.5 2.5-7.7 7.7zM9.5 4l2.5 2.5'/>"},
    {Launcher::kMonitor, "&Monitor", "LxMntr.exe", "Watch what signs show", kMonitorIcon},
    {Launcher::kSchedule, "&Schedule", "LxSched.exe", "Plan what signs play",
     "<rect x='1.5' y='3.5' width='13' height='11' rx='1'/><path d='M1.5 6.5h13M5 1.5v3M11 1.5v3M8 8.5v2.5h2'/>"},
    {Launcher::kRavex, "&Ravex", "LXRXR.exe", "Set up the video link", kVideoLinkIcon},
    {Launcher::kCustomData, "CR&TD", "LXCRTD.exe", "Set up custom real-time data",
     "<path d='M1.5 8h3l1.5-4.5 3 9L10.5 8h4'/>"},
    {Launcher::kFiles, "&Files", "", "Copy, rename and delete files of the suite",
     "<path d='M1.5 12.5v-9a1 1 0 0 1 1-1H6l1.5 2h6a1 1 0 0 1 1 1v7a1 1 0 0 1-1 1h-11a1 1 0 0 1-1-1z'/>"},
    {Launcher::kRemote, "&Remote", "", "Connect sign services of other sites",
     "<path d='M4 1.5l2 3.5-1.5 1.5a9 9 0 0 0 5 5L11 10l3.5 2-1 2.5c-6.5 0-12-5.5-12-12z'/>"},
};

QLabel* MakeState(int number) {
    auto* state = Make<QLabel>(number);
    // Room for this text from the start keeps the window, whose size follows its layout, from
    // changing width when a shorter state gives way to it.
    state->setMinimumWidth(state->fontMetrics().horizontalAdvance(ToQt("Not Installed")));
    return state;
}

}  // namespace

Launcher::Launcher()
    : Dialog(102, "Orvid Shell"),
      m_animation(new SignAnimation),
      m_timer([this] { ShowServices(); }),
      m_minimizing([this] { showMinimized(); }) {
    // With CustomizeWindowHint the title bar has just the parts named here, so there is no button
    // to maximize a window of fixed size.
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint);
    RememberPlace();
    auto* states = Row({new QLabel(ToQt("LXSS")), MakeState(kSignServiceState), Stretch(), new QLabel(ToQt("LXRS")),
                        MakeState(kRemoteServiceState)});
    auto* column = Column({Row({{Column({{m_animation, 1}, states}), 1}, MakeCommands()}), MakePrograms()});
    column->setContentsMargins(12, 12, 12, 12);
    column->setSpacing(12);
    column->setSizeConstraint(QLayout::SetFixedSize);
    // The widgets become children of the window here. The calls below reach them by number, so
    // they come after it.
    setLayout(column);
    OnClick(kFiles, [this] {
        CLxCmnDlgFileSel files(this);
        files.SetMode(LX_FILE_MANAGER);
        files.DoFileSelection();
    });
    OnClick(kRemote, [this] { CLxCmnDlgConnect(this).exec(); });

    ReadSettings();
    ShowServices();
    column->activate();  // a change of size would move the window by its frame while it opens
    m_timer.Start(kPeriod);
    // The remote service is started only where it is installed but stopped, and the sign service
    // already runs. Starting it waits, so that is handed to StartWork and does not hold up the
    // window.
    if (ServiceManager::State(kRemoteService.name) == ServiceState::Stopped &&
        ServiceManager::State(kSignService.name) == ServiceState::Running)
        StartWork([] { StartServiceAndWait(kRemoteService.name); });
}

Launcher::~Launcher() {
    // Writes back what ReadSettings found last. Configure reads the settings again for this reason
    // too: an old value kept here would overwrite a changed one.
    Profile().SetNumber("Preferences", "MinimizeOnUse", m_minimizesOnUse);
}

QLayout* Launcher::MakePrograms() {
    auto* row = Row({});
    for (const ProgramButton& program : kPrograms) {
        auto* button = Make<QToolButton>(program.number, program.text);
        button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        button->setIcon(LineIcon(program.icon));
        button->setIconSize({32, 32});
        button->setToolTip(ToQt(program.tip));
        button->setFocusPolicy(Qt::StrongFocus);
        button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
        // One and a half times the width of this label, so that the buttons with shorter labels
        // come out no narrower: 48 pixels of text give at least 72.
        button->setMinimumWidth(button->fontMetrics().horizontalAdvance(ToQt("Schedule")) * 3 / 2);
        row->addWidget(button);
        // The captured view points into a string literal of kPrograms, so it stays valid as long
        // as the button.
        if (!program.file.empty())
            connect(button, &QToolButton::clicked, this, [this, file = program.file] { StartProgram(file); });
    }
    row->addStretch();
    return row;
}

QLayout* Launcher::MakeCommands() {
    return Column({
        MakeActionButton(kConfigure, "&Configure", [this] { Configure(); }),
        MakeActionButton(kDiagnostics, "Dia&gnostics", [this] { DiagnosticsSheet(this).exec(); }),
        Stretch(),
        MakeActionButton(kHelpContents, "&Help", [] { OpenHelp(); }),
        MakeActionButton(kAbout, "&About", [this] { ShowAbout("Orvid Shell", this); }),
        MakeActionButton(kMinimize, "Mi&nimize", [this] { Minimize(); }),
    });
}

// Needs the buttons to exist, as it shows or hides each of them. It runs at the start and after
// each configuration, since the folder of the programs may have changed.
void Launcher::ReadSettings() {
    CLxRegistry::GetExePath(m_exePath);
    m_minimizesOnUse = Profile().GetNumber("Preferences", "MinimizeOnUse", 1);
    for (const ProgramButton& program : kPrograms) {
        // The test for an empty name comes first, so that Files and Remote are not looked for on
        // the disk.
        const bool isThere = program.file.empty() || FindOwnProgram(Join(m_exePath, program.file));
        Control<QWidget>(program.number)->setVisible(isThere);
    }
}

void Launcher::StartProgram(std::string_view file) {
    // While the window waits to minimize, further clicks start nothing. The second half of a
    // double click would otherwise start the program twice.
    if (m_minimizing.Runs()) return;
    const std::string path = Join(m_exePath, file);
    if (const Error error = platform::StartProgram(path)) {
        // After a failure the window stays up, with its buttons ready for another try.
        TellFailure(path, error, PromptIcon::Error);
        return;
    }
    if (m_minimizesOnUse) Minimize();
}

// Once a double click is over: its second half is not for the window behind this one, which may play on a sign.
void Launcher::Minimize() {
    m_minimizing.StartOnce(QApplication::doubleClickInterval());
}

void Launcher::Configure() {
    EditConfiguration(this);
    // Done however the dialog ended; reading unchanged settings again does no harm.
    ReadSettings();
}

void Launcher::ShowServices() {
    const ServiceState sign = ServiceManager::State(kSignService.name);
    Control<QLabel>(kSignServiceState)->setText(ToQt(GetServiceStateText(sign)));
    const ServiceState remote = ServiceManager::State(kRemoteService.name);
    Control<QLabel>(kRemoteServiceState)->setText(ToQt(GetServiceStateText(remote)));
    // Play ignores a call that changes nothing, so the word runs on smoothly although this is
    // called every second.
    m_animation->Play(sign == ServiceState::Running && !isMinimized());
}

// It is closed by its title bar alone. Enter presses the button with the focus.
void Launcher::keyPressEvent(QKeyEvent* event) {
    // QDialog would close the window at Escape.
    if (event->key() == Qt::Key_Escape) return;
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        if (auto* button = qobject_cast<QAbstractButton*>(focusWidget())) button->click();
        // Returns even when no button has the focus; QDialog would otherwise press its default
        // button.
        return;
    }
    Dialog::keyPressEvent(event);
}

void Launcher::changeEvent(QEvent* event) {
    Dialog::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange) return;
    // Nobody sees the states while the window is minimized, so they are not looked up each second.
    isMinimized() ? m_timer.Stop() : m_timer.Start(kPeriod);
    // Brings the states up to date at once when the window returns, instead of a period later, and
    // stops the animation when it goes.
    ShowServices();
}

}  // namespace shell
