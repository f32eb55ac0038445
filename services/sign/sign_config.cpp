#include "services/sign/sign_config.h"

#include <algorithm>
#include <numeric>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace signservice {

namespace {

using platform::Format;

constexpr uint32_t kMostBufferFrames = 5000;
constexpr uint32_t kMostFramesPerSecond = 1000;

void ReadList(const CLxRegistry& settings, const char* name, uint32_t output, std::span<uint32_t> numbers) {
    std::string text;
    if (settings.GetRegistryString(Format("%s%u", name, output), text)) ReadNumberList(text, numbers);
}

// The lists of the first output are read with the size of the sign.
void ReadOutputs(const CLxRegistry& settings, SignConfig& config) {
    for (uint32_t number = 1; number <= config.outputCount; ++number) {
        SignConfig::Output& output = config.outputs[number - 1];
        if (number > 1) {
            ReadList(settings, "RowList", number, output.rowList);
            ReadList(settings, "ColList", number, output.columnList);
        }
        output.sections[0] = std::accumulate(output.columnList.begin(), output.columnList.end(), 0u);
        ReadList(settings, "Section", number, output.sections);
    }
}

// Cards take bit planes in words of 16 columns.
uint32_t WholeColumns(const SignConfig& config) {
    const uint32_t columns = std::clamp(config.columns, 1u, kMaxColumns);
    return IsPacked(config.color) ? columns : (columns + 15) / 16 * 16;
}

}  // namespace

SignConfig ReadSignConfig(std::string_view sign) {
    SignConfig config;
    CLxRegistry::GetSignConfigEx(sign, {.rows = &config.rows,
                                        .columns = &config.columns,
                                        .color = &config.color,
                                        .pixelTech = &config.pixelTech,
                                        .device = &config.device,
                                        .rowList = config.outputs[0].rowList,
                                        .columnList = config.outputs[0].columnList,
                                        .epldFile = &config.epldFile,
                                        .dodeType = &config.dodeType,
                                        .outputs = &config.outputCount,
                                        .firstOutput = &config.firstOutput,
                                        .orientation = &config.orientation});
    config.rows = std::clamp(config.rows, 1u, kMaxRows);
    config.columns = WholeColumns(config);
    config.outputCount = std::clamp<uint32_t>(config.outputCount, 1, config.outputs.size());

    int signNumber = 0, rtdInput = 0, bufferFrames = 100, powerFailCount = 1;
    CLxRegistry::GetAdvSignConfig(sign, {.signNumber = &signNumber,
                                         .rtdInput = &rtdInput,
                                         .bufferFrames = &bufferFrames,
                                         .defaultSequence = &config.defaultSequence,
                                         .powerFailState = &config.playsAfterPowerFailure,
                                         .powerFailSchedule = &config.powerFailSchedule,
                                         .powerFailSequence = &config.powerFailSequence,
                                         .powerFailMode = &config.powerFailMode,
                                         .powerFailCount = &powerFailCount,
                                         .ravexPort = &config.videoLinkPort,
                                         .runTimeLogging = &config.logsPlays,
                                         .maxFrameRate = &config.maxFrameRate});
    config.signNumber = signNumber;
    config.rtdInput = rtdInput;
    config.bufferFrames = std::clamp<uint32_t>(bufferFrames, 8, kMostBufferFrames);
    config.powerFailCount = powerFailCount;
    config.maxFrameRate = config.maxFrameRate ? std::min(config.maxFrameRate, kMostFramesPerSecond) : 30;

    std::array<int, 4> gammas;
    std::ranges::copy(config.gammas, gammas.begin());
    CLxRegistry::GetSignRavexConfig(sign, {.dimmingGamma = &config.dimmingChangesGamma,
                                           .sunny = &gammas[0],
                                           .cloudy = &gammas[1],
                                           .duskDawn = &gammas[2],
                                           .night = &gammas[3]});
    std::ranges::copy(gammas, config.gammas.begin());

    CLxRegistry settings;
    if (settings.OpenMachineRegistryKey("Signs", sign)) {
        settings.GetRegistryDword("RTDDimmingInput", config.rtdDimmingInput);
        ReadOutputs(settings, config);
    }
    if (settings.OpenMachineRegistryKey("Signs")) {
        settings.GetRegistryDword("RunCommandThread", config.runsCommands);
        settings.GetRegistryDword("UseLastFrame", config.keepsLastFrame);
    }
    return config;
}

}  // namespace signservice
