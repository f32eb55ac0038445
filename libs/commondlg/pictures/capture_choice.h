// What a person has chosen about a picture that becomes a frame, with the picture and the sign.
#pragma once

#include <QObject>
#include <memory>
#include <string>

#include "libs/import/frame_maker.h"

class CaptureChoice : public QObject {
    Q_OBJECT

public:
    explicit CaptureChoice(const SignSize& sign = {}) : m_sign(sign) {}

    const SignSize& Sign() const { return m_sign; }
    void SetSign(const SignSize& sign);

    // Of any depth. The area begins anew, as large as the sign and in the middle, or it stays where it is: for the next
    // picture of a film, or of a row of files that are cut alike.
    enum class Area { BeginsAnew, Stays };
    void SetPicture(std::shared_ptr<const platform::Bitmap> picture, Area area = Area::BeginsAnew);
    const std::shared_ptr<const platform::Bitmap>& Picture() const { return m_picture; }

    CaptureBounds Bounds() const;

    const CaptureSettings& Settings() const { return m_settings; }
    void Set(const CaptureSettings& settings);
    void SetArea(const CaptureArea& area);
    void Reset();  // the levels and the area; effects stay

    std::string setName;  // under which the settings were loaded or saved last

Q_SIGNALS:
    void Changed();  // whatever it was

private:
    SignSize m_sign;
    std::shared_ptr<const platform::Bitmap> m_picture;
    CaptureSettings m_settings;
};
