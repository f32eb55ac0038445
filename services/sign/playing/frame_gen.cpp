#include "services/sign/playing/frame_gen.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>
#include <vector>

#include "services/sign/card/card_control.h"
#include "services/sign/events.h"
#include "services/sign/playing/frame_composer.h"
#include "services/sign/playing/picture_queue.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"
#include "services/sign/sign_workers.h"

namespace signservice {

using platform::kTicksPerMillisecond;
using platform::Ticks;

namespace {

constexpr int64_t kAhead = 333 * kTicksPerMillisecond;      // before a picture is needed, it is made
constexpr int64_t kLiveAhead = 10 * kTicksPerMillisecond;   // with live data, before the last moment for it
constexpr int64_t kWindowPoll = 10 * kTicksPerMillisecond;  // while another sign has still to tell what it shows
constexpr int64_t kDarkAtEnd = 200 * kTicksPerMillisecond;  // until it asks again what follows
constexpr int64_t kPatience = 5000 * kTicksPerMillisecond;  // with a sequence of which nothing more comes

}  // namespace

// What the thread works with.
class CFrameGen::Maker {
public:
    explicit Maker(CFrameGen& gen)
        : m_gen(gen),
          m_sign(gen.m_sign),
          m_queue(m_sign, m_sign.Counters(), PlanSettings{.maxFrameRate = m_sign.Config().maxFrameRate}.FramePeriod(),
                  gen.m_pictures),
          m_composer(m_sign, m_queue),
          m_windows(m_sign, gen.m_trace),
          m_card(m_sign, gen.m_card, m_queue),
          m_withoutWindows(m_sign.Config().FrameBytes()) {}
    ~Maker() { m_sign.stop.Set(); }  // for what it has beside

    void PrepareCard();
    void Play();
    void GoDark();

private:
    void TakeRequest();
    void TakeSteps();
    void Begin(bool isAtOnce);
    void ResetFrameTiming(bool isAtOnce);

    // These give the moment at which to look again; 0 is at once.
    int64_t ProduceFrames();
    int64_t ScheduleFrame();
    int64_t Compose();
    int64_t StayDark();

    void FollowWindow(int64_t change);
    void RepeatPicture(int64_t moment);
    void WriteFrame(std::span<std::byte> bulbs, const ShownPicture& picture, bool followsWindow);
    void WriteBlankFrame(int64_t time);
    void NoFrameIsShown();
    void StayDarkFor(int64_t time);
    std::span<const std::byte> Shown() const { return m_isWithoutWindows ? m_withoutWindows : m_queue.Last(); }

    CFrameGen& m_gen;
    CSign& m_sign;
    PictureQueue m_queue;
    FrameComposer m_composer;
    SignWindows m_windows;
    CardKeeper m_card;

