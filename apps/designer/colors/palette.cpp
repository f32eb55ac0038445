/*
 * Holds 32 colour slots for the current format and the two colours in use, and keeps them in the
 * user's settings. SetFormat builds the standard slots and then lets Restore lay the stored state
 * over them. Select, SetColor and Swap change a colour together with the slot it comes from, then
 * go through Chosen, which saves before it tells the listener; SelectNext and Adjust end in the
 * first two. An empty pattern stands for a slot without a colour.
 */
#include "apps/designer/colors/palette.h"

#include <algorithm>
#include <vector>

#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"

namespace designer {
namespace {

// Stored numbers of the two colours in use; those below 32 are slots.
constexpr int kStoredColor[] = {33, 34};
// Indexed by PaletteSide like kStoredColor above, so the background comes first in both.
constexpr const char* kStoredSlot[] = {"BGButton", "FGButton"};
constexpr char kCustomFile[] = "Custom Pattern File";

std::string BulbName(int number) {
    return platform::Format("%d Bulb", number);
}

// Formats whose bulbs have one colour: every level by a pattern of lit bulbs in even and in odd rows.
BulbPattern Mixture(tag_LX_SIGN_COLOR format, int slot) {
    // Bytes go in pairs, one pair to a row. The slot's remainder by 4 picks the byte for even rows
    // and its quotient the one for odd rows: slot 6 gives 0xAA and 0x55, a chequerboard. Slots
    // must stay below 16, or the quotient would leave the table.
    constexpr uint8_t kLit[] = {0x00, 0x55, 0xAA, 0xFF};
    std::vector<uint8_t> bulbs(BulbPattern(format).Bulbs().size());
    for (size_t i = 0; i < bulbs.size(); ++i) bulbs[i] = kLit[i / 2 % 2 ? slot / 4 : slot % 4];
    return BulbPattern(format, bulbs);
}

SLxBulbValue StandardColor(tag_LX_SIGN_COLOR format, int slot) {
    const uint32_t most = MaxLevel(format);
    const auto level = [](uint32_t value) { return static_cast<uint8_t>(value); };
    if (KindOf(format) == BulbKind::Tri) {
        // The slot is read as two digits to the base `steps`. With four steps and a highest level
        // of 15, slot 7 has the digits 1 and 3, so red is 1 * 15 / 3 = 5 and green 15. LX_TRI3 has
        // its digits the other way round, green first.
        const uint32_t steps = format == LX_TRI3 ? 2 : 4, number = static_cast<uint32_t>(slot);
        const uint32_t first = number / steps * most / (steps - 1), second = number % steps * most / (steps - 1);
        return format == LX_TRI3 ? SLxBulbValue{0, level(first), level(second), 0}
                                 : SLxBulbValue{0, level(second), level(first), 0};
    }
    // Greys at both ends; between them each mixture in full and in half.
    constexpr int kRed = 1, kGreen = 2, kBlue = 4;
    // Slots 2 to 13 come in pairs: half the slot number picks the mixture, an even slot has it in
    // full and an odd one in half. Slot 12 is green and blue in full, slot 3 is red in half.
    constexpr int kMixtures[] = {0, kRed, kGreen, kBlue, kRed | kGreen, kRed | kBlue, kGreen | kBlue};
    // Counted from the number of levels, not from the highest one: 3 gives 1, 2 and 3, and 255
    // gives 64, 128 and 255.
    const uint8_t quarter = level((most + 1) / 4), half = level((most + 1) / 2), full = level(most);
    if (slot == 0) return {};
    if (slot == 1) return {quarter, quarter, quarter, 0};
    if (slot == 14) return {half, half, half, 0};
    if (slot == 15) return {full, full, full, 0};
    const int mixture = kMixtures[slot / 2];
    const uint8_t lit = slot % 2 ? half : full;
    SLxBulbValue color{mixture & kBlue ? lit : uint8_t{0}, mixture & kGreen ? lit : uint8_t{0},
                       mixture & kRed ? lit : uint8_t{0}, 0};
    if (format == LX_RGB16M) std::swap(color.red, color.blue);  // its stored choices count from the blue end
    return color;
}

// Two steps for each of two levels make just four colours in LX_TRI3, so its later slots stay
// empty.
BulbPattern StandardSlot(tag_LX_SIGN_COLOR format, int slot) {
    const BulbKind kind = KindOf(format);
    if (kind == BulbKind::Mono || kind == BulbKind::Quad) return Mixture(format, slot);
    if (kind == BulbKind::None || (format == LX_TRI3 && slot >= 4)) return {};
    return BulbPattern(format, StandardColor(format, slot));
}

}  // namespace

// Fills a pattern with the first bulb's levels and compares, so one differing bulb is enough to
// give nothing.
std::optional<SLxBulbValue> SingleColor(const BulbPattern& color) {
    const SLxBulbValue first = ColorAt(color, 0, 0);
    if (color == BulbPattern(color.Layout().color, first)) return first;
    return {};
}

// Without an open key there is no colour either. Restore and the find dialog then keep the value
// they had.
std::optional<BulbPattern> ReadColor(CLxRegistryKey& key, const std::string& name, tag_LX_SIGN_COLOR format) {
    const auto stored = key.Key() ? key.Key()->Get(name) : std::nullopt;
    if (!stored || stored->type != platform::SettingType::Binary) return {};
    const BulbPattern color(format, {reinterpret_cast<const uint8_t*>(stored->data.data()), stored->data.size()});
    return color.IsEmpty() ? std::nullopt : std::optional(color);
}

void WriteColor(CLxRegistryKey& key, const std::string& name, const BulbPattern& color) {
    key.SetRegistryBinary(name, color.Bulbs().data(), color.Bulbs().size());
}

void Palette::SetFormat(tag_LX_SIGN_COLOR format) {
    if (format == m_format) return;
    m_format = format;
    // Own colours go as well, since their bulbs are in the old format; Restore brings back those
    // stored for the new one.
    m_slots = {};
    for (int slot = 0; slot < kStandardSlots; ++slot) m_slots[static_cast<size_t>(slot)] = StandardSlot(format, slot);
    // In LX_TRI3 slots 4 to 15 are empty, so the loop below takes the foreground from 15 down to
    // 3. Restore needs these places as its defaults and must come later.
    m_places = {0, kStandardSlots - 1};  // dark and fully lit
    while (m_places[kForeground] > 0 && Slot(m_places[kForeground]).IsEmpty()) --m_places[kForeground];
    Restore();
    m_chosen(Choice::Palette);
}

void Palette::Select(PaletteSide side, int slot) {
    if (slot < 0 || slot >= kSlots || Slot(slot).IsEmpty()) return;
    m_places[side] = slot;
    m_colors[side] = Slot(slot);
    Chosen({side});
}

// A colour from no slot has place -1, so the next one is slot 0. The search stops at 0 even if
// that is empty, or it could go round forever; Select then does nothing.
void Palette::SelectNext(PaletteSide side, bool withOwn) {
    const int end = withOwn ? kSlots : kStandardSlots;
    int slot = m_places[side];
    do slot = slot + 1 < end ? slot + 1 : 0;
    while (slot > 0 && Slot(slot).IsEmpty());
    Select(side, slot);
}

void Palette::Adjust(PaletteSide side, uint8_t SLxBulbValue::*level, int by) {
    BulbPattern color = m_colors[side];
    const SLxBulbLayout& bulbs = color.Layout();
    for (uint32_t row = 0; row < bulbs.rows; ++row) {
        for (uint32_t column = 0; column < bulbs.columns; ++column) {
            SLxBulbValue value;
            bulbs.GetBulbPixel(row, column, color.Bulbs().data(), value);
            // Clipped as an int before it becomes a byte, so 0 less 1 stays 0 and doesn't wrap to
            // 255. Bulbs are clipped one by one, so a pattern may lose its differences at either
            // end.
            value.*level = static_cast<uint8_t>(std::clamp(value.*level + by, 0, static_cast<int>(MaxLevel(m_format))));
            color.Set(row, column, value);
        }
    }
    SetColor(side, color);
}

void Palette::SetColor(PaletteSide side, const BulbPattern& color) {
    if (color == m_colors[side]) return;
    // The first equal slot wins, which puts standard colours before own ones. -1 marks a colour
    // that no slot has.
    const auto same = std::ranges::find(m_slots, color);
    m_places[side] = same == m_slots.end() ? -1 : static_cast<int>(same - m_slots.begin());
    m_colors[side] = color;
    Chosen({side});
}

// Both sides are exchanged before Chosen runs, so no listener sees one colour on both sides
// halfway through.
void Palette::Swap() {
    std::swap(m_colors[kForeground], m_colors[kBackground]);
    std::swap(m_places[kForeground], m_places[kBackground]);
    Chosen({kForeground, kBackground});
}

std::string Palette::LoadCustom(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return file.GetPtrToErrorString();
    const tag_LX_SOS_FRM& sign = *file.SosData();
    if (sign.rows != BulbPattern::kSide || sign.columns != BulbPattern::kSide)
        return platform::Format("This is no palette: its frames have %d x %d bulbs, and colours 16 x 16.", sign.rows,
                                sign.columns);
    if (sign.color != m_format)
        return platform::Format("Its colours are for signs of the type %s, and the palette on show is for %s.",
                                kSignColorNames[ToSignColor(sign.color)], kSignColorNames[m_format]);
    CLxRegistryKey key;
    if (key.CreateUserRegistryKey("Lxedit", Key())) key.SetRegistryString(kCustomFile, path);
    const BulbPattern dark(m_format);
    // Frames count from 1: slot 16 takes frame 1 and slot 31 takes frame 16.
    for (int slot = kStandardSlots; slot < kSlots; ++slot) {
        std::vector<std::byte> picture = file.Picture(slot - kStandardSlots + 1);
        // Missing bytes become zero and spare ones are cut off, so a frame without a picture gives
        // a dark colour and not an empty slot.
        picture.resize(dark.Bulbs().size());
        const auto* bulbs = reinterpret_cast<const uint8_t*>(picture.data());
        m_slots[static_cast<size_t>(slot)] = BulbPattern(m_format, {bulbs, dark.Bulbs().size()});
        Save(slot);
    }
    m_chosen(Choice::Palette);
    return {};
}

std::string Palette::CustomFile() const {
    std::string path;
    if (CLxRegistryKey key; key.OpenUserRegistryKey("Lxedit", Key())) key.GetRegistryString(kCustomFile, path);
    return path;
}

// --- Settings

std::string Palette::Key() const {
    return std::string("Saved Patterns\\") + kSignColorNames[static_cast<size_t>(m_format)];
}

void Palette::Restore() {
    CLxRegistryKey key;
    if (!key.OpenUserRegistryKey("Lxedit", Key())) key.CloseRegistryKey();
    const auto read = [&](int number, BulbPattern& color) {
        if (const auto stored = ReadColor(key, BulbName(number), m_format)) color = *stored;
    };
    for (int slot = 0; slot < kSlots; ++slot) read(slot, m_slots[static_cast<size_t>(slot)]);
    for (const PaletteSide side : {kBackground, kForeground}) {
        // Starts as the default place, which stands if no slot is stored or the stored one is out
        // of range or empty.
        int32_t slot = m_places[side];
        key.GetRegistryDword(kStoredSlot[side], slot);
        if (slot >= 0 && slot < kSlots && !Slot(slot).IsEmpty()) m_places[side] = slot;
        m_colors[side] = Slot(m_places[side]);
        // The colour itself is stored beside its slot and has the last word. If the two differ, it
        // was mixed or its slot has changed, and it belongs to no slot.
        read(kStoredColor[side], m_colors[side]);
        if (m_colors[side] != Slot(m_places[side])) m_places[side] = -1;
    }
}

void Palette::Save(int slot) const {
    CLxRegistryKey key;
    if (key.CreateUserRegistryKey("Lxedit", Key())) WriteColor(key, BulbName(slot), Slot(slot));
}

// Told when all of it holds.
void Palette::Chosen(std::initializer_list<PaletteSide> sides) const {
    // Two loops, so that with two sides both are stored before the listener hears of the first.
    for (const PaletteSide side : sides) SaveSide(side);
    for (const PaletteSide side : sides) m_chosen(side == kForeground ? Choice::Foreground : Choice::Background);
}

void Palette::SaveSide(PaletteSide side) const {
    CLxRegistryKey key;
    if (!key.CreateUserRegistryKey("Lxedit", Key())) return;
    const int slot = m_places[side];
    // -1 isn't stored: slot 1 or 0 takes its place. Restore finds the stored colour different from
    // that slot and goes back to -1.
    key.SetRegistryDword(kStoredSlot[side], static_cast<uint32_t>(slot >= 0 ? slot : side == kForeground ? 1 : 0));
    WriteColor(key, BulbName(kStoredColor[side]), m_colors[side]);
}

}  // namespace designer
