/*
 * Stores what is changed before it emits Changed, so that listeners already read the new state.
 */
#include "libs/commondlg/pictures/capture_choice.h"

#include <utility>

void CaptureChoice::SetSign(const SignSize& sign) {
    m_sign = sign;
    Q_EMIT Changed();
}

void CaptureChoice::SetPicture(std::shared_ptr<const platform::Bitmap> picture, Area area) {
    m_picture = std::move(picture);
    // Bounds() reads m_picture, so the new picture has to be in place first.
    if (area == Area::BeginsAnew) m_settings.area = SignSized(m_settings.area, Bounds());
    Q_EMIT Changed();
}

CaptureBounds CaptureChoice::Bounds() const {
    return {m_picture ? m_picture->Width() : 0, m_picture ? m_picture->Height() : 0, static_cast<int>(m_sign.columns),
            static_cast<int>(m_sign.rows)};
}

void CaptureChoice::Set(const CaptureSettings& settings) {
    m_settings = settings;
    Q_EMIT Changed();
}

void CaptureChoice::SetArea(const CaptureArea& area) {
    // An equal area gives no signal, unlike Set, which emits even for equal settings.
    if (area == m_settings.area) return;
    m_settings.area = area;
    Q_EMIT Changed();
}

void CaptureChoice::Reset() {
    m_settings.levels = {};
    m_settings.drop = false;
    m_settings.area.autoCenter = false;
    m_settings.area.keepAspect = true;
    // Comes after the flags, as SignSized starts from the area that holds them.
    m_settings.area = SignSized(m_settings.area, Bounds());
    Q_EMIT Changed();
}
