// Looks after the groups that this computer serves: finds members that were switched off or away, and invites them
// again before a command misses them; sends away who still answers without belonging; moves a group whose port another
// server has, since two networks met.
#pragma once

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace groupservice {

class CGsControlChannel;
class CGsGroupManager;
struct GroupComputer;

class GroupCare {
public:
    GroupCare(GroupComputer& computer, CGsGroupManager& groups, CGsControlChannel& control);

    void Start();
    void Stop();

private:
    void Run();
    void LookAtMembers();
    void SettleConflicts();

    GroupComputer& m_computer;
    CGsGroupManager& m_groups;
    CGsControlChannel& m_control;
    platform::Event m_stop;
    platform::Thread m_thread;
};

}  // namespace groupservice
