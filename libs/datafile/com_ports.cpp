#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

using platform::EqualNoCase;

bool CLxRegistry::GetSystemCommPort(std::vector<std::string>& ports) {
    CLxRegistryKey key;
    return key.OpenRegistryKey(platform::Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM") && key.GetStringArray(ports);
}

int LxGetAvailableComPorts(std::vector<std::string>& ports, std::string_view portToKeep) {
    std::vector<std::string> unsorted;
    CLxRegistry::GetSystemCommPort(unsorted);
    for (int number = 1; number <= 256; ++number) {
        const std::string name = "COM" + std::to_string(number);
        auto found = std::ranges::find_if(unsorted, [&](const std::string& port) { return EqualNoCase(port, name); });
        if (found == unsorted.end()) continue;
        ports.push_back(name);
        unsorted.erase(found);
    }
    ports.insert(ports.end(), unsorted.begin(), unsorted.end());

    const auto removeUsed = [&](const std::string& port) {
        if (!EqualNoCase(port, portToKeep)) std::erase(ports, port);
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
