/*
 * Connects the procedures that clients call with the signs, real-time inputs, sensors and video
 * links of the service. AnswerSignCalls gives the call server a handler for each procedure, mostly
 * with a lookup that turns the name or index in the call into an object, or null for an unknown
 * one. Calls that tell a sign what to play, schedule or dim go through AnswerOrder, which notes
 * the program and the moment in the orders of the sign. Other calls read these notes to tell a
 * program what others have done. The handlers keep references to the service, so it must outlive
 * the server's work.
 */
#include "services/sign/sign_calls.h"

#include <algorithm>
#include <limits>

#include "common/video_link.h"
#include "libs/datafile/registry.h"
#include "libs/signclient/signclient.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/link/call_server.h"
#include "platform/service/console.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/data/rtd_preview.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/events.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

using namespace signclient;
using platform::CallServer;
using platform::kErrorInvalidParameter;

// --- Members of the service's objects in the form of procedures

template <auto get>
constexpr auto NumberOf = [](auto& object, Long& number) { number = static_cast<Long>((object.*get)()); };

// An empty text where the member writes none.
template <auto get>
constexpr auto TextOf = [](CSign& sign, OutBytes& text) {
    // Emptied beforehand, because a member whose text does not fit leaves the buffer as it was,
    // and the caller would then read whatever stood in it.
    text.SetText({});
    (sign.*get)(text);
};

// Checks the range before the link is bothered. The cast to unsigned covers negative values with
// the same comparison: -1 becomes 4294967295, which is above every limit used here, while a value
// equal to the limit still passes.
template <auto send, uint32_t most>
constexpr auto UpTo = [](CRavexLink& link, Long value) -> Error {
    return static_cast<uint32_t>(value) > most ? kErrorInvalidParameter : (link.*send)(value);
};

// The text by which orders, holders and previewers are told apart. A local program is its process
// number, such as "1234"; a remote one has its address and a space before it, since two computers
// may use the same process number. It is empty outside of a call. Places that compare programs
// rely on getting the same text for the same caller.
std::string CallingProgram() {
    const platform::Caller* caller = platform::CurrentCaller();
    if (!caller) return {};
    const std::string process = std::to_string(caller->process);
    return caller->isRemote ? caller->address + ' ' + process : process;
}

// --- Who told a sign what

void Note(LastOrders::Order& order) {
    // While one program goes on giving orders, only its own moment moves. When another takes over,
    // the last moment of the former becomes othersAt. For example, A orders at 100 and 200, then B
    // at 300: the order now holds B, othersAt 200 and at 300. The old moment has to be read before
    // the next line overwrites it.
    const std::string program = CallingProgram();
    if (program != order.program) order = {program, 0, order.at};
    order.at = platform::Ticks();
}

// For calls that tell a sign something. What it refuses counts for nothing: its group may still have it do something
// older.
template <auto... orders>
void AnswerOrder(CallServer& server, const auto& procedure, auto sign, auto function) {
    // The handler wraps the function and runs it first. ResultOf turns whatever the function
    // returns into an error code, using the refusal that belongs to the procedure. The names in
    // the template say which orders are noted, and one lock covers them all, so that nobody sees
    // playing noted without schedule. That lock is not taken until the function is done, so a
    // function may itself read the orders, as the one for lxssLeaveSchedule does, and finds them
    // as they were before this call.
    server.Answer(procedure, sign, [function, refusal = procedure.Refusal()](CSign& on, auto... values) {
        const Error error = CallServer::ResultOf(refusal, function, on, values...);
        if (error) return error;
        const auto last = on.orders.Hold();
        (Note((*last).*orders), ...);
        return Error();
    });
}

// Capped at the largest Long, 2147483647 ms or nearly 25 days, so that older moments do not turn
// negative. A moment of kLongAgo, for an order that nobody gave, ends at this cap, too. It is half
// of the smallest int64_t so that the subtraction has room and does not overflow.
Long MillisecondsSince(int64_t moment) {
    constexpr int64_t kMost = std::numeric_limits<Long>::max();
    return static_cast<Long>(std::min((platform::Ticks() - moment) / platform::kTicksPerMillisecond, kMost));
}

