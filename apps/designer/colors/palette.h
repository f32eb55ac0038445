// The colours to draw with, for one colour format at a time: 16 standard ones, 16 of the person's own, and those in
// which the left and the right button draw. What is chosen is kept for each format.
#pragma once

#include <array>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>

#include "apps/designer/choice.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/datafile/registry_key.h"

namespace designer {

enum PaletteSide { kBackground = 0, kForeground = 1 };

class Palette {
public:
    static constexpr int kStandardSlots = 16;
    static constexpr int kSlots = 32;

    explicit Palette(std::function<void(Choice)> chosen) : m_chosen(std::move(chosen)) {}

    tag_LX_SIGN_COLOR Format() const { return m_format; }
    void SetFormat(tag_LX_SIGN_COLOR format);

    const BulbPattern& Slot(int slot) const { return m_slots[static_cast<size_t>(slot)]; }  // empty without a colour
    const BulbPattern& Color(PaletteSide side) const { return m_colors[side]; }
    int SlotOf(PaletteSide side) const { return m_places[side]; }  // where its colour comes from; -1 from none

    void Select(PaletteSide side, int slot);          // nothing happens for an empty one
    void SelectNext(PaletteSide side, bool withOwn);  // round and round, with the person's own colours or without
    void Adjust(PaletteSide side, uint8_t SLxBulbValue::*level, int by);  // in all bulbs, as far as levels go
    void SetColor(PaletteSide side, const BulbPattern& color);
    void Swap();

    // The frames of a sequence of 16 x 16 bulbs become the person's own colours. Otherwise gives the reason, and
    // nothing has changed.
    [[nodiscard]] std::string LoadCustom(const std::string& path);
    std::string CustomFile() const;  // that they came from; empty when there is none

private:
    std::string Key() const;
    void Restore();
    void Save(int slot) const;
    void SaveSide(PaletteSide side) const;
    void Chosen(std::initializer_list<PaletteSide> sides) const;

    std::function<void(Choice)> m_chosen;
    tag_LX_SIGN_COLOR m_format = LX_NO_COLOR;
    std::array<BulbPattern, kSlots> m_slots;
    std::array<BulbPattern, 2> m_colors;
    std::array<int, 2> m_places{0, 1};  // as SlotOf tells them
};

// The levels of a colour, unless its bulbs differ.
std::optional<SLxBulbValue> SingleColor(const BulbPattern& color);

// Colours in the user's settings. Nothing where there is none of that format.
std::optional<BulbPattern> ReadColor(CLxRegistryKey& key, const std::string& name, tag_LX_SIGN_COLOR format);
void WriteColor(CLxRegistryKey& key, const std::string& name, const BulbPattern& color);

}  // namespace designer
