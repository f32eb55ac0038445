/*
 * Copies the values that are set into one frame's header and leaves the other fields alone. A rate
 * becomes a delay and a multiplier, and is passed over where the effect can't use it, so the same
 * changes can go to frames with different effects.
 */
#include "apps/designer/properties/transition_changes.h"

#include "common/record_text.h"
#include "libs/transitions/effects.h"

namespace designer {
namespace {

// Effects that take few steps would be over before anyone has seen them.
bool TakesRate(int32_t effect, uint32_t rate) {
    const bool isShort = (effect >= kTransCoalesce && effect <= kTransVenetianDown) ||
                         (effect >= kTransRadar && effect <= kTransKaleidoscopeDiagonal);
    // A short effect takes 30 steps a second but not 31; kTransChange and kTransBlank take no rate
    // at all.
    return effect != kTransChange && effect != kTransBlank && (!isShort || rate <= 30);
}

}  // namespace

// Rates go by the effects that the frame has by then.
void TransitionChanges::ApplyTo(tag_LX_GRP_HDR& header) const {
    if (entry) {
        header.entryEffect = entry->number;
        if (entry->number == kTransGradient) SetFieldText(header.gradientMap, entry->mask);
    }
    if (hold) header.holdEffect = *hold;
    if (exit) header.exitEffect = *exit;

    uint32_t multiplier = 0;
    if (entryRate && TakesRate(header.entryEffect, *entryRate)) {
        header.entryDelay = TransSpeedToDelay(*entryRate, &multiplier);
        header.entryMultiplier = static_cast<uint16_t>(multiplier);
    }
    // Of a hold only the delay is stored; the multiplier is dropped.
    if (holdRate && header.holdEffect != 0) header.holdDelay = TransSpeedToDelay(*holdRate, &multiplier);
    if (holdTime) header.holdTime = *holdTime;
    if (exitRate && TakesRate(header.exitEffect, *exitRate)) {
        header.exitDelay = TransSpeedToDelay(*exitRate, &multiplier);
        header.exitMultiplier = static_cast<uint16_t>(multiplier);
    }
}

}  // namespace designer
