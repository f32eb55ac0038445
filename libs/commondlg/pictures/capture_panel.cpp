/*
 * Shows the settings of a CaptureChoice in fields and writes back what a person changes there. A
 * changed field goes through a function that works out a whole new area from the current one, then
 * through SetArea or Set to the choice. Its Changed signal leads to ShowChoice, which fills in all
 * fields again, since one change can move others. Changes made elsewhere in the window arrive by
 * the same signal.
 */
#include "libs/commondlg/pictures/capture_panel.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>

#include "libs/commondlg/fields.h"
#include "libs/commondlg/pictures/level_sliders.h"
#include "platform/window/layout.h"

using platform::Control;
using platform::Make;
using platform::SpinBox;

CapturePanel::CapturePanel(CaptureChoice& choice, QWidget* parent) : QWidget(parent), m_choice(choice) {
    auto* mode = Make<QComboBox>(kSizeMode);
    // The index is cast to SizeMode in AddHandlers and back in ShowChoice, so the order of these
    // entries must be that of the enum.
    mode->addItems({QStringLiteral("Percent"), QStringLiteral("Pixels")});
    auto *height = NumberField(kHeight), *width = NumberField(kWidth), *left = NumberField(kLeft),
         *top = NumberField(kTop);
    m_levels = new LevelSliders(128, [this](const PictureLevels& changed) {
        CaptureSettings settings = m_choice.Settings();
        settings.levels = changed;
        m_choice.Set(settings);
    });

    auto* numbers = platform::Grid({
        {LabelOf("H&eight", height), height, LabelOf("&X Pos", left), left},
        {LabelOf("&Width", width), width, LabelOf("&Y Pos", top), top},
        {LabelOf("Si&ze Mode", mode), mode},
    });
    // Column 4 is empty and takes the spare width, which keeps the four columns of labels and
    // fields together.
    numbers->setColumnStretch(4, 1);
    auto* checks = platform::Grid({
        {Make<QCheckBox>(kKeepAspect, "&Keep Aspect"), Make<QCheckBox>(kConstrain, "&Constrain Rect")},
        {Make<QCheckBox>(kDropImage, "Drop &Image"), Make<QCheckBox>(kAutoCenter, "Auto Center")},
    });
    auto* column = platform::Column({numbers, checks, {m_levels, 1}});
    column->setContentsMargins(0, 0, 0, 0);
    setLayout(column);

    // Control finds the fields by number within this panel, so they have to be in it first;
    // setLayout makes them its children.
    AddHandlers();
    connect(&choice, &CaptureChoice::Changed, this, [this] { ShowChoice(); });
    ShowChoice();
}

void CapturePanel::AddHandlers() {
    const auto setArea = [this](const CaptureArea& area) {
        m_choice.SetArea(area);
        // SetArea is silent when the new area equals the old one. The field would then go on
        // showing a number that was not accepted, so it is filled in again here.
        ShowChoice();  // also when nothing came of it
    };
    // Takes a function of area, new value and bounds. Settings and bounds are read when the value
    // changes, not when the handler is connected, so a picture or sign set later counts.
    const auto onNumber = [this, setArea](int number, auto change) {
        connect(Control<SpinBox>(*this, number), &QSpinBox::valueChanged, this, [this, setArea, change](int value) {
            setArea(change(m_choice.Settings().area, value, m_choice.Bounds()));
        });
    };
    onNumber(kHeight, WithHeight);
    onNumber(kWidth, WithWidth);
    onNumber(kLeft, [](const CaptureArea& area, int x, const CaptureBounds& bounds) {
        return WithPlace(area, x, area.y, bounds);
    });
    onNumber(kTop, [](const CaptureArea& area, int y, const CaptureBounds& bounds) {
        return WithPlace(area, area.x, y, bounds);
    });
    connect(Control<QComboBox>(*this, kSizeMode), &QComboBox::currentIndexChanged, this, [this, setArea](int index) {
        setArea(WithMode(m_choice.Settings().area, static_cast<SizeMode>(index), m_choice.Bounds()));
    });

    const auto onCheck = [this](int number, auto run) {
        connect(Control<QCheckBox>(*this, number), &QCheckBox::toggled, this, run);
    };
    onCheck(kKeepAspect,
            [this, setArea](bool isOn) { setArea(WithAspect(m_choice.Settings().area, isOn, m_choice.Bounds())); });
    onCheck(kAutoCenter,
            [this, setArea](bool isOn) { setArea(WithAutoCenter(m_choice.Settings().area, isOn, m_choice.Bounds())); });
    onCheck(kConstrain, [this, setArea](bool isOn) {
        CaptureArea area = m_choice.Settings().area;
        area.constrain = isOn;
        setArea(area);
    });
    // Dropping is no part of the area, so it goes through Set with a copy of all settings.
    onCheck(kDropImage, [this](bool isOn) {
        CaptureSettings settings = m_choice.Settings();
        settings.drop = isOn;
        m_choice.Set(settings);
    });
}

void CapturePanel::ShowChoice() {
    const CaptureSettings& settings = m_choice.Settings();
    const CaptureArea& area = settings.area;
    const CaptureLimits limits = LimitsOf(area.mode, m_choice.Bounds());
    const auto showNumber = [this](int number, int value, int least, int most) {
        auto* field = Control<SpinBox>(*this, number);
        // Limits come before the value, because a spin box forces a value into its present range:
        // with an old maximum of 100, a new value of 150 would end as 100.
        SetLimits(*field, least, most);
        ShowValue(*field, value);
    };
    // What is captured: less than was asked for where the picture ends before.
    const platform::Rect captured = RectOf(area, m_choice.Bounds());
    // In pixels the fields show what is really cut out: if 64 columns are asked for and the
    // picture ends after 40, the width reads 40. An empty cut would give 0, below the least value
    // of 1, so then the numbers asked for are shown, as they are in percent.
    const bool isPixels = area.mode == SizeMode::Pixels && !IsEmpty(captured);
    showNumber(kHeight, isPixels ? captured.height : area.height, 1, limits.mostHeight);
    showNumber(kWidth, isPixels ? captured.width : area.width, 1, limits.mostWidth);
    showNumber(kLeft, area.x, -limits.mostX, limits.mostX + 1);
    showNumber(kTop, area.y, -limits.mostY, limits.mostY + 1);
    for (int number : {kLeft, kTop}) Control<SpinBox>(*this, number)->setEnabled(!area.autoCenter);

    ShowValue(*Control<QComboBox>(*this, kSizeMode), static_cast<int>(area.mode));
    const auto showCheck = [this](int number, bool isOn) { ShowValue(*Control<QCheckBox>(*this, number), isOn); };
    showCheck(kKeepAspect, area.keepAspect);
    showCheck(kConstrain, area.constrain);
    showCheck(kAutoCenter, area.autoCenter);
    showCheck(kDropImage, settings.drop);
    m_levels->Set(settings.levels);
}
