/*
 * Start checks each request under one lock. Questions are answered at once, while frames,
 * calibrations, dimming and faces go into one queue, so that they reach the card in the order of
 * the calls. One request at a time is current and goes to the card at m_due; the device's thread
 * waits for that moment, sends it and makes the next one current. A busy card gives 997, and the
 * same request is tried again. Flushing, closing and cancelling end requests in the queue or the
 * current one, and wake the thread when the current one changes.
 */
#include "driver/card/card_device.h"

#include <cstring>
#include <utility>

#include "driver/card/size_block.h"
#include "platform/base/bytes.h"

using platform::Error;
using platform::kErrorInvalidParameter;
using platform::kErrorIoPending;
using platform::kErrorNotReady;
using platform::Load;

namespace {

constexpr int kRetryEvery = 2;      // milliseconds
constexpr int kRetryLimit = 33000;  // milliseconds

// The buffer may be larger than the value; the count tells how much of it is used.
template <class T>
Error Answer(platform::DeviceCall& call, const T& value) {
    if (call.Reply().size() < sizeof value) return kErrorInvalidParameter;
    std::memcpy(call.Reply().data(), &value, sizeof value);
    call.SetCount(sizeof value);
    return 0;
}

// Those whose data begin with a FRAME_HEADER. CheckFrame has made sure of its size before they are
// queued.
bool HasDisplayTime(const platform::DeviceCall& call) {
    return call.IsWrite() || call.Code() == kCardSetCalibration;
}

}  // namespace

CardDevice::CardDevice(const std::string& name, RegisterWindow& registers, const CardSettings& settings)
    : m_card(registers, settings.dmaBufferSize, settings.maxDimmingOffset),
      m_thread(
          name, [this] { Run(); }, platform::Thread::Running, platform::Priority::RealTime),
      m_name(name, *this) {}

CardDevice::~CardDevice() {
    {
        // Run reads the flag under this lock. It is set before the wake, or Run could wake, find
        // it false and wait again.
        platform::Guard guard(m_lock);
        m_isEnding = true;
    }
    m_wake.Set();
}

Error CardDevice::Open(platform::Share share) {
    platform::Guard guard(m_lock);
    const bool isExclusive = share == platform::Share::None;
    // An exclusive open shuts out all others, and open handles that share shut out an exclusive
    // one until the last of them is closed.
    if (m_isExclusive || (isExclusive && m_opens > 0)) return platform::kErrorSharingViolation;
    m_isExclusive = isExclusive;
    ++m_opens;
    StartAfresh();
    return 0;
}

void CardDevice::Close(const platform::DeviceHandle& handle) {
    platform::Guard guard(m_lock);
    CancelThose([&](const Call& call) { return call.Handle() == &handle; });
    // An exclusive handle has no others beside it, so whichever handle closes, nobody holds the
    // card exclusively afterwards.
    m_isExclusive = false;
    if (--m_opens == 0) StartAfresh();
}

// Gives a card that did not answer another chance.
void CardDevice::StartAfresh() {
    m_card.ForgetOutstanding();
    m_retryTime = 0;
}

Error CardDevice::Start(std::shared_ptr<Call> call) {
    platform::Guard guard(m_lock);
    // Checked under the lock that Close takes: a call queued after Close has cancelled those of
    // its handle would be left behind.
    if (call->Handle()->isClosed) return platform::kErrorInvalidHandle;
    const Error result = call->IsWrite() ? CheckFrame(*call, sizeof(FRAME_HEADER)) : Control(*call);
    if (result == kErrorIoPending) {
        m_queue.push_back(std::move(call));
        // Behind a current request the new one just waits. Otherwise StartNext may end it at once
        // for a wrong sequence; 997 is returned even so, and the request itself tells the error.
        if (!m_current) {
            StartNext();
            m_wake.Set();
        }
    }
    return result;
}

// 997 for a frame of the right size.
Error CardDevice::CheckFrame(Call& call, size_t headerSize) const {
    if (!m_card.IsReady()) return kErrorNotReady;
    if (!m_card.CanTakeFrames() || call.Data().size() != m_card.FrameSize() + headerSize) return kErrorInvalidParameter;
    // Set in advance, with the header included.
    call.SetCount(static_cast<uint32_t>(call.Data().size()));
    return kErrorIoPending;
}

