// Answers the calls of programs and other services.
#pragma once

namespace platform {
class CallServer;
}

namespace signservice {

struct ServiceContext;

// Sets what every procedure of the interface does with the signs, inputs and sensors of the service.
void AnswerSignCalls(platform::CallServer& server, ServiceContext& service);

// Opens the service to calls, once its signs run. They run on without, too, where another program has its name.
void StartRpcServer(platform::CallServer& server, ServiceContext& service);

// Closes it, before the first sign ends. Calls have half a second to end; for those that take longer, the server has to
// be destroyed after SignalStop and before the signs are destroyed.
void StopRpcServer(platform::CallServer& server, ServiceContext& service);

}  // namespace signservice
