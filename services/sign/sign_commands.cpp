// The commands that a sequence carries, one line each: what to do, on which service (always "Local") and sign ("THIS"
// or a name), and how.
//
//     SetDimming Local "Main Sign" M 128
#include <algorithm>
#include <utility>

#include "libs/commands/run.h"
#include "platform/base/text.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

using commands::Command;
using commands::Id;

// The target is worked out from the command together with the frame that is playing now, so the
// state is read first.
void SelectFrame(CSign& sign, const Command& command) {
    const uint32_t frame = sign.State()->Playing().value;
    sign.SelectFrame(commands::SelectedFrame(command, static_cast<int32_t>(frame)), Store::No);
}

// Commands count rows and columns from 1; 0 leaves the window where it is.
void OpenWindow(CSign& sign, const Command& command) {
    const int32_t window = command.Number(0), row = command.Number(2), column = command.Number(3);
    sign.WindowEnable(window, command.Number(1));
    // Either zero is enough to keep the window in place: row 5 with column 0 moves nothing, while
    // row 1 with column 1 moves it to 0, 0. The window has been switched on or off by then in any
    // case.
    if (row != 0 && column != 0) sign.WindowMove(window, row - 1, column - 1);
}

// What a silent unit misses would hold up the commands that follow.
template <class... Values, size_t... i>
void Send(CRavexLink& unit, platform::Error (CRavexLink::*send)(Values...), const Command& command,
          std::index_sequence<i...>) {
    // The numbers are taken by position and cast to the parameter types of the method: one with
    // two parameters gets Number(0) and Number(1). The result is dropped.
    if (!unit.IsSilent()) std::ignore = (unit.*send)(static_cast<Values>(command.Number(i))...);
}

template <class... Values>
constexpr size_t CountOf(platform::Error (CRavexLink::*)(Values...)) {
    // The pointer is only there to deduce the parameter types, and its value is not used. That
    // keeps the count a constant, which make_index_sequence needs.
    return sizeof...(Values);
}

// Gives the numbers of a command to the video unit.
template <auto send>
void Send(CSign& sign, const Command& command) {
    Send(sign.VideoLink(), send, command, std::make_index_sequence<CountOf(send)>());
}

struct Action {
    Id id;
    void (*run)(CSign& sign, const Command& command);
};

