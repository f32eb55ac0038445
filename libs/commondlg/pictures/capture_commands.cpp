/*
 * Ties command numbers to handlers that change a CaptureChoice, and lays the same numbers out in
 * menus. A handler that edits settings copies them, changes the copy and hands it back through
 * Set, whose Changed signal brings the other parts of the window up to date. Check marks keep no
 * state of their own but read the choice when asked. The handlers hold references to the choice
 * and the window, so both must live as long as the commands can run.
 */
#include "libs/commondlg/pictures/capture_commands.h"

#include <algorithm>
#include <array>

#include "libs/commondlg/effect_dialogs.h"
#include "libs/commondlg/settings_dialogs.h"
#include "libs/commondlg/warn.h"
#include "libs/import/import_sets.h"
#include "platform/window/qt_text.h"

using platform::CheckedIf;
using platform::Commands;

namespace {

// One row is enough to give an effect its command, handler and check mark, by the loop in
// AddCaptureCommands. To be seen, its number must also stand in a list in MakeCaptureMenus.
struct EffectCommand {
    int number;
    Effect effect;
    const char* text;
};
constexpr EffectCommand kEffects[] = {
    {kFlipVertical, Effect::FlipVertical, "Flip &Vertical"},
    {kFlipHorizontal, Effect::FlipHorizontal, "Flip &Horizontal"},
    {kPosterize, Effect::Posterize, "&Posterize..."},
    {kMosaic, Effect::Mosaic, "&Mosaic..."},
    {kAverage, Effect::Average, "&Average..."},
    {kMedian, Effect::Median, "M&edian..."},
    {kSharpen, Effect::Sharpen, "&Sharpen..."},
    {kAddNoise, Effect::AddNoise, "Add &Noise..."},
    {kEmboss, Effect::Emboss, "Em&boss..."},
    {kEdgeEnhance, Effect::EdgeEnhance, "Ed&ge Enhance"},
    {kGradient, Effect::Gradient, "&Gradient..."},
    {kLaplacian, Effect::Laplacian, "&Laplacian..."},
    {kSobel, Effect::Sobel, "&Sobel..."},
    {kPrewitt, Effect::Prewitt, "&Prewitt..."},
    {kShiftAndDifference, Effect::ShiftAndDifference, "S&hift and Difference..."},
    {kLineSegment, Effect::LineSegment, "L&ine Segment..."},
    {kHalftone, Effect::Halftone, "&Halftone..."},
    {kGrayScale, Effect::GrayScale, "&GrayScale"},
    {kInvertColors, Effect::Invert, "&Invert"},
    {kEqualize, Effect::Equalize, "Histo. &Equalize"},
    {kHistoContrast, Effect::HistoContrast, "Histo-Co&ntrast..."},
    {kStretchIntensity, Effect::StretchIntensity, "S&tretch Intensity"},
    {kGammaCorrect, Effect::CorrectGamma, "G&amma Correct..."},
};

struct TurnCommand {
    int number;
    int degrees;
    const char* text;
};
// The space after \xB0 ends the escape; a hexadecimal digit in its place would be read as part of
// it.
constexpr std::array<TurnCommand, 3> kTurns = {{{kTurnQuarter, 90, "&90\xB0 clockwise"},
                                                {kTurnHalf, 180, "&180\xB0 clockwise"},
                                                {kTurnThreeQuarters, 270, "&270\xB0 clockwise"}}};

void LoadSettings(CaptureChoice& choice, QWidget& window) {
    CLxCmnDlgLoadSettings dialog(&window, ImportSetsKey());
    if (!dialog.DoLoadSettings()) return;
    // The name is stored before Set emits Changed, so listeners that read it find the new one.
    // Cancel has returned by now and leaves both name and settings alone.
    choice.setName = dialog.m_strName;
    choice.Set(LoadImportSet(choice.setName, choice.Settings(), choice.Bounds()));
}

void SaveSettings(CaptureChoice& choice, QWidget& window) {
    CLxCmnDlgSaveSettings dialog(&window);
    dialog.m_strName = choice.setName;
    if (!dialog.DoSaveSettings()) return;
    // From here on the name is what the next save proposes, even if the writing fails and the
    // person is warned.
    choice.setName = dialog.m_strName;
    if (!SaveImportSet(choice.setName, choice.Settings())) Warn("The settings could not be saved.", "Unable to Save");
}

void AddTurns(Commands& commands, CaptureChoice& choice, QWidget& window) {
    // Gives 0 when the rotation is off, whatever angle is still stored. The handlers below take a
    // copy of this lambda, because it ends with this function while they live on.
    const auto turnedBy = [&choice] {
        const EffectSetting& turn = choice.Settings().effects[Effect::Rotate];
        return turn.isOn ? turn.value : 0;
    };
    for (const TurnCommand& turn : kTurns) {
        const auto run = [&choice, turnedBy, degrees = turn.degrees] {
            CaptureSettings settings = choice.Settings();
            // Choosing the angle that is already on switches it off, another one replaces it: at
            // 90, a click on 90 leaves no rotation and a click on 180 turns by 180.
            settings.effects[Effect::Rotate] = {.isOn = turnedBy() != degrees, .value = degrees};
            choice.Set(settings);
        };
        const auto isOn = [turnedBy, degrees = turn.degrees] { return turnedBy() == degrees; };
        commands.Add({{turn.number, turn.text, "", "", run, CheckedIf(isOn)}});
    }
    const auto ask = [&choice, &window] {
        CaptureSettings settings = choice.Settings();
        // A false answer switches the rotation off and is stored as well, whereas for the effects
        // in kEffects false leaves the settings untouched.
        if (!AskForEffect(&window, Effect::Rotate, settings.effects)) settings.effects[Effect::Rotate].isOn = false;
        choice.Set(settings);
    };
    // Marks only angles without an entry of their own: 45 is marked here, 90 at its own command,
    // and 0 nowhere.
    const auto isOther = [turnedBy] {
        const int degrees = turnedBy();
        return degrees && std::ranges::find(kTurns, degrees, &TurnCommand::degrees) == kTurns.end();
    };
    commands.Add({{kTurnByAngle, "&Any Angle...", "", "", ask, CheckedIf(isOther)}});
}

}  // namespace

