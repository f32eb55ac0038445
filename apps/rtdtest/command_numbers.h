// What the test program can be told to do, beside the standard commands.
#pragma once

namespace rtdtest {

enum Command {
    kBlankSign = 32771,
    kDimSign,
    kStartSequence,
    kSelectFrame,
    kSendRtd,
    kCaptureRtd,
    kStartSchedule,
    kEndSchedule,
    kBlankRtd,
    kStartLongSequence,
    kStartLongSchedule,
    kCaptureLongRtd,
    kSendTsd,
    kSendInterface,
    kSendList,
    kMonitor,
    kClear,
};

}  // namespace rtdtest
