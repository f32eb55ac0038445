/*
 * Keeps a picture of the selected sign in m_state and passes orders to that sign. The timer calls
 * Poll, and Ask sends a question that runs Read; Read compares the sign's change counter with the
 * last known one and fetches the whole state only if they differ. Hear merges the reading into
 * m_state, while Miss notes that none came. Tell sends an order and, once it is answered, forgets
 * the known counter so that the next question reads everything. What belongs to one sign, such as
 * m_changes and m_framesAsked, has to be reset in Select.
 */
#include "apps/display/operated_sign.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace display {

using platform::Format;

namespace {

constexpr int kPause = 300;       // milliseconds between two questions
constexpr int kPatience = 5000;   // until the operator reads that the service is silent; slow lines take some
constexpr int kDefaultText = 40;  // characters of the path

std::string DefaultText(CLxCmnSS& signs, const std::string& sign) {
    std::string path;
    int32_t mode = 0, count = 0;
    if (!signs.GetDefaultSequence(sign, path, mode, count)) return signs.GetLastError();
    // The mode comes from the service and is used as an index, so one outside the table is shown
    // without a name.
    const bool hasName = mode >= 0 && mode < static_cast<int32_t>(kPlayModeNames.size());
    // The count appears only for the mode that uses it: with 5 times, ",5" follows the name of the
    // mode.
    return std::string("Default: ") + (hasName ? kPlayModeNames[static_cast<size_t>(mode)] : "") +
           (mode == LX_PLAY_NUM_TIMES ? Format(",%d", count) : "") + "   " +
           CLxFiles(path).GetAbbreviatedPath(kDefaultText);
}

}  // namespace

std::string QueueText(const LX_DISPLAY_QUEUE& entry) {
    switch (entry.nType) {
        case LX_DISPLAY_QUEUE::Sequence:
            return CLxFiles(entry.szSequence).GetFile();
        case LX_DISPLAY_QUEUE::WindowOpen:
            // nArg1 tells the two apart: 1 with window 2 gives "Open Win2", 0 gives "Close Win2".
            return Format("%s Win%d", entry.nArg1 ? "Open" : "Close", entry.nWindow);
        case LX_DISPLAY_QUEUE::WindowMove:
            return Format("Move Win%d", entry.nWindow);
        default:
            return {};
    }
}

OperatedSign::OperatedSign(Hears hears) : m_hears(std::move(hears)), m_poll([this] { Poll(); }) {
    m_poll.Start(kPause);
}

void OperatedSign::Select(const std::string& service, const std::string& sign) {
    if (service == m_service && sign == m_sign) return;
    m_service = service;
    m_sign = sign;
    m_state = {};
    // Two signs may have the same counter. If both stood at 7, Read would report no change and the
    // new sign would stay unknown.
    m_changes.reset();
    m_isAsked = false;
    // A new counter instead of a zero in the old one: callbacks of orders to the previous sign
    // still hold the old one and lower that, so this one cannot fall below zero.
    m_framesAsked = std::make_shared<int>();
    m_selected.Change();
    CLxRegistry::SetSignControlCurrent(service, sign);
    m_hears.changed(false);
    Poll();
}

void OperatedSign::SetVisible(bool isVisible) {
    if (std::exchange(m_isVisible, isVisible) == isVisible) return;
    m_changes.reset();  // a service that was started anew meanwhile counts anew
    Poll();
}

// --- How it stands

struct OperatedSign::Reading {
    int32_t changes = 0;
    std::optional<SignState> state;  // none while nothing has changed
    std::string faults;
};

bool OperatedSign::Read(CLxCmnSS& signs, const std::string& sign, std::optional<int32_t> known, Reading& reading) {
    if (!signs.GetChangeFlag(sign, reading.changes)) return signs.FailForSign(sign);
    // Read before the early return, so faults arrive with each answer, even when the counter has
    // not moved.
    signs.GetSignFaults(sign, reading.faults);
    // An empty known equals no number, so resetting m_changes is enough to force a full reading.
    if (reading.changes == known) return true;
    SignState& state = reading.state.emplace();
    state.isKnown = true;
    // Without setup or status the whole reading fails; the results of the calls further down are
    // not checked.
    if (!signs.GetSignConfig(sign, state.setup) || !signs.GetSignStatus(sign, state.play)) return false;
    // The second name is a reference to the sequence that GetSignStatus has just filled in. The
    // scheduled one is read into a string of its own, so that a playlist does not replace what is
    // on show.
    std::string sequence, &onShow = state.play.sequence;
    signs.GetSignSchedSeq(sign, state.play.schedule, sequence, state.lastFrame);
    if (!CLxCmnSS::IsPlaylist(sequence)) onShow = std::move(sequence);
    int32_t playsDefault = 0;
    signs.GetDefaultSeqFlag(sign, playsDefault);
    state.playsDefault = playsDefault != 0;
    state.defaultText = DefaultText(signs, sign);
    signs.GetQueue(sign, state.queue);
    return true;
}

