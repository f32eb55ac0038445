/*
 * Writes the sign service's events to the event log and keeps, for each sign, the faults that
 * stand at the moment. FaultOf decides which events are faults of a sign, and TextOf fills their
 * text from the same table that SignEventTexts hands out. Every change of a fault goes through
 * Exchange, whose return value, the former text, tells the callers whether the fault is new, still
 * standing or ended. That is how a fault that lasts is kept from being reported again and again.
 */
#include "services/sign/events.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "platform/base/text.h"

namespace signservice {

namespace {

// TextOf looks up its texts here, so every id that FaultOf knows, or that is given to
// ReportDevice, needs an entry. In the entries for faults of a sign, %2 has to be the sign's name,
// because NoteFault files the fault under strings[1].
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

// Events of inputs, outputs and sensors give no fault: their %2 is a number and not a sign. Two
// ids may share a fault, as kProgramNotRead and kDownloadFailed do, and then the later text
// replaces the earlier one.
std::optional<SignFault> FaultOf(uint32_t id) {
    switch (id) {
        case kDriverNotOpened:
            return SignFault::Card;
        case kProgramNotRead:
        case kDownloadFailed:
            return SignFault::Program;
        case kFrameNotWritten:
            return SignFault::Pictures;
        case kDimmingNotWritten:
            return SignFault::Dimming;
        case kVideoLinkNotOpened:
            return SignFault::VideoUnit;
        case kThreadNotStarted:
        case kNoMemory:
            return SignFault::Start;
        default:
            return {};
    }
}

std::string TextOf(uint32_t id, const std::vector<std::string>& strings) {
    // The result of find is used without a check, so the id has to be in the table. Trimming takes
    // off the line end, which lets FaultsOf join the texts by itself.
    const platform::EventText& event = *std::ranges::find(kTexts, id, &platform::EventText::id);
    return platform::FillEventText(platform::Trim(event.text), strings);
}

}  // namespace

std::span<const platform::EventText> SignEventTexts() {
    return kTexts;
}

void SignEventLog::Report(platform::EventType type, uint32_t id, const std::vector<std::string>& strings) {
    // The result does not matter here: Report writes the event even if the fault stands already.
    // Callers that want it written once have to ask first, as ReportStartError does.
    NoteFault(id, strings);
    platform::ReportEvent("LxSign", type, id, strings);
}

void SignEventLog::ReportStartError(uint32_t id, const std::vector<std::string>& strings) {
    // False while the same fault stands, so repeated tries to open a device neither count nor fill
    // the log. An event that is no fault of a sign gets true each time and is counted each time.
    if (!NoteFault(id, strings)) return;
    ++startErrors;
    Report(platform::EventType::Error, id, strings);
}

bool SignEventLog::NoteFault(uint32_t id, const std::vector<std::string>& strings) {
    const std::optional<SignFault> fault = FaultOf(id);
    if (!fault) return true;
    // The new text is stored even if the fault stood before; the result only says whether it is
    // new.
    return Exchange(strings[1], *fault, TextOf(id, strings)).empty();
}

void SignEventLog::ReportDevice(uint32_t notOpened, const std::vector<std::string>& strings, platform::Error error) {
    // A failure goes the way of a start error, even long after the start. Without an error the
    // fault is taken away first, so that the next failure counts as new.
    if (error) return ReportStartError(notOpened, strings);
    if (const auto fault = FaultOf(notOpened)) Exchange(strings[1], *fault, "");
    std::string text = TextOf(notOpened, strings);
    constexpr std::string_view kFailure = "failed to open";
    // Turns the text of the failure into that of the success: "The port "COM1" for RTD Input1
    // failed to open." ends in "is open now." The last match is taken, as a name earlier in the
    // text could hold the same words.
    if (const size_t at = text.rfind(kFailure); at != text.npos) text.replace(at, kFailure.size(), "is open now");
    Report(platform::EventType::Information, kInformation, {text});
}

// An empty text means no fault, so its entry is erased and HasFault need only ask whether there is
// one. The former text is returned as a copy, which lets callers write to the log after the hold
// on the faults has ended.
std::string SignEventLog::Exchange(const std::string& sign, SignFault fault, const std::string& text) {
    const auto all = m_faults.Hold();
    Faults& faults = (*all)[sign];
    const std::string former = std::exchange(faults[fault], text);
    if (text.empty()) faults.erase(fault);
    return former;
}

void SignEventLog::SetFault(const std::string& sign, SignFault fault, const std::string& text) {
    // Only a new fault is written to the log. A changed text for a standing one shows up in
    // FaultsOf alone.
    if (Exchange(sign, fault, text).empty()) Warn(sign, text);
}

void SignEventLog::EndFault(const std::string& sign, SignFault fault) {
    const std::string ended = Exchange(sign, fault, "");
    if (!ended.empty())
        Report(platform::EventType::Information, kInformation, {"Sign " + sign + ": Put right: " + ended});
}

// Ends a fault without a word in the log, where EndFault would report it as put right.
void SignEventLog::DropFault(const std::string& sign, SignFault fault) {
    Exchange(sign, fault, "");
}

bool SignEventLog::HasFault(const std::string& sign, SignFault fault) const {
    const auto all = m_faults.Hold();
    const auto found = all->find(sign);
    return found != all->end() && found->second.contains(fault);
}

std::string SignEventLog::FaultsOf(std::string_view sign) const {
    const auto all = m_faults.Hold();
    const auto found = all->find(sign);
    std::string lines;
    if (found == all->end()) return lines;
    for (const auto& [fault, text] : found->second) lines += (lines.empty() ? "" : "\n") + text;
    return lines;
}

void SignEventLog::Warn(const std::string& sign, const std::string& text) {
    // kInformation is no fault to FaultOf, so this writes to the log and leaves the sign's faults
    // as they are.
    Report(platform::EventType::Warning, kInformation, {"Sign " + sign + ": " + text});
}

void SignEventLog::ReportStep(uint32_t id, const std::vector<std::string>& strings) {
    if (debugLevel > 5) Report(platform::EventType::Information, id, strings);
}

void SignEventLog::ReportThread(const char* step, const char* thread, const std::string& sign) {
    ReportStep(kInformation, {platform::Format("%s %s thread for sign %s.", step, thread, sign.c_str())});
}

}  // namespace signservice
