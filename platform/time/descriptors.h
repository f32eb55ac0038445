// Descriptors that can become ready while threads wait for something else.
#pragma once

#include <cstdint>
#include <functional>

namespace platform {

// Calls a function when its descriptor can be read or written: once for each Arm, in whatever thread learns of it
// first.
class WatchedDescriptor {
public:
    WatchedDescriptor(int descriptor, bool forWriting, std::function<void()> ready);
    ~WatchedDescriptor();
    WatchedDescriptor(const WatchedDescriptor&) = delete;
    WatchedDescriptor& operator=(const WatchedDescriptor&) = delete;

    void Arm();

private:
    friend void TellDescriptors();

    bool Look();  // calls the function if the descriptor is ready
    void Tell();

    int m_descriptor;  // a copy, since a file can be watched only once under each number
    bool m_forWriting;
    bool m_isInSet = false;
    bool m_isArmed = false;
    std::function<void()> m_ready;
};

// Has the functions of all that are ready called. Costs nothing where none is watched.
void TellDescriptors();

}  // namespace platform
