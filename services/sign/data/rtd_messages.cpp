/*
 * Carries out what equipment asks of an input, in two kinds of messages. StartInput ties both to
 * the input: ProcessLegacyMessage writes the text, dims signs and selects a frame without an
 * answer, while ProcessFramedMessage reads a request, has RequestRun do it and gives the result
 * for the reply. Requests go to the texts of the input, through AskSigns to the signs of the
 * requested number, or to a file. While the input previews, what plays on signs reaches preview
 * signs only, and frames selected meanwhile are kept in missedFrames.
 */
#include "services/sign/data/rtd_messages.h"

#include <optional>

#include "libs/datafile/registry.h"
#include "libs/equipment/rtd_protocol.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/store/settings.h"
#include "services/sign/data/frame_store.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/data/rtd_transport.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

void Dim(CSign& sign, uint32_t mode) {
    const SignDimState now = *sign.Dimming().Hold();
    if (now.mode == mode && now.offset == 0) return;  // it would be stored with every message
    sign.SetDimming(mode, 0);
}

// Only a sign that already shows a selected frame can show another one. A sign that plays in
// another way is thus left to go on.
bool ShowsOtherFrame(CSign& sign, uint32_t frame) {
    const PlayRequest playing = sign.State()->Playing();
    return playing.code == LX_PLAY_SEL_FRAME && playing.value != frame;
}

// Data of an interface that the operator's console offers; gives whether anything was stored.
bool WriteStatsInterfaceFile(std::string_view dataFolder, std::string_view name, std::string_view file,
                             std::string_view extension, std::string_view data) {
    // The names come from the message, so they must name a file and not a path. The data folder
    // has to exist already, as just the two levels below it are made here.
    if (!platform::IsPlainFileName(name) || !platform::IsPlainFileName(file) || !platform::Exists(dataFolder))
        return false;
    std::string folder(dataFolder);
    for (std::string_view part : {std::string_view("Stats Interface"), name}) {
        folder = platform::Join(folder, part);
        const platform::Error error = platform::MakeFolder(folder);
        if (error && error != platform::kErrorAlreadyExists) return false;
    }
    // Empty data is written, too, though the result then says that nothing was stored.
    return platform::WriteWhole(platform::Join(folder, file).append(extension), data) == 0 && !data.empty();
}

// Does one request of the framed protocol. Each function gives an RtdResult.
class RequestRun {
public:
    RequestRun(ServiceContext& service, CRtdInput& input, const RtdRequest& request)
        : m_service(service), m_input(input), m_request(request) {}

    int32_t Do();

private:
    // FollowPreview is for what a sign plays. All is for dimming and for storing frames, which a
    // preview does not hold back.
    enum Who { FollowPreview, All };
    template <class Ask>
    int32_t AskSigns(Who who, Ask ask);

    int32_t PlaySequence();
    int32_t SelectFrame();
    int32_t RunSchedule();
    int32_t CaptureFrame();
    int32_t WriteData();
    int32_t WriteFields();
    int32_t BlankRanges();
    int32_t StoreInterface(std::string_view file, std::string_view extension);

    bool Signals() const { return m_request.signals == 1; }

    ServiceContext& m_service;
    CRtdInput& m_input;
    const RtdRequest& m_request;
};

// One failure among several signs is what the reply tells, the last one if there are more. `ask` gives kRtdNoReply for
// a sign that the request does not reach.
template <class Ask>
int32_t RequestRun::AskSigns(Who who, Ask ask) {
    int32_t result = kRtdNoReply;
    // While an input prepares something for preview signs, the signs themselves go on as they are.
    const bool isForPreviews = who == FollowPreview && (m_input.GetPreviewMode() || m_input.AwaitsAnswer());
    for (const auto& sign : m_service.signs) {
        if (!sign->IsStarted() || !sign->IsSignNumber(m_request.sign)) continue;
        // This also holds after the preview is given up while its answer is still awaited, since
        // commands that come with the answer are not for the signs, either.
        if (isForPreviews && !sign->IsPreview()) continue;
        const int32_t ofThis = ask(*sign);
        // Tells later whose preview this sign carries, as several inputs may preview at once.
        if (sign->IsPreview()) sign->orders->playing.program = m_input.Previewer();
        // A failure replaces what was there, a success only fills the empty result: done, failed,
        // done gives failed.
        if (ofThis > kRtdDone || result == kRtdNoReply) result = ofThis;
    }
    return result == kRtdNoReply ? kRtdNoSign : result;
}

