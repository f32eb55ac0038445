#include "libs/bulbconv/color_lookup.h"

#include <algorithm>
#include <array>
#include <optional>

#include "common/bulb_formats.h"
#include "libs/bulbconv/process_colors.h"
#include "libs/bulbconv/shared_colors.h"
#include "platform/base/trace.h"
#include "platform/time/lock.h"

using platform::Color;

namespace {

using Ramp = std::array<uint8_t, 256>;
using Component = uint8_t Color::*;

// The levels of each colour by the six highest bits of its component, adjusted; in the order of the quad positions.
using ChannelTables = std::array<std::array<uint8_t, 64>, 4>;

// How bright each level of a format looks, from 0 to 255.
class Intensities {
public:
    explicit Intensities(uint32_t maxLevel) : m_maxLevel(maxLevel) {}

    uint32_t MaxLevel() const { return m_maxLevel; }
    int operator[](uint32_t level) const { return m_of[level]; }
    int& operator[](uint32_t level) { return m_of[level]; }

    // A colour that pictures do not show at its full level says nothing about the others.
    void SpreadEvenlyIfDark() {
        if (m_of[m_maxLevel] != 0) return;
        for (uint32_t level = 0; level <= m_maxLevel; ++level) m_of[level] = static_cast<int>(255 * level / m_maxLevel);
    }

private:
    uint32_t m_maxLevel;
    std::array<int, 64> m_of{};
};

Intensities OfBulbs(const MasterColors& colors, uint32_t channel, uint32_t levelBits, Component component) {
    Intensities intensities((1u << levelBits) - 1);
    for (uint32_t level = 0; level <= intensities.MaxLevel(); ++level)
        intensities[level] = colors[MasterEntry(channel, levelBits, level)].*component;
    intensities.SpreadEvenlyIfDark();
    return intensities;
}

// White bulbs may be shown in any colour. Its red tells how bright they are, or what it has instead.
Intensities OfWhiteBulbs(const MasterColors& colors, uint32_t levelBits) {
    const Color full = colors[MasterEntry(kWhiteBulb, levelBits, ~0u)];
    return OfBulbs(colors, kWhiteBulb, levelBits, full.red ? &Color::red : full.green ? &Color::green : &Color::blue);
}

Intensities OfTri256Greens() {
    Intensities intensities(15);
    for (uint32_t level = 0; level < 16; ++level) intensities[level] = SharedColors::Instance().Tri256()[level].green;
    return intensities;
}

// Where levels overlap, the higher one holds.
Ramp NearestLevels(const Intensities& intensities) {
    Ramp ramp{};
    for (uint32_t level = 1; level <= intensities.MaxLevel(); ++level) {
        const int low = intensities[level - 1], high = intensities[level];
        const int middle = (low + high + 1) / 2;
        for (int i = low; i <= high; ++i) ramp[i] = static_cast<uint8_t>(i < middle ? level - 1 : level);
    }
    const int brightest = intensities[intensities.MaxLevel()];
    if (brightest < 255) std::fill(ramp.begin() + brightest, ramp.end(), static_cast<uint8_t>(intensities.MaxLevel()));
    return ramp;
}

void BuildLevelRamps(tag_LX_SIGN_COLOR color, const MasterColors& colors, LevelRamps& ramps) {
    const uint32_t bits = LevelBits(color);
    ramps = {};
    switch (KindOf(color)) {
        case BulbKind::Mono:
            ramps.fill(NearestLevels(OfWhiteBulbs(colors, bits)));
            break;
        case BulbKind::Quad:
            ramps[kRedBulb] = NearestLevels(OfBulbs(colors, kRedBulb, bits, &Color::red));
            ramps[kGreenBulb] = NearestLevels(OfBulbs(colors, kGreenBulb, bits, &Color::green));
            ramps[kBlueBulb] = NearestLevels(OfBulbs(colors, kBlueBulb, bits, &Color::blue));
            ramps[kWhiteBulb] = NearestLevels(OfWhiteBulbs(colors, bits));
            break;
        case BulbKind::Tri:
            ramps[kRedBulb] = ramps[kGreenBulb] =
                NearestLevels(color == LX_TRI3 ? OfWhiteBulbs(colors, bits) : OfTri256Greens());
            break;
        default:
            break;
    }
    if (MaxLevel(color) == 63)  // black stays black, however bright the colours make level 1 begin
        for (Ramp& ramp : ramps) ramp[0] = 0;
}

// Darker means that levels begin later and rise more slowly.
void BuildChannelTable(const Ramp& ramp, int32_t adjustment, std::array<uint8_t, 64>& table) {
    const int64_t percent = int64_t{adjustment} * 100 / 64;
    const int64_t black = std::max<int64_t>(percent * 255 / 100, 0);
    const int64_t range = std::max<int64_t>((percent + 100) * 255 / 100, 1);
    for (int component = 0; component < 64; ++component)
        table[component] = ramp[std::clamp<int64_t>((component * 4 - black) * 256 / range, 0, 255)];
}

// `valueOf` gets components of 6 bits; colours that differ in their blue by less than the step share a value.
template <int kBlueStep, class ValueOf>
void Fill(ColorLookup& lookup, ValueOf valueOf) {
    uint32_t at = 0;
    for (int red = 0; red < 64; ++red)
        for (int green = 0; green < 64; ++green)
            for (int blue = 0; blue < 64; blue += kBlueStep) {
                const SLxBulbValue value = valueOf(red, green, blue);
                for (int i = 0; i < kBlueStep; ++i) lookup[at++] = value;
            }
}

struct Key {
    tag_LX_SIGN_COLOR color;
    BulbColorAdjustments adjustments;

