// Text that is typed into a frame, with its fonts, colours and spacing written inline (text_codes.h).
#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/text_layout.h"
#include "apps/designer/drawing/text_style.h"

namespace designer {

// The block's left top corner is the start point. The draw mode is a BulbDrawMode of libs/bulbdraw/copy_bulbs.h.
class CLxTextEdit : public CLxEditObj {
public:
    static constexpr size_t kSlots = 100;  // of fonts and of colours
    using Fonts = std::array<platform::FontRecord, kSlots>;

    explicit CLxTextEdit(tag_LX_SIGN_COLOR format);
    const char* ClassName() const override { return "CLxTextEdit"; }
    bool HoldsPicture() const override { return DrawMode() >= 2; }

    // --- The text as it is stored

    void SetText(std::string text);
    const std::string& GetText() const { return m_text; }
    void SetTextAndFonts(std::string text, const Fonts& fonts);
    const Fonts& GetFonts() const { return m_fonts; }
    const platform::FontRecord& GetFont(size_t slot) const { return m_fonts[slot]; }
    void SetFontSlot(size_t slot, const platform::FontRecord& font) { m_fonts[slot] = font; }
    size_t GetColorCount() const;  // the first free slot
    const std::optional<BulbPattern>& GetColor(size_t slot) const { return m_colors[slot]; }
    void SetColor(size_t slot, const BulbPattern& color) { m_colors[slot] = color; }
    uint32_t GetDrawMode() const { return DrawMode(); }
    bool HasSameText(const CLxTextEdit& other) const;  // in the same looks

    // Codes included. What would make the text longer is refused with a message.
    void SetMostCharacters(size_t most) { m_mostCharacters = most; }

    // Gives the block a width of its own, in which lines stand left, in the middle or right.
    void SetTextArea(int height, int width) { m_area = BulbRect{0, 0, width, height}; }

    // --- Looks from the caret on. Each replaces a code of its kind that stands right before the caret.

    void SetStyle(const TextStyle& style);  // the next three at once
    void SetFont(const platform::FontRecord& font);
    void SetJustification(int which);  // 1 left, 2 in the middle, 3 right
    void SetSpacing(int character, int line, int word, int internalLeading);
    void SetForegroundColor(const BulbPattern& color) override;
    void SetBackgroundColor(const BulbPattern& color) override;
    void InsertColorChange(const BulbPattern& color);  // for the whole text
    void SetOutlineSize(int bulbs) { m_outline = bulbs; }
    int GetOutlineSize() const { return m_outline; }

    // --- Keys. The codes with which every text begins stay whole.

    bool InsertChar(char character);
    void DeleteBack();
    void ToggleInsertMode() { m_inserts = !m_inserts; }
    bool IsInsertMode() const { return m_inserts; }
    void CaretLeft();
    void CaretRight();
    void CaretLineStart();
    void CaretLineEnd();
    void CaretNextWord();
    void CaretPrevWord();
    void CaretLineUp();
    void CaretLineDown();
    void CaretTo(Point bulb);  // the place between two letters that is closest

    size_t GetCaret() const { return m_caret; }
    TextSpot GetCaretAttributes() const { return Layout().SpotOf(m_caret); }
    int GetJustification() const;         // of the caret's line, as SetJustification counts
    BulbRect Caret() const;               // one column wide, for the window to mark
    BulbRect GetBounds() const override;  // all that the text covers, its outline included

    void StartAt(Point bulb) override;
    void ExtendTo(Point bulb) override { StartAt(bulb); }  // the block moves with the pointer
    bool Release(Point) override { return true; }
    void Draw(FramePicture& picture) const override;

private:
    static constexpr size_t kLeadingCodes = 15;  // font, justification and colour, five characters each

    TextLayout Layout() const { return {m_text, m_fonts}; }
    int BlockWidth(const TextLayout& layout) const;
    void NoteWhetherEmpty();
    bool Insert(const std::string& text);  // false when it has no room
    void InsertCode(TextPart part, int number);
    size_t TokenBefore(size_t at) const;  // where the one that ends there begins
    template <class Value>
    size_t SlotFor(TextPart part, const std::array<Value, kSlots>& slots, const Value& wanted) const;
    std::optional<int> SlotOf(const BulbPattern& color);
    void ChangeColor(const BulbPattern& color);
    void MoveToLine(int by);

    const tag_LX_SIGN_COLOR m_format;
    std::string m_text;
    size_t m_mostCharacters = std::string::npos;
    size_t m_caret = 0;
    bool m_inserts = true;
    Fonts m_fonts{};
    std::array<std::optional<BulbPattern>, kSlots> m_colors;
    int m_outline = 1;
    std::optional<BulbRect> m_area;
};

}  // namespace designer
