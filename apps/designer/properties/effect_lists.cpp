/*
 * Keeps three combo boxes in step so that they offer just the directions and rates that suit the
 * chosen mode. Show puts a stored effect into them and remembers the outcome, against which
 * HasNewEffect and HasNewRate later compare. A change of mode by the user refills the other two
 * lists through OfferDirections and OfferRates. List positions are also indices into m_modes and
 * kEffectRates, so items must not be sorted or left out in between.
 */
#include "apps/designer/properties/effect_lists.h"

#include <QSignalBlocker>
#include <algorithm>
#include <utility>

#include "platform/window/controls.h"

namespace designer {

using platform::Make;

EffectLists::EffectLists(EffectModes modes, int mode, int direction, int rate)
    : m_modes(std::move(modes)),
      m_mode(Make<QComboBox>(mode)),
      m_direction(Make<QComboBox>(direction)),
      m_rate(Make<QComboBox>(rate)) {
    size_t longest = 0;
    for (const EffectMode& each : m_modes) {
        m_mode->addItem(platform::ToQt(each.name));
        for (const auto& offered : each.directions) longest = std::max(longest, offered.name.size());
    }
    // The direction list is refilled for each mode, so it gets room for the longest name of all
    // modes at once.
    m_direction->setMinimumContentsLength(static_cast<int>(longest));
    for (const uint32_t each : kEffectRates) m_rate->addItem(QString::number(each));
    // Connected after the modes are added, as the first item added becomes current and would
    // already signal. The handler uses this object, which must outlive the signals of the mode
    // list.
    QObject::connect(m_mode, &QComboBox::currentIndexChanged, m_mode, [this] {
        OfferDirections();
        OfferRates();
    });
}

void EffectLists::Show(int32_t effect, int32_t delay, uint32_t multiplier, std::string_view mask) {
    const EffectPlace place = PlaceOf(m_modes, effect, mask);
    const int rate = PlaceOfRate(delay, multiplier);
    // With the signal blocked, the lists are refilled by hand below. That also covers a mode that
    // stays the same, for which no signal would come.
    const QSignalBlocker quiet(m_mode);
    m_mode->setCurrentIndex(place.mode);
    OfferDirections();
    m_direction->setCurrentIndex(m_direction->count() ? place.direction : -1);
    OfferRates();
    // A stored rate beyond those of the mode is shown as no choice, not as the ten steps that
    // OfferRates falls back on.
    m_rate->setCurrentIndex(rate < m_rate->count() ? rate : -1);
    m_shownEffect = Chosen();
    m_shownRate = StepsPerSecond();
}

void EffectLists::OfferDirections() {
    m_direction->clear();
    const int mode = m_mode->currentIndex();
    const bool hasChoice = mode >= 0 && m_modes[static_cast<size_t>(mode)].HasChoice();
    m_direction->setEnabled(hasChoice);
    if (!hasChoice) return;
    for (const auto& direction : m_modes[static_cast<size_t>(mode)].directions)
        m_direction->addItem(platform::ToQt(direction.name));
}

// A rate keeps its place in the list. Where that is too fast, ten steps a second take its place.
void EffectLists::OfferRates() {
    const int mode = m_mode->currentIndex();
    const int offered = mode < 0 ? 0 : m_modes[static_cast<size_t>(mode)].rates;
    m_rate->setEnabled(offered > 0);
    // The list is disabled but keeps its items and choice, so going from 60 steps through a mode
    // without rates to one with all rates still gives 60.
    if (!offered) return;
    const int chosen = m_rate->currentIndex();
    m_rate->clear();
    for (int i = 0; i < offered; ++i) m_rate->addItem(QString::number(kEffectRates[static_cast<size_t>(i)]));
    constexpr int kTenSteps = 9;
    m_rate->setCurrentIndex(chosen >= 0 && chosen < offered ? chosen : kTenSteps);
}

// The pointer leads into m_modes and is valid as long as this object. A mode without a choice has
// an empty direction list, for which Chosen gives 0, the place of its single direction.
const EffectMode::Direction* EffectLists::Effect() const {
    const EffectPlace chosen = Chosen();
    if (chosen.mode < 0) return nullptr;
    return &m_modes[static_cast<size_t>(chosen.mode)].directions[static_cast<size_t>(chosen.direction)];
}

std::optional<uint32_t> EffectLists::StepsPerSecond() const {
    const int rate = m_rate->currentIndex();
    return rate < 0 ? std::nullopt : std::optional(kEffectRates[static_cast<size_t>(rate)]);
}

}  // namespace designer
