// What programs and services ask of the sign service, on this computer or on another. Connect once, then call:
//
//     using namespace signclient;
//
//     OutBytes signs;
//     if (lxssConnectSign(".") == 0 && lxssListSigns(signs) == 0) … signs.Text() …
//
// Every procedure gives 0 or an error: 87 for a sign, input or sensor that does not exist and for a value out of range,
// why a file that the sign cannot play does not open, 11 for one that is none of the suite's, otherwise what its group
// says. What fails on the way is told in platform/link/calls.h.
//
// Signs are named regardless of case. Inputs and sensors count from 0, windows from 1. Texts in buffers have a closing
// zero, tabs between their fields and line feeds between their lines.
#pragma once

#include "platform/link/calls.h"

namespace signclient {

using namespace platform::parameters;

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

CALL(0, lxssPing, ());
CALL(1, lxssCheckAccess, (), 5);

// --- Playing. `mode` is a tag_LX_PLAY_SEQ_MODE, `count` the first frame or the number of plays, as the mode has it.
CALL(2, lxssPlaySequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(3, lxssSelectFrame, (Text sign, Long frame));
CALL(4, lxssSingleStepFrame, (Text sign, Long step));  // above 0 forward, below 0 back
CALL(5, lxssRunSchedule, (Text sign, Text schedule, Long unused), 2);
CALL(6, lxssQueueSequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(7, lxssSetDefaultSequence, (Text sign, Text file, Long mode, Long count), 2);
CALL(8, lxssStopSequence, (Text sign));
CALL(9, lxssBlankSign, (Text sign));
CALL(10, lxssEndSchedule, (Text sign));
CALL(11, lxssNextItem, (Text sign));
CALL(12, lxssClearQueue, (Text sign));
CALL(13, lxssSetDimming, (Text sign, Long mode, Long level));  // tag_LX_SIGN_DIM_MODE
CALL(14, lxssCheckSequence, (Text sign, Text file), 2);

// --- How a sign stands. The change flags are counters that grow with each change.
CALL(15, lxssGetChangeFlag, (Text sign, Long& changes));
CALL(16, lxssGetSchedChangeFlag, (Text sign, Long& changes));
CALL(17, lxssGetDimmingStatus, (Text sign, OutBytes& text));
CALL(18, lxssGetPhotocell, (Text sign, Long& value));
CALL(19, lxssGetStatus, (Text sign, OutBytes& text));
CALL(20, lxssGetSchedSeqStatus, (Text sign, OutBytes& schedule, OutBytes& sequence, InOut<Long> lastFrame));
CALL(21, lxssGetFrameStatus,
     (Text sign, OutBytes& sequence, Long& frame, Long& mode, Long& position, Long& frameCount, Long& chunkKind));
CALL(22, lxssGetEffectStatus, (Text sign, Long& state, OutBytes& header));
CALL(23, lxssGetSchedule, (Text sign, OutBytes& events, Long& count));  // 296 bytes each
CALL(24, lxssGetQueue, (Text sign, OutBytes& text));
CALL(25, lxssGetConfig, (Text sign, OutBytes& text));
CALL(26, lxssGetBulb, (Text sign, OutBytes& bulbs));
CALL(27, lxssGetBulbEx, (Text sign, OutBytes& bulbs, Long& millisecondsLeft));
CALL(28, lxssListSigns, (OutBytes & signs));

// --- Windows, where a sign shows the picture of another. Rows and columns count from 0.
CALL(29, lxssListWindows, (Text sign, OutBytes& windows));  // 16 lines, each with its line feed
CALL(30, lxssWindowEnable, (Text sign, Long window, Long enable));
CALL(31, lxssWindowMove, (Text sign, Long window, Long row, Long column));
CALL(32, lxssQueueWindowEnable, (Text sign, Long window, Long enable));
CALL(33, lxssQueueWindowMove, (Text sign, Long window, Long row, Long column));

// --- Real-time data. `target` and `source` are 0 for the text on show, 1 for the one in preparation; target 2 is both,
// source 2 what a preview shows. As much is read as the buffer has room for.
CALL(34, lxssSetRealTimeDataEx, (Long input, Bytes data, Long offset, Long target));
CALL(35, lxssGetRealTimeDataEx, (Long input, OutBytes& data, Long offset, Long source));

// --- Nothing depends on these: code 1 is accepted and does nothing.
CALL(36, lxssGenericCommand, (Long code, Bytes data, OutBytes& reply));
CALL(37, lxssGenericCommandOut2, (Long code, Bytes data, OutBytes& reply, OutBytes& reply2));
CALL(38, lxssGenericCommandIn2, (Long code, Bytes data, OutBytes& reply, Bytes data2));

CALL(39, lxssGetDefaultSequence, (Text sign, OutBytes& file, Long& mode, Long& count));
CALL(40, lxssSendRealTimeDataPort, (Long input, Bytes data));  // out through the input's own port
CALL(41, lxssShowFrame, (Text sign, Bytes bulbs));

// --- The video-link unit of a sign. These also give the failures of the unit, see services/sign/devices/video_link.h.
// What is read is what the unit was last told.
CALL(42, lxssRxGetChangeFlag, (Text sign, Long& changes));
CALL(43, lxssRxGetStatus, (Text sign, OutBytes& text));
CALL(44, lxssRxGetConfig, (Text sign, OutBytes& text));
CALL(45, lxssRxSendBrightness, (Text sign, Long brightness));  // 0 to 255
CALL(46, lxssRxSendContrast, (Text sign, Long contrast));      // 0 to 127
CALL(47, lxssRxSendSaturation, (Text sign, Long saturation));  // 0 to 127
CALL(48, lxssRxSendHue, (Text sign, Long hue));                // 0 to 255
CALL(49, lxssRxSendFormat, (Text sign, Long format));          // tag_LX_RAVEX_VIDEO_FMT
CALL(50, lxssRxSendInput, (Text sign, Long input));            // tag_LX_RAVEX_INPUT
CALL(51, lxssRxSendSource, (Text sign, Long source));          // tag_LX_RAVEX_SOURCE
CALL(52, lxssRxSendViewableArea, (Text sign, Long top, Long left, Long height, Long width));
CALL(53, lxssRxSendWindow, (Text sign, Long top, Long left, Long bottom, Long right));
CALL(54, lxssRxReadFmtInpSrc, (Text sign, Long& format, Long& input, Long& source));
CALL(55, lxssRxReadViewableArea, (Text sign, Long& top, Long& left, Long& height, Long& width));
CALL(56, lxssRxReadWindow, (Text sign, Long& top, Long& left, Long& bottom, Long& right));
CALL(57, lxssRxReadBCHS, (Text sign, Long& brightness, Long& contrast, Long& hue, Long& saturation));

// The file servers of the settings. 8 when the list was cut; flag 1 leaves out drives, "C:\…".
CALL(58, lxssListServers, (OutBytes & servers, Long flag));

CALL(59, lxssRxSendKeyLevels, (Text sign, Long a, Long b, Long c, Long d));
CALL(60, lxssRxReadKeyLevels, (Text sign, Long& a, Long& b, Long& c, Long& d));
CALL(61, lxssRxSendGammaCorrection, (Text sign, Long correction));
CALL(62, lxssRxReadGammaCorrection, (Text sign, Long& correction));
CALL(63, lxssRxSendCommand, (Text sign, Text command, OutBytes& reply, Text expected));  // "OK" is expected

CALL(64, lxssSignGetStarvedFrameCnt, (Text sign, Long& count, Long reset));
CALL(65, lxssRxSendTimeConstMode, (Text sign, Char mode));
CALL(66, lxssRxReadTimeConstMode, (Text sign, Char& mode));
CALL(67, lxssVerifySchedule, (Text sign, Text schedule, Long& faults, OutBytes& texts, Long& needed));
CALL(68, lxssGetRTDChangeFlag, (Long input, Long& changes));
CALL(69, lxssGetTemperatureFreq, (Long sensor, Long& frequency));
CALL(70, lxssGetRTDLastSelectedFrame, (Text sign, Long& frame));
CALL(71, lxssSendCalibration, (Text sign, Bytes pixels, Long face));
CALL(72, lxssGetDefaultSeqFlag, (Text sign, Long& isPlaying));
CALL(73, lxssSetRTDPreviewMode, (Long input, Long mode));
CALL(74, lxssGetRTDPreviewMode, (Long input, Long& mode));
CALL(75, lxssCopyRTDCaptureToDisplay, (Long input, Long leavePreview));
CALL(76, lxssBlankRealTimeData, (Long input, Long size, Long offset, Long target));
CALL(77, lxssSignGetPerfData, (Text sign, OutBytes& counters));                // 180 bytes
CALL(78, lxssGetSignWindowJitter, (Text sign, Long unused, OutBytes& times));  // 64 bytes each

// Fields of that width, each ended by the one or the other separator: aligned left or right.
CALL(79, lxssSetTSDRealTimeData,
     (Long input, Bytes fields, Long offset, Long target, Long signal, Char leftSeparator, Char rightSeparator,
      Long width));

CALL(80, lxssSetFaceEnable, (Text sign, Long faces));  // a bit for each; or the card's error
CALL(81, lxssRxSendGammaValue, (Text sign, Long tenths));
CALL(82, lxssRxSendBlackLevel, (Text sign, Long level));
CALL(83, lxssRxReadGammaData, (Text sign, Long& correction, Long& tenths, Long& blackLevel));
CALL(84, lxssRxSendFrameMode, (Text sign, Long mode));  // 0 to 6
CALL(85, lxssRxSendDeintMode, (Text sign, Long mode));  // 0 to 3
CALL(86, lxssRxReadVideoModes, (Text sign, Long& frameMode, Long& deintMode));
CALL(87, lxssRxSendBlueOnlyMode, (Text sign, Char mode));
CALL(88, lxssRxReadBlueOnlyMode, (Text sign, Char& mode));
CALL(89, lxssRxSendFrameDelay, (Text sign, Long delay));
CALL(90, lxssRxReadFrameDelay, (Text sign, Long& delay));
CALL(91, lxssRxSendLineWidth, (Text sign, Long width));
CALL(92, lxssRxReadLineWidth, (Text sign, Long& width));
CALL(93, lxssRxSendColorCorrection, (Text sign, Long a, Long b));
CALL(94, lxssRxReadColorCorrection, (Text sign, Long& a, Long& b));
CALL(95, lxssSendCalibrationFile, (Text sign, Long number));  // 1 to 8
CALL(96, lxssSendSignConfig, (Text sign, Long what));         // bit 0: to the card, bit 1: to the video link
CALL(97, lxssRxSendWindowArea, (Text sign, Long top, Long left, Long height, Long width));
CALL(98, lxssRxReadWindowArea, (Text sign, Long& top, Long& left, Long& height, Long& width));
CALL(99, lxssRxSendVerticalFilter, (Text sign, Long filter));
CALL(100, lxssRxReadVerticalFilter, (Text sign, Long& filter));
CALL(101, lxssRxSendHorizontalFilter, (Text sign, Long filter));
CALL(102, lxssRxReadHorizontalFilter, (Text sign, Long& filter));

// What is wrong with a sign, a line for each fault, for people to read. Empty when all is well.
CALL(103, lxssGetSignFaults, (Text sign, OutBytes& texts));

// Takes away what this program has shown there with lxssShowFrame, or corrected: the sign goes on with what it played.
CALL(104, lxssEndFrame, (Text sign));

// However this program ends from now on, its picture goes, the video unit shows again what it showed, all faces are on,
// and those that it corrected get their own corrections back. Another computer's program has ended for the sign when no
// program there is connected any more. `wasHeld` tells whether the sign knew already. With 0 for `isHeld` everything
// stays.
CALL(105, lxssHoldSign, (Text sign, Long isHeld, Long& wasHeld));

// For who brings orders that come late: milliseconds since another program last told the sign to play something, to
// begin or end a schedule, and to dim, whatever this one has told it since. As many as a number holds where none did.
CALL(106, lxssGetOrderAges, (Text sign, Long& playing, Long& schedule, Long& dimming));

// Ends the schedule, but what somebody else has the sign play stays.
CALL(107, lxssLeaveSchedule, (Text sign));

// Milliseconds since the service started, without the live data that it had before; at most what a number holds.
CALL(108, lxssGetRunTime, (Long & milliseconds));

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
