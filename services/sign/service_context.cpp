/*
 * Reads the settings, finds signs by name, and ends the threads of the service in the order of
 * their dependence: the signs first, then the inputs, outputs, sensors, sound and log. The
 * destructor calls Stop as well, so all of it has to bear a second round.
 */
#include "services/sign/service_context.h"

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "services/sign/sign.h"

namespace signservice {

ServiceContext::ServiceContext() = default;

ServiceContext::~ServiceContext() {
    Stop();
}

void ServiceContext::ReadServiceSettings() {
    CLxRegistry settings;
    if (settings.OpenMachineRegistryKey()) {
        settings.GetRegistryDword("DebugLevel", debugLevel);
        settings.GetRegistryDword("RTL_Purge_Time", purgeMonths);
    }
    CLxRegistry::GetExePath(exePath);
    CLxRegistry::GetDataPath(dataPath);
}

CSign* ServiceContext::FindSign(std::string_view name) const {
    for (const auto& sign : signs)
        if (sign->IsStarted() && platform::EqualNoCase(sign->Name(), name)) return sign.get();
    return nullptr;
}

void ServiceContext::SignalStop() {
    for (const auto& sign : signs) sign->SignalStop();
}

void ServiceContext::Stop(const std::function<void()>& progress) {
    constexpr int kPatience = 1000;  // milliseconds
    // All signs are told before the first is waited for, so they end side by side.
    SignalStop();
    for (const auto& sign : signs) {
        while (!sign->WaitForThreads(kPatience)) progress();
        progress();
    }
    for (CRtdInput& input : inputs) input.Stop();
    progress();
    for (CTxdOutput& output : outputs) output.Stop();
    progress();
    for (CTempSensor& sensor : sensors) sensor.Stop();
    progress();
    sound.StopThread();
    // The signs are waited for without limit, the log for at most five rounds; then it is let go
    // even if it has not ended.
    for (int i = 0; i < 5 && !log.Stop(kPatience); ++i) progress();
    log.LetGo();
}

}  // namespace signservice
