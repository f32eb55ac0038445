// The device of one controller card: opens, controls, and the queue that shows each frame at its time.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>

#include "driver/card/controller_card.h"
#include "driver/card/frame_timing.h"
#include "platform/link/device_driver.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

inline constexpr uint32_t kMostFrameBytes = 0x60000;  // that a driver can have room for

struct CardSettings {
    uint32_t slotNumber = 0;  // that the card reports
    uint32_t dmaBufferSize = 0x20000;
    uint8_t maxDimmingOffset = 17;
};

class CardDevice : public platform::DeviceDriver {
public:
    CardDevice(const std::string& name, RegisterWindow& registers, const CardSettings& settings);
    ~CardDevice() override;

    platform::Error Open(platform::Share share) override;
    void Close(const platform::DeviceHandle& handle) override;
    platform::Error Start(std::shared_ptr<platform::DeviceCall> call) override;
    void Cancel(const platform::DeviceCall& call) override;

private:
    using Error = platform::Error;
    using Call = platform::DeviceCall;

    Error CheckFrame(Call& call, size_t headerSize) const;
    Error Control(Call& call);
    Error ControlSign(Call& call);
    Error SetSize(std::span<const std::byte> data);
    Error SetProgram(std::span<const std::byte> data);
    void StartAfresh();

    template <class Which>
    void CancelThose(Which which);
    void StartNext();
    Error OrvidStartIo(const Call& call);
    Error Send(const Call& call);
    Error OrvidRecheduleFrame(Error result);
    void EndCurrent(Error result);
    void Run();

    platform::Lock m_lock;  // of all that follows
    ControllerCard m_card;
    uint32_t m_opens = 0;
    bool m_isExclusive = false;

    std::deque<std::shared_ptr<Call>> m_queue;
    std::shared_ptr<Call> m_current;  // taken from the queue; goes to the card at m_due
    int64_t m_due = 0;                // moment of the clock's counter
    FrameTiming m_timing;
    uint32_t m_retryTime = 0;  // milliseconds for which the card has kept the queue waiting
    bool m_isEnding = false;

    platform::Event m_wake{platform::Event::Auto};  // the current request is another one
    platform::Thread m_thread;
    platform::DeviceName m_name;
};