Error CardDevice::Control(Call& call) {
    const auto data = call.Data();
    switch (call.Code()) {
        case kCardReset:
            m_card.OrvidHwInitialize();
            return 0;
        case kCardFlushFrames:
            // Those of other handles, too.
            CancelThose([](const Call&) { return true; });
            return 0;
        case kCardSetEPLD:
            return SetProgram(data);
        case kCardGetCurrentSequence:
            return Answer(call, m_timing.sequence);
        case kCardGetLastError:
            return Answer(call, m_card.LastReply());
        case kCardWriteOpReg: {
            if (data.size() < sizeof(OPREG_WRITE)) return kErrorInvalidParameter;
            const auto write = Load<OPREG_WRITE>(data.data());
            if (write.Register >= 16) return kErrorInvalidParameter;
            return m_card.WriteRegister(write.Register, write.Value, write.Wait != 0);
        }
        case kCardReadOpReg:
            return Answer(call, m_card.ReadRegisters());
        case kCardGetStatusReg:
            if (call.Reply().size() < 16) return kErrorInvalidParameter;
            call.SetCount(16);
            return m_card.ReadStatus(call.Reply().first<16>());
        case kCardSetSize:
            // Not checked for readiness here: SetSize reads the options of the card first and then
            // checks for itself.
            return SetSize(data);
        case kCardGetSize:
        case kCardSetDimming:
        case kCardGetPhotocell:
        case kCardGetTemperature:
        case kCardEnableFace:
        case kCardSetCalibration:
            return m_card.IsReady() ? ControlSign(call) : kErrorNotReady;
        default:
            return platform::kErrorInvalidFunction;
    }
}

// Controls that take a card with its program.
Error CardDevice::ControlSign(Call& call) {
    const auto data = call.Data();
    switch (call.Code()) {
        case kCardGetSize: {
            const size_t length = WriteSizeBlock(m_card.Size(), call.Reply());
            call.SetCount(static_cast<uint32_t>(length));
            return length ? 0 : kErrorInvalidParameter;
        }
        case kCardGetPhotocell:
            return Answer(call, m_card.OrvidGetPhotocell());
        case kCardGetTemperature:
            return Answer(call, std::array{OrvidGetTemperature(m_card.ReadTemperature()), uint32_t{1000}});
        case kCardSetDimming: {
            // Read as unsigned, -1 is far above 10 and refused. Send tells a level from a block by
            // the same 4 bytes, so both places must agree.
            const bool isLevel = data.size() == 4 && Load<uint32_t>(data.data()) <= 10;
            return isLevel || data.size() >= sizeof(DIMMING_BLOCK) ? kErrorIoPending : kErrorInvalidParameter;
        }
        case kCardEnableFace:
            call.SetCount(static_cast<uint32_t>(data.size()));
            return data.empty() ? kErrorInvalidParameter : kErrorIoPending;
        default:
            return CheckFrame(call, kCalibrationHeaderSize);
    }
}

Error CardDevice::SetSize(std::span<const std::byte> data) {
    // What is queued was checked against the former size. It is dropped even when the new size is
    // refused below.
    CancelThose([](const Call&) { return true; });
    m_card.ReadOptions();
    if (!m_card.IsReady()) return kErrorNotReady;
    const auto size = ReadSizeBlock(data);
    if (!size || size->Planes < 1 || size->Planes > 24) return kErrorInvalidParameter;
    return m_card.SetSize(*size);
}

Error CardDevice::SetProgram(std::span<const std::byte> data) {
    CancelThose([](const Call&) { return true; });
    constexpr size_t kHeaderSize = offsetof(EPLD_IMAGE, Image);
    if (data.size() < kHeaderSize || data.size() > sizeof(EPLD_IMAGE)) return kErrorInvalidParameter;
    const uint32_t length = platform::Load32(&data[offsetof(EPLD_IMAGE, Length)]);
    // The data are at least as long as the header here, so the subtraction cannot wrap. Of 15
    // bytes, 7 follow the header, and a length of 8 is refused.
    if (length < 4 || length % 4 != 0 || length > data.size() - kHeaderSize) return kErrorInvalidParameter;
    // Comes after the checks, so that a malformed image leaves the program in the card alone.
    m_card.OrvidHwInitialize();
    return m_card.OrvidDownloadEpld(data.subspan(kHeaderSize, length),
                                    platform::Load32(&data[offsetof(EPLD_IMAGE, Checksum)]));
}

