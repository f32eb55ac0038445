/*
 * A light reading goes from the card into a running average in the sign's dimming state, and the
 * photocell thread tells the card to dim anew when the mode changes or, in photocell mode, when
 * that average does. Commands go through a guarded queue: callers append to it, an event wakes the
 * second thread, and that one takes them from the front. Start makes the threads suspended, Resume
 * lets them go, and the sign's stop event ends their loops, so it has to be set before Wait can
 * succeed.
 */
#include "services/sign/sign_workers.h"

#include "platform/service/console.h"
#include "services/sign/card/card_control.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::kTicksPerMillisecond;
using platform::Ticks;

namespace {

constexpr int kPhotocellColumn = 70;
// A command due at 200,000 ms may run from 199,940 ms on.
constexpr int64_t kEarly = 60 * kTicksPerMillisecond;  // before the frame that a command belongs to
constexpr int64_t kMinute = 60'000 * kTicksPerMillisecond;
constexpr size_t kMostCommands = 1000;  // that wait; a video unit that does not answer takes its time with each

}  // namespace

bool SignWorkers::Start() {
    using platform::Priority;
    using platform::Thread;
    m_photocell = Thread(
        "photocell", [this] { PhotocellThread(); }, Thread::Suspended, Priority::Low);
    if (m_sign.Config().runsCommands)
        m_runCommand = Thread(
            "commands", [this] { RunCommandThread(); }, Thread::Suspended);
    return m_photocell.Exists();
}

void SignWorkers::Resume() {
    m_photocell.Resume();
    m_runCommand.Resume();
}

// Each join gets the whole time, so this can take twice `milliseconds`. When the first runs out,
// the second is not tried.
bool SignWorkers::Wait(int milliseconds) {
    return m_photocell.Join(milliseconds) && m_runCommand.Join(milliseconds);
}

// --- Photocell

// The average begins with the first reading, and gives a flash of light little weight.
void SignWorkers::ReadPhotocell() {
    std::byte reading;
    size_t count;
    if (DriverIoctl(m_sign.FrameGen().Card().Device(), kCardGetPhotocell, {}, {&reading, 1}, 333, &count) != 0 ||
        count == 0)
        return;
    const uint32_t light = std::min(std::to_integer<uint32_t>(reading), 127u);
    const auto dimming = m_sign.Dimming().Hold();
    // Division rounds down, so under a steady 127 a rising average comes to rest at 124: (124 * 3
    // + 127) / 4 is 124 again.
    dimming->photocell = std::exchange(m_hasReading, true) ? (dimming->photocell * 3 + light) / 4 : light;
}

void SignWorkers::PhotocellThread() {
    enum { Stop, Dimming };
    const auto tell = [this](const char* text) {
        platform::ConsoleStatus(kPhotocellColumn, static_cast<int>(m_sign.Number()), text);
    };
    platform::Event* const events[] = {&m_sign.stop, &m_sign.dimmingChanged};

    tell("Wait ");
    while (!m_sign.FrameGen().Card().IsReady())
        if (!m_sign.Pause(1000)) return tell("Done ");
    if (m_sign.Config().device.empty()) return tell("Done ");
    tell("Start");

    ReadPhotocell();
    uint32_t mode = 0, average = 0;  // as the sign was last dimmed by them
    const int patience = m_sign.Config().dodeType < 3 ? 60'000 : 5'000;
    for (;;) {
        const int event = WaitAny(events, patience);
        if (event == Stop) break;
        // Reset before the state is read: a change that comes later sets the event again, whereas
        // a later reset could swallow it.
        if (event == Dimming) m_sign.dimmingChanged.Reset();
        ReadPhotocell();

        const SignDimState dimming = *m_sign.Dimming().Hold();
        if (dimming.mode != mode || (mode == LX_DIM_PHOTOCELL && dimming.photocell != average)) {
            mode = dimming.mode;
            average = dimming.photocell;
            m_sign.FrameGen().Card().SetDimmingChanged();
        }
    }
    tell("Done ");
}

// --- Commands

void SignWorkers::AddTimedCommand(int64_t due, std::string_view commandLine) {
    if (!m_runCommand.Exists()) return;
    const auto commands = m_commands.Hold();
    if (commands->size() >= kMostCommands) return;
    commands->push_back({due, std::string(commandLine)});
    m_commandAdded.Set();
}

// The limit is that of RunDueCommands, so a command whose time has come stays, even while it waits
// behind a slow one.
void SignWorkers::TakeBackCommands() {
    const int64_t now = Ticks();
    std::erase_if(*m_commands.Hold(), [now](const TimedCommand& command) { return command.due > now + kEarly; });
}

void SignWorkers::DropCommands() {
    m_commands.Hold()->clear();
}

int64_t SignWorkers::RunDueCommands() {
    for (;;) {
        std::string line;
        {
            // The lock ends with this block, before the command runs, so a slow command holds up
            // nobody who adds or drops others.
            const auto commands = m_commands.Hold();
            const int64_t now = Ticks();
            if (commands->empty()) return now + kMinute;
            if (commands->front().due > now + kEarly) return commands->front().due - kEarly;
            line = std::move(commands->front().line);
            commands->pop_front();
        }
        m_sign.RunCommand(line);
        // Looked at after each command, so that a long queue does not delay the end. The 0 is a
        // moment long past, and the caller's next wait returns at once.
        if (m_sign.stop.IsSet()) return 0;
    }
}

void SignWorkers::RunCommandThread() {
    enum { Stop };
    platform::Event* const events[] = {&m_sign.stop, &m_commandAdded};
    for (int64_t next = 0;;) {
        const int event = platform::WaitAnyUntil(events, next);
        if (event == Stop) break;
        // Reset before the queue is looked at, so a command added during the round causes another
        // one.
        m_commandAdded.Reset();
        next = RunDueCommands();
    }
    platform::ConsoleStatus(75, static_cast<int>(m_sign.Number()), "Done ");
}

}  // namespace signservice
