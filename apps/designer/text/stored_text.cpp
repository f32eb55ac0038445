/*
 * Keeps the texts of frames while they are edited, and moves them between frames and CLxTextEdit.
 * Of reads a text at the first request and holds it under the address of its frame; Replace puts
 * another in its place. Draw, Store and IsChanged prefer the held text and otherwise read a
 * temporary one or go without, so they add nothing to the collection. As the key is an address, a
 * held text belongs to its frame only while that stays where it is.
 */
#include "apps/designer/text/stored_text.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "common/record_text.h"

namespace designer {
namespace {

bool HasItsFaces(const CLxTextEdit& text) {
    const std::string& coded = text.GetText();
    // Only fonts that a code in the text calls for count. A missing face in an unused slot does no
    // harm, and a slot without a name passes.
    for (size_t at = 0; at < coded.size();) {
        const TextToken token = ReadToken(coded, at);
        at = token.end;
        if (token.part != TextPart::Font) continue;
        const std::string_view face = FieldText(text.GetFont(static_cast<size_t>(token.number)).face);
        if (!face.empty() && !platform::HasFace(face, platform::Faces::Installed)) return false;
    }
    return true;
}

// Of the level that differs most.
int Difference(const SLxBulbValue& a, const SLxBulbValue& b) {
    // Levels that differ by 3, 0, 10 and 0 give 10.
    return std::max(
        {std::abs(a.blue - b.blue), std::abs(a.green - b.green), std::abs(a.red - b.red), std::abs(a.white - b.white)});
}

}  // namespace

bool WriteText(const CLxTextEdit& text, CLxTextFrame& frame) {
    tag_LX_TEXT_HDR& header = *frame.TextHdr();
    header.drawMode = static_cast<uint8_t>(text.GetDrawMode());
    // Stored one higher, so that 0 can mean that no outline was given. Size 0 becomes 1, and 254
    // becomes 255, the most that a byte holds. Read takes the one off again.
    header.outline = static_cast<uint8_t>(std::min(text.GetOutlineSize(), 254) + 1);
    for (size_t slot = 0; slot < CLxTextEdit::kSlots; ++slot) {
        header.fonts[slot] = text.GetFont(slot);
        const std::optional<BulbPattern>& color = text.GetColor(slot);
        if (color) frame.SetFieldColor(static_cast<int>(slot), std::as_bytes(color->Bulbs()));
        frame.SetColorEnableFlag(static_cast<int>(slot), color.has_value());
    }
    return frame.SetTextString(text.GetText());
}

std::unique_ptr<CLxTextEdit> StoredTexts::Read(const CLxTextFrame& frame) const {
    auto text = std::make_unique<CLxTextEdit>(m_sign.color);
    text->SetText(std::string(frame.GetPtrToTextString()));
    for (size_t slot = 0; slot < CLxTextEdit::kSlots; ++slot) text->SetFontSlot(slot, frame.TextHdr()->fonts[slot]);
    const size_t size = SLxBulbLayout(BulbPattern::kSide, BulbPattern::kSide, m_sign.color).size;
    for (int slot = 0, used = frame.GetNumColorsUsed(); slot < used; ++slot) {
        const std::vector<std::byte> color = frame.GetFieldColor(slot);
        // A colour with too few bytes for a full pattern is left out; of a longer one only the
        // first bytes are read.
        if (color.size() >= size)
            text->SetColor(static_cast<size_t>(slot),
                           {m_sign.color, {reinterpret_cast<const uint8_t*>(color.data()), size}});
    }
    text->SetDrawMode(frame.TextHdr()->drawMode);
    // With 0 the text keeps the outline size that it was made with.
    if (const int outline = frame.TextHdr()->outline) text->SetOutlineSize(outline - 1);
    text->SetTextArea(static_cast<int>(m_sign.rows), static_cast<int>(m_sign.columns));
    text->SetMostCharacters(kMostStoredText);
    return text;
}

CLxTextEdit& StoredTexts::Of(const CLxTextFrame& frame) {
    std::unique_ptr<CLxTextEdit>& text = m_texts[&frame];
    // The entry is null just after it is made. The text has its own place in memory, so the
    // returned reference outlasts new entries, but not a Replace for the same frame.
    if (!text) text = Read(frame);
    return *text;
}

void StoredTexts::Replace(const CLxTextFrame& frame, std::unique_ptr<CLxTextEdit> text) {
    // The new text gets the same area and limit as one that Read makes.
    text->SetTextArea(static_cast<int>(m_sign.rows), static_cast<int>(m_sign.columns));
    text->SetMostCharacters(kMostStoredText);
    text->StartAt({0, 0});
    m_texts[&frame] = std::move(text);
}

// A text without letters is the same as none.
bool StoredTexts::IsChanged(const CLxTextFrame& frame) const {
    const auto text = m_texts.find(&frame);
    if (text == m_texts.end() || (text->second->IsEmpty() && frame.GetPtrToTextString().empty())) return false;
    // Compared with what the frame holds now, so an edit that was taken back does not count as a
    // change.
    return !text->second->HasSameText(*Read(frame));
}

void StoredTexts::Store(const CLxTextFrame& frame, CLxTextFrame& copy, const std::vector<std::byte>& ground,
                        FramePicture& room) const {
    // Draw paints over its bulbs, so it gets a copy. The untouched ground goes into the combined
    // picture, and LayLamps can later find the text by the difference between the two.
    std::vector<std::byte> bulbs = ground;
    Draw(frame, bulbs.data(), room);
    std::ranges::copy(bulbs, copy.BulbData());
    std::ranges::copy(ground, copy.CombinedBulbData());
    const auto edited = m_texts.find(&frame);
    const std::unique_ptr<CLxTextEdit> stored = edited == m_texts.end() ? Read(frame) : nullptr;
    WriteText(stored ? *stored : *edited->second, copy);
}

void StoredTexts::Draw(const CLxTextFrame& frame, std::byte* bulbs, FramePicture& room) const {
    const auto edited = m_texts.find(&frame);
    const std::unique_ptr<CLxTextEdit> stored = edited == m_texts.end() ? Read(frame) : nullptr;
    const CLxTextEdit& text = stored ? *stored : *edited->second;
    if (text.IsEmpty()) return;
    // With another face the letters would look different from the stored ones. As long as nobody
    // has changed the text, its lamps are therefore taken from the stored picture; a changed text
    // has to be drawn with the faces there are.
    if (!HasItsFaces(text) && !IsChanged(frame)) return LayLamps(frame, bulbs);
    // The picture below is loaded first, so that the letters are drawn over it and the whole can
    // be copied back.
    room.Load(bulbs);
    text.Draw(room);
    std::memcpy(bulbs, room.Shown().bulbs, m_sign.size);
}

// They are where the stored picture differs from what is drawn below the text. Where both were packed with loss they
// differ a little all over the sign: then only what differs much more is text.
void StoredTexts::LayLamps(const CLxTextFrame& frame, std::byte* bulbs) const {
    const std::vector<std::byte> played = frame.GetBulbObj()->Picture(), drawn = frame.Combined().Picture();
    const ConstBulbView seen(m_sign, played.data()), ground(m_sign, drawn.data());
    // Runs twice, since the limit for the second pass depends on the greatest difference found in
    // the first.
    const auto forEach = [&](const auto& use) {
        for (uint32_t row = 0; row < m_sign.rows; ++row)
            for (uint32_t column = 0; column < m_sign.columns; ++column)
                use(row, column, Difference(ColorAt(seen, row, column), ColorAt(ground, row, column)));
    };
    int most = 0;
    forEach([&](uint32_t, uint32_t, int difference) { most = std::max(most, difference); });
    // If the greatest difference is 200, the limit is 40: a bulb that differs by 41 is text, one
    // that differs by 40 is not. Without packing every difference counts.
    const int noise = IsPacked(m_sign.color) ? most / 5 : 0;
    forEach([&](uint32_t row, uint32_t column, int difference) {
        if (difference > noise) m_sign.SetBulbPixel(row, column, bulbs, ColorAt(seen, row, column));
    });
}

}  // namespace designer
