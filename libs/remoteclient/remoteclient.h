// What programs ask of the remote service, which reaches the sign services of other sites by dialling. Connect once,
// then call:
//
//     using namespace remoteclient;
//
//     OutBytes services;
//     if (lxrsConnect(".") == 0 && lxrsListServices(services) == 0) … services.Text() …
//
// Every procedure gives 0 or an error; what fails on the way is told in platform/link/calls.h. Texts in buffers have a
// closing zero and line feeds between their lines.
#pragma once

#include "platform/link/calls.h"

namespace remoteclient {

using namespace platform::parameters;

inline platform::Binding RemoteServiceBinding;
inline constexpr platform::Interface kRemoteService{"lxrsrpc", 251, RemoteServiceBinding};

// Signalled after each change of the two lists.
inline constexpr char kRemoteNotificationEvent[] = "LxRemoteNotificationEvent";

#define CALL(...) ORVID_CALL(kRemoteService, __VA_ARGS__)

CALL(0, lxrsPing, ());
CALL(1, lxrsCheckAccess, (), 5);

// The sign services that are reached now, and the phone-book entries over which they are. A list ends where its buffer
// does. The change flag is a counter that moves with each change of them.
CALL(2, lxrsListServices, (OutBytes & services));
CALL(3, lxrsGetChangeFlag, (Long & changes));
CALL(4, lxrsListConnectedPhoneEntries, (OutBytes & entries));

// Carries out a download list at that local time: hour * 64 + minute, (year * 16 + month) * 32 + day. 87 when too many
// wait.
CALL(5, lxrsAddDownLoadEvent, (Text list, Long time, Long date));

// --- Nothing depends on these: code 1 is accepted and does nothing.
CALL(6, lxrsGenericCommand, (Long code, Bytes data, OutBytes& reply));
CALL(7, lxrsGenericCommandOut2, (Long code, Bytes data, OutBytes& reply, OutBytes& reply2));
CALL(8, lxrsGenericCommandIn2, (Long code, Bytes data, OutBytes& reply, Bytes data2));

#undef CALL

// A process is connected to one computer at a time; "." is this one. 0 when the service answers.
inline Error lxrsConnect(Text server) {
    RemoteServiceBinding.Bind(server, kRemoteService);
    return lxrsPing();
}

inline void lxrsDisconnect() {
    RemoteServiceBinding.Release();
}

}  // namespace remoteclient