// How long ago somebody other than the caller gave such an order. If A ordered at 200 ms and B at
// 300 ms, then at 500 ms B is told 300, the age of A's order, and anybody else is told 200, the
// age of B's.
Long AgeOf(const LastOrders::Order& order) {
    return MillisecondsSince(order.program == CallingProgram() ? order.othersAt : order.at);
}

void GetOrderAges(const CSign& of, Long& playing, Long& schedule, Long& dimming) {
    // One lock for the three ages, so that they belong to the same state of the orders.
    const auto last = of.orders.Hold();
    playing = AgeOf(last->playing);
    schedule = AgeOf(last->schedule);
    dimming = AgeOf(last->dimming);
}

// --- Lists

bool ListSigns(const ServiceContext& service, OutBytes& names) {
    if (names.Room() == 0) return false;
    for (const auto& sign : service.signs) {
        std::string name;
        // A sign that gives no name is passed over. The first name that does not fit ends the
        // list, and what has been written until then remains.
        if (sign->GetName(name) && !name.empty() && !names.AddLine(name)) break;
    }
    if (names.Size() > 1) return true;
    names.SetText("ERROR");
    return false;
}

// Callers find a window by the number of its line, so that missing ones have a line, too.
void ListWindows(const CSign& sign, OutBytes& windows) {
    std::string text;
    for (int32_t i = 0; i < kSignWindows; ++i) {
        std::string line;
        if (!sign.GetWindow(i, line)) line = " \t0\t0\t0";
        // The 2 stands for the line feed and one more byte. The substitute line has 7 characters
        // and so needs 9. The loop stops at the first line without room instead of trying shorter
        // ones after it, since those would move up and get the number of another window.
        if (text.size() + line.size() + 2 > windows.Room()) break;
        text += line + '\n';
    }
    windows.SetText(text);
}

// A flag of 1 leaves out entries with a drive letter, such as "C:\signs", which are known by the
// colon in second place. Unlike the list of signs, this one fails as a whole when an entry does
// not fit.
Error ListServers(OutBytes& servers, Long flag) {
    if (servers.Room() == 0) return kErrorInvalidParameter;
    servers.SetText({});
    std::vector<std::string> entries;
    CLxRegistry::GetRegistryServers(entries);
    for (const std::string& entry : entries) {
        bool isDrive = entry.size() > 1 && entry[1] == ':';
        if (!(isDrive && flag == 1) && !servers.AddLine(entry)) return platform::kErrorNotEnoughMemory;
    }
    return 0;
}

// --- Real-time data: the text on show, the one in preparation, or both

RtdWriter WriterOf(const CRtdInput& input) {
    // The previewer is the program noted by lxssSetRTDPreviewMode. Everybody else writes as an
    // ordinary program, and the input is told which of the two it is.
    return input.Previewer() == CallingProgram() ? RtdWriter::Previewer : RtdWriter::Program;
}

// Target 0 is the text on show, 1 the one in preparation and 2 both; any other value does nothing
// and gives false. The two are separate statements so that with 2 the second is written even if
// the first was refused. One success is enough for true.
bool SetRealTimeData(CRtdInput& input, Bytes data, Long offset, Long target) {
    bool isShown = (target == 0 || target == 2) && input.SetDisplayData(offset, data, true, WriterOf(input));
    bool isPrepared = (target == 1 || target == 2) && input.SetCaptureData(offset, data);
    return isShown || isPrepared;
}

// Takes the same targets as SetRealTimeData and likewise tries both parts for 2, but gets a size
// in place of the data.
bool BlankRealTimeData(CRtdInput& input, Long size, Long offset, Long target) {
    bool isShown = (target == 0 || target == 2) && input.BlankDisplayData(offset, size, true, WriterOf(input));
    bool isPrepared = (target == 1 || target == 2) && input.BlankCaptureData(offset, size);
    return isShown || isPrepared;
}

bool GetRealTimeData(const CRtdInput& input, OutBytes& data, Long offset, Long source) {
    // The caller's buffer sets how much is asked for. Sources 0 and 2 both read the text on show
    // and differ in the last argument; source 1 reads the one in preparation.
    const auto size = static_cast<uint32_t>(data.Room());
    std::string text;
    switch (source) {
        case 0:
        case 2:
            return input.GetDisplayData(offset, size, text, source == 2) && data.SetBytes(text);
        case 1:
            return input.GetCaptureData(offset, size, text) && data.SetBytes(text);
        default:
            return false;
    }
}

