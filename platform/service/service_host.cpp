#include "platform/service/service_host.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/readers.h"
#include "platform/link/call_server.h"
#include "platform/service/service_installer.h"
#include "platform/service/service_record.h"
#include "platform/service/system_services.h"
#include "platform/store/settings.h"
#include "platform/store/settings_copy.h"
#include "platform/time/end_signals.h"
#include "platform/time/named.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

constexpr int kDependencyPatience = 30'000;  // milliseconds for the services that this one needs
constexpr uint32_t kStopHint = 3'000;        // milliseconds for the first sign of a stop that goes on

constexpr char kNotByRoot[] =
    "Operators could have it read and write whatever root may. Run it as the system does:\n"
    "runuser -u orvid -g orvid -G audio -G dialout -- %s -debug";

// Of a program that has printed what went wrong.
int ResultOf(const std::string& failure) {
    if (failure.empty()) return EXIT_SUCCESS;
    PrintToConsole(failure + '\n');
    return EXIT_FAILURE;
}

// Whoever runs a service, he may do more than those who tell it what to read and write.
void WorkForOperators() {
    struct stat root;
    if (stat(RootFolder().c_str(), &root) == 0) ReadOnlyFor(root.st_gid);
}

// Gives a start or stop twice the time that the service asks for.
void TellSystem(ServiceState state, uint32_t waitHint) {
    if (state == ServiceState::Running) return platform::TellSystem("READY=1");
    const std::string more = Format("EXTEND_TIMEOUT_USEC=%u", 2000 * waitHint);
    platform::TellSystem(state == ServiceState::StopPending ? "STOPPING=1\n" + more : more);
}

}  // namespace

struct ServiceHost::State {
    explicit State(ServiceDescription of) : description(std::move(of)) {}

    const ServiceDescription description;
    bool isDebug = false;
    bool isOfSystem = false;  // which keeps what its services print, and starts them again after a failure
    Error formerError = 0;    // with which the last run ended
    std::atomic<uint32_t> lastError = 0;
    Event stop;        // for the service's own use
    Event stopWanted;  // ServiceStop is to be called

    std::mutex lock;  // guards the record
    std::optional<ServiceRun> run;
    ServiceStatus status;

    const char* Name() const { return description.name.c_str(); }
    const char* DisplayName() const { return description.displayName.c_str(); }

    int RunInForeground(ServiceHost& host, const std::vector<std::string>& arguments);
    int RunAsService(ServiceHost& host, const std::vector<std::string>& arguments);
    bool EnsureSettings(ServiceHost& host);
    void RunOnce(ServiceHost& host, const std::vector<std::string>& arguments);
    bool AwaitDependencies();
    bool AcceptStop();
};

// Whoever started this process waits for its end; the service goes on in one that belongs to nobody. That happens
// before a derived class has made its members, which would not all survive it.
ServiceHost::ServiceHost(ServiceDescription description) : m_state(new State(std::move(description))) {
    const char* record = std::getenv(kServiceRecordVariable);
    if (!record) return;
    if (std::string_view(record) == kRecordOfSystem) {
        const std::string& name = m_state->description.name;
        m_state->isOfSystem = true;
        m_state->formerError = ServiceRun::Read(name).exitCode;
        m_state->run = ServiceRun::Begin(name);
        if (!m_state->run) {
            const std::string why = errno == EAGAIN ? "It runs already." : ErrorSentence(ErrorFromErrno(errno));
            const std::string refusal = RootRefusal();
            PrintToConsole((refusal.empty() ? name + " cannot start. " + why : refusal) + '\n');
            _exit(EXIT_FAILURE);
        }
        WorkForOperators();
    } else {
        if (const pid_t service = fork()) _exit(service < 0);
        m_state->run.emplace(OwnedFd(std::atoi(record)));
        fcntl(m_state->run->Descriptor(), F_SETFD, FD_CLOEXEC);
    }
    unsetenv(kServiceRecordVariable);
    ReportStatus(ServiceState::StartPending, 3000);
}
ServiceHost::~ServiceHost() = default;

Event& ServiceHost::StopEvent() {
    return m_state->stop;
}