int32_t RequestRun::PlaySequence() {
    // Mode 0 with a count of 3 plays three times; with a count of 0 it goes on without end, as do
    // unknown modes.
    const uint32_t mode = m_request.playMode == 1                          ? LX_PLAY_SINGLE_STEP
                          : m_request.playMode == 2                        ? LX_PLAY_SEL_FRAME
                          : m_request.playMode == 0 && m_request.count > 0 ? LX_PLAY_NUM_TIMES
                                                                           : LX_PLAY_CONTINUOUS;
    const int32_t result = AskSigns(FollowPreview, [&](CSign& sign) -> int32_t {
        const std::string path = BuildRtdFilePath(sign, m_request.file, "SQX");
        if (path.empty()) return kRtdNoReply;
        return sign.PlaySequence(path, mode, m_request.count, Store::No) ? kRtdDone : kRtdPlayFailed;
    });
    // An unknown mode has played continuously by now and is reported all the same, unless playing
    // failed, which is told first.
    return m_request.playMode <= 2 || result == kRtdPlayFailed ? result : kRtdWrongPlayMode;
}

int32_t RequestRun::SelectFrame() {
    // Kept for the signs that the preview holds back; a later frame for the same number replaces
    // it. A frame that comes while the previewer's answer is awaited is not meant for them and is
    // left out.
    if (m_input.GetPreviewMode() && !m_input.AwaitsAnswer())
        (*m_input.missedFrames.Hold())[m_request.sign] = m_request.frame;
    return AskSigns(FollowPreview, [frame = m_request.frame](CSign& sign) {
        sign.rtdSelectedFrame = frame;
        return sign.SelectFrame(frame, Store::No) ? kRtdDone : kRtdSelectFailed;
    });
}

int32_t RequestRun::RunSchedule() {
    return AskSigns(FollowPreview, [&](CSign& sign) -> int32_t {
        const std::string path = BuildRtdFilePath(sign, m_request.file, "SDX");
        if (path.empty()) return kRtdNoReply;
        return sign.RunSchedule(path) ? kRtdDone : kRtdScheduleFailed;
    });
}

int32_t RequestRun::CaptureFrame() {
    return AskSigns(All, [&](CSign& sign) -> int32_t {
        // Paths are built for each sign, since they depend on it. If either name is refused, the
        // sign counts as not reached.
        const FramePlace from{BuildRtdFilePath(sign, m_request.file, "SQX"), m_request.frame};
        const FramePlace to{BuildRtdFilePath(sign, m_request.targetFile, "SQX"), m_request.targetFrame};
        if (from.path.empty() || to.path.empty()) return kRtdNoReply;
        return StoreRtdFrame(sign, from, to, m_request.isAlone == 1);
    });
}

int32_t RequestRun::WriteData() {
    if (!m_request.data) return kRtdWriteFailed;
    if (m_request.target > 2) return kRtdWrongTarget;
    const bool isWide = m_request.type == kRtdWriteWideData;
    const std::string text = isWide ? platform::FromUtf16(*m_request.data) : std::string(*m_request.data);
    bool isWritten = true;
    if (m_request.target != 1) isWritten = m_input.SetDisplayData(m_request.offset, text, Signals());
    // The call stands first so that it runs even when the display text refused. With 40 characters
    // at 0 in an input of 32 and target 2, the display text takes 32, the capture text refuses,
    // and the reply is kRtdWriteFailed.
    if (m_request.target != 0) isWritten = m_input.SetCaptureData(m_request.offset, text, Signals()) && isWritten;
    return isWritten ? kRtdDone : kRtdWriteFailed;
}

