/*
 * Lets a person set the sign, its outputs and the video area, and brings a box at a serial port in
 * line with them. The controls write into m_box; a change of size, count or orientation is kept in
 * the profile, recomputes the layout and goes back to the controls through ShowBox. While ShowBox
 * fills them, m_isShowing keeps their handlers from writing back. Apply and GetConfig open the
 * port for one piece of work each and show the outcome in the state label or a text window.
 */
#include "apps/video/port_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "apps/video/serial_unit.h"
#include "apps/video/text_box.h"
#include "platform/base/text.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/spin_box.h"

namespace video {

using namespace platform;

namespace {

constexpr int kBaudRate = 9600;
constexpr int kPatience = 10'000;  // milliseconds that the box has to begin its answer
constexpr char kSection[] = "Parameters";

// With its answer in capitals, as some boxes speak in small letters.
Error PortExchange(SerialUnit& port, const Progress& progress, std::string_view command, std::string& answer) {
    const Error error = port.Exchange(command, answer, &progress);
    answer = Upper(answer);
    // An answer that the exchange doesn't recognise passes if it holds OK once in capitals, so
    // "ok" will do. Other errors are returned whatever the text says.
    return error == kUnitAnswerUnknown && answer.find("OK") != answer.npos ? Error{0} : error;
}

// Gives how it ended, for the person to read.
std::string TellBox(SerialUnit& port, const BoxSettings& box, Progress& progress) {
    std::string configuration, answer;
    const Error error = PortExchange(port, progress, "GC\r", configuration);
    // Looked at before the error, so that a cancelled exchange isn't told as a box that doesn't
    // answer. The empty text clears the state label.
    if (progress.IsCancelled()) return {};
    if (error) return "The box does not answer.";
    const std::vector<std::string> commands = CommandsFor(box, configuration);
    std::string refused;
    for (int64_t i = 0; const std::string& command : commands) {
        // Cancelling here stops the remaining commands; those already sent are not taken back.
        if (!progress.Report(i++, std::ssize(commands), command)) return {};
        // A refused command doesn't hold up the ones after it. Trimming takes off the carriage
        // return, so the message can read "CS 48 200, AG 1".
        if (PortExchange(port, progress, command, answer))
            refused.append(refused.empty() ? "" : ", ").append(Trim(command));
    }
    return refused.empty() ? "The box is set." : "The box has not taken " + refused + ".";
}

// A line of its own for each use, which others can have in between.
template <class Work>
auto WithPort(QWidget* window, std::string_view title, const std::string& name, std::string& failure, Work work)
    -> std::optional<std::string> {
    // Shared, because the cancel handler holds the port as well and may be kept longer than the
    // work runs.
    auto port = std::make_shared<SerialUnit>();
    failure = port->Open(name, kBaudRate, kPatience);
    // Nothing is returned when the line could not be opened; the reason is then in failure.
    if (!failure.empty()) return std::nullopt;
    const auto result = RunWithProgress(window, title, [=](Progress& progress) {
        // Without this, a cancelled exchange could go on waiting for a silent box until its
        // patience of ten seconds runs out.
        progress.OnCancel([port] { port->Interrupt(); });
        return work(*port, progress);
    });
    // Closed outright rather than with the last owner, so that the line is free for others at
    // once.
    port->Close();
    return result;
}

}  // namespace

// The settings are read and laid out before any control is made, as MakeNumber and MakeCheck bind
// to fields of m_box and some controls take their first values from it.
CRxPortDlg::CRxPortDlg() : CLxCmnDialog(102, "RxPort Config") {
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint);
    const auto kept = [](const char* name, int preset, int low, int high) {
        // Clamped to the ranges of the controls, so that a stray number in the profile can give
        // neither a sign of no rows nor a fifth output.
        return std::clamp(Profile().GetNumber(kSection, name, preset), low, high);
    };
    m_box.sign = {kept("Rows", 64, 8, 2048), kept("Cols", 128, 16, 4096)};
    m_box.outputCount = kept("Outputs", 1, 1, 4);
    m_box.orientation = static_cast<Orientation>(kept("Orientation", 0, 0, 2));
    if (m_box.orientation == kQuadrants) m_box.outputCount = 4;
    ComputeOutputLayout(m_box);