// --- What each procedure does

// What is wrong with a file that a sign doesn't play, for the person who chose it.
Error FaultOf(Text path) {
    // Called after a sign has refused the file, to find a reason by opening it. The function has
    // its own copy of the path and so does not depend on the caller's text. Sharing for writing
    // lets the file open while another program has it open to write.
    const auto open = [path = std::string(path)]() -> std::optional<Error> {
        return platform::File().Open(path, platform::Access::Read, platform::Share::ReadWrite);
    };
    const Error error = platform::ReadInTime(path, open).value_or(platform::kErrorNoAnswer);
    // No result in time counts as no answer. A file that opens without an error must have been
    // refused for its content, hence the bad format.
    return error ? error : platform::kErrorBadFormat;
}

template <auto play>
constexpr auto PlayOn = [](CSign& sign, Text file, Long mode, Long count) -> Error {
    // Calls of clients are stored, as those of operators. After a refusal, CheckSequence tells the
    // two causes apart: if the sign can play the file, mode or count was wrong; if not, FaultOf
    // looks at the file.
    if ((sign.*play)(file, mode, count, Store::Yes)) return 0;
    return sign.CheckSequence(file) ? kErrorInvalidParameter : FaultOf(file);
};

// Registers what changes a sign. The two helpers choose what is noted: toPlay notes playing,
// toSchedule notes playing and schedule, because a schedule decides what plays as well. Procedures
// given to server.Answer directly leave the orders untouched, so they do not change the ages that
// other programs see.
void AnswerPlaying(CallServer& server, auto sign) {
    const auto toPlay = [&](const auto& procedure, auto function) {
        AnswerOrder<&LastOrders::playing>(server, procedure, sign, function);
    };
    const auto toSchedule = [&](const auto& procedure, auto function) {
        AnswerOrder<&LastOrders::playing, &LastOrders::schedule>(server, procedure, sign, function);
    };
    toPlay(lxssPlaySequence, PlayOn<&CSign::PlaySequence>);
    toPlay(lxssQueueSequence, PlayOn<&CSign::QueueSequence>);
    server.Answer(lxssSetDefaultSequence, sign, PlayOn<&CSign::SetDefaultSequence>);
    server.Answer(lxssCheckSequence, sign,
                  [](CSign& on, Text file) { return on.CheckSequence(file) ? Error() : FaultOf(file); });
    toSchedule(lxssRunSchedule,
               [](CSign& on, Text schedule, Long) { return on.RunSchedule(schedule) ? Error() : FaultOf(schedule); });
    toSchedule(lxssEndSchedule, &CSign::EndSchedule);
    toSchedule(lxssLeaveSchedule, [](CSign& on) {
        // The age has to be taken here, before AnswerOrder notes this very call. It is that of the
        // last order of another program, and the next line turns it into a moment in UTC: an age
        // of 5000 gives the time 5 seconds ago. LeaveSchedule needs it to keep what others have
        // told the sign.
        const Long age = AgeOf(on.orders->playing);
        on.LeaveSchedule(platform::FileTimeNow() - age * platform::kTicksPerMillisecond);
    });
    server.Answer(lxssVerifySchedule, sign, &CSign::VerifySchedule);
    toPlay(lxssSelectFrame, [](CSign& on, uint32_t frame) { return on.SelectFrame(frame, Store::Yes); });
    toPlay(lxssSingleStepFrame, &CSign::SingleStepFrame);
    toPlay(lxssStopSequence, [](CSign& on) { on.StopSequence(Store::Yes); });
    toPlay(lxssBlankSign, [](CSign& on) { on.BlankSign(Store::Yes); });
    toPlay(lxssNextItem, [](CSign& on) { on.NextItem(Store::Yes); });
    server.Answer(lxssClearQueue, sign, &CSign::ClearQueue);
    // The picture goes with the name of its program. lxssEndFrame passes the name made in the same
    // way, by which the sign can tell whose picture is to end.
    server.Answer(lxssShowFrame, sign, [](CSign& on, Bytes bulbs) { return on.ShowFrame(bulbs, CallingProgram()); });
    server.Answer(lxssEndFrame, sign, [](CSign& on) { on.EndFrame(CallingProgram()); });

    server.Answer(lxssWindowEnable, sign, &CSign::WindowEnable);
    server.Answer(lxssWindowMove, sign, &CSign::WindowMove);
    server.Answer(lxssQueueWindowEnable, sign, &CSign::QueueWindowEnable);
    server.Answer(lxssQueueWindowMove, sign, &CSign::QueueWindowMove);

    AnswerOrder<&LastOrders::dimming>(server, lxssSetDimming, sign, [](CSign& on, Long mode, Long value) {
        // At a computer with a former version it may be an operator, beside the program that holds the sign.
        const platform::Caller* caller = platform::CurrentCaller();
        // A remote caller with process number 0 cannot be told from others at its computer, so its
        // dimming is passed on without a program. AnswerOrder still notes the order, under the
        // address followed by 0.
        const bool isUnknown = caller && caller->isRemote && caller->process == 0;
        return on.SetDimming(mode, value, platform::OnDisk::Now, isUnknown ? "" : CallingProgram());
    });
    server.Answer(lxssSetFaceEnable, sign, [](CSign& on, Long faces) {
        return on.SetFaceEnable(static_cast<uint8_t>(faces), CallingProgram());
    });
    server.Answer(lxssSendCalibration, sign, [](CSign& on, Bytes pixels, Long faces) {
        return on.SendCalibration(pixels, static_cast<uint8_t>(faces), CallingProgram());
    });
    server.Answer(lxssSendCalibrationFile, sign, &CSign::SendCalibrationFile);
    server.Answer(lxssRxSendSource, sign,
                  [](CSign& on, Long source) { return on.SetVideoSource(source, CallingProgram()); });
    server.Answer(lxssHoldSign, sign, [](CSign& on, Long isHeld, Long& wasHeld) {
        // Either way wasHeld tells how things stood before the call. Taking the sign gives 0 if
        // Add took the program in as new, and giving it back gives 1 if it had held the sign. The
        // watch on the caller goes along with the name so that a program that ends without letting
        // go can be noticed.
        wasHeld = isHeld ? !on.holders->Add(CallingProgram(), platform::WatchCaller()) : on.LetGo(CallingProgram());
    });
    server.Answer(lxssGetOrderAges, sign, GetOrderAges);
    server.Answer(lxssSendSignConfig, sign, &CSign::SendSignConfig);
}

