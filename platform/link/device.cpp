#include "platform/link/device.h"

#include <algorithm>
#include <vector>

#include "platform/base/text.h"
#include "platform/link/device_driver.h"

namespace platform {
namespace {

std::mutex g_lock;
std::vector<const DeviceName*> g_names;

}  // namespace

DeviceName::DeviceName(std::string name, DeviceDriver& driver) : m_name(std::move(name)), m_driver(driver) {
    std::lock_guard guard(g_lock);
    g_names.push_back(this);
}

DeviceName::~DeviceName() {
    std::lock_guard guard(g_lock);
    std::erase(g_names, this);
}

void DeviceHandle::Close() {
    if (!isClosed.exchange(true)) driver.Close(*this);
}

DeviceCall::DeviceCall(DeviceHandle& handle, std::span<const std::byte> lent)
    : m_handle(&handle), m_driver(handle.driver), m_isWrite(true), m_data(lent) {}

DeviceCall::DeviceCall(DeviceHandle& handle, uint32_t code, std::span<const std::byte> data, size_t replySize)
    : m_handle(&handle),
      m_driver(handle.driver),
      m_isWrite(false),
      m_code(code),
      m_copy(data.begin(), data.end()),
      m_data(m_copy),
      m_reply(replySize) {}

void DeviceCall::End(Error result) {
    std::lock_guard guard(m_lock);
    m_result = result;
    if (m_request) m_request->m_done.Set();
}

DeviceRequest::~DeviceRequest() {
    LetGo();
}

Error DeviceRequest::Result() const {
    if (!m_call) return 0;
    std::lock_guard guard(m_call->m_lock);
    return m_call->m_result;
}

uint32_t DeviceRequest::Count() const {
    return m_call && Result() == 0 ? m_call->m_count : 0;
}

std::span<const std::byte> DeviceRequest::Reply() const {
    if (!m_call) return {};
    const std::span<const std::byte> reply(m_call->m_reply);
    return reply.first(std::min<size_t>(Count(), reply.size()));
}

void DeviceRequest::Cancel() {
    if (Result() == kErrorIoIncomplete) m_call->m_driver.Cancel(*m_call);
}

void DeviceRequest::LetGo() {
    if (!m_call) return;
    if (m_call->IsWrite()) Cancel();
    std::lock_guard guard(m_call->m_lock);
    m_call->m_request = nullptr;
}

Error Device::Open(std::string_view name, Share share) {
    Close();
    DeviceDriver* driver = nullptr;
    {
        std::lock_guard guard(g_lock);
        const auto found =
            std::ranges::find_if(g_names, [&](const DeviceName* known) { return EqualNoCase(known->m_name, name); });
        if (found != g_names.end()) driver = &(*found)->m_driver;
    }
    if (!driver) return kErrorFileNotFound;
    if (const Error error = driver->Open(share)) return error;
    m_handle = std::make_shared<DeviceHandle>(*driver);
    return 0;
}

void Device::Close() {
    if (m_handle) m_handle->Close();
}

bool Device::IsOpen() const {
    return m_handle && !m_handle->isClosed;
}

Error Device::Write(std::span<const std::byte> data, DeviceRequest& request) {
    return IsOpen() ? Start(std::make_shared<DeviceCall>(*m_handle, data), request) : kErrorInvalidHandle;
}

Error Device::Control(uint32_t code, std::span<const std::byte> data, size_t replySize, DeviceRequest& request) {
    return IsOpen() ? Start(std::make_shared<DeviceCall>(*m_handle, code, data, replySize), request)
                    : kErrorInvalidHandle;
}

Error Device::Start(std::shared_ptr<DeviceCall> call, DeviceRequest& request) {
    request.LetGo();
    request.m_done.Reset();
    request.m_call = call;
    call->m_request = &request;
    const Error result = call->m_driver.Start(call);
    if (result == 0) {
        call->End(0);
    } else if (result != kErrorIoPending) {
        call->m_result = result;
    }
    return result;
}

}  // namespace platform
