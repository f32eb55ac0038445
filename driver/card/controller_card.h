// The commands of a controller card. A command word goes to an outgoing mailbox of the card's bus bridge and the card
// answers with a byte in an incoming one; pictures and programs it fetches by itself from a buffer in memory.
//
// Results are the suite's error numbers; 997 tells that the card is not yet done with the command before, so that the
// caller has to come again. Not for several threads at once.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "driver/card/card_interface.h"
#include "driver/card/register_window.h"
#include "platform/base/error.h"

// The number that a card reports, set by its jumpers; nothing when it does not answer as a controller card.
std::optional<uint8_t> OrvidCheckCardId(RegisterWindow& registers);

// Pulses in a second of a temperature sensor, from the byte that the card gives.
uint32_t OrvidGetTemperature(uint8_t reading);

class ControllerCard {
public:
    ControllerCard(RegisterWindow& registers, size_t bufferSize, uint8_t maxDimmingOffset);
    ~ControllerCard();
    ControllerCard(const ControllerCard&) = delete;
    ControllerCard& operator=(const ControllerCard&) = delete;

    void OrvidHwInitialize();  // the card has no program and a size of its own afterwards
    platform::Error OrvidDownloadEpld(std::span<const std::byte> image, uint32_t sum);
    bool IsReady() const { return m_isReady; }  // has a program

    void ReadOptions();
    platform::Error SetSize(const SIZE_BLOCK& size);
    const SIZE_BLOCK& Size() const { return m_size; }
    size_t FrameSize() const { return m_frameSize; }  // bytes of bulbs in a frame
    bool CanTakeFrames() const { return m_frameSize <= m_bufferSize; }

    platform::Error OrvidLoadFrame(const std::byte* bulbs);
    platform::Error OrvidSendCalabration(const std::byte* bulbs, uint8_t component);
    platform::Error OrvidEnableFace(uint8_t faces);
    void SetDimmingLevel(int32_t level);
    void SetDimming(const DIMMING_BLOCK& levels);
    platform::Error SendDimming();

    uint8_t OrvidGetPhotocell();
    uint8_t ReadTemperature();

    std::array<uint32_t, 16> ReadRegisters();
    platform::Error WriteRegister(uint32_t index, uint32_t value, bool wait);
    platform::Error ReadStatus(std::span<std::byte, 16> mailboxes);
    int32_t LastReply() const { return m_lastReply; }  // -1: none in time, -2: none when looked for

    void ForgetOutstanding() { m_isOutstanding = false; }

private:
    enum Answer { Awaited, LookedFor };

    int OrvidSendCmd(uint8_t code, uint8_t p1, uint8_t p2, uint8_t p3, Answer answer);
    int OrvidCheckMailStatus(Answer answer);
    platform::Error CheckPrevious();
    void SendAsynchronous(uint8_t code, uint8_t p3);
    void StartTransfer(size_t bytes);
    platform::Error SendBulbs(const std::byte* bulbs, uint8_t code, uint8_t p3);
    size_t FrameSizeOf(size_t rows) const;
    platform::Error OrvidSetSize();
    platform::Error OrvidLoadConfig();
    void SendLongConfiguration();

    RegisterWindow& m_registers;
    const uint8_t m_maxDimmingOffset;
    const size_t m_bufferSize;  // the largest frame; a program always fits
    std::vector<std::byte> m_buffer;
    const uint32_t m_bufferAddress;  // as the card sees it

    bool m_isReady = false;
    uint8_t m_options = 0;  // not 0: the card takes configuration blocks and has a command for dimming
    SIZE_BLOCK m_size{};
    size_t m_bytesPerLine = 0;
    size_t m_frameSize = 0;
    struct {
        int32_t level = 0;
        uint8_t value = 0;
    } m_dimming[4];

    int m_lastReply = 0;
    uint32_t m_commands = 0;       // sent so far
    uint32_t m_outstandingAt = 0;  // m_commands at the last one that was not waited for
    bool m_isOutstanding = false;  // its answer is still to come
};
