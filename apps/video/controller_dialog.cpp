/*
 * Runs the window in which a person sets up the video unit of a sign. m_unit holds the settings as
 * the window knows them: readings, edits, presets and defaults change it, and ShowUnit puts it
 * into the controls. Look asks for the unit's change flag and reads everything when it differs
 * from m_changes. An edited setting is marked in m_changed until Apply moves the mark to m_sent,
 * and readings leave marked settings alone. Choosing another sign starts all of this anew.
 */
#include "apps/video/controller_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QEvent>
#include <QLabel>
#include <QPushButton>
#include <QSlider>
#include <utility>

#include "apps/video/config_file.h"
#include "apps/video/preset_box.h"
#include "apps/video/text_box.h"
#include "common/bulb_formats.h"
#include "common/video_link.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/datafile/registry.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/command_button.h"
#include "platform/window/spin_box.h"

namespace video {

using namespace platform;

namespace {

constexpr int kPeriod = 1000;  // at which changes by others are looked for, in milliseconds
// Gives the defaults a size to work with until the service has told the real one.
constexpr SignSetup kUnknownSign = {.rows = 128, .columns = 256};

const std::vector<SpinBox::Acceleration> kByOne = {{0, 1}};
const std::vector<SpinBox::Acceleration> kByEight = {{0, 8}};
const std::vector<SpinBox::Acceleration> kBySixteen = {{0, 16}};
// The second number is the step, so this one begins with one and goes on to fifty.
const std::vector<SpinBox::Acceleration> kByFifty = {{0, 1}, {2, 50}};

using Choices = std::vector<std::pair<std::string, int>>;

// Empty names are left out, and a value is the count of rows made before it: {"A", "B", ""} gives
// A 0 and B 1. Values therefore agree with places in the array as long as the empty names come
// last.
template <class Names>
Choices ChoicesOf(const Names& names) {
    Choices choices;
    for (const char* name : names)
        if (*name) choices.emplace_back(name, static_cast<int>(choices.size()));
    return choices;
}

// The values are tenths, so "2.2" stands for 22. The list runs from 1.0 to 3.5.
Choices Gammas() {
    Choices gammas;
    for (int tenths = 10; tenths <= 35; ++tenths)
        gammas.emplace_back(Format("%d.%d", tenths / 10, tenths % 10), tenths);
    return gammas;
}

Choices Filters() {
    Choices filters;
    for (int filter = 0; filter < 16; ++filter) filters.emplace_back(std::to_string(filter), filter);
    return filters;
}

// The service has no line to one otherwise.
bool HasUnit(CLxCmnSS& signs, const std::string& sign) {
    OutBytes status(64);
    // A failed request still counts as a unit, unless the reply says outright that there is none.
    return signs.RxGetStatus(sign, status) || status.Text() != kNoUnitReply;
}

// Reads a number from whichever kind of control it is: the data of the chosen row and not its
// index, 0 or 1 for a check box. Whatever is none of the first three must be a spin box, as the
// last cast is not checked.
int ValueOf(QWidget* control) {
    if (auto* choice = qobject_cast<QComboBox*>(control)) return choice->currentData().toInt();
    if (auto* check = qobject_cast<QCheckBox*>(control)) return check->isChecked();
    if (auto* slider = qobject_cast<QSlider*>(control)) return slider->value();
    return qobject_cast<QSpinBox*>(control)->value();
}

// The counterpart of ValueOf. A value that no row has leaves a choice empty, and sliders and spin
// boxes limit it to their range, so a control can show something other than m_unit holds.
void ShowValue(QWidget* control, int value) {
    if (auto* choice = qobject_cast<QComboBox*>(control)) return choice->setCurrentIndex(choice->findData(value));
    if (auto* check = qobject_cast<QCheckBox*>(control)) return check->setChecked(value > 0);
    if (auto* slider = qobject_cast<QSlider*>(control)) return slider->setValue(value);
    qobject_cast<QSpinBox*>(control)->setValue(value);
}

// Tells how many key levels a sign of this colour has, and so how many of the four sliders
// ShowSign leaves visible.
size_t LevelsOf(tag_LX_SIGN_COLOR color) {
    switch (KindOf(color)) {
        case BulbKind::Mono:
        case BulbKind::Quad:
            return 1;
        case BulbKind::Tri:
            return 2;
        case BulbKind::RGB:
            return 3;
        default:
            return 4;
    }
}

// Keeps the failure beside the text, so that what the unit sent before failing can still be shown.
struct UnitText {
    std::string text;
    std::string failure;  // empty when there was none
};

}  // namespace

CRxControllerDlg::CRxControllerDlg()
    : CLxCmnDialog(102, "Lx Ravex Controller"), m_signs(new SignBox(kSign, [this] { SignChosen(); })) {
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint);
    m_details = new QWidget;
    m_details->setLayout(MakeDetails());
    auto* state = Make<QLabel>(kState);
    auto* settings = Column({Form({{"Si&gn:", Row({m_signs, Stretch()})}, {"Sign Type:", Make<QLabel>(kSignType)}}),
                             Row({MakePicture(), MakeColors()}), m_details, Stretch(), state});
    auto* contents = Row({{settings, 1}, MakeCommands()});
    contents->setContentsMargins(12, 12, 12, 12);
    contents->setSpacing(12);
    // Ties the window's size to its contents, so it shrinks and grows with the details.
    contents->setSizeConstraint(QLayout::SetFixedSize);
    setLayout(contents);
    ShowDetails(false);
    m_signs->Recall();
    // Called whatever Recall has found, because it fills the controls and starts the timer.
    SignChosen();
}

