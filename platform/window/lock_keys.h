// Which lock keys of the keyboard are on.
#pragma once

#include <optional>

namespace platform {

struct LockKeys {
    bool isCapsOn = false;
    bool isNumOn = false;
    bool isScrollOn = false;
};

std::optional<LockKeys> ReadLockKeys();  // nothing where the desktop does not tell

}  // namespace platform
