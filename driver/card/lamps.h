// The lamps of a sign without hardware. As on a real one, they age apart, some die, and corrections even them out.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "common/sign_types.h"

struct SignPicture {
    uint32_t rows = 0;
    uint32_t columns = 0;
    uint32_t bitsPerBulb = 0;
    tag_LX_SIGN_COLOR colour = LX_NO_COLOR;  // unknown to a card that learns only its sections
    std::vector<std::byte> bulbs{};          // as common/bulb_layout.h tells; empty on a dark sign
    int64_t since = 0;                       // when it appeared, a moment of the clock's counter
    uint64_t number = 0;                     // counts the pictures that the card showed
};

// A part of a sign whose lamps have lost light. What is left of it, of 255; a dead lamp has 0. Lamps of one colour go
// by the first.
struct WeakLamps {
    uint32_t row = 0;  // from 0
    uint32_t column = 0;
    uint32_t rows = 1;
    uint32_t columns = 1;
    uint32_t red = 0;
    uint32_t green = 0;
    uint32_t blue = 0;
};

class Lamps {
public:
    // All others are like new. Where parts overlap the last one counts.
    void SetWeak(std::span<const WeakLamps> weak) { m_weak.assign(weak.begin(), weak.end()); }

    // Bulbs as they come in a calibration frame, with these bits of each colour's correction. Only signs with three
    // colours in a lamp take them.
    struct Correction {
        uint8_t component;
        std::span<const std::byte> bulbs;
    };

    // Works out what the lamps of a sign like that of the picture make of what they are sent.
    void Prepare(const SignPicture& sign, std::span<const Correction> corrections);
    bool ChangePictures() const { return !m_gains.empty(); }
    void Shine(SignPicture& picture) const;

private:
    std::vector<WeakLamps> m_weak;
    std::vector<uint16_t> m_gains;  // of every level as LevelsOf gives them, kUnchanged for a new lamp
};
