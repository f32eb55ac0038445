/*
 * Binds to the sign service of a chosen machine and turns its error numbers into sentences for the
 * user. ConnectService first lets Choose pick the machine and then pings it; the other operations
 * use the binding that this leaves. Results go through Check, and some failures are followed by a
 * further question to the service that explains them, such as which mode the sign plays or whether
 * the sign exists. Windows count from 1 here and their places go out from 0.
 */
#include "libs/facades/sign_service.h"

#include <algorithm>

#include "common/schedule_event.h"
#include "libs/facades/remote_service.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/link/machines.h"

using platform::EqualNoCase;
using namespace signclient;

namespace {

constexpr char kHere[] = ".";
constexpr char kUnavailable[] = "Sign service unavailable.";

// If the remote service cannot be asked, the list stays empty and the entry counts as not
// connected.
bool IsDialled(std::string_view phoneEntry) {
    std::vector<std::string> connected;
    CLxCmnRS().GetConnectedPhoneEntries(connected);
    return std::ranges::any_of(connected, [&](const std::string& entry) { return EqualNoCase(entry, phoneEntry); });
}

// What a person can do something about, behind a space.
std::string WhyUnreachable(platform::Error error) {
    std::string why;
    // A missing key gets the explanation from ReadCallKey, or the general sentence if that gives
    // none. An unavailable server adds nothing, as the failure text already says it.
    if (error == platform::kRpcNoKey) platform::ReadCallKey(&why);
    if (why.empty() && error != platform::kRpcServerUnavailable) why = platform::ErrorSentence(error);
    return why.empty() ? why : ' ' + why;
}

}  // namespace

// Takes the part before a line break, behind which a phone entry may stand: "Site\nEntry" gives
// "Site". An empty name or "Local" in any case gives ".".
std::string CLxCmnSS::MachineOf(Text server) {
    server = server.substr(0, server.find('\n'));
    return server.empty() || EqualNoCase(server, "Local") ? kHere : std::string(server);
}

bool CLxCmnSS::Choose(Text server) {
    m_strLastError.clear();
    const std::string machine = MachineOf(server);
    const size_t entry = server.find('\n');
    // A phone entry makes sense only with another machine, and it must be connected already, as
    // nothing here dials.
    if (entry != server.npos && (machine == kHere || !IsDialled(server.substr(entry + 1)))) {
        // Dropped so that later calls cannot reach the machine chosen before.
        m_service.Release();
        m_strLastError = kUnavailable;
        return false;
    }
    // An existing binding to the same machine is kept; names are compared without regard to case.
    if (!m_service.IsBound() || !EqualNoCase(m_service.Machine(), machine)) m_service.Bind(machine, kSignService);
    return true;
}

bool CLxCmnSS::Connect() {
    const platform::Error error = lxssPing(m_service);
    // The comma expression runs only on failure: it appends the reason and yields false.
    return Check(error, kUnavailable) || (m_strLastError += WhyUnreachable(error), false);
}

// Higher numbers are about the call, and 87 says no more than that it is refused. Who may open a file himself, say on
// his memory stick, wonders that access is denied.
bool CLxCmnSS::Check(platform::Error error, OfFile failure) {
    if (Check(error, failure.failure)) return true;
    // Has to come before the range test, which would otherwise give this error its general
    // sentence.
    if (error == platform::kErrorAccessDenied)
        m_strLastError += ": The sign service may not read it. Copy it to the data folder.";
    else if (uint32_t{error} <= uint32_t{platform::kErrorInvalidName} && error != platform::kErrorInvalidParameter)
        m_strLastError += ": " + platform::ErrorSentence(error);
    return false;
}

bool CLxCmnSS::CheckFrame(platform::Error error, const char* failure, Text sign, int32_t mode) {
    if (Check(error, failure)) return true;
    SignFrameStatus playing;
    // Only a refused parameter is worth a second question. If the status cannot be read either,
    // the plain failure text stands.
    if (error != platform::kErrorInvalidParameter || signclient::GetFrameStatus(m_service, sign, playing)) return false;
    // A wrong mode is named first, because the number of frames explains nothing while the sign
    // plays in another mode. A single step refused in the right mode gets no addition.
    if (playing.mode != mode)
        m_strLastError +=
            platform::Format(": The sign does not play \"%s\".", kPlayModeNames[static_cast<size_t>(mode)]);
    else if (mode == LX_PLAY_SEL_FRAME)
        m_strLastError += platform::Format(": The sequence has %d frames.", playing.frameCount);
    return false;
}

bool CLxCmnSS::SelectFrame(Text sign, int32_t frame) {
    m_strLastError.clear();
    return CheckFrame(lxssSelectFrame(m_service, sign, frame), "Could not show selected frame", sign,
                      LX_PLAY_SEL_FRAME);
}

