#include "services/sign/events.h"

#include <algorithm>

#include "platform/base/text.h"

namespace signservice {

namespace {

constexpr platform::EventText kTexts[] = {
    {0x00000000, "The operation completed successfully.\n"},
    {0x00000003, "Press any key to continue . . . %0"},
    {0x00000005,
     "There have been%1!8s! retrys with %2%% success%!. Disconnect from% \n"
     "the server and retry later.\n"},
    {kDownloadSucceeded, "The file \"%1\" for sign \"%2\" downloaded to device \"%4\" OK.\n"},
    {kInformation, "%1\n"},
    {kServiceStarting, "The sign service is starting.\n"},
    {kServiceStarted, "The sign service is started.\n"},
    {kServiceStopping, "The sign service is stopping.\n"},
    {kServiceStopped, "The sign service is stopped.\n"},
    {kCallsStarting, "The RPC thread is starting.\n"},
    {kCallsStopping, "The RPC thread is being requested to stop.\n"},
    {0x80040002, "Cannot reconnect to the server.\n"},
    {0xC0000004, "File %1 contains %2 which is in error\n"},
    {kDriverNotOpened, "The driver \"%1\" for sign \"%2\" failed to open.\n"},
    {kInputPortNotOpened, "The port \"%1\" for RTD Input%2 failed to open.\n"},
    {kInputSocketNotOpened, "The IPX or IP socket \"%1\" for RTD Input%2 failed to open.\n"},
    {kInputFileNotWatched, "The file \"%1\" for RTD Input%2 failed to open for change notification.\n"},
    {kInputPipeNotOpened, "The pipe \"%1\" for RTD Input%2 failed to open.\n"},
    {kOutputPortNotOpened, "The port \"%1\" for TXD Output%2 failed to open.\n"},
    {kOutputSocketNotOpened, "The IPX or IP socket \"%1\" for TXD Output%2 failed to open.\n"},
    {kOutputInputInvalid, "The RTD port \"Input%1\" for TXD Output%2 is invalid.\n"},
    {kOutputTypeInvalid, "The Input type \"%1\" for TXD Output%2 is invalid.\n"},
    {kVideoLinkNotOpened, "The RAVEX port \"%1\" for sign \"%2\" failed to open.\n"},
    {kSensorNotOpened, "The driver \"%1\" for temperature sensor %2 failed to open.\n"},
    {kProgramNotRead, "The file \"%1\" for sign \"%2\" failed to download.\n"},
    {kDownloadFailed, "The file \"%1\" for sign \"%2\" failed to download to device \"%4\".  Error = %3.\n"},
    {kThreadNotStarted, "The \"%1\" thread for sign \"%2\" failed to start.\n"},
    {kNoMemory, "Unable to allocate buffer \"%1\" for sign \"%2\".\n"},
    {kStartHadErrors,
     "There was at least one error while starting.\n"
     "Check the Application log for specific error(s).\n"},
    {kFrameNotWritten,
     "The driver \"%1\" for sign \"%2\" failed to write a frame.  Error=%3. Count=%4. Driver Error=%5.\n"},
    {kDimmingNotWritten,
     "The driver \"%1\" for sign \"%2\" failed to write dimming information.  Error=%3.  Last Mail Reply=%4.\n"},
    {kInputSocketFailed, "The IPX or IP socket \"%1\" for RTD Input%2 reported error %3.\n"},
    {0xC0020001, "You have chosen an incorrect command.\n"},
};

std::string_view FormOf(uint32_t id) {
    return std::ranges::find(kTexts, id, &platform::EventText::id)->text;
}
std::string TextOf(uint32_t id, const std::vector<std::string>& strings) {
    return platform::FillEventText(platform::Trim(FormOf(id)), strings);
}
bool IsOfSign(uint32_t id) {
    return FormOf(id).find("for sign \"%2\"") != std::string_view::npos;
}

}  // namespace

std::span<const platform::EventText> SignEventTexts() {
    return kTexts;
}

void SignEventLog::Report(platform::EventType type, uint32_t id, const std::vector<std::string>& strings) {
    platform::ReportEvent("LxSign", type, id, strings);
}

void SignEventLog::ReportStartError(uint32_t id, const std::vector<std::string>& strings) {
    ++startErrors;
    Report(platform::EventType::Error, id, strings);
    if (IsOfSign(id)) AddFault(strings[1], TextOf(id, strings));
}

void SignEventLog::ReportDevice(uint32_t notOpened, const std::vector<std::string>& strings, platform::Error error) {
    if (error) return ReportStartError(notOpened, strings);
    std::string text = TextOf(notOpened, strings);
    if (IsOfSign(notOpened)) {
        platform::Guard guard(m_lock);
        std::erase(m_faults[strings[1]], text);
    }
    constexpr std::string_view kFailure = "failed to open";
    if (const size_t at = text.rfind(kFailure); at != text.npos) text.replace(at, kFailure.size(), "is open now");
    Report(platform::EventType::Information, kInformation, {text});
}

void SignEventLog::AddFault(const std::string& sign, const std::string& text) {
    platform::Guard guard(m_lock);
    m_faults[sign].push_back(text);
}

std::string SignEventLog::FaultsOf(std::string_view sign) const {
    platform::Guard guard(m_lock);
    std::string faults;
    if (const auto its = m_faults.find(sign); its != m_faults.end())
        for (const std::string& fault : its->second) faults += (faults.empty() ? "" : "\n") + fault;
    return faults;
}

void SignEventLog::Warn(const std::string& sign, const std::string& text) {
    Report(platform::EventType::Warning, kInformation, {"Sign " + sign + ": " + text});
}

void SignEventLog::ReportStep(uint32_t id, const std::vector<std::string>& strings) {
    if (debugLevel > 5) Report(platform::EventType::Information, id, strings);
}

void SignEventLog::ReportThread(const char* step, const char* thread, const std::string& sign) {
    ReportStep(kInformation, {platform::Format("%s %s thread for sign %s.", step, thread, sign.c_str())});
}

}  // namespace signservice
