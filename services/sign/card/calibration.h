// Calibration of a sign's faces: cards of signs with three colours correct each pixel by values that they are sent, as
// bulbs, in calibration frames.
//
// What sends them takes seconds, so never call it under the sign's lock. Afterwards the next picture has to begin a
// sequence.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "common/sign_types.h"
#include "platform/files/file_inquiry.h"
#include "platform/link/device.h"
#include "services/sign/devices/own_picture.h"
#include "services/sign/sign_config.h"

namespace signservice {

class SignBase;

// Pixels are blue, green and red, without padding, the top row first.
inline size_t CalibrationBytes(const SignConfig& config) {
    return size_t{config.rows} * config.columns * 3;
}

// Pixels for the lamps of each face, from 1; none where they are to have those of its file.
using FaceCorrections = std::map<uint32_t, std::vector<std::byte>>;

struct CalibrationBulbs {
    uint8_t component = 0xFF;  // the bits of a colour component that they carry
    std::vector<std::byte> bulbs;
};

// What a card gets for the pixels of its sign: one frame or two, none for a format without calibration.
std::vector<CalibrationBulbs> ToCalibrationBulbs(std::span<const std::byte> pixels, const SignConfig& config);

// Sends a frame to these faces (bit 0 is face A) and waits until the card has it. It begins with a FRAME_HEADER and the
// component, see kCalibrationHeaderSize. Gives the first error.
platform::Error SendCalibrationFrame(SignBase& sign, platform::Device card, uint8_t faces,
                                     std::span<const std::byte> frame);

// Whether the file that the settings name for a face, 1 to 8, can be sent; a face without one is well, too. Refusals:
// 87 no such face, 2 it does not open, 11 it is no calibration of this sign, 51 its folder does not answer.
platform::Error CheckCalibrationFile(const SignBase& sign, uint32_t face);

// Keeps the faces of a sign corrected by what somebody tries out on them, else by their files, and those without one
// not at all. The card gets them one by one, and the sign shows its next picture between them: it stands still for
// seconds with each. What fails is the sign's fault, and done again when it can succeed, until it does. A video unit is
// switched to the sign's own picture meanwhile. Nothing happens where the format has no calibration.
class Calibration {
public:
    Calibration(SignBase& sign, CRavexLink& videoLink) : m_sign(sign), m_videoLink(videoLink) {}

    void Begin();  // with a card that has just started, and corrects nothing yet
    void Take(FaceCorrections wishes);

    platform::Event& IsDue() { return m_inquiry.Yes(); }
    void SendNext(platform::Device card);  // then

private:
    struct Missing {
        platform::Error error = 0;  // of the last attempt; without one it is the face's turn
        bool isRefused = false;     // by the card
    };

    auto Next() {
        return std::ranges::find_if(m_missing, [](const auto& face) { return !face.second.error; });
    }
    bool IsUnderWay() { return Next() != m_missing.end(); }
    void Continue(int pause = 0);
    void TellFaults();

    SignBase& m_sign;
    CRavexLink& m_videoLink;
    std::optional<OwnPicture> m_ownPicture;  // while it is under way
    FaceCorrections m_tried;
    std::map<uint32_t, Missing> m_missing;  // by face
    platform::FileInquiry m_inquiry;
};

}  // namespace signservice