// One question behind each order, even one that hangs: by it the operator reads that the service is silent.
void OperatedSign::Poll() {
    if (!IsSelected() || !m_isVisible) return;
    // After an order m_isAsked is false, so one question goes out even while an answer is still
    // awaited. Ask sets it again, and later ticks wait.
    if (!m_isAsked || !AwaitsService(&m_asker, m_service)) Ask();
}

void OperatedSign::Ask() {
    m_isAsked = true;
    AskService(
        m_selected, m_service,
        [sign = m_sign, known = m_changes](CLxCmnSS& signs, Reading& reading) {
            return Read(signs, sign, known, reading);
        },
        [this](Reading reading) { Hear(std::move(reading)); }, [this](const std::string& failure) { Miss(failure); },
        kPatience);
}

void OperatedSign::Hear(Reading reading) {
    // These three compare with the old picture and must be taken before it is replaced below.
    const bool isFirst = !m_state.isKnown;
    const bool wasSilent = !std::exchange(m_state.trouble, {}).empty();
    const bool areOtherFaults = m_state.faults != reading.faults;
    if (reading.state) {
        // Saved because the next line overwrites it. If the operator stepped from frame 3 to 5 and
        // an older reading still says 3, the count stays at 5 while such an order is open.
        const int32_t selected = m_state.play.count;
        m_state = std::move(*reading.state);
        m_changes = reading.changes;
        if (*m_framesAsked) m_state.play.count = selected;  // it was read before that was asked for
    }
    // Has to follow the assignment of the state, which carries no faults from Read and would empty
    // them.
    m_state.faults = std::move(reading.faults);
    if (reading.state || wasSilent || areOtherFaults) m_hears.changed(isFirst);
}

// What waited there may be gone when it comes back.
void OperatedSign::Miss(const std::string& why) {
    m_changes.reset();
    m_state.queue.clear();
    // The same failure, repeated with each poll, is announced once. The rest of the state stays as
    // last read.
    if (std::exchange(m_state.trouble, why) != why) m_hears.changed(false);
}

// --- What it is told

std::function<void(const std::string&)> OperatedSign::Failing(const std::string& what) const {
    // The name is taken when the order is given, so a late failure still names the sign it was
    // meant for.
    return [this, sign = Name(), what](const std::string& reason) {
        if (!reason.empty()) m_hears.failed({sign, what, reason});
    };
}

void OperatedSign::Tell(const std::string& what, Order order, Done done) {
    const auto hear = [this, done = std::move(done)](bool hasSucceeded) {
        // Comes before Poll, so that the question sent there reads the full state that the order
        // may have changed. This holds after a failed order, too.
        m_changes.reset();
        if (done) done(hasSucceeded);
        Poll();
    };
    AskService(
        &m_asker, m_service, [sign = m_sign, order = std::move(order)](CLxCmnSS& signs) { return order(signs, sign); },
        [hear] { hear(true); },
        [hear, failed = Failing(what)](const std::string& reason) { failed(reason), hear(false); });
    // Lets the next tick put one question behind this order without waiting for its answer.
    m_isAsked = false;
}

// It counts as selected at once, so that steps that follow each other quickly go on from there.
void OperatedSign::SelectFrame(const std::string& what, int32_t frame) {
    // With a last frame of 9, a step to 12 ends at 9 and a step to -1 at 0.
    frame = std::clamp(frame, 0, m_state.lastFrame);
    Tell(
        what, [frame](CLxCmnSS& signs, const std::string& sign) { return signs.SelectFrame(sign, frame); },
        [asked = m_framesAsked](bool) { --*asked; });
    // Lowered again by the callback above, whether the order succeeded or not. While it is above
    // zero, Hear keeps the frame chosen here.
    ++*m_framesAsked;
    m_state.play.count = frame;
    m_hears.changed(false);
}

void OperatedSign::Send(const std::string& what, SendKind kind, const std::string& path, PlayOrder order, Done done) {
    Tell(
        what,
        [=](CLxCmnSS& signs, const std::string& sign) {
            switch (kind) {
                case SendKind::Play:
                    return signs.PlayFile(sign, path, order.mode, order.count);
                case SendKind::Queue:
                    return signs.QueueSequence(sign, path, order.mode, order.count);
                case SendKind::SetDefault:
                    return signs.SetDefaultSequence(sign, path, order.mode, order.count);
            }
            // Reached only by a kind outside the three above, which then counts as a failed order.
            return false;
        },
        std::move(done));
}

}  // namespace display
