// Which tool draws, and how. Tools of a kind share their options, and each kind of option keeps its choice while others
// are in use.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "common/sign_types.h"

namespace designer {

// Options have the numbers of their buttons.
enum ToolOption {
    kFirstBrush = 2552,
    kFirstFillStyle = 2564,
    kFirstPasteStyle = 2567,
    kFirstLineWidth = 2573,
    kOtherLineWidth = 2577,  // of any number of bulbs
    kFirstToolSize = 2578,
    kEndOfOptions = 2583,
};

class ToolChoice {
public:
    uint32_t tool = 0;  // tool_numbers.h
    uint8_t lineWidth = 1;

    void Choose(int option);
    bool IsChosen(int option) const { return m_chosen[KindOf(option)] == option; }

    std::vector<int> Options(tag_LX_SIGN_COLOR color) const;  // that the tool has
    int NextOption(tag_LX_SIGN_COLOR color) const;            // after the one chosen; 0 when there is no other
    uint32_t GetToolOption() const;                           // the draw mode of the tool's edits

private:
    static size_t KindOf(int option);

    std::array<int, 5> m_chosen{kFirstBrush, kFirstFillStyle, kFirstPasteStyle, kFirstLineWidth, kFirstToolSize};
};

}  // namespace designer
