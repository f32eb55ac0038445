// What the service answers its clients; see libs/captureclient/captureclient.h.
#pragma once

#include <list>

#include "libs/captureclient/captureclient.h"
#include "platform/link/call_server.h"
#include "services/capture/capture_engine.h"

namespace captureservice {

using Captures = std::list<CLxCRtdCommThread>;  // one for each active file, in their order

// The captures stay as they are until the server has stopped.
void AnswerCaptureCalls(platform::CallServer& server, const Captures& captures);

}  // namespace captureservice
