// What the monitor watches: the picture of one sign and what it plays, or how all signs of a service stand.
//
//     not connected   tries again every other second, and at Reconnect
//     connected       asks again when the sign is about to change its picture, until the sign is gone
//     service report  asks for all signs of a service five times a second, whether or not it answers
//
// While it tracks, in whichever state, it follows the sign that the operator works with.
#pragma once

#include <QObject>
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "common/frame_records.h"
#include "libs/facades/sign_service.h"
#include "platform/store/settings_watch.h"
#include "platform/window/event_watch.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace monitor {

// A sign or, without one, all signs of a service.
struct WatchedSign {
    std::string service;  // "Local" is this computer
    std::string sign;

    bool IsService() const { return !service.empty() && sign.empty(); }
    bool IsSign() const { return !service.empty() && !sign.empty(); }
    bool operator==(const WatchedSign&) const = default;
};

struct SignReport {
    std::string name;
    SignPlayStatus status;
    SignSetup setup;
    std::string faults = {};  // as in the view of one sign
};

struct MonitorView {
    WatchedSign watched;
    bool isTracking = false;
    bool isConnected = false;

    // Of a sign. What was known last stays when the connection is lost.
    SignSetup setup;
    SignPlayStatus status;
    SignFrameStatus frame;
    std::string faults;        // why it shows nothing, or is not connected; else empty
    int32_t effectPhase = 0;   // 1 on its way in, 2 held, 3 on its way out
    tag_LX_GRP_HDR effects{};  // of the frame

    std::optional<std::vector<SignReport>> report;  // of a service; none while it does not answer
};

class SignWatch {
public:
    // `changed` is called among the events of the windows when there is something new to show, be it a picture.
    explicit SignWatch(std::function<void(bool isNewPicture)> changed);

    void SelectSign(const WatchedSign& watched);  // ends tracking
    void Track(bool isTracking);
    void Reconnect();  // at once, if it is not connected

    void SetVisible(bool isVisible);  // nothing is asked for while nobody looks

    const MonitorView& View() const { return m_view; }
    std::span<const std::byte> Bulbs() const;  // of the last picture; none before the first

private:
    struct Pictures {
        platform::OutBytes shown;
        platform::OutBytes received;  // by the question that is on its way; two are never
    };
    struct Answer;

    void FollowCurrentSign();
    void Choose(const WatchedSign& watched);
    void Connect();
    void Ask();
    void AskSign();
    void AskReport();
    void Hear(Answer answer);
    void AskFaults();
    void Lose(const std::string& why);

    const std::function<void(bool)> m_changed;
    MonitorView m_view;
    std::shared_ptr<Pictures> m_pictures;
    bool m_awaitsPicture = true;  // the next one is new whatever it shows
    int64_t m_nextFaults = 0;     // when to ask for them again, a moment of the clock's counter
    bool m_isVisible = true;

    QObject m_asker;
    platform::Topic m_choice{&m_asker};
    platform::WindowTimer m_next;
    platform::SettingsWatch m_current;
    platform::EventWatch m_currentWatch;
};

}  // namespace monitor
