// What real-time data comes from and goes to, and what else is connected with serial ports.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/configuration.h"

namespace shell {

// The serial ports that nothing uses, and `present`, which may have been unplugged meanwhile.
std::vector<std::string> PortsFor(std::string_view present);

// A kind of source of an input, or of target of an output.
struct PortKind {
    std::string_view title;  // to choose it by
    std::string_view tag;    // for lists
    std::vector<std::string> (*offered)(std::string_view present);
    bool (*isRight)(std::string_view source);
};

// By their stored numbers.
std::span<const PortKind> InputKinds();
std::span<const PortKind> OutputKinds();

}  // namespace shell
