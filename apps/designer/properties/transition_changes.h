// What a person has changed in how frames come, stay and go.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "common/frame_records.h"

namespace designer {

// Whatever has no value stays as each frame has it.
struct TransitionChanges {
    struct Effect {
        int32_t number;
        std::string mask;  // of a gradient
    };

    std::optional<Effect> entry = {};
    std::optional<uint32_t> entryRate = {};  // in steps a second
    std::optional<int32_t> hold = {};
    std::optional<uint32_t> holdRate = {};
    std::optional<uint32_t> holdTime = {};  // in ticks
    std::optional<int32_t> exit = {};
    std::optional<uint32_t> exitRate = {};

    void ApplyTo(tag_LX_GRP_HDR& header) const;
};

}  // namespace designer