void AnswerStatus(CallServer& server, auto sign) {
    // These two tell of an unknown sign in their text, too.
    auto statusText = [sign](auto get) {
        // Takes the name itself instead of leaving the lookup to the server, so that it also runs
        // for an unknown sign and can write "ERROR". Lookup and member are copied into the
        // handler, because the helper is gone when AnswerStatus returns.
        return [sign, get](Text name, OutBytes& text) {
            CSign* of = sign(name);
            // For a known sign the text is emptied first, since the member may write nothing.
            text.SetText(of ? "" : "ERROR");
            if (of) (of->*get)(text);
            return of != nullptr;
        };
    };
    server.Answer(lxssGetStatus, statusText(&CSign::GetStatus));
    server.Answer(lxssGetQueue, statusText(&CSign::GetQueue));
    server.Answer(lxssGetConfig, sign, TextOf<&CSign::GetConfig>);
    server.Answer(lxssGetDimmingStatus, sign, TextOf<&CSign::GetDimmingStatus>);
    // Looks up the sign itself, so that the buffer is emptied for an unknown one, too, before the
    // call fails.
    server.Answer(lxssListWindows, [sign](Text name, OutBytes& windows) {
        const CSign* of = sign(name);
        windows.SetText({});
        if (of) ListWindows(*of, windows);
        return of != nullptr;
    });

    server.Answer(lxssGetChangeFlag, sign, NumberOf<&CSign::GetChangeFlag>);
    server.Answer(lxssGetSchedChangeFlag, sign, NumberOf<&CSign::GetSchedChangeFlag>);
    server.Answer(lxssGetPhotocell, sign, NumberOf<&CSign::GetPhotocell>);
    server.Answer(lxssGetDefaultSeqFlag, sign, NumberOf<&CSign::GetDefaultSeqFlag>);
    server.Answer(lxssGetDefaultSequence, sign, &CSign::GetDefaultSequence);
    server.Answer(lxssGetSchedSeqStatus, sign,
                  [](const CSign& of, OutBytes& schedule, OutBytes& sequence, InOut<Long> lastFrame) {
                      // The member takes a plain reference, so the number that goes both ways is
                      // handed over as the value it wraps.
                      of.GetSchedSeqStatus(schedule, sequence, *lastFrame);
                  });
    server.Answer(lxssGetFrameStatus, sign, &CSign::GetFrameStatus);
    server.Answer(lxssGetEffectStatus, sign, &CSign::GetEffectStatus);

    // No events and no picture are good answers.
    server.Answer(lxssGetSchedule, sign,
                  [](const CSign& of, OutBytes& events, Long& count) { of.GetSchedule(events, count); });
    server.Answer(lxssGetBulb, sign, [](const CSign& of, OutBytes& bulbs) { of.GetBulb(bulbs, nullptr); });
    server.Answer(lxssGetBulbEx, sign, [](const CSign& of, OutBytes& bulbs, Long& millisecondsLeft) {
        of.GetBulb(bulbs, &millisecondsLeft);
    });

    server.Answer(lxssSignGetPerfData, sign, &CSign::GetPerfData);
    server.Answer(lxssSignGetStarvedFrameCnt, sign, [](CSign& of, Long& count, Long reset) {
        // The count is read and, with any reset other than 0, set back in one call of the member,
        // which leaves no gap between two calls of the client.
        count = static_cast<Long>(of.GetStarvedFrameCount(reset != 0));
    });
    server.Answer(lxssGetSignWindowJitter, sign,
                  [](const CSign& of, Long, OutBytes& times) { of.GetWindowJitter(times); });
}