CRxControllerDlg::~CRxControllerDlg() {
    // Whatever hiding sets off still finds the members alive here; in the base class's destructor
    // they would be gone.
    hide();
}

// --- The controls

template <class Type, class Signal>
Type* CRxControllerDlg::Offer(Setting setting, int place, Signal changed) {
    auto* control = Make<Type>(ControlOf(setting, place));
    m_controls.push_back({control, setting, place});
    // The slot takes a copy of the entry, since m_controls moves its entries when it grows.
    connect(control, changed, this, [this, of = m_controls.back()] { Edited(of); });
    return control;
}

QLayout* CRxControllerDlg::MakeSlider(Setting setting, int place, int highest, int tick) {
    auto* slider = Offer<QSlider>(setting, place, &QSlider::valueChanged);
    slider->setOrientation(Qt::Horizontal);
    slider->setRange(0, highest);
    slider->setTickInterval(tick);
    slider->setTickPosition(tick ? QSlider::TicksBelow : QSlider::NoTicks);
    slider->setMinimumWidth(160);
    // Starts with the text 0, because the slider starts there and gives no signal for it.
    auto* number = new QLabel(QStringLiteral("0"));
    number->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // Room for three digits keeps the slider from changing its width between 9 and 10 or 99 and
    // 100.
    number->setMinimumWidth(number->fontMetrics().horizontalAdvance(QStringLiteral("000")));
    connect(slider, &QSlider::valueChanged, number, qOverload<int>(&QLabel::setNum));
    return Row({{slider, 1}, number});
}

QWidget* CRxControllerDlg::MakeNumber(Setting setting, int place, int highest,
                                      std::vector<SpinBox::Acceleration> steps) {
    auto* number = Offer<SpinBox>(setting, place, &QSpinBox::valueChanged);
    number->setRange(0, highest);
    number->SetStepRange(0, highest);
    number->SetAcceleration(std::move(steps));
    number->setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::Fixed);  // as wide as those above it
    return number;
}

QWidget* CRxControllerDlg::MakeChoice(Setting setting, const Choices& rows, int place) {
    auto* choice = Offer<QComboBox>(setting, place, &QComboBox::currentIndexChanged);
    // The first row added becomes the current one and gives a signal. Without the mark, Edited
    // would take it for a change by the person and look for the Apply button, which is made later.
    const bool wasShowing = std::exchange(m_isShowing, true);
    for (const auto& [text, value] : rows) choice->addItem(ToQt(text), value);
    m_isShowing = wasShowing;
    return choice;
}

