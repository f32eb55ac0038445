/*
 * Builds the SignConfig of one sign from the registry. Values are read as they are stored and then
 * brought into range, so callers get sizes and counts they can use even from absurd settings.
 * Settings of the sign itself and those shared by all signs come from different keys.
 */
#include "services/sign/sign_config.h"

#include <algorithm>
#include <numeric>

#include "libs/datafile/registry.h"

namespace signservice {

namespace {

constexpr uint32_t kMostBufferFrames = 5000;
constexpr uint32_t kMostFramesPerSecond = 1000;

// Without a list of sections there is one, as wide as the output.
SignConfig::Output ReadOutput(std::string_view sign, int number) {
    SignOutputSettings settings;
    CLxRegistry::GetSignOutput(sign, number, settings);
    const uint32_t width = std::accumulate(settings.columnList.begin(), settings.columnList.end(), 0u);
    return {settings.rowList, settings.columnList, settings.sections.value_or(std::array<uint32_t, 16>{width})};
}

// Cards take bit planes in words of 16 columns.
uint32_t WholeColumns(const SignConfig& config) {
    const uint32_t columns = std::clamp(config.columns, 1u, kMaxColumns);
    // Clamped first, so adding 15 can't overflow. 88 columns become (88 + 15) / 16 * 16 = 96,
    // while 80 stay 80.
    return IsPacked(config.color) ? columns : (columns + 15) / 16 * 16;
}

}  // namespace

SignConfig ReadSignConfig(std::string_view sign) {
    SignConfig config;
    CLxRegistry::GetSignConfig(sign, config);
    CLxRegistry::GetAdvSignConfig(sign, config);
    CLxRegistry::GetSignRavexConfig(sign, config);
    config.rows = std::clamp(config.rows, 1u, kMaxRows);
    config.columns = WholeColumns(config);
    // Must come before the loop, which uses the count as an index into outputs.
    config.outputCount = std::clamp<uint32_t>(config.outputCount, 1, config.outputs.size());
    for (uint32_t i = 0; i < config.outputCount; ++i) config.outputs[i] = ReadOutput(sign, static_cast<int>(i + 1));
    config.bufferFrames = std::clamp(config.bufferFrames, 8u, kMostBufferFrames);
    // Zero counts as not set and gives 30, not the lowest rate.
    config.maxFrameRate = config.maxFrameRate ? std::min(config.maxFrameRate, kMostFramesPerSecond) : 30;

    CLxRegistry settings;
    if (settings.OpenMachineRegistryKey("Signs", sign))
        settings.GetRegistryDword("RTDDimmingInput", config.rtdDimmingInput);
    // The key above all signs: these two hold for each of them.
    if (settings.OpenMachineRegistryKey("Signs")) {
        settings.GetRegistryDword("RunCommandThread", config.runsCommands);
        settings.GetRegistryDword("UseLastFrame", config.keepsLastFrame);
    }
    return config;
}

}  // namespace signservice
