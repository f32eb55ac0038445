// The group of signs that the operator works with: whether it is connected, what all its signs are told, and who lacks
// what a schedule plays.
//
// Nothing here waits. What a group is told while it is being connected, it does afterwards.
#pragma once

#include <QObject>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "apps/display/display_mode.h"
#include "apps/display/operated_sign.h"
#include "apps/display/sign_files.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/facades/group_service.h"
#include "platform/window/window_timer.h"

namespace display {

class OperatedGroup {
public:
    struct Hears {
        std::function<void()> changed;
        std::function<void(SignFailure)> failed;  // maybe when another one is selected
    };
    explicit OperatedGroup(Hears hears);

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

    // A group that is not connected does nothing, and the operator reads so. `what` is the file or the command.
    using Order = std::function<bool(CLxCmnGS& groups, int32_t group)>;
    void Tell(
        const std::string& what, Order order, std::function<void()> told = [] {});
    void Play(FileType type, const std::string& path, PlayOrder order);

private:
    enum class State { Unknown, Silent, Disconnected, Connecting, Connected, Disconnecting };

    void Poll();
    void Become(State state, std::vector<FailedGroupSign> failed = {});
    void FindWhoLacks(int32_t group, const std::string& schedule);

    const Hears m_hears;
    int32_t m_group = kNoGroup;
    std::string m_name;
    State m_state = State::Unknown;
    std::vector<FailedGroupSign> m_failed;
    bool m_isVisible = true;

    QObject m_teller;
    QObject m_asker;   // apart, so that one that is being connected holds up no other
    QObject m_seeker;  // of files, which takes its time where there are many
    platform::WindowTimer m_poll;
};

}  // namespace display
