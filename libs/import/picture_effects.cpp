/*
 * Runs a picture through the chosen effects in the order of their numbers, each working on what
 * the one before has left. One table ties the number of an effect to its dialog question, its
 * function and its first value; the constructor of PictureEffects, QuestionOf and ApplyEffects all
 * index it by that number. Apply brings a setting into the range of the question before the
 * function gets it. Gamma and the reduction of colours have no function in the table and are done
 * in ApplyEffects itself.
 */
#include "libs/import/picture_effects.h"

#include <algorithm>

#include "common/bulb_formats.h"
#include "platform/picture/adjust.h"
#include "platform/picture/filters.h"
#include "platform/picture/transform.h"

using platform::Bitmap;

namespace {

constexpr std::string_view kDirections = "North|North-East|East|South-East|South|South-West|West|North-West";
constexpr std::string_view kType = "&Filter Type", kTwoWays = "Horizontal|Vertical";

constexpr int kWholeTurn = 360;

// A question left empty has the range 0 to 0 and no choices, so its function gets 0 for both
// numbers. A null apply is allowed just where ApplyEffects does the work itself.
struct Entry {
    EffectQuestion question = {};
    void (*apply)(Bitmap& picture, int value, int choice);
    int preset = 0;
};

// In the order of their numbers.
const Entry kEntries[] = {
    {{}, [](Bitmap& picture, int, int) { EnhanceEdges(picture); }},
    {{}, [](Bitmap& picture, int, int) { Equalize(picture); }},
    {{}, nullptr},
    {{}, [](Bitmap& picture, int, int) { picture = FlipVertical(picture); }},
    {{}, [](Bitmap& picture, int, int) { picture = FlipHorizontal(picture); }},
    {{"Rotate", "&Angle", -kWholeTurn, kWholeTurn},
     [](Bitmap& picture, int value, int) {
         // Brings the turned picture back to the size it had before. Width and height are still
         // the old ones here, because the assignment comes last.
         picture = Resize(Rotate(picture, value), picture.Width(), picture.Height(), platform::Scaling::Smooth);
     }},
    {{"Posterize", "&Levels", 2, 64}, [](Bitmap& picture, int value, int) { Posterize(picture, value); }, 2},
    {{"Mosaic", "&Size", 2, 64}, [](Bitmap& picture, int value, int) { Mosaic(picture, value); }, 2},
    {{"Average", "&Size", 3, 11, 2}, [](Bitmap& picture, int value, int) { Average(picture, value); }, 3},
    {{"Median", "&Size", 3, 11, 2}, [](Bitmap& picture, int value, int) { Median(picture, value); }, 3},
    {{"Sharpen", "&Change", -100, 100}, [](Bitmap& picture, int value, int) { Sharpen(picture, value); }},
    {{"Add Noise", "&Level", 0, 100, 10, "&Channel", "Master|Red|Green|Blue", true},
     [](Bitmap& picture, int value, int choice) {
         // The choice is cast as it is, so the names in the question have to stand in the order of
         // the enumerators. The same holds for the other casts in this table.
         AddNoise(picture, value, static_cast<platform::NoiseChannel>(choice));
     }},
    {{"Emboss", "&Level", 0, 100, 10, "&Direction", kDirections, true},
     [](Bitmap& picture, int value, int choice) { Emboss(picture, static_cast<platform::Direction>(choice), value); },
     50},
    {{"Gradient", {}, 0, 0, 0, kType, kDirections},
     [](Bitmap& picture, int, int choice) { Gradient(picture, static_cast<platform::Direction>(choice)); }},
    {{"Laplacian", {}, 0, 0, 0, kType, "Filter 1|Filter 2|Filter 3|Diagonal|Horizontal|Vertical"},
     [](Bitmap& picture, int, int choice) { Laplacian(picture, static_cast<platform::LaplacianWay>(choice)); }},
    {{"Sobel", {}, 0, 0, 0, kType, kTwoWays},
     [](Bitmap& picture, int, int choice) { Sobel(picture, static_cast<platform::EdgeWay>(choice)); }},
    {{"Prewitt", {}, 0, 0, 0, kType, kTwoWays},
     [](Bitmap& picture, int, int choice) { Prewitt(picture, static_cast<platform::EdgeWay>(choice)); }},
    {{"Shift and Difference", {}, 0, 0, 0, kType, "Diagonal|Horizontal|Vertical"},
     [](Bitmap& picture, int, int choice) { ShiftAndDifference(picture, static_cast<platform::ShiftWay>(choice)); }},
    {{"Line Segment", {}, 0, 0, 0, kType, "Horizontal|Vertical|Left to Right|Right to Left"},
     [](Bitmap& picture, int, int choice) { FindLines(picture, static_cast<platform::LineWay>(choice)); }},
    {{"Halftone", "&Angle", -359, 359, 10, "&Type", "Print|View"},
     [](Bitmap& picture, int value, int choice) {
         Halftone(picture, static_cast<platform::HalftoneWay>(choice), value);
     }},
    {{}, [](Bitmap& picture, int, int) { TurnGrey(picture); }},
    {{}, [](Bitmap& picture, int, int) { Invert(picture); }},
    {{"Histo-Contrast", "&Change", -100, 100, 10, {}, {}, true},
     [](Bitmap& picture, int value, int) { ChangeContrastAroundMean(picture, value * 10); }},
    {{}, [](Bitmap& picture, int, int) { StretchIntensity(picture); }},
};
// Catches a missing or surplus entry, but not two that have changed places.
static_assert(std::size(kEntries) == kEffectCount);

// Values come from dialogs and from callers.
void Apply(Bitmap& picture, const Entry& entry, const EffectSetting& setting) {
    const EffectQuestion& question = entry.question;
    // Has to come before clamping, as it is the value that was set which counts.
    if (question.isOffAtZero && setting.value == 0) return;
    // There is one separator fewer than there are names, which makes their count the highest
    // choice: "Master|Red|Green|Blue" has 3, so a choice of 7 becomes 3. Without choices it is 0.
    const auto choices = std::ranges::count(question.choices, '|');
    entry.apply(picture, std::clamp(setting.value, question.least, question.most),
                std::clamp(setting.choice, 0, static_cast<int>(choices)));
}

void Reduce(Bitmap& picture, const ColorResolution& colors, tag_LX_SIGN_COLOR sign) {
    // Dithering ends at 8 bits at most: 24 become 8, while 4 and 1 stay. Undithered 24 bits and 0
    // return below with the picture untouched.
    const int bits = colors.isDithered && colors.bits > 4 ? 8 : colors.bits;
    if (bits != 1 && bits != 4 && bits != 8) return;
    // The palette is worked out from the picture before it is replaced. Going back to 24 bits
    // keeps the depth that callers are promised, and that later effects start from.
    picture = ToDepth(ReduceColors(picture, ColorsFor(picture, bits, colors.palette),
                                   colors.isDithered ? colors.dither : platform::Dither::None, BulbStep(sign)),
                      24);
}

}  // namespace

const EffectQuestion& QuestionOf(Effect effect) {
    return kEntries[static_cast<size_t>(effect)].question;
}

PictureEffects::PictureEffects() {
    for (size_t i = 0; i < kEffectCount; ++i) settings[i].value = kEntries[i].preset;
}

void ApplyEffects(Bitmap& picture, const PictureEffects& effects, tag_LX_SIGN_COLOR sign) {
    for (size_t i = 0; i < kEffectCount && !picture.IsEmpty(); ++i) {
        const EffectSetting& setting = effects.settings[i];
        // Colours are reduced at this place even when gamma is off. Effects with higher numbers
        // follow without a second reduction, so nothing here holds them to the reduced palette.
        if (static_cast<Effect>(i) == Effect::CorrectGamma) {
            if (setting.isOn) CorrectGamma(picture, effects.gamma);
            Reduce(picture, effects.colors, sign);
        } else if (setting.isOn) {
            Apply(picture, kEntries[i], setting);
        }
    }
}
