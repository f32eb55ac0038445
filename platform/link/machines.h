// How machines of the network find and trust each other. The machine settings map names to addresses:
//
//     Software\Tavrion\Orvid\V5.0\Network\Machines    North = "192.168.1.20"
//     Software\Tavrion\Orvid\V5.0\Network\Dialled     North = "10.8.0.2", only while a line leads there
//     Software\Tavrion\Orvid\V5.0\Network             Address = "0.0.0.0", Port = 47000
//
// `Address` is where this machine takes calls of others; an interface with the number n has the port `Port` + n. Calls
// between machines run over TLS 1.3 with the key that both have in the file "calls.key" of their root: 64 hexadecimal
// digits that no stranger can read. Without it no port is open and nobody is called.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct MachineAddress {
    std::string host;  // in numbers: "192.168.1.20"
    uint16_t port = 0;

    bool operator==(const MachineAddress&) const = default;
};

bool IsHost(const std::string& text);  // of such an address

std::optional<MachineAddress> AddressOfMachine(std::string_view name, uint16_t interfaceNumber);
std::vector<std::string> KnownMachines();

// In the local network, whatever lines are open; empty when there is none. An empty one takes it away.
std::string LocalAddress(std::string_view name);
void SetAddressOfMachine(std::string_view name, std::string_view host);

void SetDialledAddress(std::string_view name, std::string_view host);  // counts until it is taken away

MachineAddress OwnAddress(uint16_t interfaceNumber);

using CallKey = std::array<unsigned char, 32>;

inline constexpr char kCallKeyFile[] = "calls.key";

// Nothing when the file is missing or cannot be trusted; `refusal` then tells a person why, but for a missing one.
std::optional<CallKey> ReadCallKey(std::string* refusal = nullptr);

}  // namespace platform
