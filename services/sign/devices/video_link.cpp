#include "services/sign/devices/video_link.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <utility>

#include "common/bulb_formats.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/link/device_keeper.h"
#include "platform/time/blocking.h"
#include "platform/time/thread.h"
#include "services/sign/devices/video_unit_settings.h"
#include "services/sign/events.h"
#include "services/sign/sign_base.h"
#include "services/sign/stored_state.h"

namespace signservice {

using platform::Error;
using platform::Format;
using platform::Guard;

namespace {

constexpr const char* kAccepted = "OK";
constexpr size_t kConfigRoom = 799;
constexpr const char* kCoveredSource = "Power_Fail_Video_Source";  // its letter, or nothing

// In milliseconds.
constexpr int kSecond = 1000;
constexpr int kUntilRefresh = 5 * kSecond;  // after somebody else's commands
constexpr int kUntilRetry = 5 * kSecond;    // of a unit that does not answer
constexpr int kUntilSign = 5 * kSecond;     // of life, from a unit about which all is known
constexpr int kUntilFault = 60 * kSecond;   // that it does not answer
constexpr int kUntilCovered = 3 * kSecond;  // whoever asks for it waits no longer
constexpr int kHour = 3600 * kSecond;       // as long as that counts
constexpr int kAfterConfigCommand = 500;

constexpr int kLessons = 2;  // about its sign for a unit that does not tell that it knows it

enum class Answer { Needed, Optional };  // some commands are obeyed without a word

// The unit hasn't got the command, for all that is known.
bool IsLost(Error error) {
    return error == kUnitNotWritten || error == kUnitNoEcho;
}

}  // namespace

struct CRavexLink::State {
    State(SignBase& ofSign, StoredState& ofIt) : sign(ofSign), stored(ofIt), port(ofSign.stop) {}

    Error Send(std::string_view command, size_t room, std::string_view expected, std::string& reply) {
        const Error error = port.Transact(command, room, expected, reply);
        isSilent = IsLost(error) && reply.empty();
        return error;
    }

    // Sends a command and, once the unit accepted it, notes what it changed.
    template <class Member, class NewValue>
    Error Set(const std::string& command, Member VideoUnitSettings::*member, NewValue value,
              Answer answer = Answer::Needed) {
        std::string reply;
        const Error result = Send(command, command.size() + kAnswerRoom, kAccepted, reply);
        if (result != 0 && (result != kUnitAnswerUnknown || answer == Answer::Needed)) {
            knownUntil = 0;  // it may have obeyed all the same
            return result;
        }
        Guard guard(lock);
        settings.*member = value;
        ++changes;
        return 0;
    }

    Error ShowSource(Value source) {
        return Set(Format("SS %c\r", kVideoSourceLetters[source]), &VideoUnitSettings::source, source);
    }

    // People see what they select, whatever a program covered before.
    void Select(Value wanted) {
        source = wanted;
        std::erase_if(coveredBy, [](const std::string& program) { return !program.empty(); });
        asked.Set();
    }

    VideoUnitSettings Known() const {
        Guard guard(lock);
        return settings;
    }

    bool Wake();
    Error Query(std::string& text);

    void RavexThread(CRavexLink& link);
    void MayHaveForgotten();
    void MeetUnit();
    int Synchronise(CRavexLink& link, int patience);
    void TellSilence();
    void ShowWantedSource();
    void SendDimming(CRavexLink& link);

    SignBase& sign;
    StoredState& stored;
    VideoUnitPort port;

    mutable platform::Lock lock;  // for what follows, and never held during an exchange
    VideoUnitSettings settings;
    uint32_t changes = 0;
    bool isRight = false;             // the unit told last that it knows its sign
    int lessons = kLessons;           // that it still gets
    std::optional<uint8_t> dimming;   // of the sign
    bool isDimmingOwed = false;       // the unit has not got it, or may have forgotten it
    std::set<std::string> coveredBy;  // programs, or "" for the sign itself
    std::optional<Value> source;      // that the unit is to show as soon as nobody covers it

