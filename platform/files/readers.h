// For whom a process uses its rights to files. A service works for all who operate it, and its account can read some
// files that none of them sees: its own, and passwords that the administrator gave to it alone.
#pragma once

#include <sys/stat.h>
#include <sys/types.h>

namespace platform {

// From now on File opens only what the members of the group can read, too, and no stored path changes what the suite
// keeps from them. What lies on other computers is for these to guard.
void ReadOnlyFor(gid_t group);
bool IsForReaders();

// Whether every operator of the computer has the right, which is given as that of strangers: S_IROTH.
bool OperatorsHave(const struct stat& about, mode_t right);

}  // namespace platform
