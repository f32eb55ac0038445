/*
 * Shows whether the service LxGroup runs and lets a person start, stop or restart it. The button
 * and the dialog each ask for the state once a second, since it can change outside this program,
 * and again right after their own actions. Both read it through IsRunning, so they agree on what
 * counts as running. Stopping and starting are static and need just a window, not an open dialog.
 */
#include "libs/commondlg/groups/group_service_dialog.h"

#include <QLabel>

#include "libs/commondlg/signs/switch_service.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"

using platform::Make;
using platform::ServiceManager;
using platform::ServiceState;

namespace {

constexpr char kService[] = "LxGroup";
constexpr int kPicture = 1283, kState = 1284, kRestart = 1288, kStop = 1289, kStart = 1290;
constexpr int kPeriod = 1000;  // milliseconds

QString StateText(bool isRunning) {
    return platform::ToQt(isRunning ? "Group Service : Running" : "Group Service : Stopped");
}

QIcon StateIcon(bool isRunning) {
    return platform::LineIcon(isRunning ? "<circle cx='8' cy='8' r='6.5'/><path d='M6.5 5v6l4.5-3z'/>"
                                        : "<circle cx='8' cy='8' r='6.5'/><path d='M5.5 5.5h5v5h-5z'/>");
}

}  // namespace

GroupServiceButton::GroupServiceButton() : m_timer([this] { ShowState(); }) {
    platform::SetNumber(*this, kNumber);
    setFlat(true);
    setToolTip(platform::ToQt("Start and stop the group service"));
    connect(this, &QPushButton::clicked, this, [this] {
        // Returns when the dialog is closed; the state is then shown at once instead of at the
        // next tick.
        CLxCmnDlgGroupService(window()).DoServiceControl();
        ShowState();
    });
    ShowState();
    m_timer.Start(kPeriod);
}

void GroupServiceButton::ShowState() {
    const bool isRunning = CLxCmnDlgGroupService::IsRunning();
    // The text doubles as the memory of the last state shown, which spares a new icon every
    // second. A new button has no text yet, so the first call sets both.
    if (text() == StateText(isRunning)) return;
    setText(StateText(isRunning));
    setIcon(StateIcon(isRunning));
}

CLxCmnDlgGroupService::CLxCmnDlgGroupService(QWidget* parent)
    : CLxCmnDlgDllBase(198, "Group Service", parent), m_timer([this] { ShowState(); }) {
    SetContents(platform::Column({
                    platform::Row({Make<QLabel>(kPicture), Make<QLabel>(kState), platform::Stretch()}),
                    platform::Row({Make<QPushButton>(kStart, "&Start"), Make<QPushButton>(kStop, "S&top"),
                                   Make<QPushButton>(kRestart, "&Restart")}),
                    platform::Stretch(),
                }),
                {platform::kClose});
    OnClick(kStart, [this] { StartLxGS(this), ShowState(); });
    OnClick(kStop, [this] { StopLxGS(this, true), ShowState(); });
    OnClick(kRestart, [this] {
        // Starts nothing after a refused or failed stop. If the service has stopped by itself
        // since the last tick, StopLxGS returns true and the restart becomes a start.
        if (StopLxGS(this, true)) StartLxGS(this);
        ShowState();
    });
    ShowState();
    m_timer.Start(kPeriod);
}

void CLxCmnDlgGroupService::ShowState() {
    const bool isRunning = IsRunning();
    Control<QLabel>(kPicture)->setPixmap(StateIcon(isRunning).pixmap(24));
    Control<QLabel>(kState)->setText(StateText(isRunning));
    // States other than Running, such as not installed, count as stopped here and leave Start as
    // the one enabled button of the three.
    for (int button : {kStop, kRestart}) Control<QPushButton>(button)->setEnabled(isRunning);
    Control<QPushButton>(kStart)->setEnabled(!isRunning);
}

ServiceState CLxCmnDlgGroupService::GetGroupServiceStatus() {
    return ServiceManager::State(kService);
}

bool CLxCmnDlgGroupService::StopLxGS(QWidget* window, bool asks) {
    // Answered before the question, as there are no connected groups to warn about.
    if (GetGroupServiceStatus() == ServiceState::Stopped) return true;
    constexpr char kQuestion[] =
        "Any connected groups will be terminated!  Are you sure you want to stop the grouping service?";
    if (asks && !platform::SaysYes(kQuestion, "", platform::PromptIcon::Question, platform::PromptAnswer::No))
        return false;
    return SwitchService(window, kService, StopServiceWithDependents);
}

bool CLxCmnDlgGroupService::StartLxGS(QWidget* window) {
    // A switch that succeeds is not enough: the service may have ended again right away, so its
    // state is read once more.
    if (SwitchService(window, kService, StartServiceAndWait) && IsRunning()) return true;
    const platform::ServiceStatus status = ServiceManager::Status(kService);
    // A service that isn't installed has no exit code to report, so the system's own error for
    // that case, 1060, takes its place.
    const platform::Error error =
        status.state == ServiceState::NotInstalled ? platform::kErrorServiceDoesNotExist : status.exitCode;
    Warn(platform::Format("Error starting group service! (error=%d)", static_cast<int>(error)));
    return false;
}