void AnswerRealTimeData(CallServer& server, ServiceContext& service) {
    auto input = [&service](Long index) {
        // The cast turns a negative index into a huge one, so one comparison refuses -1 as well as
        // an index past the end. The pointer leads into the service's own list, which therefore
        // has to stay in place while calls are answered.
        return static_cast<size_t>(index) < service.inputs.size() ? &service.inputs[index] : nullptr;
    };
    server.Answer(lxssSetRealTimeDataEx, input, SetRealTimeData);
    server.Answer(lxssGetRealTimeDataEx, input, GetRealTimeData);
    server.Answer(lxssBlankRealTimeData, input, BlankRealTimeData);
    server.Answer(lxssSetTSDRealTimeData, input,
                  [](CRtdInput& to, Bytes fields, Long offset, Long target, Long signal, Char leftSeparator,
                     Char rightSeparator, Long width) {
                      // SetFieldData returns 0 when it succeeds, so the comparison makes that the
                      // true that the server expects of a success.
                      return to.SetFieldData(offset, fields, target, signal != 0, leftSeparator, rightSeparator, width,
                                             WriterOf(to)) == 0;
                  });
    server.Answer(lxssSendRealTimeDataPort, input,
                  [](CRtdInput& of, Bytes data) { return of.SendToPort(data, WriterOf(of)); });
    server.Answer(lxssGetRTDChangeFlag, input, NumberOf<&CRtdInput::GetChangeCount>);
    server.Answer(lxssSetRTDPreviewMode, input, [&service](CRtdInput& of, Long on) {
        // Noted before the mode is switched on, so that WriterOf already knows this program as the
        // previewer when the preview begins. Switching off leaves the note alone here.
        if (on) of.SetPreviewer(CallingProgram(), platform::WatchCaller());
        return SetPreviewMode(service, of, on != 0);
    });
    server.Answer(lxssGetRTDPreviewMode, input, NumberOf<&CRtdInput::GetPreviewMode>);
    server.Answer(lxssCopyRTDCaptureToDisplay, input, [&service](CRtdInput& of, Long leavePreview) {
        // While the input is preparing, a program other than the previewer is refused. At other
        // times anybody may bring the prepared text on show.
        if (of.IsPreparing() && WriterOf(of) != RtdWriter::Previewer) return false;  // another one is still trying it
        return CopyCaptureToDisplay(service, of, leavePreview != 0);
    });
    server.Answer(lxssGetRTDLastSelectedFrame,
                  [&service](Text sign, Long& frame) { return GetRtdLastSelectedFrame(service, sign, frame); });

    auto sensor = [&service](Long index) {
        // The same check as for the inputs: a negative or too large index finds no sensor.
        return static_cast<size_t>(index) < service.sensors.size() ? &service.sensors[index] : nullptr;
    };
    server.Answer(lxssGetTemperatureFreq, sensor, NumberOf<&CTempSensor::GetTemperatureFreq>);
}