// Arguments are counted from 0 after service and sign, texts and numbers together: in the
// SetDimming line at the top, M is argument 0 and 128 is argument 1. The functions are plain
// pointers, so a lambda here cannot capture anything; what it needs comes from the sign or the
// command. An id without a row makes Do return false.
constexpr Action kActions[] = {
    {Id::PlaySequence,
     [](CSign& sign, const Command& command) {
         sign.PlayByCommand(command.Text(0), command.Number(1), command.Number(2));
     }},
    {Id::StopSequence, [](CSign& sign, const Command&) { sign.StopSequence(Store::No); }},
    {Id::BlankSign, [](CSign& sign, const Command&) { sign.BlankSign(Store::No); }},
    {Id::PlaySchedule, [](CSign& sign, const Command& command) { sign.RunSchedule(command.Text(0)); }},
    {Id::EndSchedule, [](CSign& sign, const Command&) { sign.EndSchedule(); }},
    {Id::SelectFrame, SelectFrame},
    {Id::SingleStep, [](CSign& sign, const Command& command) { sign.SingleStepFrame(command.Number(0) ? -1 : 1); }},
    {Id::NextQueueItem, [](CSign& sign, const Command&) { sign.NextItem(Store::No); }},
    {Id::ClearQueue, [](CSign& sign, const Command&) { sign.ClearQueue(); }},
    {Id::SetDimming,
     [](CSign& sign, const Command& command) { sign.SetDimming(command.Number(0), command.Number(1)); }},
    {Id::OpenWindow, OpenWindow},
    {Id::SendCalibrationFile,
     [](CSign& sign, const Command& command) { std::ignore = sign.SendCalibrationFile(command.Number(0)); }},

    {Id::RxSetBrightness, Send<&CRavexLink::SendBrightness>},
    {Id::RxSetContrast, Send<&CRavexLink::SendContrast>},
    {Id::RxSetHue, Send<&CRavexLink::SendHue>},
    {Id::RxSetSaturation, Send<&CRavexLink::SendSaturation>},
    {Id::RxSetFormat, Send<&CRavexLink::SendFormat>},
    {Id::RxSetInput, Send<&CRavexLink::SendInput>},
    {Id::RxSetSource, [](CSign& sign, const Command& command) { sign.VideoLink().PostSource(command.Number(0)); }},
    {Id::RxSetViewableArea, Send<&CRavexLink::SendViewableArea>},
    {Id::RxSetWindow, Send<&CRavexLink::SendWindow>},
    {Id::RxSetWindowArea, Send<&CRavexLink::SendWindowArea>},
    {Id::RxSetKeyLevels, Send<&CRavexLink::SendKeyLevels>},
    {Id::RxSetGammaCorrection, Send<&CRavexLink::SendGammaCorrection>},
    {Id::RxSetGammaValue, Send<&CRavexLink::SendGammaValue>},
    {Id::RxSetBlackLevel, Send<&CRavexLink::SendBlackLevel>},
    {Id::RxSetFrameMode, Send<&CRavexLink::SendFrameMode>},
    {Id::RxSetDeintMode, Send<&CRavexLink::SendDeintMode>},
    {Id::RxSetBlueOnlyMode, Send<&CRavexLink::SendBlueOnlyMode>},
    {Id::RxSetFrameDelay, Send<&CRavexLink::SendFrameDelay>},
    {Id::RxSetLineWidth, Send<&CRavexLink::SendLineWidth>},
    {Id::RxSetColorCorrection, Send<&CRavexLink::SendColorCorrection>},
};

// What comes of a command is nobody's concern: the sequence plays on.
class SignTarget final : public commands::Target {
public:
    explicit SignTarget(CSign& sign) : m_sign(sign) {}

    // False means only that the table has no row for the command. True does not tell that the
    // action succeeded, since the actions return nothing.
    bool Do(const Command& command) override {
        const Action* action = std::ranges::find(kActions, command.id, &Action::id);
        if (action == std::end(kActions)) return false;
        action->run(m_sign, command);
        return true;
    }

    bool SendToVideoUnit(const Command&, const std::vector<std::string>& lines) override {
        for (const std::string& line : lines) {
            // Asked again before each line, so a unit that falls silent midway costs the wait for
            // one line and not for all that remain, and a sign that is to stop does not send the
            // rest first.
            if (m_sign.stop.IsSet() || m_sign.VideoLink().IsSilent()) break;
            platform::OutBytes reply(128);
            std::ignore = m_sign.VideoLink().SendCommand(line, reply, "OK");
        }
        return true;
    }

private:
    CSign& m_sign;
};

}  // namespace

// False tells that the command was not for a sign this one may reach, or that running it gave
// false. The service and sign are checked before the id, so an unknown command for an unknown sign
// gives false, while one for a known sign counts as done.
bool CSign::RunCommand(std::string_view commandLine) {
    const Command command = Parse(commands::Dialect::Frame, commandLine);
    CSign* sign = platform::EqualNoCase(command.sign, "THIS") ? this : m_service.FindSign(command.sign);
    if (!platform::EqualNoCase(command.server, "Local") || !sign) return false;
    if (command.id == Id::Unknown) return true;
    // A preview takes commands that name its partner as its own. This has to come before the next
    // check, which would otherwise refuse them; after both, a preview can only act on itself.
    if (m_isPreview && sign == m_partner) sign = this;
    if (m_isPreview && sign != this) return false;  // nobody sees more of a preview than its picture
    // Commands whose row says OwnSign act on the sign that plays the sequence, even where they
    // name another one. The target only refers to the sign and lives no longer than this call.
    SignTarget target(RowOf(command.id).address == commands::Address::OwnSign ? *this : *sign);
    return Run(command, target);
}

}  // namespace signservice
