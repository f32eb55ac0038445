// The lists in which one effect of a frame is chosen: its mode, its direction or shape, and its rate.
#pragma once

#include <QComboBox>
#include <optional>

#include "apps/designer/properties/effect_modes.h"

namespace designer {

class EffectLists {
public:
    // The controls with their numbers, for a layout to own.
    EffectLists(EffectModes modes, int mode, int direction, int rate);
    EffectLists(const EffectLists&) = delete;
    EffectLists& operator=(const EffectLists&) = delete;

    QComboBox* Mode() const { return m_mode; }
    QComboBox* Direction() const { return m_direction; }
    QComboBox* Rate() const { return m_rate; }

    // As a frame has them. The mask is that of a gradient.
    void Show(int32_t effect, int32_t delay, uint32_t multiplier, std::string_view mask = {});

    const EffectMode::Direction* Effect() const;  // null while none is chosen
    std::optional<uint32_t> StepsPerSecond() const;

    bool HasNewEffect() const { return Chosen() != m_shownEffect; }
    bool HasNewRate() const { return StepsPerSecond() != m_shownRate; }

private:
    EffectPlace Chosen() const { return {m_mode->currentIndex(), std::max(m_direction->currentIndex(), 0)}; }
    void OfferDirections();
    void OfferRates();

    const EffectModes m_modes;
    QComboBox* m_mode;
    QComboBox* m_direction;
    QComboBox* m_rate;
    EffectPlace m_shownEffect;
    std::optional<uint32_t> m_shownRate;
};

}  // namespace designer
