/*
 * Keeps what a sign plays in three stages: `request` is newest, then `taken`, then `current`.
 * Ask() replaces the request and wakes the loader, and Playing() looks through the stages in that
 * order. A handed-over picture puts what it interrupts into `covered`, from where Uncover() asks
 * for it again. Nothing here locks, so callers must hold the sign's lock.
 */
#include "services/sign/play_state.h"

#include <algorithm>
#include <random>
#include <utility>

namespace signservice {

namespace {

// What goes on after a picture that covers it for a while. What plays a number of times is over then.
PlayRequest Interrupted(const SLoaderState& state) {
    if (state.HasRequest()) return state.request.code != kNoRequest ? state.request : state.taken;
    PlayRequest playing = state.current;
    if (playing.isDefaultSequence) return {.code = LX_PLAY_STOP};
    if (playing.code == LX_PLAY_NUM_TIMES) return {.code = LX_PLAY_NEXT};
    // The position moves wholly into the steps: value 5 with 2 steps left becomes value 1 with 6,
    // and both lead to frame 7. A value of 0 counts as 1.
    if (playing.code == LX_PLAY_SINGLE_STEP) playing.steps += std::max(std::exchange(playing.value, 1), 1u) - 1;
    return playing;
}

}  // namespace

// Some readers take it for a signed number.
uint32_t FirstCount() {
    // Stays below 2^30, so at least 2^30 increments fit before the sign bit is reached.
    return std::random_device{}() >> 2;
}

void SLoaderState::Ask(PlayRequest next) {
    // Must come before `request` is overwritten, which Interrupted() reads. A second picture on
    // top of the first leaves `covered` as it is.
    if (next.IsHandedOver() && !Playing().IsHandedOver()) covered = Interrupted(*this);
    if (!next.IsHandedOver() && !next.isEnd) ++askCount;
    request = std::move(next);
    events.loaderWake.Set();
}

void SLoaderState::AskAfterEnd(bool isLost) {
    // With newSequence still set, the loader has already brought something else, and this end must
    // not skip it.
    if (!events.newSequence.IsSet() && !HasRequest())
        Ask({.code = LX_PLAY_NEXT, .isEnd = true, .isLost = isLost, .follows = true});
}

void SLoaderState::AskBeneath(PlayRequest next) {
    if (Playing().IsHandedOver())
        covered = std::move(next);
    else
        Ask(std::move(next));
}

void SLoaderState::Uncover(std::string_view by) {
    // A newer request for a sequence, or another program's picture, must not be undone by this
    // one.
    if (!Playing().IsHandedOver() || by != coveredBy) return;
    // Marked as an end so that askCount does not grow: going back is no new request.
    covered.isEnd = true;
    Ask(std::move(covered));
}

// What comes out of the queue is not known yet.
PlayRequest SLoaderState::Playing() const {
    const PlayRequest& next = request.code != kNoRequest ? request : taken;
    return next.code != kNoRequest && next.code != LX_PLAY_NEXT ? next : current;
}

bool SLoaderState::IsToBeReplaced() const {
    return Playing().file != current.file;
}

bool SLoaderState::IsFree() const {
    const PlayRequest playing = Playing();
    return playing.code == LX_PLAY_BLANK || playing.code == LX_PLAY_STOP || playing.isDefaultSequence ||
           schedule.IsDarkWith(playing.file);
}

void SLoaderState::ClearQueue() {
    queue.clear();
    CountNewSequence();
    events.loaderWake.Set();
}

std::string SLoaderState::NextQueued() const {
    const auto next = std::ranges::find(queue, PlayQueueEntry::Sequence, &PlayQueueEntry::kind);
    return next == queue.end() ? std::string() : next->file;
}

void SLoaderState::TakeQueued(size_t count) {
    for (; count > 0 && !queue.empty(); --count) {
        // Window changes take effect as they leave the queue, in their order among the sequences.
        if (queue.front().kind != PlayQueueEntry::Sequence) ChangeWindow(queue.front());
        queue.pop_front();
    }
    ++askCount;
    CountNewSequence();
}

void SLoaderState::ChangeWindow(const PlayQueueEntry& change) {
    // Windows count from 1: number 16 is element 15, and the caller must stay within 1 to 16.
    CSignWindow& window = windows[change.window - 1];
    if (change.kind == PlayQueueEntry::EnableWindow) {
        window.isEnabled = change.enable != 0;
    } else {
        window.row = change.row;
        window.column = change.column;
    }
}

}  // namespace signservice
