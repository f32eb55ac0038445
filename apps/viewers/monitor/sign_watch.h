// What the monitor watches: the picture of one sign and what it plays, or how all signs of a service stand. A thread
// for it asks the services, so that windows never wait for one; they take what is known whenever it has changed.
//
//     not connected   asks nothing, until a sign is chosen or Reconnect
//     connected       asks again when the sign is about to change its picture, until the sign is gone
//     service report  asks for all signs of a service five times a second, whether or not it answers
//
// While it tracks, in whichever state, it follows the sign that the operator works with.
#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "common/frame_records.h"
#include "libs/facades/sign_service.h"
#include "platform/store/settings_watch.h"
#include "platform/time/event.h"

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
};

struct MonitorView {
    WatchedSign watched;
    bool isTracking = false;
    bool isConnected = false;

    // Of a sign. What was known last stays when the connection is lost.
    SignSetup setup;
    SignPlayStatus status;
    SignFrameStatus frame;
    int32_t effectPhase = 0;   // 1 on its way in, 2 held, 3 on its way out
    tag_LX_GRP_HDR effects{};  // of the frame

    std::optional<std::vector<SignReport>> report;  // of a service; none while it does not answer
};

class SignWatch {
public:
    // `changed` is called when there is something new to take, mostly in the thread that runs the watch.
    explicit SignWatch(std::function<void()> changed);

    void Run();  // until Stop, which a silent service may hold up
    void Stop() { m_stop.Set(); }

    void SelectSign(const WatchedSign& watched);  // ends tracking
    void Track(bool isTracking);
    void Reconnect();  // if it is not connected

    void SetVisible(bool isVisible);  // nothing is asked for while nobody looks

    // What is known, and true with the bulbs of a picture that was not taken before: they change places with `bulbs`.
    bool Take(MonitorView& view, platform::OutBytes& bulbs);

private:
    struct Wishes {
        bool connect = false;
        bool isVisible = true;
    };

    int Poll();  // gives the milliseconds until the next
    int PollSign();
    int PollService();
    void Connect();
    void Publish(bool withBulbs = false);
    void FollowCurrentSign();
    void Choose(const WatchedSign& watched);  // under the lock

    const std::function<void()> m_changed;

    std::mutex m_lock;
    Wishes m_wishes;
    MonitorView m_view;
    platform::OutBytes m_bulbs;
    bool m_areBulbsNew = false;

    // Of Run alone.
    CLxCmnSS m_signs;
    MonitorView m_known;
    platform::OutBytes m_received;
    platform::OutBytes m_last;

    platform::SettingsWatch m_current;
    platform::Event m_stop;
    platform::Event m_wake{platform::Event::Auto};
};

}  // namespace monitor
