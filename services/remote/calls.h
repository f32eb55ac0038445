// What the remote service answers to the calls of libs/remoteclient.
#pragma once

#include "platform/link/call_server.h"
#include "services/remote/updater.h"

namespace remoteservice {

void AnswerRemoteCalls(platform::CallServer& server, CLxRsUpdater& updater);

}  // namespace remoteservice