    auto* ports = Make<QComboBox>(kPort);
    const std::string last = Profile().GetText(kSection, "Port", "COM1");
    for (const std::string& port : SerialPorts()) ports->addItem(ToQt(port));
    // The port used last stays on offer even if this computer doesn't list it now. The handler is
    // connected only after the choice is set, so filling the list doesn't overwrite the kept name.
    if (ports->findText(ToQt(last)) < 0) ports->addItem(ToQt(last));
    ports->setCurrentText(ToQt(last));
    connect(ports, &QComboBox::currentTextChanged, this,
            [](const QString& port) { Profile().SetText(kSection, "Port", FromQt(port)); });

    auto* orientations = Make<QComboBox>(kOrientation);
    // In the order of Orientation, since the row is cast to it and back.
    for (const char* text : {"One above another", "Side by side", "Quadrants"}) orientations->addItem(ToQt(text));
    connect(orientations, &QComboBox::currentIndexChanged, this, [this](int row) {
        if (m_isShowing) return;
        m_box.orientation = static_cast<Orientation>(row);
        OrientationChanged();
    });

    const auto sizeChanged = [this] { SizeChanged(); };
    auto* outputs = new QGridLayout;
    outputs->addWidget(new QLabel(ToQt("Rows")), 0, 1);
    outputs->addWidget(new QLabel(ToQt("Columns")), 0, 2);
    for (int i = 0; i < 4; ++i) {
        outputs->addWidget(new QLabel(ToQt(Format("Output %d:", i + 1))), i + 1, 0);
        // These have no follow-up: a size entered by hand goes into m_box and to the box on Apply,
        // but lasts only until the layout is next computed.
        outputs->addWidget(MakeNumber(kOutputRows + i, m_box.outputs[i].rows, 0, 2048), i + 1, 1);
        outputs->addWidget(MakeNumber(kOutputColumns + i, m_box.outputs[i].columns, 0, 4096), i + 1, 2);
    }
    auto* area = Grid({{new QLabel(ToQt("X:")), MakeNumber(kAreaX, m_box.areaPlace.x, 0, kFrameColumns),
                        new QLabel(ToQt("Columns:")), MakeNumber(kAreaColumns, m_box.area.columns, 1, kFrameColumns)},
                       {new QLabel(ToQt("Y:")), MakeNumber(kAreaY, m_box.areaPlace.y, 0, kFrameRows),
                        new QLabel(ToQt("Rows:")), MakeNumber(kAreaRows, m_box.area.rows, 1, kFrameRows)}});
    auto* sign = Form({{"&Rows:", MakeNumber(kRows, m_box.sign.rows, 8, 2048, sizeChanged)},
                       {"&Columns:", MakeNumber(kColumns, m_box.sign.columns, 16, 4096, sizeChanged)},
                       {"&Outputs:", MakeNumber(kOutputs, m_box.outputCount, 1, 4, [this] { CountChanged(); })},
                       {"Or&ientation:", orientations}});
    auto* state = Make<QLabel>(kState);
    state->setWordWrap(true);
    SetContents(
        Column({Form({{"&Port:", ports}}), Row({Group("Sign", sign), Group("Outputs", outputs)}),
                Group("Video Area",
                      Column({area, Row({MakeCheck(kAutoCenter, "Auto Center", m_box.isCentered),
                                         MakeCheck(kIntegralZoom, "Integral Zoom", m_box.hasWholeZoom), Stretch()})})),
                MakeCheck(kAntiGamma, "Anti-Gamma", m_box.hasAntiGamma), state}),
        {{kApply, "&Apply"}, {kGetConfig, "&Get Config"}, kClose});
    OnClick(kApply, [this] { Apply(); });
    OnClick(kGetConfig, [this] { GetConfig(); });
    ShowBox();
}

// Ties a spin box to a number of m_box. Both the handler and m_numbers keep the address of value,
// so it must live as long as the dialog; changed runs after the new number is stored.
QWidget* CRxPortDlg::MakeNumber(int number, int32_t& value, int low, int high, std::function<void()> changed) {
    auto* box = Make<SpinBox>(number);
    box->setRange(low, high);
    box->SetStepRange(low, high);
    box->SetAcceleration({{0, 1}, {2, 8}, {4, 16}});
    box->setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::Fixed);
    m_numbers.push_back({number, &value});
    // Connected after the range is set. A new box stands at 0, and being moved into a range such
    // as 8 to 2048 would otherwise write 8 over the stored value.
    connect(box, &QSpinBox::valueChanged, this, [this, &value, changed = std::move(changed)](int now) {
        if (m_isShowing) return;
        value = now;
        if (changed) changed();
    });
    return box;
}