int32_t RequestRun::WriteFields() {
    constexpr uint32_t kFieldWidth = 40;
    if (!m_request.data) return kRtdNoReply;
    // With A ended by a tab and BB by a vertical tab, A stands at the offset and BB in the places
    // 78 and 79 behind it. A target above 2 is refused there once a field is complete.
    return m_input.SetFieldData(m_request.offset, *m_request.data, static_cast<int32_t>(m_request.target), Signals(),
                                '\t', '\v', kFieldWidth);
}

int32_t RequestRun::BlankRanges() {
    int32_t result = kRtdNoReply;
    // Goes on after a failed range, which the result remembers. Ranges of length 0 count for
    // nothing, so a request with no others gets no reply, whatever its target.
    for (const auto& [offset, length] : m_request.ranges) {
        if (length == 0) continue;
        if (m_request.target > 2) return kRtdWrongTarget;
        bool isBlank = true;
        if (m_request.target != 1) isBlank = m_input.BlankDisplayData(offset, length, Signals());
        if (m_request.target != 0) isBlank = m_input.BlankCaptureData(offset, length, Signals()) && isBlank;
        if (!isBlank) result = kRtdWriteFailed;
        if (result == kRtdNoReply) result = kRtdDone;
    }
    return result;
}

int32_t RequestRun::StoreInterface(std::string_view file, std::string_view extension) {
    if (!m_request.data) return kRtdNoReply;
    // Holds its own copies of what the message contains, so it does not depend on the request
    // during a slow write. The extension is a view and has to outlive the write, as the literals
    // from Do.
    const auto write = [folder = m_service.dataPath, name = std::string(m_request.interface), file = std::string(file),
                        extension, data = std::string(*m_request.data)] {
        return WriteStatsInterfaceFile(folder, name, file, extension, data);
    };
    return platform::ReadInTime(m_service.dataPath, write) ? kRtdDone : kRtdNoReply;
}

int32_t RequestRun::Do() {
    switch (m_request.type) {
        case kRtdBlankSign:
            return AskSigns(FollowPreview, [](CSign& sign) {
                sign.BlankSign(Store::No);
                return kRtdDone;
            });
        case kRtdDimSign:
            return AskSigns(All, [mode = m_request.dimming](CSign& sign) {
                return sign.SetDimming(mode, 0) ? kRtdDone : kRtdDimmingRefused;
            });
        case kRtdPlaySequence:
        case kRtdPlaySequenceLong:
            return PlaySequence();
        case kRtdSelectFrame:
            return SelectFrame();
        case kRtdWriteData:
        case kRtdWriteWideData:
            return WriteData();
        case kRtdCaptureFrame:
        case kRtdCaptureFrameLong:
            return CaptureFrame();
        case kRtdRunSchedule:
        case kRtdRunScheduleLong:
            return RunSchedule();
        case kRtdEndSchedule:
            return AskSigns(FollowPreview, [](CSign& sign) {
                sign.EndSchedule();
                return kRtdDone;
            });
        case kRtdBlankRanges:
            return BlankRanges();
        case kRtdWriteFields:
            return WriteFields();
        case kRtdStoreInterface:
            return StoreInterface("Interface", ".ini");
        case kRtdStoreList:
            return StoreInterface(m_request.list, ".lci");
        // An answer to a reply could set off another one at the far end, and so on.
        case kRtdReply:
            return kRtdNoReply;
        default:
            return kRtdUnknownMessage;
    }
}

}  // namespace

