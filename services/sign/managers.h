// Answers the calls of programs and other services.
#pragma once

namespace platform {
class CallServer;
}
struct ServiceContext;

void AnswerSignCalls(platform::CallServer& server, ServiceContext& service);
