/*
 * Does the arithmetic for live video choices and keeps named sets of them in the registry. Fitted
 * brings size and position within what the sign needs and the video standard can give, using
 * PlacesOf for how far the shown part may move. The rate functions turn a row of the rate list
 * into a rate, an interval and a hold time. LoadVideoSet limits stored values one by one but knows
 * no VideoBounds, so fitting its result is left to the caller.
 */
#include "apps/designer/import/video_choice.h"

#include <algorithm>

#include "libs/datafile/registry_key.h"
#include "libs/datafile/setting_values.h"

namespace designer {

VideoChoice::VideoChoice(const SignSize& sign)
    : width(static_cast<int>(sign.columns)), height(static_cast<int>(sign.rows)) {
    constexpr int kMiddle = kNeutralVideoLevel;
    levels = {kMiddle, kMiddle, kMiddle, kMiddle, kMiddle, kMiddle, kMiddle, kMiddle};
}

// Both standards have six rows, so a chosen row stays valid when the standard changes. Whatever is
// not kPal gets the first list.
const std::array<int, 6>& RatesOf(int standard) {
    static constexpr std::array<int, 6> kRates[] = {{30, 15, 10, 5, 2, 1}, {25, 12, 8, 5, 2, 1}};
    return kRates[standard == kPal];
}

uint32_t RateOf(const VideoChoice& choice) {
    return static_cast<uint32_t>(RatesOf(choice.standard)[static_cast<size_t>(choice.rate)]);
}

// Whole milliseconds, rounded down: 30 pictures give 33, 12 give 83.
int IntervalOf(const VideoChoice& choice) {
    return 1000 / static_cast<int>(RateOf(choice));
}

// A tick is 1/120 second, about 8.3 ms. The 8 ms added make up for the fractions cut off, here and
// in IntervalOf: 33 ms become 41 * 120 / 1000 = 4 ticks, where 33 alone would give 3.
uint32_t HoldTimeOf(const VideoChoice& choice) {
    return static_cast<uint32_t>((IntervalOf(choice) + 8) * 120 / 1000);
}

// --- Sizes

namespace {

struct Sides {
    int width;
    int height;
};
Sides LeastOf(const VideoBounds& bounds) {
    return {static_cast<int>(bounds.sign.columns), static_cast<int>(bounds.sign.rows)};
}
Sides MostOf(const VideoChoice& choice, const VideoBounds& bounds) {
    const VideoLimits& most = bounds.most[choice.standard == kPal];
    return {static_cast<int>(most.width), static_cast<int>(most.height)};
}

// Takes the shape from `most`. With 640 x 480, a height of 240 gives 320 x 240; if the sign is 400
// wide that is too narrow, and the width leads instead: 400 x 300.
Sides ForHeight(int height, Sides least, Sides most) {
    const int width = most.width * height / most.height;
    if (width < least.width) return {least.width, least.width * most.height / most.width};
    return width > most.width ? most : Sides{width, height};
}
Sides ForWidth(int width, Sides least, Sides most) {
    const int height = width * most.height / most.width;
    if (height < least.height) return {least.height * most.width / most.height, least.height};
    return height > most.height ? most : Sides{width, height};
}

}  // namespace

VideoPlaces PlacesOf(const VideoChoice& choice, const VideoBounds& bounds) {
    const Sides least = LeastOf(bounds), most = MostOf(choice, bounds);
    // Unscaled video comes in its full size, whatever width and height say. A picture 320 wide on
    // a sign of 128 columns leaves 192 for mostX; a larger sign leaves 0.
    const Sides whole = choice.isScaled ? Sides{choice.width, choice.height} : most;
    return {std::max(whole.width - least.width, 0), std::max(whole.height - least.height, 0)};
}

VideoChoice Fitted(VideoChoice choice, const VideoBounds& bounds, VideoSide changed) {
    const Sides least = LeastOf(bounds), most = MostOf(choice, bounds);
    const int asked = choice.width;
    // The lower limit is applied last, so the sign wins where it is larger than the video.
    // std::clamp would not allow limits in that order.
    choice.height = std::max(std::min(choice.height, most.height), least.height);
    choice.width = std::max(std::min(choice.width, most.width), least.width);
    if (choice.isScaled && choice.keepsAspect) {
        // A width that had to be limited leads as well, even if the height was changed; otherwise
        // the height would follow a width that is not possible.
        const bool byWidth = changed == VideoSide::Width || choice.width != asked;
        const Sides sides = byWidth ? ForWidth(choice.width, least, most) : ForHeight(choice.height, least, most);
        // A sign that is larger than the video still gets all of it filled.
        choice.width = std::max(sides.width, least.width);
        choice.height = std::max(sides.height, least.height);
    }
    // Rounded up to a multiple of 4: 133 becomes 136, and 136 stays. The position comes after
    // this, because its limits depend on the final width.
    choice.width = (choice.width + 3) / 4 * 4;
    const VideoPlaces places = PlacesOf(choice, bounds);
    choice.x = std::clamp(choice.x, 0, places.mostX);
    choice.y = std::clamp(choice.y, 0, places.mostY);
    return choice;
}

// --- Sets

template <class Values>
static void List(Values& values, VideoChoice& choice) {
    // Caps a stored number instead of refusing it.
    const auto most = [](uint32_t limit) { return [limit](uint32_t stored) { return std::min(stored, limit); }; };
    PictureLevels& levels = choice.levels;
    values.Number("Brightness", levels.brightness, most(kMostVideoLevel));
    values.Number("Saturation", levels.saturation, most(kMostVideoLevel));
    values.Number("Hue", levels.hue, most(kMostVideoLevel));
    values.Number("Contrast", levels.contrast, most(kMostVideoLevel));
    values.Number("RedLevel", levels.red, most(kMostVideoLevel));
    values.Number("GreenLevel", levels.green, most(kMostVideoLevel));
    values.Number("BlueLevel", levels.blue, most(kMostVideoLevel));
    values.Number("WhiteLevel", levels.white, most(kMostVideoLevel));
    values.Number("X Pos", choice.x, most(kMaxColumns));
    values.Number("Y Pos", choice.y, most(kMaxRows));
    values.Number("Width", choice.width, most(kMaxColumns));
    values.Number("Height", choice.height, most(kMaxRows));
    values.Number("KeepRatio", choice.keepsAspect);
    values.Number("ScaleVideo", choice.isScaled);
    values.Number("ShowVideo", choice.showsVideo);
    // The last of the six rows; RateOf indexes with this number and does not check it.
    values.Number("Frames/Sec", choice.rate, most(5));
    values.Number("Signal", choice.signal, most(kSVideo));
    values.Number("Standard", choice.standard, most(kPal));
}

std::string VideoSetsKey() {
    return CLxRegistryKey::BuildRegistryKey("Lxedit", "AcquireVIR\\Settings");
}

bool SaveVideoSet(std::string_view name, const VideoChoice& choice) {
    return WriteValues(VideoSetsKey() + "\\" + std::string(name), choice, platform::Hive::User);
}

VideoChoice LoadVideoSet(std::string_view name, const SignSize& sign) {
    VideoChoice choice(sign);
    // Set before reading, so a stored ScaleVideo can still replace it.
    choice.isScaled = false;
    ReadValues(VideoSetsKey() + "\\" + std::string(name), choice, platform::Hive::User);
    // Here the height follows the shape of the sign, not of the video, and replaces the stored
    // one: width 256 on a sign of 128 columns and 64 rows gives 128.
    if (choice.keepsAspect) choice.height = choice.width * static_cast<int>(sign.rows) / static_cast<int>(sign.columns);
    return choice;
}

}  // namespace designer