QWidget* CRxControllerDlg::MakeCheck(Setting setting, std::string_view text) {
    auto* check = Offer<QCheckBox>(setting, 0, &QCheckBox::toggled);
    check->setText(ToQt(text));
    return check;
}

QLayout* CRxControllerDlg::MakePicture() {
    m_positions = new PresetBox(
        kPositions, [this](const std::string& name) { return SavePosition(name); },
        [this](const std::string& name) { return LoadPosition(name); });
    m_windowLabel = new QLabel;
    // Made ahead of the grid, because the label above the column needs it as its buddy for the
    // shortcut.
    auto* top = MakeNumber(kWindow, kTop, 2048, kByEight);
    m_windowLabel->setBuddy(top);
    const auto caption = [](int number, std::string_view text) { return Make<QLabel>(number, text); };
    auto* areas = Grid({
        {nullptr, new QLabel(ToQt("Viewable Area")), m_windowLabel},
        {new QLabel(ToQt("Top")), MakeNumber(kViewableArea, kTop, kMostRows, kByOne), top, new QLabel(ToQt("Top"))},
        {new QLabel(ToQt("Left")), MakeNumber(kViewableArea, kLeft, kMostColumns, kByOne),
         MakeNumber(kWindow, kLeft, 16384, kBySixteen), new QLabel(ToQt("Left"))},
        {new QLabel(ToQt("Height")), MakeNumber(kViewableArea, kHeight, kMostRows, kByOne),
         MakeNumber(kWindow, kBottom, 2048, kByEight), caption(kWindowBottom, "Bottom")},
        {new QLabel(ToQt("Width")), MakeNumber(kViewableArea, kWidth, kMostColumns, kByOne),
         MakeNumber(kWindow, kRight, 16384, kBySixteen), caption(kWindowRight, "Right")},
    });
    return Column({Group("Video", Form({{"&Format:", MakeChoice(kFormat, ChoicesOf(kRavexVideoFormatNames))},
                                        {"&Input:", MakeChoice(kInput, ChoicesOf(kRavexInputNames))},
                                        {"Data &Source:", MakeChoice(kSource, ChoicesOf(kRavexSourceNames))}})),
                   Group("Position", Column({areas, m_positions})), Stretch()});
}

QLayout* CRxControllerDlg::MakeColors() {
    m_colors = new PresetBox(
        kColors, [this](const std::string& name) { return SaveColors(name); },
        [this](const std::string& name) { return LoadColors(name); });
    auto* levels = Form({});
    for (int place = 0; const char* name : {"Red:", "Green:", "Blue:", "White:"}) {
        auto* level = new QWidget;  // rows of widgets can be hidden
        // The highest value is a start; ShowSign sets the one that fits the sign's colour.
        level->setLayout(MakeSlider(kKeyLevels, place++, 255, 0));
        level->layout()->setContentsMargins(0, 0, 0, 0);
        levels->addRow(ToQt(name), level);
    }
    m_levels = levels;
    return Column({Group("Color", Column({Form({{"&Brightness:", MakeSlider(kBrightness, 0, 255, 32)},
                                                {"&Contrast:", MakeSlider(kContrast, 0, 127, 16)},
                                                {"&Hue:", MakeSlider(kHue, 0, 255, 32)},
                                                {"Sat&uration:", MakeSlider(kSaturation, 0, 127, 16)}}),
                                          m_colors})),
                   Group("Key Levels", levels), Stretch()});
}

