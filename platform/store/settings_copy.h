// What the services of a computer do so that its settings outlive a damaged disk. Where several people operate it, each
// of them can damage these, too: the services keep a copy that the others can't change.
#pragma once

#include <cstdint>
#include <optional>

namespace platform {

// Soon after changes: one damaged sector could undo all that stands in their log alone.
void WriteBackSettings();

// Whether such a sector has done so. To be asked before they are written back, since nothing tells it then.
bool HaveSettingsLostChanges();

void KeepSettings();  // damaged ones take the place of no copy

// Puts the copy in the place of damaged settings and gives when it was made; nothing when there is none that is whole.
// Services that start together find the same damage: the first one does it, and what they write from then on stays.
std::optional<int64_t> TakeBackSettings();

}  // namespace platform