void CardDevice::Cancel(const Call& call) {
    platform::Guard guard(m_lock);
    CancelThose([&](const Call& other) { return &other == &call; });
}

// Ends requests that wait; one that is being sent holds the lock. Nothing of them reaches the card any more.
template <class Which>
void CardDevice::CancelThose(Which which) {
    // The queue goes before the current request. The other way round, StartNext could take a
    // request out of it that is to be cancelled, too.
    std::erase_if(m_queue, [&](const std::shared_ptr<Call>& call) {
        if (!which(*call)) return false;
        call->End(platform::kErrorOperationAborted);
        return true;
    });
    if (m_current && which(*m_current)) {
        EndCurrent(platform::kErrorOperationAborted);
        StartNext();
        // Run may still be waiting for the moment of the request that is gone, and the new one may
        // be due sooner.
        m_wake.Set();
    }
}

// Makes the next request current that need not be refused.
void CardDevice::StartNext() {
    while (!m_current && !m_queue.empty()) {
        m_current = std::move(m_queue.front());
        m_queue.pop_front();
        if (const Error error = OrvidStartIo(*m_current)) EndCurrent(error);
    }
}

// Sets the moment at which the request goes to the card.
Error CardDevice::OrvidStartIo(const Call& call) {
    // Dimming and faces keep this moment: they go as soon as their turn comes.
    m_due = platform::Ticks();
    if (!HasDisplayTime(call)) return 0;
    const auto header = Load<FRAME_HEADER>(call.Data().data());
    if (!OrvidCheckSequence(m_timing, header)) return kErrorInvalidParameter;
    m_due += OrvidComputeDisplayTimeDelay(m_timing, header, m_due) * platform::kTicksPerMillisecond;
    return 0;
}

Error CardDevice::Send(const Call& call) {
    const std::byte* data = call.Data().data();
    if (call.IsWrite()) return m_card.OrvidLoadFrame(data + sizeof(FRAME_HEADER));
    switch (call.Code()) {
        case kCardSetCalibration:
            return m_card.OrvidSendCalabration(data + kCalibrationHeaderSize,
                                               static_cast<uint8_t>(data[sizeof(FRAME_HEADER)]));
        case kCardEnableFace:
            return m_card.OrvidEnableFace(static_cast<uint8_t>(data[0]));
        // Dimming is the one other control that is queued. If the card is busy, the next try sets
        // the same levels again.
        default:
            if (call.Data().size() == 4)
                m_card.SetDimmingLevel(Load<int32_t>(data));
            else
                m_card.SetDimming(Load<DIMMING_BLOCK>(data));
            return m_card.SendDimming();
    }
}

// While the card is busy with the request before, this one comes again every 2 ms, for 33 s at most.
Error CardDevice::OrvidRecheduleFrame(Error result) {
    if (result != kErrorIoPending) {
        m_retryTime = 0;
        return result;
    }
    // Tries come at 0, 2, 4 ms and so on, and the one at 33000 ms gives up. m_retryTime stays
    // above the limit then, so a request behind it fails at its first busy try instead of waiting
    // another 33 s.
    const bool isGivenUp = m_retryTime >= kRetryLimit;
    m_retryTime += kRetryEvery;
    m_due = platform::Ticks() + kRetryEvery * platform::kTicksPerMillisecond;
    return isGivenUp ? platform::kErrorGeneralFailure : kErrorIoPending;
}

void CardDevice::EndCurrent(Error result) {
    std::exchange(m_current, nullptr)->End(result);
}

void CardDevice::Run() {
    platform::Event* const wake[] = {&m_wake};
    std::unique_lock lock(m_lock);
    while (!m_isEnding) {
        if (m_current && m_due <= platform::Ticks()) {
            const Error result = OrvidRecheduleFrame(Send(*m_current));
            // m_due lies 2 ms ahead now, so the next round waits and lets go of the lock.
            if (result == kErrorIoPending) continue;
            const auto sent = std::exchange(m_current, nullptr);
            StartNext();  // first, since times count from here and waking somebody takes a while
            sent->End(result);
        } else {
            // Without a current request only m_wake ends the wait.
            const int64_t until = m_current ? m_due : INT64_MAX;
            lock.unlock();
            platform::WaitAnyUntil(wake, until);
            lock.lock();
        }
    }
}
