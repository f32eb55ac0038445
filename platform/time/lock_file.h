// A file whose lock belongs to whoever has it open, and ends with them, however they end.
#pragma once

#include <string_view>

namespace platform {

class LockFile {
public:
    // `kind` is the folder below the root.
    LockFile(const char* kind, std::string_view name);
    ~LockFile();
    LockFile(const LockFile&) = delete;
    LockFile& operator=(const LockFile&) = delete;

    int Descriptor() const { return m_descriptor; }  // -1 when it cannot be opened
    bool TryLock();
    void Lock();
    void Unlock();

private:
    int m_descriptor;
};

}  // namespace platform
