/*
 * Turns the description of an effect into the dialog that fits it and writes the answers back into
 * the settings. AskForEffect goes by what the question holds: gamma has a dialog of its own, a
 * value label leads to a number, choices alone lead to a list, and with neither the effect is just
 * switched over. Settings are written only after a dialog returned true, so a cancel leaves them
 * as they were. AskForColors does the same for the color depth, translating between its own types
 * and the dialog's numbers.
 */
#include "libs/commondlg/effect_dialogs.h"

#include "libs/commondlg/picture_dialogs.h"
#include "platform/base/text.h"

namespace {

// An enum value of 2 goes in as 0x20000 and is shifted back after OK.
constexpr int kDitherShift = 16;  // in the dialog's numbers

std::vector<std::string> ChoicesOf(const EffectQuestion& question) {
    const std::vector<std::string_view> choices = platform::Split(question.choices, "|");
    return {choices.begin(), choices.end()};
}

bool AskForGamma(QWidget* parent, PictureEffects& effects) {
    EffectSetting& setting = effects[Effect::CorrectGamma];
    CLxCmnDlgLTGamma dialog{.gamma = effects.gamma, .isEnabled = setting.isOn};
    if (!dialog.DoGetGammaCorrection(parent)) return false;
    effects.gamma = dialog.gamma;
    setting.isOn = dialog.isEnabled;
    return true;
}

bool AskForValue(QWidget* parent, const EffectQuestion& question, EffectSetting& setting, bool canBeLeftOut) {
    CLxCmnDlgLTRange dialog{.caption = std::string(question.caption),
                            .label = std::string(question.valueLabel),
                            .value = setting.value,
                            .minimum = question.least,
                            .maximum = question.most,
                            .pageStep = question.pageStep,
                            .choicesLabel = std::string(question.choiceLabel),
                            .choices = ChoicesOf(question),
                            .choice = setting.choice,
                            .isEnabled = setting.isOn || !canBeLeftOut,
                            .canBeLeftOut = canBeLeftOut};
    if (!dialog.DoGetRange(parent)) return false;
    // Returns before the whole setting is written below: with 30 stored, an answer of 0 switches
    // the effect off and leaves the 30.
    if (question.isOffAtZero && dialog.value == 0) {
        setting.isOn = false;  // and keeps the rest for later
        return true;
    }
    // Without a switch in the dialog the value itself decides: -45 is on, 0 is off.
    setting = {canBeLeftOut ? dialog.isEnabled : dialog.value != 0, dialog.value, dialog.choice};
    return true;
}

bool AskForChoice(QWidget* parent, const EffectQuestion& question, EffectSetting& setting) {
    CLxCmnDlgLTList dialog{.caption = std::string(question.caption),
                           .label = std::string(question.choiceLabel),
                           .entries = ChoicesOf(question),
                           .selection = setting.choice,
                           .isEnabled = setting.isOn};
    if (!dialog.DoGetListItem(parent)) return false;
    setting.isOn = dialog.isEnabled;
    setting.choice = dialog.selection;
    return true;
}

}  // namespace

bool AskForEffect(QWidget* parent, Effect effect, PictureEffects& effects) {
    const EffectQuestion& question = QuestionOf(effect);
    EffectSetting& setting = effects[effect];
    if (effect == Effect::CorrectGamma) return AskForGamma(parent, effects);
    // Comes before the test for choices, because a question with both belongs to AskForValue,
    // which shows the choices as well. Rotate is the one effect that gets no switch.
    if (!question.valueLabel.empty()) return AskForValue(parent, question, setting, effect != Effect::Rotate);
    if (!question.choices.empty()) return AskForChoice(parent, question, setting);
    setting.isOn = !setting.isOn;
    return true;
}

bool AskForColors(QWidget* parent, ColorResolution& colors) {
    using Dialog = CLxCmnDlgLTColorRes;
    constexpr int32_t kPalettes[] = {Dialog::Fixed, Dialog::Optimized, Dialog::Identity};
    // A depth of 0 is shown as 24 bits. The palette serves as index into kPalettes, so that array
    // must keep the order of platform::Palette.
    Dialog dialog{.bitsPerPixel = colors.bits ? colors.bits : 24,
                  .dithering = static_cast<int32_t>(colors.dither) << kDitherShift,
                  .palette = kPalettes[static_cast<size_t>(colors.palette)]};
    if (!dialog.DoGetColorRes(parent)) return false;
    colors.bits = dialog.bitsPerPixel;
    if (colors.bits == 24) return true;  // has neither, and keeps them for later
    colors.dither = static_cast<platform::Dither>(dialog.dithering >> kDitherShift);
    colors.palette = dialog.palette == Dialog::Optimized  ? platform::Palette::Optimized
                     : dialog.palette == Dialog::Identity ? platform::Palette::Identity
                                                          : platform::Palette::Fixed;
    return true;
}