    std::atomic<bool> isSilent = false;   // since it was asked last
    std::atomic<bool> wakes = false;      // it answers when it is woken; some don't
    std::atomic<int64_t> knownUntil = 0;  // a moment until which a sign of life will do
    int64_t heardAt = 0;                  // the unit, by the thread
    std::string notedSource;              // as it is stored, by the thread

    platform::Event asked;
    platform::Event settled;  // the video is covered, or can't be
    platform::Thread thread;
};

CRavexLink::CRavexLink(SignBase& sign, StoredState& stored) : m_state(std::make_unique<State>(sign, stored)) {}
CRavexLink::~CRavexLink() = default;

// --- The link's own thread

void CRavexLink::Start() {
    const std::string covered = m_state->notedSource = m_state->stored.ReadText(kCoveredSource);
    const size_t source = kVideoSourceLetters.find(covered);
    if (!covered.empty() && source != kVideoSourceLetters.npos) m_state->source = static_cast<Value>(source);
    m_state->thread = platform::Thread(
        "video link", [this] { m_state->RavexThread(*this); }, platform::Thread::Suspended);
}
void CRavexLink::Resume() {
    m_state->thread.Resume();
}
bool CRavexLink::Wait(int milliseconds) {
    return m_state->thread.Join(milliseconds);
}
bool CRavexLink::IsOpen() const {
    return m_state->port.IsOpen();
}
bool CRavexLink::IsSilent() const {
    return m_state->isSilent;
}

void CRavexLink::State::RavexThread(CRavexLink& link) {
    const std::string& name = sign.Config().videoLinkPort;
    if (name.empty()) return;
    bool isNew = false;
    platform::DeviceKeeper device({
        .open =
            [&] {
                const Error error = port.Open(name);
                isNew = error == 0;
                return error;
            },
        .isThere = [&] { return port.IsThere(); },
        .close = [&] { port.Close(); },
        .tell =
            [&](Error error) {
                sign.Log().ReportDevice(kVideoLinkNotOpened, {name, sign.Name()}, error);
            },
    });

    enum { Stop, Asked };
    int patience = kSecond;
    for (int64_t next = 0;;) {
        int64_t until = device.Look();
        if (std::exchange(isNew, false)) {
            MeetUnit();
            next = platform::After(patience = kSecond);
        }
        if (device.IsOpen()) until = std::min(until, next);
        platform::Event* const events[] = {&sign.stop, device.IsOpen() ? &asked : nullptr};
        const int event = platform::WaitAnyUntil(events, until);
        if (event == Stop) break;
        if (event == Asked) {
            asked.Reset();
            if (isSilent) {  // it gets everything when it answers again
                settled.Set();
                continue;
            }
            ShowWantedSource();
            SendDimming(link);
            knownUntil = 0;
            patience = kUntilRefresh;
        } else if (device.IsOpen() && platform::Ticks() >= next) {
            patience = Synchronise(link, patience);
            TellSilence();
        } else {
            continue;
        }
        next = platform::After(patience);
    }
    device.Close();
}

void CRavexLink::State::MayHaveForgotten() {
    Guard guard(lock);
    lessons = kLessons;
    isDimmingOwed = true;
}

// At its line, which was opened, there may be another one than before.
void CRavexLink::State::MeetUnit() {
    knownUntil = 0;
    heardAt = platform::Ticks();
    MayHaveForgotten();
    std::string text;
    if (Query(text) != 0) std::ignore = Query(text);
}

// Asks how the unit stands and tells it about its sign if it must. Gives the time until the next look.
//
// After a silence, and when it no longer tells what it did, the unit may be another one, or have forgotten. What it
// then learns about its sign may get lost on the way, but some units never tell what they were told.
int CRavexLink::State::Synchronise(CRavexLink& link, int patience) {
    if (platform::Ticks() < knownUntil) {
        if (!wakes || Wake()) return kUntilSign;
        isSilent = true;
        MayHaveForgotten();
    }
    std::string text;
    const bool answers = Query(text) == 0;
    {
        Guard guard(lock);
        if (answers && isRight) lessons = 0;
        if (!answers || lessons == 0) {
            knownUntil = answers ? platform::After(kHour) : 0;
            return answers ? kUntilSign : kUntilRetry;
        }
    }
    if (link.SendSignConfig() != 0) {
        MayHaveForgotten();
        return std::min(patience, kUntilRetry);
    }
    Guard guard(lock);
    --lessons;
    return kUntilRefresh;
}

// People wonder where their video is. A unit may start again without a word, though.
void CRavexLink::State::TellSilence() {
    if (!isSilent) {
        heardAt = platform::Ticks();
        sign.Log().EndFault(sign.Name(), SignFault::VideoUnit);
    } else if (platform::Ticks() >= heardAt + kUntilFault * platform::kTicksPerMillisecond) {
        sign.Log().SetFault(sign.Name(), SignFault::VideoUnit,
                            Format("The video unit at \"%s\" does not answer.", sign.Config().videoLinkPort.c_str()));
    }
}

// What gets lost on the way is sent again after the next query.
void CRavexLink::State::SendDimming(CRavexLink& link) {
    uint8_t level;
    {
        Guard guard(lock);
        if (!std::exchange(isDimmingOwed, false) || !dimming) return;
        level = *dimming;
    }
    const std::string command = Format("DD %d\r", level);
    std::string reply;
    if (IsLost(Send(command, command.size() + kAnswerRoom, kAccepted, reply))) {
        Guard guard(lock);
        isDimmingOwed = true;
        return;
    }

    // Bands of 32 levels, the sunny one on top.
    const SignConfig& config = sign.Config();
    if (!config.dimmingChangesGamma || level > 127) return;
    const auto gamma = static_cast<Value>(config.gammas[3 - level / 32]);
    Value isCorrected, tenths, blackLevel;
    link.ReadGammaData(isCorrected, tenths, blackLevel);
    if (isCorrected == 0) std::ignore = link.SendGammaCorrection(1);
    if (tenths != -1 && tenths != gamma) std::ignore = link.SendGammaValue(gamma);
}

// Covers the video or puts it back, and tries again as with the dimming. What is covered is stored until it is back, as
// the unit goes on after a power failure with what it showed last.
void CRavexLink::State::ShowWantedSource() {
    Guard guard(port.Lock());
    std::optional<Value> next;
    {
        Guard guardOfState(lock);
        const bool mustCover = !coveredBy.empty() && settings.source != LX_RAVEX_ORVID;
        if (mustCover && !source) source = settings.source;
        if (mustCover) next = LX_RAVEX_ORVID;
        if (coveredBy.empty()) next = source;
    }
    const bool isShown = next && ShowSource(*next) == 0;
    std::string covered;
    {
        Guard guardOfState(lock);
        if (isShown && coveredBy.empty() && source == next) source.reset();
        if (source) covered = kVideoSourceLetters[*source];
    }
    if (std::exchange(notedSource, covered) != covered) {
        stored.Note({platform::Setting::Text(kCoveredSource, covered)});
        std::ignore = stored.Write();
    }
    settled.Set();
}

void CRavexLink::CoverVideo(std::string_view program) {
    {
        Guard guard(m_state->lock);
        m_state->coveredBy.emplace(program);
        m_state->settled.Reset();
        m_state->asked.Set();
    }
    if (IsOpen()) platform::WaitAny({&m_state->sign.stop, &m_state->settled}, kUntilCovered);
}

void CRavexLink::UncoverVideo(std::string_view program) {
    Guard guard(m_state->lock);
    if (m_state->coveredBy.erase(std::string(program))) m_state->asked.Set();
}

void CRavexLink::PostSource(Value source) {
    if (m_state->sign.Config().videoLinkPort.empty()) return;
    Guard guard(m_state->lock);
    m_state->Select(source);
}

void CRavexLink::PostDimming(uint8_t level) {
    Guard guard(m_state->lock);
    m_state->dimming = level;
    m_state->isDimmingOwed = true;
    m_state->asked.Set();
}

// --- Whole exchanges

// Whether the unit gave a sign of life.
bool CRavexLink::State::Wake() {
    std::string text;
    const bool isAwake = port.Transact("\r", 33, {}, text) == 0;
    if (isAwake) wakes = true;
    return isAwake;
}

// The unit's configuration, without the repeated command.
Error CRavexLink::State::Query(std::string& text) {
    constexpr std::string_view kCommand = "GC\r";
    const bool isAwake = Wake();
    const Error error = port.Transact(kCommand, kConfigRoom, kAccepted, text);
    Guard guard(lock);
    isSilent = !isAwake && IsLost(error);
    if (error) {
        MayHaveForgotten();
        return error;
    }
    text.erase(0, text.find(kCommand) + kCommand.size());
    const bool wasRight = std::exchange(isRight, IsVideoUnitConfigured(text, sign.Config()));
    if (wasRight && !isRight) MayHaveForgotten();
    if ((isDimmingOwed && dimming) || source || !coveredBy.empty()) asked.Set();
    ReadVideoUnitSettings(text, sign.Config().color, settings);
    ++changes;
    return 0;
}

Error CRavexLink::QueryConfig(platform::OutBytes& text) {
    std::string found;
    const Error error = m_state->Query(found);
    text.SetText(found);
    return error;
}

Error CRavexLink::GetStatus(platform::OutBytes& text) {
    std::string reply;
    const Error error = m_state->port.Transact("GS\r", std::max<size_t>(text.Room(), 1) - 1, {}, reply);
    text.SetText(reply);
    return error;
}

Error CRavexLink::SendCommand(std::string_view command, platform::OutBytes& reply, std::string_view expected) {
    std::string answer;
    const Error error =
        m_state->Send(command, std::max<size_t>(reply.Room(), 1) - 1, expected.empty() ? kAccepted : expected, answer);
    reply.SetText(answer);
    m_state->asked.Set();
    return error;
}

Error CRavexLink::SendSignConfig() {
    VideoUnitPort& port = m_state->port;
    if (!port.IsOpen()) return kUnitNotThere;
    Guard guard(port.Lock());
    Error result = 0;
    bool hasOutput = true;
    for (const VideoUnitCommand& command : VideoUnitConfiguration(m_state->sign.Config())) {
        const bool isOutput = command.text.starts_with("CD");
        if (isOutput && !hasOutput) continue;
        std::string reply;
        const Error error = port.Transact(command.text, command.text.size() + command.answerRoom, kAccepted, reply);
        if (error && isOutput) hasOutput = false;
        if (error && command.isNeeded) result = error;
        const bool isFormat = command.text.starts_with("CT");  // which the unit thinks about for long
        if (!m_state->sign.Pause(error && isFormat ? kAfterConfigCommand + 5 * kSecond : kAfterConfigCommand))
            return kUnitNotWritten;
    }
    return result;
}

// --- Single settings

Error CRavexLink::SendFormat(Value format) {
    if (format < 0 || format >= int{kVideoFormatLetters.size()}) return platform::kErrorInvalidParameter;
    return m_state->Set(Format("VF %c\r", kVideoFormatLetters[format]), &VideoUnitSettings::format, format);
}
Error CRavexLink::SendInput(Value input) {
    if (input < 0 || input >= int{kVideoInputNumbers.size()}) return platform::kErrorInvalidParameter;
    return m_state->Set(Format("SI %d \r", kVideoInputNumbers[input]), &VideoUnitSettings::input, input);
}
Error CRavexLink::SendSource(Value source) {
    if (source < 0 || source >= int{kVideoSourceLetters.size()}) return platform::kErrorInvalidParameter;
    Guard guard(m_state->port.Lock());
    if (const Error error = m_state->ShowSource(source)) return error;
    Guard guardOfState(m_state->lock);
    m_state->Select(source);
    if (m_state->coveredBy.empty()) m_state->source.reset();
    return 0;
}
Error CRavexLink::SendViewableArea(Value a, Value b, Value c, Value d) {
    return m_state->Set(Format("VA %d %d %d %d\r", a, b, c, d), &VideoUnitSettings::viewableArea,
                        VideoUnitSettings::Area{a, b, c, d});
}
Error CRavexLink::SendWindowArea(Value a, Value b, Value c, Value d) {
    return m_state->Set(Format("WA %d %d %d %d\r", a, b, c, d), &VideoUnitSettings::windowArea,
                        VideoUnitSettings::Area{a, b, c, d});
}
Error CRavexLink::SendWindow(Value a, Value b, Value c, Value d) {
    return m_state->Set(Format("SW %d %d %d %d\r", a, b, c, d), &VideoUnitSettings::window,
                        VideoUnitSettings::Area{a, b, c, d});
}
Error CRavexLink::SendBrightness(Value value) {
    return m_state->Set(Format("VB %d\r", value), &VideoUnitSettings::brightness, value);
}
Error CRavexLink::SendContrast(Value value) {
    return m_state->Set(Format("VC %d\r", value), &VideoUnitSettings::contrast, value);
}
Error CRavexLink::SendHue(Value value) {
    return m_state->Set(Format("VH %d\r", value), &VideoUnitSettings::hue, value);
}
Error CRavexLink::SendSaturation(Value value) {
    return m_state->Set(Format("VS %d\r", value), &VideoUnitSettings::saturation, value);
}

// The unit counts in levels of 8 bits where bulbs of three colours have fewer.
Error CRavexLink::SendKeyLevels(Value a, Value b, Value c, Value d) {
    const SignConfig& sign = m_state->sign.Config();
    if (sign.color < LX_MONO1 || sign.color > LX_NO_COLOR) return platform::Error{50};
    const VideoUnitSettings::Area levels =
        sign.IsQuad() ? VideoUnitSettings::Area{a, a, a, a} : VideoUnitSettings::Area{a, b, c, d};
    VideoUnitSettings::Area sent = levels;
    for (Value& level : sent) {
        if (level < 0 || level > static_cast<Value>(MaxLevel(sign.color))) return platform::kErrorInvalidParameter;
        if (sign.color == LX_RGB64) level *= 85;
        if (sign.color == LX_RGB4K) level *= 17;
        if (sign.color == LX_RGB32KB) level = level * 8 + level / 4;
    }
    return m_state->Set(Format("SK %d %d %d %d\r", sent[0], sent[1], sent[2], sent[3]), &VideoUnitSettings::keyLevels,
                        levels, Answer::Optional);
}

Error CRavexLink::SendGammaCorrection(Value value) {
    return m_state->Set(Format("VG %d \r", value), &VideoUnitSettings::gammaCorrection, value, Answer::Optional);
}
Error CRavexLink::SendGammaValue(Value tenths) {
    return m_state->Set(Format("XG %d \r", tenths), &VideoUnitSettings::gammaTenths, tenths);
}
Error CRavexLink::SendBlackLevel(Value value) {
    return m_state->Set(Format("XB %d \r", value), &VideoUnitSettings::blackLevel, value);
}
Error CRavexLink::SendTimeConstMode(char mode) {
    return m_state->Set(Format("VT %c \r", mode), &VideoUnitSettings::timeConstMode, mode, Answer::Optional);
}
Error CRavexLink::SendFrameMode(Value mode) {
    if (mode < 1 || mode > 6) return platform::kErrorInvalidParameter;
    return m_state->Set(Format("VY %d\r", mode), &VideoUnitSettings::frameMode, mode);
}
Error CRavexLink::SendDeintMode(Value mode) {
    if (mode < 1 || mode > 3) return platform::kErrorInvalidParameter;
    return m_state->Set(Format("VD %d\r", mode), &VideoUnitSettings::deintMode, mode);
}
Error CRavexLink::SendBlueOnlyMode(char mode) {
    return m_state->Set(Format("BO %d \r", static_cast<uint8_t>(mode)), &VideoUnitSettings::blueOnlyMode, mode);
}
Error CRavexLink::SendFrameDelay(Value value) {
    return m_state->Set(Format("XD %d \r", value), &VideoUnitSettings::frameDelay, value);
}
Error CRavexLink::SendLineWidth(Value value) {
    return m_state->Set(Format("LW %d \r", value), &VideoUnitSettings::lineWidth, value);
}
Error CRavexLink::SendColorCorrection(Value a, Value b) {
    if (a < 0 || a > 400 || b < 0 || b > 400) return platform::kErrorInvalidParameter;
    return m_state->Set(Format("XX %d %d\r", a, b), &VideoUnitSettings::colorCorrection, std::array{a, b});
}
Error CRavexLink::SendVerticalFilter(Value value) {
    return m_state->Set(Format("FV %d \r", value), &VideoUnitSettings::verticalFilter, value);
}
Error CRavexLink::SendHorizontalFilter(Value value) {
    return m_state->Set(Format("FH %d \r", value), &VideoUnitSettings::horizontalFilter, value);
}

// --- What is remembered

uint32_t CRavexLink::GetChangeCount() const {
    Guard guard(m_state->lock);
    return m_state->changes;
}
void CRavexLink::ReadFmtInpSrc(Value& format, Value& input, Value& source) const {
    Guard guard(m_state->lock);
    format = m_state->settings.format;
    input = m_state->settings.input;
    source = m_state->source.value_or(m_state->settings.source);
}
void CRavexLink::ReadViewableArea(Value& a, Value& b, Value& c, Value& d) const {
    std::tie(a, b, c, d) = std::tuple_cat(m_state->Known().viewableArea);
}
void CRavexLink::ReadWindowArea(Value& a, Value& b, Value& c, Value& d) const {
    std::tie(a, b, c, d) = std::tuple_cat(m_state->Known().windowArea);
}
void CRavexLink::ReadWindow(Value& a, Value& b, Value& c, Value& d) const {
    std::tie(a, b, c, d) = std::tuple_cat(m_state->Known().window);
}
void CRavexLink::ReadBCHS(Value& brightness, Value& contrast, Value& hue, Value& saturation) const {
    const VideoUnitSettings its = m_state->Known();
    brightness = its.brightness;
    contrast = its.contrast;
    hue = its.hue;
    saturation = its.saturation;
}
void CRavexLink::ReadKeyLevels(Value& a, Value& b, Value& c, Value& d) const {
    std::tie(a, b, c, d) = std::tuple_cat(m_state->Known().keyLevels);
}
void CRavexLink::ReadGammaData(Value& isCorrected, Value& tenths, Value& blackLevel) const {
    const VideoUnitSettings its = m_state->Known();
    isCorrected = its.gammaCorrection;
    tenths = its.gammaTenths;
    blackLevel = its.blackLevel;
}
void CRavexLink::ReadTimeConstMode(char& mode) const {
    mode = m_state->Known().timeConstMode;
}
void CRavexLink::ReadVideoModes(Value& frameMode, Value& deintMode) const {
    const VideoUnitSettings its = m_state->Known();
    frameMode = its.frameMode;
    deintMode = its.deintMode;
}
void CRavexLink::ReadBlueOnlyMode(char& mode) const {
    mode = m_state->Known().blueOnlyMode;
}
void CRavexLink::ReadFrameDelay(Value& value) const {
    value = m_state->Known().frameDelay;
}
void CRavexLink::ReadLineWidth(Value& value) const {
    value = m_state->Known().lineWidth;
}
void CRavexLink::ReadColorCorrection(Value& a, Value& b) const {
    std::tie(a, b) = std::tuple_cat(m_state->Known().colorCorrection);
}
void CRavexLink::ReadVerticalFilter(Value& value) const {
    value = m_state->Known().verticalFilter;
}
void CRavexLink::ReadHorizontalFilter(Value& value) const {
    value = m_state->Known().horizontalFilter;
}

}  // namespace signservice