QLayout* CRxControllerDlg::MakeDetails() {
    // The values have gaps, so a row's index must not be used in place of its value.
    const Choices frameModes = {{"30 FPS SYNC", 1}, {"60 FPS SYNC", 2}, {"30 FPS COMPAT", 5}, {"60 FPS COMPAT", 6}};
    const Choices deintModes = {{"Static Mesh", 1}, {"2 Field Temporal", 2}, {"3 Field Temporal", 3}};
    auto* row = Row({
        Form({{"", MakeCheck(kGamma, "Gamma Correction")},
              {"Gamma Value:", MakeChoice(kGamma, Gammas(), 1)},
              {"Black Level:", MakeNumber(kGamma, 2, 255, kByOne)},
              {"", MakeCheck(kBlueOnly, "Blue Only")}}),
        Form({{"Frame Mode:", MakeChoice(kVideoModes, frameModes)},
              {"De-Interlace Mode:", MakeChoice(kVideoModes, deintModes, 1)},
              {"Time Constant:", MakeChoice(kTimeConstMode, {{"TV", 'T'}, {"VCR", 'V'}})}}),
        Form({{"Line Width:", MakeNumber(kLineWidth, 0, 2047, kByFifty)},
              {"Frame Delay:", MakeNumber(kFrameDelay, 0, 9999, kByFifty)},
              {"Vertical Filter:", MakeChoice(kVerticalFilter, Filters())},
              {"Horizontal Filter:", MakeChoice(kHorizontalFilter, Filters())}}),
    });
    auto* column = Column({Group("Advanced", row)});
    column->setContentsMargins(0, 0, 0, 0);
    return column;
}

QLayout* CRxControllerDlg::MakeCommands() {
    auto* apply = MakeActionButton(kApply, "&Apply", [this] { Apply(); });
    // Makes the Enter key apply the settings.
    apply->setDefault(true);
    auto* column = Column({
        apply,
        MakeActionButton(kDefaults, "Defaults", [this] { Default(); }),
        MakeActionButton(kGetStatus, "Get Status", [this] { ShowAnswer(false); }),
        MakeActionButton(kGetConfig, "Get Config", [this] { ShowAnswer(true); }),
        MakeActionButton(kSaveConfig, "Save Configuration Settings",
                         [this] { m_text.Change(), SaveConfig(m_signs->Sign(), m_text, this); }),
        MakeActionButton(kSendConfig, "Send Configuration Settings", [this] { SendConfig(m_signs->Sign(), this); }),
        MakeActionButton(kDetails, "&Details >>", [this] { ShowDetails(m_details->isHidden()); }),
        Stretch(),
        Row({platform::MakeQuestionMark(),
             {MakeActionButton(kAbout, "About LXRXR...", [this] { ShowAbout("LXRXR", this); }), 1}}),
    });
    // Goes from back to front, since a gap inserted at 2 would move the later place. The gaps come
    // before "Get Status" and before "Details".
    for (const int groupEnd : {6, 2}) column->insertSpacing(groupEnd, 8);
    return column;
}

// --- What they show

void CRxControllerDlg::ShowDetails(bool areShown) {
    m_details->setVisible(areShown);
    Control<QPushButton>(kDetails)->setText(ToQt(areShown ? "<< &Details" : "&Details >>"));
    // A window not yet shown has no place on the screen to correct, as when the constructor hides
    // the details.
    if (!isVisible()) return;
    // Works out the new size at once, so that BringOnScreen measures the window as it is going to
    // be.
    layout()->activate();
    BringOnScreen(*this);
}

// Puts m_unit into all the controls. m_isShowing is set meanwhile, so that Edited does not take
// the new values for edits.
void CRxControllerDlg::ShowUnit() {
    m_isShowing = true;
    for (const SettingControl& control : m_controls) {
        const int32_t value = m_unit[control.setting][control.place];
        ShowValue(control.widget, value);
        // From kGamma on, a number the unit has not told locks its control. Edited passes over
        // locked controls, so what they happen to show is not sent as if it had been chosen.
        if (control.setting >= kGamma) control.widget->setEnabled(value != UnitSettings::kUnknown);
    }
    m_isShowing = false;
    m_windowLabel->setText(ToQt(m_unit.hasWindowArea ? "Window A&rea" : "Sou&rce Window"));
    Control<QLabel>(kWindowBottom)->setText(ToQt(m_unit.hasWindowArea ? "Height" : "Bottom"));
    Control<QLabel>(kWindowRight)->setText(ToQt(m_unit.hasWindowArea ? "Width" : "Right"));
    // Adds no mark, but brings the Apply button up to date.
    Change({});
}