bool CLxCmnSS::SingleStep(Text sign, int32_t step) {
    m_strLastError.clear();
    return CheckFrame(lxssSingleStepFrame(m_service, sign, step), "Could not single step", sign, LX_PLAY_SINGLE_STEP);
}

bool CLxCmnSS::ConnectService(Text server, Text, Text, Text) {
    return Choose(server) && Connect();
}

bool CLxCmnSS::IsConnected(Text server) {
    return m_service.IsBound() && EqualNoCase(server, m_service.Machine()) && lxssPing(m_service) == 0;
}

bool CLxCmnSS::FindSigns(std::vector<std::string>& signs) {
    OutBytes none;
    // The second call is made only if the first fails. A refusal as invalid parameter then counts
    // as an answer too, which lets FailForSign conclude that a sign is gone.
    return GetSignList(signs) || lxssListSigns(m_service, none) == platform::kErrorInvalidParameter;
}

bool CLxCmnSS::FailForSign(Text sign) {
    // Put aside because the search works on this same object and may replace the text.
    const std::string failure = m_strLastError;
    std::vector<std::string> signs;
    // The sign counts as gone only if the search succeeded; otherwise the first failure is
    // restored. The result is false either way, so a caller can return it directly.
    const bool isGone = FindSigns(signs) &&
                        std::ranges::none_of(signs, [&](const std::string& each) { return EqualNoCase(each, sign); });
    m_strLastError = isGone ? "There is no sign \"" + std::string(sign) + "\"." : failure;
    return false;
}

bool CLxCmnSS::PlayFile(Text sign, Text file, int32_t mode, int32_t count) {
    // The extension decides, in upper or lower case: "clip.avi" plays as a sequence with mode and
    // count, which schedules and scripts do not take. Another extension gives false without a
    // call.
    const auto is = [extension = platform::ExtensionOf(file)](Text one) { return EqualNoCase(extension, one); };
    if (is(".SQX") || is(".AVI")) return PlaySequence(sign, file, mode, count);
    if (is(".SDX")) return PlaySchedule(sign, file);
    if (is(".SCX")) return PlayScript(sign, file);
    return false;
}

bool CLxCmnSS::IsPlaylist(Text sequence) {
    // Only the folder directly around the file counts, not one further up.
    return EqualNoCase(platform::FileName(platform::FolderOf(sequence)), kPlaylistFolder);
}

bool CLxCmnSS::GetWindowState(Text sign, int32_t window, SignWindow& state) {
    m_strLastError.clear();
    std::optional<SignWindow> found;
    // A window that does not exist gives false like a failed call, and `state` keeps its value in
    // both cases.
    if (!Check(GetWindow(m_service, sign, window, found), "Could not get window state") || !found) return false;
    state = std::move(*found);
    return true;
}

bool CLxCmnSS::SetWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column) {
    // Places count from 1, so a 0 in either means that the window stays where it is. PutWindow
    // calls back with two zeros, which leads past this line and ends the recursion.
    if (row && column) return PutWindow(sign, window, open, row, column);
    m_strLastError.clear();
    return Check(lxssWindowEnable(m_service, sign, window, open),
                 open ? "Could not open window" : "Could not close window");
}

bool CLxCmnSS::PutWindow(Text sign, int32_t window, bool open, int32_t row, int32_t column) {
    // Opens or closes first and moves only if that succeeded. Row 1, column 41 goes out as 0 and
    // 40.
    return SetWindowState(sign, window, open, 0, 0) &&
           Check(lxssWindowMove(m_service, sign, window, row - 1, column - 1), "Could not move window");
}

bool CLxCmnSS::QueueWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column) {
    m_strLastError.clear();
    return Check(lxssQueueWindowEnable(m_service, sign, window, open),
                 open ? "Could not queue open window" : "Could not queue close window") &&
           (row == 0 || column == 0 ||
            Check(lxssQueueWindowMove(m_service, sign, window, row - 1, column - 1), "Could not queue window move"));
}

bool CLxCmnSS::SetRTDPreviewMode(int32_t input, bool isPreview) {
    return Check(lxssSetRTDPreviewMode(m_service, input, isPreview), "Could not set RTD preview mode.");
}

bool CLxCmnSS::GetRTDPreviewMode(int32_t input, bool& isPreview) {
    Long mode = 0;
    if (!Check(lxssGetRTDPreviewMode(m_service, input, mode), "Could not get RTD preview mode.")) return false;
    // Set only after a successful call; a mode other than 0 counts as preview.
    isPreview = mode != 0;
    return true;
}

bool CLxCmnSS::CopyRTDCaptureToDisplay(int32_t input, bool leavePreview) {
    return Check(lxssCopyRTDCaptureToDisplay(m_service, input, leavePreview),
                 "Could not copy RTD capture buffer to display buffer.");
}
