// What all processes of a computer share that convert colours: the palettes of Tri256 and RGB64, and the ramps that the
// last of them built.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>

#include "platform/picture/pixels.h"
#include "platform/time/named.h"

// For each colour, in the order of the quad positions, the level that an intensity of 0 to 255 is nearest to.
using LevelRamps = std::array<std::array<uint8_t, 256>, 4>;

class SharedColors {
public:
    // Those of this process, from their first use to its end.
    static SharedColors& Instance();

    SharedColors();
    ~SharedColors();
    SharedColors(const SharedColors&) = delete;
    SharedColors& operator=(const SharedColors&) = delete;

    // They never change.
    const std::array<platform::Color, 256>& Tri256() const { return m_block->tri256; }  // red level * 16 + green
    const std::array<platform::Color, 64>& RGB64() const { return m_block->rgb64; }     // red * 16 + green * 4 + blue

    // Has the ramps built while no other process does, and gives a copy.
    template <class Build>
    LevelRamps Ramps(Build build) {
        const auto guard = Lock();
        LevelRamps own = m_block->ramps;
        build(guard ? m_block->ramps : own);
        return guard ? m_block->ramps : own;
    }

private:
    struct Block {
        std::atomic<uint32_t> ready;  // set last, so that a process that died halfway leaves the palettes to the next
        uint32_t processes;
        std::array<platform::Color, 256> tri256;
        std::array<platform::Color, 64> rgb64;
        LevelRamps ramps;
    };

    // Not held where another process keeps it: signs and windows don't wait for one that is stopped.
    std::unique_lock<platform::NamedLock> Lock() {
        constexpr int kPatience = 100;  // milliseconds
        return m_lock.LockFor(kPatience) ? std::unique_lock(m_lock, std::adopt_lock)
                                         : std::unique_lock<platform::NamedLock>();
    }

    platform::NamedLock m_lock;
    platform::SharedBlock m_memory;
    std::unique_ptr<Block> m_own;  // where there is no shared memory
    Block* m_block;
};
