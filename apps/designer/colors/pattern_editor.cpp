/*
 * Changes a pattern at one selected bulb, or as a whole while it is solid. SetLevel reads the
 * colour at the selection, replaces one level and writes the result to that bulb or to all of
 * them. LevelsOf and TextOf go by the kind of the format.
 */
#include "apps/designer/colors/pattern_editor.h"

#include "apps/designer/colors/palette.h"
#include "platform/base/text.h"

namespace designer {
namespace {

// In quad formats at the places of their lamps.
constexpr ColorLevel kLevels[] = {{"Red", &SLxBulbValue::red},
                                  {"Green", &SLxBulbValue::green},
                                  {"Blue", &SLxBulbValue::blue},
                                  {"White", &SLxBulbValue::white}};

}  // namespace

std::vector<ColorLevel> LevelsOf(tag_LX_SIGN_COLOR format) {
    switch (KindOf(format)) {
        case BulbKind::Mono:
            return {{"White", &SLxBulbValue::red}};
        case BulbKind::Tri:
            return {kLevels[0], kLevels[1]};
        case BulbKind::Quad:
            return {std::begin(kLevels), std::end(kLevels)};
        default:
            return {kLevels[0], kLevels[1], kLevels[2]};
    }
}

std::string TextOf(tag_LX_SIGN_COLOR format, const SLxBulbValue& color) {
    switch (KindOf(format)) {
        case BulbKind::Mono:
            return platform::Format("Level = %d", color.red);
        case BulbKind::Tri:
            return platform::Format("Red = %d\nGreen = %d", color.red, color.green);
        case BulbKind::Quad:
            return platform::Format("Red = %d\nGreen = %d\nBlue = %d\nWhite = %d", color.red, color.green, color.blue,
                                    color.white);
        default:
            return platform::Format("Red = %d\nGreen = %d\nBlue = %d", color.red, color.green, color.blue);
    }
}

void PatternEditor::SetPattern(const BulbPattern& pattern) {
    m_pattern = pattern;
    // Whether the pattern is solid is found from its bulbs, not taken over from the former one.
    m_isSolid = SingleColor(pattern).has_value();
    m_row = m_column = 0;
}

void PatternEditor::SetSolid(bool isSolid) {
    m_isSolid = isSolid;
    // Color() is evaluated on the old pattern before the new one replaces it. Switching off
    // changes no bulb.
    if (isSolid) m_pattern = BulbPattern(m_pattern.Layout().color, Color());
}

SLxBulbValue PatternEditor::Color() const {
    // In quad formats this clears the lowest bit, so that bulb 3, 7 gives the colour of the square
    // at 2, 6.
    const uint32_t within = m_pattern.Layout().quad;
    return ColorAt(m_pattern, m_row & ~within, m_column & ~within);
}

bool PatternEditor::HasLevel(uint8_t SLxBulbValue::*level) const {
    // kLevels is indexed by QuadPosition, so its order must match that of the lamps: bulb 3, 7
    // gives 3, which is white.
    return m_isSolid || !m_pattern.Layout().quad || level == kLevels[QuadPosition(m_row, m_column)].value;
}

void PatternEditor::SetLevel(uint8_t SLxBulbValue::*level, uint8_t value) {
    SLxBulbValue color = Color();
    color.*level = value;
    if (m_isSolid)
        m_pattern = BulbPattern(m_pattern.Layout().color, color);
    else
        m_pattern.Set(m_row, m_column, color);
}

}  // namespace designer
