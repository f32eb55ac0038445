/*
 * Hands the pictures of a sign to its card ahead of time and keeps account of what becomes of
 * them. The slots form a ring: m_sent and m_ended count upwards, their remainder picks the slot,
 * and what lies between them is still on its way. Next, Stamp and Send work on the same slot, that
 * of m_sent, so they have to come in this order and once each for a picture. TakeEnded follows
 * behind, oldest first, and learns from the results whether the card keeps up. Times are chained:
 * m_clock plus m_hold is when the next picture is due, so whatever changes the hold moves all that
 * follow.
 */
#include "services/sign/playing/picture_queue.h"

#include <algorithm>

#include "driver/card/card_interface.h"
#include "platform/base/bytes.h"
#include "services/sign/card/card_control.h"
#include "services/sign/perf_counters.h"
#include "services/sign/sign_base.h"

namespace signservice {

using platform::Error;
using platform::kErrorIoPending;
using platform::kTicksPerMillisecond;
using platform::Ticks;

namespace {

constexpr int64_t kAtOnce = 2 * kTicksPerMillisecond;  // cards count in whole ones, and show a picture one early
constexpr int64_t kBeforeRepeat = 1000 * kTicksPerMillisecond;  // of a picture that the card refused
constexpr int64_t kPatience = 5000 * kTicksPerMillisecond;      // the driver alone would wait for half a minute
constexpr int64_t kTooLate = 500 * kTicksPerMillisecond;        // for a picture to have its time on the sign
constexpr int64_t kLost = 60'000 * kTicksPerMillisecond;
constexpr int64_t kRepeatAgain = 20'000 * kTicksPerMillisecond;  // of one that stays, to a card that may have gone

int64_t DueTime(std::span<const std::byte> frame) {
    return static_cast<int64_t>(platform::Load<FRAME_HEADER>(frame.data()).Time);
}

}  // namespace

PictureQueue::PictureQueue(const SignBase& sign, PerfSlot* counters, int64_t framePeriod, ShownPictures& pictures)
    : m_sign(sign),
      m_counters(counters),
      m_pictures(pictures),
      m_framePeriod(framePeriod),
      m_errors(sign),
      m_clock(Ticks()),
      m_hold(framePeriod) {
    for (FrameSlot& slot : m_slots) slot.frame.resize(sizeof(FRAME_HEADER) + sign.Config().FrameBytes());
}

PictureQueue::~PictureQueue() {
    // Send gave m_pictures spans into the frames of this queue, so they are withdrawn before the
    // frames go.
    for (int i = 0; i < kSlots; ++i) m_pictures.Remove(i);
    m_pictures.SetKnownUntil(platform::kNever);
}

void PictureQueue::SetCard(const platform::Device& card) {
    m_card = card;
    m_silentSince = 0;
    m_isLost = false;
    Repeat();
}

void PictureQueue::Repeat(int64_t pause) {
    m_sequence = 0;
    // With a period of 33 ms and no pause, the repeat is due in 66 ms. Without a card or a picture
    // only the numbering begins anew.
    if (m_card.IsOpen() && m_sent) m_repeatAt = Ticks() + 2 * m_framePeriod + pause;
}

bool PictureQueue::IsSeen() const {
    return m_card.IsOpen() ? !m_errors.IsInDoubt() : m_sign.Config().device.empty();
}

// --- Time

void PictureQueue::SetHold(int64_t time) {
    m_hold = time;
    m_pictures.SetKnownUntil(m_clock + time);
}

void PictureQueue::Prolong(int64_t time) {
    // A picture that has outstayed its hold is prolonged from now, not from the end it once had.
    // With a hold of 60 ms and not yet due, 500 more make 560.
    SetHold(std::max(m_hold, Ticks() - m_clock) + time);
}

void PictureQueue::EndHold() {
    SetHold(m_framePeriod);
    m_isEarly = true;
}

void PictureQueue::Begin() {
    // EndHold adds one period to this clock, so the next picture is due in 2 ms at the earliest,
    // or a full period after the last one if that is later.
    m_clock = std::max(m_clock, Ticks() + kAtOnce - m_framePeriod);
    EndHold();
    m_sequence = 0;
}

// --- Pictures

std::span<std::byte> PictureQueue::Next() {
    // Readers must lose this older picture before the caller draws over its bulbs.
    m_pictures.Remove(static_cast<int>(m_sent % kSlots));
    return std::span(At(m_sent).frame).subspan(sizeof(FRAME_HEADER));
}

std::span<const std::byte> PictureQueue::Last() const {
    // Adding kSlots before taking one away keeps the unsigned count from wrapping while nothing
    // has been sent.
    return std::span(m_slots[(m_sent + kSlots - 1) % kSlots].frame).subspan(sizeof(FRAME_HEADER));
}

ShownPicture PictureQueue::Stamp(int64_t time) {
    const int64_t now = Ticks();
    const int64_t earliest = now + (m_isEarly ? kAtOnce : m_framePeriod);
    m_clock = NextDue();
    // A picture due at 1733 ms but stamped at 5000 with a period of 33 moves to 5033 and counts as
    // 3300 ms late. After EndHold or Begin the same shift is not counted.
    if (m_clock < earliest) {
        if (m_counters && !m_isEarly) {
            ++m_counters->framesLate;
            m_counters->lateTime += static_cast<uint32_t>((earliest - m_clock) / kTicksPerMillisecond);
        }
        m_clock = earliest;
    }
    m_isEarly = false;
    m_hold = time;

    FrameSlot& slot = At(m_sent);
    platform::Store(slot.frame.data(), FRAME_HEADER{.Sequence = m_sequence, .Time = static_cast<uint64_t>(m_clock)});
    return {m_clock, m_sequence, std::span(slot.frame).subspan(sizeof(FRAME_HEADER))};
}

// Though it may be late, the next one is not.
ShownPicture PictureQueue::StampBetween(int64_t moment) {
    const int64_t end = NextDue();
    // With this hold, Stamp finds the picture due at the moment asked for. Afterwards the hold
    // becomes what is left until the old end, so the picture after it keeps its time, unless less
    // than a period is left.
    m_hold = std::max(moment - m_clock, m_framePeriod);
    const ShownPicture picture = Stamp(0);
    m_hold = std::max(end - m_clock, m_framePeriod);
    return picture;
}

void PictureQueue::Send() {
    FrameSlot& slot = At(m_sent);
    m_pictures.Add(static_cast<int>(m_sent % kSlots),
                   {m_clock, m_sequence, std::span(slot.frame).subspan(sizeof(FRAME_HEADER))}, m_clock + m_hold);
    ++m_sent;
    ++m_sequence;
    slot.refusal = 0;
    slot.isAtCard = m_card.IsOpen();
    // Set before the write, because a refusal replaces it with an earlier time through Repeat.
    m_repeatAt = slot.isAtCard ? m_clock + kRepeatAgain : platform::kNever;
    if (!slot.isAtCard) {
        QueueWrite(slot);
    } else if (const Error error = m_card.Write(slot.frame, slot.request); error && error != kErrorIoPending) {
        // A write refused at once will not be ended by the driver. Its event is set here, so that
        // TakeEnded meets it in its turn like the others.
        slot.refusal = error;
        slot.request.Done().Set();
        Repeat(kBeforeRepeat);
    }
    if (m_counters) {
        ++m_counters->framesWritten;
        m_counters->writesBuffered = static_cast<uint32_t>(m_sent - m_ended);
    }
}

// No faster than a card would.
void PictureQueue::QueueWrite(FrameSlot& slot) {
    m_lastEnd = std::max(m_clock, m_lastEnd + m_framePeriod);
    slot.request.Done().Reset();
    slot.timer.Start(m_lastEnd);
}

platform::Event* PictureQueue::Ended() {
    return m_ended == m_sent ? nullptr : &At(m_ended).request.Done();
}

int64_t PictureQueue::GivesUpAt() const {
    const FrameSlot& slot = m_slots[m_ended % kSlots];
    if (m_ended == m_sent || !slot.isAtCard) return platform::kNever;
    // The patience counts from the later of the two, so a picture written far ahead is not given
    // up before it was due, and those behind a stalled one get their own five seconds.
    return std::max(DueTime(slot.frame), m_lastTaken) + kPatience;
}

void PictureQueue::TakeEnded() {
    if (Ticks() >= GivesUpAt()) {
        FrameSlot& slot = At(m_ended);
        slot.request.Cancel();
        // A write given up here counts as silence of the card. If it ended before the cancel
        // reached it, its own result stands.
        if (slot.request.Result() == platform::kErrorOperationAborted) slot.refusal = platform::kErrorGeneralFailure;
    }
    // Stops at the first one still on its way, so a refused picture waits until those before it
    // have ended.
    for (platform::Event* ended = Ended(); ended && ended->IsSet(); ended = Ended()) {
        const FrameSlot& slot = At(m_ended++);
        m_lastTaken = Ticks();
        if (!slot.isAtCard) continue;
        const Error error = slot.refusal ? slot.refusal : slot.request.Result();
        if (error) m_sequence = 0;
        // The driver gives a card that has not answered another chance whenever somebody opens it.
        if (error == platform::kErrorGeneralFailure) {
            if (!m_silentSince) m_silentSince = Ticks();
            const bool refuses = LastReply(m_card) >= 0;  // as without its program; a silent one may come back with it
            m_isLost = Ticks() >= m_silentSince + (refuses ? kPatience : kLost);
            std::ignore = platform::Device().Open(m_sign.Config().device, platform::Share::Read);
        }
        if (error == platform::kErrorNotReady && m_card.IsOpen()) m_isLost = true;  // somebody has reset it
        m_errors.Add(error, m_card);
        if (!m_errors.IsInDoubt()) {
            // m_ended is already past this picture. One taken more than 500 ms late was not seen
            // in time, so only those after it count as seen.
            if (m_lastTaken > DueTime(slot.frame) + kTooLate) m_seen = m_ended;
            m_silentSince = 0;
            continue;
        }
        m_seen = m_ended;
        // While others are on their way, the repeat is left until the last of them has ended.
        if (m_ended == m_sent) Repeat(kBeforeRepeat);
    }
    if (m_counters) m_counters->writesBuffered = static_cast<uint32_t>(m_sent - m_ended);
}

// False for one that is on the sign, or was.
bool PictureQueue::IsTakenBack(FrameSlot& slot) {
    // The card never had a refused picture, so there is nothing to cancel.
    if (slot.refusal) return true;
    if (slot.isAtCard) {
        slot.request.Cancel();
        return slot.request.Result() == platform::kErrorOperationAborted;
    }
    slot.timer.Stop();
    return !slot.request.Done().IsSet();
}

// The latest first, so that the card never leaves one out.
void PictureQueue::TakeBack() {
    for (; m_sent != m_ended && IsTakenBack(At(m_sent - 1)); --m_sent)
        m_pictures.Remove(static_cast<int>((m_sent - 1) % kSlots));
    // The clock returns to the last picture that stays, so the next one follows that and not one
    // taken back. m_sequence is left alone here; Begin and CancelWrites set it to 0.
    if (m_sent) m_clock = DueTime(At(m_sent - 1).frame);
    // Otherwise, without a card, the next picture would queue behind the ends of those taken back.
    m_lastEnd = std::min(m_lastEnd, m_clock);
    TakeEnded();
}

void PictureQueue::CancelWrites() {
    TakeBack();
    platform::DeviceRequest request;
    // Flushed only after TakeBack, so that the pictures have been sorted into shown and taken back
    // before the card drops the rest.
    if (m_card.IsOpen()) std::ignore = m_card.Control(kCardFlushFrames, {}, 0, request);
    m_sequence = 0;
}

}  // namespace signservice
