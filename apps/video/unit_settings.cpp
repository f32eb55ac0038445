/*
 * Carries the settings of a unit between the sign service and a table with four numbers for each
 * setting. ReadUnit fills the table, and what stays unknown is later passed over by SendToUnit.
 * SetDefaults changes the table alone and sends nothing; it goes by the line width and format
 * found there, so the unit should have been read first.
 */
#include "apps/video/unit_settings.h"

#include <algorithm>
#include <tuple>

#include "common/bulb_formats.h"
#include "common/video_link.h"

namespace video {

namespace {

constexpr int32_t kUnknown = UnitSettings::kUnknown;

// Replaces each number that is out of range by itself: a top or left end becomes 0, a height or
// width the most there is. So {-5, 10, 900, 640} becomes {0, 10, 768, 640}.
void Limit(UnitSettings::Numbers& area) {
    constexpr int32_t kMost[] = {kMostRows, kMostColumns, kMostRows, kMostColumns};
    for (int i = kTop; i <= kWidth; ++i)
        if (area[i] < 0 || area[i] > kMost[i]) area[i] = i < kHeight ? 0 : kMost[i];
}

}  // namespace

UnitSettings::UnitSettings() {
    for (Numbers& each : numbers) each.fill(kUnknown);
}

UnitSettings ReadUnit(CLxCmnSS& signs, const std::string& sign, tag_LX_SIGN_COLOR color) {
    UnitSettings unit;
    signs.RxReadBCHS(sign, unit[kBrightness][0], unit[kContrast][0], unit[kHue][0], unit[kSaturation][0]);
    signs.RxReadFmtInpSrc(sign, unit[kFormat][0], unit[kInput][0], unit[kSource][0]);

    auto& area = unit[kViewableArea];
    // Limited only after a successful read. Otherwise the unknown -1 would turn into 0 or a full
    // size, and would later be sent as if the unit had told it.
    if (signs.RxReadViewableArea(sign, area[0], area[1], area[2], area[3])) Limit(area);
    auto& window = unit[kWindow];
    // A negative top counts as having no window area. The same four numbers are then read as ends,
    // and hasWindowArea tells SendToUnit which of the two calls fits them.
    unit.hasWindowArea = signs.RxReadWindowArea(sign, window[0], window[1], window[2], window[3]) && window[kTop] >= 0;
    if (!unit.hasWindowArea) signs.RxReadWindow(sign, window[0], window[1], window[2], window[3]);

    auto& levels = unit[kKeyLevels];
    signs.RxReadKeyLevels(sign, levels[0], levels[1], levels[2], levels[3]);
    // The unknown -1 is below the highest level and so stays as it is.
    for (int32_t& level : levels) level = std::min(level, static_cast<int32_t>(MaxLevel(color)));

    signs.RxReadGammaData(sign, unit[kGamma][0], unit[kGamma][1], unit[kGamma][2]);
    signs.RxReadVideoModes(sign, unit[kVideoModes][0], unit[kVideoModes][1]);
    signs.RxReadFrameDelay(sign, unit[kFrameDelay][0]);
    signs.RxReadLineWidth(sign, unit[kLineWidth][0]);
    signs.RxReadVerticalFilter(sign, unit[kVerticalFilter][0]);
    signs.RxReadHorizontalFilter(sign, unit[kHorizontalFilter][0]);
    char mode;
    if (signs.RxReadTimeConstMode(sign, mode)) unit[kTimeConstMode][0] = mode;
    // The cast makes a byte of 0xFF the unknown -1 even where char is unsigned.
    if (signs.RxReadBlueOnlyMode(sign, mode)) unit[kBlueOnly][0] = static_cast<int8_t>(mode);
    return unit;
}

Settings SendToUnit(CLxCmnSS& signs, const std::string& sign, const UnitSettings& unit, Settings wanted,
                    std::string& failures) {
    Settings failed;
    // Sends one number of a setting if it is wanted and known. A failure is noted and the rest is
    // still sent.
    const auto one = [&](Setting setting, const auto& send, size_t place = 0) {
        const int32_t value = unit[setting][place];
        if (!wanted[setting] || value == kUnknown || send(value)) return;
        failed.set(setting);
        const std::string line = signs.GetLastError() + "\n";
        // The same reason several times in a row gives one line, as when a unit answers nothing at
        // all.
        if (!failures.ends_with(line)) failures += line;
    };
    // Spreads the four numbers into the arguments of one call. Only the first is checked for being
    // unknown, so they have to be known or unknown together.
    const auto four = [&](Setting setting, const auto& send) {
        one(setting, [&](int32_t) { return std::apply(send, unit[setting]); });
    };
    one(kFormat, [&](int32_t format) { return signs.RxSetFormat(sign, format); });
    four(kViewableArea, [&](auto... area) { return signs.RxSetViewableArea(sign, area...); });
    one(kInput, [&](int32_t input) { return signs.RxSetInput(sign, input); });
    one(kSource, [&](int32_t source) { return signs.RxSetSource(sign, source); });
    four(kWindow, [&](auto... window) {
        return unit.hasWindowArea ? signs.RxSetWindowArea(sign, window...) : signs.RxSetWindow(sign, window...);
    });
    one(kBrightness, [&](int32_t level) { return signs.RxSetBrightness(sign, level); });
    one(kContrast, [&](int32_t level) { return signs.RxSetContrast(sign, level); });
    one(kHue, [&](int32_t level) { return signs.RxSetHue(sign, level); });
    one(kSaturation, [&](int32_t level) { return signs.RxSetSaturation(sign, level); });
    four(kKeyLevels, [&](auto... levels) { return signs.RxSetKeyLevels(sign, levels...); });
    // Gamma takes three calls, each skipped if its own number is unknown. One that fails marks the
    // whole setting as failed.
    one(kGamma, [&](int32_t isCorrected) { return signs.RxSetGammaCorrection(sign, isCorrected); });
    one(
        kGamma, [&](int32_t tenths) { return signs.RxSendGammaValue(sign, tenths); }, 1);
    one(
        kGamma, [&](int32_t level) { return signs.RxSendBlackLevel(sign, level); }, 2);
    one(kVideoModes, [&](int32_t mode) { return signs.RxSendFrameMode(sign, mode); });
    one(
        kVideoModes, [&](int32_t mode) { return signs.RxSendDeintMode(sign, mode); }, 1);
    one(kBlueOnly, [&](int32_t isOn) { return signs.RxSendBlueOnlyMode(sign, static_cast<char>(isOn)); });
    one(kLineWidth, [&](int32_t width) { return signs.RxSendLineWidth(sign, width); });
    one(kFrameDelay, [&](int32_t delay) { return signs.RxSendFrameDelay(sign, delay); });
    one(kTimeConstMode, [&](int32_t mode) { return signs.RxSetTimeConstMode(sign, static_cast<char>(mode)); });
    one(kVerticalFilter, [&](int32_t filter) { return signs.RxSendVerticalFilter(sign, filter); });
    one(kHorizontalFilter, [&](int32_t filter) { return signs.RxSendHorizontalFilter(sign, filter); });
    return failed;
}

void SetDefaults(UnitSettings& unit, int32_t rows, int32_t columns) {
    struct Frame {
        int32_t height, width, top, left;
    };
    // Units that know a line width see the whole picture, older ones half of it.
    const bool isNew = unit[kLineWidth][0] != kUnknown;
    const bool isNtsc = unit[kFormat][0] <= LX_RAVEX_NTSC;
    const Frame frame = isNew    ? isNtsc ? Frame{480, 640, 33, 88} : Frame{576, 768, 38, 88}
                           : isNtsc ? Frame{240, 320, 15, 0}
                                 : Frame{288, 384, 20, 0};
    int32_t height = frame.height * 93 / 100;
    int32_t width = frame.width * 93 / 100;
    // Without a size of the sign the area keeps the proportions of the picture, and there is no
    // division by zero.
    if (rows > 0 && columns > 0) {
        // A sign taller than 4 to 3 keeps the height and gets a smaller width, a wider one the
        // reverse. On a new NTSC unit 93 percent is 446 by 595; a sign of 48 rows and 200 columns
        // then gets a height of 595 * 48 / 200 = 142.
        if (rows * 4 >= columns * 3)
            width = height * columns / rows;
        else
            height = width * rows / columns;
    }
    // Centered in the frame: that sign begins at 33 + (480 - 142) / 2 = 202 from the top and 88 +
    // (640 - 595) / 2 = 110 from the left.
    unit[kViewableArea] = {frame.top + (frame.height - height) / 2, frame.left + (frame.width - width) / 2, height,
                           width};
    unit[kBrightness][0] = 128;
    unit[kContrast][0] = 64;
    unit[kHue][0] = 128;
    unit[kSaturation][0] = 64;
    unit[kSource][0] = LX_RAVEX_VIDEO;
    unit[kTimeConstMode][0] = 'V';
}

}  // namespace video
