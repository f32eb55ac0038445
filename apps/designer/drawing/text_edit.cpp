/*
 * Keeps a text as one string with its looks written into it, and edits, measures and draws it from
 * there. Fonts and colours live in numbered slots, and the codes in the string name them by
 * number. Typing works only behind the first fifteen characters, so font, justification and colour
 * have to be set before the first key. Nothing about the lines is stored: caret moves, bounds and
 * drawing each build a TextLayout from the string and the fonts. Draw paints the letters into a
 * picture of their own and then merges that with the frame.
 */
#include "apps/designer/drawing/text_edit.h"

#include <algorithm>
#include <utility>

#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "platform/base/prompt.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/raster.h"

namespace designer {
namespace {

namespace rop = platform::rop;

bool EndsLine(char c) {
    return c == '\n' || c == '\r';
}

void Tell(const char* text) {
    platform::Ask({.text = text});
}

}  // namespace

CLxTextEdit::CLxTextEdit(tag_LX_SIGN_COLOR format) : CLxEditObj(kToolText), m_format(format) {}

void CLxTextEdit::SetText(std::string text) {
    m_text = std::move(text);
    m_caret = std::min(m_text.size(), kLeadingCodes);
    NoteWhetherEmpty();
}

void CLxTextEdit::SetTextAndFonts(std::string text, const Fonts& fonts) {
    SetText(std::move(text));
    m_fonts = fonts;
}

// Counts up to the first gap; colours in slots behind it are left out.
size_t CLxTextEdit::GetColorCount() const {
    return static_cast<size_t>(std::find(m_colors.begin(), m_colors.end(), std::nullopt) - m_colors.begin());
}

// The outline's width makes a difference only from kDrawOutline on, so two texts in a lower mode
// are equal whatever their widths.
bool CLxTextEdit::HasSameText(const CLxTextEdit& other) const {
    return m_text == other.m_text && m_fonts == other.m_fonts && m_colors == other.m_colors &&
           DrawMode() == other.DrawMode() && (DrawMode() < kDrawOutline || m_outline == other.m_outline);
}

// Codes alone are nothing to see.
void CLxTextEdit::NoteWhetherEmpty() {
    // The first token with a character ends the search, so a single blank, tab or line feed
    // already makes the text count as not empty.
    size_t at = 0;
    while (at < m_text.size() && ReadToken(m_text, at).character == 0) at = ReadToken(m_text, at).end;
    SetEmpty(at == m_text.size());
}

void CLxTextEdit::StartAt(Point bulb) {
    CLxEditObj::StartAt(bulb);
    m_current = bulb;
}

// --- Codes

size_t CLxTextEdit::TokenBefore(size_t at) const {
    // Without a line feed, rfind gives npos, and adding 1 wraps that to 0, the start of the text.
    size_t begin = at == 0 ? 0 : m_text.rfind('\n', at - 1) + 1;  // a line feed is one of its own
    if (begin == at && at > 0) return at - 1;
    const std::string_view line = std::string_view(m_text).substr(0, std::min(m_text.find('\n', begin), m_text.size()));
    while (begin < at) {
        const size_t end = ReadToken(line, begin).end;
        if (end >= at) return begin;
        begin = end;
    }
    return begin;
}

// All or nothing: text that does not fit leaves string and caret as they were. The caret ends up
// behind what was inserted.
bool CLxTextEdit::Insert(const std::string& text) {
    if (m_text.size() + text.size() > m_mostCharacters) {
        Tell("There is no room for more text in this frame.");
        return false;
    }
    m_text.insert(m_caret, text);
    m_caret += text.size();
    NoteWhetherEmpty();
    return true;
}

void CLxTextEdit::InsertCode(TextPart part, int number) {
    // Trying out several colours in a row leaves one code instead of a chain. Only the token right
    // before the caret is looked at, so a colour code with a font code behind it stays.
    const size_t before = TokenBefore(m_caret);
    if (before < m_caret && ReadToken(m_text, before).part == part) {
        m_text.erase(before, m_caret - before);
        m_caret = before;
    }
    Insert(CodeFor(part, number));
}

void CLxTextEdit::SetStyle(const TextStyle& style) {
    SetFont(style.font);
    SetJustification(style.justification);
    SetSpacing(style.charSpacing, style.lineSpacing, style.wordSpacing, 1);
}

// Where it is already, or where there is room. Who looks for the right colour tries many: when all slots are taken, the
// first one will do that no code names any more. Letters without a code have slot 0.
template <class Value>
size_t CLxTextEdit::SlotFor(TextPart part, const std::array<Value, kSlots>& slots, const Value& wanted) const {
    // First the slot that already has the value, so that equal looks share one number, then the
    // first slot with a default value, which counts as free.
    for (const Value& value : {wanted, Value()})
        if (const auto found = std::ranges::find(slots, value); found != slots.end())
            return static_cast<size_t>(found - slots.begin());
    // A plain search also finds the code in "//cr05", where it is text; that merely keeps slot 5
    // from being used again.
    size_t slot = 1;
    while (slot < kSlots && m_text.find(CodeFor(part, static_cast<int>(slot))) != std::string::npos) ++slot;
    // Equals kSlots when every slot from 1 on is still named, which callers have to check before
    // they use it as an index.
    return slot;
}

void CLxTextEdit::SetFont(const platform::FontRecord& font) {
    // A font that is in force already gets neither a slot nor a code, so setting the same one
    // again leaves the text alone.
    const int current = GetCaretAttributes().look.font;
    if (current >= 0 && m_fonts[static_cast<size_t>(current)] == font) return;
    const size_t slot = SlotFor(TextPart::Font, m_fonts, font);
    if (slot == kSlots) return Tell("Too Many Fonts specified");
    m_fonts[slot] = font;
    InsertCode(TextPart::Font, static_cast<int>(slot));
}

void CLxTextEdit::SetJustification(int which) {
    if (which < 1 || which > 3) return;
    const TextLayout layout = Layout();
    const TextLine& line = layout.Lines()[layout.SpotOf(m_caret).line];
    // A line that merely takes over the justification of the one before still gets its own code,
    // so it keeps its place when that line changes. Justify counts from 0, the codes from 1.
    if (line.hasJustify && static_cast<int>(line.justify) == which - 1) return;
    InsertCode(TextPart::Justification, which);
}

void CLxTextEdit::SetSpacing(int character, int line, int word, int internalLeading) {
    const TextLook look = GetCaretAttributes().look;
    // Compares with what holds at the caret and writes codes only for the differences. Two bulbs
    // between characters become 2 + 49, so "/ct51"; two digits leave room for -49 to 50.
    const std::pair<int, int> wanted[] = {{character, look.charSpacing},
                                          {line, look.lineSpacing},
                                          {word, look.wordSpacing},
                                          {internalLeading, look.internalLeading}};
    constexpr TextPart parts[] = {TextPart::CharSpacing, TextPart::LineSpacing, TextPart::WordSpacing,
                                  TextPart::InternalLeading};
    for (size_t i = 0; i < std::size(parts); ++i)
        if (wanted[i].first != wanted[i].second) InsertCode(parts[i], wanted[i].first + kSpacingZero);
}

std::optional<int> CLxTextEdit::SlotOf(const BulbPattern& color) {
    // Drawing copies a pattern layer by layer into a picture of m_format, so a colour of another
    // format is turned away here, before it can get a slot.
    if (color.Layout().color != m_format || color.IsEmpty()) {
        Tell("Incorrect Data Size");
        return std::nullopt;
    }
    // The optional sets a dark colour apart from a free slot: dark is a value, free is nullopt.
    const size_t slot = SlotFor(TextPart::Color, m_colors, std::optional(color));
    if (slot == kSlots) {
        Tell("Too Many Colors specified");
        return std::nullopt;
    }
    m_colors[slot] = color;
    return static_cast<int>(slot);
}

void CLxTextEdit::ChangeColor(const BulbPattern& color) {
    const int current = GetCaretAttributes().look.color;
    if (current >= 0 && m_colors[static_cast<size_t>(current)] == color) return;
    if (const auto slot = SlotOf(color)) InsertCode(TextPart::Color, *slot);
}

void CLxTextEdit::SetForegroundColor(const BulbPattern& color) {
    if (ColorSide() == 1) ChangeColor(color);
}
void CLxTextEdit::SetBackgroundColor(const BulbPattern& color) {
    if (ColorSide() == 0) ChangeColor(color);
}

// Puts the code behind the leading ones, where it overrides the first colour until the next colour
// code in the text. It goes through Insert, as InsertCode would replace the leading colour and not
// add to it.
void CLxTextEdit::InsertColorChange(const BulbPattern& color) {
    const auto slot = SlotOf(color);
    if (!slot) return;
    m_caret = std::min(kLeadingCodes, m_text.size());
    Insert(CodeFor(TextPart::Color, *slot));
    m_caret = std::min(kLeadingCodes, m_text.size());
}

// --- Keys

bool CLxTextEdit::InsertChar(char character) {
    // A letter among the leading codes would push them beyond the fifteen characters that the
    // other keys protect.
    if (m_caret < kLeadingCodes) return false;
    if (!m_inserts && m_caret < m_text.size()) {
        const bool isLineEnd = m_text[m_caret] == '\n';
        const TextToken next = ReadToken(m_text, m_caret);
        // Overwriting removes a whole token, so a doubled slash goes with one key, and a line feed
        // goes too and joins two lines. A code stays, and the new letter comes in before it.
        if (isLineEnd || !next.IsCode()) m_text.erase(m_caret, next.end - m_caret);
    }
    // Doubled, so that a typed slash cannot turn the letters after it into a code.
    return Insert(character == '/' ? "//" : std::string(1, character));
}

void CLxTextEdit::DeleteBack() {
    const size_t before = TokenBefore(m_caret);
    // The second condition keeps a token that begins within the leading codes and ends behind
    // them.
    if (m_caret <= kLeadingCodes || before < kLeadingCodes) return;
    m_text.erase(before, m_caret - before);
    m_caret = before;
    NoteWhetherEmpty();
}

void CLxTextEdit::CaretLeft() {
    // The lower limit is the end of the leading codes, or the caret itself when it is already
    // among them, so this key cannot move it to the right.
    m_caret = std::max(TokenBefore(m_caret), std::min(m_caret, kLeadingCodes));
}

void CLxTextEdit::CaretRight() {
    if (m_caret < m_text.size()) m_caret = m_text[m_caret] == '\n' ? m_caret + 1 : ReadToken(m_text, m_caret).end;
}

void CLxTextEdit::CaretLineStart() {
    const size_t start = m_caret == 0 ? 0 : m_text.rfind('\n', m_caret - 1) + 1;
    m_caret = std::min(m_caret, std::max(start, kLeadingCodes));  // where typing goes on
}

void CLxTextEdit::CaretLineEnd() {
    m_caret = std::min(m_text.find('\n', m_caret), m_text.size());
}

void CLxTextEdit::CaretNextWord() {
    if (m_caret + 1 >= m_text.size()) return;
    const size_t last = m_text.size() - 1;
    // A line feed is a stop of its own: one key goes to the start of the next line, another to its
    // second word.
    if (EndsLine(m_text[m_caret])) {
        ++m_caret;
        return;
    }
    while (m_caret < last && m_text[m_caret] != ' ' && !EndsLine(m_text[m_caret])) CaretRight();
    while (m_caret < last && m_text[m_caret] == ' ') ++m_caret;
}

void CLxTextEdit::CaretPrevWord() {
    if (m_caret <= kLeadingCodes) return;
    // One step first, so that the caret stands on a character and not behind the text, and so that
    // a caret at the start of a word gets to the word before.
    CaretLeft();
    const auto isBefore = [&](auto belongs) { return m_caret > kLeadingCodes && belongs(m_text[m_caret - 1]); };
    if (EndsLine(m_text[m_caret])) return;
    if (m_text[m_caret] == ' ') {
        while (isBefore([](char c) { return c == ' '; })) --m_caret;
    }
    while (isBefore([](char c) { return c != ' ' && !EndsLine(c); })) CaretLeft();
}

void CLxTextEdit::CaretLineUp() {
    MoveToLine(-1);
}
void CLxTextEdit::CaretLineDown() {
    MoveToLine(1);
}

// Keeps the caret's column in the block, not its number of letters. Lines may start at different
// places, so x is measured from the block's left side and then turned back into a distance from
// the start of the new line.
void CLxTextEdit::MoveToLine(int by) {
    const TextLayout layout = Layout();
    const TextSpot spot = layout.SpotOf(m_caret);
    const size_t to = spot.line + static_cast<size_t>(by);  // less than 0 wraps to more than there are
    if (to >= layout.Lines().size()) return;
    const int width = BlockWidth(layout);
    const int x = layout.LeftOf(layout.Lines()[spot.line], width) + spot.x;
    m_caret = layout.CaretAt(to, x - layout.LeftOf(layout.Lines()[to], width));
}

void CLxTextEdit::CaretTo(Point bulb) {
    const TextLayout layout = Layout();
    const std::vector<TextLine>& lines = layout.Lines();
    // Ends at the last line that begins at or above the bulb, so a point over the block gets the
    // first line and one below it the last.
    size_t line = 0;
    while (line + 1 < lines.size() && m_start.y + lines[line + 1].top <= bulb.y) ++line;
    m_caret = layout.CaretAt(line, bulb.x - m_start.x - layout.LeftOf(lines[line], BlockWidth(layout)));
}

int CLxTextEdit::GetJustification() const {
    const TextLayout layout = Layout();
    return static_cast<int>(layout.Lines()[layout.SpotOf(m_caret).line].justify) + 1;
}

// --- Drawing

int CLxTextEdit::BlockWidth(const TextLayout& layout) const {
    // An area of its own fixes the width, however long the lines are; otherwise the block is as
    // wide as the layout and its slant need.
    return m_area ? m_area->Width() : layout.Width() + layout.Slant();
}

BulbRect CLxTextEdit::Caret() const {
    const TextLayout layout = Layout();
    const TextSpot spot = layout.SpotOf(m_caret);
    const TextLine& line = layout.Lines()[spot.line];
    const int x = m_start.x + layout.LeftOf(line, BlockWidth(layout)) + spot.x;
    return {x, m_start.y + line.top, x + 1, m_start.y + line.top + line.height};
}

BulbRect CLxTextEdit::GetBounds() const {
    const TextLayout layout = Layout();
    const BulbRect block{m_start.x, m_start.y, m_start.x + BlockWidth(layout), m_start.y + layout.Height()};
    // Modes from 2 on draw around the letters too, and kDrawOutline takes another m_outline on the
    // right. Draw sizes its picture by this, so an outline missing here would be cut off.
    if (DrawMode() < 2) return block;
    BulbRect grown = block.Grown(m_outline);
    if (DrawMode() == kDrawOutline) grown.right += m_outline;
    return grown;
}

void CLxTextEdit::Draw(FramePicture& picture) const {
    const TextLayout layout = Layout();
    const BulbRect block = GetBounds();
    if (block.IsEmpty()) return;

    // The letters get a picture of their own, whose corner lies where the patterns of the frame begin anew.
    const int left = block.left & ~15, top = block.top & ~15;
    // The corner was rounded down to a multiple of 16, so a block at column 37 gets a picture that
    // begins at 32 and has five columns to spare on the left.
    BulbPicture letters(static_cast<uint32_t>(block.bottom - top), static_cast<uint32_t>(block.right - left), m_format);
    platform::Bitmap mask(static_cast<int>(letters.layout.columns), static_cast<int>(letters.layout.rows), 1);
    // Gathers the letters of all colours, while mask holds those of one colour at a time.
    platform::Bitmap covered = mask;
    const platform::Rect all{0, 0, mask.Width(), mask.Height()};
    int color = -1;
    // Adds the letters in the mask to the picture, in the pattern of their colour. The first call
    // comes before there are letters, with color at -1, which slot 0 stands in for. Letters whose
    // slot has no colour are neither painted nor noted as covered.
    const auto paint = [&] {
        const std::optional<BulbPattern>& pattern = m_colors[static_cast<size_t>(std::max(color, 0))];
        const MutableBulbView to = letters;
        for (uint32_t i = 0; pattern && i < to.Layers(); ++i)
            Blit(to.Layer(i), all, mask, {0, 0}, rop::D | (rop::P & rop::S),
                 platform::Brush::Pattern(ConstBulbView(*pattern).Layer(i)));
        if (pattern) Blit(covered, all, mask, {0, 0}, rop::D | rop::S);
    };
    const int width = BlockWidth(layout);
    layout.ForEachLetter([&](const TextLine& line, const TextLayout::Letter& letter) {
        // Letters are collected as long as the colour stays the same, so a text in one colour is
        // painted once. The mask has to be painted before it is cleared for the next run.
        if (letter.look.color != color) {
            paint();
            Fill(mask, all, 0);
            color = letter.look.color;
        }
        // Nothing of a letter reaches into the line above or below.
        const int lineTop = m_start.y - top + line.top;
        const platform::Pixels room(mask);
        const int height = std::min(line.height, room.height - lineTop);
        if (height <= 0 || lineTop < 0) return;
        // Draws into a strip that begins at the top of the line. The letter's top is its baseline
        // less its ascent, so small and large fonts in one line stand on the same baseline.
        letter.font.DrawMask({room.Row(lineTop), room.stride, room.width, height, 1},
                             m_start.x - left + layout.LeftOf(line, width) + letter.x,
                             letter.baseline - line.top - letter.font.Metrics().ascent, {&letter.character, 1},
                             letter.spacing);
    });
    // The last run has no change of colour behind it that would paint it.
    paint();

    const BulbRect shown = Common(block, WholeOf(picture.Layout()));
    if (shown.IsEmpty()) return;
    const MutableBulbView to = picture.Change(shown);
    // Nothing shines through the dark bulbs of a letter.
    for (uint32_t i = 0; DrawMode() == kDrawOutline && i < to.Layers(); ++i)
        Blit(to.Layer(i), shown, covered, {shown.left - left, shown.top - top}, rop::D & ~rop::S);
    // Both rectangles have the same size, so nothing is stretched; the call is there for the draw
    // mode and the outline.
    StretchBulbRect(letters, block.Moved(-left, -top), to, block, {.drawMode = DrawMode(), .outlineWidth = m_outline});
}

}  // namespace designer
