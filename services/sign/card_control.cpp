/*
 * Sends a control to the card with a limit on the wait, and pauses in a way that the end of the
 * sign or service cuts short.
 */
#include "services/sign/card_control.h"

#include <algorithm>

#include "platform/time/event.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

platform::Error DriverIoctl(platform::Device card, uint32_t code, std::span<const std::byte> data, int milliseconds,
                            std::span<std::byte> reply) {
    platform::DeviceRequest request;
    platform::Error error = card.Control(code, data, reply.size(), request);
    // Without a signal in time the error stays kErrorIoPending, and the reply is not touched.
    if (error == platform::kErrorIoPending && request.Done().Wait(milliseconds)) error = request.Result();
    if (error == 0) std::ranges::copy(request.Reply(), reply.begin());
    return error;
}

bool Pause(const CSign& sign, int milliseconds) {
    return platform::WaitAny({&sign.Service().exit, const_cast<platform::Event*>(&sign.stop)}, milliseconds) ==
           platform::kTimeout;
}
