// The controller card of a sign, beside what plays: it is started, and again whenever it is lost, and has the
// brightness, the corrections of its lamps and the faces that people want.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "platform/link/device.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "services/sign/card/calibration.h"
#include "services/sign/card/card_dimming.h"
#include "services/sign/card/card_start.h"

namespace signservice {

class CSign;
class PictureQueue;

// For all who want something of the card. Any thread.
class SignCard {
public:
    // Sets `wanted` when there is something to do for the keeper.
    SignCard(const CSign& sign, platform::Event& wanted) : m_sign(sign), m_wanted(wanted) {}

    platform::Device Device() const { return m_state->device; }  // the same one; not open without a card
    bool IsReady() const { return m_state->isReady; }            // it has been started, or found missing

    void SetDimmingChanged();  // it is sent at once
    void SendSize();           // once more
    // What the lamps of these faces (bit 0 is face A) are to have: `pixels`, or without any those of their files.
    void Correct(uint8_t faces, std::span<const std::byte> pixels = {});
    uint8_t Faces() const { return m_state->faces.value_or(0xFF); }  // that are on
    platform::Error EnableFaces(uint8_t faces);  // a card that does not switch them now does so as soon as it answers

private:
    friend class CardKeeper;

    struct Wishes {
        bool isDimmingChanged = false;
        bool isSizeWanted = false;
        FaceCorrections corrections{};
        std::optional<platform::Error> switched{};  // what came of the last attempt to switch faces
    };
    struct State {
        platform::Device device;
        bool isReady = false;
        bool areFacesTaken = true;     // while the card starts, or gets the corrections of one of them
        std::optional<uint8_t> faces;  // that are to be on, also afterwards; none for a card that never switched any
        Wishes wishes;
    };

    const CSign& m_sign;
    platform::Event& m_wanted;
    platform::Guarded<State> m_state;
};

// Does what is wanted. Used by the frame generator's thread.
class CardKeeper {
public:
    CardKeeper(CSign& sign, SignCard& card, PictureQueue& queue);

    void Start();  // takes seconds
    void Tend();   // does what is wanted, or due
    // The brightness goes behind the pictures that the card has been sent. Gives the moment for the next Tend.
    int64_t SendDimming();
    std::array<platform::Event*, 3> Events();  // at which to do so, too
    void Close();

private:
    platform::Device StartCard();  // not open when it refuses
    bool SendSize(const platform::Device& device);
    void Use(const platform::Device& device);
    void GiveBackFaces();
    void Darken();

    CSign& m_sign;
    SignCard& m_card;
    PictureQueue& m_queue;
    DimmingSender m_dimming;
    Calibration m_calibration;
    int64_t m_switchFacesAt = platform::kNever;
    bool m_isSilent = false;
    CardStarter m_starter;
};

}  // namespace signservice