bool ServiceHost::ReportStatus(ServiceState state, uint32_t waitHint) {
    if (m_state->isDebug) return true;
    std::lock_guard guard(m_state->lock);
    if (!m_state->run) return false;
    const bool isSettled = state == ServiceState::Running || state == ServiceState::Stopped;
    ServiceStatus& status = m_state->status;
    status = {state, isSettled ? 0 : status.checkpoint + 1, waitHint, isSettled ? m_state->lastError.load() : 0};
    m_state->run->Write(status);
    TellSystem(state, waitHint);
    return true;
}

void ServiceHost::ReportEvent(EventType type, uint32_t id, const std::vector<std::string>& strings) {
    platform::ReportEvent(m_state->description.name, type, id, strings);
}

void ServiceHost::ReportFailure(Error error, std::string_view text) {
    m_state->lastError = error;
    const std::string head = FailureHead(m_state->Name(), error);
    if (m_state->isDebug || m_state->isOfSystem) PrintToConsole(head + '\t' + std::string(text) + '\n');
    // Each second another try could fail alike, and drive everything else out of the log.
    const bool isKnown = m_state->isOfSystem && error == m_state->formerError;
    if (!m_state->isDebug && !isKnown) ReportEvent(EventType::Error, 0, {head, std::string(text)});
}

bool HasOption(const std::vector<std::string>& arguments, std::string_view name) {
    return std::any_of(arguments.begin() + 1, arguments.end(), [name](std::string_view argument) {
        return (argument.starts_with('-') || argument.starts_with('/')) && EqualNoCase(argument.substr(1), name);
    });
}

int ServiceHost::Main(int argc, char** argv) {
    State& state = *m_state;
    if (const std::string refusal = RootRefusal(); !refusal.empty()) return ResultOf(refusal);
    SetEventTexts(state.description.name, state.description.events);
    const std::vector<std::string> arguments(argv, argv + argc);
    if (state.run) return state.RunAsService(*this, arguments);

    const std::string_view first = argc > 1 ? arguments[1] : std::string_view();
    if (first.starts_with('-') || first.starts_with('/')) {
        if (EqualNoCase(first.substr(1), "install"))
            return ResultOf(state.EnsureSettings(*this) ? InstallService(state.description, [this] { Installed(); })
                                                        : SettingsRefusal(Hive::Machine));
        if (EqualNoCase(first.substr(1), "remove")) return ResultOf(RemoveService(state.description));
        if (EqualNoCase(first.substr(1), "debug"))
            return geteuid() == 0 && IsRootShared() ? ResultOf(Format(kNotByRoot, state.description.banner.c_str()))
                                                    : state.RunInForeground(*this, arguments);
    }
    const char* banner = state.description.banner.c_str();
    PrintToConsole(Format("%s -install          to install the service\n", banner) +
                   Format("%s -remove           to remove the service\n", banner) +
                   Format("%s -debug <params>   to run as a console app for debugging\n", banner) +
                   "\nStartServiceCtrlDispatcher being called.\nThis may take several seconds.  Please wait.\n");
    ReportFailure(kErrorNotStartedAsService, "StartServiceCtrlDispatcher failed.");
    return EXIT_FAILURE;
}

// Without its settings a service would take the computer for an empty one, and stay idle until somebody looked.
bool ServiceHost::State::EnsureSettings(ServiceHost& host) {
    const std::string refusal = SettingsRefusal(Hive::Machine);
    if (refusal.empty()) return true;
    const Error error = CheckSettings(Hive::Machine);
    if (!error) return true;  // another service has just taken them back
    const bool isDamage = error == kErrorInvalidData || error == kErrorReadFault;
    const auto kept = IsRootShared() && isDamage ? TakeBackSettings() : std::nullopt;
    if (!kept) return host.ReportFailure(error, refusal), false;
    const std::tm at = LocalTimeOf(*kept);
    host.ReportEvent(EventType::Error, 0,
                     {refusal, Format("Those of %04d-%02d-%02d %02d:%02d have taken their place.", at.tm_year + 1900,
                                      at.tm_mon + 1, at.tm_mday, at.tm_hour, at.tm_min)});
    return true;
}

