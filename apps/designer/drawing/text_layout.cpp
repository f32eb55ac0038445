/*
 * Measures a text with codes and leads from places in it to bulbs and back. The constructor splits
 * it at line feeds and keeps, beside each line's size, the look that holds at its beginning, so
 * that later calls can start a Walk there. Walk applies a token before the caller sees it, so
 * callers find the state behind that token. Wrap needs no layout.
 */
#include "apps/designer/drawing/text_layout.h"

#include <algorithm>

namespace designer {

// Goes through a line token by token, with all that the codes before it have set.
class TextLayout::Walk {
public:
    Walk(std::span<const platform::FontRecord> fonts, const TextLook& look) : m_fonts(fonts), m_look(look) {
        ChooseFont(std::max(look.font, 0));
    }

    const TextLook& Look() const { return m_look; }
    const platform::Font& Font() const { return m_font; }
    const platform::FontRecord& Record() const { return *m_record; }

    // Calls visit (token, its place in the line, x before it, x after it), until that gives false. An empty line has
    // one token, its end.
    void Go(std::string_view line, auto visit) {
        int x = 0;
        size_t at = 0;
        do {
            const TextToken token = ReadToken(line, at);
            const int before = x;
            Take(token, x);
            if (!visit(token, at, before, x)) return;
            at = token.end;
        } while (at < line.size());
    }

private:
    void ChooseFont(int number) {
        // A negative number turns into a huge one as size_t and ends at font 0, like a number past
        // the last. There has to be at least one font.
        m_record = &m_fonts[static_cast<size_t>(number) < m_fonts.size() ? static_cast<size_t>(number) : 0];
        m_font = platform::Font(*m_record, platform::Faces::Installed);
    }

    void Take(const TextToken& token, int& x) {
        const int spacing = token.number - kSpacingZero;
        switch (token.part) {
            case TextPart::Font:
                m_look.font = token.number;
                return ChooseFont(token.number);
            case TextPart::Color:
                m_look.color = token.number;
                return;
            case TextPart::CharSpacing:
                m_look.charSpacing = spacing;
                return;
            case TextPart::WordSpacing:
                m_look.wordSpacing = spacing;
                return;
            case TextPart::LineSpacing:
                m_look.lineSpacing = spacing;
                return;
            case TextPart::InternalLeading:
                m_look.internalLeading = spacing;
                return;
            case TextPart::Tab:
                x = NextTab(x);
                return;
            default:
                if (token.character == 0) return;
                x += m_font.Width({&token.character, 1}, m_look.charSpacing);
                if (token.character == ' ') x += m_look.wordSpacing;
        }
    }

