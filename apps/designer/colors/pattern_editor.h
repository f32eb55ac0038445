// A pattern while a person changes it: bulb by bulb, or all bulbs in one colour. In quad formats a bulb has a single
// level, that of its lamp, and only a square of four has a colour.
#pragma once

#include <string>
#include <vector>

#include "libs/bulbdraw/bulb_pattern.h"

namespace designer {

struct ColorLevel {
    const char* name;
    uint8_t SLxBulbValue::*value;
};
std::vector<ColorLevel> LevelsOf(tag_LX_SIGN_COLOR format);

class PatternEditor {
public:
    explicit PatternEditor(const BulbPattern& pattern) { SetPattern(pattern); }

    const BulbPattern& Pattern() const { return m_pattern; }
    void SetPattern(const BulbPattern& pattern);
    uint32_t MostLevel() const { return MaxLevel(m_pattern.Layout().color); }

    bool IsSolid() const { return m_isSolid; }
    void SetSolid(bool isSolid);  // all bulbs take the colour at the selected one

    void Select(uint32_t row, uint32_t column) { m_row = row, m_column = column; }
    uint32_t Row() const { return m_row; }
    uint32_t Column() const { return m_column; }
    SLxBulbValue Color() const;  // there

    bool HasLevel(uint8_t SLxBulbValue::*level) const;  // in quad formats a single bulb lacks three of them
    void SetLevel(uint8_t SLxBulbValue::*level, uint8_t value);

private:
    BulbPattern m_pattern;
    bool m_isSolid = false;
    uint32_t m_row = 0, m_column = 0;
};

// A colour in words and numbers, a line for each level that its format has.
std::string TextOf(tag_LX_SIGN_COLOR format, const SLxBulbValue& color);

}  // namespace designer
