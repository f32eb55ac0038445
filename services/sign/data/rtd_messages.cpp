#include "services/sign/data/rtd_messages.h"

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/settings.h"
#include "services/sign/data/frame_store.h"
#include "services/sign/data/rtd_protocol.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

// While an input prepares something for preview signs, the signs themselves go on as they are.
bool Reaches(const CRtdInput& input, const CSign& sign) {
    return sign.IsPreview() || !input.GetPreviewMode();
}

void Dim(CSign& sign, uint32_t mode) {
    {
        platform::Guard guard(sign.Lock());
        const SignDimState& now = sign.Dimming();
        if (now.mode == mode && now.offset == 0) return;  // it would be stored with every message
    }
    sign.SetDimming(mode, 0);
}

bool ShowsOtherFrame(CSign& sign, uint32_t frame) {
    platform::Guard guard(sign.Lock());
    const PlayRequest playing = sign.State().Playing();
    return playing.code == LX_PLAY_SEL_FRAME && playing.value != frame;
}

// Data of an interface that the operator's console offers; gives whether anything was stored.
bool WriteStatsInterfaceFile(std::string_view dataFolder, std::string_view name, std::string_view file,
                             std::string_view extension, std::string_view data) {
    if (!platform::IsPlainFileName(name) || !platform::IsPlainFileName(file) || !platform::Exists(dataFolder))
        return false;
    std::string folder(dataFolder);
    for (std::string_view part : {std::string_view("Stats Interface"), name}) {
        folder = platform::Join(folder, part);
        const platform::Error error = platform::MakeFolder(folder);
        if (error && error != platform::kErrorAlreadyExists) return false;
    }
    return platform::WriteWhole(platform::Join(folder, file).append(extension), data) == 0 && !data.empty();
}

// One request of the framed protocol. Each function has the layout of the body, whose first field is the number of a
// sign where it is about signs.
class Request {
public:
    Request(ServiceContext& service, CRtdInput& input, std::string_view message)
        : m_service(service), m_input(input), m_fields(message) {}

    int32_t Do();

private:
    enum Who { FollowPreview, All };
    template <class Ask>
    int32_t AskSigns(Who who, Ask ask);

    int32_t PlaySequence(size_t width);
    int32_t SelectFrame();
    int32_t RunSchedule(size_t width);
    int32_t CaptureFrame(size_t width);
    int32_t WriteData(bool isWide);
    int32_t WriteFields();
    int32_t BlankRanges();
    int32_t StoreInterface(std::string_view file, std::string_view extension, size_t dataAt);

    // What writes to the input begins with the text, 0 for display, 1 for capture or 2 for both, and whether signs
    // show it at once.
    uint32_t Target() const { return static_cast<uint8_t>(m_fields.Character(13) - '0'); }
    bool Signals() const { return m_fields.Character(14) == '1'; }
    uint32_t Offset() const { return m_fields.Number(15, 5); }

    ServiceContext& m_service;
    CRtdInput& m_input;
    FramedFields m_fields;
};

// One failure among several signs is what the reply tells, the last one if there are more. `ask` gives kNoReply for a
// sign that the request does not reach.
template <class Ask>
int32_t Request::AskSigns(Who who, Ask ask) {
    const uint32_t number = m_fields.Number(13, 2);
    int32_t result = kNoReply;
    for (const auto& sign : m_service.signs) {
        if (!sign->IsStarted() || !sign->IsSignNumber(number)) continue;
        if (who == FollowPreview && !Reaches(m_input, *sign)) continue;
        const int32_t ofThis = ask(*sign);
        if (ofThis > kDone || result == kNoReply) result = ofThis;
    }
    return result == kNoReply ? kNoSign : result;
}

int32_t Request::PlaySequence(size_t width) {
    const char modeDigit = m_fields.Character(15);
    const uint32_t count = m_fields.Number(16, 5);
    const RtdFile file = m_fields.SplitFileSpec(21, width);
    const bool isKnown = modeDigit >= '0' && modeDigit <= '2';
    const uint32_t mode = modeDigit == '1'                ? LX_PLAY_SINGLE_STEP
                          : modeDigit == '2'              ? LX_PLAY_SEL_FRAME
                          : modeDigit == '0' && count > 0 ? LX_PLAY_NUM_TIMES
                                                          : LX_PLAY_CONTINUOUS;
    const int32_t result = AskSigns(FollowPreview, [&](CSign& sign) -> int32_t {
        const std::string path = BuildRtdFilePath(sign, file, "SQX");
        if (path.empty()) return kNoReply;
        return sign.PlaySequence(path, mode, count, Store::No) ? kDone : kPlayFailed;
    });
    return isKnown || result == kPlayFailed ? result : kWrongPlayMode;
}

int32_t Request::SelectFrame() {
    const uint32_t frame = m_fields.Number(15, 4);
    return AskSigns(FollowPreview, [frame](CSign& sign) {
        sign.rtdSelectedFrame = frame;
        return sign.SelectFrame(frame) ? kDone : kSelectFailed;
    });
}

int32_t Request::RunSchedule(size_t width) {
    const RtdFile file = m_fields.SplitFileSpec(15, width);
    return AskSigns(FollowPreview, [&](CSign& sign) -> int32_t {
        const std::string path = BuildRtdFilePath(sign, file, "SDX");
        if (path.empty()) return kNoReply;
        return sign.RunSchedule(path) ? kDone : kScheduleFailed;
    });
}