    bool operator==(const Key&) const = default;
};

// Gives lookups by their key. The last few are kept, for signs of several formats may take turns.
class LookupBuilder {
public:
    std::shared_ptr<const ColorLookup> Get(const Key& key);

private:
    struct Built {
        tag_LX_SIGN_COLOR color;
        ChannelTables tables;
        std::shared_ptr<const ColorLookup> lookup;
    };
    static constexpr size_t kKept = 8;  // a megabyte each

    std::shared_ptr<const ColorLookup> FindOrBuild(tag_LX_SIGN_COLOR color);
    std::shared_ptr<const ColorLookup> Build(tag_LX_SIGN_COLOR color) const;
    void BuildChannelTables(const Key& key);
    SLxBulbValue Levels(int red, int green, int blue, int white) const;
    SLxBulbValue OfColor(int red, int green, int blue) const;
    SLxBulbValue OfGrey(int red, int green, int blue) const;
    SLxBulbValue OfMono1(int red, int green, int blue) const;

    platform::Lock m_lock;
    std::optional<Key> m_key;
    ChannelTables m_tables{};
    std::shared_ptr<const ColorLookup> m_lookup;
    std::vector<Built> m_built;
};

std::shared_ptr<const ColorLookup> LookupBuilder::Get(const Key& key) {
    platform::Guard guard(m_lock);
    if (m_key == key) return m_lookup;
    platform::Trace("BuildRGB2rgbwLUT  Need to build new lookup table. Color=%d\n", static_cast<int>(key.color));
    BuildChannelTables(key);
    m_lookup = FindOrBuild(key.color);
    m_key = key;
    return m_lookup;
}

std::shared_ptr<const ColorLookup> LookupBuilder::FindOrBuild(tag_LX_SIGN_COLOR color) {
    for (const Built& built : m_built)
        if (built.color == color && built.tables == m_tables) return built.lookup;
    if (m_built.size() == kKept) m_built.erase(m_built.begin());
    m_built.push_back({color, m_tables, Build(color)});
    return m_built.back().lookup;
}

std::shared_ptr<const ColorLookup> LookupBuilder::Build(tag_LX_SIGN_COLOR color) const {
    auto lookup = std::make_shared<ColorLookup>();
    auto ofMono1 = [this](int red, int green, int blue) { return OfMono1(red, green, blue); };
    auto ofGrey = [this](int red, int green, int blue) { return OfGrey(red, green, blue); };
    auto ofColor = [this](int red, int green, int blue) { return OfColor(red, green, blue); };
    if (color == LX_MONO1)
        Fill<4>(*lookup, ofMono1);
    else if (color == LX_MONO64)
        Fill<1>(*lookup, ofGrey);
    else if (KindOf(color) == BulbKind::Mono)
        Fill<4>(*lookup, ofGrey);
    else if (color == LX_QUAD16M)
        Fill<1>(*lookup, ofColor);
    else
        Fill<4>(*lookup, ofColor);
    // Green bulbs are shown with some red. Where there are no levels, their pictures would come back amber.
    if (color == LX_TRI3 || color == LX_QUAD16) (*lookup)[ColorLookup::Index(128, 200, 0)].red = 0;
    return lookup;
}

void LookupBuilder::BuildChannelTables(const Key& key) {
    const LevelRamps ramps = SharedColors::Instance().Ramps(
        [&, colors = CurrentColors()](LevelRamps& shared) { BuildLevelRamps(key.color, colors, shared); });

    // When white is adjusted, a colour that is not keeps its table, with the colours that held when it was built.
    const BulbColorAdjustments &to = key.adjustments, from = m_key ? m_key->adjustments : BulbColorAdjustments{};
    const bool whiteAdjusted = m_key && m_key->color == key.color && from.white != to.white;
    if (!whiteAdjusted || from.red != to.red) BuildChannelTable(ramps[kRedBulb], to.red, m_tables[kRedBulb]);
    if (!whiteAdjusted || from.green != to.green) BuildChannelTable(ramps[kGreenBulb], to.green, m_tables[kGreenBulb]);
    if (!whiteAdjusted || from.blue != to.blue) BuildChannelTable(ramps[kBlueBulb], to.blue, m_tables[kBlueBulb]);
    BuildChannelTable(ramps[kWhiteBulb], to.white, m_tables[kWhiteBulb]);
}

SLxBulbValue LookupBuilder::Levels(int red, int green, int blue, int white) const {
    return {m_tables[kBlueBulb][blue], m_tables[kGreenBulb][green], m_tables[kRedBulb][red],
            m_tables[kWhiteBulb][white]};
}

SLxBulbValue LookupBuilder::OfColor(int red, int green, int blue) const {
    return Levels(red, green, blue, std::min({red, green, blue}));
}

// The greys are added up in this order, for their last digits decide where one level ends.
SLxBulbValue LookupBuilder::OfGrey(int red, int green, int blue) const {
    const int grey = static_cast<int>(((0.59 * green + 0.3 * red) + 0.11 * blue) + 0.1);
    return Levels(grey, grey, grey, grey);
}

// Three of four bulbs light sooner in a red picture: with one level there is no other way to show it.
SLxBulbValue LookupBuilder::OfMono1(int red, int green, int blue) const {
    const double others = 0.59 * green + 0.11 * blue;
    const int grey = static_cast<int>((0.3 * red + others) + 0.1);
    const int redder = std::min(static_cast<int>((0.6 * red + others) + 0.1), 63);
    return Levels(redder, redder, redder, grey);
}

}  // namespace

std::shared_ptr<const ColorLookup> BuildRGB2rgbwLUT(tag_LX_SIGN_COLOR color, const BulbColorAdjustments& adjustments) {
    static LookupBuilder builder;
    return builder.Get({color, adjustments});
}
