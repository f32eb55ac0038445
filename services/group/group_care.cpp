/*
 * One thread looks after the served groups. It wakes when groupsNeedCare is set or the next look
 * is due, settles conflicts and connects missing groups each time, but looks at the members only
 * when three seconds have passed. Other threads learn through m_pause whether an attempt to
 * connect has failed.
 */
#include "services/group/group_care.h"

#include <algorithm>
#include <utility>

#include "platform/time/blocking.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"

namespace groupservice {

namespace {

constexpr int kPause = 3000;  // milliseconds between two looks at all members
constexpr int kLongestPause = 60'000;

}  // namespace

GroupCare::GroupCare(GroupComputer& computer, CGsGroupManager& groups, CGsControlChannel& control)
    : m_computer(computer), m_groups(groups), m_control(control) {
    m_thread = platform::Thread("group care", [this] { Run(); });
}

void GroupCare::Stop() {
    m_stop.Set();
    m_thread = {};
}

bool GroupCare::IsConnectingAgain(int32_t group) const {
    return m_pause == 0 && !m_stop.IsSet() && m_computer.connected.Has(group);
}

void GroupCare::Run() {
    uint32_t announced = 0;
    for (int64_t next = 0;;) {
        // m_stop stands first, so that index 0 means the end. With next at 0 the first look comes
        // at once.
        platform::Event* const events[] = {&m_stop, &m_computer.groupsNeedCare};
        if (platform::WaitAnyUntil(events, next) == 0) return;
        SettleConflicts();
        // An event brings only the settling forward; next stays as it is, so that frequent events
        // don't put off the look at members.
        if (platform::Ticks() < next) continue;

        // The network may come up after the service.
        const uint32_t own = m_computer.network.OwnHost();
        if (std::exchange(announced, own) != own) m_control.Announce();
        LookAtMembers();
        next = platform::After(kPause);
    }
}

void GroupCare::LookAtMembers() {
    m_control.RemindOfEnds();
    for (const GroupPointer& group : m_groups.GetServedGroups()) {
        m_control.Invite(*group, group->Missing());
        group->Probe();
    }
    m_groups.TellLateMembers();
    m_computer.Save();
}

void GroupCare::SettleConflicts() {
    for (const GroupPointer& group : m_groups.GetServedGroups()) {
        m_control.SendAway(group->GetPort(), group->TakeIntruders());
        // ConnectAgain, which follows, connects the group anew if it still stands among the
        // connected ones.
        if (group->IsContested()) m_control.End(group->GetPort());
    }
    ConnectAgain();
}

// What fails now, since the database is in use or the network down, is tried again, after some time less often.
void GroupCare::ConnectAgain() {
    if (platform::Ticks() < m_nextAttempt) return;
    bool hasAsked = false, hasFailed = false;
    for (const int32_t group : m_computer.connected.All()) {
        if (m_stop.IsSet()) return;
        if (m_groups.IsGroupConnected(group)) continue;
        if (!std::exchange(hasAsked, true)) {
            m_control.RemindOfEnds();  // who answers meanwhile is there
            m_control.AskForPorts();
        }
        if (m_computer.database.Ask(false, &CLxFileGroup::WasGroupDeleted, group))
            m_control.StopGroup(group);
        else if (!m_control.Connect(group))
            hasFailed = true;
        else if (!m_computer.connected.Has(group))
            m_control.StopGroup(group);  // as somebody wanted meanwhile
    }
    // Failures in a row give pauses of 3000, 6000, 12000, 24000, 48000 and then 60000 ms; a round
    // without a failure sets it back to 0.
    m_pause = hasFailed ? std::clamp(2 * m_pause, kPause, kLongestPause) : 0;
    m_nextAttempt = platform::After(m_pause);
}

}  // namespace groupservice