QWidget* CRxPortDlg::MakeCheck(int number, std::string_view text, bool& value) {
    auto* check = Make<QCheckBox>(number, text);
    // Set before the handler is connected, which would call ShowBox while some of its controls
    // don't exist yet.
    check->setChecked(value);
    connect(check, &QCheckBox::toggled, this, [this, &value](bool isOn) {
        value = isOn;
        // Does nothing while Auto Center is off, so unticking that keeps the last area as a start
        // for changes by hand.
        CenterVideoArea(m_box);
        ShowBox();
    });
    return check;
}

// --- What follows from what

void CRxPortDlg::CountChanged() {
    // Quadrants need all four outputs, so a smaller count falls back to bands. Going from 4 to 3
    // in quadrants gives three outputs one above another.
    if (m_box.outputCount == 1 || (m_box.outputCount < 4 && m_box.orientation == kQuadrants))
        m_box.orientation = kStacked;
    SizeChanged();
}

void CRxPortDlg::OrientationChanged() {
    // The counterpart of CountChanged: here the orientation wins and the count follows.
    if (m_box.orientation == kQuadrants) m_box.outputCount = 4;
    SizeChanged();
}

void CRxPortDlg::SizeChanged() {
    // The names are those the constructor reads. The area and the check boxes are not kept.
    for (const auto& [name, value] : {std::pair("Rows", m_box.sign.rows),
                                      {"Cols", m_box.sign.columns},
                                      {"Outputs", m_box.outputCount},
                                      {"Orientation", m_box.orientation}})
        Profile().SetNumber(kSection, name, value);
    ComputeOutputLayout(m_box);
    ShowBox();
}

void CRxPortDlg::ShowBox() {
    // Setting one control would otherwise run its handler, which recomputes and shows everything
    // again while the others still hold old numbers.
    m_isShowing = true;
    for (const ShownNumber& shown : m_numbers)
        if (auto* box = Control<SpinBox>(shown.number); box->value() != *shown.value) box->setValue(*shown.value);
    Control<QComboBox>(kOrientation)->setCurrentIndex(m_box.orientation);
    m_isShowing = false;
    const bool areSeveral = m_box.outputCount > 1;
    for (int i = 0; i < 4; ++i) {
        // A single output has the whole sign, so there is nothing to divide by hand. Otherwise
        // stacked outputs can change their rows, outputs side by side their columns, and quadrants
        // both.
        const bool isUsed = areSeveral && i < m_box.outputCount;
        Control<SpinBox>(kOutputRows + i)->setEnabled(isUsed && m_box.orientation != kSideBySide);
        Control<SpinBox>(kOutputColumns + i)->setEnabled(isUsed && m_box.orientation != kStacked);
    }
}

// --- The box

void CRxPortDlg::Apply() {
    std::string state;
    // The work gets a copy of the settings, so it doesn't depend on m_box, which the controls
    // write to.
    const auto result =
        WithPort(this, "Apply", FromQt(Control<QComboBox>(kPort)->currentText()), state,
                 [box = m_box](SerialUnit& port, Progress& progress) { return TellBox(port, box, progress); });
    // The text in state counts only if the port didn't open; otherwise the result of TellBox is
    // shown, which is empty after cancelling.
    Control<QLabel>(kState)->setText(ToQt(result.value_or(state)));
}

void CRxPortDlg::GetConfig() {
    std::string state;
    const auto answer = WithPort(this, "Get Config", FromQt(Control<QComboBox>(kPort)->currentText()), state,
                                 [](SerialUnit& port, Progress& progress) {
                                     std::string configuration;
                                     // The error is dropped because the text alone decides:
                                     // whatever has come is shown, even if the exchange ended
                                     // badly.
                                     std::ignore = PortExchange(port, progress, "GC\r", configuration);
                                     return configuration;
                                 });
    if (answer && answer->empty()) state = "The box does not answer.";
    // Holds the reason when the port didn't open, and clears an earlier message when a
    // configuration has come.
    Control<QLabel>(kState)->setText(ToQt(state));
    if (answer && !answer->empty()) ShowText("Get Config", *answer, this);
}

}  // namespace video
