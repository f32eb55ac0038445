// For mono, quad and tri signs: the levels that show a colour best, found by one read.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "libs/bulbconv/bulbconv.h"

// Bulb values by the six highest bits of each component.
class ColorLookup {
public:
    ColorLookup() : m_values(size_t{1} << 18) {}

    static constexpr uint32_t Index(uint32_t red, uint32_t green, uint32_t blue) {
        return (red & 0xFC) << 10 | (green & 0xFC) << 4 | blue >> 2;
    }
    SLxBulbValue operator[](uint32_t index) const { return m_values[index]; }
    SLxBulbValue& operator[](uint32_t index) { return m_values[index]; }

private:
    std::vector<SLxBulbValue> m_values;
};

// The lookup of a format. It stays as it is while somebody holds it, whatever others ask for.
//
// A change of the colours alone does not build a new one: the former levels hold until another format or adjustment is
// asked for.
std::shared_ptr<const ColorLookup> BuildRGB2rgbwLUT(tag_LX_SIGN_COLOR color, const BulbColorAdjustments& adjustments);
