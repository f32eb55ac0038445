// Which serial lines the machine has, and what they are called.
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/base/text.h"
#include "platform/link/serial.h"
#include "platform/store/settings.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Terminals with a device behind them. The kernel also lists places for chips that are not there: those are of type 0.
std::vector<std::string> SerialDevices() {
    std::vector<std::string> devices;
    std::error_code error;
    for (const fs::directory_entry& terminal : fs::directory_iterator("/sys/class/tty", error)) {
        if (!fs::exists(terminal.path() / "device", error)) continue;  // quick, and true of nearly all
        std::string type;
        std::ifstream(terminal.path() / "type") >> type;
        if (type != "0") devices.push_back("/dev/" + terminal.path().filename().string());
    }
    // ttyS2 before ttyS10
    std::ranges::sort(devices, {}, [](const std::string& device) { return std::pair(device.size(), device); });
    return devices;
}

// The socket at which a USB adapter is plugged in; empty for other devices.
std::string SocketOf(const std::string& device) {
    std::string socket;
    std::error_code error;
    for (const fs::directory_entry& link : fs::directory_iterator("/dev/serial/by-path", error)) {
        const std::string path = link.path();
        const bool isShorter = socket.empty() || std::pair(path.size(), path) < std::pair(socket.size(), socket);
        if (isShorter && fs::canonical(path, error) == device) socket = path;  // of several names always the same
    }
    return socket;
}

int NumberOf(const std::string& port) {
    return StartsWithNoCase(port, "COM") ? LeadingInt(port.substr(3)) : INT32_MAX;
}

}  // namespace

std::vector<std::string> SerialPorts() {
    auto map = SettingsKey::Create(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    if (!map) return {};
    std::vector<std::string> taken, present;
    for (const Setting& line : map->Values()) {
        const auto port = line.ToText();
        if (!port) continue;
        taken.push_back(Upper(*port));
        // A device that is unplugged keeps its name.
        if (std::error_code error; fs::exists(line.name, error)) present.push_back(*port);
    }
    for (std::string device : SerialDevices()) {
        if (const std::string socket = SocketOf(device); !socket.empty()) {
            const auto former = map->GetText(device);  // sockets had no names earlier
            if (former && !map->GetText(socket) && !map->SetText(socket, *former))
                std::ignore = map->DeleteValue(device);
            device = socket;
        }
        if (map->GetText(device)) continue;
        int number = 1;
        while (std::ranges::count(taken, "COM" + std::to_string(number))) ++number;
        taken.push_back("COM" + std::to_string(number));
        if (!map->SetText(device, taken.back())) present.push_back(taken.back());
    }
    std::ranges::stable_sort(present, {}, NumberOf);
    return present;
}

}  // namespace platform
