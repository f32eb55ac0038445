// The way of every program and service to the sign services of this computer and of others.
//
//     CLxCmnSS signs;
//     if (!signs.PlaySequence(server, "Main", "C:\\Intro.SQX", LX_PLAY_CONTINUOUS, 0)) … signs.GetLastError() …
//
// Every operation has two forms. With the server's name first it connects where needed, and calls. Without it, it goes
// to the service that this object is connected to, for calls in a row:
//
//     signs.On(server, [&] { return signs.BlankSign("Main") && signs.ShowFrame("Main", bulbs); });
//
// "", "Local" and "." are this computer. Both go one after another at each service, whatever thread and object they
// come from; services don't wait for each other. A computer that went silent is refused at once, so that who polls
// stays quick. A service that hangs, though, keeps its callers waiting: windows ask through libs/asking/ask_service.h.
#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "libs/facades/sign_calls.h"
#include "platform/time/lock.h"

// Used by one thread at a time. It costs nothing to make one: the connections are those of the process.
class CLxCmnSS {
public:
    using Text = std::string_view;

    CLxCmnSS() = default;
    CLxCmnSS(const CLxCmnSS&) = delete;
    CLxCmnSS& operator=(const CLxCmnSS&) = delete;

    // True when the service answers. Computers trust each other by a key, so nothing of the account is sent.
    //
    // A service that is reached by dialling has its phone-book entry behind a line feed: "North\nStadium". It is
    // refused while that entry is not connected; and so is "Local" there, which names no computer of the other site.
    bool ConnectService(Text server, Text user = {}, Text password = {}, Text domain = {});
    bool IsConnected(Text server);  // by the name that it connected to: "." for this computer
    void DisconnectService() { m_service.Release(); }

    static std::string MachineOf(Text server);  // "." for this computer

    // What went wrong in the last operation, for the user to read; empty when nothing did.
    const std::string& GetLastError() const { return m_strLastError; }

    // Connects, and does several things in a row, which no other thread's come between.
    template <class Series>
    bool On(Text server, const Series& series) {
        if (!Choose(server)) return false;
        const auto lock = m_service.SeriesLock();
        platform::Guard guard(*lock);
        return Connect() && series();
    }

    // GetSignList, which services without signs refuse: these have none.
    bool FindSigns(std::vector<std::string>& signs);

    // After an operation that failed, where the sign may have been deleted: GetLastError says so then. Always false.
    bool FailForSign(Text sign);

    // For calls of libs/signclient/signclient.h that have no operation here.
    platform::Binding& Service() { return m_service; }

// An operation that has the parameters of its call, see libs/signclient/signclient.h and sign_calls.h, and the text of
// its failure.
#define OPERATION(name, call, failure)                                       \
    template <class... A>                                                    \
    bool name(A&&... arguments) {                                            \
        return Do(signclient::call, failure, std::forward<A>(arguments)...); \
    }

    OPERATION(GetSignList, ListSigns, "Could not get sign list from service.")

    // --- Playing
    OPERATION(PlaySequence, lxssPlaySequence, OfFile{"Could not play sequence"})
    OPERATION(QueueSequence, lxssQueueSequence, OfFile{"Could not queue sequence"})
    OPERATION(SetDefaultSequence, lxssSetDefaultSequence, OfFile{"Could not set default sequence"})
    OPERATION(CheckSequence, lxssCheckSequence, OfFile{"Sequence is not valid"})
    OPERATION(PlaySchedule, RunSchedule, OfFile{"Could not run schedule"})
    OPERATION(EndSchedule, lxssEndSchedule, "Could not end schedule")
    OPERATION(LeaveSchedule, lxssLeaveSchedule, "Could not end schedule")
    OPERATION(StopSequence, lxssStopSequence, "Could not stop sequence")
    OPERATION(BlankSign, lxssBlankSign, "Could not blank sign")
    OPERATION(NextItem, lxssNextItem, "Could not execute \"Next\" command")
    OPERATION(ClearQueue, lxssClearQueue, "Could not clear queue")
    OPERATION(GetQueue, GetQueue, "Could not get queue from service")
    OPERATION(GetDefaultSequence, GetDefaultSequence, "Could not get default sequence from sign service")
    OPERATION(GetDefaultSeqFlag, lxssGetDefaultSeqFlag, "Could not get default sequence flag from sign service")

