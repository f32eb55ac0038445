// What the commands of groups do to each other on a sign.
#pragma once

#include "services/group/wire/frame.h"

namespace groupservice {

// A sequence that plays some times: whoever was away then doesn't play it later, and nobody plays it twice.
bool HasEnd(const CGsFramePacket& command);

// It empties the sign, which doesn't matter any more once a sequence with an end has played after it.
bool IsEmptying(const CGsFramePacket& command);

// Live data, windows, brightness and clocks stand apart from what plays.
bool IsAboutPlaying(const CGsFramePacket& command);

// Whether a sign that has done the newer one stands as if it had never been told the older one.
bool LeavesNothingOf(const CGsFramePacket& newer, const CGsFramePacket& older);

// Whether a sign that does the late one after the newer one has to do the newer one again.
bool MayUndo(const CGsFramePacket& late, const CGsFramePacket& newer);

}  // namespace groupservice