// Fits the controls to the sign. It has to run before ShowUnit, because a slider cuts a value off
// at its maximum, and the former sign's may be lower.
void CRxControllerDlg::ShowSign() {
    // A colour without a name is shown by the name of LX_MONO1.
    const char* color = kSignColorNames[IsKnown(m_sign.color) ? m_sign.color : LX_MONO1];
    Control<QLabel>(kSignType)->setText(ToQt(Format("%dx%d %s", m_sign.rows, m_sign.columns, color)));
    const size_t levels = LevelsOf(m_sign.color);
    // A lower maximum can pull a slider's value down and give a signal, which must not count as an
    // edit.
    m_isShowing = true;
    for (int place = 0; place < 4; ++place) {
        auto* slider = Control<QSlider>(ControlOf(kKeyLevels, place));
        slider->setMaximum(static_cast<int>(MaxLevel(m_sign.color)));
        m_levels->setRowVisible(place, static_cast<size_t>(place) < levels);
    }
    m_isShowing = false;
    // With a single level the first slider stands for the whole sign and not for red.
    qobject_cast<QLabel*>(m_levels->itemAt(0, QFormLayout::LabelRole)->widget())
        ->setText(ToQt(levels == 1 ? "All:" : "Red:"));
}

void CRxControllerDlg::Edited(const SettingControl& control) {
    if (m_isShowing) return;
    // The setting's other numbers stay, also those that no control can show. What the unit has not told of them is what
    // their controls show by now.
    for (const SettingControl& each : m_controls) {
        int32_t& number = m_unit[each.setting][each.place];
        // Turning "Top" of a window whose numbers are all unknown takes all four from the
        // controls. When they are known, just the top is taken, so a number that its control had
        // to cut off keeps its real value.
        const bool isTaken = each.widget == control.widget || number == UnitSettings::kUnknown;
        if (each.setting == control.setting && isTaken && each.widget->isEnabled()) number = ValueOf(each.widget);
    }
    // The mark is for the whole setting, not for the one number that was edited.
    Change(Settings().set(control.setting));
}

// Adds marks and decides about the Apply button: something must be changed, nothing may be on its
// way, and a sign must be chosen. With an empty set it only does the latter.
void CRxControllerDlg::Change(Settings settings) {
    m_changed |= settings;
    Control<QPushButton>(kApply)->setEnabled(m_changed.any() && m_sent.none() && !m_signs->Sign().name.empty());
}

// --- The unit

void CRxControllerDlg::SignChosen() {
    // Both listeners change first, so that answers about the former sign no longer reach the
    // window.
    m_topic.Change();
    m_text.Change();
    // Without a known flag the next look reads everything.
    m_changes.reset();
    m_changed.reset();
    m_sent.reset();
    m_sign = kUnknownSign;
    m_unit = UnitSettings();
    SetDefaults(m_unit, m_sign.rows, m_sign.columns);
    m_positions->ClearChoice();
    m_colors->ClearChoice();
    if (!m_signs->Sign().name.empty()) m_signs->Remember();
    for (int command : {kGetStatus, kGetConfig, kSaveConfig, kSendConfig})
        Control<QPushButton>(command)->setEnabled(!m_signs->Sign().name.empty());
    Control<QLabel>(kState)->clear();
    ShowSign();
    ShowUnit();
    // Looks at once, so that the person need not wait for the first tick.
    Look();
    m_timer.Start(kPeriod);
}

