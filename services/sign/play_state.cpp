#include "services/sign/play_state.h"

#include <utility>

namespace signservice {

void SLoaderState::Ask(PlayRequest next) {
    ++askCount;
    request = std::move(next);
    events.loaderWake.Set();
}

void SLoaderState::AskAfterEnd(uint32_t code) {
    if (!events.newSequence.IsSet() && !HasRequest()) Ask({.code = code, .isEnd = true, .follows = true});
}

// What comes out of the queue is not known yet.
PlayRequest SLoaderState::Playing() const {
    const PlayRequest& next = request.code != kNoRequest ? request : taken;
    return next.code != kNoRequest && next.code != LX_PLAY_NEXT ? next : Current();
}

void SLoaderState::ClearQueue() {
    queue.clear();
    CountNewSequence();
}

void SLoaderState::ChangeWindow(const PlayQueueEntry& change) {
    CSignWindow& window = windows[change.window - 1];
    if (change.kind == PlayQueueEntry::EnableWindow) {
        window.isEnabled = change.enable != 0;
    } else {
        window.row = change.row;
        window.column = change.column;
    }
}

}  // namespace signservice
