// A file whose lock belongs to whoever has it open, and ends with them, however they end.
#pragma once

#include <string_view>

#include "platform/base/descriptor.h"

namespace platform {

class LockFile {
public:
    // `kind` is the folder below the root.
    LockFile(const char* kind, std::string_view name);

    int Descriptor() const { return *m_file; }  // -1 when it cannot be opened
    bool TryLock();
    bool LockInTime();  // false when somebody has it for seconds
    void Unlock();

private:
    OwnedFd m_file;
};

}  // namespace platform