// Registers what concerns the video link of a sign. Settings with a single value and a known
// highest one go through UpTo, which refuses the rest with an invalid parameter; the others reach
// the member with the values that the client sent.
void AnswerVideoLink(CallServer& server, auto link) {
    server.Answer(lxssRxGetChangeFlag, link, NumberOf<&CRavexLink::GetChangeCount>);
    server.Answer(lxssRxGetStatus, link, &CRavexLink::GetStatus);
    server.Answer(lxssRxGetConfig, link, &CRavexLink::QueryConfig);
    server.Answer(lxssRxSendCommand, link, &CRavexLink::SendCommand);

    // The limit itself is allowed: 255 is sent, 256 is refused before the link sees it.
    server.Answer(lxssRxSendBrightness, link, UpTo<&CRavexLink::SendBrightness, 255>);
    server.Answer(lxssRxSendContrast, link, UpTo<&CRavexLink::SendContrast, 127>);
    server.Answer(lxssRxSendSaturation, link, UpTo<&CRavexLink::SendSaturation, 127>);
    server.Answer(lxssRxSendHue, link, UpTo<&CRavexLink::SendHue, 255>);
    // Here the limit is the last constant of the list, so a format added after it needs a new
    // limit. The same goes for the input in the next line.
    server.Answer(lxssRxSendFormat, link, UpTo<&CRavexLink::SendFormat, LX_RAVEX_SECAM>);
    server.Answer(lxssRxSendInput, link, UpTo<&CRavexLink::SendInput, LX_RAVEX_SDI1>);
    server.Answer(lxssRxSendFrameMode, link, UpTo<&CRavexLink::SendFrameMode, 6>);
    server.Answer(lxssRxSendDeintMode, link, UpTo<&CRavexLink::SendDeintMode, 3>);
    server.Answer(lxssRxSendViewableArea, link, &CRavexLink::SendViewableArea);
    server.Answer(lxssRxSendWindow, link, &CRavexLink::SendWindow);
    server.Answer(lxssRxSendWindowArea, link, &CRavexLink::SendWindowArea);
    server.Answer(lxssRxSendKeyLevels, link, &CRavexLink::SendKeyLevels);
    server.Answer(lxssRxSendGammaCorrection, link, &CRavexLink::SendGammaCorrection);
    server.Answer(lxssRxSendGammaValue, link, &CRavexLink::SendGammaValue);
    server.Answer(lxssRxSendBlackLevel, link, &CRavexLink::SendBlackLevel);
    server.Answer(lxssRxSendTimeConstMode, link, &CRavexLink::SendTimeConstMode);
    server.Answer(lxssRxSendBlueOnlyMode, link, &CRavexLink::SendBlueOnlyMode);
    server.Answer(lxssRxSendFrameDelay, link, &CRavexLink::SendFrameDelay);
    server.Answer(lxssRxSendLineWidth, link, &CRavexLink::SendLineWidth);
    server.Answer(lxssRxSendColorCorrection, link, &CRavexLink::SendColorCorrection);
    server.Answer(lxssRxSendVerticalFilter, link, &CRavexLink::SendVerticalFilter);
    server.Answer(lxssRxSendHorizontalFilter, link, &CRavexLink::SendHorizontalFilter);

    server.Answer(lxssRxReadFmtInpSrc, link, &CRavexLink::ReadFmtInpSrc);
    server.Answer(lxssRxReadViewableArea, link, &CRavexLink::ReadViewableArea);
    server.Answer(lxssRxReadWindow, link, &CRavexLink::ReadWindow);
    server.Answer(lxssRxReadWindowArea, link, &CRavexLink::ReadWindowArea);
    server.Answer(lxssRxReadBCHS, link, &CRavexLink::ReadBCHS);
    server.Answer(lxssRxReadKeyLevels, link, &CRavexLink::ReadKeyLevels);
    server.Answer(lxssRxReadGammaData, link, &CRavexLink::ReadGammaData);
    // ReadGammaData fills three values at once. This procedure has room for the first, so the
    // other two go into locals that are dropped.
    server.Answer(lxssRxReadGammaCorrection, link, [](const CRavexLink& of, Long& correction) {
        Long tenths, blackLevel;
        of.ReadGammaData(correction, tenths, blackLevel);
    });
    server.Answer(lxssRxReadTimeConstMode, link, &CRavexLink::ReadTimeConstMode);
    server.Answer(lxssRxReadVideoModes, link, &CRavexLink::ReadVideoModes);
    server.Answer(lxssRxReadBlueOnlyMode, link, &CRavexLink::ReadBlueOnlyMode);
    server.Answer(lxssRxReadFrameDelay, link, &CRavexLink::ReadFrameDelay);
    server.Answer(lxssRxReadLineWidth, link, &CRavexLink::ReadLineWidth);
    server.Answer(lxssRxReadColorCorrection, link, &CRavexLink::ReadColorCorrection);
    server.Answer(lxssRxReadVerticalFilter, link, &CRavexLink::ReadVerticalFilter);
    server.Answer(lxssRxReadHorizontalFilter, link, &CRavexLink::ReadHorizontalFilter);
}

