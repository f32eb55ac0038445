// How the driver reaches a controller card: a window of 64 bytes with the operation registers of the card's bus bridge,
// and memory that the card reads by itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

class RegisterWindow {
public:
    virtual ~RegisterWindow() = default;

    virtual uint32_t Read32(uint32_t offset) = 0;
    virtual uint16_t Read16(uint32_t offset) = 0;
    virtual void Write32(uint32_t offset, uint32_t value) = 0;
    virtual void Write16(uint32_t offset, uint16_t value) = 0;

    // The address at which the card sees the memory from then on; empty memory takes it away again.
    virtual uint32_t ShareMemory(std::span<std::byte> memory) = 0;
};