    OPERATION(PlayScript, AcceptScript, "")
    OPERATION(EndScript, AcceptEndOfScript, "")

    // Of what plays as "Sel Frame" or "Single Step".
    [[nodiscard]] bool SelectFrame(Text sign, int32_t frame);
    [[nodiscard]] bool SelectFrame(Text server, Text sign, int32_t frame) {
        return On(server, [&] { return SelectFrame(sign, frame); });
    }
    [[nodiscard]] bool SingleStep(Text sign, int32_t step);
    [[nodiscard]] bool SingleStep(Text server, Text sign, int32_t step) {
        return On(server, [&] { return SingleStep(sign, step); });
    }

    // Plays a file by its kind, "SQX", "AVI", "SDX" or "SCX" at its end. Fails without a text for others.
    [[nodiscard]] bool PlayFile(Text sign, Text file, int32_t mode, int32_t count);
    [[nodiscard]] bool PlayFile(Text server, Text sign, Text file, int32_t mode, int32_t count) {
        return On(server, [&] { return PlayFile(sign, file, mode, count); });
    }

    // Whether the signs' service made it, of what is due by a schedule: its name says nothing to people.
    static bool IsPlaylist(Text sequence);

    // --- How a sign stands. The change flags are counters: compare them with what they were.
    OPERATION(GetChangeFlag, lxssGetChangeFlag, "Could not get change flag from service.")
    OPERATION(GetSchedChangeFlag, lxssGetSchedChangeFlag, "Could not get schedule change flag from service.")
    OPERATION(GetPhotocellStatus, lxssGetPhotocell, "Could not get photocell status from service.")
    OPERATION(GetTemperatureFreq, lxssGetTemperatureFreq, "Could not get temerature frequency from service.")
    OPERATION(GetSignStatus, GetStatus, "Could not get sign status from service.")
    OPERATION(GetSignSchedSeq, GetSchedSeqStatus, "Could not get sequence/schedule status from service")
    OPERATION(GetFrameStatus, GetFrameStatus, "Could not get frame status from service.")
    OPERATION(GetEffectStatus, lxssGetEffectStatus, "Could not get effect status from service.")
    OPERATION(GetSchedule, lxssGetSchedule, "Could not get schedule from service.")
    OPERATION(GetSignConfig, GetConfig, "Could not get sign configuration from service")
    OPERATION(GetSignFaults, GetSignFaults, "")
    OPERATION(GetOrderAges, lxssGetOrderAges, "")
    OPERATION(GetRunTime, lxssGetRunTime, "")
    OPERATION(GetDIB, GetPicture, "Could not get DIB from sign service")
    OPERATION(GetBulb, lxssGetBulbEx, "Could not get bulb data from sign service")

    // --- What a sign shows beside sequences, and how
    OPERATION(SetDimming, SetDimming, "Could not set dimming mode")
    OPERATION(ShowFrame, lxssShowFrame, "Could not show bulb data (ShowFrame)")
    OPERATION(EndFrame, lxssEndFrame, "Could not end the test picture")
    OPERATION(HoldSign, lxssHoldSign, "")
    OPERATION(SendCalibrationFile, lxssSendCalibrationFile, OfFile{"Could not send calibration file data"})
    OPERATION(SendCalibration, lxssSendCalibration, "Could not send calibration data")
    OPERATION(SetFaceEnable, lxssSetFaceEnable, "Could not enable face")
    OPERATION(SendSignConfig, lxssSendSignConfig, "Could not send sign configuration info")

