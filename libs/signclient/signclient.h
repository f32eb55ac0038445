// What programs and services ask of the sign service, on this computer or on another. Connect once, then call:
//
//     using namespace signclient;
//
//     OutBytes signs(512);
//     if (lxssConnectSign(".") == 0 && lxssListSigns(signs) == 0) … signs.Text() …
//
// Every procedure gives 0 or an error: 87 for a sign, input or sensor that does not exist and for a value out of range,
// 2 for a file that the sign cannot play, otherwise what its group says. What fails on the way is told in
// platform/link/calls.h.
//
// Signs are named regardless of case. Inputs and sensors count from 0, windows from 1. Texts in buffers have a closing
// zero, tabs between their fields and line feeds between their lines.
#pragma once

#include "platform/link/calls.h"

namespace signclient {

using namespace platform::parameters;
using platform::Error;

inline platform::Binding SignServiceBinding;
inline constexpr platform::Interface kSignService{"lxssrpc", 250, SignServiceBinding};

// --- Connecting. A process is connected to one computer at a time; "." is this one.

// 0 when the service answers. If that of another computer does not, later calls still go there; see lxssIsServer.
Error lxssConnectSign(Text server);

// The same for callers who have an account on the other computer. Computers trust each other by the key that both have,
// so nothing of the account is sent.
Error lxssConnectSignAsUser(Text server, Text user, Text password, Text domain);

void lxssDisconnectSign();

// Whether calls go to that computer. Only lxssPing tells whether it answers.
bool lxssIsServer(Text server);

#define CALL(...) ORVID_CALL(kSignService, __VA_ARGS__)

CALL(0, lxssPing, (), 0);
CALL(1, lxssCheckAccess, (), 5);

// --- Playing. `mode` is a tag_LX_PLAY_SEQ_MODE, `count` the first frame or the number of plays, as the mode has it.
CALL(2, lxssPlaySequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(3, lxssSelectFrame, (Text sign, Long frame), 87);
CALL(4, lxssSingleStepFrame, (Text sign, Long step), 87);  // above 0 forward, below 0 back
CALL(5, lxssRunSchedule, (Text sign, Text schedule, Long unused), 2);
CALL(6, lxssQueueSequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(7, lxssSetDefaultSequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(8, lxssStopSequence, (Text sign), 87);
CALL(9, lxssBlankSign, (Text sign), 87);
CALL(10, lxssEndSchedule, (Text sign), 87);
CALL(11, lxssNextItem, (Text sign), 87);
CALL(12, lxssClearQueue, (Text sign), 87);
CALL(13, lxssSetDimming, (Text sign, Long mode, Long level), 87);  // tag_LX_SIGN_DIM_MODE
CALL(14, lxssCheckSequence, (Text sign, Text file), 2);

// --- How a sign stands. The change flags are counters that grow with each change.
CALL(15, lxssGetChangeFlag, (Text sign, Long& changes), 87);
CALL(16, lxssGetSchedChangeFlag, (Text sign, Long& changes), 87);
CALL(17, lxssGetDimmingStatus, (Text sign, OutBytes& text), 87);
CALL(18, lxssGetPhotocell, (Text sign, Long& value), 87);
CALL(19, lxssGetStatus, (Text sign, OutBytes& text), 87);
CALL(20, lxssGetSchedSeqStatus, (Text sign, OutBytes& schedule, OutBytes& sequence, InOut<Long> lastFrame), 87);
CALL(21, lxssGetFrameStatus,
     (Text sign, OutBytes& sequence, Long& frame, Long& mode, Long& position, Long& frameCount, Long& chunkKind), 87);
CALL(22, lxssGetEffectStatus, (Text sign, Long& state, OutBytes& header), 87);
CALL(23, lxssGetSchedule, (Text sign, OutBytes& events, Long& count), 87);  // 296 bytes each
CALL(24, lxssGetQueue, (Text sign, OutBytes& text), 87);
CALL(25, lxssGetConfig, (Text sign, OutBytes& text), 87);
CALL(26, lxssGetBulb, (Text sign, OutBytes& bulbs), 87);
CALL(27, lxssGetBulbEx, (Text sign, OutBytes& bulbs, Long& millisecondsLeft), 87);
CALL(28, lxssListSigns, (OutBytes & signs), 87);

// --- Windows, where a sign shows the picture of another. Rows and columns count from 0.
CALL(29, lxssListWindows, (Text sign, OutBytes& windows), 87);  // 16 lines, each with its line feed
CALL(30, lxssWindowEnable, (Text sign, Long window, Long enable), 87);
CALL(31, lxssWindowMove, (Text sign, Long window, Long row, Long column), 87);
CALL(32, lxssQueueWindowEnable, (Text sign, Long window, Long enable), 87);
CALL(33, lxssQueueWindowMove, (Text sign, Long window, Long row, Long column), 87);

// --- Real-time data. `target` and `source` are 0 for the text on show, 1 for the one in preparation; target 2 is both,
// source 2 what a preview shows.
CALL(34, lxssSetRealTimeDataEx, (Long input, Bytes data, Long offset, Long target), 87);
CALL(35, lxssGetRealTimeDataEx, (Long input, OutBytes& data, Long offset, Long source), 87);

// --- Nothing depends on these: code 1 is accepted and does nothing.
CALL(36, lxssGenericCommand, (Long code, Bytes data, OutBytes& reply), 87);
CALL(37, lxssGenericCommandOut2, (Long code, Bytes data, OutBytes& reply, OutBytes& reply2), 87);
CALL(38, lxssGenericCommandIn2, (Long code, Bytes data, OutBytes& reply, Bytes data2), 87);

CALL(39, lxssGetDefaultSequence, (Text sign, OutBytes& file, Long& mode, Long& count), 87);
CALL(40, lxssSendRealTimeDataPort, (Long input, Bytes data), 87);  // out through the input's own port
CALL(41, lxssShowFrame, (Text sign, Bytes bulbs), 87);

// --- The video-link unit of a sign. These also give the failures of the unit; see services/sign/video_link.h. What is
// read is what the unit was last told.
CALL(42, lxssRxGetChangeFlag, (Text sign, Long& changes), 87);
CALL(43, lxssRxGetStatus, (Text sign, OutBytes& text), 87);
CALL(44, lxssRxGetConfig, (Text sign, OutBytes& text), 87);
CALL(45, lxssRxSendBrightness, (Text sign, Long brightness), 87);  // 0 to 255
CALL(46, lxssRxSendContrast, (Text sign, Long contrast), 87);      // 0 to 127
CALL(47, lxssRxSendSaturation, (Text sign, Long saturation), 87);  // 0 to 127
CALL(48, lxssRxSendHue, (Text sign, Long hue), 87);                // 0 to 255
CALL(49, lxssRxSendFormat, (Text sign, Long format), 87);          // tag_LX_RAVEX_VIDEO_FMT
CALL(50, lxssRxSendInput, (Text sign, Long input), 87);            // tag_LX_RAVEX_INPUT
CALL(51, lxssRxSendSource, (Text sign, Long source), 87);          // tag_LX_RAVEX_SOURCE
CALL(52, lxssRxSendViewableArea, (Text sign, Long top, Long left, Long height, Long width), 87);
CALL(53, lxssRxSendWindow, (Text sign, Long top, Long left, Long bottom, Long right), 87);
CALL(54, lxssRxReadFmtInpSrc, (Text sign, Long& format, Long& input, Long& source), 87);
CALL(55, lxssRxReadViewableArea, (Text sign, Long& top, Long& left, Long& height, Long& width), 87);
CALL(56, lxssRxReadWindow, (Text sign, Long& top, Long& left, Long& bottom, Long& right), 87);
CALL(57, lxssRxReadBCHS, (Text sign, Long& brightness, Long& contrast, Long& hue, Long& saturation), 87);

// The file servers of the settings. 8 when the list was cut; flag 1 leaves out drives, "C:\…".
CALL(58, lxssListServers, (OutBytes & servers, Long flag), 87);

CALL(59, lxssRxSendKeyLevels, (Text sign, Long a, Long b, Long c, Long d), 87);
CALL(60, lxssRxReadKeyLevels, (Text sign, Long& a, Long& b, Long& c, Long& d), 87);
CALL(61, lxssRxSendGammaCorrection, (Text sign, Long correction), 87);
CALL(62, lxssRxReadGammaCorrection, (Text sign, Long& correction), 87);
CALL(63, lxssRxSendCommand, (Text sign, Text command, OutBytes& reply, Text expected), 87);  // "OK" is expected

CALL(64, lxssSignGetStarvedFrameCnt, (Text sign, Long& count, Long reset), 87);
CALL(65, lxssRxSendTimeConstMode, (Text sign, Char mode), 87);
CALL(66, lxssRxReadTimeConstMode, (Text sign, Char& mode), 87);
CALL(67, lxssVerifySchedule, (Text sign, Text schedule, Long& faults, OutBytes& texts, Long& needed), 87);
CALL(68, lxssGetRTDChangeFlag, (Long input, Long& changes), 87);
CALL(69, lxssGetTemperatureFreq, (Long sensor, Long& frequency), 87);
CALL(70, lxssGetRTDLastSelectedFrame, (Text sign, Long& frame), 87);
CALL(71, lxssSendCalibration, (Text sign, Bytes pixels, Long face), 87);
CALL(72, lxssGetDefaultSeqFlag, (Text sign, Long& isPlaying), 87);
CALL(73, lxssSetRTDPreviewMode, (Long input, Long mode), 87);
CALL(74, lxssGetRTDPreviewMode, (Long input, Long& mode), 87);
CALL(75, lxssCopyRTDCaptureToDisplay, (Long input, Long leavePreview), 87);
CALL(76, lxssBlankRealTimeData, (Long input, Long size, Long offset, Long target), 87);
CALL(77, lxssSignGetPerfData, (Text sign, OutBytes& counters), 87);                // 180 bytes
CALL(78, lxssGetSignWindowJitter, (Text sign, Long unused, OutBytes& times), 87);  // 64 bytes each

// Fields of that width, each ended by the one or the other separator: aligned left or right.
CALL(79, lxssSetTSDRealTimeData,
     (Long input, Bytes fields, Long offset, Long target, Long signal, Char leftSeparator, Char rightSeparator,
      Long width),
     87);

CALL(80, lxssSetFaceEnable, (Text sign, Long faces), 87);  // a bit for each; or the card's error
CALL(81, lxssRxSendGammaValue, (Text sign, Long tenths), 87);
CALL(82, lxssRxSendBlackLevel, (Text sign, Long level), 87);
CALL(83, lxssRxReadGammaData, (Text sign, Long& correction, Long& tenths, Long& blackLevel), 87);
CALL(84, lxssRxSendFrameMode, (Text sign, Long mode), 87);  // 0 to 6
CALL(85, lxssRxSendDeintMode, (Text sign, Long mode), 87);  // 0 to 3
CALL(86, lxssRxReadVideoModes, (Text sign, Long& frameMode, Long& deintMode), 87);
CALL(87, lxssRxSendBlueOnlyMode, (Text sign, Char mode), 87);
CALL(88, lxssRxReadBlueOnlyMode, (Text sign, Char& mode), 87);
CALL(89, lxssRxSendFrameDelay, (Text sign, Long delay), 87);
CALL(90, lxssRxReadFrameDelay, (Text sign, Long& delay), 87);
CALL(91, lxssRxSendLineWidth, (Text sign, Long width), 87);
CALL(92, lxssRxReadLineWidth, (Text sign, Long& width), 87);
CALL(93, lxssRxSendColorCorrection, (Text sign, Long a, Long b), 87);
CALL(94, lxssRxReadColorCorrection, (Text sign, Long& a, Long& b), 87);
CALL(95, lxssSendCalibrationFile, (Text sign, Long number), 87);  // 1 to 8
CALL(96, lxssSendSignConfig, (Text sign, Long what), 87);         // bit 0: to the card, bit 1: to the video link
CALL(97, lxssRxSendWindowArea, (Text sign, Long top, Long left, Long height, Long width), 87);
CALL(98, lxssRxReadWindowArea, (Text sign, Long& top, Long& left, Long& height, Long& width), 87);
CALL(99, lxssRxSendVerticalFilter, (Text sign, Long filter), 87);
CALL(100, lxssRxReadVerticalFilter, (Text sign, Long& filter), 87);
CALL(101, lxssRxSendHorizontalFilter, (Text sign, Long filter), 87);
CALL(102, lxssRxReadHorizontalFilter, (Text sign, Long& filter), 87);

#undef CALL

// The text on show.
inline Error lxssSetRealTimeData(Long input, Bytes data, Long offset) {
    return lxssSetRealTimeDataEx(input, data, offset, 0);
}
inline Error lxssGetRealTimeData(Long input, OutBytes& data, Long offset) {
    return lxssGetRealTimeDataEx(input, data, offset, 0);
}

// Signs don't give their pictures as bitmaps: `picture` stays as it is, whatever the result.
inline Error lxssGetDIB(Text, const OutBytes& picture) {
    return picture.Room() ? 0 : platform::kErrorInvalidParameter;
}

}  // namespace signclient
