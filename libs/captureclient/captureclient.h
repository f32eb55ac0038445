// What programs ask of the capture service, which makes live data and commands of what equipment outside says:
//
//     using namespace captureclient;
//
//     std::string status;
//     if (lxcrtdConnect(".") == 0 && lxcrtdGetInputStatus(file, status) == 0) …
//
// Every procedure gives 0 or an error; what fails on the way is told in platform/link/calls.h. Capture files have the
// names under which they were made active, also as to capitals.
#pragma once

#include "platform/link/calls.h"

namespace captureclient {

using namespace platform::parameters;

inline platform::Binding CaptureServiceBinding;
inline constexpr platform::Interface kCaptureService{"lxcrtdrpc", 252, CaptureServiceBinding};

#define CALL(...) ORVID_CALL(kCaptureService, __VA_ARGS__)

CALL(0, lxcrtdPing, ());

// How the ports of an active capture file stand, each in a line; those in trouble begin with "Error". 87 for a file
// that is not active.
CALL(3, lxcrtdGetInputStatus, (Text file, OutText status));
CALL(4, lxcrtdGetOutputStatus, (Text file, Texts& statuses));

// --- Nothing depends on these: their answers are always the same.
CALL(1, lxcrtdHello, (OutText greeting));
CALL(2, lxcrtdGetTestStrings, (Texts & strings));
CALL(5, lxcrtdGetSignTestStatus, (Text file, Texts& statuses));

#undef CALL

// A process is connected to one computer at a time; "." is this one. 0 when the service answers.
inline Error lxcrtdConnect(Text server) {
    CaptureServiceBinding.Bind(server, kCaptureService);
    return lxcrtdPing();
}

inline void lxcrtdDisconnect() {
    CaptureServiceBinding.Release();
}

}  // namespace captureclient