// Reads everything when somebody has changed something.
void CRxControllerDlg::Look() {
    const auto& [service, name] = m_signs->Sign();
    // While an earlier question is still open no other is asked, so a slow service does not gather
    // a queue of them.
    if (name.empty() || AwaitsService(this, service)) return;
    AskService(
        m_topic, service,
        [sign = name, last = m_changes](CLxCmnSS& signs, std::optional<Reading>& reading) {
            Reading now;
            if (!signs.RxGetChangeFlag(sign, now.changes)) return false;
            // Succeeds without a reading, which leaves the window as it is.
            if (now.changes == last) return true;
            if (!signs.GetSignConfig(sign, now.sign)) return false;
            // A flag of 0 means that the unit has not answered. Just then it matters whether there
            // is one, so the extra request is saved otherwise.
            if (now.changes == 0) now.hasUnit = HasUnit(signs, sign);
            // Needs the sign's colour, so the sign has to be read before the unit.
            now.unit = ReadUnit(signs, sign, now.sign.color);
            // Handed over as a whole at the end, so a failure halfway shows nothing of it.
            reading = now;
            return true;
        },
        [this](const std::optional<Reading>& reading) {
            if (reading) Show(*reading);
        },
        [this](const std::string& failure) {
            // Makes the next look that succeeds read everything, which also clears the failure
            // from the state line.
            m_changes.reset();
            Control<QLabel>(kState)->setText(ToQt(failure));
        });
}

// What the person has changed stays as it is until it is sent.
void CRxControllerDlg::Show(const Reading& reading) {
    const bool hasAnswered = reading.changes != 0;
    if (reading.hasUnit) m_changes = reading.changes;  // until there is one, it is asked for again and again
    m_sign = reading.sign;
    // Settings being sent are kept as well: a reading may still hold their old numbers, and the
    // controls would jump back.
    const Settings kept = m_changed | m_sent;
    for (int i = 0; hasAnswered && i < kSettingCount; ++i)
        if (!kept[i]) m_unit.numbers[i] = reading.unit.numbers[i];
    if (hasAnswered && !kept[kWindow]) m_unit.hasWindowArea = reading.unit.hasWindowArea;
    // Now the real size of the sign is known, and the defaults are worked out again from it. Once
    // anything is edited or on its way they stay as they are.
    if (!hasAnswered && kept.none()) SetDefaults(m_unit, m_sign.rows, m_sign.columns);
    const char* state = reading.hasUnit ? "The unit has not answered yet." : "No video unit is connected to this sign.";
    Control<QLabel>(kState)->setText(ToQt(hasAnswered ? "" : state));
    ShowSign();
    ShowUnit();
}

// Sends the changed settings. Their marks move to m_sent, which keeps the button off until the
// service has answered, while edits made meanwhile gather in m_changed for the next time.
void CRxControllerDlg::Apply() {
    m_sent = std::exchange(m_changed, {});
    Change({});
    // Ends the sending either way. If brightness and hue were sent and hue failed, m_sent becomes
    // empty and hue is marked as changed again, so Apply can be pressed once more. When the
    // service itself fails, everything sent counts as failed.
    const auto finish = [this, sign = m_signs->Sign(), sent = m_sent](Settings failed, const std::string& failures) {
        // After a change of sign the marks belong to another unit and must stay untouched, but the
        // failures are still told.
        if (sign == m_signs->Sign()) {
            m_sent &= ~sent;
            Change(failed);
        }
        if (!failures.empty()) Ask({failures, "", PromptIcon::Warning});
    };
    TellService(
        this, m_signs->Sign().service,
        [sign = m_signs->Sign().name, unit = m_unit, sent = m_sent](CLxCmnSS& signs, Settings& failed,
                                                                    std::string& failures) {
            // The work counts as done even if some settings failed, because finish gets them by
            // name in failed.
            failed = SendToUnit(signs, sign, unit, sent, failures);
            return true;
        },
        finish, [finish, sent = m_sent](const std::string& failure) { finish(sent, failure); });
}

// Fills the window with defaults and marks every setting. The unit gets nothing until Apply is
// pressed.
void CRxControllerDlg::Default() {
    if (!SaysYes("Are you sure you want to set the default parameters?", "Ravex Defaults")) return;
    SetDefaults(m_unit, m_sign.rows, m_sign.columns);
    Change(Settings().set());
    ShowUnit();
}

