// Answers the calls of programs.
#pragma once

namespace platform {
class CallServer;
}

namespace groupservice {

class CGsGroupManager;
struct GroupComputer;

// Sets what every procedure of libs/groupclient/groupclient.h does.
void AnswerGroupCalls(platform::CallServer& server, GroupComputer& computer, CGsGroupManager& groups);

}  // namespace groupservice
