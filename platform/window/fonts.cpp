/*
 * Turns stored fonts into Qt's and back. Sizes go through points at a fixed 96 pixels to the inch,
 * and FromQt writes the height of the letters, below 0, even where the record had that of the
 * cell.
 */
#include "platform/window/fonts.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr double kPointsPerPixel = 72.0 / 96;
constexpr int kFixedPitch = 1;

}  // namespace

QFont ToQt(const FontRecord& record) {
    // A name that fills the whole array has no zero at its end.
    QFont font(ToQt(std::string_view(record.face, strnlen(record.face, sizeof record.face))));
    if (record.height) font.setPointSizeF(std::abs(record.height) * kPointsPerPixel);
    if (record.height > 0) {  // that of the cell, with the room for accents
        // The size set above serves only to measure the font. If letters of 40 pixels need a cell
        // of 46, a cell of 40 leaves them 34.8 pixels, or 26.1 points.
        const double share = QFontInfo(font).pixelSize() / QFontMetricsF(font).height();
        font.setPointSizeF(record.height * share * kPointsPerPixel);
    }
    if (record.weight) font.setWeight(static_cast<QFont::Weight>(std::clamp(record.weight, 1, 1000)));
    font.setItalic(record.italic);
    font.setUnderline(record.underline);
    font.setStrikeOut(record.strikeOut);
    return font;
}

FontRecord FromQt(const QFont& font) {
    FontRecord record;
    // A font whose size was set in pixels has -1 here, so its points come from the font actually
    // found.
    const double points = font.pointSizeF() > 0 ? font.pointSizeF() : QFontInfo(font).pointSizeF();
    record.height = -static_cast<int32_t>(std::lround(points / kPointsPerPixel));
    record.weight = font.weight();
    record.italic = font.italic();
    record.underline = font.underline();
    record.strikeOut = font.strikeOut();
    if (QFontInfo(font).fixedPitch()) record.pitchAndFamily = kFixedPitch;
    FromQt(font.family()).copy(record.face, sizeof record.face);
    return record;
}

}  // namespace platform