// Shows the unit's configuration or its status as text.
void CRxControllerDlg::ShowAnswer(bool isConfig) {
    m_text.Change();
    AskService(
        m_text, m_signs->Sign().service,
        [sign = m_signs->Sign().name, isConfig](CLxCmnSS& signs, UnitText& answer) {
            OutBytes text(isConfig ? 2048 : 512);  // the unit has a millisecond for each byte of a status
            const bool isThere = isConfig ? signs.RxGetConfig(sign, text) : signs.RxGetStatus(sign, text);
            answer.text = text.Text();
            // Kept as part of the answer and not returned as a failure, so that text which came
            // before it is shown too.
            if (!isThere) answer.failure = signs.GetLastError();
            return true;
        },
        [this, isConfig](const UnitText& answer) {
            const std::string text = answer.text + (answer.failure.empty() ? "" : "\r\n" + answer.failure);
            ShowText(isConfig ? "RAVEX Configuration" : "RAVEX Status", text, this);
        },
        ShowFailure);
}

// --- Presets

bool CRxControllerDlg::SavePosition(const std::string& name) const {
    const auto number = [this](Setting setting, int place) {
        return static_cast<uint32_t>(ValueOf(Control<QWidget>(ControlOf(setting, place))));
    };
    const RxWindow window = {.top = number(kWindow, kTop),
                             .bottom = number(kWindow, kBottom),
                             .left = number(kWindow, kLeft),
                             .right = number(kWindow, kRight),
                             .isArea = m_unit.hasWindowArea};
    const RxViewableArea area = {.top = number(kViewableArea, kTop),
                                 .left = number(kViewableArea, kLeft),
                                 .height = number(kViewableArea, kHeight),
                                 .width = number(kViewableArea, kWidth)};
    return CLxRegistry::SetRxWindow(name, window) && CLxRegistry::SetRxViewableArea(name, area);
}

bool CRxControllerDlg::LoadPosition(const std::string& name) {
    RxWindow window;
    RxViewableArea area;
    // Both parts must be there before anything changes, so a preset with one of them missing
    // leaves the window as it was.
    if (!CLxRegistry::GetRxWindow(name, window) || !CLxRegistry::GetRxViewableArea(name, area)) return false;
    const auto numbers = [](auto... each) { return UnitSettings::Numbers{static_cast<int32_t>(each)...}; };
    // The order is that of the places: top, left, then bottom or height, then right or width.
    m_unit[kWindow] = numbers(window.top, window.left, window.bottom, window.right);
    m_unit[kViewableArea] = numbers(area.top, area.left, area.height, area.width);
    // A loaded preset counts as an edit: readings leave it alone, and Apply sends it.
    Change(Settings().set(kWindow).set(kViewableArea));
    ShowUnit();
    return true;
}

// Stores the four sliders of the "Color" group; the key levels are not part of the preset.
bool CRxControllerDlg::SaveColors(const std::string& name) const {
    const auto level = [this](Setting setting) {
        return static_cast<uint32_t>(ValueOf(Control<QWidget>(ControlOf(setting))));
    };
    return CLxRegistry::SetRxColorSettings(name, {.contrast = level(kContrast),
                                                  .brightness = level(kBrightness),
                                                  .hue = level(kHue),
                                                  .saturation = level(kSaturation)});
}

bool CRxControllerDlg::LoadColors(const std::string& name) {
    RxColorSettings colors;
    if (!CLxRegistry::GetRxColorSettings(name, colors)) return false;
    m_unit[kContrast][0] = static_cast<int32_t>(colors.contrast);
    m_unit[kBrightness][0] = static_cast<int32_t>(colors.brightness);
    m_unit[kHue][0] = static_cast<int32_t>(colors.hue);
    m_unit[kSaturation][0] = static_cast<int32_t>(colors.saturation);
    // Marked before showing, as in LoadPosition, so the preset waits for Apply.
    Change(Settings().set(kContrast).set(kBrightness).set(kHue).set(kSaturation));
    ShowUnit();
    return true;
}

// --- The window

// Nobody looks at a window that is minimised.
void CRxControllerDlg::changeEvent(QEvent* event) {
    CLxCmnDialog::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange) return;
    // Other changes of state, such as maximising, start the timer too, with the same period.
    isMinimized() ? m_timer.Stop() : m_timer.Start(kPeriod);
}

}  // namespace video
