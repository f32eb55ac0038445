/*
 * Waits for a stop event or a descriptor and turns the index of whichever came into an error code.
 */
#include "platform/link/line.h"

namespace platform {

Error Await(DescriptorEvent& ready, Event* stop, int64_t until) {
    ready.Arm();
    Event* const events[] = {stop, &ready};
    switch (WaitAnyUntil(events, until)) {
        case 0:
            return kErrorOperationAborted;
        case 1:
            return 0;
        default:
            return kErrorTimeout;
    }
}

}  // namespace platform
