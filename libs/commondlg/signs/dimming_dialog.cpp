/*
 * Shows how a sign is dimmed and sends the person's choice to its service. The controls are built
 * first, then the service is asked for the current setup, which fills them when it comes. The
 * Apply button also serves as the memory of unsent changes: it is enabled by a change and disabled
 * by filling in or sending. OK and Apply send in the same way, but OK closes the dialog only after
 * the service has agreed.
 */
#include "libs/commondlg/signs/dimming_dialog.h"

#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <algorithm>
#include <iterator>

#include "libs/asking/ask_service.h"

using platform::Make;

namespace {

enum Control {
    kApply = 3,
    kManual = 1111,
    kPhotocell = 1112,
    kRemotePhotocell = 1113,
    kScheduled = 1114,
    kLevel = 1115,
    kOffset = 1116,
    kSign = 1118,
    kDimmer = 1119,
    kLevelTitle = 1120,
    kBrighter = 1121,
    kOffsetDimmer = 1122,
    kOffsetTitle = 1123,
    kOffsetBrighter = 1124,
};

// The first choice stands for the two old manual modes, too, but sets the third.
constexpr struct {
    int button;
    tag_LX_SIGN_DIM_MODE mode;
} kModes[] = {
    {kManual, LX_DIM_MANUAL_LEVEL},
    {kPhotocell, LX_DIM_PHOTOCELL},
    {kRemotePhotocell, LX_DIM_REMOTE_PHOTOCELL},
    {kScheduled, LX_DIM_SCHEDULED},
};

// One page step moves by one tick: with 0 to 255 and 32, from 0 to 32, 64 and so on.
QSlider* MakeSlider(int number, int low, int high, int ticks) {
    auto* slider = Make<QSlider>(number);
    slider->setOrientation(Qt::Horizontal);
    slider->setRange(low, high);
    slider->setTickPosition(QSlider::TicksBelow);
    slider->setTickInterval(ticks);
    slider->setPageStep(ticks);
    slider->setMinimumWidth(260);
    return slider;
}

QLayout* MakeScale(int titleNumber, std::string_view title, QSlider* slider, QLabel* low, QLabel* high) {
    auto* label = Make<QLabel>(titleNumber, title);
    // The label's underlined letter moves the focus to the slider.
    label->setBuddy(slider);
    high->setAlignment(Qt::AlignRight | Qt::AlignTop);
    low->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    return platform::Column({label, slider, platform::Row({low, platform::Stretch(), high})});
}

}  // namespace

CLxCmnDlgDimmingCtrl::CLxCmnDlgDimmingCtrl(std::string_view server, std::string_view sign, QWidget* parent)
    : CLxCmnDlgDllBase(176, "Dimming", parent), m_server(server), m_sign(sign) {
    SetContents(
        platform::Column({
            Make<QLabel>(kSign, m_server + "\\" + m_sign),
            Make<QRadioButton>(kManual, "&Manual"),
            MakeScale(kLevelTitle, "Manual Dimming &Level", MakeSlider(kLevel, 0, 255, 32),
                      Make<QLabel>(kDimmer, "Dimmer /\nLights On\n(Night)"),
                      Make<QLabel>(kBrighter, "Brighter /\nLights Off\n(Day)")),
            Make<QRadioButton>(kPhotocell, "&Photocell"),
            MakeScale(kOffsetTitle, "Photocell &Offset", MakeSlider(kOffset, -64, 64, 16),
                      Make<QLabel>(kOffsetDimmer, "Sign Dimmer"), Make<QLabel>(kOffsetBrighter, "Sign Brighter")),
            Make<QRadioButton>(kRemotePhotocell, "&Remote Photocell"),
            Make<QRadioButton>(kScheduled, "&Scheduled"),
        }),
        {platform::kOk, {kApply, "&Apply"}, platform::kCancel});
    OnClick(kApply, [this] { Apply(false); });
    const auto changed = [this] { Control<QWidget>(kApply)->setEnabled(true); };
    for (const auto& [button, mode] : kModes) OnClick(button, changed);
    // valueChanged also comes when the program sets a slider, so whoever does that must disable
    // Apply afterwards, as Show() does.
    for (int slider : {kLevel, kOffset}) connect(Control<QSlider>(slider), &QSlider::valueChanged, this, changed);
    // Each slider and its labels can be used only while their own mode is chosen.
    EnableWith(kManual, {kLevel, kDimmer, kLevelTitle, kBrighter});
    EnableWith(kPhotocell, {kOffset, kOffsetDimmer, kOffsetTitle, kOffsetBrighter});
    Control<QWidget>(kApply)->setEnabled(false);

    // Comes last, because the answer writes into the controls made above.
    AskService(
        this, m_server, [sign = m_sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [this](const SignSetup& setup) { Show(setup); }, ShowFailure);
}

// What the person has chosen meanwhile stays.
void CLxCmnDlgDimmingCtrl::Show(const SignSetup& setup) {
    if (Control<QWidget>(kApply)->isEnabled()) return;
    const auto* mode = std::ranges::find(kModes, setup.dimMode, [](const auto& row) { return row.mode; });
    // A mode that is not in the table is shown as Manual.
    Control<QRadioButton>(mode == std::end(kModes) ? kManual : mode->button)->setChecked(true);
    // The slider limits what it is given to its range: an offset of 100 would be shown as 64.
    Control<QSlider>(kLevel)->setValue(setup.dimLevel);
    Control<QSlider>(kOffset)->setValue(setup.dimOffset);
    // Setting the sliders has just enabled the button, though the person has changed nothing.
    Control<QWidget>(kApply)->setEnabled(false);
}

void CLxCmnDlgDimmingCtrl::accept() {
    Apply(true);
}

void CLxCmnDlgDimmingCtrl::Apply(bool closes) {
    const auto* chosen = std::ranges::find_if(
        kModes, [this](const auto& row) { return Control<QRadioButton>(row.button)->isChecked(); });
    // Nothing is chosen as long as no setup has come and the person has not picked a mode. OK then
    // just closes, and Apply does nothing.
    if (chosen == std::end(kModes)) return closes ? QDialog::accept() : void();
    const auto mode = chosen->mode;
    // Stays 0 for the modes without a slider.
    int value = 0;
    if (mode == LX_DIM_MANUAL_LEVEL) value = Control<QSlider>(kLevel)->value();
    if (mode == LX_DIM_PHOTOCELL) value = Control<QSlider>(kOffset)->value();
    // Prevents a second click on Apply while the request is under way.
    Control<QWidget>(kApply)->setEnabled(false);
    AskService(
        this, m_server, [=, sign = m_sign](CLxCmnSS& signs) { return signs.SetDimming(sign, mode, value); },
        [=, this] {
            // The base version, as this class's own accept() would send everything again.
            if (closes) QDialog::accept();
        },
        [this](const std::string& failure) {
            // The dialog is still open with the choice in it, so the person can try again.
            Control<QWidget>(kApply)->setEnabled(true);
            ShowFailure(failure);
        });
}
