/*
 * Chooses entry effects for new frames and fills in their headers.
 */
#include "apps/designer/document/new_headers.h"

#include <random>

#include "libs/datafile/graphic_frame.h"
#include "libs/transitions/effects.h"

namespace designer {

int32_t RandomTransition(tag_LX_PIXEL_TECH pixelTech) {
    thread_local std::minstd_rand random(std::random_device{}());
    const auto moves = [](int32_t effect) {
        return (effect >= kTransRollLeft && effect <= kTransScrollDown) ||
               (effect >= kTransUnveilLeft && effect <= kTransSlotMachine);
    };
    int32_t effect;
    // Reflective signs draw again until the effect is none of the moving ones; all others keep the
    // first draw.
    do effect = std::uniform_int_distribution<int32_t>(kTransCoalesce, kTransWandDiamondIn)(random);
    while (pixelTech == LX_REFLECTIVE && moves(effect));
    return effect;
}

void SetHeader(CLxGphFrame& frame, tag_LX_GRP_HDR header) {
    // The header came by value: these two fields of the frame are put into the copy before it
    // overwrites the frame's header.
    header.frame = frame.GphHdr()->frame;
    header.bulbMethod = frame.GphHdr()->bulbMethod;
    *frame.GphHdr() = header;
}

}  // namespace designer