bool StartInput(ServiceContext& service, int index) {
    CRtdInput& input = service.inputs[index - 1];
    // The handlers refer to service and input, which must both live until the input is stopped.
    return input.Start(index, service,
                       {[&](std::string_view message) { ProcessLegacyMessage(service, input, message); },
                        [&](std::string_view message) { return ProcessFramedMessage(service, input, message); }});
}

void ProcessLegacyMessage(ServiceContext& service, CRtdInput& input, std::string_view bytes) {
    const std::optional<LegacyMessage> message = ReadLegacyMessage(bytes);
    if (service.signs.empty() || !message) return;
    const uint32_t dimming = message->isDim ? LX_DIM_MANUAL_DIM : LX_DIM_MANUAL_BRIGHT;
    const auto index = static_cast<uint32_t>(input.Index());

    // Comes before the frame, so that a sign which changes to it finds the new text.
    input.SetDisplayData(0, message->text);
    for (const auto& sign : service.signs)
        if (sign->UsesRtdDimmingInput(index)) Dim(*sign, dimming);
    if (input.GetPreviewMode()) (*input.missedFrames.Hold())[CRtdInput::kFedSigns] = message->frame;
    GoToFrame(service, input, CRtdInput::kFedSigns, message->frame);
}

void GoToFrame(ServiceContext& service, const CRtdInput& input, uint32_t number, uint32_t frame) {
    const auto index = static_cast<uint32_t>(input.Index());
    for (const auto& sign : service.signs) {
        const bool isMeant = number == CRtdInput::kFedSigns ? sign->UsesRtdInput(index) : sign->IsSignNumber(number);
        if (!isMeant || (input.GetPreviewMode() && !sign->IsPreview())) continue;
        // A sign that shows this frame already is not started anew, but the number is noted for
        // each sign that is meant, whether it changes or not.
        if (ShowsOtherFrame(*sign, frame)) sign->SelectFrame(frame, Store::No);
        sign->rtdSelectedFrame = frame;
    }
}

int32_t ProcessFramedMessage(ServiceContext& service, CRtdInput& input, std::string_view message) {
    if (service.signs.empty()) return kRtdNoReply;
    const RtdRequest request = ReadRtdRequest(message);
    // Consoles ask older sources for data by the same number, in longer messages, and everybody at a port hears them.
    constexpr size_t kLongestDimming = 50;
    if (request.type == kRtdDimSign && message.size() > kLongestDimming) return kRtdNoReply;
    const int32_t result = RequestRun(service, input, request).Do();
    // A script waits for the answer to its request, also for one that repeats what stands there.
    if (result == kRtdDone && request.signals == 1) input.SignalChange();
    return result;
}

bool GetRtdLastSelectedFrame(const ServiceContext& service, std::string_view sign, int32_t& frame) {
    const CSign* of = service.FindSign(sign);
    // Left as it is when there is no such sign.
    if (of) frame = static_cast<int32_t>(of->rtdSelectedFrame.load());
    return of != nullptr;
}

std::string MapRtdDrive(char letter) {
    letter = platform::UpperChar(letter);
    if (letter < 'A' || letter > 'Z') return "C:\\ORVID";
    const std::string name(1, letter), key = CLxRegistry::BuildRegistryKey("Drive_Mapping");
    std::string folder = platform::ReadText(platform::Hive::Machine, key, name).value_or("");
    if (folder.empty()) return name + ":\\ORVID";
    if (folder.ends_with('\\')) folder.pop_back();
    return folder;
}

std::string BuildRtdFilePath(const CSign& sign, const RtdFile& file, std::string_view extension) {
    // The names come from the message, so those with path parts are refused. Callers take the
    // empty path for a sign that the request does not reach.
    if (!platform::IsPlainFileName(file.library) || !platform::IsPlainFileName(file.name)) return {};
    return sign.BuildSignPath(MapRtdDrive(file.drive), file.library, file.name, extension);
}

}  // namespace signservice
