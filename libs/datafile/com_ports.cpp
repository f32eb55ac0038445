/*
 * Finds the serial ports that are still free: the machine's ports are added to the caller's list,
 * then those named by a serial input, a serial output or a sign's video link are erased. The port
 * to keep stays even when one of them uses it.
 */
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/link/serial.h"

bool CLxRegistry::GetSystemCommPort(std::vector<std::string>& ports) {
    const std::vector<std::string> found = platform::SerialPorts();
    ports.insert(ports.end(), found.begin(), found.end());
    return !found.empty();
}

int LxGetAvailableComPorts(std::vector<std::string>& ports, std::string_view portToKeep) {
    CLxRegistry::GetSystemCommPort(ports);
    const auto removeUsed = [&](const std::string& port) {
        if (platform::EqualNoCase(port, portToKeep)) return;
        // Empty entries stay, so one that the caller put in beforehand survives and counts in the
        // result.
        std::erase_if(ports,
                      [&](const std::string& free) { return !free.empty() && platform::EqualNoCase(free, port); });
    };
    for (int number = 1; number <= 16; ++number) {
        // Made anew for each number, so that an input that is not stored has source type 0 and not
        // that of the one before.
        InputSettings input;
        CLxRegistry::GetInputParams(number, input);
        if (input.sourceType == InputSettings::Serial) removeUsed(input.source);
    }
    for (int number = 1; number <= 8; ++number) {
        OutputSettings output;
        CLxRegistry::GetOutputParams(number, output);
        if (output.sourceType == OutputSettings::Serial) removeUsed(output.source);
    }
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        VideoLinkSettings link;
        CLxRegistry::GetSignRavexConfig(sign, link);
        removeUsed(link.videoLinkPort);
    }
    return static_cast<int>(ports.size());
}
