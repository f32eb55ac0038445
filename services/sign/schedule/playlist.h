// The sequence as which a sign plays what its schedule has due.
#pragma once

#include <string>
#include <vector>

namespace signservice {

class SignBase;

// Its path. It includes these sequences, or is dark where there are none; empty when it cannot be written. It needs no
// room on the disk.
std::string WritePlaylist(const SignBase& sign, const std::vector<std::string>& sequences);

}  // namespace signservice
