#include "services/sign/devices/own_picture.h"

#include "services/sign/card/card_control.h"
#include "services/sign/sign_base.h"

namespace signservice {

namespace {

constexpr int kSwitchTime = 1000;  // milliseconds

}  // namespace

OwnPicture::OwnPicture(SignBase& sign, CRavexLink& videoLink)
    : m_sign(sign), m_videoLink(videoLink), m_hasUnit(videoLink.IsOpen()) {
    if (!m_hasUnit) return;
    TellStep(sign, "RxV");
    videoLink.CoverVideo();
    sign.Pause(kSwitchTime);
}

OwnPicture::~OwnPicture() {
    if (!m_hasUnit) return;
    TellStep(m_sign, "RxRstr");
    m_videoLink.UncoverVideo();
}

}  // namespace signservice
