// The settings of a computer that several people operate: each of them can damage these. The services keep a copy that
// the others can't change.
#pragma once

#include <cstdint>
#include <optional>

namespace platform {

void KeepSettings();

// Puts the copy in the place of damaged settings and gives when it was made; nothing when there is none.
// Services that start together find the same damage: the first one does it, and what they write from then on stays.
std::optional<int64_t> TakeBackSettings();

}  // namespace platform
