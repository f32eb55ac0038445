// What the settings say of one sign, brought to what a sign can be.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/datafile/configuration.h"

namespace signservice {

struct SignConfig : SignSettings, SignPlaySettings, VideoLinkSettings {
    struct Output {
        std::array<uint32_t, 32> rowList{};
        std::array<uint32_t, 64> columnList{};
        std::array<uint32_t, 16> sections{};
    };
    std::array<Output, 4> outputs{};

    uint32_t rtdDimmingInput = 0;  // the input that dims it
    bool runsCommands = true;      // those in its sequences
    bool keepsLastFrame = false;   // new sequences come in over the last picture, not from the dark

    uint32_t BitsPerBulb() const { return PlanesOf(color); }
    bool IsQuad() const { return KindOf(color) == BulbKind::Quad; }
    operator SignSize() const { return {rows, columns, color}; }
    size_t FrameBytes() const { return BulbBytes(rows, columns, color); }
};

SignConfig ReadSignConfig(std::string_view sign);

}  // namespace signservice
