/*
 * Keeps a MonitorView up to date by asking a service again and again, with one timer that sets the
 * time of the next question. Choose() starts afresh for another sign or service, Connect() begins
 * the questions, and Ask() decides which kind is due. Answers arrive in Hear(), Lose() or the
 * handler in AskReport(), and each of them starts the timer again, which keeps the chain going.
 * Hiding breaks the chain in Ask(), and SetVisible() takes it up again.
 */
#include "apps/viewers/monitor/sign_watch.h"

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/window/posted_calls.h"

namespace monitor {
namespace {

constexpr int kUsualPause = 100;  // milliseconds
constexpr int kLongestPause = 999;
constexpr int kReportPause = 200;
constexpr int kLostPause = 2000;
constexpr int kPatience = 3000;  // until people read that a service is silent

// Until somebody has selected one in the display program, what this computer has.
WatchedSign CurrentSign() {
    // A stored "." is turned into "Local", so that both spellings compare equal in Choose(). With
    // nothing stored, a computer with exactly one sign gives that sign; with none or several the
    // sign stays empty, which means the report of the whole service.
    WatchedSign current;
    CLxRegistry::GetSignControlCurrent(current.service, current.sign);
    if (current.service == ".") current.service = "Local";
    if (!current.service.empty()) return current;
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    return {"Local", signs.size() == 1 ? signs[0] : ""};
}

// Fails only when the signs cannot be listed; no signs at all is a success with an empty report.
// The results of the calls for a single sign are not looked at, so each listed sign gets its
// entry. The name is moved out last because the calls before it still use it.
bool ReportSigns(CLxCmnSS& signs, std::vector<SignReport>& reports) {
    std::vector<std::string> names;
    if (!signs.FindSigns(names)) return false;
    for (std::string& name : names) {
        SignReport& report = reports.emplace_back();
        signs.GetSignStatus(name, report.status);
        signs.GetSignConfig(name, report.setup);
        signs.GetSignFaults(name, report.faults);
        report.name = std::move(name);
    }
    return true;
}

}  // namespace

SignWatch::SignWatch(std::function<void(bool)> changed)
    : m_changed(std::move(changed)),
      m_pictures(std::make_shared<Pictures>()),
      m_next([this] { Ask(); }),
      m_current(platform::Hive::User, CLxRegistry::BuildRegistryKey("Sign Control", "Current Sign"), true),
      m_currentWatch(m_current.Changed(), [this] { FollowCurrentSign(); }) {}

std::span<const std::byte> SignWatch::Bulbs() const {
    return std::as_bytes(std::span(m_pictures->shown.Data(), m_pictures->shown.Size()));
}

// --- What to watch

void SignWatch::SelectSign(const WatchedSign& watched) {
    m_view.isTracking = false;
    Choose(watched);
}

void SignWatch::Track(bool isTracking) {
    m_view.isTracking = isTracking;
    Choose(isTracking ? CurrentSign() : WatchedSign());
}

void SignWatch::FollowCurrentSign() {
    // Armed before the setting is read, so that a change made just after the reading is still
    // noticed.
    m_current.Arm();
    const WatchedSign current = CurrentSign();
    if (m_view.isTracking && current != m_view.watched) Choose(current);
}

void SignWatch::Choose(const WatchedSign& watched) {
    // Posted rather than called, so that the listener runs after this method has finished and sees
    // the new view.
    platform::Post{&m_asker}([this] { m_changed(false); });
    // Track(false) comes here with an empty service: the flag has changed, but the sign watched so
    // far stays.
    if (watched.service.empty()) return;
    if (watched != m_view.watched) {
        const bool isTracking = m_view.isTracking;
        m_view = {};
        m_view.watched = watched;
        m_view.isTracking = isTracking;
        m_nextFaults = 0;
        // A question still on its way holds the former buffers and goes on writing there, not into
        // those of the new sign.
        m_pictures = std::make_shared<Pictures>();
    }
    Connect();
}

void SignWatch::Reconnect() {
    // A question that the service has not yet answered will settle the connection anyway, so no
    // second one is put behind it.
    if (!m_view.isConnected && !AwaitsService(&m_asker, m_view.watched.service)) Connect();
}

void SignWatch::SetVisible(bool isVisible) {
    if (std::exchange(m_isVisible, isVisible) == isVisible) return;
    if (isVisible && !AwaitsService(&m_asker, m_view.watched.service)) Ask();
}

// --- Asking

void SignWatch::Connect() {
    // A new topic comes before the new question, so that answers meant for the former choice are
    // not taken for this one.
    m_choice.Change();
    m_next.Stop();
    m_awaitsPicture = true;
    m_view.watched.IsSign() ? AskSign() : Ask();
}

void SignWatch::Ask() {
    m_next.Stop();
    // The timer is not started again here, so nothing more is asked until SetVisible(true).
    if (!m_isVisible) return;
    if (m_view.watched.IsService()) return AskReport();
    if (!m_view.watched.IsSign()) return;
    if (m_view.isConnected) return AskSign();
    // While the service still holds a question, this only looks again later instead of adding
    // another.
    AwaitsService(&m_asker, m_view.watched.service) ? m_next.StartOnce(kLostPause) : Connect();
}

struct SignWatch::Answer {
    SignSetup setup;  // another one may have been set up before the service started anew
    SignPlayStatus status;
    SignFrameStatus frame;
    int32_t effectPhase = 0;
    platform::OutBytes effects;
    bool isNewPicture = false;
    int32_t millisecondsLeft = 0;
};

void SignWatch::AskSign() {
    AskService(
        m_choice, m_view.watched.service,
        [sign = m_view.watched.sign, pictures = m_pictures, isFirst = m_awaitsPicture](CLxCmnSS& signs,
                                                                                       Answer& answer) {
            // These three must succeed, or the question fails and ends in Lose(). Effects and
            // picture may be lacking: without a picture, isNewPicture stays false and the last one
            // remains.
            if (!signs.GetSignStatus(sign, answer.status) || !signs.GetFrameStatus(sign, answer.frame) ||
                !signs.GetSignConfig(sign, answer.setup))
                return signs.FailForSign(sign);
            signs.GetEffectStatus(sign, answer.effectPhase, answer.effects);
            answer.isNewPicture = signs.GetBulb(sign, pictures->received, answer.millisecondsLeft) &&
                                  (isFirst || pictures->received.All() != pictures->shown.All());
            return true;
        },
        [this](Answer answer) { Hear(std::move(answer)); }, [this](const std::string& why) { Lose(why); }, kPatience);
}

void SignWatch::Hear(Answer answer) {
    if (!std::exchange(m_view.isConnected, true)) m_view.faults.clear();  // it was only silent
    m_view.setup = answer.setup;
    m_view.status = std::move(answer.status);
    m_view.frame = std::move(answer.frame);
    m_view.effectPhase = answer.effectPhase;
    AskFaults();
    answer.effects.GetRecord(m_view.effects);
    if (answer.isNewPicture) {
        // The new picture is shown, and the old buffer is free for the next question, which is not
        // asked before the timer started below.
        std::swap(m_pictures->shown, m_pictures->received);
        m_awaitsPicture = false;
    }
    const int32_t left = answer.millisecondsLeft;
    // With 40 ms left the next question comes after 40 ms. With 0, or with 1000, which is above
    // the longest pause, it comes after the usual 100.
    m_next.StartOnce(left > 0 && left <= kLongestPause ? left : kUsualPause);
    m_changed(answer.isNewPicture);
}

// Once a second: a service that starts knows them only after some time.
void SignWatch::AskFaults() {
    if (platform::Ticks() < m_nextFaults) return;
    m_nextFaults = platform::Ticks() + platform::kTicksPerSecond;
    AskService(
        m_choice, m_view.watched.service,
        [sign = m_view.watched.sign](CLxCmnSS& signs, std::string& faults) {
            return signs.GetSignFaults(sign, faults);
        },
        [this](std::string faults) { m_view.faults = std::move(faults); });
}

// What was known last stays, and people read that it is no longer so.
void SignWatch::Lose(const std::string& why) {
    m_view.isConnected = false;
    m_view.faults = why;
    // The first answer after this asks for the faults at once instead of waiting out the second.
    m_nextFaults = 0;
    m_next.StartOnce(kLostPause);
    m_changed(false);
}

void SignWatch::AskReport() {
    if (AwaitsService(&m_asker, m_view.watched.service)) return m_next.StartOnce(kReportPause);
    // Without a value the service did not answer, so it counts as not connected. An empty list is
    // an answer and leaves it connected.
    const auto hear = [this](std::optional<std::vector<SignReport>> report) {
        m_view.isConnected = report.has_value();
        m_view.report = std::move(report);
        m_next.StartOnce(kReportPause);
        m_changed(false);
    };
    AskService(
        m_choice, m_view.watched.service,
        [](CLxCmnSS& signs, std::vector<SignReport>& reports) { return ReportSigns(signs, reports); },
        [=](std::vector<SignReport> reports) { hear(std::move(reports)); }, [=](const std::string&) { hear({}); },
        kPatience);
}

}  // namespace monitor