// The lambdas outlive this call. Capturing the reference parameters is enough for that, as they
// lead to the caller's objects and not to locals.
void AddCaptureCommands(Commands& commands, CaptureChoice& choice, QWidget& window) {
    commands.Add({
        {kLoadImageSettings, "&Load...", "", "", [&] { LoadSettings(choice, window); }},
        {kSaveImageSettings, "&Save...", "", "", [&] { SaveSettings(choice, window); }},
        {kResetImageSettings, "&Reset", "", "", [&] { choice.Reset(); }},
        {kAutoSaveImageSettings, "&Auto Save"},
    });
    for (const EffectCommand& command : kEffects) {
        const auto run = [&choice, &window, effect = command.effect] {
            CaptureSettings settings = choice.Settings();
            // The question works on the copy, so an answer of false drops whatever was changed in
            // it and no signal is sent.
            if (AskForEffect(&window, effect, settings.effects)) choice.Set(settings);
        };
        const auto isOn = [&choice, effect = command.effect] { return choice.Settings().effects[effect].isOn; };
        commands.Add({{command.number, command.text, "", "", run, CheckedIf(isOn)}});
    }
    AddTurns(commands, choice, window);

    const auto askForColors = [&] {
        CaptureSettings settings = choice.Settings();
        if (AskForColors(&window, settings.effects.colors)) choice.Set(settings);
    };
    const auto toggleDither = [&] {
        CaptureSettings settings = choice.Settings();
        settings.effects.colors.isDithered = !settings.effects.colors.isDithered;
        choice.Set(settings);
    };
    commands.Add({
        {kColorResolution, "Color &Resolution...", "", "", askForColors},
        {kDither, "&Dither", "", "", toggleDither,
         CheckedIf([&choice] { return choice.Settings().effects.colors.isDithered; })},
    });
}

// The bar is made without a parent, so the caller has to give it one, for example by putting it
// into a layout. A 0 between the numbers is no command but parts groups.
QMenuBar* MakeCaptureMenus(Commands& commands) {
    auto* bar = new QMenuBar;
    const auto add = [&](const char* title, const std::vector<int>& numbers) {
        QMenu* menu = bar->addMenu(platform::ToQt(title));
        commands.AddTo(*menu, numbers);
        return menu;
    };
    add("Image Settings", {kLoadImageSettings, kSaveImageSettings, kResetImageSettings, 0, kAutoSaveImageSettings});
    QMenu* image = add("Image", {kFlipVertical, kFlipHorizontal});
    commands.AddTo(*image->addMenu(platform::ToQt("R&otate")),
                   {kTurnQuarter, kTurnHalf, kTurnThreeQuarters, 0, kTurnByAngle});
    add("Effects", {kPosterize, kMosaic, kAverage, kMedian, kSharpen, kAddNoise, kEmboss, kEdgeEnhance});
    add("Spatial Filters", {kGradient, kLaplacian, kSobel, kPrewitt, kShiftAndDifference, kLineSegment});
    add("Color", {kHalftone, kGrayScale, kInvertColors, 0, kColorResolution, kDither, 0, kEqualize, kHistoContrast,
                  kStretchIntensity, kGammaCorrect});
    return bar;
}
