#include "apps/viewers/monitor/sign_watch.h"

#include <utility>

#include "libs/datafile/registry.h"

namespace monitor {

using platform::kForever;

namespace {

constexpr int kUsualPause = 100;  // milliseconds
constexpr int kLongestPause = 999;
constexpr int kReportPause = 200;

WatchedSign CurrentSign() {
    WatchedSign current;
    CLxRegistry::GetSignControlCurrent(current.service, current.sign);
    if (current.service == ".") current.service = "Local";
    return current;
}

}  // namespace

SignWatch::SignWatch(std::function<void()> changed)
    : m_changed(std::move(changed)),
      m_current(platform::Hive::User, CLxRegistry::BuildRegistryKey("Sign Control", "Current Sign"), true) {}

// --- Wishes of the window

void SignWatch::SelectSign(const WatchedSign& watched) {
    {
        std::lock_guard guard(m_lock);
        m_view.isTracking = false;
        Choose(watched);
    }
    m_wake.Set();
    m_changed();
}

void SignWatch::Track(bool isTracking) {
    {
        std::lock_guard guard(m_lock);
        m_view.isTracking = isTracking;
        if (isTracking) Choose(CurrentSign());
    }
    m_wake.Set();
    m_changed();
}

void SignWatch::Choose(const WatchedSign& watched) {
    if (watched.service.empty()) return;
    if (watched != m_view.watched) {
        const bool isTracking = m_view.isTracking;
        m_view = {};
        m_view.watched = watched;
        m_view.isTracking = isTracking;
        m_areBulbsNew = false;
    }
    m_wishes.connect = true;
}

void SignWatch::Reconnect() {
    {
        std::lock_guard guard(m_lock);
        if (m_view.isConnected) return;
        m_wishes.connect = true;
    }
    m_wake.Set();
}

void SignWatch::SetVisible(bool isVisible) {
    {
        std::lock_guard guard(m_lock);
        if (m_wishes.isVisible == isVisible) return;
        m_wishes.isVisible = isVisible;
    }
    m_wake.Set();
}

bool SignWatch::Take(MonitorView& view, platform::OutBytes& bulbs) {
    std::lock_guard guard(m_lock);
    view = m_view;
    if (m_areBulbsNew) std::swap(bulbs, m_bulbs);
    return std::exchange(m_areBulbsNew, false);
}

// --- The thread

void SignWatch::Run() {
    int pause = 0;
    while (platform::WaitAny({&m_stop, &m_wake, &m_current.Changed()}, pause) != 0) pause = Poll();
}

int SignWatch::Poll() {
    FollowCurrentSign();
    Wishes wishes;
    {
        std::lock_guard guard(m_lock);
        wishes = m_wishes;
        m_wishes.connect = false;
        m_known = m_view;
    }
    if (wishes.connect) Connect();
    if (!wishes.isVisible) return kForever;
    if (m_known.watched.IsService()) return PollService();
    return m_known.isConnected ? PollSign() : kForever;
}

void SignWatch::FollowCurrentSign() {
    if (!m_current.Changed().IsSet()) return;
    m_current.Arm();
    const WatchedSign current = CurrentSign();
    {
        std::lock_guard guard(m_lock);
        if (!m_view.isTracking || current == m_view.watched) return;
        Choose(current);
    }
    m_changed();
}

void SignWatch::Connect() {
    if (!m_known.watched.IsSign()) return;
    platform::Guard guard(CLxCmnSS::m_cs);
    m_known.isConnected =
        m_signs.ConnectService(m_known.watched.service) && m_signs.GetSignConfig(m_known.watched.sign, m_known.setup);
    m_last.SetBytes({});
    Publish();
}

int SignWatch::PollSign() {
    const std::string& sign = m_known.watched.sign;
    platform::Guard guard(CLxCmnSS::m_cs);

    m_known.isConnected = m_signs.GetSignStatus(m_known.watched.service, sign, m_known.status) &&
                          m_signs.GetFrameStatus(sign, m_known.frame);
    if (!m_known.isConnected) {
        Publish();
        return kForever;
    }
    platform::OutBytes effects;
    if (m_signs.GetEffectStatus(sign, m_known.effectPhase, effects)) effects.GetRecord(m_known.effects);

    int32_t millisecondsLeft = 0;
    const bool isNew = m_signs.GetBulb(sign, m_received, millisecondsLeft) && m_received.All() != m_last.All();
    if (isNew) std::swap(m_received, m_last);
    Publish(isNew);
    return millisecondsLeft > 0 && millisecondsLeft <= kLongestPause ? millisecondsLeft : kUsualPause;
}

int SignWatch::PollService() {
    platform::Guard guard(CLxCmnSS::m_cs);
    std::vector<std::string> signs;
    m_known.report.reset();
    m_known.isConnected = m_signs.GetSignList(m_known.watched.service, signs);
    if (m_known.isConnected) m_known.report.emplace();
    for (std::string& sign : signs) {
        SignReport report;
        m_signs.GetSignStatus(sign, report.status);
        m_signs.GetSignConfig(sign, report.setup);
        report.name = std::move(sign);
        m_known.report->push_back(std::move(report));
    }
    Publish();
    return kReportPause;
}

// What was asked for before another choice is of no use any more.
void SignWatch::Publish(bool withBulbs) {
    {
        std::lock_guard guard(m_lock);
        if (m_wishes.connect) return;
        m_known.isTracking = m_view.isTracking;
        m_view = m_known;
        if (withBulbs) m_areBulbsNew = m_bulbs.SetBytes(m_last.All());
    }
    m_changed();
}

}  // namespace monitor
