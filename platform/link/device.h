// Devices, opened by their stored name ("\\.\Mavec_0"). A driver runs in the process of the service that uses it and
// registers its devices there; no other process sees them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "platform/base/error.h"
#include "platform/files/file.h"
#include "platform/time/event.h"

namespace platform {

class DeviceCall;
struct DeviceHandle;

// Follows one write or control from its start to its end; then it can follow another. It may also do so, or go away,
// while one is under way: a write is cancelled first, because its memory is lent, and a control goes on with its own
// copy of the data and tells nobody.
class DeviceRequest {
public:
    DeviceRequest() = default;
    ~DeviceRequest();
    DeviceRequest(const DeviceRequest&) = delete;
    DeviceRequest& operator=(const DeviceRequest&) = delete;

    // Manual: reset at the start and set at the end, but not for what was refused at once.
    Event& Done() { return m_done; }

    // Of the last one, as often as wanted.
    Error Result() const;                      // 996 while it is under way
    uint32_t Count() const;                    // bytes transferred; 0 unless it succeeded
    std::span<const std::byte> Reply() const;  // what a control gave back

    void Cancel();  // on return it has ended: with 995, or as it did before

private:
    friend class Device;
    friend class DeviceCall;

    void LetGo();

    Event m_done{Event::Manual};
    std::shared_ptr<DeviceCall> m_call;
};

// An open device. Copies are the same one: Close closes it for all of them, and the last one to go does so by itself.
// Once it is open, several threads may use it, also while one closes it.
class Device {
public:
    // 2 when there is no such device, 32 when another opener or this share mode stands in the way.
    Error Open(std::string_view name, Share share);
    void Close();  // all that was started through it has ended on return, with 995 what was under way
    bool IsOpen() const;

    // 0 when it is done, 997 when it is under way, anything else when it was refused.
    Error Write(std::span<const std::byte> data, DeviceRequest& request);  // lends the memory until the request's end
    Error Control(uint32_t code, std::span<const std::byte> data, size_t replySize, DeviceRequest& request);

private:
    Error Start(std::shared_ptr<DeviceCall> call, DeviceRequest& request);

    std::shared_ptr<DeviceHandle> m_handle;
};

}  // namespace platform
