#include "platform/link/machines.h"

#include <charconv>

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/stat.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"

namespace platform {
namespace {

constexpr char kNetwork[] = "Software\\Tavrion\\Orvid\\V5.0\\Network";
constexpr char kMachines[] = "Software\\Tavrion\\Orvid\\V5.0\\Network\\Machines";
constexpr uint32_t kFirstPort = 47000;

uint16_t PortOf(uint16_t interfaceNumber) {
    return static_cast<uint16_t>(ReadNumber(Hive::Machine, kNetwork, "Port").value_or(kFirstPort) + interfaceNumber);
}

}  // namespace

bool IsHost(const std::string& text) {
    unsigned char address[sizeof(in6_addr)];
    return inet_pton(AF_INET, text.c_str(), address) == 1 || inet_pton(AF_INET6, text.c_str(), address) == 1;
}

std::optional<MachineAddress> AddressOfMachine(std::string_view name, uint16_t interfaceNumber) {
    auto host = ReadText(Hive::Machine, kMachines, name);
    if (!host) return {};
    return MachineAddress{*host, PortOf(interfaceNumber)};
}

std::vector<std::string> KnownMachines() {
    std::vector<std::string> names;
    if (const auto machines = SettingsKey::Open(Hive::Machine, kMachines))
        for (const Setting& machine : machines->Values()) names.push_back(machine.name);
    return names;
}

void SetAddressOfMachine(std::string_view name, std::string_view host) {
    auto machines = SettingsKey::Create(Hive::Machine, kMachines);
    if (machines) host.empty() ? machines->DeleteValue(name) : machines->SetText(name, host);
}

MachineAddress OwnAddress(uint16_t interfaceNumber) {
    return {ReadText(Hive::Machine, kNetwork, "Address").value_or("0.0.0.0"), PortOf(interfaceNumber)};
}

std::optional<CallKey> ReadCallKey() {
    OwnedFd file(open((RootFolder() / "calls.key").c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
    struct stat status;
    if (!file || fstat(*file, &status) || !S_ISREG(status.st_mode)) return {};
    if ((status.st_mode & 077) || (status.st_uid != geteuid() && status.st_uid != 0)) return {};

    char text[128];
    ssize_t size = read(*file, text, sizeof text);
    std::string_view digits = size > 0 ? Trim({text, static_cast<size_t>(size)}) : std::string_view();
    CallKey key;
    if (digits.size() != key.size() * 2) return {};
    for (size_t i = 0; i < key.size(); ++i) {
        const char* pair = digits.data() + 2 * i;
        if (std::from_chars(pair, pair + 2, key[i], 16).ptr != pair + 2) return {};
    }
    return key;
}

}  // namespace platform
