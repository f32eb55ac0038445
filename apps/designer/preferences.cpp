/*
 * Runs two dialogs, one for the editor's settings and one that asks whether to save. Both bind
 * their controls to local values, and these reach the caller only when the dialog was accepted.
 * The settings dialog also has its numbers judged by AreKept.
 */
#include "apps/designer/preferences.h"

#include <QCheckBox>
#include <QLabel>
#include <QRadioButton>

#include "apps/designer/number_rules.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace designer {

using namespace platform;

namespace {

// These numbers tie each control to its binding, its rule and its enabling. kMinutes serves both
// dialogs.
constexpr int kCompression = 2665, kOutline = 2476, kSkipFrames = 2519, kMarquee = 2477, kAutoSave = 2721;
constexpr int kMinutes = 2681, kMonoColor = 2818, kYes = 2794, kPostpone = 2795;
}  // namespace

bool EditPreferences(EditorSettings& settings, QWidget* parent) {
    // The dialog works on a copy, so cancelling leaves settings untouched.
    EditorSettings edited = settings;
    // The choice box deals in positions: the stored value becomes its index in kCompressions here
    // and is turned back after the dialog. The names None, Low and Medium must therefore keep the
    // order of that array.
    auto compression =
        std::find(std::begin(kCompressions), std::end(kCompressions), edited.compression) - std::begin(kCompressions);

    CLxCmnDialog dialog(3031, "Preferences", parent);
    dialog.SetContents(
        Column({
            Form({
                {"&File Compression", MakeChoice(kCompression, {"None", "Low", "Medium"})},
                {"&Outline Width", NumberBox(kOutline, 1, 25)},
                {"&Marquee Box Width", NumberBox(kMarquee, 1, 5)},
                {"Monochrome ON &Color:", MakeChoice(kMonoColor, {"White", "Red", "Green", "Blue", "Yellow"})},
            }),
            Make<QCheckBox>(kSkipFrames, "&Skip Frames on Preview"),
            Row({Make<QCheckBox>(kAutoSave, "&Auto Save every"), NumberBox(kMinutes, 1, EditorSettings::kMostMinutes),
                 Make<QLabel>(0, "minutes"), Stretch()}),
        }),
        {kOk, kCancel, kHelp});
    dialog.Bind(kCompression, compression);
    dialog.Bind(kOutline, edited.outlineWidth);
    dialog.Bind(kSkipFrames, edited.skipsFrames);
    dialog.Bind(kMarquee, edited.marqueeWidth);
    dialog.Bind(kAutoSave, edited.savesByItself);
    dialog.Bind(kMinutes, edited.saveMinutes);
    dialog.Bind(kMonoColor, edited.monoColor);
    dialog.EnableWith(kAutoSave, {kMinutes});
    dialog.Check([&dialog] {
        const auto isBeyond = [&](int control, int most) { return dialog.Control<SpinBox>(control)->value() > most; };
        // The boxes let people type up to 99999, so an outline width of 30 gets as far as this and
        // breaks the first rule, as 30 > 25. The texts spell out the limits and have to change
        // along with them.
        return AreKept({{isBeyond(kOutline, 25), kOutline, "The Outline Width must be 25 or less."},
                        {isBeyond(kMinutes, EditorSettings::kMostMinutes), kMinutes,
                         "The time before Auto Save must be 30 minutes or less."},
                        {isBeyond(kMarquee, 5), kMarquee, "The Marquee Box Width must be 5 or less."}},
                       dialog, "Preferences Error");
    });
    if (dialog.exec() != QDialog::Accepted) return false;
    edited.compression = kCompressions[compression];
    // Replaces everything in one change. Settings that the dialog doesn't show keep the values
    // they had when the copy was made.
    settings.Change([&](EditorSettings& changed) { changed = edited; });
    return true;
}

// Cancelling gives the default answer, not saved and a postponement of 0. With No and 10 in the
// box, the answer is {false, 10}.
SaveAnswer AskWhetherToSave(const std::string& path, uint32_t minutes, QWidget* parent) {
    Dialog dialog(5182, "Save Now?", parent);
    auto* file = Make<QLabel>(2796, Format("'%s' now?", path.c_str()));
    auto* yes = Make<QRadioButton>(kYes, "&Yes");
    dialog.SetContents(
        Column({Make<QLabel>(0, "Do you want to save the file"), file, yes,
                Row({Make<QRadioButton>(kPostpone, "&No, postpone another"),
                     NumberBox(kMinutes, 1, EditorSettings::kMostMinutes), Make<QLabel>(0, "minutes"), Stretch()})}));
    dialog.Bind(kMinutes, minutes);
    // One button has to be checked from the start, because the answer is read from this one alone:
    // whatever isn't Yes counts as No.
    yes->setChecked(true);
    dialog.EnableWith(kPostpone, {kMinutes});
    if (dialog.exec() != QDialog::Accepted) return {};
    return yes->isChecked() ? SaveAnswer{true, 0} : SaveAnswer{false, minutes};
}

}  // namespace designer
