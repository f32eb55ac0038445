// The group of signs that the operator works with: whether it is connected, and what all its signs are told.
//
// Nothing here waits. What a group is told while it is being connected, it does afterwards.
#pragma once

#include <QObject>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "apps/display/display_mode.h"
#include "apps/display/sign_files.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/facades/group_service.h"
#include "platform/window/window_timer.h"

namespace display {

class OperatedGroup {
public:
    explicit OperatedGroup(std::function<void()> changed);

    void Select(std::string_view key);  // see group_branches.h; an empty one selects nothing
    void SetVisible(bool isVisible);    // nobody is asked while nobody looks

    bool IsSelected() const { return m_group != kNoGroup; }
    int32_t Group() const { return m_group; }
    const std::string& Name() const { return m_name; }
    bool IsConnected() const { return m_state == State::Connected; }
    bool IsBusy() const { return m_state == State::Connecting || m_state == State::Disconnecting; }
    std::string StateText() const;  // "connected, missing: Main on Tower3"
    std::string Failures() const;   // why, a line for each sign

    void Connect();
    void Disconnect();

    // A group that is not connected does nothing.
    using Order = std::function<bool(CLxCmnGS& groups, int32_t group)>;
    void Tell(Order order);
    void Play(FileType type, const std::string& library, const std::string& file, PlayOrder order);

private:
    enum class State { Unknown, Disconnected, Connecting, Connected, Disconnecting };

    void Poll();
    void Become(State state, std::vector<FailedGroupSign> failed = {});

    const std::function<void()> m_changed;
    int32_t m_group = kNoGroup;
    std::string m_name;
    State m_state = State::Unknown;
    std::vector<FailedGroupSign> m_failed;
    bool m_isVisible = true;

    QObject m_teller;
    QObject m_asker;  // apart, so that one that is being connected holds up no other
    platform::WindowTimer m_poll;
};

}  // namespace display
