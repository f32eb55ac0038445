// Effects as people choose them: a mode, for most a direction or shape, and a rate in steps a second.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace designer {

struct EffectMode {
    struct Direction {
        std::string name;
        int32_t effect;
    };

    std::string name;
    int rates;                          // the first so many of kEffectRates; 0 where a rate means nothing
    std::vector<Direction> directions;  // a single one without a name where there is nothing to choose

    bool HasChoice() const { return !directions.empty() && !directions[0].name.empty(); }
};
using EffectModes = std::vector<EffectMode>;

// The directions of a gradient are the masks, by name. Only some signs fade.
EffectModes EntryModes(const std::vector<std::string>& masks, bool canFade);
EffectModes HoldModes();
EffectModes ExitModes();

struct EffectPlace {
    int mode = -1;
    int direction = -1;
    bool operator==(const EffectPlace&) const = default;
};

// Unknown effects are at the first mode, as signs show them. A fade that is not offered is nowhere.
EffectPlace PlaceOf(const EffectModes& modes, int32_t effect, std::string_view mask = {});

inline constexpr std::array<uint32_t, 30> kEffectRates = {
    1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 17, 20, 24, 30, 34, 40, 48, 60, 68, 80, 96, 120, 137, 160, 192, 240};

int PlaceOfRate(int32_t delay, uint32_t multiplier);  // as frames store it; -1 for one that is not among them

}  // namespace designer
