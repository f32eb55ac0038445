#include "services/sign/playing/card_keeper.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "driver/card/card_interface.h"
#include "services/sign/card/card_control.h"
#include "services/sign/card/tolan_card.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/playing/picture_queue.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Ticks;

namespace {

constexpr int kToDarken = 1000;                                          // milliseconds, for a card that answers
constexpr int kToSwitch = 2000;                                          // as well
constexpr int64_t kBeforeFaces = 5000 * platform::kTicksPerMillisecond;  // that the card did not switch are tried again

}  // namespace

// --- SignCard

void SignCard::SetDimmingChanged() {
    m_state->wishes.isDimmingChanged = true;
    m_wanted.Set();
}

void SignCard::SendSize() {
    m_state->wishes.isSizeWanted = true;
    m_wanted.Set();
}

void SignCard::Correct(uint8_t faces, std::span<const std::byte> pixels) {
    const auto state = m_state.Hold();
    for (uint32_t face = 1; face <= 8; ++face)
        if (faces >> (face - 1) & 1) state->wishes.corrections[face].assign(pixels.begin(), pixels.end());
    m_wanted.Set();
}

platform::Error SignCard::EnableFaces(uint8_t faces) {
    {
        const auto state = m_state.Hold();
        state->faces = faces;
        if (state->areFacesTaken && !m_sign.Config().device.empty()) return 0;
    }
    const std::byte mask{faces};
    platform::Error error;
    do {
        error = DriverIoctl(Device(), kCardEnableFace, {&mask, 1}, {}, kToSwitch);
    } while (error == platform::kErrorOperationAborted);  // the sign was blanked meanwhile
    m_state->wishes.switched = error;
    m_wanted.Set();
    return error;
}

// --- CardKeeper

CardKeeper::CardKeeper(CSign& sign, SignCard& card, PictureQueue& queue)
    : m_sign(sign),
      m_card(card),
      m_queue(queue),
      m_dimming(sign, sign.VideoLink(), sign.Dimming(), sign.Service().options.withDimming),
      m_calibration(sign, sign.VideoLink()),
      m_starter(sign, [this] { return StartCard(); }) {}

void CardKeeper::Start() {
    Use(StartCard());
}

platform::Device CardKeeper::StartCard() {
    const platform::Device device = DownloadController(m_sign, m_sign.Service().exePath);
    m_card.m_state->isReady = true;
    SendSize(device);
    return device;
}

bool CardKeeper::SendSize(const platform::Device& device) {
    const auto arePartnersReady = [this] {
        return std::ranges::all_of(m_sign.Service().signs, [this](const auto& other) {
            return !other->IsStarted() || !SharesCard(m_sign, *other) || other->FrameGen().Card().IsReady();
        });
    };
    return SendSignSize(m_sign, m_sign.VideoLink(), device, arePartnersReady);
}

// One that is not open is started again until it is. The sign plays on meanwhile.
void CardKeeper::Use(const platform::Device& device) {
    m_card.m_state->device = device;
    m_queue.SetCard(device);
    m_dimming.SetChanged();
    m_dimming.SendDimming(device);
    if (device.IsOpen()) m_sign.dimmingChanged.Set();  // the photocell can be read
    GiveBackFaces();
    m_calibration.Begin();
    if (!device.IsOpen() && !m_sign.Config().device.empty()) m_starter.Begin();
}

// What others have asked of the faces meanwhile is done now, if there is a card.
void CardKeeper::GiveBackFaces() {
    if (m_card.Faces() != 0xFF) Darken();
    std::optional<uint8_t> faces;
    {
        const auto state = m_card.m_state.Hold();
        state->areFacesTaken = false;
        if (state->device.IsOpen()) faces = state->faces;
    }
    m_switchFacesAt = platform::kNever;
    if (faces) std::ignore = m_card.EnableFaces(*faces);
}

// Since faces that are switched off keep what they show. The picture comes back with the next repetition.
void CardKeeper::Darken() {
    const std::vector<std::byte> dark(sizeof(FRAME_HEADER) + m_sign.Config().FrameBytes());  // due at once
    platform::DeviceRequest request;
    const bool isOnItsWay = m_card.Device().Write(dark, request) == platform::kErrorIoPending;
    if (isOnItsWay && !request.Done().Wait(kToDarken)) request.Cancel();
}

void CardKeeper::Tend() {
    const SignCard::Wishes wishes = std::exchange(m_card.m_state->wishes, {});
    if (wishes.isDimmingChanged) m_dimming.SetChanged();
    if (wishes.switched.value_or(0)) m_switchFacesAt = Ticks() + kBeforeFaces;
    if (!wishes.corrections.empty()) m_calibration.Take(wishes.corrections);
    if (Ticks() >= m_switchFacesAt) GiveBackFaces();
    const platform::Device device = m_card.Device();
    if (wishes.isSizeWanted && device.IsOpen() && !SendSize(device)) Use({});
    // Faces that were off have missed the picture on the sign.
    if (wishes.isSizeWanted || wishes.switched == platform::Error(0)) m_queue.Repeat();

    if (m_queue.HasLostCard()) Use({});
    if (m_starter.Succeeded().IsSet()) Use(m_starter.TakeCard());
    if (m_calibration.IsDue().IsSet()) {
        {
            const auto state = m_card.m_state.Hold();
            state->areFacesTaken = true;
            state->faces = state->faces.value_or(0xFF);
        }
        m_calibration.SendNext(m_card.Device());
        GiveBackFaces();
        m_queue.Repeat();
    }
}

int64_t CardKeeper::SendDimming() {
    if (std::exchange(m_isSilent, !m_queue.IsSeen()) && !m_isSilent)
        m_switchFacesAt = Ticks();  // a card that was silent has missed them, and tells nobody
    return std::min(m_dimming.SendDimming(m_card.Device()), m_switchFacesAt);
}

std::array<platform::Event*, 3> CardKeeper::Events() {
    return {m_dimming.Ended(), &m_starter.Succeeded(), &m_calibration.IsDue()};
}

void CardKeeper::Close() {
    platform::Device device = std::exchange(m_card.m_state->device, {});
    std::ignore = DriverIoctl(device, kTolanPrepare, {});  // other cards refuse it
    device.Close();
}

}  // namespace signservice