    std::vector<std::byte> m_withoutWindows;  // the last picture, if there were any on it
    bool m_isWithoutWindows = false;
    bool m_wentDark = false;  // by itself, as nothing was left to show
    int64_t m_restUntil = 0;
    int64_t m_missingSince = 0;  // 0 while the loader brings what is needed
    bool m_isDark = false;       // and stays so until something is asked for
};

// --- What is asked for

void CFrameGen::Maker::TakeRequest() {
    bool isAtOnce, isBlank, isSelected;
    {
        const auto state = m_sign.State().Hold();
        state->events.newSequence.Reset();
        isAtOnce = state->isAtOnce;
        isBlank = state->current.IsBlank();
        isSelected = state->current.code == LX_PLAY_SEL_FRAME;
    }
    m_restUntil = m_missingSince = 0;
    m_isDark = false;
    if (isAtOnce) {
        m_wentDark = false;
        m_sign.Workers().TakeBackCommands();
        m_composer.TakeBackPlays();
    }
    if (isBlank) return;
    if (isSelected) {
        if (isAtOnce) return Begin(isAtOnce);
        if (m_composer.Select()) m_queue.EndHold();
        return;
    }
    ResetFrameTiming(isAtOnce);
}

void CFrameGen::Maker::Begin(bool isAtOnce) {
    if (isAtOnce) {
        m_queue.TakeBack();
        m_isWithoutWindows = false;  // that picture may have been among them
    }
    m_composer.Begin();
    m_queue.Begin();
}

void CFrameGen::Maker::ResetFrameTiming(bool isAtOnce) {
    Begin(isAtOnce);
    if (!m_sign.Config().keepsLastFrame) {
        std::ranges::fill(m_withoutWindows, std::byte{0});
        m_isWithoutWindows = true;
    }
    m_gen.m_starvedFrames = 0;
}

void CFrameGen::Maker::TakeSteps() {
    uint32_t steps;
    {
        const auto state = m_sign.State().Hold();
        steps = std::exchange(state->current.steps, 0);
        state->current.value += steps;  // from there a step back counts, also before that picture is on the sign
    }
    if (steps == 0) return;
    if (m_composer.Step(steps)) m_queue.EndHold();
}

// --- Pictures

void CFrameGen::Maker::PrepareCard() {
    TellStep(m_sign, "INIT");
    m_card.Start();
    m_sign.State().isPrepared.Set();
    m_sign.Pause(500);
    TellStep(m_sign, "GO");
}

void CFrameGen::Maker::Play() {
    PlayEvents& wakes = m_sign.State();
    for (int64_t lookAgain = 0;;) {
        const auto [dimmed, started, corrected] = m_card.Events();
        platform::Event* const events[] = {&m_sign.stop,  &wakes.newSequence, &wakes.ringFilled,
                                           &m_gen.m_wake, m_queue.Ended(),    dimmed,
                                           started,       corrected};
        if (platform::WaitAnyUntil(events, lookAgain) == 0) return;
        wakes.ringFilled.Reset();
        m_gen.m_wake.Reset();
        m_card.Tend();  // takes seconds, so it comes before requests
        if (wakes.newSequence.IsSet()) TakeRequest();
        TakeSteps();
        const bool isBlank = m_sign.State()->current.IsBlank();
        lookAgain = isBlank ? StayDark() : ProduceFrames();
        lookAgain = std::min({lookAgain, m_queue.GivesUpAt(), m_card.SendDimming(), m_composer.LogPlays()});
    }
}

int64_t CFrameGen::Maker::ProduceFrames() {
    m_isDark = false;
    for (;;) {
        m_queue.TakeEnded();
        if (!m_queue.HasRoom()) return platform::kNever;
        if (const int64_t lookAgain = ScheduleFrame()) return lookAgain;
    }
}

// Makes the next picture when it is time for it: the next one of the sequence, or the last one again because one of the
// signs in its windows changes meanwhile, or the card has missed it.
int64_t CFrameGen::Maker::ScheduleFrame() {
    const int64_t now = Ticks();
    if (now < m_restUntil) return m_restUntil;
    const int64_t period = m_queue.FramePeriod();
    const int64_t last = m_queue.LastDue();
    const int64_t following = last + m_queue.Hold() - period;

    m_windows.Update();
    const int64_t windows = m_queue.Hold() >= 2 * period ? m_windows.NextChange(last, following) : following;
    const int64_t change = std::min(windows, m_queue.RepeatAt());
    const int64_t next = std::max(change, last + period);
    if (next - now > kWindowPoll && !m_windows.AreKnownUntil(next - period)) return now + kWindowPoll;
    if (next - now > kAhead) return m_windows.Exist() ? std::min(next - kAhead, now + kAhead) : next - kAhead;
    if (change < following && now + period <= following) {
        change < windows ? RepeatPicture(next) : FollowWindow(next);
        return 0;
    }
    const int64_t liveAhead = period + kLiveAhead;
    if (m_composer.ShowsLiveData() && next - now > liveAhead) return next - liveAhead;
    return Compose();
}

int64_t CFrameGen::Maker::Compose() {
    const std::span<std::byte> bulbs = m_queue.Next();
    const Composed next = m_composer.Next(Shown(), bulbs);
    if (next.kind != Composed::Missing) m_missingSince = 0;
    switch (next.kind) {
        case Composed::Picture:
            WriteFrame(bulbs, m_queue.Stamp(next.time), false);
            return 0;
        case Composed::Stays:
            m_queue.Prolong(next.time);
            return 0;
        case Composed::Missing:
            if (m_sign.State().newSequence.IsSet()) return Ticks();
            ++m_gen.m_starvedFrames;
            if (PerfSlot* counters = m_sign.Counters()) ++counters->framesStarved;
            if (!m_missingSince) m_missingSince = Ticks();
            if (Ticks() - m_missingSince > kPatience) m_sign.State()->AskAfterEnd(true);
            return Ticks() + kAhead;
        case Composed::Wait:
            return m_restUntil = Ticks() + next.time;
        case Composed::Nothing:
            StayDarkFor(next.time);
            return 0;
        case Composed::Over:
            StayDarkFor(kDarkAtEnd);
            m_sign.State()->AskAfterEnd(false);
            return 0;
    }
    return 0;
}

void CFrameGen::Maker::FollowWindow(int64_t change) {
    const std::span<std::byte> bulbs = m_queue.Next();
    std::memcpy(bulbs.data(), Shown().data(), bulbs.size());
    if (PerfSlot* counters = m_sign.Counters()) ++counters->windowFrames;
    WriteFrame(bulbs, m_queue.StampBetween(change), true);
}

// As the card had it, whatever comes next.
void CFrameGen::Maker::RepeatPicture(int64_t moment) {
    const std::span<std::byte> bulbs = m_queue.Next();
    std::memcpy(bulbs.data(), m_queue.Last().data(), bulbs.size());
    m_queue.StampBetween(moment);
    m_queue.Send();
}

// Transitions start from the picture without its windows.
void CFrameGen::Maker::WriteFrame(std::span<std::byte> bulbs, const ShownPicture& picture, bool followsWindow) {
    m_isWithoutWindows = m_windows.AreOpen();
    if (m_isWithoutWindows) std::memcpy(m_withoutWindows.data(), bulbs.data(), bulbs.size());
    m_windows.Draw(bulbs, picture, followsWindow);
    m_wentDark = m_wentDark && followsWindow;
    m_queue.Send();
}

void CFrameGen::Maker::WriteBlankFrame(int64_t time) {
    std::ranges::fill(m_queue.Next(), std::byte{0});
    m_queue.Stamp(time);
    m_isWithoutWindows = false;
    m_queue.Send();
    NoFrameIsShown();
}

void CFrameGen::Maker::NoFrameIsShown() {
    const auto state = m_sign.State().Hold();
    state->shown.frameNumber = state->shown.state = 0;
    state->shown.header = {};
}

// Other signs are still seen in the windows.
void CFrameGen::Maker::StayDarkFor(int64_t time) {
    if (m_wentDark) return m_queue.Prolong(time);
    const std::span<std::byte> bulbs = m_queue.Next();
    std::ranges::fill(bulbs, std::byte{0});
    WriteFrame(bulbs, m_queue.Stamp(time), false);
    NoFrameIsShown();
    m_wentDark = true;
}

// The last picture of a sequence that has ended by itself keeps its time, unless others are seen in it.
int64_t CFrameGen::Maker::StayDark() {
    const bool wasDark = std::exchange(m_isDark, true);
    if (!wasDark) m_gen.m_card.SetDimmingChanged();
    if (std::exchange(m_wentDark, false) && !m_isWithoutWindows) {
        m_composer.Begin();
        m_queue.Prolong(kStaysForEver);
    } else if (!wasDark || Ticks() >= m_queue.RepeatAt()) {
        m_queue.CancelWrites();
        ResetFrameTiming(true);
        WriteBlankFrame(kStaysForEver);
    }
    m_queue.TakeEnded();
    return m_queue.RepeatAt();
}

void CFrameGen::Maker::GoDark() {
    TellStep(m_sign, "Exit");
    m_queue.CancelWrites();
    m_queue.Begin();
    WriteBlankFrame(kStaysForEver);
    m_queue.Ended()->Wait(500);
    m_card.Close();
    TellStep(m_sign, "Done");
}

// --- CFrameGen

bool CFrameGen::Start() {
    using platform::Priority;
    m_thread = platform::Thread(
        "frames", [this] { FrmGenThread(); }, platform::Thread::Suspended,
        m_sign.Service().options.isRealTime ? Priority::High : Priority::Normal);
    return m_thread.Exists();
}

void CFrameGen::FrmGenThread() {
    ServiceContext& service = m_sign.Service();
    if (m_sign.stop.IsSet()) return;
    service.ReportThread("Starting", "FrmGen", m_sign.Name());
    try {
        Maker maker(*this);
        maker.PrepareCard();
        maker.Play();
        maker.GoDark();
    } catch (const std::bad_alloc&) {
        service.ReportStartError(kNoMemory, {"Frames", m_sign.Name()});
    }
    m_sign.stop.Set();
    service.ReportThread("Ending", "FrmGen", m_sign.Name());
}

uint32_t CFrameGen::StarvedFrames(bool reset) {
    return reset ? m_starvedFrames.exchange(0) : m_starvedFrames.load();
}

void CFrameGen::StepOn() {
    const auto state = m_sign.State().Hold();
    if (state->shown.state == PictureStep::Entry && !state->events.newSequence.IsSet()) return;
    ++state->current.steps;
    m_wake.Set();
}

}  // namespace signservice
