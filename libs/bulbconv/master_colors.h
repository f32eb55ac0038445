// What single-coloured bulbs look like on a screen: one colour for every level of every mono, quad and Tri3 bulb.
//
// Formats share entries: a level of a shallow format is the level of the same brightness in a deeper one.
//
//     0                off                       5, 14, 15    Tri3 amber, red, green
//     1, 2, 3, 4       full white, red, green, blue
//     6 to 9           two thirds of each        10 to 13     one third of each
//     16, 28, 40, 52   12 entries each: the other levels of 4 bits
//     64, 112, …       48 entries each: the other levels of 6 bits
#pragma once

#include <array>
#include <cstdint>

#include "platform/picture/pixels.h"

// In the order of the quad positions.
enum BulbChannel : uint32_t { kRedBulb, kGreenBulb, kBlueBulb, kWhiteBulb };

// The entry of a level of 1, 2, 4 or 6 bits; higher bits of the level are ignored.
uint8_t MasterEntry(uint32_t channel, uint32_t levelBits, uint32_t level);

// The level of 6 bits that an entry stands for, whatever its channel. Its top bits are the level of a shallower format.
// 0 for the Tri3 entries.
uint8_t LevelOfMasterEntry(uint8_t entry);

// By red * 2 + green.
inline constexpr std::array<uint8_t, 4> kTri3Entries = {0, 15, 14, 5};

class MasterColors {
public:
    MasterColors();

    const platform::Color& operator[](size_t entry) const { return m_colors[entry]; }
    const std::array<platform::Color, 256>& All() const { return m_colors; }

    void Set(size_t entry, platform::Color color) { m_colors[entry] = color; }
    void SetUpForMono(int32_t monoColor);
    void SetUpForOthers();

    // Computes the entries from 64 up out of those below. To be called after every change.
    void BuildMasterColorTable();

private:
    std::array<platform::Color, 256> m_colors{};
};
