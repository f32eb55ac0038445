// Where the characters of a text with codes stand, in bulbs.
#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "apps/designer/drawing/text_codes.h"
#include "platform/picture/font.h"

namespace designer {

enum class Justify { Left, Centre, Right };

// Where a tab leads that stands at x, from the line's left end.
constexpr int NextTab(int x) {
    constexpr int kTab = 4;
    return ((x < 0 ? 0 : x) / kTab + 1) * kTab;
}

// What holds at a place of a text. Codes change it for all that follows.
struct TextLook {
    int font = -1;  // number of a font or colour; -1 before the first code
    int color = -1;
    int charSpacing = 0;
    int wordSpacing = 0;
    int lineSpacing = 0;
    int internalLeading = 1;  // 0: lines lack the room above capitals
};

struct TextLine {
    size_t first = 0;  // in the text
    size_t end = 0;    // without the line feed
    int top = 0;
    int width = 0;
    int height = 0;
    int ascent = 0;  // from the top to the line on which letters stand
    Justify justify = Justify::Left;
    bool hasJustify = false;  // a code has told it, here or before
    TextLook look;            // at its beginning
};

struct TextSpot {
    size_t line = 0;
    int x = 0;  // from the line's left end
    TextLook look;
    TextPart part = TextPart::LineEnd;  // of what stands there
};

class TextLayout {
public:
    // The fonts are those that /fn codes number. They and the text must stay.
    TextLayout(std::string_view text, std::span<const platform::FontRecord> fonts);

    const std::vector<TextLine>& Lines() const { return m_lines; }
    int Width() const { return m_width; }
    int Height() const { return m_height; }

    // The room that slanted letters at the end of a line need for their tops, beside its width.
    int Slant() const { return m_slant; }

    // Where the line begins in a block, which has that room where it is wide enough.
    int LeftOf(const TextLine& line, int blockWidth) const;

    TextSpot SpotOf(size_t caret) const;
    size_t CaretAt(size_t line, int x) const;  // the place between two characters that is closest

    struct Letter {
        char character;
        int x;         // from the line's left end
        int spacing;   // between its own right end and the next letter
        int baseline;  // from the top of the block
        const platform::Font& font;
        const TextLook& look;
    };
    void ForEachLetter(const std::function<void(const TextLine&, const Letter&)>& visit) const;

    // Where lines of a text have to end so that none is wider than that: between words, or within one that has no room
    // in a line.
    struct Break {
        size_t end;   // of the last letter
        size_t next;  // where the next line begins; between them are spaces and codes
    };
    static std::vector<Break> Wrap(std::string_view text, std::span<const platform::FontRecord> fonts, int width);

private:
    class Walk;

    std::string_view m_text;
    std::span<const platform::FontRecord> m_fonts;
    std::vector<TextLine> m_lines;
    int m_width = 0;
    int m_height = 0;
    int m_slant = 0;
};

}  // namespace designer
