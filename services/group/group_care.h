// Looks after the groups that this computer serves: finds members that were switched off or away, and invites them
// again before a command misses them; sends away who still answers without belonging; moves a group whose port another
// server has, since two networks met; and connects those again that the computer's power failed.
#pragma once

#include <atomic>

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace groupservice {

class CGsControlChannel;
class CGsGroupManager;
struct GroupComputer;

class GroupCare {
public:
    GroupCare(GroupComputer& computer, CGsGroupManager& groups, CGsControlChannel& control);
    ~GroupCare() { Stop(); }

    void Stop();

    // The service has just started, or the group makes way for that of another server; and no attempt has failed.
    bool IsConnectingAgain(int32_t group) const;

private:
    void Run();
    void LookAtMembers();
    void SettleConflicts();
    void ConnectAgain();

    GroupComputer& m_computer;
    CGsGroupManager& m_groups;
    CGsControlChannel& m_control;
    int64_t m_nextAttempt = 0;     // to connect groups that are not, in ticks
    std::atomic<int> m_pause = 0;  // behind it, in milliseconds
    platform::Event m_stop;
    platform::Thread m_thread;
};

}  // namespace groupservice
