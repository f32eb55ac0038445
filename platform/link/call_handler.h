// What answers messages of calls, and where to find it when it is in this very process: such calls need no connection
// and run in the calling thread, so that a test with a driven clock goes alike each time.
//
//     request    u16 format (1), u16 procedure, then the parameters as marshal.h has them
//     reply      u32 result, then the parameters that return; nothing behind a result that the service did not give
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

inline constexpr uint16_t kCallFormat = 1;

class CallHandler {
public:
    virtual ~CallHandler() = default;

    // Appends the reply. False when no more calls are taken, or when nobody could have sent this message.
    virtual bool Handle(std::string_view request, std::string& reply) = 0;
};

void SetHandlerHere(std::string_view endpoint, std::weak_ptr<CallHandler> handler);
std::shared_ptr<CallHandler> HandlerHere(std::string_view endpoint);

}  // namespace platform
