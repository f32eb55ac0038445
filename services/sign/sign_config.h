// What the settings say of one sign.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "common/sign_types.h"

namespace signservice {

struct SignConfig {
    uint32_t rows = 64;
    uint32_t columns = 128;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;

    // How its card drives it: up to four outputs, each with rows and columns of its sections, filled up with zeros.
    struct Output {
        std::array<uint32_t, 32> rowList{};
        std::array<uint32_t, 64> columnList{};
        std::array<uint32_t, 16> sections{};
    };
    std::string device;  // "\\.\Mavec_0"; empty for a preview sign
    std::string epldFile;
    uint32_t dodeType = 0;
    uint32_t outputCount = 1;
    uint32_t firstOutput = 1;
    tag_LX_OUTPUT_ORIENTATION orientation = LX_OUTPUTS_VERTICAL;
    std::array<Output, 4> outputs{};

    uint32_t signNumber = 0;       // its address among real-time data
    uint32_t rtdInput = 0;         // the input that feeds it, 1 to 16
    uint32_t rtdDimmingInput = 0;  // the one that dims it
    uint32_t bufferFrames = 100;
    uint32_t maxFrameRate = 30;
    bool logsPlays = false;
    bool runsCommands = true;     // those in its sequences
    bool keepsLastFrame = false;  // new sequences come in over the last picture, not from the dark

    std::string defaultSequence;
    bool playsAfterPowerFailure = false;
    std::string powerFailSchedule;
    std::string powerFailSequence;
    tag_LX_PLAY_SEQ_MODE powerFailMode = LX_PLAY_CONTINUOUS;
    uint32_t powerFailCount = 1;

    std::string videoLinkPort;
    bool dimmingChangesGamma = false;
    std::array<uint32_t, 4> gammas{14, 15, 17, 18};  // sunny, cloudy, dusk and dawn, night; in tenths

    uint32_t BitsPerBulb() const { return PlanesOf(color); }
    bool IsQuad() const { return KindOf(color) == BulbKind::Quad; }
    operator SignSize() const { return {rows, columns, color}; }
    size_t FrameBytes() const { return BulbBytes(rows, columns, color); }
};

SignConfig ReadSignConfig(std::string_view sign);

}  // namespace signservice