// 15 source file, its frame (4), target file, its frame (4), '1' when the target is to hold nothing else
int32_t Request::CaptureFrame(size_t width) {
    const size_t fileSize = 1 + 2 * width;
    const size_t targetAt = 15 + fileSize + 4;
    const RtdFile source = m_fields.SplitFileSpec(15, width);
    const RtdFile target = m_fields.SplitFileSpec(targetAt, width);
    const uint32_t sourceFrame = m_fields.Number(15 + fileSize, 4);
    const uint32_t targetFrame = m_fields.Number(targetAt + fileSize, 4);
    const bool isAlone = m_fields.Character(targetAt + fileSize + 4) == '1';
    return AskSigns(All, [&](CSign& sign) -> int32_t {
        const FramePlace from{BuildRtdFilePath(sign, source, "SQX"), sourceFrame};
        const FramePlace to{BuildRtdFilePath(sign, target, "SQX"), targetFrame};
        return from.path.empty() || to.path.empty() ? int32_t{kNoReply} : StoreRtdFrame(sign, from, to, isAlone);
    });
}

int32_t Request::WriteData(bool isWide) {
    const auto data = m_fields.Data(21);
    if (!data) return kWriteFailed;
    const std::string text = isWide ? platform::FromUtf16(*data) : std::string(*data);
    const uint32_t target = Target();
    if (target > 2) return kWrongTarget;
    bool isWritten = true;
    if (target != 1) isWritten = m_input.SetDisplayData(Offset(), text, Signals());
    if (target != 0) isWritten = m_input.SetCaptureData(Offset(), text, Signals()) && isWritten;
    return isWritten ? kDone : kWriteFailed;
}

int32_t Request::WriteFields() {
    constexpr uint32_t kFieldWidth = 40;
    const auto fields = m_fields.Data(21);
    if (!fields) return kNoReply;
    return m_input.SetFieldData(Offset(), *fields, static_cast<int32_t>(Target()), Signals(), '\t', '\v', kFieldWidth);
}

// 15 ten times: offset (5), length (5)
int32_t Request::BlankRanges() {
    const uint32_t target = Target();
    int32_t result = kNoReply;
    for (size_t at = 15; at < 115; at += 10) {
        const uint32_t offset = m_fields.Number(at, 5);
        const uint32_t length = m_fields.Number(at + 5, 5);
        if (length == 0) continue;
        if (target > 2) return kWrongTarget;
        bool isBlank = true;
        if (target != 1) isBlank = m_input.BlankDisplayData(offset, length, Signals());
        if (target != 0) isBlank = m_input.BlankCaptureData(offset, length, Signals()) && isBlank;
        if (!isBlank) result = kWriteFailed;
        if (result == kNoReply) result = kDone;
    }
    return result;
}

int32_t Request::StoreInterface(std::string_view file, std::string_view extension, size_t dataAt) {
    const auto data = m_fields.Data(dataAt);
    const std::string_view name = m_fields.Text(13, 32);
    const bool isStored = data && WriteStatsInterfaceFile(m_service.dataPath, name, file, extension, *data);
    return isStored ? kDone : kNoReply;
}

int32_t Request::Do() {
    constexpr size_t kShortNames = 8, kLongNames = 32;
    switch (m_fields.Type().value_or(~0u)) {
        case 0:
            return AskSigns(FollowPreview, [](CSign& sign) {
                sign.BlankSign(Store::No);
                return kDone;
            });
        case 1:
            return AskSigns(All, [mode = m_fields.Number(15, 2)](CSign& sign) {
                return sign.SetDimming(mode, 0) ? kDone : kDimmingRefused;
            });
        case 2:
            return PlaySequence(kShortNames);
        case 3:
            return SelectFrame();
        case 4:
            return WriteData(false);
        case 5:
            return CaptureFrame(kShortNames);
        case 6:
            return RunSchedule(kShortNames);
        case 7:
            return AskSigns(FollowPreview, [](CSign& sign) {
                sign.EndSchedule();
                return kDone;
            });
        case 8:
            return BlankRanges();
        case 9:
            return PlaySequence(kLongNames);
        case 10:
            return RunSchedule(kLongNames);
        case 11:
            return CaptureFrame(kLongNames);
        case 12:
            return WriteData(true);
        case 101:
            return WriteFields();
        case 803:
            return StoreInterface("Interface", ".ini", 54);
        case 804:
            return StoreInterface(m_fields.Text(45, 32), ".lci", 86);
        case 900:  // a reply
            return kNoReply;
        default:
            return kUnknownMessage;
    }
}

}  // namespace

void ProcessLegacyMessage(ServiceContext& service, CRtdInput& input, std::string_view message) {
    if (service.signs.empty() || message.size() < 8) return;
    auto digit = [message](size_t at) { return message[at] >= '0' && message[at] <= '9' ? message[at] - '0' : 0; };
    const uint32_t frame = 100 * digit(5) + 10 * digit(2) + digit(3);
    const uint32_t dimming = message[4] == '3' ? LX_DIM_MANUAL_DIM : LX_DIM_MANUAL_BRIGHT;
    const auto index = static_cast<uint32_t>(input.Index());

    input.SetDisplayData(0, message.substr(8));
    for (const auto& sign : service.signs) {
        if (!sign->IsStarted()) continue;
        if (sign->UsesRtdDimmingInput(index)) Dim(*sign, dimming);
        if (!sign->UsesRtdInput(index) || !Reaches(input, *sign)) continue;
        if (ShowsOtherFrame(*sign, frame)) sign->SelectFrame(frame);
        sign->rtdSelectedFrame = frame;
    }
}

int32_t ProcessFramedMessage(ServiceContext& service, CRtdInput& input, std::string_view message) {
    return service.signs.empty() ? int32_t{kNoReply} : Request(service, input, message).Do();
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
    if (!platform::IsPlainFileName(file.library) || !platform::IsPlainFileName(file.name)) return {};
    return sign.BuildSignPath(MapRtdDrive(file.drive), file.library, file.name, extension);
}

}  // namespace signservice
