/*
 * Checks devices and requests against a driver that lives in the test itself. DeviceName makes the
 * Recorder known, Device::Open finds it by that name, and calls on the open device reach
 * Recorder::Start. A control is over when Start returns, while a write stays in Recorder::call
 * until the test, Cancel or Close ends it, so both ways of completion can be watched step by step.
 */
#include <cstring>
#include <memory>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "platform/base/error.h"
#include "platform/link/device_driver.h"

namespace platform {
namespace {

// Ends controls at once, with their code as the result, and keeps writes.
class Recorder : public DeviceDriver {
public:
    Error Open(Share share) override { return share == Share::None ? kErrorSharingViolation : 0; }
    void Close(const DeviceHandle&) override {
        ++closed;
        // The exchange empties the member before End runs, and its temporary pointer keeps the
        // call alive until End returns.
        if (call) std::exchange(call, nullptr)->End(kErrorOperationAborted);
    }
    Error Start(std::shared_ptr<DeviceCall> started) override {
        started->SetCount(3);
        if (started->IsWrite()) {
            call = std::move(started);
            return kErrorIoPending;
        }
        // Three bytes are copied whatever the sizes, so a control that wants a reply has to bring
        // at least three and ask for as many.
        if (!started->Reply().empty()) std::memcpy(started->Reply().data(), started->Data().data(), 3);
        return started->Code();
    }
    void Cancel(const DeviceCall&) override { std::exchange(call, nullptr)->End(kErrorOperationAborted); }

    int closed = 0;
    std::shared_ptr<DeviceCall> call;
};

// Members go in reverse order, so the driver outlives the name, the device and the request.
class DeviceTest : public testing::Test {
protected:
    Recorder m_driver;
    DeviceName m_name{"\\\\.\\Recorder", m_driver};
    Device m_device;
    DeviceRequest m_request;
    const std::vector<std::byte> m_data{std::byte{1}, std::byte{2}, std::byte{3}};
};

TEST_F(DeviceTest, TheLastCopyClosesIt) {
    EXPECT_EQ(m_device.Write(m_data, m_request), kErrorInvalidHandle);
    EXPECT_EQ(m_device.Open("\\\\.\\Record", Share::Read), kErrorFileNotFound);
    EXPECT_EQ(m_device.Open("\\\\.\\RECORDER", Share::None), kErrorSharingViolation);
    EXPECT_EQ(m_device.Open("\\\\.\\RECORDER", Share::Read), 0u);
    Device copy = m_device;
    m_device = {};
    EXPECT_EQ(m_driver.closed, 0);
    copy = {};
    EXPECT_EQ(m_driver.closed, 1);
}

TEST_F(DeviceTest, ANameBelongsToItsFirstOwner) {
    Recorder other;
    DeviceName name("\\\\.\\Recorder", other);
    EXPECT_EQ(m_device.Open("\\\\.\\Recorder", Share::Read), 0u);
    m_device = {};
    EXPECT_EQ(m_driver.closed, 1);
    EXPECT_EQ(other.closed, 0);
}

TEST_F(DeviceTest, ARequestTellsHowItEnded) {
    m_device.Open("\\\\.\\Recorder", Share::Read);
    EXPECT_EQ(m_device.Control(0, m_data, 5, m_request), 0u);
    EXPECT_TRUE(m_request.Done().IsSet());
    // Five bytes were asked for, but SetCount(3) cuts the reply to the three transferred.
    EXPECT_EQ(std::vector(m_request.Reply().begin(), m_request.Reply().end()), m_data);

    EXPECT_EQ(m_device.Control(kErrorNotReady, m_data, 5, m_request), kErrorNotReady);
    EXPECT_FALSE(m_request.Done().IsSet());
    EXPECT_EQ(m_request.Result(), kErrorNotReady);
    EXPECT_EQ(m_request.Count(), 0u);

    EXPECT_EQ(m_device.Write(m_data, m_request), kErrorIoPending);
    EXPECT_EQ(m_driver.call->Data().data(), m_data.data()) << "not a copy";
    EXPECT_FALSE(m_request.Done().IsSet());
    EXPECT_EQ(m_request.Result(), kErrorIoIncomplete);
    m_driver.call->End(0);
    EXPECT_TRUE(m_request.Done().IsSet());
    EXPECT_EQ(m_request.Count(), 3u);
}

TEST_F(DeviceTest, AWriteEndsBeforeItsRequestIsUsedAgain) {
    m_device.Open("\\\\.\\Recorder", Share::Read);
    m_device.Write(m_data, m_request);
    const auto first = m_driver.call;
    // The first write is cancelled before this one starts. Holding it in first keeps its address
    // in use, so the comparison below cannot meet a recycled one.
    m_device.Write(m_data, m_request);
    EXPECT_NE(m_driver.call, first);
    EXPECT_EQ(m_request.Result(), kErrorIoIncomplete);
    Device copy = m_device;
    m_device.Close();
    EXPECT_EQ(m_request.Result(), kErrorOperationAborted);
    EXPECT_FALSE(copy.IsOpen());
    EXPECT_EQ(copy.Control(0, {}, 0, m_request), kErrorInvalidHandle);
}

}  // namespace
}  // namespace platform
