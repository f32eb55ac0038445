/*
 * Brings up the signs of this computer with their previews and devices, keeps them running until
 * the stop event and takes them down again. ServiceStart is the whole life of the service: it
 * returns only after the stop. Signs and devices start before the call server, so no client meets
 * a half-built service. Afterwards the thread wakes once a second to clear up after programs that
 * have ended. The ServiceContext lives on its stack and is shared by everything started here.
 */
#include "services/sign/sign_service.h"

#include <optional>

#include "driver/card/virtual_cards.h"
#include "libs/datafile/first_start.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/riff_file.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/link/settings_calls.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/data/rtd_preview.h"
#include "services/sign/events.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"
#include "services/sign/sign_calls.h"

namespace signservice {

namespace {

using platform::EventType;
using platform::ServiceState;

constexpr int kTimeForErrors = 5000;  // milliseconds in which a start can still fail somewhere
constexpr int kPauseForEnded = 1000;  // between two looks for programs that have left something behind

// Others are accepted and have no effect.
ServiceOptions ReadOptions(const std::vector<std::string>& arguments) {
    ServiceOptions options;
    // Real time, live data and dimming are on unless an argument turns them off; the limit to one
    // sign is off unless asked for.
    options.isRealTime = !platform::HasOption(arguments, "NOT_REAL_TIME");
    options.oneSign = platform::HasOption(arguments, "ONE_SIGN");
    options.withRtd = !platform::HasOption(arguments, "NO_RTD");
    options.withDimming = !platform::HasOption(arguments, "NO_DIMMING");
    return options;
}

// The vector holds pointers, so the reference stays valid when later signs make it grow.
CSign& AddSign(ServiceContext& service) {
    return *service.signs.emplace_back(std::make_unique<CSign>(service));
}

// Previews come after all signs, while there are places. Signs that are left out have a place, too, so that the numbers
// of the others stay.
void StartSigns(ServiceContext& service, const std::function<void()>& progress) {
    std::vector<std::string> names;
    CLxRegistry::GetLocalSignList(names);
    if (names.size() > kMaxSigns) names.resize(kMaxSigns);
    for (size_t i = 0; i < names.size(); ++i) {
        CSign& sign = AddSign(service);
        // The number is the place in the list plus one, whether or not the signs before it were
        // started.
        if (i == 0 || !service.options.oneSign) sign.Start(names[i], static_cast<uint32_t>(i + 1));
        progress();
    }
    // The signs were added first and in the order of names, so signs[i] belongs to names[i]. With
    // 24 places and 23 signs, one preview still fits.
    for (size_t i = 0; i < names.size() && service.signs.size() < kMaxSigns; ++i) {
        SignPlaySettings settings;
        CLxRegistry::GetAdvSignConfig(names[i], settings);
        if (!settings.hasPreview) continue;
        CSign& preview = AddSign(service);
        // Both are linked before the preview starts, so that it never runs without its partner.
        preview.SetPartner(service.signs[i].get());
        service.signs[i]->SetPartner(&preview);
        preview.Start(std::string(kPreviewPrefix) + names[i], static_cast<uint32_t>(service.signs.size()));
        progress();
    }
}

void StartDevices(ServiceContext& service) {
    // Without live data, inputs and outputs stay idle; sensors and sound start all the same.
    for (int i = 0; service.options.withRtd && i < static_cast<int>(service.inputs.size()); ++i)
        StartInput(service, i + 1);
    for (int i = 0; service.options.withRtd && i < static_cast<int>(service.outputs.size()); ++i)
        service.outputs[i].Start(i + 1, service, service.inputs);
    for (int i = 0; i < static_cast<int>(service.sensors.size()); ++i) service.sensors[i].Start(i + 1, service);
    service.sound.Start(service);
}

}  // namespace

SignService::SignService()
    : ServiceHost({.name = "LxSign",
                   .displayName = "Orvid Sign",
                   .banner = "LXSS",
                   .runLock = "LXSS_RUN",
                   .automatic = true,
                   .tellsAccount = true,
                   .events = SignEventTexts()}) {}

void SignService::Installed() {
    MakeSuiteFolders();
}

void SignService::ServiceStart(const std::vector<std::string>& arguments) {
    const auto starting = [this] { ReportStatus(ServiceState::StartPending, 3000); };
    const auto stopping = [this] { ReportStatus(ServiceState::StopPending, 5000); };
    ReportEvent(EventType::Information, kServiceStarting);
    starting();

    // Programs that start beside this one hold theirs soon, so those of killed ones are told apart later.
    const std::vector<std::string> leftFiles = CLxRiffFile::FindTmpLxFiles();

    // Declared before the service, so it is destroyed after it.
    VirtualCards cards;
    ServiceContext service;
    service.options = ReadOptions(arguments);
    service.ReadServiceSettings();
    StartSigns(service, starting);
    service.log.Start(service.purgeMonths);
    StartDevices(service);
    for (const auto& sign : service.signs) sign->Resume();

    // Held in an optional so that it can be ended at a chosen point of the shutdown, before the
    // service stops.
    std::optional<platform::CallServer> calls(signclient::kSignService);
    StartRpcServer(*calls, service);
    std::optional<platform::SettingsServer> settings(std::in_place);
    // Only other programs miss the settings, so a failure is reported as a warning and the start
    // goes on.
    if (const platform::Error error = settings->Start())
        service.Report(EventType::Warning, kInformation,
                       {"Other programs can't read this computer's settings: " + platform::ErrorText(error)});
    ReportStatus(ServiceState::Running);
    // A stop request ends the wait early, and the steps below still run before the loop is left.
    StopEvent().Wait(kTimeForErrors);
    // A file that another program holds open by now can't be deleted; the error is ignored and the
    // file stays.
    for (const std::string& path : leftFiles) std::ignore = platform::Delete(path);
    if (service.startErrors > 0) service.Report(EventType::Error, kStartHadErrors);
    service.ReportStep(kServiceStarted);
    while (!StopEvent().Wait(kPauseForEnded)) {
        EndLeftPreviews(service);
        for (const auto& sign : service.signs)
            if (sign->IsStarted()) sign->LetGoForEnded();
    }

    service.ReportStep(kServiceStopping);
    stopping();
    // No new calls may come in while the signs go down, so the servers end first. StopRpcServer
    // still needs the call server, which is therefore destroyed only after it and after
    // SignalStop.
    settings.reset();
    StopRpcServer(*calls, service);
    service.SignalStop();
    calls.reset();
    service.Stop(stopping);
    service.ReportStep(kServiceStopped);
}

}  // namespace signservice
