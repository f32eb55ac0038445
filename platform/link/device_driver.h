// What a driver implements to offer devices.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "platform/link/device.h"

namespace platform {

class DeviceDriver;

// One successful open.
struct DeviceHandle {
    explicit DeviceHandle(DeviceDriver& of) : driver(of) {}
    ~DeviceHandle() { Close(); }
    void Close();

    DeviceDriver& driver;
    std::atomic<bool> isClosed = false;
};

// A write or control as its driver sees it.
class DeviceCall {
public:
    DeviceCall(DeviceHandle& handle, std::span<const std::byte> lent);
    DeviceCall(DeviceHandle& handle, uint32_t code, std::span<const std::byte> data, size_t replySize);

    bool IsWrite() const { return m_isWrite; }
    uint32_t Code() const { return m_code; }                    // of a control
    std::span<const std::byte> Data() const { return m_data; }  // a write's is lent, and free after End
    std::span<std::byte> Reply() { return m_reply; }            // as long as the caller asked for
    const DeviceHandle* Handle() const { return m_handle; }     // tells openers apart; good until End
    void SetCount(uint32_t bytes) { m_count = bytes; }          // transferred, if it succeeds

    void End(Error result);  // for a call that its driver kept; once

private:
    friend class Device;
    friend class DeviceRequest;

    DeviceHandle* const m_handle;
    DeviceDriver& m_driver;
    const bool m_isWrite;
    const uint32_t m_code = 0;
    std::vector<std::byte> m_copy;
    std::span<const std::byte> m_data;
    std::vector<std::byte> m_reply;
    uint32_t m_count = 0;

    std::mutex m_lock;                   // of what follows
    DeviceRequest* m_request = nullptr;  // nobody when it was let go
    Error m_result = kErrorIoIncomplete;
};

class DeviceDriver {
public:
    virtual ~DeviceDriver() = default;

    virtual Error Open(Share share) = 0;
    virtual void Close(const DeviceHandle& handle) = 0;  // ends all calls of the handle before it returns

    // 997 when the driver keeps the call to End it later, else how it ended. A driver that keeps calls refuses those of
    // a handle that was closed meanwhile, with 6.
    virtual Error Start(std::shared_ptr<DeviceCall> call) = 0;
    virtual void Cancel(const DeviceCall& call) = 0;  // ends the call with 995 unless it has ended; it has on return
};

// Makes a device known by its name as long as it lives; when it goes, nobody has the device open any more. Of several
// with one name, the first is known.
class DeviceName {
public:
    DeviceName(std::string name, DeviceDriver& driver);
    ~DeviceName();
    DeviceName(const DeviceName&) = delete;
    DeviceName& operator=(const DeviceName&) = delete;

private:
    friend class Device;

    const std::string m_name;
    DeviceDriver& m_driver;
};

}  // namespace platform