// The service itself, in the foreground or not, until it has stopped.
void ServiceHost::State::RunOnce(ServiceHost& host, const std::vector<std::string>& arguments) {
    const bool hasLostChanges = HaveSettingsLostChanges();
    if (!EnsureSettings(host)) return;
    if (hasLostChanges)
        host.ReportEvent(EventType::Error, 0, {"The last changes of the settings are lost: the disk is damaged."});
    EndSignals signals;
    Event hasEnded;
    Thread stopper("stop", [&] {
        constexpr int kPause = 2'000;         // milliseconds
        constexpr int kPausesForACopy = 300;  // what signs play stands in the settings, too
        int ended;
        for (int pauses = 1; (ended = WaitAny({&hasEnded, &stopWanted, &signals.Came()}, kPause)) < 0; ++pauses) {
            WriteBackSettings();
            if (pauses % kPausesForACopy == 1 && IsRootShared() && EnsureSettings(host)) KeepSettings();
        }
        if (ended == 0) return;
        stopWanted.Set();
        if (isDebug) PrintToConsole(Format("\rStopping %s.\n", DisplayName()));
        host.ReportStatus(ServiceState::StopPending, kStopHint);
        host.ServiceStop();
    });
    NamedLock only(description.runLock);
    constexpr int kPatience = 3000;  // a service that was killed needs a while to be gone on a busy computer
    if (only.LockFor(isDebug ? 100 : kPatience)) {
        host.ServiceStart(arguments);
        only.unlock();
    } else if (!isDebug) {
        host.ReportFailure(kErrorServiceAlreadyRunning, "Another one runs already, in a terminal perhaps.");
    }
    hasEnded.Set();
    stopper.Join();
}

int ServiceHost::State::RunInForeground(ServiceHost& host, const std::vector<std::string>& arguments) {
    isDebug = true;
    if (IsRootShared()) WorkForOperators();
    EnableConsoleStatus(description.color);
    PrintToConsole(Format("Debugging %s.\n", DisplayName()));
    RunOnce(host, arguments);
    if (stopWanted.IsSet()) PrintToConsole(Format("\r%s stopped.\n", DisplayName()));
    return stopWanted.IsSet() || !lastError ? EXIT_SUCCESS : EXIT_FAILURE;
}

// What the system runs comes back after a crash.
bool ServiceHost::State::AwaitDependencies() {
    const int64_t until = Ticks() + kDependencyPatience * kTicksPerMillisecond;
    const auto entry = isOfSystem ? std::nullopt : ReadServiceEntry(description.name);  // operators could change it
    const auto isComing = [&](ServiceState state) {
        return state == ServiceState::StartPending || (isOfSystem && state != ServiceState::Running);
    };
    for (const std::string& other : entry ? entry->dependsOn : description.dependsOn) {
        ServiceState now;
        while (isComing(now = ServiceManager::State(other)) && Ticks() < until) Sleep(20);
        if (now != ServiceState::Running) return false;
    }
    return true;
}

// A stop is taken once, and only by a service that runs. Whoever asks does not wait for it.
bool ServiceHost::State::AcceptStop() {
    std::lock_guard guard(lock);
    if (status.state != ServiceState::Running) return false;
    status = {ServiceState::StopPending, 1, kStopHint};
    run->Write(status);
    stopWanted.Set();
    return true;
}

int ServiceHost::State::RunAsService(ServiceHost& host, const std::vector<std::string>& arguments) {
    const std::string endpoint = ControlEndpoint(description.name);
    const Interface control{endpoint.c_str(), 0, g_serviceControl};
    {
        CallServer controls(control);
        controls.Answer(RequestStop, [this] { return AcceptStop(); });
        if (Error error = controls.Start()) host.ReportFailure(error, "The service cannot be controlled.");
        if (AwaitDependencies())
            RunOnce(host, arguments);
        else
            host.ReportFailure(kErrorServiceDependencyFailed, "A service that this one needs does not run.");
    }
    host.ReportStatus(ServiceState::Stopped);
    std::lock_guard guard(lock);
    run->End();
    run.reset();
    return stopWanted.IsSet() || !lastError ? EXIT_SUCCESS : EXIT_FAILURE;  // the system starts a failed one again
}

}  // namespace platform
