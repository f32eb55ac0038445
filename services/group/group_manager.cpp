/*
 * Keeps the groups of this computer in one list, at most one for each port, and hands them out as
 * shared pointers that stay valid after a removal. The lock guards the list and the position of
 * the walk through it; it must be re-entrant, since methods that hold it call others that take it.
 * The control channel and GroupCare work with this manager, so both are stopped before the
 * remaining groups are removed.
 */
#include "services/group/group_manager.h"

#include <algorithm>
#include <map>

#include "platform/base/text.h"
#include "platform/time/blocking.h"
#include "services/group/group_computer.h"

namespace groupservice {

namespace {

constexpr size_t kMostGroups = 100;  // each has threads of its own
constexpr int kMostGroupsOfOneServer = 50;

}  // namespace

CGsGroupManager::CGsGroupManager(GroupComputer& computer) : m_computer(computer) {
    auto socket = computer.network.Open(computer.controlPort);
    if (!socket) return;
    // GroupCare refers to the channel, so it is made after it and, as the later member, destroyed
    // before it. Without the socket both stay null.
    m_control = std::make_unique<CGsControlChannel>(computer, *this, std::move(socket));
    m_care = std::make_unique<GroupCare>(computer, *this, *m_control);
}

CGsGroupManager::~CGsGroupManager() {
    Stop();
}

void CGsGroupManager::EndServedGroups(const std::function<void()>& goesOn) {
    // Otherwise GroupCare could find the ended groups missing and connect them again.
    if (m_care) m_care->Stop();
    for (const uint16_t port : GetServedPorts()) {
        goesOn();
        m_control->End(port);
    }
}

// Each removal shifts the list, so the loop takes the first group until none is left. Saving comes
// last, to keep what the removals have changed.
void CGsGroupManager::Stop() {
    if (m_control) m_control->Stop();
    if (m_care) m_care->Stop();
    while (const GroupPointer group = GetFirstGroup()) RemoveGroup(group->GetPort());
    m_computer.Save();
}

bool CGsGroupManager::AddGroup(LX_GROUP_MODE mode, uint16_t port, std::string_view sign, const GroupOrigin& origin) {
    // Done before the lock is taken, so that the former group isn't stopped while the list is
    // locked. The port is looked up again below, as another thread may have added it in between.
    if (const GroupPointer former = FindGroupByPort(port); former && former->Server() != origin.server)
        RemoveGroup(port);
    platform::Guard guard(m_lock);
    GroupPointer group = FindGroupByPort(port);
    if (group) {
        group->SetMode(mode);
    } else {
        const auto ofServer = std::ranges::count(m_groups, origin.server, &CGsGroup::Server);
        const bool isOwn = mode != LX_GROUP_CLIENT;
        // With 50 groups of one server, a 51st as client is refused, while a group with another
        // mode is still taken until there are 100 in all.
        if (m_groups.size() >= kMostGroups || (!isOwn && ofServer >= kMostGroupsOfOneServer)) return false;
        auto socket = m_computer.network.Open(port, origin.multicast);
        if (!socket) {
            m_computer.log.AppendGroupLog(
                GroupLog::Group,
                {std::to_string(origin.id), platform::Format("Error: IP Socket %d failed to open", port)});
            return false;
        }
        const int row = 6 + 3 * static_cast<int>(m_groups.size());  // below those of the control channel
        group = std::make_shared<CGsGroup>(m_computer, port, std::move(socket), mode, origin, row);
        m_groups.push_back(group);
    }
    group->AddSign(sign);
    return true;
}

bool CGsGroupManager::RemoveGroup(uint16_t port) {
    GroupPointer group;
    {
        platform::Guard guard(m_lock);
        group = FindGroupByPort(port);
        if (!group) return false;
        std::erase(m_groups, group);
    }
    // Stopped without the lock, so that others can use the list meanwhile. The group has left the
    // list already, so of two callers that remove it only one gets here.
    group->Stop();
    m_computer.told.EndAnswers(group->GetGroupId());
    m_computer.signs.EndGroup(port);
    m_computer.files.EndGroup(port);
    return true;
}

GroupPointer CGsGroupManager::Find(const std::function<bool(const CGsGroup& group)>& isIt) {
    platform::Guard guard(m_lock);
    const auto found = std::ranges::find_if(m_groups, [&](const GroupPointer& group) { return isIt(*group); });
    return found == m_groups.end() ? nullptr : *found;
}

GroupPointer CGsGroupManager::FindGroupByPort(uint16_t port) {
    return Find([port](const CGsGroup& group) { return group.GetPort() == port; });
}

GroupPointer CGsGroupManager::FindServedGroupByPort(uint16_t port) {
    return Find([port](const CGsGroup& group) { return group.GetPort() == port && group.IsServer(); });
}

GroupPointer CGsGroupManager::FindServedGroupById(int32_t id) {
    return Find(
        [id](const CGsGroup& group) { return group.GetGroupId() == id && group.IsServer() && group.IsConnected(); });
}

GroupPointer CGsGroupManager::AwaitServedGroup(int32_t id) {
    constexpr int kPause = 20, kPatience = 10'000;  // milliseconds
    const int64_t end = platform::After(kPatience);
    GroupPointer group = FindServedGroupById(id);
    // A connected group is returned at once. Otherwise it is looked for every 20 ms, until it is
    // found, GroupCare is no longer connecting it, or ten seconds are over.
    while (!group && m_care && m_care->IsConnectingAgain(id) && platform::Ticks() < end) {
        platform::Sleep(kPause);
        group = FindServedGroupById(id);
    }
    return group;
}

uint16_t CGsGroupManager::GetPortOfGroup(int32_t id) {
    const GroupPointer group = Find([id](const CGsGroup& known) { return known.GetGroupId() == id; });
    return group ? group->GetPort() : 0;
}

std::vector<GroupPointer> CGsGroupManager::GetServedGroups() {
    platform::Guard guard(m_lock);
    std::vector<GroupPointer> groups;
    std::ranges::copy_if(m_groups, std::back_inserter(groups), [](const auto& group) { return group->IsServer(); });
    return groups;
}

std::vector<uint16_t> CGsGroupManager::GetServedPorts() {
    std::vector<uint16_t> ports;
    for (const GroupPointer& group : GetServedGroups()) ports.push_back(group->GetPort());
    return ports;
}

void CGsGroupManager::TellLateMembers() {
    std::map<int32_t, GroupPointer> groups;
    ToldSigns::Members members;
    for (const GroupPointer& group : GetServedGroups()) {
        if (!group->IsConnected()) continue;
        groups[group->GetGroupId()] = group;
        for (const auto& [host, joined] : group->AllMembers()) members[{group->GetGroupId(), host}] = joined;
    }
    for (const ToldSigns::Message& message : m_computer.told.TellAgain(members)) {
        const CGsFramePacket frame = *CGsFramePacket::Read(message.bytes);
        // Each message has to belong to one of the connected groups collected above, since its
        // group is looked up among them.
        groups[message.group]->SendTo(message.host, frame.command, frame.payload,
                                      {.number = message.number, .asked = message.asked});
    }
}

int32_t CGsGroupManager::GetGroupCount() {
    platform::Guard guard(m_lock);
    return static_cast<int32_t>(m_groups.size());
}

GroupPointer CGsGroupManager::GetFirstGroup() {
    platform::Guard guard(m_lock);
    m_position = 0;
    // The lock is held since the reset, so no other caller can move the shared position in
    // between.
    return GetNextGroup();
}

GroupPointer CGsGroupManager::GetNextGroup() {
    platform::Guard guard(m_lock);
    return m_position < m_groups.size() ? m_groups[m_position++] : nullptr;
}

}  // namespace groupservice