    std::span<const platform::FontRecord> m_fonts;
    TextLook m_look;
    const platform::FontRecord* m_record = nullptr;
    platform::Font m_font;
};

TextLayout::TextLayout(std::string_view text, std::span<const platform::FontRecord> fonts)
    : m_text(text), m_fonts(fonts) {
    Walk walk(fonts, {});
    TextLine line;
    // With <=, an empty text has one line, and a text that ends with a line feed has an empty last
    // one. SpotOf and CaretAt rely on m_lines having an entry.
    for (size_t first = 0; first <= text.size(); first = line.end + 1) {
        line.first = first;
        line.end = std::min(text.find('\n', first), text.size());
        line.top = m_height;
        // The same TextLine serves for the next line: what is measured starts from 0, while
        // justify and hasJustify stay as the line before left them.
        line.width = line.height = line.ascent = 0;
        line.look = walk.Look();
        walk.Go(text.substr(first, line.end - first), [&](const TextToken& token, size_t, int, int x) {
            const platform::FontMetrics& metrics = walk.Font().Metrics();
            // This is the font behind the token, so a line that begins with a font code is not
            // made higher by the font before it.
            line.height = std::max(line.height, metrics.height);
            line.ascent = std::max(line.ascent, metrics.ascent);
            line.width = x;
            // An italic font without overhang gets a third of its height above the leading: (16 -
            // 4) / 3 = 4 bulbs.
            if (walk.Record().italic && metrics.overhang == 0)
                m_slant = std::max(m_slant, (metrics.ascent - metrics.internalLeading) / 3);
            if (token.part == TextPart::Justification && token.number >= 1 && token.number <= 3) {
                line.justify = static_cast<Justify>(token.number - 1);
                line.hasJustify = true;
            }
            return true;
        });
        m_lines.push_back(line);
        m_width = std::max(m_width, line.width);
        // The spacing that holds at a line's end goes below it. Below the last line there is none,
        // so it is taken off after the loop.
        m_height += line.height + walk.Look().lineSpacing;
    }
    m_height -= walk.Look().lineSpacing;
}

// In a block of 80, a line of 50 with a slant of 4 has 26 left: centred it begins at 13, at the
// right at 26. Where the line is wider than the block, the room is negative and nothing goes off
// for the slant.
int TextLayout::LeftOf(const TextLine& line, int blockWidth) const {
    int room = blockWidth - line.width;
    room -= std::clamp(room, 0, m_slant);
    return line.justify == Justify::Left ? 0 : line.justify == Justify::Centre ? room / 2 : room;
}

TextSpot TextLayout::SpotOf(size_t caret) const {
    TextSpot spot;
    while (spot.line + 1 < m_lines.size() && m_lines[spot.line].end < caret) ++spot.line;
    const TextLine& line = m_lines[spot.line];
    spot.look = line.look;
    Walk walk(m_fonts, line.look);
    walk.Go(m_text.substr(line.first, line.end - line.first),
            [&](const TextToken& token, size_t at, int before, int x) {
                if (line.first + at > caret) return false;
                // The token at the caret gives its part and left end but not its look, which the
                // walk has already taken in: a code holds from behind it on. Tokens before the
                // caret leave their right end and look.
                if (line.first + at == caret) {
                    spot.part = token.part;
                    spot.x = before;
                } else {
                    spot.part = TextPart::LineEnd;
                    spot.x = x;
                    spot.look = walk.Look();
                }
                return true;
            });
    return spot;
}

size_t TextLayout::CaretAt(size_t number, int x) const {
    const TextLine& line = m_lines[std::min(number, m_lines.size() - 1)];
    size_t caret = line.end;
    Walk walk(m_fonts, line.look);
    walk.Go(m_text.substr(line.first, line.end - line.first),
            [&](const TextToken& token, size_t at, int left, int right) {
                // Codes have no character and cannot be hit. For a letter from 10 to 16, x = 13
                // gives the place before it and x = 14 the one after.
                if (token.character == 0 || right < x) return true;
                caret = line.first + (2 * x > left + right ? token.end : at);
                return false;
            });
    return caret;
}

void TextLayout::ForEachLetter(const std::function<void(const TextLine&, const Letter&)>& visit) const {
    for (const TextLine& line : m_lines) {
        Walk walk(m_fonts, line.look);
        walk.Go(m_text.substr(line.first, line.end - line.first), [&](const TextToken& token, size_t, int x, int end) {
            if (token.character == 0) return true;
            const char character = token.part == TextPart::Tab ? ' ' : token.character;
            // What remains is char and word spacing together or, for a tab drawn as a space, the
            // way to its stop.
            const int spacing = end - x - walk.Font().Width({&character, 1});
            const int raised = walk.Look().internalLeading == 0 ? walk.Font().Metrics().internalLeading : 0;
            // Font and look refer into the walk, which goes on after the visit, so they must be
            // copied to be kept.
            visit(line, {character, x, spacing, line.top + line.ascent - raised, walk.Font(), walk.Look()});
            return true;
        });
    }
}

// Follows a line until a letter passes the width, then starts again behind the last break. If
// characters take 5 bulbs and the width is 20, "ab cd" breaks at {2, 3} and "abcdef", which has no
// space, at {4, 4}.
std::vector<TextLayout::Break> TextLayout::Wrap(std::string_view text, std::span<const platform::FontRecord> fonts,
                                                int width) {
    std::vector<Break> breaks;
    TextLook look;
    size_t first = 0;
    while (first <= text.size()) {
        const size_t lineEnd = std::min(text.find('\n', first), text.size());
        size_t lastLetter = first;
        Break next{};
        TextLook lookThere;
        bool hasLetter = false, isFull = false, canBreak = false;
        Walk walk(fonts, look);
        walk.Go(text.substr(first, lineEnd - first), [&](const TextToken& token, size_t, int, int x) {
            if (token.character == 0) return true;
            const bool isSpace = token.character == ' ';
            // Spaces may stick out, and a line's first letter is taken however wide it is;
            // otherwise first would not move on.
            isFull = !isSpace && x > width && hasLetter;
            if (isFull) return false;
            canBreak |= isSpace && hasLetter;
            hasLetter |= !isSpace;
            if (!isSpace) lastLetter = first + token.end;
            if (isSpace || !canBreak) next = {lastLetter, first + token.end}, lookThere = walk.Look();
            return true;
        });
        if (isFull) breaks.push_back(next);
        // Codes behind the break are read again with the next line, which therefore begins with
        // the look at the break.
        look = isFull ? lookThere : walk.Look();
        first = isFull ? next.next : lineEnd + 1;
    }
    return breaks;
}

}  // namespace designer
