/*
 * Turns a picture into the raw bulb bytes of one sign frame. Make first brings the chosen area to
 * the size of the sign and keeps that result, then runs levels, effects and bulb conversion on a
 * copy, so a change of levels or effects alone skips the scaling. SetPicture discards what was
 * kept.
 */
#include "libs/import/frame_maker.h"

#include <algorithm>
#include <tuple>

#include "platform/picture/adjust.h"
#include "platform/picture/raster.h"
#include "platform/picture/transform.h"

using platform::Bitmap;
using platform::Rect;

void Adjust(Bitmap& picture, const PictureLevels& levels) {
    // Level 90 gives (90 - 64) * 1000 / 64 = 406, and 128 gives the full 1000. Level 64 gives 0,
    // which skips the call below.
    const auto change = [](int level, int most) { return (std::clamp(level, 0, 128) - kNeutralLevel) * most / 64; };
    if (const int brightness = change(levels.brightness, 1000)) ChangeBrightness(picture, brightness);
    if (const int contrast = change(levels.contrast, 1000)) ChangeContrast(picture, contrast);
    if (const int degrees = change(levels.hue, 180)) TurnHue(picture, degrees);
    if (const int saturation = change(levels.saturation, 1000)) ChangeSaturation(picture, saturation);
}

BulbColorAdjustments BulbAdjustments(const PictureLevels& levels) {
    // The sign flips because these numbers darken: level 0 becomes 64, level 128 becomes -64.
    const auto darker = [](int level) { return std::clamp(kNeutralLevel - level, -64, 64); };
    return {darker(levels.red), darker(levels.green), darker(levels.blue), darker(levels.white)};
}

std::vector<std::byte> BulbsOf(const Bitmap& picture, const SignSize& sign, const BulbColorAdjustments& adjustments) {
    std::vector<std::byte> bulbs(sign.FrameBytes());
    ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), sign.rows, sign.columns,
                    sign.color, adjustments);
    return bulbs;
}

void FrameMaker::SetPicture(std::shared_ptr<const Bitmap> picture) {
    m_picture = std::move(picture);
    if (m_picture && m_picture->Bits() != 24) m_picture = std::make_shared<const Bitmap>(ToDepth(*m_picture, 24));
    // An empty m_fitted makes Fit work again; otherwise the same area would still show the former
    // picture.
    m_fitted = {};
}

CaptureBounds FrameMaker::Bounds() const {
    return {m_picture ? m_picture->Width() : 0, m_picture ? m_picture->Height() : 0, static_cast<int>(m_sign.columns),
            static_cast<int>(m_sign.rows)};
}

void FrameMaker::Fit(const Rect& rect, bool drop) {
    const auto key = [](const Rect& area, bool dropped) {
        return std::tuple(area.x, area.y, area.width, area.height, dropped);
    };
    if (!m_fitted.IsEmpty() && key(rect, drop) == key(m_rect, m_drop)) return;
    m_rect = rect;
    m_drop = drop;
    const int columns = static_cast<int>(m_sign.columns), rows = static_cast<int>(m_sign.rows);
    m_fitted = {};
    if (m_picture && !drop) m_fitted = ResizePart(*m_picture, rect, columns, rows);
    // Still empty when dropping, without a picture, or when scaling yielded nothing, as with an
    // area outside the picture.
    if (!m_fitted.IsEmpty()) return;
    m_fitted = Bitmap(columns, rows, 24);
    if (m_picture && drop) {
        // An area 24 wide on 48 columns fills the left 24 and leaves the rest blank.
        Blit(m_fitted, {0, 0, std::min(rect.width, columns), std::min(rect.height, rows)}, *m_picture, {rect.x, rect.y},
             platform::rop::S);
    }
}

std::vector<std::byte> FrameMaker::Make(const CaptureSettings& settings) {
    Fit(RectOf(settings.area, Bounds()), settings.drop);
    Bitmap picture = m_fitted;
    Adjust(picture, settings.levels);
    ApplyEffects(picture, settings.effects, m_sign.color);
    return BulbsOf(picture, m_sign, BulbAdjustments(settings.levels));
}
