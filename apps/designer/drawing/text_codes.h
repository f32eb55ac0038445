// Texts with their looks written inline. A code is a slash, two letters and two digits; a slash of the text is doubled.
//
//     /fnNN  font NN          /ctNN  NN - 49 bulbs between characters     /tj01  the line stands left
//     /crNN  colour NN        /wtNN  at every space                       /tj02  in the middle
//                             /ltNN  between lines                        /tj03  right
//                             /itNN  49 leaves out the room above capitals
//
// The last /tj of a line tells where all of it stands, and the next line does as this one.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace designer {

enum class TextPart {
    Text,
    Font,
    CharSpacing,
    WordSpacing,
    LineSpacing,
    InternalLeading,
    Justification,
    Color,
    Tab,
    LineEnd,
    UnknownCode,
    LastSlash,
    ShortCode,
};
const char* NameOf(TextPart part);  // for people

inline constexpr int kSpacingZero = 49;  // the number that stands for no extra room

struct TextToken {
    TextPart part = TextPart::LineEnd;
    size_t end = 0;  // where the next one begins
    int number = 0;  // of a code
    char character = 0;

    bool IsCode() const { return part >= TextPart::Font && part <= TextPart::Color; }
};

TextToken ReadToken(std::string_view line, size_t at);

std::string CodeFor(TextPart part, int number);

}  // namespace designer
