/*
 * Tables the kinds of source that an input can have and the kinds of target that an output can
 * have. Each kind carries one function that lists values to offer and another that judges a given
 * value. A kind is found by its position in the table, and the templates give the functions their
 * counts and lower limits. Nothing is remembered between calls; only the serial ports are looked
 * up anew each time.
 */
#include "apps/shell/config/ports.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

namespace {

using platform::LeadingInt;

using Texts = std::vector<std::string>;

template <int kCount>
Texts Numbered(const char* name) {
    Texts texts;
    for (int number = 1; number <= kCount; ++number) texts.push_back(name + std::to_string(number));
    return texts;
}

// The first five numbers from each multiple of a step.
Texts SomeOfEach(int first, int last, int step) {
    Texts numbers;
    // With 1024, 31744 and 1024 this gives 1024 to 1028, 2048 to 2052 and so on up to 31748, since
    // `last` bounds the starts and not the numbers.
    for (int start = first; start <= last; start += step)
        for (int number = start; number < start + 5; ++number) numbers.push_back(std::to_string(number));
    return numbers;
}

Texts Nothing(std::string_view) {
    return {};
}
Texts Pipes(std::string_view) {
    return Numbered<16>("LXRTD");
}
Texts Inputs(std::string_view) {
    return Numbered<16>("RTD");
}
Texts IpSockets(std::string_view) {
    return SomeOfEach(1024, 31744, 1024);
}
Texts IpxSockets(std::string_view) {
    Texts sockets = SomeOfEach(17000, 32000, 1000);
    std::erase(sockets, "22000");  // it belongs to the suite's services
    return sockets;
}

bool IsAnything(std::string_view) {
    return true;
}
bool IsNumbered(std::string_view text, std::string_view name) {
    // COM3 passes and COM0 does not, because a number of 0 counts as none.
    return platform::StartsWithNoCase(text, name) && LeadingInt(text.substr(name.size())) != 0;
}
bool IsPort(std::string_view source) {
    return IsNumbered(source, "COM");
}
bool IsInput(std::string_view source) {
    return IsNumbered(source, "RTD");
}
template <int kLeast>
bool IsSocket(std::string_view source) {
    const int socket = LeadingInt(source);
    return socket >= kLeast && socket <= 32767;
}

}  // namespace

Texts PortsFor(std::string_view present) {
    Texts ports;
    LxGetAvailableComPorts(ports, present);
    // Case does not matter, so com3 is not added beside COM3.
    const auto isPresent = [&](const std::string& port) { return platform::EqualNoCase(port, present); };
    if (!present.empty() && std::ranges::none_of(ports, isPresent)) ports.emplace_back(present);
    return ports;
}

std::span<const PortKind> InputKinds() {
    // The position is the stored number, so the order must stay: 3 is FILE here but RTD INPUT for
    // an output.
    static constexpr PortKind kKinds[] = {
        {"NONE", "", Nothing, IsAnything},
        {"COM PORT", "PORT", PortsFor, IsPort},
        {"IPX SOCKET", "IPX", IpxSockets, IsSocket<16384>},
        {"FILE", "FILE", Nothing, IsAnything},
        {"NAMED PIPE", "PIPE", Pipes, IsAnything},
        {"OTHER", "OTHER", Nothing, IsAnything},
        {"IP SOCKET", "IP", IpSockets, IsSocket<1024>},
    };
    return kKinds;
}

std::span<const PortKind> OutputKinds() {
    static constexpr PortKind kKinds[] = {
        {"NONE", "", Nothing, IsAnything},
        {"COM PORT", "PORT", PortsFor, IsPort},
        {"IPX SOCKET", "IPX", IpxSockets, IsSocket<16384>},
        {"RTD INPUT", "RTD", Inputs, IsInput},
        {"IP SOCKET", "IP", IpSockets, IsSocket<1024>},
    };
    return kKinds;
}

}  // namespace shell
