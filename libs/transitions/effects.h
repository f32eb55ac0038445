// The effects that bring a frame onto a sign, animate it there and take it off again: their numbers, names, lengths
// and speeds, alike for everybody who plays, previews or edits frames.
#pragma once

#include <cstdint>
#include <string>

struct tag_LX_GRP_HDR;

// Entry and exit effects, as frames store them. An exit effect leads to a dark sign.
enum TransEffect : int32_t {
    kTransChange = 0,
    kTransBlank,
    kTransCoalesce,
    kTransVenetianLeft,
    kTransVenetianRight,
    kTransVenetianUp,
    kTransVenetianDown,
    kTransRollLeft,
    kTransRollRight,
    kTransRollUp,
    kTransRollDown,
    kTransScrollLeft,
    kTransScrollRight,
    kTransScrollUp,
    kTransScrollDown,
    kTransWandLeft,
    kTransWandRight,
    kTransWandUp,
    kTransWandDown,
    kTransWandIn,
    kTransWandOut,
    kTransWandClose,
    kTransWandOpen,
    kTransUnveilLeft,
    kTransUnveilRight,
    kTransUnveilUp,
    kTransUnveilDown,
    kTransUnveilIn,
    kTransUnveilOut,
    kTransUnveilClose,
    kTransUnveilOpen,
    kTransZoomTopOut,
    kTransZoomCenterOut,
    kTransZoomBottomOut,
    kTransZoomTopIn,
    kTransZoomCenterIn,
    kTransZoomBottomIn,
    kTransPageturnBottomLeft,
    kTransPageturnBottomRight,
    kTransPageturnTopLeft,
    kTransPageturnTopRight,
    kTransSpliceNarrow,
    kTransSpliceWide,
    kTransSlotMachine,
    kTransRadar,
    kTransKaleidoscopeLargeDiamond,
    kTransKaleidoscopeSmallDiamond,
    kTransKaleidoscopeSpiral,
    kTransKaleidoscopeZigzag,
    kTransKaleidoscopeDiagonal,
    kTransWandDiamondOut,
    kTransWandDiamondIn,
    kTransGradient,
    kTransFade,
    kTransEffectCount
};

// Hold effects; every other number is "Steady".
enum TransHold : int32_t {
    kHoldTwinkle = 31,
    kHoldFlashOff,
    kHoldFlashOn,
    kHoldFlashInvert,
    kHoldBijouCW,
    kHoldBijouCCW,
    kHoldBijouDblCW,
    kHoldBijouDblCCW,
};

// A number that is no effect has the name of the first one.
const char* TransEntryName(int32_t effect);
const char* TransHoldName(int32_t hold);
const char* TransExitName(int32_t effect);

// How many steps an effect takes at step size 1. 0 for effects that are done at once and for unknown ones.
uint32_t TransGetStepCount(int32_t effect, uint32_t rows, uint32_t cols);

// How many steps are displayed when each advances the effect by `stepSize`. At least one, for the picture has to come.
uint32_t TransDisplayedSteps(int32_t effect, uint32_t rows, uint32_t cols, uint32_t stepSize);

// Operators choose a speed in steps a second. Frames store it as a delay and a multiplier: one displayed step lasts
// delay + 4 ticks of 1/120 s and advances the effect by `multiplier` steps (1, 2, 4 or 8). The way back is lossy.
int32_t TransSpeedToDelay(uint32_t speed, uint32_t* multiplier);
uint32_t TransDelayToSpeed(int32_t delay, uint32_t multiplier);

// One line each on what a frame does when it enters, holds and leaves. Texts that are not wanted may be null.
void TransDescribeFrame(const tag_LX_GRP_HDR* header, std::string* entry, std::string* hold, std::string* exit);
