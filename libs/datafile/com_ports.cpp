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
        if (!platform::EqualNoCase(port, portToKeep)) std::erase(ports, port);
    };
    int type = 0;
    std::string source;
    for (int input = 1; input <= 16; ++input) {
        const bool isRead = CLxRegistry::GetInputParams(input, {.sourceType = &type, .source = &source});
        if (isRead && type == kSerialSource) removeUsed(source);
    }
    for (int output = 1; output <= 8; ++output) {
        const bool isRead = CLxRegistry::GetOutputParams(output, {.sourceType = &type, .source = &source});
        if (isRead && type == kSerialSource) removeUsed(source);
    }
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        if (CLxRegistry::GetAdvSignConfig(sign, {.ravexPort = &source}) && !source.empty()) removeUsed(source);
    }
    return static_cast<int>(ports.size());
}