    // Windows, their rows and their columns count from 1. A window is moved where neither place is 0. Asking for one
    // that the sign does not have fails without a text.
    bool GetWindowState(Text sign, int32_t window, SignWindow& state);
    bool GetWindowState(Text server, Text sign, int32_t window, SignWindow& state) {
        return On(server, [&] { return GetWindowState(sign, window, state); });
    }
    [[nodiscard]] bool SetWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column);
    [[nodiscard]] bool SetWindowState(Text server, Text sign, int32_t window, bool open, int32_t row, int32_t column) {
        return On(server, [&] { return SetWindowState(sign, window, open, row, column); });
    }
    // Moves it wherever it is to go, also to the row 0, which is one above the sign.
    [[nodiscard]] bool PutWindow(Text sign, int32_t window, bool open, int32_t row, int32_t column);
    // The same behind all that waits to be played.
    [[nodiscard]] bool QueueWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column);
    [[nodiscard]] bool QueueWindowState(Text server, Text sign, int32_t window, bool open, int32_t row,
                                        int32_t column) {
        return On(server, [&] { return QueueWindowState(sign, window, open, row, column); });
    }

    // --- Real-time data, by the number of its input
    OPERATION(SetRealTimeData, lxssSetRealTimeDataEx, "Could not set real time data")
    OPERATION(SetRealTimeDataString, lxssSetRealTimeDataEx, "Could not set real time data")
    OPERATION(GetRealTimeData, lxssGetRealTimeDataEx, "Could not get real time data")
    OPERATION(GetRTDChangeFlag, lxssGetRTDChangeFlag, "Could not get RTD change flag from service.")
    OPERATION(GetRTDLastSelectedFrame, lxssGetRTDLastSelectedFrame,
              "Could not get last selected frame number from service.")
    OPERATION(SendRealTimeDataPort, lxssSendRealTimeDataPort, "Could not send data out real time data input port")
    OPERATION(SendRealTimeDataPortString, lxssSendRealTimeDataPort, "Could not send data out real time data input port")

    // Without a server's name these leave the text of an earlier failure when they succeed.
    [[nodiscard]] bool SetRTDPreviewMode(int32_t input, bool isPreview);
    [[nodiscard]] bool SetRTDPreviewMode(Text server, int32_t input, bool isPreview) {
        return On(server, [&] { return SetRTDPreviewMode(input, isPreview); });
    }
    bool GetRTDPreviewMode(int32_t input, bool& isPreview);
    bool GetRTDPreviewMode(Text server, int32_t input, bool& isPreview) {
        return On(server, [&] { return GetRTDPreviewMode(input, isPreview); });
    }
    [[nodiscard]] bool CopyRTDCaptureToDisplay(int32_t input, bool leavePreview);
    [[nodiscard]] bool CopyRTDCaptureToDisplay(Text server, int32_t input, bool leavePreview) {
        return On(server, [&] { return CopyRTDCaptureToDisplay(input, leavePreview); });
    }

    // --- The video-link unit of a sign
    OPERATION(RxGetChangeFlag, lxssRxGetChangeFlag, "Could not get change flag for Ravex")
    OPERATION(RxGetStatus, lxssRxGetStatus, "Could not get status from Ravex")
    OPERATION(RxGetConfig, lxssRxGetConfig, "Could not get configuration from Ravex")
    OPERATION(RxSetBrightness, lxssRxSendBrightness, "Could not set Brightness on Ravex")
    OPERATION(RxSetContrast, lxssRxSendContrast, "Could not set Contrast on Ravex")
    OPERATION(RxSetSaturation, lxssRxSendSaturation, "Could not set Saturation on Ravex")
    OPERATION(RxSetHue, lxssRxSendHue, "Could not set Hue on Ravex")
    OPERATION(RxSetFormat, lxssRxSendFormat, "Could not set Video Format on Ravex")
    OPERATION(RxSetInput, lxssRxSendInput, "Could not set Input on Ravex")
    OPERATION(RxSetSource, lxssRxSendSource, "Could not set Data Source for Ravex")
    OPERATION(RxSetViewableArea, lxssRxSendViewableArea, "Could not set Viewable Area on Ravex")
    OPERATION(RxSetWindow, lxssRxSendWindow, "Could not set Orvid Window position Ravex")
    OPERATION(RxSetWindowArea, lxssRxSendWindowArea, "Could not set Window Area on Ravex")
    OPERATION(RxSetKeyLevels, lxssRxSendKeyLevels, "Could not send Key Color levels to Ravex")
    OPERATION(RxSetGammaCorrection, lxssRxSendGammaCorrection, "Could not send gamma correction flag to Ravex")
    OPERATION(RxSetTimeConstMode, lxssRxSendTimeConstMode, "Could not set Time Constant Mode on Ravex")
    OPERATION(RxSendGammaValue, lxssRxSendGammaValue, "Could not send Gamma Value to Ravex")
    OPERATION(RxSendBlackLevel, lxssRxSendBlackLevel, "Could not send Black Level to Ravex")
    OPERATION(RxSendFrameMode, lxssRxSendFrameMode, "Could not send Frame Mode to Ravex")
    OPERATION(RxSendDeintMode, lxssRxSendDeintMode, "Could not send Deinterlace Mode to Ravex")
    OPERATION(RxSendBlueOnlyMode, lxssRxSendBlueOnlyMode, "Could not send Blue Only Mode to Ravex")
    OPERATION(RxSendFrameDelay, lxssRxSendFrameDelay, "Could not send Frame Delay to Ravex")
    OPERATION(RxSendLineWidth, lxssRxSendLineWidth, "Could not send Line Width to Ravex")
    OPERATION(RxSendColorCorrection, lxssRxSendColorCorrection, "Could not send Color Correction to Ravex")
    OPERATION(RxSendVerticalFilter, lxssRxSendVerticalFilter, "Could not send Vertical Filter to Ravex")
    OPERATION(RxSendHorizontalFilter, lxssRxSendHorizontalFilter, "Could not send Horizontal Filter to Ravex")
    OPERATION(RxReadFmtInpSrc, lxssRxReadFmtInpSrc, "Could not read Format, Input, and Source from Ravex")
    OPERATION(RxReadViewableArea, lxssRxReadViewableArea, "Could not read Viewable Area from Ravex")
    OPERATION(RxReadWindow, lxssRxReadWindow, "Could not read Orvid Window position Ravex")
    OPERATION(RxReadWindowArea, lxssRxReadWindowArea, "Could not read Window Area from Ravex")
    OPERATION(RxReadBCHS, lxssRxReadBCHS, "Could not read Brightness, Contrast, Hue, and Saturation from Ravex")
    OPERATION(RxReadKeyLevels, lxssRxReadKeyLevels, "Could not read Key Color levels from Ravex")
    OPERATION(RxReadGammaCorrection, lxssRxReadGammaCorrection, "Could not read gamma correction flag from Ravex")
    OPERATION(RxReadTimeConstMode, lxssRxReadTimeConstMode, "Could not read Time Constant Mode from Ravex")
    OPERATION(RxReadGammaData, lxssRxReadGammaData, "Could not get Gamma Data from Ravex")
    OPERATION(RxReadVideoModes, lxssRxReadVideoModes, "Could not get Video Modes from Ravex")
    OPERATION(RxReadBlueOnlyMode, lxssRxReadBlueOnlyMode, "Could not read Blue Only Mode from Ravex")
    OPERATION(RxReadFrameDelay, lxssRxReadFrameDelay, "Could not read Frame Delay from Ravex")
    OPERATION(RxReadLineWidth, lxssRxReadLineWidth, "Could not read Line Width from Ravex")
    OPERATION(RxReadColorCorrection, lxssRxReadColorCorrection, "Could not read Color Correction from Ravex")
    OPERATION(RxReadVerticalFilter, lxssRxReadVerticalFilter, "Could not read Vertical Filter from Ravex")
    OPERATION(RxReadHorizontalFilter, lxssRxReadHorizontalFilter, "Could not read Horizontal Filter from Ravex")
    OPERATION(RxSendCommand, lxssRxSendCommand, "Could not send command to Ravex")

#undef OPERATION

private:
    bool Choose(Text server);
    bool Connect();

    // Both forms of an operation, told apart by what the call takes.
    template <class Call, class Failure, class First, class... A>
    bool Do(const Call& call, Failure failure, First&& first, A&&... others) {
        if constexpr (std::is_invocable_v<const Call&, platform::Binding&, First, A...>) {
            m_strLastError.clear();
            return Check(call(m_service, std::forward<First>(first), std::forward<A>(others)...), failure);
        } else {
            return On(first, [&] { return Check(call(m_service, std::forward<A>(others)...), failure); });
        }
    }

    bool Check(platform::Error error, const char* failure) {
        if (error) m_strLastError = failure;
        return error == 0;
    }

    // A text that goes on with what is wrong with the file.
    struct OfFile {
        const char* failure;
    };
    bool Check(platform::Error error, OfFile failure);

    // One that goes on with what is wrong with the frame asked for.
    bool CheckFrame(platform::Error error, const char* failure, Text sign, int32_t mode);

    platform::Binding m_service;
    std::string m_strLastError;
};
