/*
 * Turns a request that the card may finish later into a call that waits for it, up to a limit, and
 * gives one result.
 */
#include "services/sign/card/card_control.h"

#include <algorithm>

#include "platform/service/console.h"
#include "services/sign/sign_base.h"

namespace signservice {

platform::Error DriverIoctl(platform::Device card, uint32_t code, std::span<const std::byte> data,
                            std::span<std::byte> reply, int milliseconds, size_t* count) {
    if (count) *count = 0;
    platform::DeviceRequest request;
    const platform::Error started = card.Control(code, data, reply.size(), request);
    if (started != 0 && started != platform::kErrorIoPending) return started;
    if (started != 0 && !request.Done().Wait(milliseconds)) {
        request.Cancel();
        // The request may have ended just before the cancel. Then its own result and reply are
        // passed on, and only an aborted one counts as a timeout.
        if (request.Result() == platform::kErrorOperationAborted) return platform::kErrorTimeout;
    }
    std::ranges::copy(request.Reply(), reply.begin());
    if (count) *count = request.Reply().size();
    return request.Result();
}

int32_t LastReply(const platform::Device& card) {
    int32_t reply = 0;
    std::ignore = DriverIoctl(card, kCardGetLastError, {}, std::as_writable_bytes(std::span(&reply, 1)));
    return reply;
}

void TellStep(const SignBase& sign, std::string_view step) {
    std::string text(step);
    // Pads or cuts to eight characters, so a short step covers a longer one before it.
    text.resize(8, ' ');
    platform::ConsoleStatus(60, static_cast<int>(sign.Number()), text);
}

}  // namespace signservice