// The three procedures differ in the number of buffers they carry. Code 1 succeeds without reading
// or writing any of them, and every other code is refused.
void AnswerGenericCommands(CallServer& server) {
    server.Answer(lxssGenericCommand, [](Long code, Bytes, OutBytes&) { return code == 1; });
    server.Answer(lxssGenericCommandOut2, [](Long code, Bytes, OutBytes&, OutBytes&) { return code == 1; });
    server.Answer(lxssGenericCommandIn2, [](Long code, Bytes, OutBytes&, Bytes) { return code == 1; });
}

}  // namespace

void AnswerSignCalls(CallServer& server, ServiceContext& service) {
    // Looked up anew for each call, so a handler holds no pointer to a sign between calls.
    auto sign = [&service](Text name) { return service.FindSign(name); };
    auto link = [&service](Text name) {
        // An unknown sign has to be caught here, since its link could not be asked for through a
        // null pointer.
        const CSign* of = service.FindSign(name);
        return of ? &of->VideoLink() : nullptr;
    };

    server.Answer(lxssPing, [] {});
    server.Answer(lxssCheckAccess,
                  [] {});  // who gets here may: the server has looked at the socket's rights or the key
    // The start is taken once, when the handler is made, so the time counts from the registration
    // of the calls. It stops growing at the cap of MillisecondsSince, after nearly 25 days.
    server.Answer(lxssGetRunTime,
                  [started = platform::Ticks()](Long& milliseconds) { milliseconds = MillisecondsSince(started); });
    server.Answer(lxssListSigns, [&service](OutBytes& names) { return ListSigns(service, names); });
    server.Answer(lxssListServers, ListServers);
    // Also for one that did not start at all.
    server.Answer(lxssGetSignFaults,
                  [&service](Text name, OutBytes& texts) { return texts.SetText(service.FaultsOf(name)); });
    AnswerPlaying(server, sign);
    AnswerStatus(server, sign);
    AnswerRealTimeData(server, service);
    AnswerVideoLink(server, link);
    AnswerGenericCommands(server);
}

void StartRpcServer(CallServer& server, ServiceContext& service) {
    service.ReportStep(kCallsStarting);
    // Must come before server.Start: a client may call as soon as the server listens, and would
    // otherwise find no handler.
    AnswerSignCalls(server, service);
    const auto warn = [&](const std::string& text) {
        service.Report(platform::EventType::Warning, kInformation, {text});
    };
    // Zero means success. Either outcome is shown on the console, and the function returns
    // normally in both cases, so the service goes on.
    if (server.Start(warn) == 0)
        platform::ConsoleStatus(40, 0, "Waiting for client calls.");
    else
        platform::ConsoleStatus(60, 0, "RpcServerUseProtseq() failed!");
}

void StopRpcServer(CallServer& server, ServiceContext& service) {
    service.ReportStep(kCallsStopping);
    platform::ConsoleStatus(40, 0, "Waiting for RPC thread to exit.");
    // Stop is given 500 ms. The exit is shown if it reports success, while the last line appears
    // in any case, so by itself it does not prove that the thread has ended.
    if (server.Stop(500)) platform::ConsoleStatus(40, 0, "Exited RPC thread!");
    platform::ConsoleStatus(40, 0, "Done waiting.       ");
}

}  // namespace signservice
