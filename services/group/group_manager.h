// The groups that this computer takes part in.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/time/lock.h"
#include "services/group/control_channel.h"
#include "services/group/group.h"
#include "services/group/group_care.h"

namespace groupservice {

// Who asks for a group keeps it while using it, even when others end it meanwhile: then it does nothing any more.
using GroupPointer = std::shared_ptr<CGsGroup>;

class CGsGroupManager {
public:
    explicit CGsGroupManager(GroupComputer& computer);
    ~CGsGroupManager();
    CGsGroupManager(const CGsGroupManager&) = delete;
    CGsGroupManager& operator=(const CGsGroupManager&) = delete;

    void EndServedGroups(const std::function<void()>& goesOn);  // until the service is back
    void Stop();  // nobody waits any more for the control channel or a group

    // A group of that server takes the mode and one more sign; that of another one makes way. False when its port
    // cannot be opened, or there are too many.
    bool AddGroup(LX_GROUP_MODE mode, uint16_t port, std::string_view sign, const GroupOrigin& origin);
    bool RemoveGroup(uint16_t port);

    GroupPointer FindGroupByPort(uint16_t port);
    GroupPointer FindServedGroupByPort(uint16_t port);
    GroupPointer FindServedGroupById(int32_t id);  // once it is connected
    GroupPointer AwaitServedGroup(int32_t id);     // the same, for up to ten seconds while it is being connected again
    bool IsGroupConnected(int32_t id) { return FindServedGroupById(id) != nullptr; }
    uint16_t GetPortOfGroup(int32_t id);  // 0 when there is none
    std::vector<GroupPointer> GetServedGroups();
    std::vector<uint16_t> GetServedPorts();
    int32_t GetGroupCount();

    // Whoever was away when its groups were told something does it now that it is back, unless that has an end.
    void TellLateMembers();

    // In the order in which they were added; null behind the last one. All callers share one position.
    GroupPointer GetFirstGroup();
    GroupPointer GetNextGroup();

    CGsControlChannel* GetControlStack() { return m_control.get(); }  // null when its port cannot be opened

private:
    GroupPointer Find(const std::function<bool(const CGsGroup& group)>& isIt);

    GroupComputer& m_computer;

    platform::Lock m_lock;
    std::vector<GroupPointer> m_groups;
    size_t m_position = 0;

    std::unique_ptr<CGsControlChannel> m_control;
    std::unique_ptr<GroupCare> m_care;  // with a control channel
};

}  // namespace groupservice
