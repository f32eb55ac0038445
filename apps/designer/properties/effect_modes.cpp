/*
 * Builds the tables of modes that people can choose for entry, hold and exit, and finds the place
 * of a stored effect or rate in them. Small helpers turn runs of effect numbers into named
 * directions, and WithMovingModes adds the modes that entry and exit share. PlaceOf and
 * PlaceOfRate go the other way, from what a frame stores to list positions. The first mode of a
 * table is also where unknown effects end up, so its position matters.
 */
#include "apps/designer/properties/effect_modes.h"

#include <algorithm>
#include <initializer_list>

#include "libs/transitions/effects.h"
#include "platform/base/text.h"

namespace designer {
namespace {

// The first 18 rates end at 30 steps a second.
constexpr int kNone = 0, kSlow = 18, kAll = static_cast<int>(kEffectRates.size());  // rates

using Directions = std::vector<EffectMode::Direction>;

// Gives the names consecutive effect numbers, so their order must be that of the constants: with
// first effect 15, the fourth name gets 18.
Directions From(int32_t effect, std::initializer_list<const char*> names) {
    Directions directions;
    for (const char* name : names) directions.push_back({name, effect++});
    return directions;
}

// The empty name makes HasChoice false, which leaves the direction list empty and disabled.
Directions Only(int32_t effect) {
    return {{"", effect}};
}

Directions Sides(int32_t first) {
    return From(first, {"LEFT", "RIGHT", "UP", "DOWN"});
}

Directions SidesAndMiddle(int32_t first) {
    return From(first, {"LEFT", "RIGHT", "UP", "DOWN", "IN", "OUT", "CLOSE", "OPEN"});
}

EffectModes WithMovingModes(EffectModes modes) {
    // The diamonds are added one by one because their numbers do not continue the run of the other
    // eight: DOWN is 18, but DIAMOND IN is 51.
    Directions wand = SidesAndMiddle(kTransWandLeft);
    wand.push_back({"DIAMOND OUT", kTransWandDiamondOut});
    wand.push_back({"DIAMOND IN", kTransWandDiamondIn});
    const EffectModes moving = {
        {"VENETIAN", kSlow, Sides(kTransVenetianLeft)},
        {"ROLL", kAll, Sides(kTransRollLeft)},
        {"SCROLL", kAll, Sides(kTransScrollLeft)},
        {"WAND", kAll, wand},
        {"UNVEIL", kAll, SidesAndMiddle(kTransUnveilLeft)},
        {"ZOOM", kSlow,
         From(kTransZoomTopOut, {"TOP OUT", "CENTER OUT", "BOTTOM OUT", "TOP IN", "CENTER IN", "BOTTOM IN"})},
        {"PAGETURN", kAll, From(kTransPageturnBottomLeft, {"BOTTOM LEFT", "BOTTOM RIGHT", "TOP LEFT", "TOP RIGHT"})},
        {"SPLICE", kAll, From(kTransSpliceNarrow, {"VERTICAL NARROW", "VERTICAL WIDE"})},
        {"SLOT MACHINE", kAll, Only(kTransSlotMachine)},
        {"RADAR", kSlow, Only(kTransRadar)},
        {"KALEIDOSCOPE", kSlow,
         From(kTransKaleidoscopeLargeDiamond, {"LARGE DIAMOND", "SMALL DIAMOND", "SPIRAL", "ZIGZAG", "DIAGONAL"})},
    };
    // The shared modes go behind those of the caller, which keeps the caller's first mode at place
    // 0 as the fallback of PlaceOf.
    modes.insert(modes.end(), moving.begin(), moving.end());
    return modes;
}

}  // namespace

EffectModes EntryModes(const std::vector<std::string>& masks, bool canFade) {
    EffectModes modes =
        WithMovingModes({{"CHANGE", kNone, Only(kTransChange)}, {"COALESCE", kSlow, Only(kTransCoalesce)}});
    Directions gradients;
    // All masks share one effect number and differ by name alone. Without masks, a single nameless
    // direction keeps the gradient available.
    for (const std::string& mask : masks) gradients.push_back({mask, kTransGradient});
    modes.push_back({"GRADIENT", kAll, masks.empty() ? Only(kTransGradient) : gradients});
    if (canFade) modes.push_back({"Fade", kAll, Only(kTransFade)});
    return modes;
}

EffectModes HoldModes() {
    return {
        {"STEADY", kNone, Only(0)},
        {"TWINKLE", kSlow, Only(kHoldTwinkle)},
        {"FLASH", kSlow, From(kHoldFlashOff, {"OFF", "ON", "INVERT"})},
        {"BIJOU", kSlow, From(kHoldBijouCW, {"Clockwise", "Counterclockwise", "Double CW", "Double CCW"})},
    };
}

EffectModes ExitModes() {
    return WithMovingModes({{"STAY", kNone, Only(kTransChange)},
                            {"BLANK", kNone, Only(kTransBlank)},
                            {"DISSOLVE", kSlow, Only(kTransCoalesce)}});
}

// Modes are searched in order and the first match wins. A gradient whose mask is not in the list
// counts as unknown and goes to the first mode.
EffectPlace PlaceOf(const EffectModes& modes, int32_t effect, std::string_view mask) {
    for (size_t mode = 0; mode < modes.size(); ++mode) {
        const Directions& directions = modes[mode].directions;
        const auto isMeant = [&](const EffectMode::Direction& direction) {
            // The mask counts only where the directions are masks. In a table without masks, the
            // effect number is enough.
            const bool isMask = effect == kTransGradient && modes[mode].HasChoice();
            return direction.effect == effect && (!isMask || platform::EqualNoCase(direction.name, mask));
        };
        const auto found = std::ranges::find_if(directions, isMeant);
        if (found != directions.end()) return {static_cast<int>(mode), static_cast<int>(found - directions.begin())};
    }
    return effect == kTransFade ? EffectPlace{} : EffectPlace{0, 0};
}

// --- Rates

// Not every rate can be read back from what it is stored as.
int PlaceOfRate(int32_t delay, uint32_t multiplier) {
    const auto isStored = [&](uint32_t rate) {
        uint32_t itsMultiplier = 0;
        return TransSpeedToDelay(rate, &itsMultiplier) == delay && itsMultiplier == std::max(multiplier, 1u);
    };
    // The stored values are first turned back into a rate. If that is not in the table, each rate
    // is converted the way frames store it and compared, with a multiplier of 0 taken as 1.
    auto found = std::ranges::find(kEffectRates, TransDelayToSpeed(delay, multiplier));
    if (found == kEffectRates.end()) found = std::ranges::find_if(kEffectRates, isStored);
    return found == kEffectRates.end() ? -1 : static_cast<int>(found - kEffectRates.begin());
}

}  // namespace designer
