// What sockets, pipes and serial lines share: a descriptor that never blocks, and waits for it that a stop event ends.
#pragma once

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"

namespace platform {

struct Line {
    explicit Line(OwnedFd open) : descriptor(std::move(open)) {}

    OwnedFd descriptor;
    DescriptorEvent readable{*descriptor};
    DescriptorEvent writable{*descriptor, true};
};

// 0 once the descriptor is ready, 995 when `stop` is set, 1460 when the moment came first.
Error Await(DescriptorEvent& ready, Event* stop, int64_t until);

// Sends all of it; what could not go out in time is lost. `write` gives what the system's own calls do.
template <class Write>
Error WriteAll(Line& line, const void* data, size_t size, Event* stop, int64_t until, Write write) {
    for (auto at = static_cast<const char*>(data); size;) {
        const ssize_t written = write(*line.descriptor, at, size);
        if (written >= 0) {
            at += written;
            size -= written;
        } else if (errno == EAGAIN) {
            if (Error error = Await(line.writable, stop, until)) return error;
        } else if (errno != EINTR) {
            return ErrorFromErrno(errno);
        }
    }
    return 0;
}

}  // namespace platform
